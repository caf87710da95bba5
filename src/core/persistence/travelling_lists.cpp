/*
 * Decides which things belong in this app's scene, using JSON lists that the apps keep in their
 * folders below one shared folder. SaveLists writes this app's list from its scene.
 * CheckIfSharableBelongsToScene compares the scene with the lists and lets go of what has moved or
 * was deleted, while UpdateOtherObjectsList sends home the oldest guests beyond a memory budget
 * and returns a list for SaveLists to write. Single records are changed through a TempFileHolder,
 * which the lists are also read from first.
 */
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/objects/character.h"
#include "core/persistence/failed_starts.h"
#include "core/persistence/travelling.h"
#include "engine/device/device.h"
#include "engine/scene/component_index.h"
#include "engine/scene/record_json.h"

namespace fs = std::filesystem;

namespace {

// The first is also read from the folders of other apps, the second only from this app's own. The
// second keeps the order in which guests came.
constexpr auto kOwnList = "SharedGameObjectsList.json", kImportedList = "ImportedSharedGameObjectsList.json";

// An empty list, and a line in the log, when the JSON is damaged.
ListOfSharedItems ParseList(const std::string& json, const fs::path& file) {
    ListOfSharedItems list;
    // Empty text gives an empty list too, but it is no error, so nothing is logged.
    if (!json.empty() && !FromJson(json, list)) LogError("Error obtaining my list of shared objects: " + file.string());
    return list;
}

ListOfSharedItems LoadListOfSharedItems(const fs::path& file) { return ParseList(ReadShared(file), file); }

List<fs::path> FoldersOf(Travelling::AppChoice apps) {
    List<fs::path> folders;
    std::error_code error;  // of links that lead to themselves
    for (auto& entry : fs::directory_iterator(KTGameManager::SharedFolder())) {
        bool isMeant = apps == Travelling::AppChoice::AllApps || entry.path() != Travelling::OwnFolder();
        if (entry.is_directory(error) && isMeant) folders.push_back(entry.path());
    }
    return folders;
}

}  // namespace

// ---- folders

fs::path Travelling::OwnFolder() { return KTGameManager::SharedFolder() / KTGameManager::Instance()->GameName; }

// Of several rooms with one name, each has a file of its own.
fs::path Travelling::FileOf(const KTRoom& room) {
    auto isNamesake = [&](auto* other) {
        return other != &room && static_cast<KTRoom*>(other)->Name() == room.Name() &&
               other->gameObject->GetScene() == room.gameObject->GetScene() && ComponentIndex::IsBefore(other, &room);
    };
    auto earlierNamesakes = std::ranges::count_if(ComponentIndex::All(TypeOf<KTRoom>()), isNamesake);
    // The number counts the namesakes before it in the same scene: three rooms named Hall get
    // Hall.roominfo, Hall~1.roominfo and Hall~2.roominfo. So a room's file name can change when an
    // earlier namesake goes.
    return OwnFolder() / (room.Name() + (earlierNamesakes ? "~" + std::to_string(earlierNamesakes) : "") + ".roominfo");
}

// Collects the files that exist, then takes off those of present rooms. A room without
// SaveHierarchy doesn't keep its file out of the result.
std::set<fs::path> Travelling::FilesOfRemovedRooms() {
    std::set<fs::path> files;
    std::error_code error;
    auto folder = OwnFolder();
    auto goodCopies = FailedStarts::GoodCopyOf(folder / "").parent_path();  // also of files that were lost
    for (auto& in : {folder, goodCopies})
        for (auto& entry : fs::directory_iterator(in, error))
            if (entry.path().extension() == ".roominfo") files.insert(folder / entry.path().filename());
    for (auto* room : KTRoom::All())
        if (room->SaveHierarchy) files.erase(FileOf(*room));
    std::erase_if(files, [](auto& file) { return file.stem() == RoomInformations::kMap; });  // it belongs to all apps
    return files;
}

fs::path Travelling::FolderOf(const std::string& game) {
    std::error_code error;
    for (auto& folder : FoldersOf(AppChoice::AllApps))
        if (folder.filename() == game && fs::exists(folder / "Save.json", error)) return folder;
    return {};
}

List<fs::path> Travelling::GetOtherGamesPath() { return FoldersOf(AppChoice::OtherApps); }

// ---- lists

std::optional<ListOfSharedItems> Travelling::SharedListOf(const std::string& game) {
    auto folder = FolderOf(game);
    auto json = folder.empty() ? "" : ReadShared(folder / kOwnList);
    // No value means that there is no list, which a caller can tell from a list without records.
    if (json.empty()) return {};
    return ParseList(json, folder / kOwnList);
}

void Travelling::SaveLists(const ListOfSharedItems& imported, TempFileHolder& files) {
    files.Write(OwnFolder() / kImportedList, ToJson(imported));
    files.Write(OwnFolder() / kOwnList, ToJson(ListOfSharedItems::OfScene()));
}

void Travelling::AddRecordsOfSavedItems() {
    auto savedItems = LoadListOfSharedItems(OwnFolder() / kOwnList);
    auto itemsInScene = ListOfSharedItems::OfScene();
    auto& game = KTGameManager::Instance()->GameName;
    for (auto* item : GameObject::FindAll<KTShareItem>(Inactive::Include)) {
        if (item->HasRecord()) continue;
        auto record = item->shareInformations;
        record.originGame = record.currentGame = game;
        record.objectID = KTIdentifier::IDOf(item->gameObject);
        // The record is only a guess until the saved list confirms it. A second thing with an
        // equal record gets none, because the first one's is added to itemsInScene below.
        if (!savedItems.Contains(record) || itemsInScene.Contains(record)) continue;
        item->shareInformations = record;
        itemsInScene.data.push_back(record);
    }
}

// Adds the memory of the newest records to used, as long as that stays within the budget. Removes the older records.
static float KeepNewest(List<Travelling::ShareInformation>& records, float usedMemory, float memoryBudget) {
    // Goes back from the newest and stops at the first record that doesn't fit, even if an older
    // one is small enough. With sizes 30, 20, 10, a budget of 40 and 5 in use, it keeps 20 and 10
    // and returns 35.
    auto oldest = records.end();
    while (oldest != records.begin() && usedMemory + std::prev(oldest)->memorySize <= memoryBudget) {
        --oldest;
        usedMemory += oldest->memorySize;
    }
    records.erase(records.begin(), oldest);
    return usedMemory;
}

ListOfSharedItems Travelling::UpdateOtherObjectsList() {
    // A twentieth of the device's memory, for example about 205 of 4096 MB.
    float memoryBudget = float(Device::MemorySizeMB()) * 0.05f;
    float usedMemory = 0;
    auto importedThings = LoadListOfSharedItems(OwnFolder() / kImportedList);  // the oldest first
    auto scene = ListOfSharedItems::OfScene();
    // The order of the remaining records must stay as it is: new guests are added behind them and
    // so count as the newest.
    std::erase_if(importedThings.data, [&](auto& record) { return !scene.Contains(record); });
    for (auto& item : KTShareItem::shareItems()) {
        if (item->IsFromThisGame()) continue;
        // Guest characters aren't sent home here, but their memory comes off the budget first: if
        // they use 150 of 200, things have 50 left. A wearable that isn't on a character is
        // neither listed nor counted.
        if (item->Character())
            usedMemory += item->shareInformations.memorySize;
        else if (!importedThings.Contains(item->shareInformations) &&
                 (item->Above<ICharacter>() || !item->Get<IWearable>()))
            importedThings.data.push_back(item->shareInformations);
    }
    usedMemory = KeepNewest(importedThings.data, usedMemory, memoryBudget);
    LogInfo("Used:" + std::to_string(usedMemory) + "  from " + std::to_string(memoryBudget));

    for (auto& item : KTShareItem::shareItems()) {
        if (!item || item->ImDone() || item->IsFromThisGame()) continue;
        bool mayStay = item->Character() || item->Get<IWearable>() || importedThings.Contains(item->shareInformations);
        if (!mayStay) RunGuarded(item, "going home", [&] { item->DestroyMe(); });
    }
    return importedThings;
}

ListOfSharedItems Travelling::SharedListOfOtherApps() {
    ListOfSharedItems list;
    for (auto& game : GetOtherGamesPath())
        for (auto& record : LoadListOfSharedItems(game / kOwnList).data) list.data.push_back(record);
    return list;
}

void Travelling::CheckIfSharableBelongsToScene() {
    auto ownList = LoadListOfSharedItems(OwnFolder() / kOwnList);
    auto otherLists = SharedListOfOtherApps();
    // A character or thing that is in no app's list was deleted in another app, unless it is new in content.
    auto isDeleted = [&](auto& item) {
        // A thing of this app is new if it comes from the scene itself or wasn't saved yet. An
        // empty own list proves nothing, so then only a record in another app's list makes a thing
        // leave.
        bool isNew = item.IsFromThisGame() && (item.gameObject->sceneOrigin.IsInScene() || !item.IsSaved());
        return !ownList.data.empty() && !isNew;
    };
    for (auto& item : KTShareItem::shareItems()) {
        if (item && !ownList.Contains(item->shareInformations) &&
            (otherLists.Contains(item->shareInformations) || isDeleted(*item)))
            item->LeaveToOtherApp();
    }
    RemoveCharactersSavedElsewhere();
}

void Travelling::DeleteItemFromLists(const Predicate& shouldDelete, AppChoice apps, TempFileHolder& files) {
    for (auto& game : FoldersOf(apps)) {
        auto file = game / kOwnList;
        auto list = ParseList(files.Read(file), file);
        // A list without a match isn't written again.
        if (!std::erase_if(list.data, shouldDelete)) continue;
        bool isWritten = RunGuarded(nullptr, "changing " + file.string(), [&] { files.Write(file, ToJson(list)); });
        // If the folder of another app can't be written, this app must still be able to save.
        if (!isWritten && game == OwnFolder()) throw std::runtime_error("its own list can't be changed");
    }
}

// Doesn't look for duplicates, so SendHome deletes the same records from the lists before it adds
// them here.
void Travelling::AddObjectsToSharableList(const fs::path& game, const List<ShareInformation>& things,
                                          TempFileHolder& files) {
    auto file = game / kOwnList;
    auto json = files.Read(file);
    if (json.empty()) return;  // that app has never saved, so it accepts all things without a list
    auto list = ParseList(json, file);
    list.data.insert(list.data.end(), things.begin(), things.end());
    files.Write(file, ToJson(list));
}
