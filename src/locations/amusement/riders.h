#pragma once
#include "behaviours/characters/character.h"

// Calls a function for each person below an object or in its socket, even if the object is switched off. People in the
// menu strip don't count, because they are no longer there.
template <class F>
void EachRider(const GameObject* place, F&& call) {
    if (!place) return;
    auto callBelow = [&](const GameObject* object) {
        for (auto* rider : object->AllWithin<KTECharacterController>(Inactive::Include))
            if (!rider->IsInMenu()) call(rider);
    };
    callBelow(place);
    auto socket = place->Get<KTSocket>();
    if (!socket) return;
    for (auto& thing : socket->DraggablesList())  // the places of a socket needn't be below it
        if (thing && !thing->transform->IsWithin(place->transform)) callBelow(thing->gameObject);
}

inline void SeatRiders(const GameObject* place) {
    EachRider(place, [](KTECharacterController* rider) { rider->ChangeToSit(); });
}
