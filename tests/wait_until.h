#pragma once
#include <gtest/gtest.h>

#include "engine/scene/frame.h"

// Lets the town run on until the condition holds. The test fails when that takes longer than these seconds.
template <class Condition>
void WaitUntil(Condition&& isTrue, float seconds, const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
    for (int frames = int(seconds * 30); !isTrue(); --frames) {
        if (frames <= 0) {
            ADD_FAILURE_AT(file, line) << "what this line waits for didn't come within " << seconds << " seconds";
            return;
        }
        Frame::Advance();
    }
}
