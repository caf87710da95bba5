#pragma once
#include "behaviours/wearables/cloth_item.h"

// How something looks on a body, lying about, and on a rack.
struct WornSprites {
    Ref<Sprite> normal, folded, hanged;
};

class KTEHat : public KTEClothItem {
    COMPONENT(KTEHat, KTEClothItem)
    using HatEffect = HairEffect;
    struct HatState : WornSprites {
        RECORD(HatState)
    };

    HatState hatStates;
    HatEffect effect{};
    bool forceMaskBack = false;       // in front of every mask
    bool discardWhenSleeping = true;  // falls off when the wearer lies down
};

class KTEMask : public KTEClothItem {
    COMPONENT(KTEMask, KTEClothItem)
    struct MaskState : WornSprites {
        RECORD(MaskState)
    };

    bool blockMouth = false;  // nothing can be eaten
    MaskState maskStates;
    bool maskInFront = false;  // of most hats
    bool singleState = false;  // it always looks as if worn
    bool keepHairAndWig = true;
    bool discardGlasses = true;
    bool disabledGlassesSocket = false;  // it has closed one
};

class KTEWig : public KTEClothItem {
    COMPONENT(KTEWig, KTEClothItem)
    using WigEffect = HairEffect;

    Ref<Sprite> headSprite, holdSprite, idleSprite;  // worn, in the finger, lying about
    bool actAsHairExtension = false;                 // in the colour of the wearer's hair, also below a hat
    bool goBehindHair = true;                        // an extension
    WigEffect effect{};
};
