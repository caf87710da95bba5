#pragma once
#include "core/game/sound_manager.h"

// Plays a clip as a machine's record of sounds says: how loud and how far, and from its parent or else from the
// machine.
template <class Sounds>
void PlayAs(const Sounds& sounds, const KTBehaviour& machine, const Ref<AudioClip>& clip) {
    auto& manager = KTSoundManager::Instance();
    if (!manager || KTBehaviour::isQuiet) return;
    Transform* source = sounds.parent ? sounds.parent.get() : machine.transform;
    auto heard = manager->Play(clip, sounds.volume, {.source = source, .is3D = sounds.is3D});
    if (heard) heard->SetMaxDistance(sounds.maxDistance);
}
