#pragma once
#include "core/game/singletons.h"

// The screen on which a player chooses a gift.
class KTGiftSystem : public MonoSingleton<KTGiftSystem> {
    COMPONENT(KTGiftSystem, MonoSingleton<KTGiftSystem>)
    bool IsVisible() const { return !spawnedObjects.empty(); }

    std::vector<Ref<GameObject>> spawnedObjects;  // the prizes that it shows
};
