#pragma once
#include <string_view>
#include <vector>

#include "engine/math/vector.h"

// The fingers on the screen in this frame, in the order in which they came. A mouse is a finger.
enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int fingerId;
    Vector2 position;  // pixels from the lower left
    Vector2 delta;     // since the last frame
    float deltaTime;   // seconds since it last changed
    TouchPhase phase;
};

struct Input {
    static const std::vector<Touch>& Touches();
    static bool BackPressed();  // the device's back key, or escape, went down in this frame
    static Vector3 Acceleration();
    // "F12", "Backspace": by the names of the keyboard's keys. While something is written, a key that is held down is
    // pressed again and again.
    static bool KeyPressed(std::string_view name);
    static const std::string& Typed();  // what was written in this frame
    static void ShowKeyboard(bool on);  // on the screen, where there is no other

    // What the window reports, and what a test's scripted finger does. Applied at the next frame. A frame tells one
    // thing of a finger, so a press, a move and a release that come together are spread over three.
    static void Press(int finger, Vector2 position);
    static void Move(int finger, Vector2 position);
    static void Release(int finger, bool cancelled = false);
    static void PressBack();
    static void PressKey(std::string_view name);
    static void Type(std::string_view text);

    // A finger that stays within this many pixels of where it went down lies still: a trembling tap is no drag.
    static float DeadZone();
};
