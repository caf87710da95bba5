/*
 * Runs props that a tap switches or moves on to the next look. Start shows the stored state, and
 * taps change it and show it through Switch or Show.
 */
#include "behaviours/toolkit/switched_prop.h"

DESCRIBE(SwitchedProp);
DESCRIBE(TapCycle);

void SwitchedProp::Start() {
    if (!pressed) pressed = Get<KTClickableObject>();
    if (pressed) Listen(pressed->OnPointerDown, &Self::HandleTap);
    if (!GetType().saved && whileOn.seen) isOn = whileOn.seen->ActiveSelf();  // saved rooms know which objects are on
    Switch(isOn);
}

void SwitchedProp::HandleTap() {
    Switch(!isOn);
    if (auto& sound = isOn ? onSound : offSound) PlaySoundHere(sound);
}

void SwitchedProp::Switch(bool on) {
    isOn = on;
    whileOn.Switch(on);
}

void TapCycle::Start() {
    if (Count() <= 0) return;
    // A stored number may not fit the count: -1 becomes 0.
    Current() = Wrap(std::max(0, Current()), Count());
    Show(Current());
}

void TapCycle::Next() {
    if (Count() <= 0) return;
    Current() = Wrap(Current() + 1, Count());
    Show(Current());
}
