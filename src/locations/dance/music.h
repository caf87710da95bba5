#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/effect.h"
#include "engine/animate/tween.h"

// Runs the pictures of speakers, dancing figures and the like during the music, and then shows the first picture again.
inline void RunPictures(const Ref<FrameAnimation>& animation, bool on) {
    if (!animation) return;
    if (on) {
        animation->PlayAnimation();
        return;
    }
    animation->StopAnimation();
    animation->ResetAnimation();
}

// Lets a speaker grow and shrink to the beat, without a sound, until its tweens are stopped.
inline void Throb(Tween::Target speaker, float by) { Tween::PunchScale(speaker, {by, by, 0}, 0.4f).Loop(); }

// A disc with a piece of music on it.
class Record : public KTBehaviour {
    COMPONENT(Record, KTBehaviour)
    Ref<AudioClip> music;
    void Play(bool on);

  private:
    OwnSound tune;
};

// The base of record players and instruments. The music, and all that moves with it, goes on while a record or a player
// is in the socket, also after a restart.
class MusicPlace : public KTResponse {
    COMPONENT(MusicPlace, KTResponse)

    void WhenLoaded() override;
    void OnReceivedObject(KTDraggableObject* thing) override;
    void OnRemovedObject(KTDraggableObject* thing) override;

  protected:
    MusicPlace() = default;
    virtual bool MakesMusic(const KTDraggableObject* /*thing*/) const { return true; }
    virtual void BeginMusic(const KTDraggableObject* thing) = 0;
    virtual void EndMusic() = 0;

  private:
    bool isPlaying = false;
};
