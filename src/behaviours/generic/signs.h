#pragma once
#include "behaviours/generic/effect.h"

// What shows and sounds while something is on. Whatever there is of it.
struct Signs {
    Ref<GameObject> seen, hidden;  // the looks for on and for off
    OwnSound sound;                // a loop
    Effect effect;

    void Show(bool on);
};
