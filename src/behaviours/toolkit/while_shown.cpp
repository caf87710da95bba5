#include "behaviours/toolkit/while_shown.h"

DESCRIBE(WhileShown);

void WhileShown::RoomShown(bool shown) {
    StopAllRoutines();
    if (shown) StartRoutine(Play());
}
