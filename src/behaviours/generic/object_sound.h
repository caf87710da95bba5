#pragma once
#include "core/script.h"
#include "engine/audio/audio.h"

// The sound of one object, which others or a tap start and stop. A later start cancels a delayed stop, and the other
// way round.
class KTCMallSoundManager : public KTInteractive {
    COMPONENT(KTCMallSoundManager, KTInteractive)

    Ref<AudioClip> sound;
    Ref<Transform> target;       // what it follows
    bool setSelfTarget = false;  // this object, when there is no target
    bool handleClickable = false;
    float volume = 1;
    AudioRolloffMode volumeRoloff = AudioRolloffMode::Linear;
    float minDistance = 1, maxDistance = 7;
    bool lockController = true;
    bool is3D = true;
    bool loop = false;
    bool interuptable = false;  // starts anew while it is heard
    bool playOnStart = false;
    float defaultVolume = -1;  // that UnMute gives back; below 0 until it has started

    bool Play(float delay = 0);  // false when it is heard already, and goes on
    void Stop(float delay = 0);
    bool IsPlaying() const;
    void Mute();  // it goes on in silence
    void UnMute(bool playSound = false);
    void Pause();
    void UnPause(bool playSound = false);

    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;

  private:
    Routine YPlay(float delay);
    Routine YStop(float delay);
    Ref<KTAudioController> ac;
};
