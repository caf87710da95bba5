#include "behaviours/containers/spawner_display.h"
#include "behaviours/fire/fire.h"
#include "behaviours/machines/oven.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/names.h"
#include "core/game/rooms.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "locations/bakery/pizza.h"

// The wood oven of the pizzeria.
namespace {

// The clock of the oven. Its hand turns once while a pizza bakes. It ticks, and rings at the end.
class KTCCookingClock : public KTBehaviour {
    COMPONENT(KTCCookingClock, KTBehaviour)
    Ref<GameObject> clockHand;
    Ref<AudioClip> tickSound, ringSound;

    void Start() override {
        tick = KeepSound(tickSound);
        ring = KeepSound(ringSound);
    }

    void BeforeSave() override { StopTimer(); }  // the pizza is done after a restart
    void StartTimer(float seconds) {
        StopTimer();
        if (clockHand) Tween::RotateBy(clockHand, -1, seconds).Ease(Ease::InOutSine);
        After(seconds, &Self::HandleDone);
        Every(1, 1, &Self::PlayTick);
    }

    void StopTimer() {
        CancelAfter(&Self::HandleDone);
        StopSounds();
        if (!clockHand) return;
        Tween::Stop(clockHand);
        clockHand->transform->SetLocalEuler({});
    }

    void StopSounds() {
        CancelAfter(&Self::PlayTick);
        tick.Stop();
        ring.Stop();
    }

  private:
    void HandleDone() {
        StopTimer();
        ring.Play();
    }

    void PlayTick() { tick.Play(); }
    OwnSound tick, ring;
};
DESCRIBE(KTCCookingClock, clockHand, tickSound, ringSound).NotSaved();
METHODS(KTCCookingClock, StartTimer, StopTimer, StopSounds);

// The pizza oven. It bakes a pizza as soon as its door is shut. Forgotten food smokes, and then it burns and sets off
// the sprinklers.
class KTCOvenDoorSocketHandler : public Oven {
    COMPONENT(KTCOvenDoorSocketHandler, Oven)
    Ref<KTSocket> socket;
    Ref<KTEClickObjectAnimation> objectAnimation;  // the door
    RComponent rSmokePS, rFirePS;
    RGameObject rSmokeDetector;  // a state machine with a state "OnTrigger"
    RComponent rClock;
    RComponent rBurnedPizzaFirePS;

    void Start() override {
        UsePlace(socket, objectAnimation);
        if (!socket) return;
        MakeTouchable(socket);
        Listen(socket->OnRemovedObject, &Self::HandleRemoved);
    }

    void WhenLoaded() override {
        Super::WhenLoaded();
        Fire().Play();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (shown && std::exchange(waitsForPlayer, false) && !isOpen) StartCooking();
    }

  protected:
    void HandleShut() override {
        waitsForPlayer = !IsRoomShown();
        if (!waitsForPlayer) StartCooking();
    }

    void HandleCooked() override {
        if (auto pizza = Pizza()) pizza->CookPiza();
        After(kBurnPizzaAfter, &Self::BurnPizza);
    }

  private:
    static constexpr float kCookDuration = 5, kBurnPizzaAfter = 5, kStartSprinklersAfter = 3;  // seconds
    Ref<KTCCreatePizzaHandler> Pizza() const { return GetWithin<KTCCreatePizzaHandler>(socket); }
    static Effect EffectOf(const RComponent& effect) { return effect.GetTarget<KTEInstantiateParticleSystem>(); }
    Effect Fire() const { return EffectOf(rFirePS); }
    Ref<KTCCookingClock> Clock() const { return rClock.GetTarget<KTCCookingClock>(); }

    void StartCooking() {
        auto pizza = Pizza();
        if (!pizza || cooking) return;
        if (pizza->cooked) {
            pizza->SetTakeable(false);
            return;
        }
        if (!pizza->SearchRecipe() || !Fire().IsPlaying()) return;
        cooking.Begin(this, kCookDuration, &Self::HandleCooked);
        if (Clock()) Clock()->StartTimer(kCookDuration);
    }

    void BurnPizza() {  // the pizza only smokes yet, in spite of the name
        EffectOf(rSmokePS).Play();
        if (Clock()) Clock()->StopSounds();
        After(kStartSprinklersAfter, &Self::StartSprinklers);
    }

    void StartSprinklers() {  // now the pizza burns, and the smoke detector lets it rain
        constexpr Color kBurnt{0.7f, 0.5f, 0.4f, 1};
        auto detector = GetFrom<StateMachineFSM>(rSmokeDetector.Target());
        if (detector) detector->SetState("OnTrigger");
        if (auto pizza = Pizza()) pizza->Burn(kBurnt);
        EffectOf(rBurnedPizzaFirePS).Play();
        constexpr float kSprinklerSeconds = 4;
        After(kSprinklerSeconds, &Self::StopSmokePS);  // even if the fire below was out before, or is lit again
        auto room = Above<KTRoom>();
        auto fire = GetWithin<KTEFire>(room);
        if (!fire) return;
        Listen(fire->OnFireEnd, &Self::StopSmokePS);
        fire->StopFire(0.1f);  // the sprinklers put out the fire below, too
    }

    void StopSmokePS() {
        EffectOf(rSmokePS).Clear();
        EffectOf(rBurnedPizzaFirePS).Stop();
    }

    void HandleRemoved(KTDraggableObject* thing) {
        cooking.Stop();
        CancelAfter(&Self::BurnPizza);
        CancelAfter(&Self::StartSprinklers);
        if (Clock()) Clock()->StopTimer();
        StopSmokePS();
        if (auto pizza = thing->Get<KTCCreatePizzaHandler>(); pizza && pizza->cooked) pizza->SetTakeable(true);
        Fire().Play();
    }

    bool waitsForPlayer = false;  // who left the room before the door was shut
};
DESCRIBE(KTCOvenDoorSocketHandler, socket, objectAnimation, rSmokePS, rFirePS, rSmokeDetector, rClock,
         rBurnedPizzaFirePS);

// The fire below the oven. A tap or a new log makes it flare up, and it crackles for a while.
class KTCFireHandler : public KTInteractive {
    COMPONENT(KTCFireHandler, KTInteractive)
    Ref<KTEFire> fireRefference;
    Ref<AudioClip> sound;
    Ref<KTEClickObjectAnimation> stoveDoor;

    void Start() override { crackle = LoopSound(sound); }
    void WhenLoaded() override {
        if (auto logs = Within<KTSocket>()) Listen(logs->OnReceivedObject, &Self::LightUp);
        if (stoveDoor) {
            Listen(stoveDoor->onEndAnimReached, &Self::HandleOpened);
            Listen(stoveDoor->onStartAnimReached, &Self::StopSound);
        }
        if (!fireRefference) return;
        Listen(fireRefference->OnFireEnd, &Self::StopSound);
        LightUp();
    }

    void OnPointerDown(Vector2) override {
        if (!fireRefference) return;
        LightUp();
        PlaySound();
    }

  private:
    void LightUp() {
        if (fireRefference) fireRefference->FireUp();
    }

    void HandleOpened() {
        if (fireRefference && fireRefference->IsBurning()) PlaySound();
    }

    void PlaySound() {
        constexpr float kSeconds = 5;
        crackle.Play();
        Postpone(kSeconds, &Self::StopSound);
    }

    void StopSound() { crackle.Stop(); }
    OwnSound crackle;
};
DESCRIBE(KTCFireHandler, fireRefference, sound, stoveDoor);

// The place for firewood in the oven. A log that is put there can be taken from the pile again at once.
class KTCPizzaLogDestroyer : public KTResponse {
    COMPONENT(KTCPizzaLogDestroyer, KTResponse)
    Ref<KTESpawnerContentDisplay> spawner;  // the pile
    List<std::string> names{"Log"};         // parts of the names of firewood

    bool Refuses(KTDraggableObject* thing) override { return !NameContainsAny(thing, names, Letters::Exact); }
    void OnReceivedObject(KTDraggableObject* log) override {
        float delay = spawner ? std::exchange(spawner->delay, 0) : 0;
        log->DestroyMe();
        if (spawner) spawner->delay = delay;
    }
};
DESCRIBE(KTCPizzaLogDestroyer, spawner, names).ContentOnly({"names"});

}  // namespace
