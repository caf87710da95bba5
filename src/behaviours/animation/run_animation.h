#pragma once
#include "behaviours/animation/frame_animation.h"

// Runs or stops the animation of a part, if there is this part.
inline void RunAnimation(const Ref<FrameAnimation>& part, bool on) {
    if (part && on) part->PlayAnimation();
    if (part && !on) part->StopAnimation();
}

// The same for a part that shows its first picture at rest, like a bell that hangs still.
inline void RunOrReset(const Ref<FrameAnimation>& part, bool on) {
    RunAnimation(part, on);
    if (part && !on) part->ResetAnimation();
}
