#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/vector.h"

// The fingers on the screen in this frame, in the order in which they came. A mouse is a finger.
enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int fingerId;
    Vector2 position;  // pixels from the lower left
    Vector2 delta;     // since the last frame
    float deltaTime;   // seconds since the finger's last change
    TouchPhase phase;
};

struct Input {
    static const std::vector<Touch>& Touches();
    static bool BackPressed();  // the device's back key, or escape, went down in this frame
    static Vector3 Acceleration();
    // Whether a key went down in this frame, by its name: "F12", "Backspace". While a text is written, a key that is
    // held down counts again and again.
    static bool KeyPressed(std::string_view name);
    static const std::string& TypedText();  // what was written in this frame
    static void ShowKeyboard(bool on);      // the screen's keyboard, on devices without a real one
    // Ends all touches without a tap, also those that no frame has reported yet. They were meant for an older picture.
    static void CancelAll();

    // The window and the tests call these. They take effect in the next frame. A frame reports only one change of each
    // finger, so a press, a move and a release at the same time take three frames.
    static void Press(int finger, Vector2 position);
    static void Move(int finger, Vector2 position);
    static void Release(int finger);
    static void Cancel(int finger);  // the device took the finger away: it ends without a tap
    static void PressBack();
    static void PressKey(std::string_view name);
    static void Type(std::string_view text);

    // In pixels. A finger that stays this near to its first place doesn't move, because a trembling tap isn't a drag.
    static float DeadZone();
};
