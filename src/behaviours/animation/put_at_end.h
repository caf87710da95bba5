#pragma once
#include "behaviours/animation/frame_animation.h"

// Shows the first or the last picture of a door, lid or lever at once. The next run starts there.
inline void PutAtStartOrEnd(const Ref<FrameAnimation>& animation, bool atEnd) {
    if (!animation) return;
    animation->StopAnimation();
    animation->index = atEnd ? int(animation->objects.size()) - 1 : 0;
    animation->inverse = atEnd;
    animation->LoadedStaticData();
}
inline void PutAtStart(const Ref<FrameAnimation>& animation) { PutAtStartOrEnd(animation, false); }
inline void PutAtEnd(const Ref<FrameAnimation>& animation) { PutAtStartOrEnd(animation, true); }
