#pragma once
#include "core/objects/behaviour.h"

// Marks a thing that travels between sibling apps.
class KTShareItem : public KTBehaviour {
    COMPONENT(KTShareItem, KTBehaviour)

    struct ShareInformation {
        RECORD(ShareInformation)
        std::string originGame = "none", currentGame = "none";
        int objectID = -1;       // its identifier where it was made
        int staticObjectID = 0;  // fixed in content; 0 for things made while playing
        float memorySize = 0;
    };
    ShareInformation shareInformations;
    bool enabledSharing = false;

    bool IsFromThisGame() const;
};
