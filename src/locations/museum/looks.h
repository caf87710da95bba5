#pragma once
#include "core/script.h"

// The look of a lamp, a door or a button that has two of them below it: "On" and "Off".
inline void ShowLook(const Component* part, bool on) {
    ShowOnly({part->transform->FindChild("Off")->gameObject, part->transform->FindChild("On")->gameObject}, on);
}

inline bool IsOn(const Component* part) { return part->transform->FindChild("On")->gameObject->ActiveSelf(); }

// A prop that is drawn in two looks, of which one is hidden: now the other one is seen.
inline void SwapLooks(const Component* prop) {
    for (auto* picture : prop->gameObject->AllBelow<SpriteRenderer>()) picture->SetEnabled(!picture->Enabled());
}
