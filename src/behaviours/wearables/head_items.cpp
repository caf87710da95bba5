#include "behaviours/wearables/head_items.h"

DESCRIBE(KTEHat, hatStates, effect, forceMaskBack, discardWhenSleeping);
DESCRIBE(KTEHat::HatState, normal, folded, hanged);
DESCRIBE(KTEMask, blockMouth, maskStates, maskInFront, singleState, keepHairAndWig, discardGlasses,
         disabledGlassesSocket);
DESCRIBE(KTEMask::MaskState, normal, folded, hanged);
DESCRIBE(KTEWig, headSprite, holdSprite, idleSprite, actAsHairExtension, goBehindHair, effect);
