#include "behaviours/wearables/head_items.h"

DESCRIBE(KTEHat, hatStates, effect, forceMaskBack, discardWhenSleeping)
.NotPlaced("those who work with it are still to come");
DESCRIBE(KTEHat::HatState, normal, folded, hanged);
DESCRIBE(KTEMask, blockMouth, maskStates, maskInFront, singleState, keepHairAndWig, discardGlasses,
         disabledGlassesSocket)
.NotPlaced("those who work with it are still to come");
DESCRIBE(KTEMask::MaskState, normal, folded, hanged);
DESCRIBE(KTEWig, headSprite, holdSprite, idleSprite, actAsHairExtension, goBehindHair, effect)
.NotPlaced("those who work with it are still to come");
