#pragma once

// Work that no frame waits for, in a copy of the whole town as it is at this moment: whatever happens there, nothing
// changes here. The copy has neither a screen nor loudspeakers, and ends with its work.
struct Beside {
    // False while another one is at work, and where there can't be one. The work answers whether all went well.
    static bool Run(bool (*work)());
    static bool IsAtWork();
    static bool HasSucceeded();  // the last one that has ended
    static void Stop();          // at once, wherever it is
    static bool IsCopy();        // whether this is one

    // For those who have something that a copy can't have. Both may be null: what the town does before it is copied,
    // and what the copy does first.
    static void OnCopy(void (*before)(), void (*inCopy)());
};

struct AtCopy {
    AtCopy(void (*before)(), void (*inCopy)()) { Beside::OnCopy(before, inCopy); }
};
