#pragma once
#include "engine/audio/audio.h"

// The jingle at the start. It begins while the town is still being read, and continues when the town is shown.
struct Jingle {
    static void Start(Ref<AudioClip> clip);
    // Without a jingle: since the first call.
    static float SecondsSinceStart();
    static bool HasStarted();
};
