#pragma once

// Sorting orders of things that are drawn before a whole room.
inline constexpr int kInFront = 32000;  // flies about, or sticks to a face
inline constexpr int kHeld = 32001;     // in a finger; things of later fingers have higher orders
inline constexpr int kOnTop = 32767;    // hides everything else on its layer
