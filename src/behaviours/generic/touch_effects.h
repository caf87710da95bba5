#pragma once
#include "behaviours/generic/effect.h"

// A tap lets something burst forth where the finger is.
class KTEOnClickParticleSystem : public KTInteractive {
    COMPONENT(KTEOnClickParticleSystem, KTInteractive)

    DelegatePosition OnCreateParticleSystem;  // the sender is the new effect
    Delegate OnPlayParticleSystem;            // before that

    Ref<AudioClip> sound;
    Ref<GameObject> ps;  // its template
    bool setRotationZero = true;

    void PlayParticleSystem(bool callEvent, float posX, float posY);

    void OnTapped(Object* sender, Vector2 position) override;
    void OnPointerDown(Object* sender, Vector2 position) override;

  protected:
    virtual void DestroyCreatedPs(GameObject* createdPs, float delay) { Destroy(createdPs, delay); }
};
