#pragma once

// Puts all things that still glide into a socket in their places. Call it before a save, because after a restart the
// scripts wouldn't hear that these things have come.
void FinishArrivals();
