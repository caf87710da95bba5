#include "core/basics/game_informations.h"

DESCRIBE(RuntimeGameInformations, loadingScreenMainSprite, isFBAnalyticsEnabled, gameName, AndroidAppID, iOSAppID,
         version, buildVersion, buildDate)
    .NotSaved()
    .Ignores({"shareFolderType", "parseGameID", "parseGameVersion"});  // FrameworkDirectories reads the first one

Ref<RuntimeGameInformations> RuntimeGameInformations::Instance() {
    auto informations = Assets::Load<RuntimeGameInformations>("RuntimeGameInformations");
    if (!informations) LogInfo("LoadGameData.asset is inexistent!!");
    return informations;
}
