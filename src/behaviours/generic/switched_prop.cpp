/*
 * Applies one on/off state to everything in whileOn, which a subclass must fill before this Start
 * runs.
 */
#include "behaviours/generic/switched_prop.h"

DESCRIBE(SwitchedProp);

void SwitchedProp::Start() {
    if (!whileOn.button) whileOn.button = Get<KTClickableObject>();
    if (whileOn.button) Listen(whileOn.button->OnPointerDown, &Self::HandleTap);
    // Brings all signs in line with the initial isOn, without a tap.
    Switch(isOn);
}

void SwitchedProp::Switch(bool on) {
    isOn = on;
    if (whileOn.seen) whileOn.seen->SetActive(on);
    if (whileOn.hidden) whileOn.hidden->SetActive(!on);
    on ? whileOn.sound.Play() : whileOn.sound.Stop();
    whileOn.effect.Run(on);
}
