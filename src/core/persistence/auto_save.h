#pragma once

// Saves the town every few minutes while it is played, so that an empty battery costs only some minutes. The save shows
// the whole town at one moment. The game doesn't stop for it, so the player notices nothing.
struct AutoSave {
    static void Start();    // for the main loop
    static bool SaveNow();  // false when it can't be done just now
    // Tries again when the town couldn't be saved as its window was hidden: then the disk may have been full.
    static void SaveBeforeEnd();
    // Saves and waits for it, when the screen is gone and nothing can be shown any more.
    static void SaveWithoutScreen();
};
