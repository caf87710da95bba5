#pragma once

// Sorting orders of things that are drawn before a whole room.
constexpr int kInFront = 32000;  // flies about, or sticks to a face
constexpr int kHeld = 32001;     // in a finger
constexpr int kOnTop = 32767;    // hides everything else on its layer
