#pragma once
#include "core/script.h"
#include "engine/animate/animator.h"

// A prop that is open or closed. Each tap plays the animation to the other state.
class KTEToggleAnimation : public KTBehaviour {
    COMPONENT(KTEToggleAnimation, KTBehaviour)

    bool closed = true;
    Ref<Animator> Anim;                          // its own, unless set
    std::string AnimationName1, AnimationName2;  // to open, to close
    Ref<AudioClip> sound1, sound2;

    void Toggle();

    void Start() override;
};
