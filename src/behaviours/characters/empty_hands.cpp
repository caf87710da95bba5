#include "behaviours/characters/empty_hands.h"

#include "behaviours/characters/character.h"

DESCRIBE(EmptyHands);

void EmptyAndLockHands(const KTECharacterController& person, TouchLock& hands) {
    person.DropHeldThings();
    for (auto& hand : person.Hands()) hands.Close(hand);
}

void EmptyHands::LockHands() {
    hands.Open();
    for (auto guests = Socket()->DraggablesList(); auto& guest : guests)
        if (auto person = GetWithin<KTECharacterController>(guest))
            EmptyAndLockHands(*person, hands);  // also in a pram
}
