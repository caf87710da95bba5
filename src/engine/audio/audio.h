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
    unsigned buffer = 0;  // the mixer's number for the loaded clip; 0: not loaded
};

enum class AudioRolloffMode { Logarithmic, Linear, Custom };

// A group for sources. It doesn't change how they sound.
class AudioMixerGroup : public Asset {
    ASSET(AudioMixerGroup, Asset)
};

// Plays sounds at its object's place, while the object is active. Without loudspeakers it is silent, but IsPlaying and
// Position answer as usual. Sources that nobody can hear go on in time, and cost next to nothing.
class AudioSource : public Component {
    COMPONENT(AudioSource, Component)

    void Play();  // from the beginning
    void PlayDelayed(float seconds);
    void PlayOneShot(Ref<AudioClip> clip, float volume = 1);  // in addition to what it plays
    void Stop();
    void Pause();
    void UnPause();
    bool IsPlaying() const;  // also while a delayed start is pending
    float Position() const;  // seconds into the clip; 0 when it has ended or was stopped
    void SetPosition(float seconds);

    Ref<AudioClip> clip;  // a new clip ends the old one
    bool mute = false, loop = false, playOnAwake = true;
    float volume = 1, pitch = 1, panStereo = 0;
    float spatialBlend = 0;  // 0: the same everywhere, 1: fades with the distance to the listener
    float minDistance = 1, maxDistance = 500, spread = 0, dopplerLevel = 1;
    AudioRolloffMode rolloffMode = AudioRolloffMode::Logarithmic;
    int priority = 128;  // when too many sources play, those with low numbers are heard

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
        bool isOneShot = false, hasBegun = false, isPaused = false;
        double position = 0, updatedAt = 0;  // seconds in the clip; when that was right, on the mixer's clock
        int voiceIndex = -1;                 // among those of the mixer; below 0: not heard
    };
    void StartSound(Sound sound);
    Sound* PlayedClip();  // the sound that Play has started; null when it is over

    std::vector<Sound> sounds;
    bool isSounding = false;      // the mixer has it among its sources
    float listenerDistance = -1;  // below 0: it doesn't matter now
};

// The town's ears. The last enabled listener counts. The static fields change the volume of all sounds, and pause them.
class AudioListener : public Component {
    COMPONENT(AudioListener, Component)
    void OnEnable() override;
    void OnDisable() override;
    static float volume;
    static bool pause;
};

// The machine's loudspeakers. The town works without them, too.
struct Speakers {
    static bool Open();  // false, and a line in the log, when there are none
    static void Close();

    // For tests: OpenForTest replaces Open, and Hear returns the next sound as pairs of samples, 44100 pairs per
    // second.
    static void OpenForTest();
    static std::vector<float> Hear(float seconds);
};
