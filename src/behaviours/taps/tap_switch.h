#pragma once
#include "behaviours/sounds/switched_sound.h"
#include "behaviours/toolkit/effect.h"

// A switch: every tap turns things on or off, and a sound with them.
class KTCHomeOnClickObject : public KTInteractive {
    COMPONENT(KTCHomeOnClickObject, KTInteractive)
    enum class Mode : int32_t { SetActive, SetCollider };  // hides things, or only makes them untouchable

    List<Ref<GameObject>> gameobjects;  // effects among them start and stop; mode is for the others
    Ref<KTCHomeSoundController> soundController;
    // true: the sound plays exactly while the switch is on. false: a tap starts or stops it once for each of
    // gameobjects, so two of them change nothing.
    bool isSoundTied = false;
    bool isActive = false;
    Mode mode{};

    void PointerDown();
    bool SetPs(const Ref<KTEInstantiateParticleSystem>& holder);  // starts or stops the effect; false without one

    void Start() override;
    void OnPointerDown(Vector2) override { PointerDown(); }

  private:
    void SetItem(GameObject* object, bool on);

    OwnSound humming;  // the clip of this object's AudioSource
};
