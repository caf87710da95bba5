#include "core/game/audio_controller.h"
#include "core/script.h"

namespace {

// Plays a sound when an animation or a button calls it by name.
class KTCPlaySound : public KTBehaviour {
    COMPONENT(KTCPlaySound, KTBehaviour)
    Ref<AudioClip> sound;
    void PlaySound() { Super::PlaySound(sound); }
};
DESCRIBE(KTCPlaySound, sound).NotSaved();
METHODS(KTCPlaySound, PlaySound);

// Plays a sound when something bumps into the object.
class KTCCustomColliderSound : public KTBehaviour, public IContacts {
    COMPONENT(KTCCustomColliderSound, KTBehaviour)
    Ref<AudioClip> collisionSound;
    float volume = 1, dropPitch = 1;

    void OnCollisionEnter2D(const Collision2D&) override {
        if (auto bump = PlaySoundHere(collisionSound, volume)) bump->SetPitch(dropPitch);
    }
};
DESCRIBE(KTCCustomColliderSound, collisionSound, volume, dropPitch);

// A ball with one sound for the ground, and another one for nets.
class KTEOnGroundSound : public KTInteractive, public IContacts {
    COMPONENT(KTEOnGroundSound, KTInteractive)
    static constexpr int kNetLayer = 18;
    Ref<AudioClip> ballHittingGround, ballInNet;

    void OnCollisionEnter2D(const Collision2D& collision) override {
        bool isNet = collision.otherObject->Layer() == kNetLayer;
        PlaySoundHere(isNet ? ballInNet : ballHittingGround);
    }
};
DESCRIBE(KTEOnGroundSound, ballHittingGround, ballInNet).NotSaved();

// Things that fall through this area land without a sound.
class KTCDraggableMuteTrigger : public KTBehaviour, public IContacts {
    COMPONENT(KTCDraggableMuteTrigger, KTBehaviour)
    void OnTriggerEnter2D(Collider2D* falling) override {
        if (auto thing = falling->gameObject->Get<KTDraggableObject>()) thing->dropSoundVolume = 0;
    }
};
DESCRIBE(KTCDraggableMuteTrigger);

}  // namespace
