#pragma once
#include "behaviours/generic/effect.h"

// A thing that does something while it is held over a head, as a hair dryer blows: once for every time that it comes
// there, and turned towards it.
class KTEOnOverHeadFlippingObjects : public KTInteractive {
    COMPONENT(KTEOnOverHeadFlippingObjects, KTInteractive)

    Delegate OnPlayParticleSystem;

    bool resetScaleOnMouseUp = false;
    Ref<ParticleSystem> blowingEffect;
    Ref<KTEInstantiateParticleSystem> psInst;  // instead of it
    KTSocketTag headSocket;
    bool flipIt = false;  // its picture looks to the other side
    bool soundLoop = false;
    Ref<AudioClip> sound;
    bool forcedPositionInHand = false;  // mirrored in the left one
    KTSocketTag leftHand, rightHand;

    void Start() override;
    void BeforeSave() override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnOverSocketHold(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;

  private:
    bool effectIsPlaying = false;
    OwnSound ac;
};
