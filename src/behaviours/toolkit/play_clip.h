#pragma once
#include "core/script.h"

// For props that make one of several sounds, such as a slide projector: plays this clip instead of the last one. The
// prop keeps the sound in a field, and can stop it.
//
//     OwnSound voice;
//     PlayClip(this, voice, RandomOf(songs));
inline void PlayClip(KTBehaviour* prop, OwnSound& sound, const Ref<AudioClip>& clip) {
    if (!sound) sound = prop->KeepSound(clip);
    sound.SetClip(clip);
    sound.Play();
}
