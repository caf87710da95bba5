/*
 * Provides the arithmetic for positions, rotations, colours, boxes and transformations, as small
 * values that operators return anew. Position, rotation and scale come together in Matrix::Of;
 * matrix products then chain transformations, and Inverse leads back. Rotations are expected to
 * have length 1, which Quaternion::Normalized restores. The blending functions limit t to 0 to 1,
 * so they don't run past their ends. Vector2 and Vector3 convert into each other implicitly, as do
 * Color and Color32, which matters when an overload is added.
 */
#pragma once
#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <string_view>

// Plain values of space and colour: y points up, a smaller z is nearer to the viewer, angles are in degrees.
// Everything is 32-bit float and compares exactly.

constexpr float kPi = 3.14159265358979f;
constexpr float kDegrees = 180 / kPi;  // radians * kDegrees = degrees

// Unlike std::clamp, these also answer when content has swapped the limits.
inline float Clamp(float x, float lo, float hi) { return x < lo ? lo : x > hi ? hi : x; }
// Takes part only when all three arguments are int. As a plain int function, it would make a mixed
// call such as Clamp(x, 0, 1) with a float x ambiguous.
constexpr int Clamp(std::same_as<int> auto x, std::same_as<int> auto lo, std::same_as<int> auto hi) {
    return x < lo ? lo : x > hi ? hi : x;
}
inline float Clamp01(float x) { return Clamp(x, 0, 1); }
inline float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
// The reverse of Lerp. The limits may also fall: from 10 to 0, the value 7 gives 0.3. Equal limits
// give 0 instead of a division by zero.
inline float InverseLerp(float a, float b, float x) { return a == b ? 0 : Clamp01((x - a) / (b - a)); }
// Lands exactly on the target.
inline float MoveTowards(float from, float to, float step) {
    // copysign takes the direction from the difference: from 5 to 2 with step 1 gives 4.
    return std::abs(to - from) <= step ? to : from + std::copysign(step, to - from);
}
// floor rounds down for negative numbers too, so -90 with length 360 gives 270. Clamp catches
// rounding just outside the range. The length must not be 0.
inline float Repeat(float x, float length) { return Clamp(x - std::floor(x / length) * length, 0, length); }
// An index in a list that goes round: after the last element comes the first, before the first the last. 0 for no
// elements.
inline int Wrap(int index, size_t count) { return count ? (index % int(count) + int(count)) % int(count) : 0; }
// Runs up to length and back down: with length 3, x = 4 gives 2.
inline float PingPong(float x, float length) { return length - std::abs(Repeat(x, length * 2) - length); }
// The turn from one angle to another the short way, -180 to 180.
inline float DeltaAngle(float from, float to) {
    // From 10 to 350 the difference is 340, which becomes -20. From 350 to 10 it is -340, which
    // Repeat turns into 20.
    float d = Repeat(to - from, 360);
    return d > 180 ? d - 360 : d;
}
// The result can leave 0 to 360: from 350 to 10, t = 1 gives 370.
inline float LerpAngle(float a, float b, float t) { return a + DeltaAngle(a, b) * Clamp01(t); }

struct Vector2 {
    float x = 0, y = 0;

    constexpr Vector2() = default;
    constexpr Vector2(float x, float y) : x(x), y(y) {}
    bool operator==(const Vector2&) const = default;
    Vector2 operator+(Vector2 o) const { return {x + o.x, y + o.y}; }
    Vector2 operator-(Vector2 o) const { return {x - o.x, y - o.y}; }
    Vector2 operator-() const { return {-x, -y}; }
    Vector2 operator*(float f) const { return {x * f, y * f}; }
    Vector2 operator*(Vector2 o) const { return {x * o.x, y * o.y}; }
    Vector2 operator/(float f) const { return {x / f, y / f}; }
    Vector2& operator+=(Vector2 o) { return *this = *this + o; }
    Vector2& operator-=(Vector2 o) { return *this = *this - o; }
    Vector2& operator*=(float f) { return *this = *this * f; }
    float Dot(Vector2 o) const { return x * o.x + y * o.y; }
    // Positive when o points counterclockwise from this vector: (1, 0) and (0, 1) give 1.
    float Cross(Vector2 o) const { return x * o.y - y * o.x; }
    float SqrLength() const { return Dot(*this); }
    float Length() const { return std::sqrt(SqrLength()); }
    Vector2 Normalized() const {
        float l = Length();
        // A vector this short has no reliable direction. The result is then zero, not a vector of
        // length 1, and callers have to cope with that.
        return l > 1e-5f ? *this / l : Vector2();
    }
};
inline Vector2 operator*(float f, Vector2 v) { return v * f; }
inline float Distance(Vector2 a, Vector2 b) { return (b - a).Length(); }
inline Vector2 Lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * Clamp01(t); }
inline Vector2 MoveTowards(Vector2 from, Vector2 to, float step) {
    float d = Distance(from, to);
    // From (0, 0) to (3, 4) with step 1, d is 5 and the result is (0.6, 0.8). The test for 0
    // matters with a negative step, which moves away: at the target there is no direction to
    // divide out.
    return d <= step || d == 0 ? to : from + (to - from) * (step / d);
}

struct Vector3 {
    float x = 0, y = 0, z = 0;

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
    // Drops z without a cast, so a Vector3 can be passed wherever a Vector2 is expected.
    operator Vector2() const { return {x, y}; }
    bool operator==(const Vector3&) const = default;
    Vector3 operator+(Vector3 o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vector3 operator-(Vector3 o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vector3 operator-() const { return {-x, -y, -z}; }
    Vector3 operator*(float f) const { return {x * f, y * f, z * f}; }
    Vector3 operator*(Vector3 o) const { return {x * o.x, y * o.y, z * o.z}; }
    Vector3 operator/(float f) const { return {x / f, y / f, z / f}; }
    Vector3& operator+=(Vector3 o) { return *this = *this + o; }
    Vector3& operator-=(Vector3 o) { return *this = *this - o; }
    Vector3& operator*=(float f) { return *this = *this * f; }
    float Dot(Vector3 o) const { return x * o.x + y * o.y + z * o.z; }
    // The order matters: x cross y gives z, y cross x gives -z.
    Vector3 Cross(Vector3 o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
    float SqrLength() const { return Dot(*this); }
    float Length() const { return std::sqrt(SqrLength()); }
    Vector3 Normalized() const {
        float l = Length();
        return l > 1e-5f ? *this / l : Vector3();
    }
};
inline Vector3 operator*(float f, Vector3 v) { return v * f; }
inline float Distance(Vector3 a, Vector3 b) { return (b - a).Length(); }
// If one of the two is a Vector2, z doesn't count.
inline float Distance(Vector3 a, std::same_as<Vector2> auto b) { return Distance(Vector2(a), b); }
// Without these two overloads, a mixed call would fit the Vector2 and the Vector3 version equally
// well and not compile. From (0, 0) to (3, 4, 9) the distance is 5.
inline float Distance(std::same_as<Vector2> auto a, Vector3 b) { return Distance(a, Vector2(b)); }
inline Vector3 Lerp(Vector3 a, Vector3 b, float t) { return a + (b - a) * Clamp01(t); }
Vector3 Slerp(Vector3 a, Vector3 b, float t);  // turns around the origin from a to b; the length changes on the way
// z counts here: a difference in depth uses up part of the step.
inline Vector3 MoveTowards(Vector3 from, Vector3 to, float step) {
    float d = Distance(from, to);
    return d <= step || d == 0 ? to : from + (to - from) * (step / d);
}

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    bool operator==(const Vector4&) const = default;
};

struct Vector2Int {
    int32_t x = 0, y = 0;
    bool operator==(const Vector2Int&) const = default;
};

struct Vector3Int {
    int32_t x = 0, y = 0, z = 0;
    bool operator==(const Vector3Int&) const = default;
};

// A rotation. Euler angles turn about z first, then x, then y.
struct Quaternion {
    // The default is no rotation. All four at 0 would not be a rotation.
    float x = 0, y = 0, z = 0, w = 1;

    bool operator==(const Quaternion&) const = default;
    // The product turns by o first, then by this one, so swapping the factors usually changes the
    // result.
    Quaternion operator*(Quaternion o) const {
        return {w * o.x + x * o.w + y * o.z - z * o.y, w * o.y + y * o.w + z * o.x - x * o.z,
                w * o.z + z * o.w + x * o.y - y * o.x, w * o.w - x * o.x - y * o.y - z * o.z};
    }

    // Rotates v without building a matrix; this is right only for length 1. With 90 degrees about
    // z and v = (1, 0, 0), t is (0, 1.414, 0), t * w adds (0, 1, 0) and the last product (-1, 0,
    // 0), which gives (0, 1, 0).
    Vector3 operator*(Vector3 v) const {
        Vector3 u{x, y, z};
        Vector3 t = u.Cross(v) * 2;
        return v + t * w + u.Cross(t);
    }

    // Turns back by the same angle. Flipping the axis is enough only while the length is 1.
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalized() const;
    Vector3 Euler() const;
    static Quaternion FromEuler(Vector3 degrees);
    static Quaternion About(Vector3 axis, float degrees);
};
float Angle(Quaternion a, Quaternion b);
Quaternion Slerp(Quaternion a, Quaternion b, float t);

struct Color {
    float r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Color&) const = default;
    Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    Color operator+(Color o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    static std::optional<Color> FromHex(std::string_view text);  // "#rrggbb" or "#rrggbbaa"; empty for other texts
};
constexpr Color kWhite{1, 1, 1, 1}, kBlack{0, 0, 0, 1}, kClear{0, 0, 0, 0};
// Alpha blends like the other channels: halfway from kWhite to kClear is 0.5 in all four, a grey.
// To fade without darkening, blend to the same colour WithAlpha(0). With both weights written out,
// t = 1 gives exactly b.
inline Color Lerp(Color a, Color b, float t) {
    t = Clamp01(t);
    return a * (1 - t) + b * t;
}

struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 0;
    Color32() = default;
    Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a) : r(r), g(g), b(b), a(a) {}
    Color32(Color c);
    // Converting back to Color32 gives the same bytes again, since that rounds to the nearest.
    operator Color() const { return {r / 255.f, g / 255.f, b / 255.f, a / 255.f}; }
    bool operator==(const Color32&) const = default;
};

// x and y are the lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
    float XMax() const { return x + width; }
    float YMax() const { return y + height; }
    Vector2 Min() const { return {x, y}; }
    Vector2 Max() const { return {XMax(), YMax()}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    Vector2 Size() const { return {width, height}; }
    // The upper edges don't belong to the rectangle, so a point on the edge shared by two
    // neighbours is in one of them, and a rectangle of width 0 contains nothing.
    bool Contains(Vector2 p) const { return p.x >= x && p.x < XMax() && p.y >= y && p.y < YMax(); }
    // Rectangles that merely touch don't overlap, unlike Bounds, where Intersects counts touching.
    bool Overlaps(Rect o) const { return o.XMax() > x && o.x < XMax() && o.YMax() > y && o.y < YMax(); }
    // Expects lo below hi; swapped corners give a negative size, with which Contains finds
    // nothing.
    static Rect MinMax(Vector2 lo, Vector2 hi) { return {lo.x, lo.y, hi.x - lo.x, hi.y - lo.y}; }
    Rect Union(Rect o) const;         // the smallest rectangle around both
    Rect Intersection(Rect o) const;  // its width or height is 0 when they don't overlap
};

struct Bounds {
    // The extents are half the size. By default this is a single point at the origin, which
    // Encapsulate keeps inside, so a box around points should start at the first of them.
    Vector3 center, extents;
    bool operator==(const Bounds&) const = default;
    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2; }
    static Bounds MinMax(Vector3 lo, Vector3 hi) { return {(lo + hi) / 2, (hi - lo) / 2}; }
    void Encapsulate(Vector3 p);
    // The sides are parallel to the axes, so two opposite corners bring in the whole box.
    void Encapsulate(const Bounds& o) {
        Encapsulate(o.Min());
        Encapsulate(o.Max());
    }

    bool Contains(Vector3 p) const;
    bool Intersects(const Bounds& o) const;
    Vector2 Nearest(Vector2 place) const;  // the nearest point in it, ignoring z
};

// An affine transformation. Its columns map a point p to x*p.x + y*p.y + z*p.z + origin.
struct Matrix {
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

    // Scales first, then rotates, then moves. Each column is where a scaled unit axis ends up
    // after the rotation.
    static Matrix Of(Vector3 position, Quaternion rotation, Vector3 scale) {
        return {rotation * Vector3(scale.x, 0, 0), rotation * Vector3(0, scale.y, 0), rotation * Vector3(0, 0, scale.z),
                position};
    }

    // For offsets and directions, which a move doesn't change; Point is for positions.
    Vector3 Direction(Vector3 v) const { return x * v.x + y * v.y + z * v.z; }
    Vector3 Point(Vector3 p) const { return Direction(p) + origin; }
    // Applies o first, so the outer transformation stands on the left. The origin of o is a
    // position and goes through Point, while its axes are directions.
    Matrix operator*(const Matrix& o) const {
        return {Direction(o.x), Direction(o.y), Direction(o.z), Point(o.origin)};
    }

    // An axis with the scale 0 is 0 in the inverse, too.
    Matrix Inverse() const;
};
