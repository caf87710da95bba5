#pragma once
#include "core/script.h"
#include "engine/particles/particle_system.h"

// Brings the effect of a thing to life, from a template, at the place of its own object. The effect is never saved: it
// is there anew, and silent unless it plays on awake, whenever the thing is.
class KTEInstantiateParticleSystem : public KTBehaviour {
    COMPONENT(KTEInstantiateParticleSystem, KTBehaviour)

    Ref<GameObject> particlePrefab;
    float particleScale = 1;
    bool playOnAwake = false;
    bool zeroRotation = false;          // whichever way the template is turned
    bool isPlaying = false;             // for those who play it; kept up by them alone
    bool applyToChildren = false;       // the colour, to all systems of the effect instead of the first
    std::vector<Color> childrenColors;  // of the further ones, where they differ
    Color color{0, 0, 0, 0};            // that of the template, when it is (0, 0, 0, 0)

    Ref<::ParticleSystem> ParticleSystem() const { return particleSys; }  // null without a template

    void Awake() override;

  private:
    void Tint();
    Ref<::ParticleSystem> particleSys;
};

// A script's field for an effect: while it is empty, or there is no template, it does nothing.
//
//     Effect smoke;               // in DESCRIBE and in content a reference to a KTEInstantiateParticleSystem
//     smoke.Play();
struct Effect : Ref<KTEInstantiateParticleSystem> {
    using Ref::Ref;
    Effect(Ref<KTEInstantiateParticleSystem> holder) : Ref(std::move(holder)) {}

    void Play() const;
    void PlayAt(Vector2 place) const;  // of the world
    void Stop() const;
    void Run(bool on) const { on ? Play() : Stop(); }
    void Clear() const;  // and takes away what still flies
    void Emit(int count) const;
    void SetColor(Color color) const;  // of what is to come
    bool IsPlaying() const;
    ParticleSystem* System() const { return get() ? get()->ParticleSystem().get() : nullptr; }
};
