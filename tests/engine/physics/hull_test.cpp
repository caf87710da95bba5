/*
 * Checks the convex shapes of the physics engine against answers worked out by other means.
 * Outlines are cut into pieces, and a grid of points has to find the same inside and outside in
 * the pieces as in the outline. Pairs of hulls are then compared with distances and directions
 * calculated by hand.
 */
#include "engine/physics/hull.h"

#include <gtest/gtest.h>

namespace {

using Outline = std::vector<Vector2>;

// Whether a point lies in an outline, by counting the sides that a ray crosses.
bool IsInside(const Outline& outline, Vector2 p) {
    bool inside = false;
    for (size_t i = 0; i < outline.size(); ++i) {
        Vector2 a = outline[i];
        Vector2 b = outline[(i + 1) % outline.size()];
        // The ray runs to the right. As one end is tested with > and the other must differ, a
        // level side is skipped, so b.y - a.y is not zero in the division, and a corner at the
        // height of p isn't counted twice where the outline passes through it.
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

TEST(HullTest, OutlinesAreCutIntoConvexPieces) {
    Outline star, wheel;
    for (int i = 0; i < 10; ++i)
        star.push_back(Vector2(std::cos(i * 0.628f), std::sin(i * 0.628f)) * (i % 2 ? 1.f : 2.f));
    // This outline is convex already, but has 40 corners, and a piece may have at most 8, so it
    // must be cut all the same.
    for (int i = 0; i < 40; ++i) wheel.push_back(Vector2(std::cos(i * 0.157f), std::sin(i * 0.157f)) * 2);
    struct Case {
        const char* name;
        Outline outline;
        size_t mostPieces;
    } cases[] = {
        {"box", {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}, 1},
        {"clockwise box with repeated and straight points",
         {{-1, 1}, {0, 1}, {1, 1}, {1, 1}, {1, -1}, {-1, -1}, {-1, 0}},
         1},
        {"cup", {{-1, 1}, {-1, -1}, {1, -1}, {1, 1}, {0.8f, 1}, {0.8f, -0.8f}, {-0.8f, -0.8f}, {-0.8f, 1}}, 4},
        {"spiral",
         {{-2, -2},
          {2, -2},
          {2, 2},
          {-1, 2},
          {-1, 0},
          {0.5f, 0},
          {0.5f, 0.5f},
          {-0.5f, 0.5f},
          {-0.5f, 1.5f},
          {1.5f, 1.5f},
          {1.5f, -1.5f},
          {-2, -1.5f}},
         8},
        {"star", star, 6},
        {"wheel", wheel, 8},
    };
    for (auto& [name, outline, most] : cases) {
        auto pieces = ConvexPieces(outline);
        EXPECT_LE(pieces.size(), most) << name;
        for (auto& piece : pieces) EXPECT_LE(piece.count, 8) << name;
        int wrong = 0;
        // The grid runs from -2.03 to about 2.04, a little beyond the outlines, so that points
        // outside are tried too.
        for (float x = -2.03f; x < 2.1f; x += 0.11f) {
            for (float y = -2.03f; y < 2.1f; y += 0.11f) {
                bool found = std::ranges::any_of(pieces, [&](auto& piece) { return piece.Contains({x, y}); });
                wrong += found != IsInside(outline, {x, y});
            }
        }
        EXPECT_EQ(wrong, 0) << name;
    }
    EXPECT_TRUE(ConvexPieces(Outline{{0, 0}, {1, 1}}).empty());
    // How such an outline is filled is left open; it must just not vanish.
    EXPECT_FALSE(ConvexPieces(Outline{{0, 0}, {1, 1}, {1, 0}, {0, 1}}).empty()) << "crosses itself";
}

TEST(HullTest, DistancesHoldInsideAndOutside) {
    Hull box = Hull::Box({}, {2, 2});
    // The radius is added around the box: the corners at (1, 1) and (4, 5) are 5 apart, less 0.5
    // makes 4.5.
    Hull round = Hull::Box({}, {2, 2}, 0, 0.5f);
    Hull circle = Hull::Of({{}}, 1);
    Hull capsule = Hull::Of({{-1, 0}, {1, 0}}, 0.5f);
    Hull line = Hull::Of({{-1, 0}, {1, 0}});
    struct Case {
        const Hull &a, &b;
        Vector2 apart;
        float distance;
        Vector2 normal;  // from a towards b
    } cases[] = {
        {box, box, {3, 0.5f}, 1, {1, 0}},          {box, box, {1.5f, 0}, -0.5f, {1, 0}},
        {box, round, {5, 6}, 4.5f, {0.6f, 0.8f}},  {box, circle, {4, 5}, 4, {0.6f, 0.8f}},
        {capsule, circle, {0, 3}, 1.5f, {0, 1}},   {capsule, circle, {5, 3}, 3.5f, {0.8f, 0.6f}},
        {line, circle, {0, 0.5f}, -0.5f, {0, 1}},  {line, box, {0, -1.5f}, 0.5f, {0, -1}},
        {circle, circle, {3, 4}, 3, {0.6f, 0.8f}},
    };
    for (auto& [a, b, apart, distance, normal] : cases) {
        Hull other = b.MappedBy({{1, 0}, {0, 1}, apart});
        // The gap between two shapes equals the distance from the origin to the border of their
        // difference. It is negative where they overlap: boxes 1.5 apart with half widths of 1
        // give -0.5.
        auto border = Difference(a, other).NearestBorder({});
        EXPECT_NEAR(border.distance, distance, 1e-5f) << apart.x << " " << apart.y;
        EXPECT_NEAR(Distance(border.normal, normal), 0, 1e-5f) << apart.x << " " << apart.y;
        // The nearest points of both shapes are this far apart.
        Vector2 here = MeetingPoint(a, other, border.normal);
        // Seen from the other shape, the direction is reversed.
        Vector2 there = MeetingPoint(other, a, -border.normal);
        EXPECT_NEAR(Distance(here + border.normal * distance, there), 0, 1e-5f) << apart.x << " " << apart.y;
    }
}

}  // namespace
