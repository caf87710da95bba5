#pragma once
#include "behaviours/characters/character.h"

// True while somebody waits in the menu strip. Mostly the camera doesn't show their place in the room then.
inline bool IsAway(const KTDraggableObject* figure) {
    auto person = figure->Get<KTECharacterController>();
    return person && person->IsInMenu();
}
