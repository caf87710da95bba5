#pragma once
#include "core/game/singletons.h"

class KTRoom;

// Names a room everywhere in the game. Two are the same room when their names are equal.
struct RoomInformations {
    RECORD(RoomInformations)
    std::string RoomName;
    bool DisableSliderInThisRoom = false;  // the camera stays where the room change put it
    float leftLimit = 0, rightLimit = 0;
    bool isBeside = false;  // the table gives no limits: it stands beside the others, as wide as its first picture
    float navigator = 0;    // where the camera last was in this room
    Ref<KTRoom> room;
};

// The table of rooms and the settings of the main scene: where the game starts, when hearts come, what the back key
// does.
class KTGeneralGameManager : public ManagerSingleton<KTGeneralGameManager> {
    ASSET(KTGeneralGameManager, ManagerSingleton<KTGeneralGameManager>)

    RoomInformations startRoom;
    float generateHeartsFirstTime = 60, generateHeartsTime = 180;
    // The first is the start room for the pause and the back key. Rooms that only the scene has follow.
    std::vector<RoomInformations> rooms;

    // The entry of the table with that name, or null.
    RoomInformations* ReturnReferencedRoom(const std::string& name);
    RoomInformations* ReturnReferencedRoom(const RoomInformations& info) { return ReturnReferencedRoom(info.RoomName); }
    RoomInformations* RoomAt(float x);  // between whose limits that is, or null
    bool IsStartRoom(const RoomInformations* room) const;

    void HandleAwake() override;
    void HandleStart() override;
    void HandleUpdate() override;

  private:
    void PlaceRooms();
    void GenerateHearts();
    void OnBeforeReset(Object* sender);
};
