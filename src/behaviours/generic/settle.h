#pragma once
#include "engine/animate/tween.h"

// Ends a motion where it would have led. For BeforeSave: what is saved on its way stands a little further off after
// every restart.
//
//     void BeforeSave() override { Settle(lever, OnlyY(0.6f)); }
inline void Settle(Tween::Target what, Along place) {
    if (!what.object) return;
    Tween::Stop(what);
    auto* transform = what.object->transform;
    Vector3 at = transform->LocalPosition();
    transform->SetLocalPosition(
        {place.x ? place.value.x : at.x, place.y ? place.value.y : at.y, place.z ? place.value.z : at.z});
}
