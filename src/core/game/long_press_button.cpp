/*
 * Measures a press from its start and raises onLongPress in Update when it has lasted longer than
 * triggerTime.
 */
#include "core/game/long_press_button.h"

#include "core/basics/named_events.h"
#include "engine/scene/frame.h"

DESCRIBE(LongPressButton, triggerTime);
EVENTS(LongPressButton, onLongPress, onPointerDown, onPointerUp);

float LongPressButton::GetHoldTime() const { return Time::Now() - time; }

void LongPressButton::OnPointerDown(const Pointer&) {
    time = Time::Now();
    isDown = pressed = true;
    onPointerDown(this);
}

void LongPressButton::OnPointerMove(const Pointer& pointer) {
    if (!pointer.isInside) OnPointerUp(pointer);
}

void LongPressButton::OnPointerUp(const Pointer&) {
    // Sliding off and then lifting raises onPointerUp only once.
    if (!isDown) return;
    isDown = pressed = false;
    onPointerUp(this);
}

void LongPressButton::Update() {
    if (!pressed || GetHoldTime() <= triggerTime) return;
    // Only pressed is cleared; isDown stays, so lifting still raises onPointerUp.
    pressed = false;
    onLongPress(this);
}
