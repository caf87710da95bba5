#include "core/game/debug_log.h"
#include "core/persistence/sharing.h"
#include "core/script.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"

namespace {

// Plays an effect where a thing arrives in the socket. The thing can disappear at the same time.
class KTCHomeOnReceiveEffect : public KTBehaviour {
    COMPONENT(KTCHomeOnReceiveEffect, KTBehaviour)
    enum class Timing : int32_t { BeforeReceive, AfterReceive, Both };
    Ref<GameObject> effect;            // a template
    bool useDefaultTransform = false;  // the effect appears at the template's own place, not at the thing
    bool destroyMe = false;            // the thing that arrives disappears
    Timing timing = Timing::AfterReceive;

    void WhenLoaded() override {  // not in Start: things that were saved in the socket don't arrive
        auto socket = Below<KTSocket>();
        if (!socket) {
            KTCDebugLogDisplayer::OwnPrinter(gameObject->name + " KTCHomeOnReceiveEffect no socket found!", this);
            SetEnabled(false);
            return;
        }
        if (timing != Timing::BeforeReceive) Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
        if (timing != Timing::AfterReceive) Listen(socket->OnBeforeReceivedObject, &Self::Socket_OnReceivedObject);
    }

  private:
    void Socket_OnReceivedObject(Object*, KTDraggableObject* draggable) {
        PlayParticleSystem(draggable->WorldPosition3());
        if (destroyMe) draggable->DestroyMe();
    }

    void PlayParticleSystem(Vector3 place) {
        if (!effect) return;
        auto* copy = useDefaultTransform ? Instantiate(effect, transform) : Instantiate(effect, place, {}, transform);
        copy->hideFlags |= GameObject::DontSave;
        auto system = copy->Below<ParticleSystem>();
        if (!system) return;
        if (!system->playOnAwake) system->Play();
        if (!system->loop) Destroy(copy, system->duration + system->startLifetime.max);
    }
};
DESCRIBE(KTCHomeOnReceiveEffect, effect, useDefaultTransform, destroyMe, timing);
ENUM(KTCHomeOnReceiveEffect::Timing, BeforeReceive, AfterReceive, Both)

// An easel. When a drawing is put on it, the drawing's state machine gets the event "ev0".
class KTCHomeOnReceiveDrawing : public KTResponse {
    COMPONENT(KTCHomeOnReceiveDrawing, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        auto fsm = draggable->Get<StateMachineFSM>();
        if (fsm && !KTSocket::isQuiet) StartRoutine(SendFSMEvent(fsm));
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override { StopAllRoutines(); }

  private:
    static Routine SendFSMEvent(Ref<StateMachineFSM> fsm) {
        co_await FrameEnd();
        if (fsm) fsm->SendEvent("ev0");
    }
};
DESCRIBE(KTCHomeOnReceiveDrawing);

// Small copies of a drawing, with a background and a foreground. After they were wiped off, they come back with the
// next sheet on the board.
class KTCHomeDrawingPreview : public KTBehaviour {
    COMPONENT(KTCHomeDrawingPreview, KTBehaviour)
    std::vector<Ref<SpriteRenderer>> backgroundSRs, foregroundSRs;
    Ref<KTSocket> board;
    Ref<Sprite> background, foreground;

    void WhenLoaded() override {
        if (board) Listen(board->OnReceivedObject, &Self::ShowPreviews);
    }

    void ShowPreviews() { SetBackgrounds(background, foreground); }
    void SetBackgrounds(const Ref<Sprite>& behind, const Ref<Sprite>& before) {
        for (auto& renderer : backgroundSRs) renderer->SetSprite(behind);
        for (auto& renderer : foregroundSRs) renderer->SetSprite(before);
    }

    void ResetPreviews() { SetBackgrounds(nullptr, nullptr); }
};
DESCRIBE(KTCHomeDrawingPreview, backgroundSRs, foregroundSRs, board, background, foreground)
.Content({"board", "background", "foreground"});
METHODS(KTCHomeDrawingPreview, ResetPreviews);

// A cupboard that is too full: when it is opened, everything in it falls out.
class KTCHomeOnEnableDiscard : public KTBehaviour {
    COMPONENT(KTCHomeOnEnableDiscard, KTBehaviour)
    void OnEnable() override {
        if (KTSharing::Instance()->IsLoading()) return;  // the cupboard was saved open
        for (auto* thing : gameObject->AllBelow<KTDraggableObject>()) {
            auto shelf = thing->CurrentSocketParent();
            if (!shelf)
                thing->BeginDrop();
            else if (!shelf->DraggableParent())  // things in a bag stay there
                shelf->Discard(thing);
        }
    }
};
DESCRIBE(KTCHomeOnEnableDiscard)
.NotSaved();

// Other objects are shown while this one is shown, and hidden while it is hidden.
class KTCHomeOnEnableObject : public KTBehaviour {
    COMPONENT(KTCHomeOnEnableObject, KTBehaviour)
    std::vector<Ref<GameObject>> objects;

    void OnEnable() override { Show(true); }
    void OnDisable() override { Show(false); }

  private:
    void Show(bool on) {
        for (auto& object : objects)
            if (object) object->SetActive(on);
    }
};
DESCRIBE(KTCHomeOnEnableObject, objects)
.NotSaved();

// Makes things appear one by one, as soon as their room is shown.
class KTCHomeInvokeEnable : public KTBehaviour {
    COMPONENT(KTCHomeInvokeEnable, KTBehaviour)
    std::vector<Ref<GameObject>> items;
    Vector2 time;  // seconds, from and to

    void Start() override {
        for (auto& item : items) StartRoutine(YShow(item));
    }

  private:
    Routine YShow(Ref<GameObject> item) {
        while (!IsRoomShown()) co_await NextFrame();
        co_await Seconds(Random::Range(time.x, time.y));
        if (item) item->SetActive(true);
    }
};
DESCRIBE(KTCHomeInvokeEnable, items, time)
.NotSaved();

}  // namespace
