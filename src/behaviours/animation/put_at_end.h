#pragma once
#include "behaviours/animation/frame_animation.h"

// Puts a door, lid or lever at once at the end of its animation, or at the beginning. The next run goes the other way.
inline void PutAtEnd(const Ref<FrameAnimation>& animation, bool end) {
    if (!animation) return;
    animation->StopAnimation();
    animation->index = end ? int(animation->objects.size()) - 1 : 0;
    animation->inverse = end;
    animation->LoadedStaticData();
}
