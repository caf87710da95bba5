#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "locations/museum/looks.h"

// Props that make noise in the museum.
namespace {

// A volcano that rumbles all the time. A tap makes it erupt. Until the lava stops, it can't be tapped again.
class KTCMuseumVolcano : public KTInteractive {
    COMPONENT(KTCMuseumVolcano, KTInteractive)
    Ref<AudioClip> volcanoExplosionSound, volcanoBgSound;
    Ref<Transform> volcanoExplosion;  // the lava is below it
    bool isOnCooldown = false;
    float cooldownTime = 5;  // seconds
    float loopVolume = 0.5f, explosionVolume = 1;

    void Start() override {
        isOnCooldown = false;
        rumbling = LoopSound(volcanoBgSound, loopVolume);
        if (IsRoomShown()) rumbling.Play();
    }

    void RoomShown(bool shown) override { rumbling.PlayOrStop(shown); }
    void OnPointerDown(Object*, Vector2) override {
        auto lava = volcanoExplosion->Below<ParticleSystem>();
        if (!lava || rest) return;
        lava->Play();
        PlaySoundHere(volcanoExplosionSound, explosionVolume);
        isOnCooldown = true;
        rest.Begin(this, cooldownTime, &Self::ResetBox);
        rest.lock.Close(this);
    }

  private:
    void ResetBox() {
        isOnCooldown = false;
        volcanoExplosion->Below<ParticleSystem>()->Stop();
    }

    Work rest;
    OwnSound rumbling;
};
DESCRIBE(KTCMuseumVolcano, volcanoExplosionSound, volcanoBgSound, volcanoExplosion, isOnCooldown, cooldownTime,
         loopVolume, explosionVolume);

// An alarm. A tap starts it, and the next tap stops it.
class KTCMuseumAlarm : public SwitchedProp {
    COMPONENT(KTCMuseumAlarm, SwitchedProp)
    Ref<AudioClip> alarmSound;

    void Start() override {
        isOn = IsOn(this);
        whileOn.sound = LoopSound(alarmSound);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        ShowLook(this, on);
    }
};
DESCRIBE(KTCMuseumAlarm, alarmSound)
.NotSaved();

// A chandelier. A tap lights all its flames, or blows them out.
class KTCMuseumChandelier : public SwitchedProp {
    COMPONENT(KTCMuseumChandelier, SwitchedProp)
    Ref<AudioClip> fireSound;
    float soundPower = 1;

    void Start() override {
        whileOn.sound = LoopSound(fireSound, soundPower);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        for (auto* flame : gameObject->AllBelow<ParticleSystem>()) on ? flame->Play() : flame->Stop();
    }
};
DESCRIBE(KTCMuseumChandelier, isOn, fireSound, soundPower);

// A skeleton that rattles for a moment when it is tapped.
class KTCMuseumSkeleton : public KTInteractive {
    COMPONENT(KTCMuseumSkeleton, KTInteractive)
    Ref<AudioClip> skeletonSound;

    void Start() override { rattling = LoopSound(skeletonSound); }
    void OnPointerDown(Object*, Vector2) override {
        rattling.Play();
        After(3.1f, &Self::DisableSound);
    }

  private:
    void DisableSound() { rattling.Stop(); }
    OwnSound rattling;
};
DESCRIBE(KTCMuseumSkeleton, skeletonSound)
.NotSaved();

// A music switch. A tap clicks, and plays a tune to its end.
class KTCMuseumPlaySwitchingMusic : public KTInteractive {
    COMPONENT(KTCMuseumPlaySwitchingMusic, KTInteractive)
    Ref<AudioClip> clickSound, switchingSound;

    void Start() override { tune = KeepSound(switchingSound); }
    void OnPointerDown(Object*, Vector2) override {
        PlaySoundHere(clickSound);
        if (!tune.IsPlaying()) tune.Play();
    }

  private:
    OwnSound tune;
};
DESCRIBE(KTCMuseumPlaySwitchingMusic, clickSound, switchingSound)
.NotSaved();

}  // namespace
