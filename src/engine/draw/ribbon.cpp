#include "engine/draw/ribbon.h"

namespace {

// A line across the band. Between two cuts lie the body and, on each side, an edge one pixel wide that fades out.
struct Cut {
    Vector3 at;
    Vector2 left, right;  // how far the band reaches from there
    float half;           // of its width
    Color color;
    float u;
};

Vector2 LeftOf(Vector2 direction) { return {-direction.y, direction.x}; }

Vector2 Turn(Vector2 v, float radians) {
    float c = std::cos(radians);
    float s = std::sin(radians);
    return {v.x * c - v.y * s, v.x * s + v.y * c};
}

std::vector<Cut> CutsAlong(const Ribbon& ribbon) {
    using Point = Ribbon::Point;
    std::vector<Point> way;
    for (auto& point : ribbon.points)
        if (way.empty() || Distance(Vector2(way.back().at), Vector2(point.at)) > 1e-5f) way.push_back(point);
    bool closed = ribbon.loop && way.size() > 2;
    if (closed) way.push_back(way.front());
    if (way.size() < 2) return {};
    size_t last = way.size() - 1;
    auto direction = [&](size_t segment) {
        return (Vector2(way[segment + 1].at) - Vector2(way[segment].at)).Normalized();
    };

    std::vector<Cut> cuts;
    auto cut = [&](const Point& point, Vector2 left, Vector2 right, Vector2 offset = {}) {
        cuts.push_back({point.at + Vector3(offset), left, right, point.width / 2, point.color, point.u});
    };
    // A round end is a row of ever shorter cuts.
    auto cap = [&](const Point& point, Vector2 outward, Vector2 left, int step) {
        float angle = ribbon.capSteps ? kPi / 2 * step / ribbon.capSteps : 0, half = point.width / 2;
        cut(point, left * half * std::cos(angle), -left * half * std::cos(angle), outward * half * std::sin(angle));
    };
    // At a corner the outer side follows an arc, while the inner side stays at the point where both edges meet.
    auto corner = [&](const Point& point, Vector2 before, Vector2 after, float room) {
        float angle = std::atan2(before.Cross(after), before.Dot(after));
        float half = point.width / 2;
        Vector2 mitre = LeftOf(Turn(before, angle / 2)) *
                        std::min(half / std::max(std::cos(angle / 2), 0.01f), std::max(room, half));
        if (std::abs(angle) < 0.6f) return cut(point, mitre, -mitre);
        for (int i = 0, steps = ribbon.cornerSteps + 1; i <= steps; ++i) {
            Vector2 arc = LeftOf(Turn(before, angle * i / steps)) * half;
            angle > 0 ? cut(point, mitre, -arc) : cut(point, arc, -mitre);
        }
    };
    auto length = [&](size_t segment) { return Distance(Vector2(way[segment].at), Vector2(way[segment + 1].at)); };

    Vector2 first = direction(0), end = direction(last - 1);
    float seam = std::min(length(0), length(last - 1));
    if (closed)
        corner(way[0], end, first, seam);
    else
        for (int i = ribbon.capSteps; i >= 0; --i) cap(way[0], -first, LeftOf(first), i);
    for (size_t i = 1; i < last; ++i)
        corner(way[i], direction(i - 1), direction(i), std::min(length(i - 1), length(i)));
    if (closed)
        corner(way[last], end, first, seam);
    else
        for (int i = 0; i <= ribbon.capSteps; ++i) cap(way[last], end, LeftOf(end), i);
    return cuts;
}

}  // namespace

void Ribbon::Draw(Painter& painter) const {
    auto cuts = CutsAlong(*this);
    if (cuts.empty()) return;
    float soft = painter.pixel / 2;
    std::vector<int32_t> triangles;
    for (int i = 0; i + 1 < int(cuts.size()); ++i) {
        for (int side = 0; side < 3; ++side) {
            int a = i * 4 + side;
            triangles.insert(triangles.end(), {a, a + 4, a + 1, a + 1, a + 4, a + 5});
        }
    }
    auto* room = painter.Triangles(nullptr, cuts.size() * 4, triangles);
    for (auto& [at, left, right, half, color, u] : cuts) {
        // A band thinner than a pixel is drawn a pixel wide and paler.
        Color32 body(color.WithAlpha(Clamp01(color.a) * std::min(1.f, half / std::max(soft, 1e-9f))));
        Color32 edge(color.WithAlpha(0));
        Vector2 leftSoft = left.Normalized() * soft;
        Vector2 rightSoft = right.Normalized() * soft;
        bool thin = half < soft;
        *room++ = {at + Vector3(right + rightSoft), {u, 0}, edge};
        *room++ = {at + Vector3(thin ? Vector2() : right - rightSoft), {u, 0}, body};
        *room++ = {at + Vector3(thin ? Vector2() : left - leftSoft), {u, 1}, body};
        *room++ = {at + Vector3(left + leftSoft), {u, 1}, edge};
    }
}
