#pragma once
#include "engine/physics/colliders.h"

// For scripts of partners.
struct ConvexHull {
    // The corners around all points, counter-clockwise from the lowest one.
    static List<Vector2> MakeConvexHull(List<Vector2> points);
};

// Keeps things that are driven, like cars, inside the areas that the colliders of a layer cover.
struct PolyNavigation {
    // How far a car can go straight from vStart to vDestiny. The hit has the last point of the way, and the first edge
    // on it.
    static RaycastHit2D GetLimitedDestinationInPolygon(Vector2 vDestiny, Vector2 vStart, LayerMask layer);
    // The next place on the way to hit. A car that is nearer to the edge than margin slides along the edge.
    static Vector2 GetSlidedDestinationInPolygon(Vector2 vStart, const RaycastHit2D& hit, float normalSpeed,
                                                 float slideSpeed, float margin, LayerMask layer);
};

// Whether one thing lies wholly inside another.
struct Physics2DExtensions {
    static bool BoundsIsEncapsulated(const Bounds& outer, const Bounds& inner);  // borders may touch
    static bool IsInsideCollider(const Collider2D* inner, const Collider2D* outer);
    static bool IsColliderAInsideColliders(const Collider2D* a, const List<Collider2D*>& b);  // in any enabled one
    // Whether each enabled collider of a is inside any enabled collider of b.
    static bool AreCollidersAInsideCollidersB(const List<Collider2D*>& a, const List<Collider2D*>& b);
    static bool IsInsideGameObject(const GameObject* a, const GameObject* b);
};
