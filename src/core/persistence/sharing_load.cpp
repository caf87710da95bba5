#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/game/saved_references.h"
#include "core/objects/character.h"
#include "core/objects/pool.h"
#include "core/objects/socket.h"
#include "core/persistence/carried.h"
#include "core/persistence/failed_starts.h"
#include "core/persistence/restored_things.h"
#include "core/persistence/sharing.h"
#include "core/persistence/shipped_town.h"
#include "core/persistence/static_savers.h"
#include "core/persistence/travelling.h"
#include "serialization/assets/runtime_asset_database.h"
#include "serialization/assets/runtime_atlas.h"
#include "serialization/runtime_prefab.h"

// The part of KTSharing that reads the saved town.

namespace fs = std::filesystem;

namespace {

// Tells the log how long the steps of a load take.
class Watch {
  public:
    void Tell(const char* step) {
        double now = Time::SinceStartup();
        LogInfo(step + std::to_string(int((now - stepStart) * 1000)));
        stepStart = now;
    }

  private:
    double stepStart = Time::SinceStartup();
};

// Calls run. True when the disk or the memory refused something: then a later try may succeed. Other errors only go to
// the log.
template <class F>
bool IsRefused(const char* doing, F&& run) {
    bool isRefused = false;
    Guarded(nullptr, doing, [&] {
        try {
            run();
        } catch (const std::exception& problem) {
            isRefused = IsMachineProblem(problem);
            throw;
        }
    });
    return isRefused;
}

}  // namespace

void KTSharing::Load() {
    Ref<KTGameManager> game = KTGameManager::Instance();
    if (!game->enableSharing) {
        onAfterLoad();
        return;
    }
    bool isFirstTry = !isLoadIncomplete;
    DatabaseLock lock(*assetDatabase, std::chrono::seconds(isFirstTry ? 5 : 0));
    isLoadIncomplete = !lock;
    if (lock && IsRefused("reading the town", [&] { LoadChanges(); })) isLoadIncomplete = true;
    if (!game) return;  // the scene begins anew
    shippedTown->WakeUp();
    if (!lock && isFirstTry) onAfterLoad();
    if (!isLoadIncomplete) {
        game->After(0.5f, [this] { ReportGoodStart(); });
        return;
    }
    constexpr float kPause = 5;
    ++incompleteLoads;
    game->After(kPause, [this, thisLoad = incompleteLoads] {
        if (isLoadIncomplete && thisLoad == incompleteLoads) Load();
    });
}

// Waits while a sibling app deletes all saves, because copies that are made then would bring the saves back.
void KTSharing::ReportGoodStart() {
    DatabaseLock lock(*assetDatabase, {});
    if (lock)
        FailedStarts::FinishStart(Travelling::OwnFolder());
    else
        KTGameManager::Instance()->After(0.5f, [this] { ReportGoodStart(); });
}

bool KTSharing::IsTownRead() const {
    return !KTGameManager::Instance()->enableSharing || (loadedTown && !isLoadIncomplete);
}

// The first time, reads the whole town. Later, reads what sibling apps have changed.
void KTSharing::LoadChanges() {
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
    isLoadIncomplete |= IsRefused("restoring the town", [&] {
        if (!loadedTown && progress) DeleteSavesBeforeUpdate(*progress);
        LoadTown();
    });
    watch.Tell("Load:");
    shippedTown->WakeUp();  // if LoadTown hasn't done it
    Scene::TellLoaded();    // before onAfterLoad, because scripts that start now may listen to it
    onAfterLoad();
    isLoading = false;
    watch.Tell("Load : onAfterLoad : ");
}

// The saves of an older build may not fit this one.
void KTSharing::DeleteSavesBeforeUpdate(KTSaveManager& progress) {
    auto& versioning = progress.versioning;
    if (!versioning.IsUpdateInstall()) return;
    if (!versioning.recievedGameUpdates.empty()) {
        LogInfo("Last version :" + std::to_string(versioning.LatestGameBuild()));
        progress.roomInformations.lastRoom.clear();
        DeleteAllSavesOfGames();
    }
    versioning.AddCurrentGameVersion();
    LogInfo("Current version :" + std::to_string(versioning.LatestGameBuild()));
    progress.Save();
}

// In an older build, clothes that were pulled off a person in a sickbed stayed hidden for ever. Shows them again.
static void ShowClothes(KTDraggableObject* thing) {
    auto pictures = thing->Sprites();
    auto* holder = thing->transform->Parent();
    bool isHidden = pictures && !pictures->Active() && thing->Get<IWearable>();
    if (isHidden && holder && !holder->Above<KTSocket>()) pictures->SetActive(true);
}

// Makes all identifiers known to the pool manager, also those of switched-off things, like the things in pools.
static void JoinPools() {
    auto pool = KTPoolManager::Instance();
    if (!pool) return;
    for (auto* identifier : Census::All(TypeOf<KTIdentifier>())) {
        if (identifier->gameObject->GetScene() == Scene::Active())
            pool->AddItem(static_cast<KTIdentifier*>(identifier));
    }
}

// Lets references from outside of the rooms lead to the restored things.
static void AssignReferences() {
    auto identifiers = KTIdentifier::GetIdentifierDictionary();
    RGameObject::AssignAllGameObjects(identifiers);
    AssignMachineVariables(identifiers);
    RComponent::AssignAllComponents(identifiers);
    RShareItem::AssignAll();
}

void KTSharing::LoadTown() {
    Watch watch;
    auto& restoration = shippedTown->BeginLoad();
    RShareItem::AssignAll();  // while the things that content refers to are still there
    bool isFirstLoad = !loadedTown;
    if (isFirstLoad) {
        FailedStarts::BeginStart(Travelling::OwnFolder());
        assetDatabase->LoadContainerDatas(ResourcesContainer::OfContent());
        watch.Tell("Load : LoadContainer : ");
        FailedStarts::ReadNewest(StaticSaverBase::File(), [](auto bytes, auto&) { StaticSaverBase::LoadData(bytes); });
        watch.Tell("Load : LoadStatics : ");
    }
    LoadGameState(restoration);
    if (isLoadIncomplete) return;
    for (auto* room : KTRoom::rooms()) {
        if (!room->SaveHierarchy) continue;
        bool isSaved = !IsLeftAlone(Travelling::FileOf(*room));
        for (auto* thing : room->SaveHierarchy->AllBelow<KTDraggableObject>(Inactive::Include)) {
            thing->belongsToRooms |= isSaved;
            if (isFirstLoad) ShowClothes(thing);
        }
    }
    if (isFirstLoad)
        for (auto& item : KTShareItem::shareItems()) item->MarkAsSaved();
    loadedTown = KTGameManager::Instance();
    isLoadIncomplete |= IsRefused("exchanging things with other apps", [&] {
        Travelling::LoadPrefabsFromRestore(restoration, onLoadedFromRestore);
        Travelling::CheckIfSharableBelongsToScene();
        Travelling::LoadSharableObjects(restoration, roomsAsShipped);
        roomsAsShipped.clear();
        if (FailedStarts::HasMendedFiles()) RestoredThings::BringMissing(restoration);
    });
    shippedTown->MoveHomes();  // also of characters who came just now
    watch.Tell("Load : Loading : ");

    JoinPools();
    AssignReferences();
    for (auto& item : KTShareItem::shareItems()) {
        if (auto character = item ? item->Character() : nullptr)
            Guarded(item, "arriving", [&] { character->OnTownLoaded(); });
    }
    watch.Tell("Load : Assign GameObjects : ");
}

void KTSharing::LoadGameState(Restoration& restoration) {
    AtlassBuilder atlas(1024, 1024);
    RestoredThings restored(restoration);
    CarriedThings carried;
    isLoadIncomplete |= IsRefused("reading the rooms", [&] {
        if (loadedTown)
            ReadChanges(restoration, restored);
        else
            ReadTown(restoration, restored, carried);
    });
    shippedTown->WakeUp();
    restoration.WakeUp();
    shippedTown->MoveHomes();
    carried.Settle();
}

// Reads all rooms, and the things that were outside of them.
void KTSharing::ReadTown(Restoration& restoration, RestoredThings& restored, CarriedThings& carried) {
    roomsAsShipped.clear();
    for (Ref<KTRoom> room : std::vector(KTRoom::rooms())) {
        bool isRead = room && LoadRoom(*room, restoration, restored);
        if (room && !isRead && room->SaveHierarchy) roomsAsShipped.push_back(room->SaveHierarchy);
    }
    FailedStarts::NoteRoom("");
    size_t firstObject = restoration.sleepingObjects.size();
    auto file = FailedStarts::ReadNewest(CarriedThings::File(), [&](auto bytes, auto& from) {
        carried.Load({bytes, from}, restoration, FailedStarts::HasCopy(from));
    });
    restored.NoteSource(file, firstObject);
    restored.DropTwins(carried);
    restored.DropShipped();
}

// Reads the rooms that sibling apps change, too. After a failed save, this app's own changes are newer.
void KTSharing::ReadChanges(Restoration& restoration, RestoredThings& restored) {
    for (Ref<KTRoom> room : std::vector(KTRoom::rooms()))
        if (room && !isSaveIncomplete && ShouldLoad(room)) LoadRoom(*room, restoration, restored);
    FailedStarts::NoteRoom("");
    restored.LeaveOutTravellers();
    restored.DropShipped();
}

// False when the room stays as it is.
bool KTSharing::LoadRoom(KTRoom& room, Restoration& restoration, RestoredThings& restored) {
    FailedStarts::NoteRoom(room.RoomTag.RoomName);
    std::error_code missing;
    if (ShouldLoad(&room) && !fs::exists(Travelling::FileOf(room), missing)) return false;  // an app has deleted it
    size_t firstObject = restoration.sleepingObjects.size();
    auto source = FailedStarts::ReadNewest(Travelling::FileOf(room), [&](auto bytes, const fs::path& file) {
        LogInfo("Loading" + file.string());
        auto* loaded =
            RuntimePrefab::DeserializeAsleep({bytes, file}, restoration, room.transform, FailedStarts::HasCopy(file));
        if (!loaded) throw std::runtime_error(file.string() + " holds no room");
        if (file != Travelling::FileOf(room) && !FailedStarts::HasCrashedAgain()) restoration.UseEditsOfCopies();
        restoration.TakeLackingValues(room.SaveHierarchy);  // only now, because the file was read without an error
        room.SaveHierarchy = loaded;
    });
    if (source.empty()) return false;
    restored.NoteSource(source, firstObject);
    return true;
}

bool KTSharing::ShouldLoad(KTRoom* room) const {
    return std::ranges::any_of(shouldLoad, [&](auto& handler) {
        bool answer = false;
        return handler.Owner() && Guarded(handler.Owner(), "choosing rooms", [&] { answer = handler(room); }) && answer;
    });
}
