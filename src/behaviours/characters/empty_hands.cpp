#include "behaviours/characters/empty_hands.h"

#include "behaviours/characters/character.h"

DESCRIBE(EmptyHands);

void LetGo(const KTECharacterController& person, TouchLock& hands) {
    for (auto& hand : {person.socketData.leftHand, person.socketData.rightHand}) {
        if (!hand) continue;
        hand->DiscardAll();
        hands.Close(hand);
    }
}

void EmptyHands::WhenLoaded() {
    if (auto who = Socket()->FirstChild()) OnReceivedObject(nullptr, who);
}

void EmptyHands::OnReceivedObject(Object*, KTDraggableObject* who) {
    auto person = who->Get<KTECharacterController>();
    if (!person) return;
    hands.Open();
    LetGo(*person, hands);
}
