#pragma once
#include <functional>

// Runs an action on the main thread, at the beginning of the next frame, in the order of the calls. Every thread may
// call it. An action that fails is logged, and not tried again.
void RunOnMainThread(std::function<void()> action);
