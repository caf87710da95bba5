#pragma once
#include "core/game/singletons.h"

// The progress file: the small things that are no part of a room.
class KTSaveManager : public ManagerSingleton<KTSaveManager> {
    ASSET(KTSaveManager, ManagerSingleton<KTSaveManager>)

    struct LastRoom {
        RECORD(LastRoom)
        std::string lastRoom;        // that the player left, never the start room
        float lastRoomPosition = 0;  // of the camera, as a part of the room's width
    };
    LastRoom roomInformations;

    void Save();
    void Load();

    void HandleAwake() override;
    void HandleStart() override;
    void HandleDisable() override;
};
