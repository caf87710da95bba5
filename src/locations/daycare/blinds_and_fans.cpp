#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/tween.h"

// Roller blinds, ceiling fans, and the water dispenser.
namespace {

// A roller blind. At local y = 0 it is down. Then nobody can see or touch the things behind it.
class KTCDaycareCurtain : public SwitchedProp {
    COMPONENT(KTCDaycareCurtain, SwitchedProp)
    Ref<GameObject> curtain;
    Ref<BoxCollider2D> down;  // takes the taps while the blind is down
    Ref<AudioClip> curtainSoundUp, curtainSoundDown;
    float height = 2.5f;  // how far the blind rises

    void Start() override {
        Listen(down->Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);  // the lowered blind takes taps, too
        isOn = curtain->transform->LocalPosition().y > height / 2;                // as it was saved
        Super::Start();
    }

  private:
    void Switch(bool up) override {
        Super::Switch(up);
        down->SetEnabled(!up);
        Tween::MoveTo(curtain, OnlyY(up ? height : 0), 0.2f).Local().Ease(Ease::Linear);
    }

    void HandleTap() override {
        PlaySoundHere(isOn ? curtainSoundDown : curtainSoundUp);
        Super::HandleTap();
    }
};
DESCRIBE(KTCDaycareCurtain, curtain, down, curtainSoundUp, curtainSoundDown, height).NotSaved();

// A fan on the ceiling.
class KTCDaycareFann : public SwitchedProp {
    COMPONENT(KTCDaycareFann, SwitchedProp)
    Ref<GameObject> go;  // the blades

    void Switch(bool on) override {
        Super::Switch(on);
        if (on && !turning) turning = StartRoutine(Rotate());
    }

  private:
    Routine Rotate() {
        constexpr float kSpeed = 300;  // degrees a second
        for (; isOn; co_await NextFrame())
            go->transform->SetLocalEuler(go->transform->LocalEuler() + Vector3(0, 0, kSpeed * Time::Delta()));
    }

    RoutineHandle turning;
};
DESCRIBE(KTCDaycareFann, go, isOn).ContentOnly({"go"});

// The wind of a fan. A tap on the fan switches its wind, too.
class KTCDaycareFannParticleSystem : public SwitchedProp {
    COMPONENT(KTCDaycareFannParticleSystem, SwitchedProp)
    Ref<KTEInstantiateParticleSystem> sys;

    void Start() override {
        whileOn.effect = sys;
        Super::Start();
    }
};
DESCRIBE(KTCDaycareFannParticleSystem, sys, isOn).ContentOnly({"sys"});

// The water dispenser. A tap lets its water run, and the next one stops it.
class KTCDaycareWatherDispenser : public SwitchedProp {
    COMPONENT(KTCDaycareWatherDispenser, SwitchedProp)
    Ref<GameObject> water;

    void Start() override {
        whileOn.seen = water;
        Super::Start();
    }
};
DESCRIBE(KTCDaycareWatherDispenser, water).NotSaved();

}  // namespace
