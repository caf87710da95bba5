#pragma once
#include "behaviours/generic/frame_animation.h"
#include "core/persistence/saved_references.h"

// Shows or hides what is there of it.
inline void Reveal(const RGameObject& what, bool on) {
    if (auto* object = what.Target()) object->SetActive(on);
}
inline void Reveal(const std::vector<RGameObject>& all, bool on) {
    for (auto& what : all) Reveal(what, on);
}

// Puts a door, lid or lever at once where its animation ends, or else where it begins. The next run leads back.
inline void PutAtEnd(const Ref<FrameAnimation>& animation, bool end) {
    if (!animation) return;
    animation->StopAnimation();
    animation->index = end ? int(animation->objects.size()) - 1 : 0;
    animation->inverse = end;
    animation->LoadedStaticData();
}
