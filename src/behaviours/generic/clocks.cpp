/*
 * Moves the hands of a clock, winds an alarm clock and slides things past one another; the three
 * classes share no state. In KTEClock the minutes are what counts: the timer and the whirl both
 * change them, and SetClock works out the hands. KTCCloackAnumation starts to tick only when its
 * winding has ended. KTEScroller switches activeSet at once and lets a routine catch up with the
 * pictures.
 */
#include <ctime>

#include "behaviours/generic/frame_animation.h"
#include "core/game/audio_controller.h"

namespace {

// Shows the time of the day, and then runs a minute a second. A tap lets the hands whirl four hours on.
class KTEClock : public KTInteractive {
    COMPONENT(KTEClock, KTInteractive)
    Ref<Transform> arm1, arm2, armSec;  // hours, minutes, and maybe seconds
    // Added to the local time; parts of an hour work, too, so 5.5 adds 330 minutes.
    float hourOffset = 0;
    int startRot1 = 0, startRot2 = 0;  // degrees that the pictures of the hands are turned
    bool linearSecond = false;         // the last one sweeps
    bool updateTime = false;           // it runs
    Ref<AudioClip> sound;

    void Start() override {
        std::time_t now = std::time(nullptr);
        std::tm local = *std::localtime(&now);
        minutes = local.tm_hour * 60 + local.tm_min + int(std::lround(hourOffset * 60));
        // Six degrees a second: 15 seconds give 90.
        second = local.tm_sec * 6;
        whirr = KeepSound(sound);
        SetClock();
        StartTime();
    }
    void OnPointerDown(Object*, Vector2) override {
        // Spin takes its length from the sound, so without one a tap does nothing. A tap during a
        // whirl is ignored.
        if (whirr && !spinning) spinning = StartRoutine(Spin());
    }

  private:
    void SetClock() {
        // The minutes may be negative or go past a day, and % keeps the sign: -30 becomes 1410,
        // which is 23:30.
        int time = ((minutes % 1440) + 1440) % 1440;
        // Half a degree a minute, negative to turn clockwise: 15:30 is 930 minutes, 930 % 720
        // leaves 210, and the hand stands at 105 degrees before startRot1 is added.
        arm1->SetLocalEuler({0, 0, -(float(time % 720) * 0.5f + float(startRot1))});
        arm2->SetLocalEuler({0, 0, -float(time % 60 * 6 + startRot2)});
    }
    void StartTime() {
        if (!updateTime) return;
        Every(1, 1, &Self::SetClockMinute);
        if (armSec && !linearSecond) Every(1, 1, &Self::SetSeconds);
        if (armSec && linearSecond) Tween::RotateBy(armSec, -1, 10).Ease(Ease::Linear).Loop();
    }
    void SetClockMinute() {
        ++minutes;
        SetClock();
    }
    void SetSeconds() {
        armSec->SetLocalEuler({0, 0, -float(second)});
        second = (second + 6) % 360;
    }
    Routine Spin() {
        // The timers must rest during the whirl, since SetClock would throw the hands back to the
        // plain time. StartTime sets them up again at the end.
        CancelAllAfter();
        whirr.Stop(), whirr.Play();
        float length = sound->Length();
        Vector3 from1 = arm1->LocalEuler(), from2 = arm2->LocalEuler();
        for (float time = 0; time < length; time += Time::Delta()) {
            // Four hours are 120 degrees for the hour hand and four full turns, 1440 degrees, for
            // the other, spread over the length of the sound.
            arm1->SetLocalEuler({0, 0, from1.z - 120 * time / length});
            arm2->SetLocalEuler({0, 0, from2.z - 1440 * time / length});
            co_await NextFrame();
        }
        // Matches the way the hands have gone, so SetClock only corrects what the last frame left
        // over: 3:10 is 190 minutes and becomes 430, or 7:10.
        minutes += 4 * 60;
        SetClock();
        StartTime();
    }
    int minutes = 0;  // since midnight
    int second = 0;   // degrees
    RoutineHandle spinning;
    OwnSound whirr;
};
DESCRIBE(KTEClock, arm1, arm2, armSec, hourOffset, startRot1, startRot2, linearSecond, updateTime, sound)
.NotSaved()
.NotPlaced("still to be placed");

// An alarm clock: a tap winds it up, and then it ticks until the next one.
class KTCCloackAnumation : public KTBehaviour {
    COMPONENT(KTCCloackAnumation, KTBehaviour)
    std::vector<Ref<GameObject>> needles;  // two
    Ref<AudioClip> winding, loop;

    void Start() override {
        ticking = LoopSound(loop);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

  private:
    void Clickable_OnPointerDown() {
        animationOn = !animationOn;
        auto animation = Get<KTEObjectAnimation>();
        if (animationOn) {
            PlaySoundHere(winding);
            Tween::RotateBy(needles.at(0), Random::Range(-1, 0), 2).Ease(Ease::Linear);
            // Only this needle's end starts the ticking. Both tweens take 2 seconds, and at()
            // throws if there are fewer than two needles.
            Tween::RotateBy(needles.at(1), Random::Range(-3, 0), 2).Ease(Ease::Linear).Then(this, &Self::EndAnimation);
            return;
        }
        ticking.Stop();
        for (auto& needle : needles) Tween::Stop(needle);
        if (animation) animation->StopAnimation(), animation->ResetAnimation();
    }
    void EndAnimation() {
        ticking.Play();
        if (auto animation = Get<KTEObjectAnimation>()) animation->PlayTheAnimation();
    }
    bool animationOn = false;
    OwnSound ticking;
};
DESCRIBE(KTCCloackAnumation, needles, winding, loop)
.NotSaved()
.NotPlaced("still to be placed");

// Shows one of several things; buttons slide the next one in.
class KTEScroller : public KTBehaviour {
    COMPONENT(KTEScroller, KTBehaviour)
    Delegate OnScroll;
    Ref<KTClickableObject> rightButton, leftButton;
    float slideDistance = 0, slideTime = 0.1f;
    std::vector<Ref<GameObject>> objects;
    bool loop = false;  // from the last one to the first
    int activeSet = 0;  // the one that is shown
    Ref<AudioClip> scrollSound;
    float scrollVolume = 1;
    Ref<AudioClip> dressChangeSound;  // kept for the files of rooms

    void Start() override {
        // With zero or less the loop in Slide would not run, and the next thing would jump into
        // place.
        if (slideTime <= 0) slideTime = 0.1f;
        Listen(rightButton->OnPointerDown, &Self::HandleRightClick);
        Listen(leftButton->OnPointerDown, &Self::HandleLeftClick);
        ShowOnly(objects, activeSet);
    }

  private:
    void HandleRightClick() { Scroll(1); }
    void HandleLeftClick() { Scroll(-1); }
    void Scroll(int step) {
        int count = int(objects.size()), next = activeSet + step;
        // Stands before the sound and OnScroll, so a refused tap goes unnoticed. It also keeps the
        // count from being zero in the % below.
        if (sliding || count < 2 || (!loop && (next < 0 || next >= count))) return;
        PlaySound(scrollSound, scrollVolume);
        // Called before activeSet changes, so listeners still read the old one there.
        OnScroll(this);
        // Adding the count keeps the index from going negative: of three things, a step back from
        // 0 gives (-1 + 3) % 3 = 2.
        auto from = objects[size_t(activeSet)], to = objects[size_t((next + count) % count)];
        activeSet = (next + count) % count;
        sliding = StartRoutine(Slide(from, to, {float(step) * slideDistance, 0, 0}));
    }
    Routine Slide(Ref<GameObject> from, Ref<GameObject> to, Vector3 way) {
        Vector3 place = from->transform->LocalPosition();
        to->SetActive(true);
        for (float time = 0; time < slideTime; time += Time::Delta()) {
            // The old thing leaves on one side as the new one comes from the other: with a way of
            // 10, halfway through they stand at -5 and +5 from the place.
            from->transform->SetLocalPosition(place - way * (time / slideTime));
            to->transform->SetLocalPosition(place + way * (1 - time / slideTime));
            co_await NextFrame();
        }
        // The last frame rarely falls on slideTime exactly, so both are put in place here, the
        // hidden one too.
        to->transform->SetLocalPosition(place);
        from->transform->SetLocalPosition(place);
        from->SetActive(false);
    }
    RoutineHandle sliding;
};
DESCRIBE(KTEScroller, rightButton, leftButton, slideDistance, slideTime, objects, loop, activeSet, scrollSound,
         scrollVolume, dressChangeSound)
.NotPlaced("still to be placed");

}  // namespace
