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
#include "engine/scene/stay_alive.h"
#include "serialization/assets/runtime_asset_database.h"
#include "serialization/assets/runtime_atlas.h"
#include "serialization/runtime_prefab.h"

// The part of KTSharing that reads the saved town.

namespace fs = std::filesystem;

namespace {

// Tells the log how long the steps of a load take.
class StepTimer {
  public:
    void LogStep(const char* step) {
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
bool RunNeedsRetry(const char* doing, F&& run) {
    bool needsRetry = false;
    RunGuarded(nullptr, doing, [&] {
        try {
            run();
        } catch (const std::exception& problem) {
            needsRetry = IsDeviceProblem(problem);
            throw;
        }
    });
    return needsRetry;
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
    if (lock && RunNeedsRetry("reading the town", [&] { LoadChanges(); })) isLoadIncomplete = true;
    if (!game) return;  // the scene begins anew
    shippedTown->ActivateWaitingParts();
    if (!lock && isFirstTry) onAfterLoad();
    if (!isLoadIncomplete) {
        game->After(0.5f, [this] { ReportGoodStart(); });
        return;
    }
    constexpr float kPause = 5;
    ++incompleteLoadCount;
    game->After(kPause, [this, thisLoad = incompleteLoadCount] {
        if (isLoadIncomplete && thisLoad == incompleteLoadCount) Load();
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

// Hides the old scene until the new one takes its place. If the new scene can't be built, the old one is seen again.
static void KeepCover() {
    Ref<KTGameManager> game = KTGameManager::Instance();
    Ref<GameObject> cover = std::exchange(game->loadObject, nullptr);  // or the game manager would switch the cover off
    if (!cover) return;
    game->After(0.1f, [game, cover] {
        game->loadObject = cover;
        cover->SetActive(false);
    });
}

// The first time, reads the whole town. Later, reads what sibling apps have changed.
void KTSharing::LoadChanges() {
    StepTimer timer;
    TempFileHolder::FinishMove(KTGameManager::SharedFolder());
    auto* progress = KTSaveManager::Instance().get();
    if (progress) progress->Load();
    timer.LogStep("Load : KTSaveManager.Instance.Load : ");
    bool isReset = loadedTown && progress && progress->WasChangedByOtherApp();
    if (isReset) progress->FollowReset();
    if (isReset || (loadedTown && mustReopen && !hasLastSaveFailed)) {
        loadedTown = nullptr;
        KeepCover();
        Scene::Load(KTGameManager::Instance()->gameObject->GetScene()->name);
        return;
    }
    isLoading = true;
    onBeforeLoad();
    timer.LogStep("Load : onBeforeLoad : ");
    isLoadIncomplete |= RunNeedsRetry("restoring the town", [&] {
        if (!loadedTown && progress) DeleteSavesBeforeUpdate(*progress);
        LoadTown();
    });
    timer.LogStep("Load:");
    shippedTown->ActivateWaitingParts();  // if LoadTown hasn't done it
    Scene::TellLoaded();                  // before onAfterLoad, because scripts that start now may listen to it
    onAfterLoad();
    isLoading = false;
    timer.LogStep("Load : onAfterLoad : ");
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
static void ShowHiddenClothes() {
    for (auto* room : KTRoom::All()) {
        if (!room->SaveHierarchy) continue;
        for (auto* thing : room->SaveHierarchy->AllWithin<KTDraggableObject>(Inactive::Include)) {
            auto pictures = thing->Sprites();
            auto holder = thing->transform->Parent();
            bool isHidden = pictures && !pictures->Active() && thing->Get<IWearable>();
            if (isHidden && holder && !holder->Above<KTSocket>()) pictures->SetActive(true);
        }
    }
}

// Makes all identifiers known to the pool manager, also those of switched-off things, like the things in pools.
static void AddIdentifiersToPool() {
    auto pool = KTPoolManager::Instance();
    if (!pool) return;
    for (auto* identifier : ComponentIndex::All(TypeOf<KTIdentifier>())) {
        if (identifier->gameObject->GetScene() == Scene::Active())
            pool->AddItem(static_cast<KTIdentifier*>(identifier));
    }
}

// Lets references from outside of the rooms lead to the restored things.
static void AssignReferences(const ShippedTown& shippedTown) {
    auto identifiers = KTIdentifier::GetIdentifierDictionary();
    shippedTown.AddNewNumbers(identifiers);
    RGameObject::AssignAllGameObjects(identifiers);
    AssignMachineVariables(identifiers);
    RComponent::AssignAllComponents(identifiers);
    RShareItem::AssignAll();
}

// Notes which things were restored together with their rooms.
static void MarkThingsOfRooms() {
    for (auto* room : KTRoom::All()) {
        if (!room->SaveHierarchy || IsRefusedByDisk(Travelling::FileOf(*room))) continue;
        for (auto* thing : room->SaveHierarchy->AllWithin<KTDraggableObject>(Inactive::Include))
            thing->belongsToRooms = true;
    }
}

static void GreetCharacters() {
    for (auto& person : Travelling::Characters())
        if (person) RunGuarded(person, "arriving", [&] { person->Get<ICharacter>()->OnTownLoaded(); });
}

void KTSharing::LoadTown() {
    StepTimer timer;
    auto& restoration = shippedTown->CurrentRestoration();
    RShareItem::AssignAll();  // while the things that content refers to are still there
    bool isFirstLoad = !loadedTown;
    if (isFirstLoad) {
        areOwnPeopleHere = mustReopen = false;
        FailedStarts::BeginStart(Travelling::OwnFolder());
        assetDatabase->LoadContainerDatas(ResourcesContainer::OfContent());
        timer.LogStep("Load : LoadContainer : ");
        FailedStarts::ReadNewest(StaticSaverBase::File(), [&](auto bytes, auto&) {
            StaticSaverBase::LoadData(bytes, shippedTown->IsUpdated());
        });
        timer.LogStep("Load : LoadStatics : ");
    }
    LoadGameState(restoration);
    if (isLoadIncomplete) return;
    MarkThingsOfRooms();
    if (isFirstLoad) {
        ShowHiddenClothes();
        for (auto& item : KTShareItem::shareItems()) item->MarkAsSaved();
    }
    loadedTown = KTGameManager::Instance();
    isLoadIncomplete |= RunNeedsRetry("exchanging things with other apps", [&] { ExchangeThings(restoration); });
    shippedTown->MoveHomes();  // also of characters who came just now
    timer.LogStep("Load : Loading : ");

    AddIdentifiersToPool();
    AssignReferences(*shippedTown);
    GreetCharacters();
    timer.LogStep("Load : Assign GameObjects : ");
}

void KTSharing::ExchangeThings(Restoration& restoration) {
    Travelling::LoadPrefabsFromRestore(restoration, onLoadedFromRestore);
    Travelling::CheckIfSharableBelongsToScene();
    // Later, all own characters are here, also those who have only woken up in the copy that was saved.
    auto apps = areOwnPeopleHere ? Travelling::AppChoice::OtherApps : Travelling::AppChoice::AllApps;
    Travelling::LoadSharableObjects(apps, restoration, roomsAsShipped);
    areOwnPeopleHere = true;
    roomsAsShipped.clear();
    if (FailedStarts::HasFoundDamage()) RestoredThings::BringBackMissing(restoration);
    if (shippedTown->IsUpdated() || FailedStarts::HasFoundDamage())
        RestoredThings::BringBackFromRemovedRooms(restoration);
}

void KTSharing::LoadGameState(Restoration& restoration) {
    AtlassBuilder atlas(1024, 1024);
    RestoredThings restored(restoration);
    CarriedThings carried;
    isLoadIncomplete |= RunNeedsRetry("reading the rooms", [&] {
        if (loadedTown)
            ReadChanges(restoration, restored);
        else
            ReadTown(restoration, restored, carried);
    });
    shippedTown->ActivateWaitingParts();
    restoration.WakeUp();
    shippedTown->MoveHomes();
    carried.Settle();
}

// Reads all rooms, and the things that were outside of them.
void KTSharing::ReadTown(Restoration& restoration, RestoredThings& restored, CarriedThings& carried) {
    roomsAsShipped.clear();
    for (Ref<KTRoom> room : KTRoom::All()) {
        bool isRead = room && LoadRoom(*room, restoration, restored);
        if (room && !isRead && room->SaveHierarchy) roomsAsShipped.push_back(room->SaveHierarchy);
        StayAlive();
    }
    FailedStarts::SetRoomBeingRead("");
    size_t firstObjectIndex = restoration.SleepingObjects().size();
    auto file = FailedStarts::ReadNewest(CarriedThings::File(), [&](auto bytes, auto& from) {
        carried.Load({bytes, from.native()}, restoration, FailedStarts::HasGoodCopy(from));
    });
    restored.AddSource(file, firstObjectIndex);
    restored.DestroyTwins(carried);
    restored.DestroyShippedTwins();
}

// Reads the rooms that sibling apps change, too. After a failed save, this app's own changes are newer.
void KTSharing::ReadChanges(Restoration& restoration, RestoredThings& restored) {
    for (Ref<KTRoom> room : KTRoom::All())
        if (room && !hasLastSaveFailed && ShouldLoad(room)) LoadRoom(*room, restoration, restored);
    FailedStarts::SetRoomBeingRead("");
    restored.LeaveOutTravellers();
    restored.DestroyShippedTwins();
}

// False when the room stays as it is.
bool KTSharing::LoadRoom(KTRoom& room, Restoration& restoration, RestoredThings& restored) {
    if (!room.SaveHierarchy) return false;  // an older content may have saved it
    FailedStarts::SetRoomBeingRead(Travelling::FileOf(room));
    std::error_code error;
    if (ShouldLoad(&room) && !fs::exists(Travelling::FileOf(room), error)) return false;  // an app has deleted it
    size_t firstObjectIndex = restoration.SleepingObjects().size();
    auto loadedFile = FailedStarts::ReadNewest(Travelling::FileOf(room), [&](auto bytes, const fs::path& file) {
        LogInfo("Loading" + file.string());
        auto* loaded =
            RuntimePrefab::DeserializeAsleep({bytes, file.native()}, restoration,
                                             room.SaveHierarchy->transform->Parent(), FailedStarts::HasGoodCopy(file));
        if (!loaded) throw std::runtime_error(file.string() + " holds no room");
        if (file != Travelling::FileOf(room) && !FailedStarts::HasCrashedAgain()) restoration.UseEditsSinceCopies();
        // Only now, because the file was read without an error.
        GameObject* shipped = room.SaveHierarchy;
        restoration.TakeMissingValues(shipped);
        DestroyNow(shipped);
        room.SaveHierarchy = loaded;
    });
    if (loadedFile.empty()) return false;
    restored.AddSource(loadedFile, firstObjectIndex);
    return true;
}

bool KTSharing::ShouldLoad(KTRoom* room) const {
    return std::ranges::any_of(shouldLoad, [&](auto& handler) {
        bool answer = false;
        return handler.Owner() && RunGuarded(handler.Owner(), "choosing rooms", [&] { answer = handler(room); }) &&
               answer;
    });
}
