/*
 * While the listener is on, each pointer press is compared with the live particles of one effect.
 * Those that are hit leave the effect, and a copy of its first sub-emitter plays in the place of
 * each. Switching goes through a single delayed toggle, so an effect that stops can stay poppable
 * for a while.
 */
#include "behaviours/taps/popping_bubbles.h"

#include "core/game/audio_controller.h"
#include "core/objects/camera_manager.h"

DESCRIBE(KTCHomeOnClickParticle).NotSaved();
METHODS(KTCHomeOnClickParticle, EnableListener, DisableListener, ModifyListener);

DESCRIBE(KTCHomeDestroyParticle, sound).NotSaved();
METHODS(KTCHomeDestroyParticle, DestroyMe);

void KTCHomeDestroyParticle::DestroyMe(float delay) {
    auto popping = PlaySoundHere(Sound());
    auto owner = Above<KTClickableObject>();
    // As a child of the clickable, the sound isn't destroyed together with the burst.
    if (popping && owner) popping->SetParent(owner->transform);  // the sound lasts longer than the burst
    Destroy(gameObject, delay);
}

void KTCHomeOnClickParticle::Start() { particles = Within<ParticleSystem>(); }

void KTCHomeOnClickParticle::SetEmitting(ParticleSystem* system, bool on) {
    system->emission = on;
    if (on && !system->IsPlaying()) system->Play();
    auto popping = system->Get<KTCHomeOnClickParticle>();
    if (!popping) return;
    if (on)
        popping->EnableListener(0);
    else
        popping->DisableListener(system->duration);
}

void KTCHomeOnClickParticle::SetPopping(bool on, float delay) {
    // SetListener() flips the state, so at most one flip may wait, and only if the state has to
    // change. If the listener is on and due to go off in 3 seconds, a call to switch it on just
    // cancels that flip.
    CancelAfter(&Self::SetListener);
    if (on != isEnabled) After(delay, &Self::SetListener);
}

void KTCHomeOnClickParticle::SetListener() {
    auto& touched = KTCameraManager::Instance()->onPointerDown;
    isEnabled = !isEnabled;
    if (isEnabled)
        touched.Add(this, &Self::HandlePointerDown);
    else
        touched.Remove(this, &Self::HandlePointerDown);
}

void KTCHomeOnClickParticle::HandlePointerDown(Vector2 position) {
    if (!particles) return;
    List<Particle> popped;
    std::erase_if(particles->Particles(), [&](const Particle& particle) {
        // The size counts as a diameter: a particle of size 0.6 is hit up to 0.3 from its middle.
        bool isHit = Distance(Vector2(particle.position), position) <= particles->CurrentSize(particle) / 2;
        if (isHit) popped.push_back(particle);
        return isHit;
    });
    for (auto& particle : popped) Burst(particle);
}

void KTCHomeOnClickParticle::Burst(const Particle& particle) {
    if (particles->subEmitters.empty() || !particles->subEmitters[0].system) return;
    auto* burst = Instantiate(particles->subEmitters[0].system.get(), transform);
    burst->transform->SetPosition(particle.position);
    // Saving in the middle of a burst must not keep it in the room.
    burst->gameObject->hideFlags |= GameObject::DontSave;
    burst->emission = true;
    burst->Play();
    if (auto end = burst->Get<KTCHomeDestroyParticle>()) end->DestroyMe(burst->duration);
}
