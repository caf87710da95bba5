/*
 * A tap plays the sound and animation chosen by the current state, then flips closed.
 */
#include "behaviours/animation/toggle_animation.h"

#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEToggleAnimation, closed, Anim, AnimationName1, AnimationName2, UNUSED_FIELD(bool, loopTheSound),
                     sound1, sound2);

void KTEToggleAnimation::Start() {
    if (!Anim) Anim = Get<Animator>();
    Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Toggle);
    // A prop that starts open plays its opening animation to get there; a closed one is left as it
    // is.
    if (!closed && Anim) Anim->Play(AnimationName1);
}

void KTEToggleAnimation::Toggle() {
    PlaySound(closed ? sound1 : sound2);
    if (Anim) Anim->Play(closed ? AnimationName1 : AnimationName2);
    closed = !closed;
}
