#pragma once
#include "engine/animate/tween.h"

// Lets a light fade out and in again, until a call with on = false. One way takes so many seconds; the first begins
// after the delay. Only the drawing fades: a stop or a save never leaves the light dim.
void Blink(Tween::Target light, bool on, float seconds = 1, float delay = 0);
