#pragma once
#include "core/script.h"
#include "engine/particles/particle_system.h"

// Soap bubbles and balloons: a finger pops the particles of the effect on or below this object, while the listener is
// on.
class KTCHomeOnClickParticle : public KTBehaviour {
    COMPONENT(KTCHomeOnClickParticle, KTBehaviour)

    // The delay is in seconds. The last call counts, also when an earlier one still waits.
    void EnableListener(float delay) { SetPopping(true, delay); }
    void DisableListener(float delay) { SetPopping(false, delay); }
    void ModifyListener(float delay) { SetPopping(!isEnabled, delay); }

    // Starts or stops an effect. Its bubbles can be popped until the last one is gone.
    static void SetEmitting(ParticleSystem* system, bool on);

    void Start() override;

  private:
    void SetPopping(bool on, float delay);
    void SetListener();  // switches it on or off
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
