#pragma once
#include "core/game/singletons.h"

class KTRoom;

// Stands for a room everywhere in the game. Two records with equal names mean the same room.
struct RoomInformations {
    RECORD(RoomInformations)
    std::string RoomName;
    bool DisableSliderInThisRoom = false;  // fingers can't move the camera here
    float leftLimit = 0, rightLimit = 0;
    // The table has no limits for it: it stands beside the other rooms, as wide as its first picture.
    bool isPlacedAutomatically = false;
    float navigator = 0;  // where the camera last was in this room
    Ref<KTRoom> room;

    static constexpr auto kMap = "GPS";
    bool IsMap() const { return RoomName == kMap; }  // the map that all apps of the family share
};

// The table of rooms and the settings of the main scene: where the game starts, when hearts come, what the back key
// does.
class KTGeneralGameManager : public ManagerSingleton<KTGeneralGameManager> {
    ASSET(KTGeneralGameManager, ManagerSingleton<KTGeneralGameManager>)

    RoomInformations startRoom;
    float generateHeartsFirstTime = 60, generateHeartsTime = 180;
    // The first room is the start room: a pause leads there, and the back key ends the game there. Rooms that are only
    // in the scene are added at the end.
    List<RoomInformations> rooms;

    // The entry of the table with that name, or null.
    RoomInformations* ReturnReferencedRoom(const std::string& name);
    RoomInformations* ReturnReferencedRoom(const RoomInformations& info) { return ReturnReferencedRoom(info.RoomName); }
    RoomInformations* RoomAt(float x);  // the room that has x between its limits, or null
    bool IsStartRoom(const RoomInformations* room) const;

    void HandleAwake() override;
    void HandleStart() override;
    void HandleUpdate() override;

  private:
    void PlaceRooms();
    const RoomInformations& FirstRoomToShow();  // the startRoom, if there is such a room
    void GenerateHearts();
    void OnBeforeReset();
};
