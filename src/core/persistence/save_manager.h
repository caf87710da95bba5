#pragma once
#include <filesystem>

#include "core/game/singletons.h"

// The progress: the small things that are no part of a room. They stand in two files named "Save.json", one that all
// sibling apps share and one of this app alone.
class KTSaveManager : public ManagerSingleton<KTSaveManager> {
    ASSET(KTSaveManager, ManagerSingleton<KTSaveManager>)

    struct CommonData {
        RECORD(CommonData)
        int lastReset = 0;  // how often any of the apps has deleted all saves
    };
    struct UpdateInformations {
        RECORD(UpdateInformations)
        int lastReset = 0;  // up to which this app has followed
    };
    struct RoomInformations {
        RECORD(RoomInformations)
        std::string lastRoom;        // that the player left, never the start room
        float lastRoomPosition = 0;  // of the camera, as a part of the room's width
    };
    CommonData commonData;
    UpdateInformations versioning;
    RoomInformations roomInformations;

    static std::filesystem::path LocalPath();
    static std::filesystem::path GeneralPath();
    void Save();
    void Load();  // a record that is damaged or missing keeps its values

    void HandleAwake() override;
    void HandleStart() override;
    void HandleDisable() override { Save(); }

  private:
    void HandlePathFound(Object*) { Load(); }
    void HandleFocus(Object*) { Load(); }
    void HandleUnfocus(Object*) { Save(); }
};
