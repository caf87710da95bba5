#include "ui/gift_system.h"

#include "core/game/surroundings.h"

DESCRIBE(KTGiftSystem)
.NotSaved();

static const struct : ISurroundings {
    bool IsGiftScreenVisible() const override {
        return KTGiftSystem::Instance() && KTGiftSystem::Instance()->IsVisible();
    }
} surroundings;
