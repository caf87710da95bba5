/*
 * Helps toys that move by themselves: tells whether ground goes on under them, brings them out
 * from behind furniture, and takes them off their surface.
 */
#include "behaviours/vehicles/ground.h"

#include "core/game/rooms.h"
#include "core/objects/placement.h"

// On an edge that ends at x 10, with a margin of 0.2, a thing going right is carried while its x
// is below 9.8. The margin has no effect on a polygon.
bool GroundGoesOn(Collider2D* ground, Vector2 point, bool toLeft, float margin) {
    if (As<PolygonCollider2D>(ground)) return ground->Contains(point);
    if (!As<EdgeCollider2D>(ground)) return false;
    Bounds bounds = ground->GetBounds();
    return toLeft ? bounds.Min().x < point.x - margin : bounds.Max().x > point.x + margin;
}

// Does nothing for null, or if the parent isn't a floor.
void ComeOutOfCover(KTDraggableObject* thing) {
    auto floor = thing ? GetFrom<KTPlacementCollider>(thing->transform->Parent()) : nullptr;
    if (floor && floor->IsFloor()) thing->ComeIntoReach(floor);
}

// The toy moves to its room's SaveHierarchy, or to no parent at all if it is outside a room.
void LiftOffSurface(KTDraggableObject* toy) {
    if (!toy) return;
    auto room = toy->Above<KTRoom>();
    toy->transform->SetParent(room ? room->SaveHierarchy->transform : nullptr);
    toy->StopFalling();
    toy->Physics()->SetKinematic(true);
}
