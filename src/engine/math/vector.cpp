/*
 * Holds the longer calculations for rotations, colours, boxes and matrices. Angles enter and leave
 * in degrees, and kDegrees converts them for the trigonometry in between. About builds the
 * rotations that FromEuler and the vector Slerp use. Where a formula would divide by zero, a
 * fallback steps in: no rotation, a linear blend or an axis left at 0.
 */
#include "engine/math/vector.h"

#include <charconv>

Quaternion Quaternion::Normalized() const {
    float l = std::sqrt(x * x + y * y + z * z + w * w);
    if (std::abs(l - 1) < 1e-6f) return *this;  // a copied or saved rotation stays the same to the last bit
    return l > 1e-12f ? Quaternion{x / l, y / l, z / l, w / l} : Quaternion();
}

Quaternion Quaternion::About(Vector3 axis, float degrees) {
    // A quaternion holds half the angle: 90 degrees about z gives (0, 0, 0.707, 0.707).
    float half = degrees / kDegrees / 2;
    Vector3 a = axis.Normalized() * std::sin(half);
    return {a.x, a.y, a.z, std::cos(half)};
}

Quaternion Quaternion::FromEuler(Vector3 d) {
    if (d.x == 0 && d.y == 0) return d.z == 0 ? Quaternion() : About({0, 0, 1}, d.z);
    // The rightmost factor acts first, so this order gives z, then x, then y.
    return About({0, 1, 0}, d.y) * About({1, 0, 0}, d.x) * About({0, 0, 1}, d.z);
}

Vector3 Quaternion::Euler() const {
    auto turn = [](float radians) {
        float degrees = radians * kDegrees;
        // Brings the angle to 0 to 360: -90 becomes 270, while a rounding error such as -0.00005
        // becomes 0 and not nearly 360.
        return degrees < -0.0001f ? degrees + 360 : std::max(degrees, 0.f);
    };
    float sine = 2 * (w * x - y * z);
    if (std::abs(sine) > 0.999999f)  // looking straight up or down: y and z turn about the same axis
        return {turn(std::copysign(kPi / 2, sine)), turn(2 * std::atan2(y, w)), 0};
    return {turn(std::asin(sine)), turn(std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y))),
            turn(std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)))};
}

float Angle(Quaternion a, Quaternion b) {
    // q and -q are the same rotation, so the sign of the product doesn't count.
    float dot = std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w);
    // Rounding can push the product above 1, where acos gives NaN. The limit makes angles below
    // about 0.16 degrees 0.
    return dot > 0.999999f ? 0 : 2 * std::acos(dot) * kDegrees;
}

Vector3 Slerp(Vector3 a, Vector3 b, float t) {
    Vector3 axis = a.Cross(b);
    float from = a.Length();
    float to = b.Length();
    float angle = std::atan2(axis.Length(), a.Dot(b));
    if (from == 0 || to == 0 || angle == 0) return Lerp(a, b, t);
    // Opposite vectors have no cross product to turn about, so z serves, or y if a lies along z.
    // Halfway from (1, 0, 0) to (-2, 0, 0) is (0, 1.5, 0).
    if (axis.SqrLength() < 1e-10f * from * to) axis = a.x == 0 && a.y == 0 ? Vector3(0, 1, 0) : Vector3(0, 0, 1);
    return Quaternion::About(axis, angle * kDegrees * Clamp01(t)) * a * (Lerp(from, to, t) / from);
}

Quaternion Slerp(Quaternion a, Quaternion b, float t) {
    t = Clamp01(t);
    // A negative product means that b lies the long way round. Flipping its sign keeps the
    // rotation and takes the short way.
    float dot = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w, sign = dot < 0 ? -1.f : 1.f;
    dot *= sign;
    float ka = 1 - t, kb = t;
    // For nearly equal rotations s comes close to 0, so the linear weights stay, and Normalized
    // corrects the length.
    if (dot < 0.9995f) {
        float angle = std::acos(dot);
        float s = std::sin(angle);
        ka = std::sin(ka * angle) / s;
        kb = std::sin(kb * angle) / s;
    }
    kb *= sign;
    return Quaternion{a.x * ka + b.x * kb, a.y * ka + b.y * kb, a.z * ka + b.z * kb, a.w * ka + b.w * kb}.Normalized();
}

std::optional<Color> Color::FromHex(std::string_view text) {
    bool hasAlpha = text.size() == 9;
    if (!text.starts_with('#') || (text.size() != 7 && !hasAlpha)) return {};
    // from_chars would also accept a minus sign or stop early at a bad digit, so all digits are
    // checked first.
    if (text.find_first_not_of("0123456789abcdefABCDEF", 1) != text.npos) return {};
    auto part = [&](size_t begin) {
        int value = 0;
        std::from_chars(&text[begin], &text[begin] + 2, value, 16);
        return float(value) / 255;
    };
    return Color{part(1), part(3), part(5), hasAlpha ? part(7) : 1};
}

Color32::Color32(Color c) {
    // Clamping comes first, as a larger number would wrap around in a byte. 0.5 becomes 127.5 and
    // rounds to 128.
    auto byte = [](float f) { return uint8_t(std::lround(Clamp01(f) * 255)); };
    r = byte(c.r);
    g = byte(c.g);
    b = byte(c.b);
    a = byte(c.a);
}

Rect Rect::Union(Rect o) const {
    return MinMax({std::min(x, o.x), std::min(y, o.y)}, {std::max(XMax(), o.XMax()), std::max(YMax(), o.YMax())});
}

Rect Rect::Intersection(Rect o) const {
    Vector2 lo(std::max(x, o.x), std::max(y, o.y));
    Vector2 hi(std::min(XMax(), o.XMax()), std::min(YMax(), o.YMax()));
    // Without overlap hi lies below lo: for 0 to 2 and 5 to 6, lo is 5 and hi is raised from 2 to
    // 5, so the width is 0.
    return MinMax(lo, {std::max(lo.x, hi.x), std::max(lo.y, hi.y)});
}

void Bounds::Encapsulate(Vector3 p) {
    Vector3 lo = Min();
    Vector3 hi = Max();
    *this = MinMax({std::min(lo.x, p.x), std::min(lo.y, p.y), std::min(lo.z, p.z)},
                   {std::max(hi.x, p.x), std::max(hi.y, p.y), std::max(hi.z, p.z)});
}

bool Bounds::Contains(Vector3 p) const {
    Vector3 lo = Min();
    Vector3 hi = Max();
    return p.x >= lo.x && p.x <= hi.x && p.y >= lo.y && p.y <= hi.y && p.z >= lo.z && p.z <= hi.z;
}

Vector2 Bounds::Nearest(Vector2 place) const {
    return {Clamp(place.x, Min().x, Max().x), Clamp(place.y, Min().y, Max().y)};
}

bool Bounds::Intersects(const Bounds& o) const {
    // Boxes meet when their centers are no further apart on each axis than both half sizes
    // together. Touching counts.
    Vector3 d = center - o.center, e = extents + o.extents;
    return std::abs(d.x) <= e.x && std::abs(d.y) <= e.y && std::abs(d.z) <= e.z;
}

Matrix Matrix::Inverse() const {
    Vector3 a = y.Cross(z);
    Vector3 b = z.Cross(x);
    Vector3 c = x.Cross(y);
    float det = x.Dot(a);
    if (det == 0) {
        // An axis has the scale 0, so there is no real inverse: invert the other axes, and leave this one 0.
        auto part = [](Vector3 v) {
            float s = v.SqrLength();
            return s > 0 ? v / s : Vector3();
        };
        a = part(x);
        b = part(y);
        c = part(z);
        det = 1;
    }
    // The cross products are the rows of the inverse, so each column takes one component of a, b
    // and c.
    Matrix inverse{
        {a.x / det, b.x / det, c.x / det}, {a.y / det, b.y / det, c.y / det}, {a.z / det, b.z / det, c.z / det}, {}};
    // Undoing the shift comes after undoing the axes: with x scaled by 2 and origin 6, the new
    // origin is -3, and 6 maps back to 0.
    inverse.origin = -inverse.Direction(origin);
    return inverse;
}
