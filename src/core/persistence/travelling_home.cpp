#include <map>

#include "core/game/game_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/persistence/travelling.h"
#include "serialization/runtime_prefab.h"

// A thing that is sent home waits in the folder Restore of its app, as NAME_NUMBER.prefab, until that app has taken it
// in and saved it.

namespace fs = std::filesystem;

namespace {

constexpr auto kEnding = ".prefab";

// A thing that was taken in since the last save, and the time of its file.
struct TakenInThing {
    fs::file_time_type time;
    Ref<GameObject> object;
};
std::map<fs::path, TakenInThing> takenInThings;
const AtReset forgetRestored([] { takenInThings.clear(); });

fs::path RestoreFolder(const fs::path& game) { return game / "Restore"; }

List<fs::path> GetPrefabsToRestore() {
    auto files = FilesBelow(RestoreFolder(Travelling::OwnFolder()));
    std::erase_if(files, [](auto& file) { return file.extension() != kEnding; });
    std::sort(files.begin(), files.end());
    return files;
}

// Destroys the older versions of the things that came back with the object.
void DestroyOlderVersions(const GameObject* object, const List<KTShareItem*>& things) {
    auto isOlder = [&](KTShareItem* item) {
        return !item->transform->IsWithin(object->transform) &&
               std::ranges::any_of(things, [&](auto* t) { return t->shareInformations == item->shareInformations; });
    };
    for (auto& item : KTShareItem::shareItems())
        if (item && isOlder(item)) item->LeaveToOtherApp();
}

void TakeInThing(GameObject* object, const Event<KTShareItem*>& onLoaded) {
    object->transform->SetLocalScale({1, 1, 1});
    auto things = object->AllWithin<KTShareItem>(Inactive::Include);
    DestroyOlderVersions(object, things);
    for (auto* thing : things) thing->shareInformations.currentGame = KTGameManager::Instance()->GameName;
    if (auto character = object->Get<ICharacter>()) character->HandleArrival(false);
    if (auto draggable = object->Get<KTDraggableObject>()) draggable->ResetToInitialPosition();
    if (!things.empty()) onLoaded(things.front());
}

// Writes the thing as if it had been sent home to this app. After the next start it comes back to its present place,
// unless the town is saved before.
void KeepUntilSaved(KTDraggableObject& thing, const std::string& name, TempFileHolder& files, AssetDatabase& assets) {
    auto file = RestoreFolder(Travelling::OwnFolder()) / (name + kEnding);
    while (fs::exists(file)) file.replace_filename("_" + file.filename().string());
    auto homePosition = std::pair(thing.startXPos, thing.startYPos);
    thing.startXPos = thing.WorldPosition().x;
    thing.startYPos = thing.WorldPosition().y;
    SerializationWriter writer;
    RuntimePrefab::SerializeGameObject(thing.gameObject, writer, assets);  // with its present place as its home
    std::tie(thing.startXPos, thing.startYPos) = homePosition;
    files.Write(file, writer.Bytes());
    takenInThings[file] = {fs::last_write_time(files.AddFile(file)), thing.gameObject};
}

}  // namespace

void Travelling::SendHome(KTShareItem* item, const fs::path& homeFolder, TempFileHolder& files, AssetDatabase& assets) {
    List<ShareInformation> things;
    for (auto* thing : item->gameObject->AllWithin<KTShareItem>(Inactive::Include))
        things.push_back(thing->shareInformations);
    auto isAmongThem = [&](auto& record) { return std::find(things.begin(), things.end(), record) != things.end(); };
    // Also from this app's files, otherwise the thing would be back after the next start.
    DeleteItemFromLists(isAmongThem, AppChoice::AllApps, files);
    DeleteItemsFromSharable(isAmongThem, AppChoice::AllApps, files);
    AddObjectsToSharableList(homeFolder, things, files);
    SerializationWriter writer;
    RuntimePrefab::SerializeGameObject(item->gameObject, writer, assets);
    auto name = item->shareInformations.ToString();
    files.Write(RestoreFolder(homeFolder) / (name + kEnding), writer.Bytes());
    things.clear();
    int number = 0;
    for (auto& taken : item->ThingsTakenSinceSave()) {
        KeepUntilSaved(*taken, name + "_" + std::to_string(++number), files, assets);
        for (auto* thing : taken->gameObject->AllWithin<KTShareItem>(Inactive::Include))
            things.push_back(thing->shareInformations);
    }
    DeleteItemFromLists(isAmongThem, AppChoice::AllApps, files);
    AddObjectsToSharableList(OwnFolder(), things, files);
}

void Travelling::LoadPrefabsFromRestore(Restoration& restoration, const Event<KTShareItem*>& onLoaded) {
    for (auto& file : GetPrefabsToRestore()) {
        auto time = fs::last_write_time(file);
        auto takenInBefore = takenInThings.find(file);
        if (takenInBefore != takenInThings.end() && takenInBefore->second.time == time && takenInBefore->second.object)
            continue;
        GameObject* object = nullptr;
        ReadOrSetAside(file, [&](auto bytes) {
            object = RuntimePrefab::DeserializeGameObject(bytes, file, restoration);
            if (!object) throw std::runtime_error(file.string() + " holds nothing");
        });
        if (!object) continue;
        takenInThings[file] = {time, object};
        RunGuarded(object, "coming home", [&] { TakeInThing(object, onLoaded); });
    }
}

void Travelling::DeletePrefabsInRestoreFolder(TempFileHolder& files) {
    std::error_code error;
    for (auto& [file, taken] : takenInThings)
        if (fs::last_write_time(file, error) == taken.time && !error) files.Remove(file);
}
