/*
 * Works out shapes and places from points and colliders: a hull around points, the reach of a
 * driven thing, and whether one collider lies in another. For driving, the limited destination
 * comes first, and its hit is then the input for the sliding step. The nesting tests build on each
 * other, from bounds through single colliders to whole objects.
 */
#include "core/basics/polygons.h"

// ---- hull

List<Vector2> ConvexHull::MakeConvexHull(List<Vector2> points) {
    auto lower = [](Vector2 a, Vector2 b) { return a.y != b.y ? a.y < b.y : a.x < b.x; };
    std::sort(points.begin(), points.end(), lower);
    points.erase(std::unique(points.begin(), points.end()), points.end());
    // A single point would be popped at the end of both sides and get lost.
    if (points.size() < 3) return points;
    // Up along the right side, then down along the left one, leaving out every corner that turns inwards.
    List<Vector2> hull;
    for (int side = 0; side < 2; ++side) {
        size_t sideBegin = hull.size();
        for (auto point : points) {
            // A cross product of 0 also removes the corner, so points along a straight edge are
            // left out. sideBegin protects the corners of the first side while the second is
            // built.
            while (hull.size() >= sideBegin + 2 && (hull.back() - hull.end()[-2]).Cross(point - hull.back()) <= 0)
                hull.pop_back();
            hull.push_back(point);
        }
        hull.pop_back();  // the other side begins with it
        std::ranges::reverse(points);
    }
    return hull;
}

// ---- driving

RaycastHit2D PolyNavigation::GetLimitedDestinationInPolygon(Vector2 vDestiny, Vector2 vStart, LayerMask layer) {
    constexpr float kBeside = 0.01f;       // just past an edge
    constexpr size_t kMostCrossings = 20;  // so that the loop always ends
    auto stepBack = (vStart - vDestiny).Normalized() * kBeside;
    List<RaycastHit2D> crossings;  // from the destination to the start
    if (Distance(vDestiny, vStart) >= 0.15f) {
        // Going backwards, an edge met from outside is one where the way from vStart leaves an
        // area. With areas from 0 to 4 and 4 to 7, a start at 0 and a destination at 10, the
        // crossings are 7, then 4. Behind 4 the second area goes on, behind 7 there is nothing, so
        // the way ends at 7.
        for (auto p = vDestiny; Distance(p, vStart) > kBeside && crossings.size() < kMostCrossings;
             p = crossings.back().point + stepBack) {
            auto hit = Physics2D::Linecast(p, vStart, layer, CastHits::FromOutside);
            if (!hit) break;
            crossings.push_back(hit);
        }
    }
    auto nearest = crossings.empty() ? RaycastHit2D() : crossings.back();
    // Only the point is replaced; the normal stays that of the crossing nearest to the start.
    nearest.point = vDestiny;
    // The way ends at the first edge behind which there is nothing; others lie between two areas that touch.
    for (auto crossing = crossings.rbegin(); crossing != crossings.rend(); ++crossing) {
        if (!Physics2D::OverlapPoint(crossing->point - stepBack, layer)) {
            nearest.point = crossing->point;
            break;
        }
    }
    return nearest;
}

Vector2 PolyNavigation::GetSlidedDestinationInPolygon(Vector2 vStart, const RaycastHit2D& hit, float normalSpeed,
                                                      float slideSpeed, float margin, LayerMask layer) {
    Vector2 target = hit.point;
    Vector2 toward = (hit.point - vStart).Normalized();
    if (Distance(hit.point, vStart) < margin) {
        Vector2 edge(-hit.normal.y, hit.normal.x);
        // The cross product is the share of the direction that runs along the edge. For the normal
        // (0, 1) and the direction (0.6, 0.8), edge is (-1, 0) and the product -0.6, so the target
        // lies 0.6 * slideSpeed to the right. Head-on it is 0.
        target = vStart + edge * (hit.normal.Cross(toward) * slideSpeed);
    }
    Vector2 nextPlace = Lerp(vStart, target, normalSpeed);
    return Physics2D::OverlapPoint(nextPlace, layer) ? nextPlace : vStart;
}

// ---- nesting

bool Physics2DExtensions::BoundsIsEncapsulated(const Bounds& outer, const Bounds& inner) {
    return outer.Contains(inner.Min()) && outer.Contains(inner.Max());
}

bool Physics2DExtensions::IsInsideCollider(const Collider2D* inner, const Collider2D* outer) {
    if (inner == outer) return false;
    Bounds innerBounds = inner->GetBounds();
    Bounds outerBounds = outer->GetBounds();
    // With equal depths, only x and y decide.
    outerBounds.center.z = innerBounds.center.z;
    if (!BoundsIsEncapsulated(outerBounds, innerBounds)) return false;
    auto between = inner->DistanceTo(outer);
    if (between.distance >= 0) return false;
    // Where two colliders merely overlap, each holds the other's nearest point.
    auto step = between.normal * 0.005f;
    return inner->Contains(between.pointB - step) != outer->Contains(between.pointA + step);
}

bool Physics2DExtensions::IsColliderAInsideColliders(const Collider2D* a, const List<Collider2D*>& b) {
    return std::ranges::any_of(b, [&](auto* outer) { return outer->ActiveAndEnabled() && IsInsideCollider(a, outer); });
}

bool Physics2DExtensions::AreCollidersAInsideCollidersB(const List<Collider2D*>& a, const List<Collider2D*>& b) {
    return std::ranges::all_of(
        a, [&](auto* inner) { return !inner->ActiveAndEnabled() || IsColliderAInsideColliders(inner, b); });
}

bool Physics2DExtensions::IsInsideGameObject(const GameObject* a, const GameObject* b) {
    auto inner = a->AllWithin<Collider2D>();
    auto outer = b->AllWithin<Collider2D>();
    // A test over an empty list is true, so without these checks a thing with no colliders would
    // be inside everything.
    return !inner.empty() && !outer.empty() && AreCollidersAInsideCollidersB(inner, outer);
}
