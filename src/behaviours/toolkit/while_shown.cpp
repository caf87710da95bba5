#include "behaviours/toolkit/while_shown.h"

DESCRIBE(WhileShown);

void WhileShown::OnRoomShownOrHidden(bool shown) {
    StopAllRoutines();
    if (shown) StartRoutine(Play());
}
