#pragma once
#include "engine/animate/tween.h"

// Stops a motion and puts the thing at its end. Call it in BeforeSave: a thing that is saved on its way would stand a
// little further off after every restart.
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
