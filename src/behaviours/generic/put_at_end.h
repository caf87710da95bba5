#pragma once
#include "behaviours/generic/frame_animation.h"

// Puts a door, lid or lever at once where its animation ends, or else where it begins. The next run leads back.
inline void PutAtEnd(const Ref<FrameAnimation>& animation, bool end) {
    if (!animation) return;
    animation->StopAnimation();
    animation->index = end ? int(animation->objects.size()) - 1 : 0;
    animation->inverse = end;
    animation->LoadedStaticData();
}
