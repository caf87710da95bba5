#pragma once
#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/effect.h"
#include "engine/animate/tween.h"

// Lets a speaker grow and shrink to the beat, without a sound, until its tweens are stopped.
inline void Throb(Tween::Target speaker, float by) {
    if (speaker.object) Tween::PunchScale(speaker, {by, by, 0}, 0.4f).Loop();
}

// The base of record players and instruments. The music, and all that moves with it, goes on while a disc or a player
// is in the socket, also after a restart.
class MusicPlace : public KTResponse {
    COMPONENT(MusicPlace, KTResponse)

    void Start() override {
        if (!isPlaying) StopMusic();
    }

    void WhenLoaded() override;
    void OnReceivedObject(KTDraggableObject* thing) override;
    void OnRemovedObject(KTDraggableObject* thing) override;

  protected:
    MusicPlace() = default;
    virtual bool MakesMusic(const KTDraggableObject* /*thing*/) const { return true; }
    virtual void StartMusic(const KTDraggableObject* thing) = 0;
    virtual void StopMusic() = 0;

  private:
    bool isPlaying = false;
};
