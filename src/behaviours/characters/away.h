#pragma once
#include "behaviours/characters/character.h"

// Whether somebody has a place here, but waits in the menu strip until that is seen.
inline bool IsAway(const KTDraggableObject* who) {
    auto person = who->Get<KTECharacterController>();
    return person && person->IsInMenu();
}
