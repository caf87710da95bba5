#pragma once

// For work that may take longer than a frame, to be called again and again meanwhile: the wheel on the picture that
// hides the town goes on turning.
void StayAlive();
