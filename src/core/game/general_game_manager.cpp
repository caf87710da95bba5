/*
 * Sets out the rooms of the scene in a row, shows the first one, sends hearts at intervals and
 * answers the back key. HandleAwake has to place the rooms before HandleStart sends the camera to
 * one. The table is searched by name or position, and the searches return pointers into it, so
 * these hold only until a room is added. Two preferences outlast a run: the row of rooms, and the
 * mark that a reset leaves for the next start.
 */
#include "core/game/general_game_manager.h"

#include <nlohmann/json.hpp>
#include <sstream>

#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "core/game/room_camera.h"
#include "core/game/rooms.h"
#include "core/game/sound_manager.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/scene/content.h"

DESCRIBE(RoomInformations, RoomName, DisableSliderInThisRoom, leftLimit, rightLimit);
DESCRIBE(KTGeneralGameManager, startRoom, generateHeartsFirstTime, generateHeartsTime, rooms).NotSaved();

// Content may write only the room's name: "goToRoom": "Kitchen".
static bool ReadName(RoomInformations& room, const nlohmann::ordered_json& json) {
    return Content::Read(room.RoomName, json);
}
static const Content::ShortForm roomForm(ReadName);

RoomInformations* KTGeneralGameManager::ReturnReferencedRoom(const std::string& name) {
    for (auto& room : rooms)
        if (room.RoomName == name) return &room;
    return nullptr;
}

RoomInformations* KTGeneralGameManager::RoomAt(float x) {
    // Equal limits mean that a room has no extent yet, so it is skipped. Both limits belong to the
    // room: at x = 20, the earlier of two rooms with 0 to 20 and 20 to 40 is returned.
    for (auto& room : rooms)
        if (room.leftLimit < room.rightLimit && room.leftLimit <= x && x <= room.rightLimit) return &room;
    return nullptr;
}

bool KTGeneralGameManager::IsStartRoom(const RoomInformations* room) const {
    // Names are compared, not addresses, so a copy of the record counts, too.
    return room && !rooms.empty() && room->RoomName == rooms[0].RoomName;
}

void KTGeneralGameManager::HandleAwake() {
    ManagerSingleton::HandleAwake();
    Device::KeepAwake(true);
    KTGameManager::Instance()->onBeforeReset.Add(this, &Self::OnBeforeReset);
    PlaceRooms();
}

// Saved things know their positions in the world. So each room keeps the place in the row of rooms where it first stood
// on this device, and new rooms come behind the others.
void KTGeneralGameManager::PlaceRooms() {
    constexpr float kApart = 60;
    std::map<std::string, Transform*> roomsOfScene;
    for (auto* room : GameObject::FindAll<KTRoom>(Inactive::Include)) {
        // The first of two rooms with the same name is kept. The other isn't moved below.
        bool isNew = roomsOfScene.emplace(room->Name(), room->transform).second;
        if (!isNew) LogError("two rooms are called " + room->Name());
    }
    for (auto& [name, transform] : roomsOfScene)
        if (!ReturnReferencedRoom(name)) rooms.push_back({name});

    List<std::string> row;
    std::istringstream lastRow(Preferences::GetString("RowOfRooms"));
    for (std::string name; std::getline(lastRow, name);) row.push_back(name);
    for (auto& room : rooms) {
        // Once set, the mark stays, even when the room has got limits in the meantime.
        room.isPlacedAutomatically |= room.leftLimit == room.rightLimit;
        if (!room.isPlacedAutomatically || !roomsOfScene.contains(room.RoomName)) continue;
        auto inRow = std::ranges::find(row, room.RoomName);
        auto& oldName = roomsOfScene[room.RoomName]->gameObject->name;  // of a room that content has renamed
        // A renamed room takes the place of its old name, unless another room of the scene has
        // that name now. The row keeps the old name, so this search is repeated at the next start.
        if (inRow == row.end() && !roomsOfScene.contains(oldName)) inRow = std::ranges::find(row, oldName);
        if (inRow == row.end()) inRow = row.insert(inRow, room.RoomName);
        // The index in the row gives the position: the third name stands at x = 120.
        roomsOfScene[room.RoomName]->SetPosition({kApart * float(inRow - row.begin()), 0, 0});
    }
    std::string names;
    // Names without a room stay in the row. If they were removed, later rooms would move up and no
    // longer fit the saved positions.
    for (auto& name : row) names += name + "\n";
    Preferences::Set("RowOfRooms", names);
}

const RoomInformations& KTGeneralGameManager::FirstRoomToShow() {
    if (rooms.empty()) return startRoom;
    if (startRoom.RoomName.empty()) return rooms[0];
    // The table's record is returned instead of startRoom, which may contain nothing but a name.
    if (auto* room = ReturnReferencedRoom(startRoom)) return *room;
    List<std::string> names;
    for (auto& room : rooms) names.push_back(room.RoomName);
    LogError("there is no room " + startRoom.RoomName + " to start in" + DidYouMean(startRoom.RoomName, names));
    return rooms[0];
}

void KTGeneralGameManager::HandleStart() {
    if (RoomCamera::Instance()) RoomCamera::Instance()->GoToRoom(FirstRoomToShow(), 0.5f);
    KTGameManager::Instance()->eventsDispatcher.AddTimedEvent({this, &Self::GenerateHearts}, generateHeartsFirstTime);
    // Only the presence of the key counts, not its value. It is deleted so that the sound comes
    // once after a reset.
    if (!Preferences::Has("RESET")) return;
    Preferences::Delete("RESET");
    if (auto& sounds = KTSoundManager::Instance()) sounds->PlayGiftSound("Reset");
}

void KTGeneralGameManager::OnBeforeReset() { Preferences::Set("RESET", 0); }

void KTGeneralGameManager::GenerateHearts() {
    // The first call replaces the first delay by the regular interval: with the defaults, 60 and
    // then 180.
    KTGameManager::Instance()->eventsDispatcher.SetTimedEventInterval({this, &Self::GenerateHearts},
                                                                      generateHeartsTime);
    ISurroundings::Tell(&ISurroundings::GenerateHearts);
}

void KTGeneralGameManager::HandleUpdate() {
    if (!Input::BackPressed() || !ISurroundings::Any(&ISurroundings::HasCanvas) ||
        ISurroundings::Any(&ISurroundings::IsGiftScreenVisible))
        return;
    // Closing a screen uses up the key press, so the room stays the same.
    if (ISurroundings::Any(&ISurroundings::CloseFrontScreen)) return;
    auto& camera = *RoomCamera::Instance();
    if (IsStartRoom(camera.CurrentRoom())) {
        // The pause saves the town, so it must come before the end of the game.
        KTGameManager::Instance()->ApplicationPause();
        Device::Quit();
        return;
    }
    for (auto* room : KTRoom::rooms()) {
        if (room->IsInThisRoom()) {
            camera.GoToRoom(room->PreviousRoom);
            return;
        }
    }
}
