/*
 * Corrects a thing's world position so that it stands on a surface or floor and stays within its
 * room's limits. The vertical helpers measure from the bottom of the support collider, the
 * sideways ones from the size or bounds of the draggable collider. The functions are independent
 * of each other and keep no state. Only BounceOffSides also changes the velocity.
 */
#include "core/objects/room_limits.h"

#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"

static float EdgeRadius(Collider2D* collider) {
    if (auto* edge = As<EdgeCollider2D>(collider)) return edge->EdgeRadius();
    if (auto* box = As<BoxCollider2D>(collider)) return box->EdgeRadius();
    return 0;
}

void LiftOnto(KTDraggableObject& thing, KTPlacementCollider& surface) {
    // The added 0.1 tolerates a small overlap. With the support at 1.0 and the surface at 1.5, the
    // thing rises by 0.4 and still sinks in by 0.1.
    float bottom = thing.Physics()->SupportBottom() + 0.1f;
    float top = surface.Collider()->GetBounds().Max().y + EdgeRadius(surface.Collider());
    if (bottom < top) thing.SetWorldPositionY(thing.WorldPosition().y + top - bottom);
}

static bool LiftOver(KTDraggableObject& thing, float edgeRadii) {
    auto support = thing.Physics()->SupportCollider();
    Vector2 feet{thing.WorldPosition().x, thing.Physics()->SupportBottom()};
    // The ray goes upwards, so only a floor above the feet is found. Without a hit the thing stays
    // where it is.
    auto floor = Physics2D::Raycast(feet, {0, 1}, Physics2D::kFar, LayerMask::Of("L_FLOOR"), CastHits::SolidOnly);
    if (!floor) return false;
    float gap = 0.01f + edgeRadii * EdgeRadius(floor.collider);
    thing.SetWorldPositionY(floor.point.y - support->Offset().y + support->GetBounds().Size().y + gap);
    return true;
}

void LiftToFloor(KTDraggableObject& thing) { LiftOver(thing, 0); }
bool LiftAboveFloor(KTDraggableObject& thing) { return LiftOver(thing, 2); }

void KeepInRoom(KTDraggableObject& thing) {
    auto& cameras = *KTCameraManager::Instance();
    // While the room changes, the room that is still visible counts.
    auto* room = KTGeneralGameManager::Instance()->RoomAt(cameras.CameraTransform()->Position().x);
    if (!room) room = cameras.CurrentRoom();
    if (!room) return;
    float x = thing.WorldPosition().x;
    float width = thing.Physics()->DraggableCollider()->GetBounds().Size().x;
    // A whole width is kept on both sides of the position. In a room narrower than two widths the
    // right limit wins, because it is tested last.
    if (x - width < room->leftLimit) x = room->leftLimit + width;
    if (x + width > room->rightLimit) x = room->rightLimit - width;
    thing.SetWorldPositionX(x);
}

void BounceOffSides(KTDraggableObject& thing) {
    constexpr float kBeside = 3;  // world units; a thing so far outside still belongs to the room
    constexpr float kBounce = 0.5f;
    auto& town = KTGeneralGameManager::Instance();
    RoomInformations* room = nullptr;
    // The thing's own position goes first; the places beside it count only when no room is there.
    for (float x : {0.f, kBeside, -kBeside})
        if (!room) room = town->RoomAt(thing.WorldPosition().x + x);
    Bounds bounds = thing.Physics()->DraggableCollider()->GetBounds();
    // A thing wider than the room would stick out on the other side after a shift.
    if (!room || bounds.Size().x > room->rightLimit - room->leftLimit) return;
    float beyondLeft = std::max(room->leftLimit - bounds.Min().x, 0.f);
    float beyondRight = std::max(bounds.Max().x - room->rightLimit, 0.f);
    // The thing fits into the room, so at most one side is exceeded, and the sign of shift points
    // inwards.
    float shift = beyondLeft - beyondRight;
    if (shift == 0) return;
    thing.SetWorldPositionX(thing.WorldPosition().x + shift);
    Vector2 velocity = thing.Physics()->Velocity();
    // With a shift of 0.4 and a speed of -2 the product is negative, and the thing flies back at
    // 1. One that already moves inwards keeps its speed.
    bool movesOut = velocity.x * shift < 0;
    if (movesOut) thing.Physics()->SetVelocity({-kBounce * velocity.x, velocity.y});
}
