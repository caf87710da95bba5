#include "behaviours/animation/toggle_animation.h"

#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEToggleAnimation, closed, Anim, AnimationName1, AnimationName2, UNUSED_FIELD(bool, loopTheSound),
                     sound1, sound2);

void KTEToggleAnimation::Start() {
    if (!Anim) Anim = Get<Animator>();
    if (!closed) Anim->Play(AnimationName1);
    Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Toggle);
}

void KTEToggleAnimation::Toggle() {
    PlaySound(closed ? sound1 : sound2);
    Anim->Play(closed ? AnimationName1 : AnimationName2);
    closed = !closed;
}
