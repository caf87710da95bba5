#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"

// Roller blinds, ceiling fans, and the water dispenser.
namespace {

// A roller blind. While it is down, nobody can see or touch the things behind it.
class KTCDaycareCurtain : public SwitchedProp {
    COMPONENT(KTCDaycareCurtain, SwitchedProp)
    Ref<GameObject> curtain;
    Ref<BoxCollider2D> down;  // takes the taps while the blind is down, and covers what is behind it
    Ref<AudioClip> curtainSoundUp, curtainSoundDown;
    float height = 2.53f;     // how far the blind rises
    bool downAtZero = false;  // down at local y = 0, and saved up or down; false: down where content has it

    void Start() override {
        cover = GetFrom<KTClickableObject>(down);
        if (cover) Listen(cover->OnPointerDown, &Self::HandleTap);
        if (cover == Get<KTClickableObject>()) cover = nullptr;
        if (down) lowered = {down->Size().y, down->Offset().y};
        float y = curtain ? curtain->transform->LocalPosition().y : 0;
        if (!downAtZero) downY = y;
        isOn = y > downY + height / 2;  // as it was saved
        Super::Start();
    }

    void BeforeSave() override {  // the next start finds the whole area, and the blind where it is down
        if (!cover) FitCover(false);
        if (!downAtZero) Settle(curtain, OnlyY(downY));
    }

  private:
    void Switch(bool up) override {
        Super::Switch(up);
        FitCover(up);
        if (curtain) Tween::MoveTo(curtain, OnlyY(up ? downY + height : downY), 0.1f).Local().Ease(Ease::Linear);
    }

    void FitCover(bool up) {
        if (cover) {
            down->SetEnabled(!up);
            return;
        }
        if (!down) return;
        constexpr float kRolledUp = 0.234f;  // the upper part of the area, where a tap lowers the blind again
        float part = up ? kRolledUp : 1;
        down->SetSize({down->Size().x, lowered.height * part});
        down->SetOffset({down->Offset().x, lowered.middle + lowered.height * (1 - part) / 2});
    }

    void HandleTap() override {
        PlaySoundHere(isOn ? curtainSoundDown : curtainSoundUp);
        Super::HandleTap();
    }

    float downY = 0;               // the blind's local y while it is down
    Ref<KTClickableObject> cover;  // of an area that is only touched while the blind is down
    struct {
        float height, middle;
    } lowered{};  // of the area
};
DESCRIBE(KTCDaycareCurtain, curtain, down, curtainSoundUp, curtainSoundDown, height, downAtZero).NotSaved();

// A fan on the ceiling.
class KTCDaycareFann : public SwitchedProp {
    COMPONENT(KTCDaycareFann, SwitchedProp)
    Ref<GameObject> go;  // the blades

    void Switch(bool on) override {
        Super::Switch(on);
        if (on && go && !turning) turning = StartRoutine(Rotate());
    }

  private:
    Routine Rotate() {
        constexpr float kSpeed = 300, kQuarter = 90;  // degrees a second, and degrees
        float turnedInQuarter = 0;                    // the blades only stop at the end of a quarter turn
        do {
            co_await NextFrame();
            float step = kSpeed * Time::Delta();
            if (!isOn) step = std::min(step, kQuarter - turnedInQuarter);
            go->transform->SetLocalEuler(go->transform->LocalEuler() + Vector3(0, 0, step));
            turnedInQuarter = isOn ? std::fmod(turnedInQuarter + step, kQuarter) : turnedInQuarter + step;
        } while (isOn || turnedInQuarter < kQuarter);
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
