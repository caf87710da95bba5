#include <ctime>

#include "behaviours/animation/frame_animation.h"
#include "core/game/audio_controller.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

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
        minutes = local.tm_hour * 60 + local.tm_min + int(std::lround(hourOffset * 60));
        second = local.tm_sec * 6;
        whirr = KeepSound(sound);
        SetClock();
        if (!updateTime) return;
        Every(1, 1, &Self::SetClockMinute);
        if (armSec && !linearSecond) Every(1, 1, &Self::SetSeconds);
        if (armSec && linearSecond) Tween::RotateBy(armSec, -1, 10).Ease(Ease::Linear).Loop();
    }

    void OnPointerDown(Object*, Vector2) override {
        if (whirr && !spinning) spinning = StartRoutine(Spin());
    }

  private:
    void SetClock() {
        int time = ((minutes % 1440) + 1440) % 1440;
        arm1->SetLocalEuler({0, 0, -(float(time % 720) * 0.5f + float(startRot1))});
        arm2->SetLocalEuler({0, 0, -float(time % 60 * 6 + startRot2)});
    }

    void SetClockMinute() {
        if (spinning) return;
        ++minutes;
        SetClock();
    }

    void SetSeconds() {
        armSec->SetLocalEuler({0, 0, -float(second)});
        second = (second + 6) % 360;
    }

    Routine Spin() {
        whirr.Stop();
        whirr.Play();
        float from1 = arm1->LocalEuler().z, from2 = arm2->LocalEuler().z;
        co_await Over(sound->Length(), [=, this](float part) {
            arm1->SetLocalEuler({0, 0, from1 - 120 * part});
            arm2->SetLocalEuler({0, 0, from2 - 1440 * part});
        });
        minutes += 4 * 60;
        SetClock();
    }

    int minutes = 0;  // since midnight
    int second = 0;   // degrees
    RoutineHandle spinning;
    OwnSound whirr;
};
DESCRIBE(KTEClock, arm1, arm2, armSec, hourOffset, startRot1, startRot2, linearSecond, updateTime, sound)
.NotSaved();

// An alarm clock: a tap winds it up, and then it ticks until the next tap.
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
            Tween::RotateBy(needles.at(1), Random::Range(-3, 0), 2).Ease(Ease::Linear).Then(this, &Self::EndAnimation);
            return;
        }
        ticking.Stop();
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
DESCRIBE(KTCCloackAnumation, needles, winding, loop)
.NotSaved();

// Balls that hang in a row. The ball at one end hits the row, the ball at the other end swings out, and so on, until a
// tap stops them.
class KTEMovingBalls : public KTBehaviour {
    COMPONENT(KTEMovingBalls, KTBehaviour)
    Ref<AudioClip> movingBallSound;
    Ref<KTClickableObject> moveBalls;
    Ref<SpriteRenderer> firstBall, endBall;

    void Start() override {
        clack = KeepSound(movingBallSound);
        for (auto& ball : {firstBall, endBall})
            ball->transform->SetLocalEuler({});  // a ball may have been saved in the air
        Listen(moveBalls->OnPointerDown, &Self::HandlePointerDown);
    }

  private:
    void HandlePointerDown(Object*, Vector2 position) {
        if (!std::exchange(canBeClicked, false)) return;
        After(1, &Self::ResetCooldown);
        stopAnimation = !stopAnimation;
        if (!swinging || isComingBack) swinging = StartRoutine(Swing(position.x < WorldPosition().x));
    }

    void ResetCooldown() { canBeClicked = true; }
    Routine Swing(bool first) {
        Ref<Transform> ball = (first ? firstBall : endBall)->transform;
        isComingBack = false;
        co_await Turn(ball, first ? -45 : 45);
        isComingBack = !first;  // from now on a tap can start a new swing
        co_await Turn(ball, 0);
        clack.Play();
        if (!stopAnimation) swinging = StartRoutine(Swing(!first));
    }

    static Routine Turn(Ref<Transform> ball, float to) {
        return Over(0.3f, [ball, to, from = ball->LocalEuler().z](float part) {
            ball->SetLocalEuler({0, 0, LerpAngle(from, to, part)});
        });
    }

    RoutineHandle swinging;
    bool isComingBack = false, stopAnimation = true, canBeClicked = true;
    OwnSound clack;
};
DESCRIBE(KTEMovingBalls, movingBallSound, moveBalls, firstBall, endBall);

// Shows one of several things; buttons slide the next one in.
class KTEScroller : public KTBehaviour {
    COMPONENT(KTEScroller, KTBehaviour)
    Delegate OnScroll;
    Ref<KTClickableObject> rightButton, leftButton;
    float slideDistance = 0, slideTime = 0.1f;
    std::vector<Ref<GameObject>> objects;
    bool loop = false;  // from the last one to the first
    int activeSet = 0;  // index of the thing that is shown
    Ref<AudioClip> scrollSound;
    float scrollVolume = 1;

    void Start() override {
        if (slideTime <= 0) slideTime = 0.1f;
        activeSet = std::clamp(activeSet, 0, std::max(int(objects.size()) - 1, 0));
        Listen(rightButton->OnPointerDown, &Self::HandleRightClick);
        Listen(leftButton->OnPointerDown, &Self::HandleLeftClick);
        ShowOnly(objects, activeSet);
    }

    void BeforeSave() override { EndSlide(); }

  private:
    void HandleRightClick() { Scroll(1); }
    void HandleLeftClick() { Scroll(-1); }
    void Scroll(int step) {
        int count = int(objects.size());
        int next = activeSet + step;
        if (sliding || count < 2 || (!loop && (next < 0 || next >= count))) return;
        EndSlide();  // ends a slide that was cut off
        PlaySound(scrollSound, scrollVolume);
        OnScroll(this);
        leaving = objects[size_t(activeSet)]->transform;
        activeSet = (next + count) % count;
        place = leaving->LocalPosition();
        sliding = StartRoutine(Slide(objects[size_t(activeSet)]->transform, {float(step) * slideDistance, 0, 0}));
    }

    Routine Slide(Ref<Transform> coming, Vector3 way) {
        coming->gameObject->SetActive(true);
        co_await Over(slideTime, [=, this](float part) {
            leaving->SetLocalPosition(place - way * part);
            coming->SetLocalPosition(place + way * (1 - part));
        });
        EndSlide();
    }

    void EndSlide() {
        if (!leaving) return;
        sliding.Stop();
        for (auto& thing : objects) thing->transform->SetLocalPosition(place);
        ShowOnly(objects, activeSet);
        leaving = nullptr;
    }

    Ref<Transform> leaving;  // the thing that slides out; null when nothing slides
    Vector3 place;           // the local place where things are shown
    RoutineHandle sliding;
};
DESCRIBE_WITH_KEPT(KTEScroller, rightButton, leftButton, slideDistance, slideTime, objects,
                   KEPT(Ref<AudioClip>, dressChangeSound), loop, activeSet, scrollSound, scrollVolume);

// A scale, whose pointer swings out when something is put on it.
class KTEWeight : public KTResponse {
    COMPONENT(KTEWeight, KTResponse)
    RComponent rotateThis;  // the pointer's Transform

    void OnReceivedObject(Object*, KTDraggableObject*) override {
        bool wasThere = Pointer()->LocalEuler().z != 0;  // the thing was already on the scale before a restart
        if (!wasThere) Point(Random::Range(-30, 50));
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override { Point(0); }
    void Point(float degrees) { Pointer()->SetLocalEuler({0, 0, degrees}); }

  private:
    Ref<Transform> Pointer() const { return rotateThis.GetTarget<Transform>(); }
};
DESCRIBE(KTEWeight, rotateThis)
.NotSaved();

}  // namespace
