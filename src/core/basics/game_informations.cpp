/*
 * Loads the description of this build by a fixed name. A missing asset is only logged, so whoever
 * calls Instance has to cope with null.
 */
#include "core/basics/game_informations.h"

DESCRIBE(RuntimeGameInformations, loadingScreenMainSprite, isFBAnalyticsEnabled, gameName, AndroidAppID, iOSAppID,
         shareFolderType, version, buildVersion, buildDate)
    .NotSaved()
    .Ignores({"parseGameID", "parseGameVersion"});

Ref<RuntimeGameInformations> RuntimeGameInformations::Instance() {
    auto informations = Assets::Load<RuntimeGameInformations>("RuntimeGameInformations");
    if (!informations) LogInfo("LoadGameData.asset is inexistent!!");
    return informations;
}
