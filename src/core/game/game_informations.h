#pragma once
#include "engine/draw/sprite.h"

// What makes this build one of the family's apps: content/data/RuntimeGameInformations.json.
class RuntimeGameInformations : public Asset {
    ASSET(RuntimeGameInformations, Asset)
    static Ref<RuntimeGameInformations> Instance();

    Ref<Sprite> loadingScreenMainSprite;
    int64_t buildDate = 0;  // as a BinaryDate; the first start of a newer build deletes all saves
};
