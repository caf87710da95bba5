#pragma once
#include "core/game/audio_controller.h"

// Whether that sound can be heard just now, wherever it comes from.
inline bool IsHeard(const std::string& sound) {
    for (auto* player : GameObject::FindAll<KTAudioController>())
        if (player->IsPlaying() && player->Volume() > 0 && player->Source()->clip->name == sound) return true;
    return false;
}
