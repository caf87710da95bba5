#pragma once
#include "engine/object/object.h"

class AudioClip;
class AudioSource;
class KTAudioController;

// A sound that one component keeps for itself and plays again and again. Made by KTBehaviour::KeepSound or LoopSound.
// It does nothing without a clip, or after its object was destroyed.
class OwnSound {
  public:
    OwnSound() = default;
    explicit OwnSound(Ref<KTAudioController> controller) : controller(std::move(controller)) {}

    void Play(float delay = 0);
    void Stop();
    void PlayOrStop(bool plays) { plays ? Play() : Stop(); }  // plays from the beginning
    void SetPlaying(bool plays) {                             // a sound that plays already goes on
        if (plays != IsPlaying()) PlayOrStop(plays);
    }
    void Pause();
    void Resume();
    bool IsPlaying() const;
    float Position() const;  // seconds into the clip
    void SetPosition(float seconds);
    Ref<AudioClip> Clip() const;
    void SetClip(const Ref<AudioClip>& clip);  // stops the sound
    void SetVolume(float volume);
    void SetPitch(float pitch);
    void FadeIn(float seconds = 1);
    void FadeOut(float seconds = 1);

    explicit operator bool() const;
    Ref<KTAudioController> Controller() const { return controller; }

  private:
    AudioSource* Source() const;
    Ref<KTAudioController> controller;
};
