#pragma once
#include "core/script.h"
#include "engine/particles/particle_system.h"

// The effect of a thing, such as smoke: a copy of a template at the place of this object. The copy is never saved but
// made anew with the thing. It only plays at once when playOnAwake is set.
class KTEInstantiateParticleSystem : public KTBehaviour {
    COMPONENT(KTEInstantiateParticleSystem, KTBehaviour)

    Ref<GameObject> particlePrefab;
    float particleScale = 1;
    bool playOnAwake = false;
    bool zeroRotation = false;     // ignores the rotation of the template
    bool isPlaying = false;        // set and read only by the scripts that play the effect
    bool applyToChildren = false;  // tints all systems of the effect, not only the first one
    List<Color> childrenColors;    // of the second and later systems, where they differ
    Color color{0, 0, 0, 0};       // (0, 0, 0, 0): the template's colour stays

    Ref<::ParticleSystem> ParticleSystem() const { return particleSys; }  // null without a template

    void Awake() override;

  private:
    void Tint();
    Ref<::ParticleSystem> particleSys;
};

// A script's field for an effect. While the field is empty, or the effect has no template, the calls do nothing.
//
//     Effect smoke;               // in DESCRIBE and in content a reference to a KTEInstantiateParticleSystem
//     smoke.Play();
struct Effect : Ref<KTEInstantiateParticleSystem> {
    using Ref::Ref;
    Effect(Ref<KTEInstantiateParticleSystem> holder) : Ref(std::move(holder)) {}

    void Play() const;                    // also if the template has its emission off
    void PlayAt(Vector2 position) const;  // in world units
    void Stop() const;
    void PlayOrStop(bool plays) const { plays ? Play() : Stop(); }
    void SetPlaying(bool plays) const {  // an effect that plays already goes on
        if (plays != IsPlaying()) PlayOrStop(plays);
    }
    void Clear() const;  // stops, and removes the particles that still fly
    void Emit(int count) const;
    void SetColor(Color color) const;  // of the particles from now on
    bool IsPlaying() const;
    ParticleSystem* System() const { return get() ? get()->ParticleSystem().get() : nullptr; }
};

// The same for a particle system that stands in content itself, without a template, or for a KTCMallSoundManager. It
// may be null.
template <class Player>
void PlayOrStop(const Player& player, bool plays) {
    if (!player) return;
    if (plays)
        player->Play();
    else
        player->Stop();
}
