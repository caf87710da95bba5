#pragma once
#include "engine/scene/frame.h"

// For routines: ends after some seconds, or as soon as breakCallback answers true.
inline Wait KTWaitForSeconds(float time, std::function<bool()> breakCallback = {}) {
    auto over = [end = Time::Now() + time, breakCallback = std::move(breakCallback)] {
        return Time::Now() >= end || (breakCallback && breakCallback());
    };
    return Until(over);
}
