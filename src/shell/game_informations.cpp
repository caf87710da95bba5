/*
 * Looks the shared asset up by its name at each call of Instance.
 */
#include "shell/game_informations.h"

DESCRIBE(RuntimeGameInformations, loadingScreenMainSprite)
.NotSaved();

Ref<RuntimeGameInformations> RuntimeGameInformations::Instance() {
    return Assets::Load<RuntimeGameInformations>("RuntimeGameInformations");
}
