#pragma once

// Seconds by which sounds go on: those of the loudspeakers, or of the game when there are none.
double SoundClock();
bool CanBeHeard();  // there are loudspeakers
