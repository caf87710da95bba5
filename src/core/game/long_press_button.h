#pragma once
#include "core/game/behaviour.h"
#include "engine/ui/pointer.h"

// A widget that tells when it has been pressed for a while.
class LongPressButton : public KTBehaviour, public IPointerHandler {
    COMPONENT(LongPressButton, KTBehaviour)

    Delegate onLongPress;                 // once a press
    Delegate onPointerDown, onPointerUp;  // sliding off it ends a press, too
    float triggerTime = 1;

    float GetHoldTime() const;  // seconds since the last press began
    float GetProgress() const { return GetHoldTime() / triggerTime; }

    void OnPointerDown(const Pointer&) override;
    void OnPointerMove(const Pointer& pointer) override;
    void OnPointerUp(const Pointer&) override;
    void Update() override;
    void OnDisable() override { OnPointerUp({}); }  // a widget that disappears no longer hears of its finger

  private:
    bool isDown = false, pressed = false;  // pressed: onLongPress isn't raised yet
    double time = 0;
};
