#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/particles/particle_system.h"

// Bins, and the box for forbidden things.
namespace {

// The lid of a bin, which takes things only while it is open. A lid that was opened closes by itself after a while.
class KTCAirportTrashLid : public KTInteractive {
    COMPONENT(KTCAirportTrashLid, KTInteractive)
    bool open = false;
    float openAngle = 0, closedAngle = 0;
    Ref<AudioClip> openSound, closeSound;
    RComponent RTrashSocket;

    void WhenLoaded() override { TurnLid(open, 0); }
    void OnPointerDown(Vector2) override {
        if (!swing) OpenClose();
    }

  private:
    static constexpr float kStaysOpen = 20;  // seconds

    void OpenClose() {
        PlaySound(open ? closeSound : openSound);
        TurnLid(!open, 0.4f);
        CancelAllAfter();
        if (open) After(kStaysOpen, &Self::OpenClose);
    }

    void TurnLid(bool newOpen, float seconds) {
        open = newOpen;
        swing = Tween::RotateTo(this, open ? openAngle : closedAngle, seconds).Local();
        if (auto bin = RTrashSocket.GetTarget<KTSocket>()) bin->Collider()->SetEnabled(open);
    }

    Tween swing;
};
DESCRIBE(KTCAirportTrashLid, open, openAngle, closedAngle, openSound, closeSound, RTrashSocket).NotSaved();

// A socket in which things disappear after a while, also when they have left it by then.
class KTCAirportAfterReceiveDelete : public KTResponse {
    COMPONENT(KTCAirportAfterReceiveDelete, KTResponse)
    float delay = 0;                 // seconds; -1: the thing stays
    bool sparesTakenThings = false;  // what was taken out in time stays

    void OnReceivedObject(KTDraggableObject* thing) override { StartRoutine(DestroyDraggable(thing)); }

  protected:
    Routine DestroyDraggable(Ref<KTDraggableObject> thing) {
        if (delay <= -1) co_return;
        co_await Seconds(delay);
        if (thing && (!sparesTakenThings || Socket()->Contains(thing))) thing->DestroyMe();
    }
};
DESCRIBE(KTCAirportAfterReceiveDelete, delay, sparesTakenThings).NotSaved();

// Like KTCAirportAfterReceiveDelete, but the time can begin before the thing is in its place.
class KTCAirportReceiveDelete : public KTCAirportAfterReceiveDelete {
    COMPONENT(KTCAirportReceiveDelete, KTCAirportAfterReceiveDelete)
    bool beforeReceive = false;

    void OnBeforeReceivedObject(KTDraggableObject* thing) override {
        if (beforeReceive) StartRoutine(DestroyDraggable(thing));
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!beforeReceive) Super::OnReceivedObject(thing);
    }
};
DESCRIBE(KTCAirportReceiveDelete, beforeReceive).NotSaved();

// Things come to their place in this socket from a fixed point, not from the finger.
class KTCAirportBeforeReceivePosition : public KTResponse {
    COMPONENT(KTCAirportBeforeReceivePosition, KTResponse)
    Vector2 position;  // of this point, seen from the socket

    void OnBeforeReceivedObject(KTDraggableObject* thing) override {
        thing->SetWorldPosition(WorldPosition() + position);
    }
};
DESCRIBE(KTCAirportBeforeReceivePosition, position).NotSaved();

// Plays an effect where a thing arrives in the socket. The thing can disappear at the same time.
class KTCAirportOnReceiveEffect : public KTBehaviour {
    COMPONENT(KTCAirportOnReceiveEffect, KTBehaviour)
    Ref<GameObject> effect;  // a template
    bool destroyMe = false;  // the thing that arrives disappears

    void Start() override {
        auto socket = Within<KTSocket>();
        if (socket) {
            Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
            return;
        }
        LogInfo(GetName() + " KTCHomeOnReceiveEffect no socket found!", this);
        SetEnabled(false);
    }

  private:
    void Socket_OnReceivedObject(KTDraggableObject* thing) {
        if (effect) {
            auto* copy = Instantiate(effect, thing->WorldPosition3(), {}, transform);
            copy->hideFlags |= GameObject::DontSave;
            copy->SetActive(true);  // a template that lies in the room is switched off there
            float seconds = 0;
            for (auto* system : copy->AllWithin<ParticleSystem>()) {
                system->loop = false;  // played once for each thing
                if (!system->playOnAwake) system->Play();
                seconds = std::max(seconds, system->duration + system->startLifetime.max);
            }
            Destroy(copy, seconds);
        }
        if (destroyMe) thing->DestroyMe();
    }
};
DESCRIBE(KTCAirportOnReceiveEffect, effect, destroyMe);

}  // namespace
