#pragma once
#include "behaviours/generic/signs.h"

// A prop that is on or off, as a hand dryer or a fan; a tap switches it. A subclass says in Start what tells that it is
// on, and then calls Super::Start. One whose class is NotSaved is on again when what is seen then was left there.
//
//     void Start() override {
//         whileOn = {.seen = flame, .sound = LoopSound(roar), .effect = smoke};
//         Super::Start();
//     }
class SwitchedProp : public KTInteractive {
    COMPONENT(SwitchedProp, KTInteractive)

    // A subclass that has them names them in DESCRIBE.
    bool isOn = false;
    Ref<AudioClip> onSound, offSound;  // heard when it is tapped

    virtual void Switch(bool on);  // with all that tells it

    void Start() override;

  protected:
    SwitchedProp() = default;
    virtual void HandleTap();

    Signs whileOn;
    Ref<KTClickableObject> pressed;  // what switches it; its own clickable, unless set
};

// A prop that shows the next of several looks, tunes or the like with every tap, and after the last one the first
// again.
class TapCycle : public KTInteractive {
    COMPONENT(TapCycle, KTInteractive)

    void Start() override;
    void OnPointerDown(Object*, Vector2) override { Next(); }
    void Next();

  protected:
    TapCycle() = default;
    virtual int& Current() = 0;  // the subclass's own field
    virtual int Count() const = 0;
    virtual void Show(int number) = 0;
};
