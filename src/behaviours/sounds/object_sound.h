#pragma once
#include "core/script.h"
#include "engine/audio/audio.h"

// The sound of one object, which other scripts or a tap start and stop. A start cancels a stop that still waits for its
// delay, and the other way round.
class KTCMallSoundManager : public KTInteractive {
    COMPONENT(KTCMallSoundManager, KTInteractive)

    Ref<AudioClip> sound;
    Ref<Transform> target;       // the sound comes from there, and moves with it
    bool setSelfTarget = false;  // without a target, the sound comes from this object
    bool handleClickable = false;
    float volume = 1;
    AudioRolloffMode volumeRoloff = AudioRolloffMode::Linear;
    float minDistance = 1, maxDistance = 7;
    bool lockController = true;
    bool is3D = true;
    bool loop = false;
    bool interuptable = false;  // Play starts the sound anew, even while it plays
    bool playOnStart = false;
    float defaultVolume = -1;  // UnMute sets it; below 0 until Start

    bool Play(float delay = 0);  // false when it already plays, and goes on
    void Stop(float delay = 0);
    bool IsPlaying() const;
    void Mute();  // it goes on in silence
    void UnMute(bool playSound = false);
    void Pause();
    void UnPause(bool playSound = false);

    void Start() override;
    void OnPointerDown(Vector2 position) override;

  private:
    Routine YPlay(float delay);
    Routine YStop(float delay);
    Ref<KTAudioController> ac;
};
