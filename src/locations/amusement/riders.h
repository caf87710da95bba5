#pragma once
#include "behaviours/characters/character.h"

// Who is below an object, whether it is there or not. Those in the menu strip only were.
template <class F>
void ForRiders(const GameObject* place, F&& call) {
    if (!place) return;
    for (auto* rider : place->AllBelow<KTECharacterController>(Inactive::Include))
        if (!rider->IsInMenu()) call(rider);
}
inline void SeatRiders(const GameObject* place) {
    ForRiders(place, [](KTECharacterController* rider) { rider->ChangeToSit(); });
}
