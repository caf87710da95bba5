#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Things in the baby store that swing, turn or ride.
namespace {

// A baby swing. A tap starts it, and the next tap stops it. Its parent object moves, with everything that sits in it.
class KTCStoresBabySwing : public SwitchedProp {
    COMPONENT(KTCStoresBabySwing, SwitchedProp)
    Event<> OnSwingStart;

    void Switch(bool on) override {
        Super::Switch(on);
        StopAllRoutines();
        Tween::Stop(transform->Parent());
        if (on)
            StartRoutine(MoveSwing());
        else
            MoveTo({}, 1);
    }

  private:
    void HandleTap() override {
        Super::HandleTap();
        if (isOn) OnSwingStart();
    }

    Tween MoveTo(Vector2 position, float seconds) {
        return Tween::MoveTo(transform->Parent(), position, seconds).Local().Ease(Ease::Linear);
    }

    Routine MoveSwing() {
        for (;;)
            for (Vector2 position : {Vector2(0.185f, 0.081f), {}, {-0.185f, 0.081f}, {}})
                co_await MoveTo(position, 0.5f);
    }
};
DESCRIBE(KTCStoresBabySwing, isOn);

// A carousel with hooks for toys. It turns while there is a toy on every hook.
class KTCStoresHangingToys : public KTBehaviour {
    COMPONENT(KTCStoresHangingToys, KTBehaviour)
    Event<> OnCarouselStart;
    Ref<AudioClip> loop;
    int numberOfToys = 0;  // on all hooks; set by this script

    void Start() override { tune = LoopSound(loop); }
    void WhenLoaded() override {
        for (auto* hook : gameObject->AllOwn<KTSocket>()) {
            for (auto* event : {&hook->OnReceivedObject, &hook->OnRemovedObject, &hook->OnGrownBack})
                Listen(*event, &Self::UpdateCarousel);
        }
        UpdateCarousel();
    }

  private:
    void UpdateCarousel() {
        auto hooks = gameObject->AllOwn<KTSocket>();
        int before = std::exchange(toysOnHooks, 0);
        for (auto* hook : hooks) toysOnHooks += hook->Count();
        numberOfToys = toysOnHooks;
        bool isFull = std::ranges::all_of(hooks, [](auto* hook) { return bool(hook->FirstPresent()); });
        if (toysOnHooks < before) isFull = false;  // also if another toy is left on that hook
        if (isFull == isTurning && (!isFull || toysOnHooks <= before)) return;
        isTurning = isFull;
        Get<Animator>()->Play(isFull ? "Play" : "Default");
        tune.PlayOrStop(isFull);
        if (isFull) OnCarouselStart();
    }

    int toysOnHooks = 0;  // since this start; a save by others may have counted differently
    bool isTurning = false;
    OwnSound tune;
};
DESCRIBE(KTCStoresHangingToys, loop, numberOfToys);

// A mobile. Its figures hang on strings, and move up and down while its tune plays.
class KTCStoresMobileAnimation : public SwitchedProp {
    COMPONENT(KTCStoresMobileAnimation, SwitchedProp)
    List<Vector2> positions;  // x: the scale of the strings; y: the local height of the figures
    List<Ref<GameObject>> strings, mobiles;
    Ref<AudioClip> loop;

    void Start() override {
        whileOn.sound = LoopSound(loop);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        StopAllRoutines();
        if (on && !positions.empty())
            StartRoutine(AnimateMobiles());
        else
            MoveFigures(kRest, 0.3f);
    }

  private:
    static constexpr Vector2 kRest{1, -0.31f};
    void MoveFigures(Vector2 pose, float seconds) {
        for (auto& string : strings)
            if (string) Tween::ScaleTo(string, OnlyY(pose.x), seconds).Ease(Ease::Linear);
        for (auto& figure : mobiles)
            if (figure) Tween::MoveTo(figure, OnlyY(pose.y), seconds).Local().Ease(Ease::Linear);
    }

    Routine AnimateMobiles() {
        for (;;) {
            float seconds = Random::Range(0.6f, 1.f);
            MoveFigures(RandomOf(positions), seconds);
            co_await Seconds(seconds);
            MoveFigures(kRest, 0.4f);
            co_await Seconds(0.5f);
        }
    }
};
DESCRIBE(KTCStoresMobileAnimation, positions, strings, mobiles, loop).NotSaved();

// The sign of the baby store. While it is on, its first child, the board, hops. The first child of the board swings.
class KTCStoresBabystoreSign : public SwitchedProp {
    COMPONENT(KTCStoresBabystoreSign, SwitchedProp)
    void Switch(bool on) override {
        Super::Switch(on);
        auto* board = transform->Child(0);
        auto* hanging = board->Child(0);
        Tween::Stop(board);
        Tween::Stop(hanging);
        float seconds = on ? 0.2f : 0.1f;
        auto hop = Tween::MoveTo(board, OnlyY(on ? 0.05f : 0.f), seconds).Local().Ease(Ease::Linear);
        auto swing = Tween::RotateTo(hanging, on ? -30.f : 0.f, seconds).Local().Ease(Ease::Linear);
        if (on) {
            hop.PingPong();
            swing.PingPong();
        }
    }
};
DESCRIBE(KTCStoresBabystoreSign).NotSaved();

// A unicorn to ride on. A tap starts it, if somebody sits on it. It stops at the next tap, or when the rider gets off.
class KTCStoresUnicornRide : public SwitchedProp {
    COMPONENT(KTCStoresUnicornRide, SwitchedProp)
    RGameObject on, off;  // the looks while it moves, and while it stands
    Ref<KTSocket> socket;
    Ref<Animator> anim;  // with the parameters "status", "Start" and "Default"
    Ref<AudioClip> loop;

    void Start() override {
        whileOn.sound = LoopSound(loop);
        Super::Start();
    }

    void WhenLoaded() override {
        if (socket) Listen(socket->OnRemovedObject, &Self::Socket_OnRemovedObject);
        ShowLamps();
    }

    void Switch(bool rides) override {
        Super::Switch(rides);
        ShowLamps();
        if (!anim) return;
        anim->SetBool("status", rides);
        anim->SetTrigger(rides ? "Start" : "Default");
    }

    void StartAnimation() { Switch(true); }
    void StopAnimation() { Switch(false); }

  private:
    void HandleTap() override { Switch(!isOn && socket && socket->Within<KTECharacterController>()); }
    void Socket_OnRemovedObject() { StopAnimation(); }
    void ShowLamps() { ShowOnOrOff(isOn, on, off); }
};
DESCRIBE(KTCStoresUnicornRide, on, off, socket, anim, isOn, loop);
METHODS(KTCStoresUnicornRide, StartAnimation, StopAnimation);

EVENTS(KTCStoresBabySwing, OnSwingStart);
EVENTS(KTCStoresHangingToys, OnCarouselStart);

}  // namespace
