/*
 * Fetches the build's description from the assets by its fixed name.
 */
#include "core/game/game_informations.h"

DESCRIBE(RuntimeGameInformations, loadingScreenMainSprite, buildDate)
.NotSaved();

Ref<RuntimeGameInformations> RuntimeGameInformations::Instance() {
    return Assets::Load<RuntimeGameInformations>("RuntimeGameInformations");
}
