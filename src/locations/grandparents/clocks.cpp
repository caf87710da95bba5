#include <ctime>

#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/tween.h"

// Clocks.
namespace {

// A clock that shows the real time. Its hour hand jumps from one hour to the next.
class KTCGrandparentsRealTimeClock : public KTBehaviour {
    COMPONENT(KTCGrandparentsRealTimeClock, KTBehaviour)
    Ref<GameObject> hourArm, minArm;
    int startRot1 = 0, startRot2 = 180;  // degrees, of the hands in their pictures

    void WhenLoaded() override { Every(0, 60, &Self::SetClock); }  // also after a pause, which may take hours

  private:
    void SetClock() {
        std::time_t now = std::time(nullptr);
        auto* time = std::localtime(&now);
        Turn(hourArm, (30 * (time->tm_hour % 12) + startRot1) % 360);
        Turn(minArm, (startRot2 + 6 * time->tm_min) % 360);
    }

    static void Turn(const Ref<GameObject>& hand, int degrees) {
        if (hand) hand->transform->SetLocalEuler({0, 0, -float(degrees)});
    }
};
DESCRIBE(KTCGrandparentsRealTimeClock, hourArm, minArm, startRot1, startRot2).NotSaved();

// An alarm clock.
class KTCGrandparentsClock : public SwitchedProp {
    COMPONENT(KTCGrandparentsClock, SwitchedProp)
    Ref<AudioClip> ring;

    void Start() override {
        whileOn.sound = LoopSound(ring);
        isOn = Get<KTEObjectAnimation>()->isPlaying;  // as it was left
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        RunOrReset(Get<KTEObjectAnimation>(), on);  // the hammer
    }
};
DESCRIBE(KTCGrandparentsClock, ring).NotSaved();

// A cuckoo clock. After a tap its bird comes out four times.
class KTCGrandparentsCuckooClock : public KTBehaviour {
    COMPONENT(KTCGrandparentsCuckooClock, KTBehaviour)
    Ref<AudioClip> startSound, endSound;

    void Start() override {
        bird = Get<KTEObjectAnimation>();
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap);
        Listen(bird->onEndAnimReached, &Self::HandleBirdOut);
        Listen(bird->onStartAnimReached, &Self::HandleBirdIn);
    }

  private:
    static constexpr int kRounds = 4;

    void HandleTap() {
        if (rounds > 0) return;
        rounds = kRounds;
        PlaySoundHere(startSound);
        bird->PlayTheAnimation();
    }

    void HandleBirdOut() { PlaySoundHere(endSound); }
    void HandleBirdIn() {
        if (--rounds <= 0)
            bird->StopAnimation();
        else
            PlaySoundHere(startSound);
    }

    Ref<KTEObjectAnimation> bird;
    int rounds = 0;  // how often the bird still comes out
};
DESCRIBE(KTCGrandparentsCuckooClock, startSound, endSound).NotSaved();

// The pendulum of a clock. After a tap it swings sixteen times.
class KTCGrandparentsPendulum : public KTBehaviour {
    COMPONENT(KTCGrandparentsPendulum, KTBehaviour)
    Ref<AudioClip> tiktok;
    Ref<GameObject> rotateThis;
    float swingTime = 1;  // seconds from one side to the other

    void Start() override {
        ticking = LoopSound(tiktok);
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap);
    }

    void BeforeSave() override {
        if (swinging) rotateThis->transform->SetLocalEuler({});
    }

  private:
    void HandleTap() {
        if (!swinging && rotateThis) swinging = StartRoutine(Swing());
    }

    Routine Swing() {
        constexpr float kSwing = 10;  // degrees to each side
        ticking.Play();
        co_await Tween::RotateTo(rotateThis, -kSwing, swingTime / 2).Local().Ease(Ease::OutSine);
        for (int tick = 0; tick < 16; ++tick)
            co_await Tween::RotateTo(rotateThis, tick % 2 ? -kSwing : kSwing, swingTime).Local().Ease(Ease::InOutSine);
        co_await Tween::RotateTo(rotateThis, 0, swingTime / 2).Local().Ease(Ease::InSine);
        ticking.Stop();
    }

    RoutineHandle swinging;
    OwnSound ticking;
};
DESCRIBE(KTCGrandparentsPendulum, tiktok, rotateThis, swingTime).NotSaved();

}  // namespace
