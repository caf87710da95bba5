#pragma once
#include <optional>

#include "core/game/behaviour.h"
#include "engine/audio/audio.h"

// Plays one sound, which can be faded and placed. KTSoundManager makes the controllers and hands them out. A controller
// is free again as soon as it is silent, unless its user has locked it.
class KTAudioController : public KTBehaviour {
    COMPONENT(KTAudioController, KTBehaviour)

    bool DestroyWhenFinished = false;

    Ref<AudioSource> Source() const;
    bool IsPlaying() const;
    int PlayID() const { return playID; }  // number of the last start; each start of any controller gets a new number

    void Play(float delay = 0);
    void Stop();  // also cancels a delayed start and fades
    void FadeIn(float duration = 1);
    void FadeOut(float duration = 1);                           // then stops; the next start has the old volume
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
    float Distance() const;  // up to this distance, the sound has its full volume
    void SetDistance(float distance);
    float MaxDistance() const;
    void SetMaxDistance(float distance);
    float Spread() const;  // degrees
    void SetSpread(float partOfCircle);
    Transform* Parent() const { return transform->Parent(); }
    void SetParent(Transform* parent);  // moves to the parent's place; ignores null
    bool LockZToCamera() const;
    void SetLockZToCamera(bool on);
    bool CanBeUsed();  // once called while it plays, stays false until SetCanBeUsed
    void SetCanBeUsed(bool can) { canBeUsed = can; }

    void Awake() override;
    void OnDestroy() override;

  private:
    friend class KTSoundManager;
    void Begin();
    void Fade(Routine how);
    void EndFade();
    Routine YPlay(float delay);
    Routine YFadeIn(float duration);
    Routine YFadeOut(float duration);
    bool IsFree() const { return !IsPlaying() && !start; }  // doesn't play, and won't start soon

    mutable Ref<AudioSource> source;
    float volume = 1;
    bool canBeUsed = true;
    int playID = std::numeric_limits<int>::min();
    RoutineHandle start, fade;
    std::optional<float> volumeAfterFade;  // set while it fades, and after a fade that was interrupted
};
