// How all apps share the map, with the cars and their passengers.
#include <set>

#include "behaviours/characters/character.h"
#include "behaviours/characters/visibility.h"
#include "core/basics/saved_files.h"
#include "core/game/game_manager.h"
#include "core/game/save_manager.h"
#include "core/objects/camera_manager.h"
#include "core/persistence/sharing.h"
#include "core/persistence/travelling.h"
#include "engine/device/services.h"
#include "map/map_car.h"
#include "map/map_room.h"

void GPSMap::UnFocused() {
    if (!IsShown()) return;
    SharedProgress().showInFront = Apps::thisApp;
    KTSaveManager::Instance()->Save();
}

static bool HasBeenPlayed(const std::filesystem::path& appFolder) {
    return std::filesystem::exists(appFolder / "Save.json");
}

// All apps share the map room and the cars in it, so each save writes the room for all of them.
void GPSMap::ShareMap(TempFileHolder& files) {
    for (auto& [temporaryFile, file] : std::vector(files.GetBuffer())) {
        if (file.filename() != kSavedRoomFile) continue;
        CopyToOtherApps(file, files);
        return;
    }
}

void GPSMap::CopyToOtherApps(const std::filesystem::path& savedRoom, TempFileHolder& files) {
    std::set<std::filesystem::path> folders;
    for (auto& folder : Travelling::GetOtherGamesPath())
        if (HasBeenPlayed(folder)) folders.insert(folder);
    auto& destination = SharedProgress().showCarInFront;  // perhaps the car opens this app for the first time
    if (!destination.empty() && Apps::IsSibling(destination))
        folders.insert(KTGameManager::SharedFolder() / destination);
    auto content = files.Read(savedRoom);
    for (auto& folder : folders)
        RunGuarded(this, "sharing the map", [&] { files.Write(folder / kSavedRoomFile, content); });
}

// An app that was never opened has no map yet, so it takes the map of another app. Otherwise its first save would give
// all apps an empty map, and the passengers of the cars would lose their seats.
void GPSMap::BeforeLoad() {
    auto ownMap = Travelling::OwnFolder() / kSavedRoomFile;
    if (std::filesystem::exists(ownMap)) return;
    for (auto& folder : Travelling::GetOtherGamesPath()) {
        auto sharedMap = folder / kSavedRoomFile;
        if (!HasBeenPlayed(folder) || !std::filesystem::exists(sharedMap)) continue;
        TempFileHolder files(KTGameManager::SharedFolder());
        files.Write(ownMap, files.Read(sharedMap));
        files.Move();
        return;
    }
}

void GPSMap::AfterLoad() {
    auto cars = gameObject->AllWithin<GPSMapCar>();
    if (SharedProgress().showCarInFront.empty()) {
        for (auto* parkedCar : cars)  // none is on its way any more
            if (parkedCar->lastGame == Apps::thisApp) parkedCar->targetFrontGame.clear();
    }
    if (SharedProgress().showCarInFront != Apps::thisApp) return;
    SharedProgress().showCarInFront.clear();
    for (auto* arrivingCar : cars) {
        if (arrivingCar->GetName() != SharedProgress().car) continue;
        arrivingCar->targetFrontGame = Apps::thisApp;  // not saved if the other app was ended in its save
        arrivingCar->WaitEnter();
        GoToArrivalRoom();
        for (auto* person : KTECharacterController::characters)
            person->Visibility()->isVisibleStatus = KTEVisibility::VisibleStatus::Unknown;
        break;
    }
    KTSaveManager::Instance()->Save();
}

namespace {

// Leads the player to the arrival room when a load has brought back an empty map.
class GPSResetCamera : public KTBehaviour {
    COMPONENT(GPSResetCamera, KTBehaviour)
    void Awake() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::AfterLoad); }
    void AfterLoad() {
        auto file = KTGameManager::SharedFolder() / KTGameManager::Instance()->GameName / GPSMap::kSavedRoomFile;
        bool isEmpty = !Within<SpriteRenderer>() || !std::filesystem::exists(file);
        if (isEmpty && KTSaveManager::Instance()->roomInformations.lastRoom == GPSMap::kRoom) GPSMap::GoToArrivalRoom();
    }
};
DESCRIBE(GPSResetCamera).NotSaved();

}  // namespace
