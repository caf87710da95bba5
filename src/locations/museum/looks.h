#pragma once
#include "core/script.h"

// Shows one of the two looks of a lamp, a door or a button: its child "On" or its child "Off". It may have neither.
inline void ShowLook(const Component* part, bool on) {
    if (!part) return;
    if (auto look = part->transform->FindChild("On")) look->gameObject->SetActive(on);
    if (auto look = part->transform->FindChild("Off")) look->gameObject->SetActive(!on);
}

// Whether the look "On" is shown. A part without this look is as `otherwise` says.
inline bool IsOn(const Component* part, bool otherwise) {
    auto look = part ? part->transform->FindChild("On") : nullptr;
    return look ? look->gameObject->ActiveSelf() : otherwise;
}

// For a prop with two looks, of which one is hidden: shows the hidden look, and hides the other one.
inline void SwapLooks(const Component* prop) {
    if (!prop) return;
    for (auto* picture : prop->gameObject->AllWithin<SpriteRenderer>()) picture->SetEnabled(!picture->Enabled());
}
