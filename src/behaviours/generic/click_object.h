#pragma once
#include "behaviours/generic/effect.h"
#include "behaviours/generic/sound_controller.h"

// Soap bubbles, balloons: a finger pops the particles of the system at or below it, while it listens.
class KTCHomeOnClickParticle : public KTBehaviour {
    COMPONENT(KTCHomeOnClickParticle, KTBehaviour)

    // The last word counts, also before its delay in seconds is over.
    void EnableListener(float delay) { SetPopping(true, delay); }
    void DisableListener(float delay) { SetPopping(false, delay); }
    void ModifyListener(float delay) { SetPopping(!isEnabled, delay); }

    // Lets an effect emit or not. What still flies can be popped as long as that lives.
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

// A burst where something popped: heard, and soon gone.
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
    enum class Mode : int32_t { SetActive, SetCollider };  // things go, or can't be touched any more

    std::vector<Ref<GameObject>> gameobjects;     // effects among them emit or don't
    Ref<KTCHomeSoundController> soundController;  // heard while this is on
    bool isActive = false;
    Mode mode{};

    void PointerDown();
    bool SetPs(const Ref<KTEInstantiateParticleSystem>& holder);  // emits while this is on; false without one

    void Start() override;
    void OnPointerDown(Object*, Vector2) override { PointerDown(); }

  private:
    void SetItem(GameObject* object, bool on);

    OwnSound humming;  // from the audio source beside it
};
ENUM(KTCHomeOnClickObject::Mode, SetActive, SetCollider)
