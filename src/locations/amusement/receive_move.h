#pragma once
#include <list>

#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/ease.h"

// Carries each received thing from moveFrom to moveTo, both relative to this object. There the thing stays, disappears
// or turns back.
class KTCVimble1ReceiveMove : public KTResponse {
    COMPONENT(KTCVimble1ReceiveMove, KTResponse)
    DelegateDraggable OnReceived;  // sent when the thing has arrived
    Vector3 moveFrom, moveTo;
    float moveDuration = 1, moveDelay = 0.2f;  // seconds of each way, and before it
    Ease easyType = Ease::Linear;
    bool destroyItem = false;
    bool discardItem = false;  // carries the thing back to moveFrom, and out of the socket
    Effect receiveParticleSystem;

    void OnReceivedObject(KTDraggableObject* received) override;
    void OnRemovedObject(KTDraggableObject* removed) override;

  private:
    struct Journey {
        Ref<KTDraggableObject> thing;
        RoutineHandle moving;
        TimedWork work;
    };
    using Then = void (KTCVimble1ReceiveMove::*)(Journey&);

    Journey* JourneyOf(const KTDraggableObject* thing);  // null: a journey that is over
    void Carry(Journey& journey, Vector3 from, Vector3 to, Then then);
    Routine Move(Ref<KTDraggableObject> thing, Vector3 from, Vector3 to);
    static void PutAt(const Ref<KTDraggableObject>& thing, Vector3 place);
    void HandleArrived(Journey& journey);
    void Discard(Journey& journey) { Discard(journey.thing); }
    void Discard(Ref<KTDraggableObject> thing);

    std::list<Journey> journeys;  // a new one uses the place of one that is over
};
