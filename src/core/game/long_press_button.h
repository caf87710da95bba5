#pragma once
#include "core/objects/behaviour.h"
#include "engine/ui/event_system.h"

// A widget that tells when it has been pressed for a while.
class LongPressButton : public KTBehaviour, public IPointerHandler {
    COMPONENT(LongPressButton, KTBehaviour)

    Delegate onLongPress;                 // once a press
    Delegate onPointerDown, onPointerUp;  // it also ends when the finger slides off
    float triggerTime = 1;

    float GetHoldTime() const;  // since the last press began
    float GetProgress() const { return GetHoldTime() / triggerTime; }

    void OnPointerDown(const PointerEventData&) override;
    void OnPointerUp(const PointerEventData&) override;
    void OnPointerExit(const PointerEventData& event) override { OnPointerUp(event); }
    void Update() override;

  private:
    bool pressed = false;
    float time = 0;
};
