#pragma once
#include "behaviours/toolkit/effect.h"

// A tap on the object makes an effect burst out under the finger.
class KTEOnClickParticleSystem : public KTInteractive {
    COMPONENT(KTEOnClickParticleSystem, KTInteractive)

    DelegatePosition OnCreateParticleSystem;  // the sender is the new effect
    Delegate OnPlayParticleSystem;            // called before the effect is made

    Ref<AudioClip> sound;
    Ref<GameObject> ps;  // the template of the effect
    bool setRotationZero = true;

    void PlayParticleSystem(bool callEvent, float posX, float posY);

    void OnTapped(Vector2 position) override;
    void OnPointerDown(Vector2 position) override;

  protected:
    virtual void DestroyCreatedPs(GameObject* createdPs, float delay) { Destroy(createdPs, delay); }
};
