#pragma once
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "engine/math/vector.h"

// Maps the points of one plane onto another, as from a collider's own space into the world.
struct PlaneMap {
    Vector2 x{1, 0}, y{0, 1}, origin;

    Vector2 operator()(Vector2 p) const { return x * p.x + y * p.y + origin; }
    float Area() const { return x.Cross(y); }  // negative when it mirrors
};

// A convex outline, counter-clockwise, with a rounded border around it: one point makes a circle, two make a line or
// a capsule. All shapes of the 2D physics are put together from these.
struct Hull {
    static constexpr int kMostPoints = 16;  // after Difference; a piece of a collider has at most half as many
    std::array<Vector2, kMostPoints> points;
    int count = 0;
    float radius = 0;

    static Hull Of(std::initializer_list<Vector2> points, float radius = 0);
    static Hull Circle(float radius) { return Of({{0, 0}}, radius); }
    static Hull Box(Vector2 center, Vector2 size, float angle = 0, float radius = 0);  // degrees
    Hull MappedBy(const PlaneMap& map) const;
    bool IsEmpty() const;  // flat, or much too large: nothing can touch it
    bool Contains(Vector2 p) const;

    // A point of the border: its distance from somewhere, and the direction that the border faces there.
    struct Border {
        float distance;
        Vector2 normal;
    };
    Border NearestBorder(Vector2 p) const;  // the distance is negative when p is inside
    // Where a ray from outside enters. The direction has length 1.
    std::optional<Border> RayEntry(Vector2 from, Vector2 direction, float reach) const;
};

// The shape of all points a - b. It replaces b by the point (0, 0): a sweep of b against a is a ray from this point
// against the difference, and the distance or overlap of a and b is this point's distance from the difference.
Hull Difference(const Hull& a, const Hull& b);

// The point on the border of a that is nearest to b. The normal points from a to b.
Vector2 MeetingPoint(const Hull& a, const Hull& b, Vector2 normal);

// Cuts a filled outline into convex pieces of at most eight points. The outline may go either way round and repeat
// points. One that crosses itself still gives usable pieces.
std::vector<Hull> ConvexPieces(std::span<const Vector2> outline);
