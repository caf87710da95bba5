#pragma once

// While the town is played it is saved now and then, all of it as at one moment, so that an empty battery takes away
// some minutes at most. Nobody notices: not even what moves is halted.
struct SaveMeanwhile {
    static void Install();  // for the main loop
    static bool Now();      // false when it can't be done just now
};
