#pragma once
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "engine/math/vector.h"

// Maps the points of one plane onto another.
struct Plane {
    Vector2 x{1, 0}, y{0, 1}, origin;

    Vector2 operator()(Vector2 p) const { return x * p.x + y * p.y + origin; }
    float Area() const { return x.Cross(y); }  // negative when it mirrors
};

// A convex outline, counter-clockwise, with a rounded border around it: one point makes a circle, two make a line or
// a capsule. All shapes of the 2D physics are put together from these.
struct Hull {
    static constexpr int kMost = 16;  // after Difference; a piece of a collider has at most half of it
    std::array<Vector2, kMost> points;
    int count = 0;
    float radius = 0;

    static Hull Of(std::initializer_list<Vector2> points, float radius = 0);
    static Hull Circle(float radius) { return Of({{0, 0}}, radius); }
    static Hull Box(Vector2 center, Vector2 size, float angle = 0, float radius = 0);  // degrees
    Hull Through(const Plane& plane) const;
    bool IsEmpty() const;  // flat where it should be filled: nothing can touch it
    bool Contains(Vector2 p) const;

    // The nearest place of the border: how far p is from it, negative inside, and which way it faces.
    struct Border {
        float distance;
        Vector2 normal;
    };
    Border From(Vector2 p) const;
    // Where a ray from outside enters. The direction has length 1.
    std::optional<Border> Enter(Vector2 from, Vector2 direction, float reach) const;
};

// Every a - b. How two shapes lie to each other is how the point (0, 0) lies to their difference: a sweep of b against
// a is a ray against it, and their distance, or how deep they overlap, is its distance.
Hull Difference(const Hull& a, const Hull& b);

// Where the border of a, seen along the normal, is nearest to b.
Vector2 MeetingPoint(const Hull& a, const Hull& b, Vector2 normal);

// The filled outline, cut into convex pieces of at most eight points. Either direction round; repeated points are
// allowed, and one that crosses itself still gives something sensible.
std::vector<Hull> ConvexPieces(std::span<const Vector2> outline);
