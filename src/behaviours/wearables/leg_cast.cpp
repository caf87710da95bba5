#include "behaviours/wearables/leg_cast.h"

DESCRIBE(KTELegCast, leftRotationStanding, rightRotationStanding, leftRotationSitting, rightRotationSitting, left);
