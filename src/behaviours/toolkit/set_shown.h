#pragma once
#include "behaviours/toolkit/settle.h"
#include "core/game/saved_references.h"
#include "core/script.h"

// Shows or hides one of several sets of things that take turns at one place: the local (0, 0). A set that is hidden may
// also stand elsewhere.
inline void SetInFront(Tween::Target set, bool isInFront) {
    if (!set.object) return;
    set.object->SetActive(isInFront);
    if (isInFront) PlaceAt(set, Vector2());
}

// Shows one of the two looks of a lamp, a button or a machine, and hides the other one.
inline void ShowOnOrOff(bool isOn, const auto& onLook, const auto& offLook) {
    SetShown(onLook, isOn);
    SetShown(offLook, !isOn);
}

// Shows or hides a single picture, if there is one. Content may have hidden it in two ways: the object is inactive, or
// only its SpriteRenderer is switched off.
inline void SetPictureShown(GameObject* picture, bool on) {
    if (!picture) return;
    picture->SetActive(on);
    if (auto renderer = picture->Get<SpriteRenderer>(); renderer && on) renderer->SetEnabled(true);
}

// The same for a picture that a script knows by its renderer. Hidden, its object stays active: more may belong to it.
inline void SetPictureShown(const Ref<SpriteRenderer>& picture, bool on) {
    if (!picture) return;
    picture->SetEnabled(on);
    if (on) picture->gameObject->SetActive(true);
}

// Gives a part another picture. Content may leave out both.
inline void ShowSprite(const Ref<SpriteRenderer>& part, const Ref<Sprite>& picture) {
    if (part && picture) part->SetSprite(picture);
}

inline bool IsPictureShown(const GameObject* picture) {
    if (!picture) return false;
    auto renderer = picture->Get<SpriteRenderer>();
    return picture->ActiveSelf() && (!renderer || renderer->Enabled());
}
