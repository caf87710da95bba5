/*
 * Moves the knob smoothly towards the finger, or back to the middle, and reports the push while it
 * is held.
 */
#include "behaviours/characters/builder/joystick.h"

#include "core/script.h"

DESCRIBE(KTJoystick, joystick, radius).NotSaved();
EVENTS(KTJoystick, dragged);

void KTJoystick::Update() {
    constexpr float kReturnSpeed = 6, kFollowSpeed = 12;
    Vector2 aim;
    if (isHeld) {
        aim = finger.PositionIn(*transform);
        if (aim.Length() > radius) aim = aim.Normalized() * radius;
    }
    // At most 1, so a slow frame can't overshoot: 0.1 s at speed 12 would give 1.2.
    target = Lerp(target, aim, std::min((isHeld ? kFollowSpeed : kReturnSpeed) * Time::Delta(), 1.f));
    joystick->SetLocalPosition(target);
    if (!isHeld) return;
    float push = target.Length() / radius;
    dragged(target.Normalized() * (push * push));
}
