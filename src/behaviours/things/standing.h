#pragma once
#include "core/objects/placement.h"
#include "core/script.h"

// Whether the thing stands on this board or is above it. A thrown thing that slides off a board belongs to that board
// until it lands.
inline bool IsAboveBoard(const Ref<KTDraggableObject>& thing, const Ref<KTPlacementCollider>& board) {
    Bounds ground = board->Collider()->GetBounds();
    Vector2 feet = thing->Physics()->SupportCollider()->GetBounds().center;
    return feet.y > ground.Min().y && feet.x > ground.Min().x && feet.x < ground.Max().x;
}

// Whether a thing with a surface of its own, like a table, stands again after it was carried. Only then may its surface
// be solid: on the way down it would catch on people behind it. Once it stands, nobody's feet can lift it.
inline bool SettleIfStanding(const Ref<KTDraggableObject>& thing) {
    auto physics = thing->Physics();
    if (thing->IsMoving() || thing->IsFalling() || physics->Velocity() != Vector2()) return false;
    constexpr float kAir = 0.1f;  // units: higher up, it only stops for a moment on somebody
    Landing landing = physics->PlacementHit();
    if (!landing.surface || physics->SupportBottom() > landing.bottom + kAir) return false;
    physics->SetKinematic(true);
    return true;
}
