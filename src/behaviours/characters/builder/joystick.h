#pragma once
#include "core/game/behaviour.h"
#include "engine/ui/pointer.h"

// A knob that a finger pushes to any side, and that springs back.
class KTJoystick : public KTBehaviour, public IPointerHandler {
    COMPONENT(KTJoystick, KTBehaviour)

    Ref<Transform> joystick;  // the knob
    float radius = 100;       // how far the knob moves from the middle, in canvas units

    Event<Vector3> dragged;  // every frame while the knob is held; its length is 1 at the rim, and 0.25 halfway

    void Update() override;
    void OnPointerDown(const Pointer& pointer) override {
        finger = pointer;
        isHeld = true;
    }

    void OnPointerMove(const Pointer& pointer) override { finger = pointer; }
    void OnPointerUp(const Pointer&) override { isHeld = false; }

  private:
    Vector2 target;  // the knob's place now, from the middle
    Pointer finger{};
    bool isHeld = false;
};
