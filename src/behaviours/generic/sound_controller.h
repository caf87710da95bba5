#pragma once
#include "core/script.h"

// A sound that a tap, or somebody else, turns on and off. It comes back with its room.
class KTCHomeSoundController : public KTBehaviour {
    COMPONENT(KTCHomeSoundController, KTBehaviour)

    Ref<AudioClip> sound;
    bool loopSound = false;
    bool is3D = false;          // comes from here
    bool playOnAwaker = false;  // whenever its object is switched on; only from here
    bool isPlaying = false;     // what was asked for last; one that doesn't loop may have ended
    Ref<KTClickableObject> clickable;

    void HandleSound(bool playSound);

    void Start() override;

  private:
    void HandleTap() { HandleSound(!controller.IsPlaying()); }
    OwnSound controller;
};
