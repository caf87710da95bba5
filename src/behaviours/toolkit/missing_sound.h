#pragma once
#include "core/script.h"

// Warns that a script can't be heard, because content gives it no sound.
inline void WarnIfMissing(const Ref<AudioClip>& sound, const Component& script) {
    if (!sound)
        LogWarning("MISSING SOUND ON SCRIPT: " + script.GetType().name + " on GameObject " + script.gameObject->name);
}
