#pragma once
#include "engine/physics/colliders.h"

struct ConvexHull {
    // The corners around all points, counter-clockwise from the lowest one.
    static std::vector<Vector2> MakeConvexHull(std::vector<Vector2> points);
};

// Keeps what is driven inside the areas that the colliders of a layer cover.
struct PolyNavigation {
    // As far as one can go straight from vStart to vDestiny: the point of the hit, with the edge that ends the way.
    static RaycastHit2D GetLimitedDestinationInPolygon(Vector2 vDestiny, Vector2 vStart, LayerMask layer);
    // The next place on the way there. Nearer than margin to the edge it slides along.
    static Vector2 GetSlidedDestinationInPolygon(Vector2 vStart, const RaycastHit2D& hit, float normalSpeed,
                                                 float slideSpeed, float margin, LayerMask layer);
};

// Whether one thing lies wholly inside another.
struct Physics2DExtensions {
    static bool IsInsideCollider(const Collider2D* a, const Collider2D* b);
    // Each collider of a that is switched on, in any that is switched on of b.
    static bool AreCollidersAInsideCollidersB(const std::vector<Collider2D*>& a, const std::vector<Collider2D*>& b);
    static bool IsInsideGameObject(const GameObject* a, const GameObject* b);
};
