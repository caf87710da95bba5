#pragma once
#include "engine/animate/tween.h"

// Shows a child at a loss what comes first, or what is missing.
inline void Beckon(Tween::Target what) { Tween::PunchScale(what, {0.3f, 0.3f, 0}, 0.8f); }
