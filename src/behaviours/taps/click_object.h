#pragma once
#include "behaviours/sounds/sound_controller.h"
#include "behaviours/toolkit/effect.h"

// Soap bubbles and balloons: a finger pops the particles of the effect on or below this object, while the listener is
// on.
class KTCHomeOnClickParticle : public KTBehaviour {
    COMPONENT(KTCHomeOnClickParticle, KTBehaviour)

    // The delay is in seconds. The last call counts, also when an earlier one still waits.
    void EnableListener(float delay) { SetPopping(true, delay); }
    void DisableListener(float delay) { SetPopping(false, delay); }
    void ModifyListener(float delay) { SetPopping(!isEnabled, delay); }

    // Starts or stops an effect. Its bubbles can be popped until the last one is gone.
    static void Emit(ParticleSystem* system, bool on);

    void Start() override;

  private:
    void SetPopping(bool on, float delay);
    void SetListener();
    void HandlePointerDown(Vector2 position);
    void Burst(const Particle& particle);

    Ref<ParticleSystem> particles;
    bool isEnabled = false;
};

// The burst where a bubble popped. It plays a sound and soon disappears.
class KTCHomeDestroyParticle : public KTBehaviour {
    COMPONENT(KTCHomeDestroyParticle, KTBehaviour)
    Ref<AudioClip> sound;

    void DestroyMe(float delay);

  protected:
    virtual Ref<AudioClip> Sound() const { return sound; }
};

// A switch: every tap turns things on or off, and a sound with them.
class KTCHomeOnClickObject : public KTInteractive {
    COMPONENT(KTCHomeOnClickObject, KTInteractive)
    enum class Mode : int32_t { SetActive, SetCollider };  // hides things, or only makes them untouchable

    std::vector<Ref<GameObject>> gameobjects;     // effects among them start and stop; mode is for the others
    Ref<KTCHomeSoundController> soundController;  // plays while the switch is on
    bool isActive = false;
    Mode mode{};

    void PointerDown();
    bool SetPs(const Ref<KTEInstantiateParticleSystem>& holder);  // starts or stops the effect; false without one

    void Start() override;
    void OnPointerDown(Object*, Vector2) override { PointerDown(); }

  private:
    void SetItem(GameObject* object, bool on);

    OwnSound humming;  // the clip of this object's AudioSource
};
ENUM(KTCHomeOnClickObject::Mode, SetActive, SetCollider)
