#pragma once
#include "behaviours/characters/character.h"

class KTELegCast : public KTInteractive {
    COMPONENT(KTELegCast, KTInteractive)

    // Degrees, added to what the layout says of the foot.
    float leftRotationStanding = 0, rightRotationStanding = 0, leftRotationSitting = 0, rightRotationSitting = 0;
    bool left = false;  // which foot it is on
};
