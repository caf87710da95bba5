#include "behaviours/toolkit/switched_prop.h"

DESCRIBE(SwitchedProp);
DESCRIBE(TapCycle);

void Signs::Switch(bool on) {
    if (seen) seen->SetActive(on);
    if (hidden) hidden->SetActive(!on);
    sound.SetPlaying(on);
    if (auto* system = effect.System()) system->loop = on;  // also an effect that normally plays only once
    effect.PlayOrStop(on);
}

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
    if (Count() > 0) Show(Current() = std::max(0, Current()) % Count());
}

void TapCycle::Next() {
    if (Count() > 0) Show(Current() = (Current() + 1) % Count());
}
