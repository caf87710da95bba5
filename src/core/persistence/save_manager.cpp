/*
 * Keeps the progress in four records and moves them between memory and two text files: commonData
 * at GeneralPath, the other three at LocalPath. Loading starts when the game manager has found its
 * path; later, a focus loads again and an unfocus saves. Lines writes each record as a pair of
 * lines, and Read finds the record by its name. The last methods deal with daily rewards and build
 * dates.
 */
#include "core/persistence/save_manager.h"

#include <sstream>

#include "core/game/game_manager.h"
#include "core/persistence/binary_date.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/scene/record_json.h"
#include "shell/game_informations.h"

DESCRIBE(KTSaveManager::CommonData, _hearts, lastReset, mapVersion, showInFront, showCarInFront, car);
DESCRIBE(KTSaveManager::DailyGifts, currentWeekDay, lastYearDay);
DESCRIBE(KTSaveManager::UpdateInformations, recievedGameUpdates, lastAppId, gameName, lastReset);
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

// -------------------------------------------------------------------------------------------------------------- hooks

void KTSaveManager::HandleAwake() {
    ManagerSingleton::HandleAwake();
    KTGameManager::Instance()->onFoundPath.Add(this, &Self::HandlePathFound);
}

void KTSaveManager::HandlePathFound(Object*) {
    Load();
    auto& gameName = KTGameManager::Instance()->GameName;
    // They differ when the stored name is still empty, or when a sibling app has deleted all saves
    // since.
    if (versioning.gameName == gameName && versioning.lastReset == commonData.lastReset) return;
    versioning.gameName = gameName;
    FollowReset();
}

bool KTSaveManager::HasChangedHands() const {
    bool isSavedByAnother = !versioning.lastAppId.empty() && versioning.lastAppId != Apps::own;
    return isSavedByAnother || versioning.lastReset != commonData.lastReset;
}

// With lastReset at 3 in commonData and 2 in versioning, both are 3 afterwards, and
// HasChangedHands no longer reports that reset.
void KTSaveManager::FollowReset() {
    versioning.lastReset = commonData.lastReset;
    Save();
}

void KTSaveManager::HandleStart() {
    KTGameManager::Instance()->focused.Add(this, &Self::HandleFocus);
    KTGameManager::Instance()->unfocused.Add(this, &Self::HandleUnfocus);
}

void KTSaveManager::HandleFocus(Object*) {
    // Comes first, because a sibling app may have set showInFront meanwhile, and Save below writes
    // commonData back as a whole.
    Load();
    if (commonData.showInFront.empty() || commonData.showInFront != Apps::own) return;
    roomInformations = {};
    commonData.showInFront.clear();
    Save();
}

// -------------------------------------------------------------------------------------------------------------- files

namespace {

// Two lines for each record: its name, and the record as JSON.
template <class T>
std::string Lines(const char* name, const T& record) {
    // The JSON must stay on one line, because Read takes exactly one after each name.
    return std::string(name) + "\n" + ToJson(record) + "\n";
}

void Replace(const fs::path& file, const std::string& text) {
    if (ReadFile(file) != text && !ReplaceFile(file, text)) LogError("DISK IS FULL ON SAVE :" + file.string());
}

}  // namespace

void KTSaveManager::Save() {
    Replace(LocalPath(), Lines("dailyGifts", dailyGifts) + Lines("versioning", versioning) +
                             Lines("roomInformations", roomInformations));
    Replace(GeneralPath(), Lines("commonData", commonData));
}

void KTSaveManager::Load() {
    bool isNew = !fs::exists(LocalPath());
    Read(LocalPath());
    Read(GeneralPath());
    // Only after both reads: earlier, a new app's defaults would replace the commonData that its
    // siblings share.
    if (isNew) Save();
}

void KTSaveManager::Read(const fs::path& path) {
    std::istringstream file(ReadFile(path));
    bool isSound = true;
    for (std::string name, json; std::getline(file, name);) {
        std::getline(file, json);
        // The right side is evaluated even when isSound is already false, so records after a
        // damaged one are still read.
        isSound &= name == "commonData"         ? FromJson(json, commonData)
                   : name == "dailyGifts"       ? FromJson(json, dailyGifts)
                   : name == "versioning"       ? FromJson(json, versioning)
                   : name == "roomInformations" ? FromJson(json, roomInformations)
                                                : true;  // of a newer app
    }
    if (isSound) return;
    auto aside = path;
    std::error_code error;
    // Only a copy goes to Save.json.damaged, over an earlier one; the file itself stays until a
    // Save replaces it.
    fs::copy_file(path, aside += ".damaged", fs::copy_options::overwrite_existing, error);
    LogError(path.string() + " is damaged; as it was it now lies in " + aside.string());
}

// ------------------------------------------------------------------------------------------------------ days and
// builds

bool KTSaveManager::DailyGifts::IsNewDay() const {
    // Asking has an effect: each call that answers true also raises OnNewDay, until CollectDay
    // sets lastYearDay. While that is 0, no reward was collected yet, and the day counts as new.
    int64_t passed = BinaryDate::LocalTicks(BinaryDate::Now()) - BinaryDate::LocalTicks(lastYearDay);
    if (lastYearDay && passed < BinaryDate::kDay) return false;
    OnNewDay(currentWeekDay);
    return true;
}

void KTSaveManager::DailyGifts::CollectDay() {
    ++currentWeekDay;
    lastYearDay = BinaryDate::Now();
}

static int64_t ThisBuild() {
    auto informations = RuntimeGameInformations::Instance();
    return informations ? informations->buildDate : 0;
}

void KTSaveManager::UpdateInformations::AddCurrentGameVersion() { recievedGameUpdates.push_back(ThisBuild()); }
int64_t KTSaveManager::UpdateInformations::LatestGameBuild() const {
    return recievedGameUpdates.empty() ? 0 : recievedGameUpdates.back();
}
// Once AddCurrentGameVersion has stored this build, both sides are equal and the answer is false.
bool KTSaveManager::UpdateInformations::IsUpdateInstall() const {
    return BinaryDate::LocalTicks(ThisBuild()) > BinaryDate::LocalTicks(LatestGameBuild());
}
