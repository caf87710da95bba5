#include "behaviours/toolkit/fill_in.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/swell.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// Things in the school's hall, in its canteen and in its washroom.
namespace {

// A clock with wings and eyes. While it is on, its hands turn fast.
class KTCSchoolClock : public SwitchedProp {
    COMPONENT(KTCSchoolClock, SwitchedProp)
    Ref<GameObject> leftWing, rightWing, leftEye, rightEye, minuteIndicator, hourIndicator;
    Ref<AudioClip> clockLoop;

    void Start() override {
        for (auto* part : {&leftWing, &rightWing, &leftEye, &rightEye, &minuteIndicator, &hourIndicator})
            FillIn(*part, this);
        whileOn.sound = LoopSound(clockLoop);
        Super::Start();
    }

    void BeforeSave() override {  // a restart begins with a clock that rests
        if (!isOn) return;
        PlaceAt(leftEye, OnlyX(kLeftEye));
        PlaceAt(rightEye, OnlyX(kRightEye));
        for (auto& wing : {leftWing, rightWing}) wing->transform->SetLocalEuler({});
    }

    void Switch(bool on) override {
        bool wasOn = isOn;
        Super::Switch(on);
        for (auto& part : {leftWing, rightWing, leftEye, rightEye, minuteIndicator, hourIndicator}) Tween::Stop(part);
        if (!on) {
            if (wasOn) Glide(0, 0, kEnd);
            return;
        }
        Glide(-kLook, kWing, kBegin).Then(this, &Self::DoTweens);
        Tween::RotateBy(minuteIndicator, -1, 2.5f).Ease(Ease::Linear).Loop();
        Tween::RotateBy(hourIndicator, -1, 6).Ease(Ease::Linear).Loop();
    }

  protected:
    void HandleTap() override {
        Super::HandleTap();
        LockFor(isOn ? kBegin : kEnd);
    }

  private:
    static constexpr float kLeftEye = -0.141f, kRightEye = 0.073f;  // their local x at rest
    static constexpr float kLook = 0.041f, kWing = 24.9f;           // units and degrees to either side
    static constexpr float kBegin = 0.25f, kEnd = 0.2f;             // seconds

    // Moves the eyes and the wings so far from where they rest.
    Tween Glide(float look, float wing, float seconds) {
        Tween::MoveTo(leftEye, OnlyX(kLeftEye + look), seconds).Local().Ease(Ease::Linear);
        Tween::MoveTo(rightEye, OnlyX(kRightEye + look), seconds).Local().Ease(Ease::Linear);
        Tween::RotateTo(leftWing, wing, seconds).Local().Ease(Ease::Linear);
        return Tween::RotateTo(rightWing, -wing, seconds).Local().Ease(Ease::Linear);
    }

    void DoTweens() {
        constexpr float kFlap = 0.5f;
        for (auto& eye : {leftEye, rightEye})
            Tween::MoveBy(eye, OnlyX(2 * kLook), kFlap).Local().Ease(Ease::Linear).PingPong();
        Tween::RotateBy(leftWing, -2 * kWing / 360, kFlap).Ease(Ease::Linear).PingPong();
        Tween::RotateBy(rightWing, 2 * kWing / 360, kFlap).Ease(Ease::Linear).PingPong();
    }
};
DESCRIBE(KTCSchoolClock, leftWing, rightWing, leftEye, rightEye, minuteIndicator, hourIndicator, clockLoop, isOn)
    .NotSaved();

// The emblem of the school. A tap makes it swell for a moment.
class KTCSchoolLogoAnim : public KTInteractive {
    COMPONENT(KTCSchoolLogoAnim, KTInteractive)
    float tweenTime = 0.2f;

    void BeforeSave() override { EndSwell(this, swelling); }
    void OnPointerDown(Vector2) override {
        LockFor(4 * tweenTime);
        swelling = StartRoutine(Swell(this, tweenTime));
    }

  private:
    RoutineHandle swelling;
};
DESCRIBE(KTCSchoolLogoAnim, tweenTime).NotSaved();

// A ball on a string. It swings while there is a thing in the left or in the right socket.
class KTCSchoolMovingBall : public KTBehaviour {
    COMPONENT(KTCSchoolMovingBall, KTBehaviour)
    Ref<KTSocket> left, right;
    RGameObject stringWithBall;

    void Start() override {
        if (stringWithBall.IsAssigned()) stringWithBall.Target()->transform->SetLocalEuler({});
    }

    void WhenLoaded() override {
        if (!stringWithBall.IsAssigned()) return;
        for (auto& socket : {left, right}) {
            if (!socket) continue;
            Listen(socket->OnReceivedObject, &Self::CheckWeights);
            Listen(socket->OnRemovedObject, &Self::CheckWeights);
        }
        CheckWeights();
    }

  private:
    static constexpr float kSwing = 0.11f;  // part of a full turn to either side

    void CheckWeights() {
        bool isPulled = (left && left->Count()) || (right && right->Count());
        if (isPulled == isPlaying) return;
        isPlaying = isPulled;
        auto ball = stringWithBall.Target();
        if (isPulled)
            Tween::RotateBy(ball, kSwing, 0.2f).Ease(Ease::Linear).Then(this, &Self::DoLoopTween);
        else
            Tween::RotateTo(ball, 0, 0.1f).Ease(Ease::OutElastic);
    }

    void DoLoopTween() { Tween::RotateBy(stringWithBall.Target(), -2 * kSwing, 0.4f).Ease(Ease::Linear).PingPong(); }
    bool isPlaying = false;
};
DESCRIBE(KTCSchoolMovingBall, left, right, stringWithBall);

// A bin. Its lid opens when a thing is dropped there.
class KTCSchoolCafeteriaTrash : public KTResponse {
    COMPONENT(KTCSchoolCafeteriaTrash, KTResponse)
    RGameObject lid;

    void Start() override {
        if (!lid.IsAssigned()) return;
        auto* flap = lid.Target()->transform;
        flap->SetLocalEuler({0, flap->LocalEuler().y, flap->LocalEuler().z});
    }

    void OnBeforeReceivedObject(KTDraggableObject*) override {
        constexpr float kOpen = 74.88f;  // degrees
        if (!lid.IsAssigned()) return;
        Tween::RotateTo(lid.Target(), OnlyX(kOpen), 0.4f).Local().Ease(Ease::Linear).Then(this, &Self::OriginPos);
    }

  private:
    void OriginPos() { Tween::RotateTo(lid.Target(), OnlyX(0), 0.8f).Local().Ease(Ease::Linear); }
};
DESCRIBE(KTCSchoolCafeteriaTrash, lid);

// A spawner of canteen food that plays a sound with each portion.
class KTCSchoolPlaySoundOnTrayFoodSpawn : public KTBehaviour {
    COMPONENT(KTCSchoolPlaySoundOnTrayFoodSpawn, KTBehaviour)
    Ref<AudioClip> spwnSound;

    void Start() override { Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::HandleSpawned); }

  private:
    void HandleSpawned() { PlaySoundHere(spwnSound); }
};
DESCRIBE(KTCSchoolPlaySoundOnTrayFoodSpawn, spwnSound);

// A dryer for wet hands.
class KTCSchoolHandDryer : public SwitchedProp {
    COMPONENT(KTCSchoolHandDryer, SwitchedProp)
    Ref<AudioClip> onLoop;

    void Start() override {
        whileOn.sound = LoopSound(onLoop);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        Effect(Within<KTEInstantiateParticleSystem>()).PlayOrStop(on);
    }
};
DESCRIBE(KTCSchoolHandDryer, onLoop, isOn);

}  // namespace
