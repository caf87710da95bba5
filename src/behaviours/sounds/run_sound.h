#pragma once
#include "behaviours/sounds/object_sound.h"

// Plays or stops the sound of a part, if there is this part.
inline void RunSound(const Ref<KTCMallSoundManager>& part, bool on) {
    if (!part) return;
    if (on)
        part->Play();
    else
        part->Stop();
}
