#pragma once
#include "engine/animate/tween.h"

// While it is on, a light goes out and comes back, again and again: so many seconds each way, first after the delay. It
// always begins at full strength, and only what is drawn changes, so that neither a stop nor a save catches it dim.
void Blink(Tween::Target light, bool on, float seconds = 1, float delay = 0);
