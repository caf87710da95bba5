#pragma once
#include "core/script.h"

// A sound that a tap or another script turns on and off. After a restart it plays again if it was on. For new places,
// take a KTCMallSoundManager, unless the sound shall go on after a restart.
class KTCHomeSoundController : public KTBehaviour {
    COMPONENT(KTCHomeSoundController, KTBehaviour)

    Ref<AudioClip> sound;
    bool loopSound = false;
    bool is3D = false;          // the sound comes from this place
    bool playOnAwaker = false;  // plays whenever the object is switched on; needs is3D
    bool isPlaying = false;     // what the last call wanted; without loopSound the sound may be over already
    Ref<KTClickableObject> clickable;

    void HandleSound(bool playSound);

    void Start() override;

  private:
    void HandleTap() { HandleSound(!controller.IsPlaying()); }
    OwnSound controller;
};
