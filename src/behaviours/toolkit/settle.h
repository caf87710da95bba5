#pragma once
#include "engine/animate/tween.h"

// Puts a thing somewhere within its parent at once. PlaceAt(lever, OnlyY(0.6f)) only changes its height. BeforeSave
// puts parts that may be on their way where the next start expects them: otherwise they would stand a little further
// off after every restart.
//
//     void BeforeSave() override { PlaceAt(lever, OnlyY(0.6f)); }
inline void PlaceAt(Tween::Target thing, TweenGoal place) {
    if (!thing.object) return;
    Vector3 position = thing.object->transform->LocalPosition();
    if (place.x) position.x = place.value.x;
    if (place.y) position.y = place.value.y;
    if (place.z) position.z = place.value.z;
    thing.object->transform->SetLocalPosition(position);
}

// Stops a motion and puts the thing at its end.
inline void Settle(Tween::Target thing, TweenGoal end) {
    if (!thing.object) return;
    Tween::Stop(thing);
    PlaceAt(thing, end);
}
