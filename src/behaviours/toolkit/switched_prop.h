#pragma once
#include "behaviours/toolkit/signs.h"

// A prop that a tap switches on and off, like a hand dryer or a fan. A subclass fills whileOn in Start, and then calls
// Super::Start. If its class is NotSaved, it's on after loading when the object whileOn.seen is active.
//
//     void Start() override {
//         whileOn = {.seen = flame, .sound = LoopSound(roar), .effect = smoke};
//         Super::Start();
//     }
class SwitchedProp : public KTInteractive {
    COMPONENT(SwitchedProp, KTInteractive)

    // A subclass that uses these fields lists them in its DESCRIBE.
    bool isOn = false;
    Ref<AudioClip> onSound, offSound;  // heard when it is tapped

    virtual void Switch(bool on);  // with the pictures, sound and effect of whileOn

    void Start() override;

  protected:
    SwitchedProp() = default;
    virtual void HandleTap();

    Signs whileOn;
    Ref<KTClickableObject> pressed;  // a tap on it switches the prop; this object's clickable, unless set
};

// A prop with several looks, tunes or the like. Each tap shows the next one, and after the last one comes the first.
class TapCycle : public KTInteractive {
    COMPONENT(TapCycle, KTInteractive)

    void Start() override;
    void OnPointerDown(Vector2) override { Next(); }
    void Next();

  protected:
    TapCycle() = default;
    virtual int& Current() = 0;  // the number shown now: a field of the subclass
    virtual int Count() const = 0;
    virtual void Show(int number) = 0;
};
