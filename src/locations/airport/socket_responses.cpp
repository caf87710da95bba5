#include "core/script.h"

// Sockets with special rules.
namespace {

// The stand for binoculars. The binoculars on it point up and to the other side.
class KTCAiportBinocularSocket : public KTResponse {
    COMPONENT(KTCAiportBinocularSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, "binocular", Letters::AnyCase); }
    void OnReceivedObject(Object*, KTDraggableObject* binoculars) override {
        binoculars->SetWorldRotation(12);
        binoculars->SetScale({-1, binoculars->Scale().y});
    }

    void OnRemovedObject(Object*, KTDraggableObject* thing) override {
        thing->SetWorldRotation(0);
        thing->SetScale({1, thing->Scale().y});
    }
};
DESCRIBE(KTCAiportBinocularSocket);

class KTCAirportMagazineSocket : public KTResponse {
    COMPONENT(KTCAirportMagazineSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        auto picture = thing->Below<SpriteRenderer>();  // an atlas has the picture of a book
        return !NameContains(thing, "magazine", Letters::AnyCase) && !NameContains(thing, "book", Letters::AnyCase) &&
               !(picture && NameContains(picture->GetSprite(), "book"));
    }
};
DESCRIBE(KTCAirportMagazineSocket);

class KTCAirportGlassesSocket : public KTResponse {
    COMPONENT(KTCAirportGlassesSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, "glasses", Letters::AnyCase); }
};
DESCRIBE(KTCAirportGlassesSocket);

// A socket in which things disappear after a while.
class KTCAirportAfterReceiveDelete : public KTResponse {
    COMPONENT(KTCAirportAfterReceiveDelete, KTResponse)
    float delay = 0;  // seconds; -1: the thing stays

    void OnReceivedObject(Object*, KTDraggableObject* thing) override { StartRoutine(DestroyDraggable(thing)); }

  protected:
    Routine DestroyDraggable(Ref<KTDraggableObject> thing) {
        if (delay <= -1) co_return;
        co_await Seconds(delay);
        if (thing && Socket()->Contains(thing)) thing->DestroyMe();
    }
};
DESCRIBE(KTCAirportAfterReceiveDelete, delay)
.NotSaved();

// Like KTCAirportAfterReceiveDelete, but the time can begin before the thing is in its place.
class KTCAirportReceiveDelete : public KTCAirportAfterReceiveDelete {
    COMPONENT(KTCAirportReceiveDelete, KTCAirportAfterReceiveDelete)
    bool beforeReceive = false;

    void OnBeforeReceivedObject(Object*, KTDraggableObject* thing) override {
        if (beforeReceive) StartRoutine(DestroyDraggable(thing));
    }

    void OnReceivedObject(Object* sender, KTDraggableObject* thing) override {
        if (!beforeReceive) Super::OnReceivedObject(sender, thing);
    }
};
DESCRIBE(KTCAirportReceiveDelete, beforeReceive)
.NotSaved();

// Things come to their place in this socket from a fixed point, not from the finger.
class KTCAirportBeforeReceivePosition : public KTResponse {
    COMPONENT(KTCAirportBeforeReceivePosition, KTResponse)
    Vector2 position;  // of this point, seen from the socket

    void OnBeforeReceivedObject(Object*, KTDraggableObject* thing) override {
        thing->SetWorldPosition(WorldPosition() + position);
    }
};
DESCRIBE(KTCAirportBeforeReceivePosition, position)
.NotSaved();

// Things have another size while they are in this socket.
class KTCAirportScaleInSocket : public KTResponse {
    COMPONENT(KTCAirportScaleInSocket, KTResponse)
    Vector2 scale;
    bool beforeReceive = false;  // true: already on the way to the thing's place

    void OnBeforeReceivedObject(Object*, KTDraggableObject* thing) override {
        if (beforeReceive) thing->SetScale(scale);
    }

    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        if (!beforeReceive) thing->SetScale(scale);
    }

    void OnRemovedObject(Object*, KTDraggableObject* thing) override { thing->SetScale({1, 1}); }
};
DESCRIBE(KTCAirportScaleInSocket, scale, beforeReceive);

}  // namespace
