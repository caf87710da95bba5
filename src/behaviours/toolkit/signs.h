#pragma once
#include "behaviours/toolkit/effect.h"

// The pictures, the sound and the effect that tell that something is on. Each of them may be missing.
struct Signs {
    Ref<GameObject> seen, hidden;  // shown while it is on, and while it is off
    OwnSound sound;                // a loop
    Effect effect;

    void Switch(bool on);
};
