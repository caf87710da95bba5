#pragma once
#include "engine/animate/tween.h"

// Makes a thing jump in size: it shows a child who is stuck what to use first, or what is missing.
inline void Beckon(Tween::Target thing) { Tween::PunchScale(thing, {0.3f, 0.3f, 0}, 0.8f); }
