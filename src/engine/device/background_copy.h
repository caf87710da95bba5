#pragma once
#include <functional>
#include <string>

// Work in the background, in a copy of the whole program (a fork). What the copy changes never reaches the game. The
// copy has neither a screen nor loudspeakers, and ends with its work. The game repeats what the copy logs.
struct BackgroundCopy {
    // Starts work, which returns whether it succeeded. False while another copy works, and when no copy can be made.
    static bool Run(const std::function<bool()>& work);
    static bool IsAtWork();
    static bool HasSucceeded();  // the last copy that has ended
    // Waits for its end, and calls meanwhile again and again. False when the copy has crashed, or was killed because it
    // hung.
    static bool Await(void (*meanwhile)() = nullptr);
    static void Stop();    // ends the copy at once
    static bool IsCopy();  // whether this program is the copy

    static inline std::string result;  // a line that the work may leave to the game

    // For things that can't exist in a copy. The game calls "before" and is copied. Then the copy calls "inCopy", and
    // begins its work. Both may be null.
    static void AddCalls(void (*before)(), void (*inCopy)());
};

struct AtCopy {
    AtCopy(void (*before)(), void (*inCopy)()) { BackgroundCopy::AddCalls(before, inCopy); }
};
