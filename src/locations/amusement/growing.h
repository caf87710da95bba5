/*
 * Sets the object to one end of a scale range and tweens it to the other, in either direction;
 * both directions share the same duration and easing.
 */
#pragma once
#include "core/script.h"
#include "engine/animate/tween.h"

// Lets its object grow or shrink, and sends onScaled at the end.
class KTCVimble1SpawnAnimation : public KTBehaviour {
    COMPONENT(KTCVimble1SpawnAnimation, KTBehaviour)
    Delegate onScaled;
    Vector3 scalefrom, scaleto{1, 1, 1};
    float time = 0.5f;
    Ease easetype = Ease::Linear;

    void PlayAnimationScale() { Play(scalefrom, scaleto); }
    void PlayAnimationScaleReverse() { Play(scaleto, scalefrom); }

  private:
    void Play(Vector3 from, Vector3 to) {
        // Each run begins at its full starting size, wherever an earlier one stopped.
        transform->SetLocalScale(from);
        Tween::ScaleTo(this, to, time).Ease(easetype).Named("scale").Then(this, &Self::TriggerOnScaled);
    }

    void TriggerOnScaled() { onScaled(this); }
};
