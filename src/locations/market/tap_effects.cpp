#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "engine/audio/audio.h"

// Things that puff, splash or sound when they are tapped.
namespace {

// A tap plays the effect below this object. With alsoStop, the next tap stops it.
class KTCStreetPlayParticle : public KTInteractive {
    COMPONENT(KTCStreetPlayParticle, KTInteractive)
    bool alsoStop = false;

    void OnPointerDown(Vector2) override {
        Effect effect = Within<KTEInstantiateParticleSystem>();
        if (!effect.IsPlaying())
            effect.Play();
        else if (alsoStop)
            effect.Stop();
    }
};
DESCRIBE(KTCStreetPlayParticle, alsoStop).NotSaved();

// A tap plays an effect at the finger, like a puff or a splash. It can't be played again before it has ended.
class KTCStreetParticlePlayOnPointer : public KTInteractive {
    COMPONENT(KTCStreetParticlePlayOnPointer, KTInteractive)
    Ref<AudioClip> sound;

    void OnPointerDown(Vector2 position) override {
        Effect puff = Get<KTEInstantiateParticleSystem>();
        if (puff.IsPlaying()) return;
        puff.PlayAt(position);
        PlaySoundHere(sound);
    }
};
DESCRIBE(KTCStreetParticlePlayOnPointer, sound).NotSaved();

// A tap starts an effect and its sound at the finger, and the next tap stops them.
class KTCStreetParticlePlayAndStopOnPointer : public KTInteractive {
    COMPONENT(KTCStreetParticlePlayAndStopOnPointer, KTInteractive)
    Ref<AudioClip> sound;
    bool isOn = false;

    void Start() override { humming = LoopSound(sound); }
    void OnPointerDown(Vector2 position) override {
        Effect flow = Get<KTEInstantiateParticleSystem>();
        isOn = !isOn;
        if (isOn)
            flow.PlayAt(position);
        else
            flow.Stop();
        humming.PlayOrStop(isOn);
    }

  private:
    OwnSound humming;
};
DESCRIBE(KTCStreetParticlePlayAndStopOnPointer, sound, isOn).NotSaved();

// Plays a random sound at every tap.
class KTCStreetPlayRandomSound : public KTInteractive {
    COMPONENT(KTCStreetPlayRandomSound, KTInteractive)
    List<Ref<AudioClip>> soundsToPlay;

    void OnPointerDown(Vector2) override { PlaySoundHere(RandomOf(soundsToPlay)); }
};
DESCRIBE(KTCStreetPlayRandomSound, soundsToPlay).NotSaved();

}  // namespace
