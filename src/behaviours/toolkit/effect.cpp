/*
 * Makes a copy of a particle template when the object awakes, and lets scripts play it. Awake
 * sizes and tints the copy, then keeps its system in particleSys. The Effect calls fetch that
 * system through System() each time and skip their work on null.
 */
#include "behaviours/toolkit/effect.h"

DESCRIBE(KTEInstantiateParticleSystem, particlePrefab, particleScale, playOnAwake, zeroRotation, isPlaying,
         applyToChildren, childrenColors, color, particleSys)
    .ContentOnly({"particleSys"});

static constexpr Color kAsItIs{0, 0, 0, 0};

void KTEInstantiateParticleSystem::Awake() {
    if (!particlePrefab || particleSys) return;  // a copied thing has a copy of the effect already
    auto* effect = Instantiate(particlePrefab, transform);
    effect->hideFlags |= GameObject::DontSave;
    effect->transform->SetLocalPosition({});
    if (zeroRotation) effect->transform->SetLocalEuler({});
    // Multiplies the template's own scale: 2 with a particleScale of 0.5 gives 1. Zero or less
    // leaves it alone.
    if (particleScale > 0) effect->transform->SetLocalScale(effect->transform->LocalScale() * particleScale);
    for (auto* system : effect->AllWithin<::ParticleSystem>(Inactive::Include)) system->playOnAwake = playOnAwake;
    particleSys = effect->Get<::ParticleSystem>();
    // While color is (0, 0, 0, 0), childrenColors have no effect either.
    if (color != kAsItIs) Tint();
    PlayOrStop(particleSys, playOnAwake);
}

void KTEInstantiateParticleSystem::Tint() {
    auto systems = gameObject->AllWithin<::ParticleSystem>(Inactive::Include);
    for (size_t i = 0; i < systems.size() && (i == 0 || applyToChildren); ++i) {
        // System i takes childrenColors[i - 1]. With two entries, red and (0, 0, 0, 0), system 1
        // turns red, while systems 0, 2 and 3 get color.
        bool hasOwn = i > 0 && i <= childrenColors.size() && childrenColors[i - 1] != kAsItIs;
        systems[i]->startColor = hasOwn ? childrenColors[i - 1] : color;
    }
}

void Effect::Play() const {
    auto* system = System();
    if (!system) return;
    system->emission = true;
    system->Play();
}

void Effect::PlayAt(Vector2 position) const {
    if (auto* system = System()) system->transform->SetPosition({position, system->transform->Position().z});
    Play();
}

void Effect::Stop() const {
    if (auto* system = System()) system->Stop();
}

void Effect::Clear() const {
    if (auto* system = System()) {
        system->Stop();
        system->Clear();
    }
}

void Effect::Emit(int count) const {
    if (auto* system = System()) system->Emit(count);
}

void Effect::SetColor(Color color) const {
    if (auto* system = System()) system->startColor = color;
}

bool Effect::IsPlaying() const {
    auto* system = System();
    return system && system->IsPlaying();
}
