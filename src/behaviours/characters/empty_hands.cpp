/*
 * Keeps the hands of a socket's guests shut with one shared lock, which is rebuilt from the
 * present guests whenever somebody comes, leaves or is hidden.
 */
#include "behaviours/characters/empty_hands.h"

#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"

DESCRIBE(EmptyHands);

void EmptyAndLockHands(const KTECharacterController& person, TouchLock& hands) {
    person.DropHeldThings();
    for (auto& hand : person.Hands()) hands.Close(hand);
}

void EmptyHands::LockHands() {
    // Opening first frees those who have left or wait in the strip, because the loop closes only
    // the hands of the others.
    hands.Open();
    for (auto guests = Socket()->DraggablesList(); auto& guest : guests) {
        auto person = GetWithin<KTECharacterController>(guest);  // also in a pram
        if (person && !person->IsInMenu()) EmptyAndLockHands(*person, hands);
    }
}

void EmptyHands::OnRemovedObject(KTDraggableObject* guest) {
    LockHands();
    auto person = guest->Within<KTECharacterController>();
    if (!person) return;
    for (auto& hand : person->Hands()) SetHandOpen(hand, true, this);
}
