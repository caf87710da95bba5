#pragma once
#include "behaviours/toolkit/effect.h"

// The tap of a shower, which turns its wheel for a second, and the water on or off.
class ShowerTap : public KTInteractive {
    COMPONENT(ShowerTap, KTInteractive)

    // A subclass lists these fields in its DESCRIBE.
    bool isOn = false;
    Effect particle;
    RGameObject rotateThis;

    void CallChangeState(bool active);

    void WhenLoaded() override;
    void OnPointerUp(Vector2) override { CallChangeState(!isOn); }

  protected:
    ShowerTap() = default;

  private:
    float Angle() const { return isOn ? 180.f : 0.f; }
};
