#pragma once
#include "engine/audio/audio.h"

// The jingle with which the town begins. It sounds already while the town is read, which then goes on with it.
struct Jingle {
    static void Begin(Ref<AudioClip> clip);
    // Seconds so far. Whoever asks first begins to count, where none has begun.
    static float Heard();
    static bool HasBegun();
};
