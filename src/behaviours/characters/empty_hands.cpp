#include "behaviours/characters/empty_hands.h"

#include "behaviours/characters/character.h"

DESCRIBE(EmptyHands);

void EmptyAndLockHands(const KTECharacterController& person, TouchLock& hands) {
    person.DropHeldThings();
    for (auto& hand : person.Hands()) hands.Close(hand);
}

void EmptyHands::WhenLoaded() {
    if (auto guest = Socket()->FirstChild()) OnReceivedObject(guest);
}

void EmptyHands::OnReceivedObject(KTDraggableObject* guest) {
    auto person = guest->Within<KTECharacterController>();  // also in a pram
    if (!person) return;
    hands.Open();
    EmptyAndLockHands(*person, hands);
    Listen(person->OnBecameInvisible, &Self::FreeHands);
}

void EmptyHands::OnRemovedObject(KTDraggableObject* guest) {
    hands.Open();
    if (auto person = guest->Within<KTECharacterController>()) Unlisten(person->OnBecameInvisible, &Self::FreeHands);
}
