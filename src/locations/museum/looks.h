#pragma once
#include "core/script.h"

// Shows one of the two looks of a lamp, a door or a button: its child "On" or its child "Off".
inline void ShowLook(const Component* part, bool on) {
    ShowOnly({part->transform->FindChild("Off")->gameObject, part->transform->FindChild("On")->gameObject}, on);
}

inline bool IsOn(const Component* part) { return part->transform->FindChild("On")->gameObject->ActiveSelf(); }

// For a prop with two looks, of which one is hidden: shows the hidden look, and hides the other one.
inline void SwapLooks(const Component* prop) {
    for (auto* picture : prop->gameObject->AllWithin<SpriteRenderer>()) picture->SetEnabled(!picture->Enabled());
}
