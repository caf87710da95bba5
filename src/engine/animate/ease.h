#pragma once
#include "engine/object/type.h"

// How a movement gathers and loses speed on its way. Rooms are saved with these numbers.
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
ENUM(Ease, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InSine, OutSine, InOutSine, InExpo, OutExpo,
     InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, InBounce,
     OutBounce, InOutBounce, Linear)

// Where the movement is after a part of its time, 0 to 1. Exactly 0 and 1 at the ends; some go beyond in between.
float Eased(Ease ease, float time);
