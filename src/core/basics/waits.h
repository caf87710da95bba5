#pragma once
#include "engine/scene/frame.h"
#include "engine/scene/routine.h"

// For routines: ends after some seconds, or as soon as breakCallback returns true.
inline Wait KTWaitForSeconds(float time, std::function<bool()> breakCallback) {
    return Until(
        [end = Time::Now() + time, isEnough = std::move(breakCallback)] { return Time::IsPast(end) || isEnough(); });
}
inline Wait KTWaitForSeconds(float time) { return Seconds(time); }
