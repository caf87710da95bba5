#include "behaviours/wearables/leg_cast.h"

DESCRIBE(KTELegCast, leftRotationStanding, rightRotationStanding, leftRotationSitting, rightRotationSitting, left)
.NotPlaced("those who work with it are still to come");
