#pragma once
#include "behaviours/toolkit/effect.h"

// A thing that works while a finger holds it over a head, like a hair dryer. It turns towards the head, and starts its
// effect and sound once each time it comes there.
class KTEOnOverHeadFlippingObjects : public KTInteractive {
    COMPONENT(KTEOnOverHeadFlippingObjects, KTInteractive)

    Delegate OnPlayParticleSystem;

    bool resetScaleOnMouseUp = false;
    Ref<ParticleSystem> blowingEffect;
    Ref<KTEInstantiateParticleSystem> psInst;  // if set, its effect is the blowingEffect
    KTSocketTag headSocket;
    bool flipIt = false;  // its picture looks to the other side
    bool soundLoop = false;
    Ref<AudioClip> sound;
    bool forcedPositionInHand = false;  // mirrored in the left hand
    KTSocketTag leftHand, rightHand;

    void Start() override;
    void OnPointerUp(Vector2 position) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnOverSocketHold(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;

  private:
    void StartBlowing();
    bool effectIsPlaying = false;
    OwnSound ac;
};
