/*
 * Moves each thing that enters the socket along a straight line, then keeps, destroys or ejects
 * it. A reception takes a journey from the list and hands it to Carry, which starts a routine for
 * the movement and a timed work for its end. That work calls HandleArrived on the way in and
 * Discard on the way back. Removal from the socket stops both and frees the journey.
 */
#include "locations/amusement/receive_move.h"

#include "behaviours/characters/away.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/make_touchable.h"

DESCRIBE(KTCVimble1ReceiveMove, moveFrom, moveTo, moveDuration, moveDelay, easyType, destroyItem, discardItem,
         receiveParticleSystem);
EVENTS(KTCVimble1ReceiveMove, OnReceived);

KTCVimble1ReceiveMove::Journey* KTCVimble1ReceiveMove::JourneyOf(const KTDraggableObject* thing) {
    for (auto& journey : journeys)
        if (journey.thing == thing) return &journey;
    return nullptr;
}

void KTCVimble1ReceiveMove::OnReceivedObject(KTDraggableObject* received) {
    // A journey without a thing is free. Adding one is possible while others run, because list
    // elements keep their addresses and Carry's callback holds a reference.
    auto* journey = JourneyOf(nullptr);
    if (!journey) journey = &journeys.emplace_back();
    journey->thing = received;
    PutAt(received, moveFrom);
    After(moveDelay, [this] { receiveParticleSystem.Play(); });
    Carry(*journey, moveFrom, moveTo, &Self::HandleArrived);
}

void KTCVimble1ReceiveMove::OnRemovedObject(KTDraggableObject* removed) {
    auto* journey = JourneyOf(removed);
    if (!journey) return;
    journey->moving.Stop();
    journey->work.Stop();
    journey->thing = nullptr;
}

void KTCVimble1ReceiveMove::Carry(Journey& journey, Vector3 from, Vector3 to, Then then) {
    journey.moving = StartRoutine(Move(journey.thing, from, to));
    // With the default times this runs after 0.2 + 1 = 1.2 seconds, and sets the exact end place
    // even if the routine's last step is still due.
    journey.work.Begin(this, moveDelay + moveDuration, [this, &journey, to, then] {
        journey.moving.Stop();
        if (!journey.thing) return;
        PutAt(journey.thing, to);
        (this->*then)(journey);
    });
    journey.work.lock.CloseAll(journey.thing);
}

Routine KTCVimble1ReceiveMove::Move(Ref<KTDraggableObject> thing, Vector3 from, Vector3 to) {
    co_await Seconds(moveDelay);
    co_await Over(moveDuration, [=, this](float part) { PutAt(thing, Lerp(from, to, Eased(easyType, part))); });
}

// Doesn't move people who wait in the menu strip. They may be there because the camera shows the room's other end.
void KTCVimble1ReceiveMove::PutAt(const Ref<KTDraggableObject>& thing, Vector3 place) {
    if (thing && !IsAway(thing)) thing->transform->SetLocalPosition(place);
}

void KTCVimble1ReceiveMove::HandleArrived(Journey& journey) {
    MakeTouchable(journey.thing);  // it may have been off while it waited in a machine
    OnReceived(this, journey.thing);
    // A listener may have taken the thing out, and then OnRemovedObject has cleared the journey.
    if (!journey.thing) return;
    if (!destroyItem && discardItem) {
        Carry(journey, moveTo, moveFrom, &Self::Discard);
        return;
    }
    auto thing = std::exchange(journey.thing, nullptr);
    if (destroyItem) thing->DestroyMe();
}

void KTCVimble1ReceiveMove::Discard(Ref<KTDraggableObject> thing) {
    // Checked again after each half-second wait, as the thing may have left the socket or been
    // destroyed meanwhile.
    if (!thing || !Socket()->Contains(thing)) return;
    if (IsAway(thing)) {  // gets out when the ride is on the screen
        After(0.5f, [this, thing] { Discard(thing); });
        return;
    }
    Socket()->Discard(thing);
    if (auto person = thing->Get<KTECharacterController>()) person->ChangeToStanding();
}
