#pragma once
#include "engine/scene/frame.h"
#include "engine/scene/routine.h"

// For routines: ends after some seconds, or as soon as breakCallback answers true. Like Until it wants a callback that
// holds more than plain values to have a name.
template <class F>
Wait KTWaitForSeconds(float time, F&& breakCallback) {
    Wait wait = Until(std::forward<F>(breakCallback));
    wait.done = [end = Time::Now() + time, isEnough = std::move(wait.done)] {
        return Time::IsPast(end) || isEnough();
    };
    return wait;
}
inline Wait KTWaitForSeconds(float time) { return Seconds(time); }
