#pragma once
#include "behaviours/characters/character.h"

// Calls a function for each person below an object, even if the object is switched off. People in the menu strip don't
// count, because they are no longer there.
template <class F>
void EachRider(const GameObject* place, F&& call) {
    if (!place) return;
    for (auto* rider : place->AllWithin<KTECharacterController>(Inactive::Include))
        if (!rider->IsInMenu()) call(rider);
}

inline void SeatRiders(const GameObject* place) {
    EachRider(place, [](KTECharacterController* rider) { rider->ChangeToSit(); });
}
