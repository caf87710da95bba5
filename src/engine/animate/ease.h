#pragma once
#include "engine/object/type.h"

// How a movement gets faster and slower on its way. Saved rooms contain these numbers.
enum class Ease {
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InSine,
    OutSine,
    InOutSine,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InBack,
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
    InBounce,
    OutBounce,
    InOutBounce,
    Linear
};

// The part of the way that is done after a part of the time, both 0 to 1. In between, some eases go below 0 or above 1.
float Eased(Ease ease, float time);
