/*
 * Swaps the pillow's picture by a count: 0 shows sprite1, 1 or more sprite0.
 */
#include "behaviours/things/pillow.h"

DESCRIBE(KTEPillow, sprite0, sprite1, puffsUp).ContentOnly({"puffsUp"});
METHODS(KTEPillow, SetState);

void KTEPillow::SetState(int state) {
    Draggable()->Sprites()->SetLocalPosition({});
    ShowPicture(Draggable(), state < 1 ? sprite1 : sprite0);
}
