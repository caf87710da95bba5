#include "behaviours/wearables/gloves.h"

DESCRIBE(KTEGloves, twoHanded, disableHandSocket, inAirSprite, hangedSprite, behindClothing, soundOnPlacementOnChar);
