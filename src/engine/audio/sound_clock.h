#pragma once

// The clock of all sounds, in seconds: that of the loudspeakers, or of the game when there are none.
double SoundClock();
bool CanBeHeard();  // there are loudspeakers
