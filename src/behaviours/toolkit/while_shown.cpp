#include "behaviours/toolkit/while_shown.h"

DESCRIBE(WhileShown);

void WhileShown::Follow(bool isShown) {
    if (isShown && playing) return;  // each load tells it again
    StopAllRoutines();
    if (isShown) playing = StartRoutine(Play());
}
