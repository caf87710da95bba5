#include "core/game/save_manager.h"

#include <sstream>

#include "core/basics/binary_date.h"
#include "core/basics/game_informations.h"
#include "core/basics/saved_files.h"
#include "core/game/game_manager.h"
#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/files/files.h"
#include "engine/scene/record_json.h"

DESCRIBE(KTSaveManager::CommonData, _hearts, lastReset, mapVersion, showInFront, showCarInFront, car);
DESCRIBE(KTSaveManager::DailyGifts, currentWeekDay, lastYearDay);
DESCRIBE(KTSaveManager::UpdateInformations, recievedGameUpdates, lastAppId, gameName, lastReset);
DESCRIBE(KTSaveManager::RoomInformations, lastRoom, lastRoomPosition);
DESCRIBE(KTSaveManager).NotSaved();

namespace fs = std::filesystem;

fs::path KTSaveManager::LocalPath() {
    auto folder = KTGameManager::SharedFolder() / KTGameManager::Instance()->GameName;
    std::error_code error;  // the write that follows reports what is wrong
    fs::create_directories(folder, error);
    return folder / "Save.json";
}
fs::path KTSaveManager::GeneralPath() { return KTGameManager::SharedFolder() / "Save.json"; }

// ---- hooks

void KTSaveManager::HandleAwake() {
    ManagerSingleton::HandleAwake();
    KTGameManager::Instance()->onFoundPath.Add(this, &Self::HandlePathFound);
}

void KTSaveManager::HandlePathFound() {
    fileContents.clear();
    Load();
    auto& gameName = KTGameManager::Instance()->GameName;
    if (versioning.gameName == gameName && versioning.lastReset == commonData.lastReset) return;
    versioning.gameName = gameName;
    FollowReset();
}

bool KTSaveManager::WasChangedByOtherApp() const {
    bool isSavedByAnother = !versioning.lastAppId.empty() && versioning.lastAppId != Apps::thisApp;
    return isSavedByAnother || versioning.lastReset != commonData.lastReset;
}

static List<const char*>& TownPreferences() {
    static List<const char*> keys;
    return keys;
}

TownPreference::TownPreference(const char* key) : key(key) { TownPreferences().push_back(key); }

void KTSaveManager::FollowReset() {
    if (versioning.lastReset != commonData.lastReset)
        for (auto* key : TownPreferences()) Preferences::Delete(key);
    versioning.lastReset = commonData.lastReset;
    Save();
}

void KTSaveManager::HandleStart() {
    KTGameManager::Instance()->focused.Add(this, &Self::HandleFocus);
    KTGameManager::Instance()->unfocused.Add(this, &Self::HandleUnfocus);
}

void KTSaveManager::HandleFocus() {
    Load();
    if (commonData.showInFront.empty() || commonData.showInFront != Apps::thisApp) return;
    roomInformations = {};
    commonData.showInFront.clear();
    Save();
}

// ---- files

namespace {

// Two lines for each record: its name, and the record as JSON.
template <class T>
std::string RecordLines(const char* name, const T& record) {
    return std::string(name) + "\n" + ToJson(record) + "\n";
}

// This app's own copy of all records, for the case that one of the other files is damaged.
fs::path BackupFile() { return Folders::Data() / (KTGameManager::Instance()->GameName + ".progress"); }

}  // namespace

const AtFrame KTSaveManager::savingSoon(Frame::SaveProgress, [] {
    if (auto* progress = Instance().get(); progress && progress->savesAtFrameEnd) progress->Save();
});

void KTSaveManager::SaveSoon() {
    if (Frame::IsRunning())
        savesAtFrameEnd = true;
    else
        Save();
}

void KTSaveManager::AddHearts(int more) {
    commonData.SetHearts(commonData.Hearts() + more);
    Save();
}

void KTSaveManager::Save() {
    savesAtFrameEnd = false;
    if (BackgroundCopy::IsCopy()) return;  // the game itself continues, and has newer values
    if (!isRead && !RunGuarded(this, "reading the progress", [&] { Load(); })) return;
    auto ownRecords = RecordLines("dailyGifts", dailyGifts) + RecordLines("versioning", versioning) +
                      RecordLines("roomInformations", roomInformations);
    Write(LocalPath(), ownRecords);
    // Changes of a sibling app stay, unless this app has changed the common data, too.
    auto commonRecord = RecordLines("commonData", commonData);
    if (commonRecord != commonDataInFile && Write(GeneralPath(), commonRecord)) commonDataInFile = commonRecord;
    Write(BackupFile(), ownRecords + commonRecord);
}

bool KTSaveManager::Write(const fs::path& path, const std::string& text) {
    if (IsRefusedByDisk(path) || ReadFile(path) == text || ReplaceFile(path, text)) {
        fileContents[path] = text;
        return true;
    }
    LogError("DISK IS FULL ON SAVE :" + path.string());
    return false;
}

void KTSaveManager::Load() {
    isRead = false;
    if (fileContents.empty()) Read(BackupFile(), ReadShared(BackupFile()));
    auto ownFile = ReadShared(LocalPath());
    auto commonFile = ReadShared(GeneralPath());
    if (TakeNews(LocalPath(), ownFile)) Read(LocalPath(), ownFile);
    if (TakeNews(GeneralPath(), commonFile))
        commonDataInFile = Read(GeneralPath(), commonFile) ? RecordLines("commonData", commonData) : "";
    isRead = true;
    if (ownFile.empty()) Save();
}

// False when the file is as this app knows it. If the disk has refused the last changes, the values here are newer.
bool KTSaveManager::TakeNews(const fs::path& path, const std::string& content) {
    if (content.empty()) return true;
    auto lastContent = std::exchange(fileContents[path], content);
    return content != lastContent;
}

// The next line. On other systems, lines also end with a carriage return.
static bool ReadLine(std::istream& file, std::string& line) {
    bool isRead(std::getline(file, line));
    if (line.ends_with('\r')) line.pop_back();
    return isRead;
}

// False when the file is empty, or when a record is damaged.
bool KTSaveManager::Read(const fs::path& path, const std::string& content) {
    constexpr std::string_view kMark = "\xEF\xBB\xBF";  // with which some editors begin a text
    std::istringstream file(content.starts_with(kMark) ? content.substr(kMark.size()) : content);
    std::string damaged;
    for (std::string name; ReadLine(file, name);) {
        std::string json;
        ReadLine(file, json);
        if (!ReadRecord(name, json)) damaged += name + " ";
    }
    if (damaged.empty()) return !content.empty();
    auto aside = path;
    bool isKept = ReplaceFile(aside += ".damaged", content);
    LogError(path.string() + ": " + damaged + "is damaged" +
             (isKept ? "; as it was it now lies in " + aside.string() : ""));
    return false;
}

// False when the record is damaged.
bool KTSaveManager::ReadRecord(const std::string& name, const std::string& json) {
    if (name == "commonData") return FromJson(json, commonData);
    if (name == "dailyGifts") return FromJson(json, dailyGifts);
    if (name == "versioning") return FromJson(json, versioning);
    if (name == "roomInformations") return FromJson(json, roomInformations);
    return true;  // of a newer app
}

// ---- days and builds

bool KTSaveManager::DailyGifts::IsNewDay() const {
    int64_t passed = BinaryDate::LocalTicks(BinaryDate::Now()) - BinaryDate::LocalTicks(lastYearDay);
    if (lastYearDay && std::abs(passed) < BinaryDate::kDay) return false;  // a flight west sets the clock back by hours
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
bool KTSaveManager::UpdateInformations::IsUpdateInstall() const {
    return BinaryDate::LocalTicks(ThisBuild()) > BinaryDate::LocalTicks(LatestGameBuild());
}
