#pragma once
#include "engine/scene/asset.h"
#include "engine/scene/game_object.h"

// A sound: content/sounds/NAME.ogg or .wav, mono or stereo. Samples are interleaved, -1 to 1.
class AudioClip : public Asset {
    ASSET(AudioClip, Asset)
    ~AudioClip() override;
    static Ref<AudioClip> FromSamples(std::string name, int channels, int frequency, std::vector<float> samples);

    float Length() const;  // seconds
    int channels = 1, frequency = 44100;
    std::vector<float> samples;
    unsigned buffer = 0;  // for the folder's own use
};

enum class AudioRolloffMode { Logarithmic, Linear, Custom };
ENUM(AudioRolloffMode, Logarithmic, Linear, Custom)

// What sources may be sorted by. It changes nothing about how they sound.
class AudioMixerGroup : public Asset {
    ASSET(AudioMixerGroup, Asset)
};

// A place that sounds. It is silent while its object is switched off, and everywhere without loudspeakers, where it
// still tells truthfully what it would be playing. Silent and far sources go on in time and cost next to nothing.
class AudioSource : public Component {
    COMPONENT(AudioSource, Component)

    void Play();  // from the beginning
    void PlayDelayed(float seconds);
    void PlayOneShot(Ref<AudioClip> clip, float volume = 1);  // beside what it is playing
    void Stop();
    void Pause();
    void UnPause();
    bool IsPlaying() const;  // also while a delayed start is pending
    float Position() const;  // seconds into the clip; 0 when it has ended or was stopped
    void SetPosition(float seconds);

    Ref<AudioClip> clip;  // another one ends what is playing
    bool mute = false, loop = false, playOnAwake = true;
    float volume = 1, pitch = 1, panStereo = 0;
    float spatialBlend = 0;  // 0: the same everywhere, 1: fades with the distance to the listener
    float minDistance = 1, maxDistance = 500, spread = 0, dopplerLevel = 1;
    AudioRolloffMode rolloffMode = AudioRolloffMode::Logarithmic;
    int priority = 128;  // of those that can't all be heard at once, the lowest are

    // Kept for saved rooms: there are no effects that they could change.
    bool bypassEffects = false, bypassListenerEffects = false, bypassReverbZones = false;
    float reverbZoneMix = 1;
    Ref<AudioMixerGroup> outputAudioMixerGroup;

    void OnEnable() override;
    void OnDisable() override;

  private:
    friend class Mixer;
    struct Sound {
        Ref<AudioClip> clip;
        float volume = 1, delay = 0;
        bool oneShot = false, begun = false, paused = false;
        double position = 0, since = 0;  // it was there at that time of the mixer's clock
        int voice = -1;                  // the mixer's, while it can be heard
    };
    void Begin(Sound sound);
    Sound* Own();

    std::vector<Sound> sounds;
    bool mixed = false;   // the mixer knows of them
    float distance = -1;  // to the listener, while it can be heard
};

// The ears: the last enabled one counts. Volume and pause of everything.
class AudioListener : public Component {
    COMPONENT(AudioListener, Component)
    void OnEnable() override;
    void OnDisable() override;
    static float volume;
    static bool pause;
};

// The machine's loudspeakers. Nothing needs them but the ear.
struct Speakers {
    static bool Open();  // false, and a line in the log, when there are none
    static void Close();

    // For tests: instead of Open, and then what would have been heard next, as pairs of samples, 44100 a second.
    static void OpenForTest();
    static std::vector<float> Hear(float seconds);
};
