#pragma once
#include "core/objects/behaviour.h"
#include "engine/ui/pointer.h"

// A knob that a finger pushes to any side, and that springs back.
class KTJoystick : public KTBehaviour, public IPointerHandler {
    COMPONENT(KTJoystick, KTBehaviour)

    Ref<Transform> joystick;  // the knob
    float radius = 100;       // as far as it goes, in units of the canvas

    Event<Vector3> dragged;  // every frame while it is held; 1 long at the rim, and less than half of that halfway

    void Update() override;
    void OnPointerDown(const Pointer& pointer) override {
        finger = pointer;
        isHeld = true;
    }
    void OnPointerMove(const Pointer& pointer) override { finger = pointer; }
    void OnPointerUp(const Pointer&) override { isHeld = false; }

  private:
    Vector2 target;  // of the knob, from the middle
    Pointer finger{};
    bool isHeld = false;
};
