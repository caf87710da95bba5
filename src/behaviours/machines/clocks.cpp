/*
 * Drives two kinds of clocks by timers, tweens and sounds. The first keeps its time as a count of
 * minutes, from which SetClock works out both hands; a tap starts Spin, which turns the hands
 * directly and then brings the count up to where they stopped. The second is a switch: one tap
 * winds the needles and, when that ends, starts the ticking and the frame animation, and the next
 * tap stops everything.
 */
#include <ctime>

#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/fill_in.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A clock. It starts at the real time, and then runs a minute each second. A tap lets the hands whirl four hours on.
class KTEClock : public KTInteractive {
    COMPONENT(KTEClock, KTInteractive)
    Ref<Transform> arm1, arm2, armSec;  // hours, minutes, and maybe seconds
    float hourOffset = 0;
    int startRot1 = 0, startRot2 = 0;  // degrees that the pictures of the hands are turned
    bool linearSecond = false;         // the second hand moves evenly, without steps
    bool updateTime = false;           // the clock runs
    Ref<AudioClip> sound;

    void Start() override {
        std::time_t now = std::time(nullptr);
        std::tm local = *std::localtime(&now);
        // The offset may be a part of an hour: 5.5 adds 330 minutes. The sum may leave the day,
        // which SetClock allows for.
        minutesSinceMidnight = local.tm_hour * 60 + local.tm_min + int(std::lround(hourOffset * 60));
        second = local.tm_sec * 6;
        whirr = KeepSound(sound);
        FillIn(arm1, this);
        FillIn(arm2, this);
        SetClock();
        if (!updateTime) return;
        Every(1, 1, &Self::SetClockMinute);
        if (armSec && !linearSecond) Every(1, 1, &Self::SetSeconds);
        if (armSec && linearSecond) Tween::RotateBy(armSec, -1, 10).Ease(Ease::Linear).Loop();
    }

    void OnPointerDown(Vector2) override {
        // Without a sound there is no whirl, since Spin takes its duration from the clip. Taps
        // during a whirl are ignored.
        if (whirr && !spinning) spinning = StartRoutine(Spin());
    }

  private:
    void SetClock() {
        // The remainder of a negative number is negative in C++, so a day is added: -90 becomes
        // 1350, which is 22:30.
        int time = ((minutesSinceMidnight % 1440) + 1440) % 1440;
        // The hour hand turns half a degree a minute, the minute hand six. At 15:20 time is 920,
        // which gives 100 and 120 degrees before the pictures' own turn. The minus makes them go
        // clockwise.
        arm1->SetLocalEuler({0, 0, -(float(time % 720) * 0.5f + float(startRot1))});
        arm2->SetLocalEuler({0, 0, -float(time % 60 * 6 + startRot2)});
    }

    void SetClockMinute() {
        // A tick would pull the hands away from the whirl. Minutes that pass meanwhile are not
        // made up for.
        if (spinning) return;
        ++minutesSinceMidnight;
        SetClock();
    }

    void SetSeconds() {
        if (spinning) return;
        armSec->SetLocalEuler({0, 0, -float(second)});
        second = (second + 6) % 360;
    }

    Routine Spin() {
        whirr.Stop();
        whirr.Play();
        float from1 = arm1->LocalEuler().z, from2 = arm2->LocalEuler().z;
        co_await Over(sound->Length(), [=, this](float part) {
            // Four hours are 4 * 30 degrees for the hour hand and four full turns for the minute
            // hand. The 240 minutes added below match this, so SetClock leaves the hands where the
            // whirl ended.
            arm1->SetLocalEuler({0, 0, from1 - 120 * part});
            arm2->SetLocalEuler({0, 0, from2 - 1440 * part});
        });
        minutesSinceMidnight += 4 * 60;
        SetClock();
    }

    int minutesSinceMidnight = 0;
    int second = 0;  // degrees
    RoutineHandle spinning;
    OwnSound whirr;
};
DESCRIBE(KTEClock, arm1, arm2, armSec, hourOffset, startRot1, startRot2, linearSecond, updateTime, sound).NotSaved();
METHODS(KTEClock, SetClockMinute, SetSeconds);

// An alarm clock: a tap winds it up, and then it ticks until the next tap.
class KTCCloackAnumation : public KTBehaviour {
    COMPONENT(KTCCloackAnumation, KTBehaviour)
    List<Ref<GameObject>> needles;  // two
    Ref<AudioClip> winding, loop;

    void Start() override {
        ticking = LoopSound(loop);
        auto animation = Get<KTEObjectAnimation>();
        // An animation that plays from its start by itself doesn't count as wound up, so the first
        // tap will wind the clock.
        animationOn = animation && animation->isPlaying && !animation->playFromStart;  // it was left running
        ticking.SetPlaying(animationOn);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

  private:
    void Clickable_OnPointerDown() {
        animationOn = !animationOn;
        auto animation = Get<KTEObjectAnimation>();
        if (animationOn) {
            PlaySoundHere(winding);
            Tween::RotateBy(needles.at(0), Random::Range(-1, 0), 2).Ease(Ease::Linear);
            // Both needles turn for two seconds, so one of them is enough to tell the end of the
            // winding.
            Tween::RotateBy(needles.at(1), Random::Range(-3, 0), 2).Ease(Ease::Linear).Then(this, &Self::EndAnimation);
            return;
        }
        ticking.Stop();
        // The tap may come while the clock is still being wound, with the needles turning.
        for (auto& needle : needles) Tween::Stop(needle);
        if (animation) {
            animation->StopAnimation();
            animation->ResetAnimation();
        }
    }

    void EndAnimation() {
        ticking.Play();
        if (auto animation = Get<KTEObjectAnimation>()) animation->PlayTheAnimation();
    }

    bool animationOn = false;
    OwnSound ticking;
};
DESCRIBE(KTCCloackAnumation, needles, winding, loop).NotSaved();
METHODS(KTCCloackAnumation, EndAnimation);

}  // namespace
