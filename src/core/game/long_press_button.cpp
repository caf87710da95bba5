#include "core/game/long_press_button.h"

#include "engine/scene/frame.h"

DESCRIBE(LongPressButton, triggerTime);

float LongPressButton::GetHoldTime() const { return Time::Now() - time; }

void LongPressButton::OnPointerDown(const PointerEventData&) {
    time = Time::Now();
    pressed = true;
    onPointerDown(this);
}

void LongPressButton::OnPointerUp(const PointerEventData&) {
    pressed = false;
    onPointerUp(this);
}

void LongPressButton::Update() {
    if (!pressed || GetHoldTime() <= triggerTime) return;
    pressed = false;
    onLongPress(this);
}
