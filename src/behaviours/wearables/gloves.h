#pragma once
#include "behaviours/wearables/cloth_item.h"

class KTEGloves : public KTEClothItem {
    COMPONENT(KTEGloves, KTEClothItem)

    bool twoHanded = false;          // dresses both hands
    bool disableHandSocket = false;  // the hand can't hold anything meanwhile
    Ref<Sprite> inAirSprite, hangedSprite;
    bool behindClothing = false;
    Ref<AudioClip> soundOnPlacementOnChar;
};
