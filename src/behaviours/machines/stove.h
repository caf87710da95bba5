#pragma once
#include "core/script.h"

// A stove that only fries eggs and dough. A tap turns the flame on and off. For new places, take a CookingRing, which
// cooks all food.
class KTEStove : public KTInteractive {
    COMPONENT(KTEStove, KTInteractive)
    Ref<KTSocket> stoveCont;                                           // for the pan
    Ref<Transform> stoveAnimation;                                     // the flames
    std::string animButtonOff, animButtonOn, animOnName, animOffName;  // states of the knob, and of the flames
    bool isOn = false;

    void Start() override;
    void OnPointerDown(Vector2) override;

  private:
    void HandleStoveReceive(KTDraggableObject* pan);
    void HandleStoveRemove(KTDraggableObject* pan);
};
