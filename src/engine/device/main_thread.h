#pragma once
#include <functional>

// Hands work of other threads to the main one: it runs at the beginning of the next frame, in order. An action that
// fails is logged and gone. May be called from anywhere.
void RunOnMainThread(std::function<void()> action);
