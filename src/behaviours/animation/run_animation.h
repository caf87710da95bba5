#pragma once
#include "behaviours/animation/frame_animation.h"

// Runs or stops the animation of a part, if there is this part.
inline void RunAnimation(const Ref<FrameAnimation>& part, bool on) {
    if (!part) return;
    if (!on)
        part->StopAnimation();
    else if (auto* started = As<KTEObjectAnimation>(part))
        started->PlayTheAnimation();
    else
        part->PlayAnimation();
}

// The same for a part that shows its first picture at rest, like a bell that hangs still. Its next run begins there.
inline void RunOrReset(const Ref<FrameAnimation>& part, bool on) {
    RunAnimation(part, on);
    if (!part || on) return;
    if (!part->circularPlay) part->inverse = false;
    part->ResetAnimation();
}
