#pragma once
#include "core/script.h"

// Whether a thing that has a surface of its own stands again after it was carried. Only then may that be solid: on its
// way down it would catch on whoever stands behind it. From now on nobody's feet lift it.
inline bool StandsFirm(const Ref<KTDraggableObject>& thing) {
    auto physics = thing->Physics();
    if (thing->IsMoving() || thing->IsFalling() || physics->Velocity() != Vector2()) return false;
    constexpr float kAir = 0.1f;  // it also stops for a moment where it has come past somebody
    if (!physics->PlacementHit() || physics->SupportBottom() > physics->LastBottomPoint() + kAir) return false;
    physics->SetKinematic(true);
    return true;
}
