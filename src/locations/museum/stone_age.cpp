#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/work.h"
#include "engine/object/unused_fields.h"

// The volcano and the skeleton in the room of the Stone Age.
namespace {

// A volcano that rumbles all the time. A tap makes it erupt. Until the lava stops, it can't be tapped again.
class KTCMuseumVolcano : public KTInteractive {
    COMPONENT(KTCMuseumVolcano, KTInteractive)
    Ref<AudioClip> volcanoExplosionSound, volcanoBgSound;
    Ref<Transform> volcanoExplosion;  // the lava is below it
    float cooldownTime = 5;           // seconds
    float loopVolume = 0.5f, explosionVolume = 1;

    void Start() override {
        rumbling = LoopSound(volcanoBgSound, loopVolume);
        rumbling.Play();
    }

    void OnPointerDown(Vector2) override {
        auto lava = GetWithin<ParticleSystem>(volcanoExplosion);
        if (!lava || eruption) return;
        lava->Play();
        PlaySoundHere(volcanoExplosionSound, explosionVolume);
        eruption.Begin(this, cooldownTime, &Self::StopLava);
        eruption.lock.Close(this);
    }

    void WhenPaused() override {
        eruption.Finish();
        if (auto lava = GetWithin<ParticleSystem>(volcanoExplosion)) lava->Clear();
        MakeTouchable(this);
    }

  private:
    void StopLava() {  // an eruption that ends by itself may last longer
        if (auto lava = GetWithin<ParticleSystem>(volcanoExplosion); lava && lava->loop) lava->Stop();
    }

    TimedWork eruption;
    OwnSound rumbling;
};
DESCRIBE_WITH_UNUSED(KTCMuseumVolcano, volcanoExplosionSound, volcanoBgSound, volcanoExplosion,
                     UNUSED_FIELD(bool, isOnCooldown), cooldownTime, loopVolume, explosionVolume);

// A skeleton that rattles for a moment when it is tapped.
class KTCMuseumSkeleton : public KTInteractive {
    COMPONENT(KTCMuseumSkeleton, KTInteractive)
    Ref<AudioClip> skeletonSound;

    void Start() override { rattling = LoopSound(skeletonSound); }
    void OnPointerDown(Vector2) override {
        rattling.Play();
        After(3.1f, &Self::DisableSound);  // a second tap doesn't put it off
    }

  private:
    void DisableSound() { rattling.Stop(); }
    OwnSound rattling;
};
DESCRIBE(KTCMuseumSkeleton, skeletonSound).NotSaved();

}  // namespace
