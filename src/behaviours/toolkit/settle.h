#pragma once
#include "engine/animate/tween.h"

// Stops a motion and puts the thing at its end. Call it in BeforeSave: a thing that is saved on its way would stand a
// little further off after every restart.
//
//     void BeforeSave() override { Settle(lever, OnlyY(0.6f)); }
inline void Settle(Tween::Target thing, TweenGoal end) {
    if (!thing.object) return;
    Tween::Stop(thing);
    Vector3 position = thing.object->transform->LocalPosition();
    if (end.x) position.x = end.value.x;
    if (end.y) position.y = end.value.y;
    if (end.z) position.z = end.value.z;
    thing.object->transform->SetLocalPosition(position);
}
