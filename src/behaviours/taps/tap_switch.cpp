/*
 * Each tap flips isActive and passes it on to the humming loop, the sound controller and the
 * listed objects. An object with an effect takes the flag through SetPs, and the others go to
 * SetItem, which switches the whole object or just its colliders. Start applies the same flag
 * without flipping it.
 */
#include "behaviours/taps/tap_switch.h"

#include "behaviours/taps/popping_bubbles.h"
#include "engine/audio/audio.h"

DESCRIBE(KTCHomeOnClickObject, gameobjects, soundController, isActive, mode, isSoundTied).ContentOnly({"isSoundTied"});
METHODS(KTCHomeOnClickObject, PointerDown);

void KTCHomeOnClickObject::Start() {
    if (auto source = Get<AudioSource>()) humming = LoopSound(source->clip);
    if (soundController) {
        if (isSoundTied) soundController->isPlaying = isActive;  // read by a controller whose Start comes later
        soundController->HandleSound(soundController->isPlaying);
    }
    for (auto& object : gameobjects) {
        if (!object) continue;
        auto holder = object->Get<KTEInstantiateParticleSystem>();
        if (!holder) SetItem(object, isActive);
        // An effect not marked as playing is left alone here, even when isActive is true. One that
        // is marked takes over isActive, so it stops if the switch is off.
        if (holder && holder->isPlaying) SetPs(holder);
    }
}

void KTCHomeOnClickObject::PointerDown() {
    isActive = !isActive;
    humming.PlayOrStop(isActive);
    if (soundController && isSoundTied) soundController->HandleSound(isActive);
    for (auto& object : gameobjects) {
        if (soundController && !isSoundTied) soundController->HandleSound(!soundController->isPlaying);
        if (object && !SetPs(object->Get<KTEInstantiateParticleSystem>())) SetItem(object, isActive);
    }
}

bool KTCHomeOnClickObject::SetPs(const Ref<KTEInstantiateParticleSystem>& holder) {
    if (!holder) return false;
    holder->isPlaying = isActive;
    if (auto system = holder->ParticleSystem())
        for (auto* part : system->gameObject->AllWithin<ParticleSystem>())
            KTCHomeOnClickParticle::SetEmitting(part, isActive);
    return true;
}

void KTCHomeOnClickObject::SetItem(GameObject* object, bool on) {
    if (mode == Mode::SetActive) {
        object->SetActive(on);
        return;
    }
    // The switch's own colliders are left out: with them off, no tap could reach it to switch
    // things back on.
    for (auto* collider : object->AllWithin<Collider2D>(Inactive::Include))
        if (collider->gameObject != gameObject) collider->SetEnabled(on);
}
