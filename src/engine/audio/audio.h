#pragma once
#include "engine/scene/asset.h"
#include "engine/scene/game_object.h"

// A sound: content/sounds/NAME. Samples are interleaved, -1 to 1.
class AudioClip : public Asset {
    ASSET(AudioClip, Asset)
    ~AudioClip() override;
    static Ref<AudioClip> FromSamples(std::string name, int channels, int frequency, std::vector<float> samples);

    float Length() const;  // seconds
    int channels = 1, frequency = 44100;
    std::vector<float> samples;
    unsigned buffer = 0;   // for the folder's own use
};

enum class AudioRolloffMode { Logarithmic, Linear, Custom };
ENUM(AudioRolloffMode, Logarithmic, Linear, Custom)

// A place that sounds. It is silent while its object is switched off, and everywhere without a sound device, where it
// still tells truthfully what it would be playing.
class AudioSource : public Component {
    COMPONENT(AudioSource, Component)

    void Play();                // from the beginning
    void PlayDelayed(float seconds);
    void PlayOneShot(Ref<AudioClip> clip, float volume = 1);  // beside what it is playing
    void Stop();
    void Pause();
    void UnPause();
    bool IsPlaying() const;
    float Position() const;     // seconds into the clip
    void SetPosition(float seconds);

    Ref<AudioClip> clip;
    bool mute = false, loop = false, playOnAwake = true;
    float volume = 1, pitch = 1, panStereo = 0;
    float spatialBlend = 0;     // 0: the same everywhere, 1: fades with the distance to the listener
    float minDistance = 1, maxDistance = 500, spread = 0, dopplerLevel = 1;
    AudioRolloffMode rolloffMode = AudioRolloffMode::Logarithmic;
    int priority = 128;
};

// The ears: the last enabled one counts. Volume and pause of everything.
class AudioListener : public Component {
    COMPONENT(AudioListener, Component)
    static float volume;
    static bool pause;
};
