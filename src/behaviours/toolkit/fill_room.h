#pragma once
#include "core/game/audio_controller.h"

// Makes a sound equally loud in the whole room, and silent in the next one.
inline void FillRoom(const Ref<KTAudioController>& sound) {
    if (!sound) return;
    sound->SetDistance(21);
    sound->SetMaxDistance(26);
    sound->SetSpread(0.5f);
}
