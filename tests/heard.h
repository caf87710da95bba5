#pragma once
#include "core/game/audio_controller.h"

// Whether that sound can be heard just now, wherever it comes from.
inline bool IsHeard(const std::string& sound) {
    for (auto* one : GameObject::FindAll<KTAudioController>())
        if (one->IsPlaying() && one->Volume() > 0 && one->Source()->clip->name == sound) return true;
    return false;
}
