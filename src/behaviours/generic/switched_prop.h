#pragma once
#include "behaviours/generic/effect.h"

// A prop that is on or off, as a hand dryer or a fan; a tap switches it. A subclass says in Start what tells that it is
// on, and then calls Super::Start:
//
//     void Start() override {
//         whileOn = {.seen = flame, .sound = LoopSound(roar), .effect = smoke};
//         Super::Start();
//     }
class SwitchedProp : public KTInteractive {
    COMPONENT(SwitchedProp, KTInteractive)

    bool isOn = false;  // a subclass that saves it names it in DESCRIBE

    virtual void Switch(bool on);  // with all that tells it

    void Start() override;

  protected:
    SwitchedProp() = default;
    virtual void HandleTap() { Switch(!isOn); }

    // Whatever there is of it.
    struct {
        Ref<GameObject> seen, hidden;  // the looks for on and for off
        OwnSound sound;
        Effect effect;
        Ref<KTClickableObject> button;  // its own clickable, unless set
    } whileOn;
};
