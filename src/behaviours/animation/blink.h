#pragma once
#include "engine/animate/tween.h"

// While a light blinks, it fades out and in, again and again. Each way takes `seconds`. The first one begins after
// `delay`. Only the drawing fades: a light that stops blinking is bright, and so is a saved one.
void SetBlinking(Tween::Target light, bool blinks, float seconds = 1, float delay = 0);
