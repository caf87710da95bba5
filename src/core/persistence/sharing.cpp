#include "core/persistence/sharing.h"

#include <optional>
#include <set>

#include "core/game/debug_log.h"
#include "core/game/directories.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/surroundings.h"
#include "core/objects/character.h"
#include "core/objects/pool.h"
#include "core/objects/socket.h"
#include "core/persistence/carried.h"
#include "core/persistence/failed_starts.h"
#include "core/persistence/restored_things.h"
#include "core/persistence/save_manager.h"
#include "core/persistence/saved_references.h"
#include "core/persistence/shipped_town.h"
#include "core/persistence/static_savers.h"
#include "core/persistence/travelling.h"
#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/scene/content.h"
#include "serialization/assets/runtime_asset_database.h"
#include "serialization/assets/runtime_atlas.h"
#include "serialization/runtime_prefab.h"

namespace fs = std::filesystem;

static const AtReset forgetSharing([] { *KTSharing::Instance() = {}; });

namespace {

fs::path StaticsFile() { return Travelling::OwnFolder() / "Other.data"; }

// Tells the log how long the steps of a load take.
class Watch {
  public:
    void Tell(const char* step) {
        double now = Time::SinceStartup();
        KTCDebugLogDisplayer::OwnPrinter(step + std::to_string(int((now - std::exchange(last, now)) * 1000)));
    }

  private:
    double last = Time::SinceStartup();
};

// Calls run. False when the disk or the memory refused something, because a later try may succeed. Other errors only go
// to the log.
template <class F>
bool CanBeHad(const char* doing, F&& run) {
    bool isRefused = false;
    Guarded(nullptr, doing, [&] {
        try {
            run();
        } catch (const std::exception& problem) {
            isRefused = IsOfMachine(problem);
            throw;
        }
    });
    return !isRefused;
}

}  // namespace

KTSharing* KTSharing::Instance() {
    static auto* sharing = new KTSharing;  // never deleted, because components in originals may use static objects
    return sharing;
}

void KTSharing::SetupSharing() {
    auto& shared = KTGameManager::SharedFolder();
    if (!assetDatabase)
        assetDatabase =
            std::make_shared<RuntimeAssetDatabase>(shared / "assetsData.assets", shared / "assetsData.lock");
    assetDatabase->mayGrow = KTGameManager::Instance()->MaySave();
    std::error_code error;  // on an error, nothing can be saved; the save reports it
    for (auto& folder : {shared / "SharedObjects", Travelling::OwnFolder() / "Restore"})
        fs::create_directories(folder, error);
    Guarded(nullptr, "looking at the last starts", [] { FailedStarts::Mend(Travelling::OwnFolder()); });
    shipped = std::make_shared<ShippedTown>(*assetDatabase);
}

// --------------------------------------------------------------------------------------------------------------- save

void KTSharing::Save(Object*) {
    auto& game = *KTGameManager::Instance();
    if (!game.enableSharing) return;
    BackgroundCopy::Stop();  // a save in a copy of the game would be older
    game.isSaved = false;
    if (!game.MaySave()) {
        isSaveIncomplete = true;
        LogWarning("The town isn't saved: there is no room for it");
        return;
    }
    assetDatabase->mayGrow = true;
    int tries = 0;
    constexpr int kMost = 2;  // a disk that has refused one write may take the next
    do Guarded(nullptr, "saving the town", [&] { SaveTown(); });
    while (!game.isSaved && !assetDatabase->IsBusy() && ++tries < kMost);
    isSaveIncomplete = !game.isSaved;
}

void KTSharing::SaveTown() {
    DatabaseLock lock(*assetDatabase);
    if (!lock) {
        LogWarning("The town isn't saved: the files of the apps can't be had");
        return;
    }
    if (loadedTown && isLoadIncomplete) Load(nullptr);  // otherwise this save would undo changes of sibling apps
    if (!loadedTown || isLoadIncomplete) {
        LogWarning("The town isn't saved: the one that was saved before hasn't been read yet");
        return;
    }
    FailedStarts::End(Travelling::OwnFolder());
    for (auto& item : KTShareItem::shareItems()) {
        if (auto character = item ? item->Character() : nullptr)
            Guarded(item, "leaving the menu", [&] { character->PullOutFromMenu(); });
    }
    Travelling::DestroyVisitors();
    Travelling::LeaveToOthers();
    auto imported = Travelling::UpdateOtherObjectsList();
    beforeSave = true;
    onBeforeSave();  // also shows things that couldn't go home and are hidden for a while
    Scene::TellBeforeSave();
    beforeSave = false;
    KTShareItem::NoteLoads();

    double start = Time::SinceStartup();
    TempFileHolder files(KTGameManager::SharedFolder());
    bool isWritten = Guarded(nullptr, "saving the rooms", [&] {
        Travelling::SaveSharableObjects(files, *assetDatabase);
        Travelling::SaveLists(imported, files);
        SaveGameState(files);
        SerializationWriter statics;
        auto last = ReadShared(StaticsFile());
        StaticSaverBase::SaveData(statics, {reinterpret_cast<const uint8_t*>(last.data()), last.size()});
        files.Write(StaticsFile(), statics.Bytes());
        Travelling::DeletePrefabsInRestoreFolder(files);
        assetDatabase->Commit();
    });
    onAfterSave(files);
    if (!isWritten) return;  // the last save stays as it was
    if (auto* progress = KTSaveManager::Instance().get()) {
        progress->versioning.lastAppId = Apps::own;
        progress->Save();
    }
    if (!Guarded(nullptr, "replacing the last save", [&] { files.Move(); })) return;
    KTGameManager::Instance()->isSaved = true;
    shipped->IsSaved();
    KTShareItem::LoadsAreSaved();
    Guarded(nullptr, "making the shared assets fewer", [&] { Travelling::DropUnusedAssets(*assetDatabase); });
    KTCDebugLogDisplayer::OwnPrinter("Save:" + std::to_string(Time::SinceStartup() - start));
}

bool KTSharing::SaveToLeave() {
    Save(nullptr);
    auto& game = *KTGameManager::Instance();
    if (game.isSaved) return true;
    ISurroundings::Tell(&ISurroundings::TellUnsaved);
    const bool wasPaused = std::exchange(game.IsPaused, true);
    game.ApplicationUnpause();  // brings back the people who were put into a room for the save
    game.IsPaused = wasPaused;  // needed if the town is being restored just now: otherwise no later pause would save it
    return false;
}

void KTSharing::SaveGameState(TempFileHolder& files) {
    SerializationWriter writer;
    for (auto* room : KTRoom::rooms()) {
        if (!room->SaveHierarchy) continue;
        writer.Clear();
        // Rooms that each load reads again are also changed by other apps.
        AssetDatabase& assets = ShouldLoad(room) ? *assetDatabase : assetDatabase->ForOwnRooms();
        RuntimePrefab::SerializeGameObject(room->SaveHierarchy, writer, assets);
        files.Write(Travelling::FileOf(*room), writer.Bytes());
    }
    CarriedThings::Save(files, assetDatabase->ForOwnRooms());
    shipped->Record(files);
}

// --------------------------------------------------------------------------------------------------------------- load

void KTSharing::Load(Object*) {
    Ref<KTGameManager> game = KTGameManager::Instance();
    if (!game->enableSharing) {
        onAfterLoad();
        return;
    }
    bool isFirstTry = !isLoadIncomplete;
    DatabaseLock lock(*assetDatabase, std::chrono::seconds(isFirstTry ? 5 : 0));
    isLoadIncomplete = !lock;
    if (lock && !CanBeHad("reading the town", [&] { CatchUp(); })) isLoadIncomplete = true;
    if (!game) return;  // the scene begins anew
    shipped->WakeUp();
    if (!lock && isFirstTry) onAfterLoad();
    if (!isLoadIncomplete) {
        game->After(0.5f, [this] { EndStart(); });
        return;
    }
    constexpr float kLater = 5;
    game->After(kLater, [this, load = ++loads] {
        if (isLoadIncomplete && load == loads) Load(nullptr);
    });
}

// Waits while a sibling app deletes all saves, because copies that are made then would bring the saves back.
void KTSharing::EndStart() {
    DatabaseLock lock(*assetDatabase, {});
    if (lock)
        FailedStarts::End(Travelling::OwnFolder());
    else
        KTGameManager::Instance()->After(0.5f, [this] { EndStart(); });
}

bool KTSharing::IsTownRead() const {
    return !KTGameManager::Instance()->enableSharing || (loadedTown && !isLoadIncomplete);
}

void KTSharing::CatchUp() {
    Watch watch;
    TempFileHolder::FinishMove(KTGameManager::SharedFolder());
    auto* progress = KTSaveManager::Instance().get();
    if (progress) progress->Load();
    watch.Tell("Load : KTSaveManager.Instance.Load : ");
    if (loadedTown && progress && progress->HasChangedHands()) {
        progress->FollowReset();
        loadedTown = nullptr;
        Scene::Load(KTGameManager::Instance()->gameObject->GetScene()->name);
        return;
    }
    isLoading = true;
    onBeforeLoad();
    watch.Tell("Load : onBeforeLoad : ");
    isLoadIncomplete |= !CanBeHad("restoring the town", [&] {
        if (!loadedTown && progress) DeleteSavesBeforeUpdate(*progress);
        LoadTown();
    });
    watch.Tell("Load:");
    shipped->WakeUp();    // if LoadTown hasn't done it
    Scene::TellLoaded();  // before onAfterLoad, because scripts that start now may listen to it
    onAfterLoad();
    isLoading = false;
    watch.Tell("Load : onAfterLoad : ");
}

// The saves of an older build may not fit this one.
void KTSharing::DeleteSavesBeforeUpdate(KTSaveManager& progress) {
    auto& versioning = progress.versioning;
    if (!versioning.IsUpdateInstall()) return;
    if (!versioning.recievedGameUpdates.empty()) {
        KTCDebugLogDisplayer::OwnPrinter("Last version :" + std::to_string(versioning.LatestGameBuild()));
        progress.roomInformations.lastRoom.clear();
        DeleteAllSavesOfGames();
    }
    versioning.AddCurrentGameVersion();
    KTCDebugLogDisplayer::OwnPrinter("Current version :" + std::to_string(versioning.LatestGameBuild()));
    progress.Save();
}

// In an older build, clothes that were pulled off a person in a sickbed stayed hidden for ever. Shows them again.
static void ShowClothes(KTDraggableObject* thing) {
    auto pictures = thing->Sprites();
    auto* place = thing->transform->Parent();
    bool isHidden = pictures && !pictures->Active() && thing->Get<IWearable>();
    if (isHidden && place && !place->Above<KTSocket>()) pictures->SetActive(true);
}

// Makes all identifiers known to the pool manager, also those of switched-off things, like the things in pools.
static void JoinPools() {
    auto pool = KTPoolManager::Instance();
    for (auto* identifier : Census::All(TypeOf<KTIdentifier>())) {
        if (pool && identifier->gameObject->GetScene() == Scene::Active())
            pool->AddItem(static_cast<KTIdentifier*>(identifier));
    }
}

void KTSharing::LoadTown() {
    Watch watch;
    auto& restoration = shipped->Load();
    RShareItem::AssignAll();  // while the things that content refers to are still there
    if (!loadedTown) {
        FailedStarts::Begin(Travelling::OwnFolder());
        assetDatabase->LoadContainerDatas(ResourcesContainer::OfContent());
        watch.Tell("Load : LoadContainer : ");
        FailedStarts::ReadNewest(StaticsFile(), [](auto bytes, auto&) { StaticSaverBase::LoadData(bytes); });
        watch.Tell("Load : LoadStatics : ");
    }
    LoadGameState(restoration);
    if (isLoadIncomplete) return;
    for (auto* room : KTRoom::rooms()) {
        if (room->SaveHierarchy)
            for (auto* thing : room->SaveHierarchy->AllBelow<KTDraggableObject>(Inactive::Include)) {
                thing->belongsToRooms |= !IsLeftAlone(Travelling::FileOf(*room));
                if (!loadedTown) ShowClothes(thing);
            }
    }
    if (!loadedTown) {
        KTShareItem::NoteLoads();
        KTShareItem::LoadsAreSaved();
    }
    loadedTown = KTGameManager::Instance();
    isLoadIncomplete |= !CanBeHad("exchanging things with other apps", [&] {
        Travelling::LoadPrefabsFromRestore(restoration, onLoadedFromRestore);
        Travelling::CheckIfSharableBelongsToScene();
        Travelling::LoadSharableObjects(restoration, asShipped);
        asShipped.clear();
        if (FailedStarts::IsMended()) RestoredThings::BringMissing(restoration);
    });
    shipped->MoveHomes();  // also of characters who came just now
    watch.Tell("Load : Loading : ");

    JoinPools();
    auto identifiers = KTIdentifier::GetIdentifierDictionary();
    RGameObject::AssignAllGameObjects(identifiers);
    AssignMachineVariables(identifiers);
    RComponent::AssignAllComponents(identifiers);
    RShareItem::AssignAll();
    for (auto& item : KTShareItem::shareItems()) {
        if (auto character = item ? item->Character() : nullptr)
            Guarded(item, "arriving", [&] { character->OnTownLoaded(); });
    }
    watch.Tell("Load : Assign GameObjects : ");
}

void KTSharing::LoadGameState(Restoration& restoration) {
    AtlassBuilder atlas(1024, 1024);
    if (!loadedTown) asShipped.clear();
    auto present = GameObject::FindAll<KTDraggableObject>(Inactive::Include);
    std::vector<Ref<KTDraggableObject>> things(present.begin(), present.end());
    RestoredThings restored(restoration);
    CarriedThings carried;
    isLoadIncomplete |= !CanBeHad("reading the rooms", [&] {
        for (Ref<KTRoom> room : std::vector(KTRoom::rooms())) {
            if (!room || (loadedTown && (isSaveIncomplete || !ShouldLoad(room)))) continue;
            const size_t first = restoration.asleep.size();
            if (auto file = LoadRoom(*room, restoration); !file.empty())
                restored.CameFrom(file, first);
            else if (!loadedTown && room->SaveHierarchy)
                asShipped.push_back(room->SaveHierarchy);
        }
        FailedStarts::Reading("");
        if (!loadedTown) {
            const size_t first = restoration.asleep.size();
            auto file = FailedStarts::ReadNewest(CarriedThings::File(), [&](auto bytes, auto& from) {
                carried.Load({bytes, from}, restoration, FailedStarts::HasCopy(from));
            });
            restored.CameFrom(file, first);
            restored.DropTwins(carried);
        }
        restored.DropShipped(things, !loadedTown);
    });
    shipped->WakeUp();
    restoration.WakeUp();
    shipped->MoveHomes();
    carried.Settle();
}

fs::path KTSharing::LoadRoom(KTRoom& room, Restoration& restoration) {
    FailedStarts::Reading(room.RoomTag.RoomName);
    std::error_code missing;
    if (ShouldLoad(&room) && !fs::exists(Travelling::FileOf(room), missing)) return {};  // deleted by an app on purpose
    return FailedStarts::ReadNewest(Travelling::FileOf(room), [&](auto bytes, const fs::path& file) {
        KTCDebugLogDisplayer::OwnPrinter("Loading" + file.string());
        auto* loaded =
            RuntimePrefab::DeserializeAsleep({bytes, file}, restoration, room.transform, FailedStarts::HasCopy(file));
        if (!loaded) throw std::runtime_error(file.string() + " holds no room");
        if (file != Travelling::FileOf(room) && !FailedStarts::HasCrashedAgain()) restoration.ComesFromCopy();
        restoration.Replace(room.SaveHierarchy);  // only now, because the file was read without an error
        room.SaveHierarchy = loaded;
    });
}

bool KTSharing::ShouldLoad(KTRoom* room) const {
    return std::any_of(shouldLoad.begin(), shouldLoad.end(), [&](auto& asked) {
        bool answer = false;
        return asked.Owner() && Guarded(asked.Owner(), "choosing rooms", [&] { answer = asked(room); }) && answer;
    });
}

// ------------------------------------------------------------------------------------------------------- other apps

bool KTSharing::SaveToRestoreFolder(KTShareItem* item) {
    auto home = Travelling::FolderOf(item->shareInformations.originGame);
    if (home.empty()) {
        LogWarning(item->Describe() + " stays: there is no app " + item->shareInformations.originGame);
        return false;
    }
    if (!Change([&](auto& files) { Travelling::SendHome(item, home, files, *assetDatabase); })) return false;
    item->SetDone();
    return true;
}

void KTSharing::DeleteCharacter(KTShareItem* character) {
    onDeleteCharacter(character);
    auto isIt = [record = character->shareInformations](auto& other) { return other == record; };
    Change([&](auto& files) {
        Travelling::DeleteItemFromLists(isIt, files, true);
        Travelling::DeleteItemsFromSharable(isIt, files, true);
    });
}

// Called while somebody plays, so it must be quick.
bool KTSharing::Change(const std::function<void(TempFileHolder&)>& change) {
    if (!KTGameManager::Instance()->MaySave()) return false;
    BackgroundCopy::Stop();  // a copy of the game that is saving doesn't know about the change
    DatabaseLock lock(*assetDatabase, std::chrono::milliseconds(500));
    return lock && Guarded(nullptr, "changing what the apps share", [&] {
               TempFileHolder files(KTGameManager::SharedFolder());
               change(files);
               assetDatabase->Commit();
               files.Move();
           });
}

void KTSharing::DeleteAllSavesOfGames() {
    auto& shared = KTGameManager::SharedFolder();
    if (!FrameworkDirectories::IsSharingFolder(shared)) {
        LogError("No saves are deleted: \"" + shared.string() + "\" isn't the folder of the apps");
        return;
    }
    BackgroundCopy::Stop();            // a copy of the game would save the old town again
    std::optional<DatabaseLock> lock;  // without sharing there is only this app's own folder
    if (KTGameManager::Instance()->enableSharing && !lock.emplace(*assetDatabase)) return;
    if (auto* progress = KTSaveManager::Instance().get()) {
        ++progress->commonData.lastReset;  // the other apps see it and start anew
        progress->FollowReset();
    }
    loadedTown = nullptr;
    StaticSaverBase::LoadData({});  // forgets states that still wait for their savers
    auto isKept = [](const std::string& path) {
        return path.ends_with("Save.json") || path.ends_with(".lock") || path.ends_with(".assets") ||
               path.ends_with(".zrw") || path.find("lvk_") != path.npos;
    };
    // Deletes the files like a save does: if the app is killed meanwhile, the next start finishes it.
    constexpr auto kDoing = "deleting all datas";
    Guarded(nullptr, kDoing, [&] {
        TempFileHolder files(shared);
        for (auto& file : FilesBelow(shared))
            if (!isKept(file.lexically_relative(shared))) Guarded(nullptr, kDoing, [&] { files.Remove(file); });
        files.Move();
    });
    // Last, because if the app is killed here, rooms that still exist would show wrong pictures.
    if (lock) assetDatabase->DeleteExistingDataAndReset();
}
