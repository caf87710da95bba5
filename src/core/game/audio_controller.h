#pragma once
#include <optional>

#include "core/objects/behaviour.h"
#include "engine/audio/audio.h"

// One sound that can be played, faded and placed. KTSoundManager makes them and hands them out; free again as soon as
// it is silent, unless whoever asked for it has locked it.
class KTAudioController : public KTBehaviour {
    COMPONENT(KTAudioController, KTBehaviour)

    bool DestroyWhenFinished = false;

    Ref<AudioSource> Source() const;
    bool IsPlaying() const;
    int PlayID() const { return playID; }  // of the last start; every start of any controller has a new one

    void Play(float delay = 0);
    void Stop();  // also what was to start later, and fades
    void FadeIn(float duration = 1);
    void FadeOut(float duration = 1);                           // then stops, and keeps its volume for the next start
    Routine FadeOutWithDelay(float delay, float duration = 1);  // for the caller to start

    bool Loop() const;
    void SetLoop(bool loop);
    float Volume() const { return volume; }
    void SetVolume(float volume);
    float Pitch() const;
    void SetPitch(float pitch);
    bool is3D() const;
    void SetIs3D(bool on) { Set3D(on ? 1 : 0); }
    void Set3D(float blend = 1);
    int Rolloff() const;  // 0 custom, 1 logarithmic, 2 linear
    void SetRolloff(int rolloff);
    float Distance() const;  // up to which it is at its loudest
    void SetDistance(float distance);
    float MaxDistance() const;
    void SetMaxDistance(float distance);
    float Spread() const;  // degrees
    void SetSpread(float partOfCircle);
    Transform* Parent() const { return transform->Parent(); }
    void SetParent(Transform* parent);  // at its place; null is ignored
    bool LockZToCamera() const;
    void SetLockZToCamera(bool on);
    bool CanBeUsed();  // false for good once it was seen playing, until it is set
    void SetCanBeUsed(bool can) { canBeUsed = can; }

    void Awake() override;
    void OnDestroy() override;

  private:
    friend class KTSoundManager;
    void Begin();
    void Fade(Routine how);
    void EndFade();
    Routine YPlay(float delay);
    Routine YFade(bool in, float duration);
    bool IsFree() const { return !IsPlaying() && !start; }  // neither heard nor about to be

    mutable Ref<AudioSource> source;
    float volume = 1;
    bool canBeUsed = true;
    int playID = std::numeric_limits<int>::min();
    RoutineHandle start, fade;
    std::optional<float> volumeAfterFade;  // while it fades, and when that was cut short
};
