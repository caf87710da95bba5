#pragma once
#include <functional>

// The way of other threads into the game.
struct EventProcessor {
    // Runs at the start of the next frame, in the order of queueing. The only call here that any thread may make.
    static void QueueEvent(std::function<void()> action);
};
