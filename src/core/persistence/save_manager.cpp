#include "core/persistence/save_manager.h"

#include <fstream>

#include "core/game/game_manager.h"
#include "engine/device/device.h"
#include "engine/scene/record_json.h"

DESCRIBE(KTSaveManager::CommonData, lastReset);
DESCRIBE(KTSaveManager::UpdateInformations, lastReset);
DESCRIBE(KTSaveManager::RoomInformations, lastRoom, lastRoomPosition);
DESCRIBE(KTSaveManager)
.NotSaved();

namespace fs = std::filesystem;

fs::path KTSaveManager::LocalPath() {
    auto folder = KTGameManager::SharedFolder() / KTGameManager::Instance()->GameName;
    std::error_code error;  // the write that follows reports what is wrong
    fs::create_directories(folder, error);
    return folder / "Save.json";
}
fs::path KTSaveManager::GeneralPath() { return KTGameManager::SharedFolder() / "Save.json"; }

void KTSaveManager::HandleAwake() {
    ManagerSingleton::HandleAwake();
    KTGameManager::Instance()->onFoundPath.Add(this, &Self::HandlePathFound);
}

void KTSaveManager::HandleStart() {
    KTGameManager::Instance()->focused.Add(this, &Self::HandleFocus);
    KTGameManager::Instance()->unfocused.Add(this, &Self::HandleUnfocus);
}

// A file holds two lines for each record: its name, and the record as JSON.
void KTSaveManager::Save() {
    auto lines = [](const char* name, const auto& record) { return std::string(name) + "\n" + ToJson(record) + "\n"; };
    ReplaceFile(LocalPath(), lines("versioning", versioning) + lines("roomInformations", roomInformations));
    ReplaceFile(GeneralPath(), lines("commonData", commonData));
}

void KTSaveManager::Load() {
    for (auto& path : {LocalPath(), GeneralPath()}) {
        std::ifstream file(path);
        std::string name, json;
        while (std::getline(file, name) && std::getline(file, json)) {
            bool sound = name == "commonData"         ? FromJson(json, commonData)
                         : name == "versioning"       ? FromJson(json, versioning)
                         : name == "roomInformations" ? FromJson(json, roomInformations)
                                                      : true;
            if (!sound) LogError(path.string() + ": " + name + " is damaged");
        }
    }
}
