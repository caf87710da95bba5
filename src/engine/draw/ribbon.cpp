#include "engine/draw/ribbon.h"

namespace {

// One cut across the band. Between two of them lie a body and, at each side, an edge one pixel wide that fades out.
struct Cut {
    Vector3 at;
    Vector2 across;  // a unit long, or longer in a mitre
    float half;      // of the width
    Color color;
    float u;
};

Vector2 LeftOf(Vector2 direction) { return {-direction.y, direction.x}; }

Vector2 Turn(Vector2 v, float radians) {
    float c = std::cos(radians), s = std::sin(radians);
    return {v.x * c - v.y * s, v.x * s + v.y * c};
}

}  // namespace

void Ribbon::Draw(Painter& painter) const {
    std::vector<Point> way;
    for (auto& point : points)
        if (way.empty() || Distance(Vector2(way.back().at), Vector2(point.at)) > 1e-5f) way.push_back(point);
    bool closed = loop && way.size() > 2;
    if (closed) way.push_back(way.front());
    if (way.size() < 2) return;
    size_t last = way.size() - 1;
    auto direction = [&](size_t segment) {
        return (Vector2(way[segment + 1].at) - Vector2(way[segment].at)).Normalized();
    };

    std::vector<Cut> cuts;
    auto cut = [&](const Point& point, Vector2 across, float half, Vector2 offset = {}) {
        cuts.push_back({point.at + Vector3(offset), across, half, point.color, point.u});
    };
    // A round end is a row of ever shorter cuts.
    auto cap = [&](const Point& point, Vector2 outward, Vector2 across, int step) {
        float angle = kPi / 2 * step / capSteps, half = point.width / 2;
        cut(point, across, half * std::cos(angle), outward * half * std::sin(angle));
    };
    auto corner = [&](const Point& point, Vector2 before, Vector2 after) {
        float angle = std::atan2(before.Cross(after), before.Dot(after));
        if (std::abs(angle) < 0.6f) {
            Vector2 middle = Turn(before, angle / 2);
            return cut(point, LeftOf(middle) / std::cos(angle / 2), point.width / 2);
        }
        int steps = cornerSteps + 1;
        for (int i = 0; i <= steps; ++i) cut(point, LeftOf(Turn(before, angle * i / steps)), point.width / 2);
    };

    Vector2 first = direction(0), end = direction(last - 1);
    if (closed)
        corner(way[0], end, first);
    else {
        for (int i = capSteps; i > 0; --i) cap(way[0], -first, LeftOf(first), i);
        cut(way[0], LeftOf(first), way[0].width / 2);
    }
    for (size_t i = 1; i < last; ++i) corner(way[i], direction(i - 1), direction(i));
    if (closed)
        corner(way[last], end, first);
    else {
        cut(way[last], LeftOf(end), way[last].width / 2);
        for (int i = 1; i <= capSteps; ++i) cap(way[last], end, LeftOf(end), i);
    }

    float soft = painter.pixel / 2;
    std::vector<int32_t> triangles;
    for (int i = 0; i + 1 < int(cuts.size()); ++i)
        for (int side = 0; side < 3; ++side) {
            int a = i * 4 + side;
            triangles.insert(triangles.end(), {a, a + 4, a + 1, a + 1, a + 4, a + 5});
        }
    auto* room = painter.Triangles(nullptr, cuts.size() * 4, triangles);
    for (auto& [at, across, half, color, u] : cuts) {
        // A band thinner than a pixel is drawn a pixel wide and paler.
        float inner = std::max(half - soft, 0.f), outer = half + soft;
        Color32 body(color.WithAlpha(Clamp01(color.a) * std::min(1.f, half / std::max(soft, 1e-9f)))),
            edge(color.WithAlpha(0));
        *room++ = {at - Vector3(across * outer), {u, 0}, edge};
        *room++ = {at - Vector3(across * inner), {u, 0}, body};
        *room++ = {at + Vector3(across * inner), {u, 1}, body};
        *room++ = {at + Vector3(across * outer), {u, 1}, edge};
    }
}
