#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/audio_controller.h"

// Things that make a sound when they are tapped.
namespace {

// A tap plays a sound. The next tap counts only after the sound has ended.
class KTCHomeOnClickAudio : public KTBehaviour {
    COMPONENT(KTCHomeOnClickAudio, KTBehaviour)
    Ref<AudioClip> sound;

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown); }

  private:
    void HandlePointerDown() {
        if (!sound) return;
        PlaySoundHere(sound);
        LockFor(sound->Length());
    }
};
DESCRIBE(KTCHomeOnClickAudio, sound).NotSaved();

// Every tap plays one of several sounds, in turn or at random.
class KTCHomeClickSound : public KTInteractive {
    COMPONENT(KTCHomeClickSound, KTInteractive)
    enum class Style : int32_t { sequence, random };
    List<Ref<AudioClip>> sounds;
    Style sequence{};

    void OnTapped(Vector2 position) override { OnPointerDown(position); }
    void OnPointerDown(Vector2) override {
        if (sequence == Style::random)
            PlayRandomly();
        else
            PlayInSequence();
    }

    void PlayInSequence() {
        if (sounds.empty()) return;
        PlaySound(sounds[clickCount]);
        clickCount = Wrap(clickCount + 1, sounds.size());
    }

    void PlayRandomly() { PlaySound(RandomOf(sounds)); }

  private:
    size_t clickCount = 0;  // begins again after the last sound
};
DESCRIBE(KTCHomeClickSound, sounds, sequence);
METHODS(KTCHomeClickSound, PlayInSequence, PlayRandomly);

// A radio. All its stations play all the time, but only one is heard. A station without a clip is silent.
class KTCHomeOnClickAudios : public KTBehaviour {
    COMPONENT(KTCHomeOnClickAudios, KTBehaviour)
    List<Ref<AudioClip>> audios;
    int currentSound = 0;
    bool loop = true, playOnStart = true;
    float volume = 1, minDistance = 1, maxDistance = 500;
    AudioRolloffMode volumeRoloff{};
    Effect ps;  // notes, which fly while a station is heard

    void Start() override {
        for (auto& clip : audios) sounds.push_back(StartStation(clip));
        if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandlePointerDown);
        if (playOnStart) HandlePointerDown();
    }

    void PlayParticleSystem() { ps.Play(); }
    void StopParticleSystem() { ps.Stop(); }

  private:
    OwnSound StartStation(const Ref<AudioClip>& clip) {
        auto station = KeepSound(clip, 0);
        if (auto controller = station.Controller()) {
            controller->SetLoop(loop);
            controller->SetDistance(minDistance);
            controller->SetMaxDistance(maxDistance);
            controller->Source()->rolloffMode = volumeRoloff;
            station.Play();
        }
        return station;
    }

    void HandlePointerDown() {
        if (sounds.empty()) return;
        if (isOn) {
            CurrentStation().SetVolume(0);
            currentSound = Wrap(currentSound + 1, sounds.size());
        }
        isOn = true;
        CurrentStation().SetVolume(volume);
        ps.PlayOrStop(bool(CurrentStation()));
    }

    OwnSound& CurrentStation() { return sounds[Wrap(currentSound, sounds.size())]; }
    List<OwnSound> sounds;
    bool isOn = false;
};
DESCRIBE(KTCHomeOnClickAudios, audios, currentSound, loop, playOnStart, volume, minDistance, maxDistance, volumeRoloff,
         ps);
METHODS(KTCHomeOnClickAudios, PlayParticleSystem, StopParticleSystem);

}  // namespace
