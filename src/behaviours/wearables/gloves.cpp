#include "behaviours/wearables/gloves.h"

DESCRIBE(KTEGloves, twoHanded, disableHandSocket, inAirSprite, hangedSprite, behindClothing, soundOnPlacementOnChar)
.NotPlaced("those who work with it are still to come");
