/*
 * Does the geometry of convex outlines with a rounded border: builds and maps them, measures
 * points and rays against them, and cuts free outlines into convex pieces. Difference turns a
 * question about two hulls into one about a point or a ray and a single hull, which NearestBorder
 * and RayEntry can answer; MeetingPoint then tells where the two touch. Points must run
 * counter-clockwise, because the right-hand side of an edge is taken as its outside.
 */
#include "engine/physics/hull.h"

#include <algorithm>

Hull Hull::Of(std::initializer_list<Vector2> points, float radius) {
    Hull hull;
    for (Vector2 p : points) hull.points[hull.count++] = p;
    hull.radius = std::max(radius, 0.f);
    return hull;
}

Hull Hull::Box(Vector2 center, Vector2 size, float angle, float radius) {
    float sin = std::sin(angle / kDegrees);
    float cos = std::cos(angle / kDegrees);
    // Without the absolute values, one negative size would turn the corners clockwise. A size of
    // (-2, 4) gives the same box as (2, 4).
    Vector2 x = Vector2(cos, sin) * (std::abs(size.x) / 2);
    Vector2 y = Vector2(-sin, cos) * (std::abs(size.y) / 2);
    return Of({center - x - y, center + x - y, center + x + y, center - x + y}, radius);
}

Hull Hull::MappedBy(const PlaneMap& map) const {
    Hull hull;
    hull.count = count;
    // A circle can't become an ellipse here, so the longer axis counts: a scale of (2, 3) turns
    // radius 1 into 3.
    hull.radius = radius * std::sqrt(std::max(map.x.SqrLength(), map.y.SqrLength()));
    bool isMirrored = map.Area() < 0;
    // Mirroring turns the outline clockwise, and writing it backwards restores the order.
    for (int i = 0; i < count; ++i) hull.points[isMirrored ? count - 1 - i : i] = map(points[i]);
    if (count == 2 && hull.points[0] == hull.points[1]) hull.count = 1;
    return hull;
}

bool Hull::IsEmpty() const {
    constexpr float kFar = 1e5f;  // the library fails beyond it, and with NaN
    // The comparison is negated so that NaN, which fails every comparison, counts as too far.
    for (int i = 0; i < count; ++i)
        if (!(std::abs(points[i].x) + std::abs(points[i].y) + std::abs(radius) < kFar)) return true;
    if (count < 3) return count < 2 && radius <= 0;
    float area = 0;
    // Sums a fan of triangles around the first point, which gives twice the area. A clockwise
    // outline comes out negative and so counts as empty.
    for (int i = 2; i < count; ++i) area += (points[i - 1] - points[0]).Cross(points[i] - points[0]);
    return area < 1e-6f;  // the library can't weigh a smaller one either
}

bool Hull::Contains(Vector2 p) const {
    if (count > 2) {
        int i = 0;
        while (i < count && (points[(i + 1) % count] - points[i]).Cross(p - points[i]) >= 0) ++i;
        if (i == count) return true;
    }
    return radius > 0 && NearestBorder(p).distance <= 0;
}

Hull::Border Hull::NearestBorder(Vector2 p) const {
    float inside = -std::numeric_limits<float>::infinity();
    float nearest = -inside;
    Vector2 normal, away;
    for (int i = 0; i < count; ++i) {
        Vector2 a = points[i], edge = points[i + 1 < count ? i + 1 : 0] - a, to = p - a;
        float length = edge.Length();
        if (length > 0) {
            edge = edge / length;
            Vector2 out(edge.y, -edge.x);
            // Inside, the nearest edge is the one with the greatest signed distance. In a 2 by 2
            // box around (0, 0), the point (0.9, 0) has -0.1 to the right edge and -1 or less to
            // the others, so the result is -0.1 with normal (1, 0).
            if (float d = out.Dot(to); d > inside) {
                inside = d;
                normal = out;
            }
            to -= edge * Clamp(to.Dot(edge), 0, length);
        }
        if (float d = to.SqrLength(); d < nearest) {
            nearest = d;
            away = to;
        }
    }
    // A line of two points has no inside; its two edges face opposite ways, so it needs the
    // distance to the segment.
    if (count > 2 && inside <= 0) return {inside - radius, normal};
    nearest = std::sqrt(nearest);
    // On a line or a point itself there is no direction away from it. A line then keeps the normal
    // of an edge, and a lone point gets an arbitrary one, as callers need length 1.
    if (nearest > 0)
        normal = away / nearest;
    else if (normal == Vector2())
        normal = {0, 1};
    return {nearest - radius, normal};
}

std::optional<Hull::Border> Hull::RayEntry(Vector2 from, Vector2 direction, float reach) const {
    std::optional<Border> first;
    auto consider = [&](float distance, Vector2 normal) {
        // Edges and corner circles are tried in no special order. Some hits lie within the hull,
        // but the true entry comes before them, so the smallest distance wins.
        if (distance >= 0 && distance <= (first ? first->distance : reach)) first = {distance, normal};
    };
    for (int i = 0; i < count; ++i) {
        Vector2 to = points[i] - from;
        if (count > 1) {
            Vector2 edge = points[i + 1 < count ? i + 1 : 0] - points[i];
            float length = edge.Length();
            Vector2 out = Vector2(edge.y, -edge.x) / length;
            float speed = direction.Dot(out);
            if (length > 0 && speed < 0) {
                // The edge is moved out by the radius. From (5, 0) towards (-1, 0), an edge at x =
                // 1 with radius 0.5 gives (-4 + 0.5) / -1 = 3.5.
                float distance = (to.Dot(out) + radius) / speed;
                float along = (direction * distance - to).Dot(edge) / length;
                // Without some slack, rounding could let a ray slip between two edges at a sharp
                // corner.
                float slack = length * 1e-5f;
                if (along >= -slack && along <= length + slack) consider(distance, out);
            }
        }
        if (radius > 0) {
            float side = direction.Cross(to);
            if (std::abs(side) >= radius) continue;
            // Goes back from the point nearest to the corner by half the chord: radius 5 and side
            // 3 give 4.
            float distance = direction.Dot(to) - std::sqrt(radius * radius - side * side);
            consider(distance, (direction * distance - to) / radius);
        }
    }
    return first;
}

Hull Difference(const Hull& a, const Hull& b) {
    // Goes along both outlines, from their lowest points on. The next edge is always the one that turns less.
    auto lowest = [](const Hull& hull, float sign) {
        int best = 0;
        for (int i = 1; i < hull.count; ++i) {
            Vector2 d = (hull.points[i] - hull.points[best]) * sign;
            if (d.y < 0 || (d.y == 0 && d.x < 0)) best = i;
        }
        return best;
    };
    // Sorts edges by their angle from 0 to 360 degrees. A cross product alone can only order
    // directions less than half a turn apart, so the upper half goes first: (1, 0), (0, 1), (-1,
    // 0), (0, -1).
    auto isBefore = [](Vector2 e, Vector2 f) {
        bool upE = e.y > 0 || (e.y == 0 && e.x > 0), upF = f.y > 0 || (f.y == 0 && f.x > 0);
        return upE == upF ? e.Cross(f) > 0 : upE;
    };
    Hull difference;
    difference.radius = a.radius + b.radius;
    // The lowest point of -b is the highest of b. Starting both there makes the edges of each come
    // in the order of isBefore.
    int i = lowest(a, 1), j = lowest(b, -1);
    int leftA = a.count > 1 ? a.count : 0;  // edges still to go
    int leftB = b.count > 1 ? b.count : 0;
    do {
        Vector2 p = a.points[i], q = b.points[j];
        difference.points[difference.count++] = p - q;
        int nextI = i + 1 < a.count ? i + 1 : 0;
        int nextJ = j + 1 < b.count ? j + 1 : 0;
        Vector2 edgeA = a.points[nextI] - p, edgeB = q - b.points[nextJ];
        // When neither edge is before the other they are parallel, and both advance as one edge.
        // Two upright boxes thus give four points, not eight. At least one side advances while
        // edges are left, so the loop ends.
        bool stepA = leftA && (!leftB || !isBefore(edgeB, edgeA));
        bool stepB = leftB && (!leftA || !isBefore(edgeA, edgeB));
        if (stepA) {
            i = nextI;
            --leftA;
        }
        if (stepB) {
            j = nextJ;
            --leftB;
        }
    } while (leftA || leftB);
    return difference;
}

Vector2 MeetingPoint(const Hull& a, const Hull& b, Vector2 normal) {
    Vector2 along(-normal.y, normal.x);
    // The point or the edge that lies furthest along a direction, as an interval on the line across it.
    auto front = [&](const Hull& hull, Vector2 direction) {
        float furthest = hull.points[0].Dot(direction);
        for (int i = 1; i < hull.count; ++i) furthest = std::max(furthest, hull.points[i].Dot(direction));
        float lo = std::numeric_limits<float>::infinity();
        float hi = -lo;
        for (int i = 0; i < hull.count; ++i) {
            if (hull.points[i].Dot(direction) > furthest - 1e-3f) {
                lo = std::min(lo, hull.points[i].Dot(along));
                hi = std::max(hi, hull.points[i].Dot(along));
            }
        }
        return std::array{lo, hi, furthest};
    };
    auto [loA, hiA, height] = front(a, normal);
    auto [loB, hiB, _] = front(b, -normal);
    // Takes the middle of the part where both fronts overlap: a box from 0 to 4 under one from 3
    // to 9 meets it at 3.5. A corner is an interval of length 0.
    return normal * (height + a.radius) + along * ((std::max(loA, loB) + std::min(hiA, hiB)) / 2);
}

// ---- decomposition

namespace {

using Ring = std::vector<Vector2>;

float Turn(Vector2 a, Vector2 b, Vector2 c) { return (b - a).Cross(c - b); }

// Returns the outline counter-clockwise, without repeated points and without points on a straight line.
Ring Clean(std::span<const Vector2> outline) {
    Ring ring;
    // 999 points are all kept; of 1000 only every second one is.
    size_t step = outline.size() / 1000 + 1;  // cutting more points than that would take for ever
    for (size_t i = 0; i < outline.size(); i += step) ring.push_back(outline[i]);
    float area = 0;
    for (size_t i = 0; i < ring.size(); ++i) area += ring[i].Cross(ring[(i + 1) % ring.size()]);
    if (area < 0) std::ranges::reverse(ring);
    for (size_t i = 0; i < ring.size() && ring.size() > 2;) {
        Vector2 before = ring[(i + ring.size() - 1) % ring.size()];
        Vector2 after = ring[(i + 1) % ring.size()];
        if (std::abs(Turn(before, ring[i], after)) > 1e-6f * (after - before).SqrLength() && ring[i] != before) {
            ++i;
        } else {
            ring.erase(ring.begin() + i);
            // The point before has a new neighbour now and may have become straight, so it is
            // tested again.
            i -= i > 0;
        }
    }
    return ring;
}

bool IsEar(const Ring& ring, size_t i) {
    size_t n = ring.size();
    Vector2 a = ring[(i + n - 1) % n], b = ring[i], c = ring[(i + 1) % n];
    if (Turn(a, b, c) <= 0) return false;
    for (Vector2 p : ring)
        if (p != a && p != b && p != c && Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 && Turn(c, a, p) >= 0) return false;
    return true;
}

// Joins a triangle to a piece that shares an edge with it, when the whole stays convex.
bool Join(Ring& piece, const Ring& triangle) {
    if (piece.size() >= Hull::kMostPoints / 2) return false;
    for (size_t i = 0; i < piece.size(); ++i) {
        for (size_t j = 0; j < 3; ++j) {
            // Both run counter-clockwise, so a shared edge has opposite directions in them. Exact
            // comparison works because the points are unchanged copies from the ring.
            if (piece[i] != triangle[(j + 1) % 3] || piece[(i + 1) % piece.size()] != triangle[j]) continue;
            Ring joined = piece;
            joined.insert(joined.begin() + i + 1, triangle[(j + 2) % 3]);
            for (size_t k = 0, n = joined.size(); k < n; ++k)
                if (Turn(joined[k], joined[(k + 1) % n], joined[(k + 2) % n]) < 0) return false;
            piece = std::move(joined);
            return true;
        }
    }
    return false;
}

}  // namespace

std::vector<Hull> ConvexPieces(std::span<const Vector2> outline) {
    Ring ring = Clean(outline);
    std::vector<Ring> pieces;
    while (ring.size() > 2) {
        size_t ear = 0;
        size_t n = ring.size();
        while (ear < n && !IsEar(ring, ear)) ++ear;
        // Cutting off a corner anyway makes the ring shorter in each round, so the loop ends. If
        // that corner doesn't turn left, its triangle is dropped below.
        if (ear == n) ear = 0;  // it crosses itself
        Ring triangle{ring[(ear + n - 1) % n], ring[ear], ring[(ear + 1) % n]};
        ring.erase(ring.begin() + ear);
        if (Turn(triangle[0], triangle[1], triangle[2]) <= 0) continue;
        // Join changes the piece when it succeeds, and none_of stops there, so a triangle goes
        // into one piece only. The two triangles of a square become one piece.
        if (std::ranges::none_of(pieces, [&](Ring& piece) { return Join(piece, triangle); }))
            pieces.push_back(std::move(triangle));
    }
    std::vector<Hull> hulls;
    for (auto& piece : pieces) {
        Hull hull;
        hull.count = int(piece.size());
        std::copy(piece.begin(), piece.end(), hull.points.begin());
        hulls.push_back(hull);
    }
    return hulls;
}
