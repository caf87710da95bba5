#include "behaviours/taps/touch_effects.h"

#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/missing_sound.h"
#include "core/objects/camera_manager.h"

DESCRIBE(KTEOnClickParticleSystem, sound, ps, setRotationZero);
METHOD_AS(KTEOnClickParticleSystem, PlayParticleSystem, [](KTEOnClickParticleSystem& tapped) {
    Vector2 place = tapped.WorldPosition();
    tapped.PlayParticleSystem(true, place.x, place.y);
});
EVENTS(KTEOnClickParticleSystem, OnCreateParticleSystem, OnPlayParticleSystem);

void KTEOnClickParticleSystem::OnTapped(Vector2 position) { PlayParticleSystem(true, position.x, position.y); }
void KTEOnClickParticleSystem::OnPointerDown(Vector2 position) {
    if (Get<KTClickableObject>()) PlayParticleSystem(true, position.x, position.y);
}

void KTEOnClickParticleSystem::PlayParticleSystem(bool callEvent, float posX, float posY) {
    if (callEvent) OnPlayParticleSystem(this);
    PlaySound(sound);
    if (!ps) return;
    auto* effect =
        Instantiate(ps, {posX, posY, 0}, setRotationZero ? Quaternion() : ps->transform->LocalRotation(), transform);
    effect->hideFlags |= GameObject::DontSave;
    auto system = effect->Within<ParticleSystem>();
    if (auto group = Get<SortingGroup>()) {  // the effect is drawn right before this object
        Ref<Sorted> drawn = effect->Get<SortingGroup>();
        if (!drawn) drawn = effect->Get<Renderer>();
        if (drawn) {
            drawn->SetSortingLayer(group->SortingLayer());
            drawn->SetSortingOrder(group->SortingOrder() + 1);
        }
    }
    if (system) system->Play();
    DestroyCreatedPs(effect, system ? system->duration : 0);
    OnCreateParticleSystem(effect, {posX, posY});
}

namespace {

// A fountain, a smoking chimney: a tap turns it on and off. Its sound is only heard in its own room.
class KTCOnClickParticleSystemLoop : public KTInteractive {
    COMPONENT(KTCOnClickParticleSystemLoop, KTInteractive)
    Delegate OnPlayParticleSystem, OnStopParticleSystem;
    Ref<AudioClip> sound;
    RoomInformations currentRoom;  // the room of this object

    void Start() override {
        loop = LoopSound(sound);
        WarnIfMissing(sound, *this);
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged);
        Effect flow = Flow();
        if (flow && flow->isPlaying) flow.Play();  // it was left on
    }

    void OnTapped(Vector2) override { Toggle(); }
    void OnPointerDown(Vector2) override {
        if (Get<KTClickableObject>()) Toggle();
    }

  private:
    Effect Flow() const { return Get<KTEInstantiateParticleSystem>(); }
    void Toggle() {
        Effect flow = Flow();
        if (!flow) return;
        flow->isPlaying = !flow->isPlaying;
        flow.PlayOrStop(flow->isPlaying);
        loop.PlayOrStop(flow->isPlaying);
        (flow->isPlaying ? OnPlayParticleSystem : OnStopParticleSystem)(this);
    }

    void HandleRoomChanged(RoomInformations* room) {
        Effect flow = Flow();
        bool isHeard = flow && flow->isPlaying && room->RoomName == currentRoom.RoomName;
        loop.PlayOrStop(isHeard);
    }

    OwnSound loop;
};
DESCRIBE(KTCOnClickParticleSystemLoop, sound, currentRoom);
EVENTS(KTCOnClickParticleSystemLoop, OnPlayParticleSystem, OnStopParticleSystem);

// An effect that runs while a finger holds the thing over certain sockets, like the water of a watering can.
class KTEHoverParticleSystem : public KTInteractive {
    COMPONENT(KTEHoverParticleSystem, KTInteractive)
    List<SensitiveType> mySockets;

    void Start() override { myPs = Within<KTEInstantiateParticleSystem>(); }
    void OnOverSocketDrag(KTSocket* socket) override {
        bool works = IsListed(mySockets, socket);
        myPs.SetPlaying(works);
    }

    void OnOverSocketExit(KTSocket* socket) override {
        if (IsListed(mySockets, socket)) myPs.Stop();
    }
    void OnPointerUp(Vector2) override { myPs.Stop(); }

  private:
    Effect myPs;
};
DESCRIBE(KTEHoverParticleSystem, mySockets);

// An effect that runs while the thing stands in certain sockets, like the flame of a candle in its holder. It also runs
// while somebody carries the holder about.
class KTEOnReceiveParticleSystem : public KTInteractive {
    COMPONENT(KTEOnReceiveParticleSystem, KTInteractive)
    List<SensitiveType> mySockets;

    void Start() override {
        myPs = Within<KTEInstantiateParticleSystem>();
        if (auto socket = Above<KTSocket>()) OnOverSocketRecieve(socket);
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (!IsListed(mySockets, socket)) return;
        if (Draggable() && Draggable()->IsGrowingBack()) {
            ListenOnce(socket->OnGrownBack, &Self::HandleGrownBack);
            return;
        }
        Follow(socket->DraggableParent());
        if (!myPs.IsPlaying()) myPs.Play();
        DrawOver(socket);
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        if (!IsListed(mySockets, socket)) return;
        Follow(nullptr);
        myPs.Stop();
    }

    void OnPointerDrag(Vector2) override { DrawOver(Draggable()); }

  private:
    void HandleGrownBack() {
        if (auto socket = Draggable()->CurrentSocketParent()) OnOverSocketRecieve(socket);
    }

    void Follow(const Ref<KTDraggableObject>& newCarrier) {
        if (carrier) Unlisten(carrier->OnPointerDrag, &Self::HandleCarried);
        carrier = newCarrier;
        if (carrier) Listen(carrier->OnPointerDrag, &Self::HandleCarried);
    }

    void HandleCarried() { DrawOver(carrier); }
    void DrawOver(IRequireOrderAndLayerUpdate* thing) {
        auto renderer = GetFrom<Renderer>(myPs.System());
        if (!renderer || !thing) return;
        renderer->SetSortingLayer(thing->SortingLayerID());
        renderer->SetSortingOrder(thing->SortingOrder() + 1);
    }

    Effect myPs;
    Ref<KTDraggableObject> carrier;
};
DESCRIBE(KTEOnReceiveParticleSystem, mySockets);

// Makes the effect of the same object higher or wider than its template.
class CustomizableParticleSystem : public KTBehaviour {
    COMPONENT(CustomizableParticleSystem, KTBehaviour)
    bool modifyHeight = false, isRandom = false;
    float startLifeTimeConstant = 0;  // seconds
    Vector2 startLifeTimeMinMax;
    bool modifyWidth = false;
    float radius = 0;

    void Start() override {
        auto* system = Effect(Get<KTEInstantiateParticleSystem>()).System();
        if (!system) return;
        if (modifyHeight && isRandom)
            system->startLifetime = {startLifeTimeMinMax.x, startLifeTimeMinMax.y};
        else if (modifyHeight)
            system->startLifetime = startLifeTimeConstant;
        if (modifyWidth) system->radius = radius;
    }

    void PlayParticleEffect() {
        Effect effect = Get<KTEInstantiateParticleSystem>();
        if (!effect.System()) return;
        effect.System()->transform->SetParent(transform->Parent());  // the effect lasts longer than this object
        effect.PlayAt(WorldPosition());
    }
};
DESCRIBE(CustomizableParticleSystem, modifyHeight, isRandom, startLifeTimeConstant, startLifeTimeMinMax, modifyWidth,
         radius)
    .Needs<KTEInstantiateParticleSystem>()
    .NotSaved();
METHODS(CustomizableParticleSystem, PlayParticleEffect);

// Lets an effect be sorted like a thing.
class KTEUpdateParticleSorting : public IRequireOrderAndLayerUpdate {
    COMPONENT(KTEUpdateParticleSorting, IRequireOrderAndLayerUpdate)
};
DESCRIBE(KTEUpdateParticleSorting).NotSaved();

// A shell or the like, out of which bubbles rise.
class KTCPlayParticleEffectAndRandomSound : public KTBehaviour {
    COMPONENT(KTCPlayParticleEffectAndRandomSound, KTBehaviour)
    List<Ref<AudioClip>> bubbleSounds;

    void Start() override { Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleOnPointerUp); }

  private:
    void HandleOnPointerUp() {
        Effect bubbles = Within<KTEInstantiateParticleSystem>();
        if (bubbles.IsPlaying()) return;
        bubbles.Play();
        PlaySoundHere(RandomOf(bubbleSounds));
    }
};
DESCRIBE(KTCPlayParticleEffectAndRandomSound, bubbleSounds).NotSaved();

// A tap plays an effect. The effect can't be played again before the sound of the tap has ended.
class KTCHomeClickableParticleSystem : public KTInteractive {
    COMPONENT(KTCHomeClickableParticleSystem, KTInteractive)
    Effect psInstantiater;  // if not set: the first effect below this object

    void Start() override {
        if (!psInstantiater) psInstantiater = Within<KTEInstantiateParticleSystem>();
    }

    void OnPointerDown(Vector2) override {
        auto button = Get<KTClickableObject>();
        auto sound = button ? button->pointerDownSound : nullptr;
        if (!sound || HasDelayedCalls()) return;
        After(sound->Length(), &Self::ResetCooldown);  // HasDelayedCalls is true until then
        psInstantiater.Play();
    }

  private:
    void ResetCooldown() {}
};
DESCRIBE(KTCHomeClickableParticleSystem, psInstantiater).NotSaved();

}  // namespace
