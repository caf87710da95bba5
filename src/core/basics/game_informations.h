#pragma once
#include "engine/draw/sprite.h"

// Says which of the sibling apps this build is. Read from content/data/RuntimeGameInformations.json.
class RuntimeGameInformations : public Asset {
    ASSET(RuntimeGameInformations, Asset)
    static Ref<RuntimeGameInformations> Instance();

    Ref<Sprite> loadingScreenMainSprite;
    bool isFBAnalyticsEnabled = true;  // once a grown-up allows it
    std::string gameName, AndroidAppID, iOSAppID;
    std::string shareFolderType = "lumvik";  // the app's family: apps of one family share their saves
    std::string version = "1.00", buildVersion = "1";
    int64_t buildDate = 0;  // as a BinaryDate; the first start of a newer build deletes all saves
};
