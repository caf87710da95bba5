#include "core/basics/game_informations.h"

DESCRIBE(RuntimeGameInformations, loadingScreenMainSprite, isFBAnalyticsEnabled, gameName, AndroidAppID, iOSAppID,
         version, buildVersion, buildDate)
    .NotSaved();

Ref<RuntimeGameInformations> RuntimeGameInformations::Instance() {
    return Assets::Load<RuntimeGameInformations>("RuntimeGameInformations");
}
