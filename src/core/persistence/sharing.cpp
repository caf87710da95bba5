#include "core/persistence/sharing.h"

#include <optional>

#include "core/basics/directories.h"
#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/objects/arrivals.h"
#include "core/objects/camera_manager.h"
#include "core/objects/character.h"
#include "core/persistence/carried.h"
#include "core/persistence/failed_starts.h"
#include "core/persistence/shipped_town.h"
#include "core/persistence/static_savers.h"
#include "core/persistence/travelling.h"
#include "engine/animate/running_tween.h"
#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/lifecycle.h"
#include "engine/scene/stay_alive.h"
#include "serialization/assets/runtime_asset_database.h"
#include "serialization/runtime_prefab.h"

namespace fs = std::filesystem;

static const AtReset forgetSharing([] { *KTSharing::Instance() = {}; });

KTSharing* KTSharing::Instance() {
    static auto* sharing = new KTSharing;  // never deleted, because components in originals may use static objects
    return sharing;
}
Saving* Saving::Instance() { return KTSharing::Instance(); }

void KTSharing::SetupSharing() {
    auto& sharedFolder = KTGameManager::SharedFolder();
    if (!assetDatabase)
        assetDatabase = std::make_shared<RuntimeAssetDatabase>(sharedFolder / "assetsData.assets",
                                                               sharedFolder / "assetsData.lock");
    assetDatabase->mayGrow = KTGameManager::Instance()->MaySave();
    std::error_code error;  // on an error, nothing can be saved; the save reports it
    for (auto& folder : {sharedFolder / "SharedObjects", Travelling::OwnFolder() / "Restore"})
        fs::create_directories(folder, error);
    if (DatabaseLock lock(*assetDatabase); lock)  // first, because files of the last save may still be on their way
        RunGuarded(nullptr, "finishing the last save", [&] { TempFileHolder::FinishMove(sharedFolder); });
    RunGuarded(nullptr, "looking at the last starts", [] { FailedStarts::RepairTown(Travelling::OwnFolder()); });
    shippedTown = std::make_shared<ShippedTown>(*assetDatabase);
}

// ---- save

static bool mayCopy = true;           // false when no copy could be made, or when it was killed
static bool haveAssetsGrown = false;  // true until a save has deleted the unused ones

bool KTSharing::Save() {
    auto& game = *KTGameManager::Instance();
    if (!game.enableSharing) return true;
    BackgroundCopy::Stop();  // a save in a copy of the game would be older
    game.hasLastSaveSucceeded = false;
    mayCopy = true;
    if (game.MaySave()) {
        assetDatabase->mayGrow = true;
        auto tryToSave = [&] {
            RunGuarded(nullptr, "saving the town", [&] { game.hasLastSaveSucceeded = SaveTown(); });
        };
        tryToSave();
        // A disk that refuses one write may take the next. After a copy was killed, the game itself saves.
        if (!game.hasLastSaveSucceeded && !assetDatabase->IsBusy()) tryToSave();
    } else {
        LogWarning("The town isn't saved: its disk is full, or can only be read");
    }
    hasLastSaveFailed = !game.hasLastSaveSucceeded;
    return game.hasLastSaveSucceeded;
}

static void SaveStatics(const std::string& lastStates, TempFileHolder& files) {
    SerializationWriter states;
    StaticSaverBase::SaveData(states, BytesOf(lastStates));
    files.Write(StaticSaverBase::File(), states.Bytes());
}

bool KTSharing::SaveTown() {
    DatabaseLock lock(*assetDatabase);
    if (!lock) {
        LogWarning("The town isn't saved: the files of the apps can't be had");
        return false;
    }
    if (loadedTown && isLoadIncomplete) Load();  // otherwise this save would undo changes of sibling apps
    if (!IsTownRead()) {
        LogWarning("The town isn't saved: the one that was saved before hasn't been read yet");
        return false;
    }
    auto importedThings = PauseTown();
    assetDatabase->Commit();  // if the game did it after its copy, it would cut off what the copy has added
    // Asked before the copy is made, because a copy forgets refusals of the disk, and the last size of the assets.
    auto lastStates = ReadShared(StaticSaverBase::File());
    if (!BackgroundCopy::IsCopy()) haveAssetsGrown |= Travelling::HaveAssetsGrown(*assetDatabase);
    // The town is made ready for a restart in a copy, so that all goes on here when the player comes back.
    auto write = [&] {
        PrepareTown();
        if (!WriteTown(importedThings, lastStates)) return false;
        if (haveAssetsGrown)
            RunGuarded(nullptr, "deleting unused assets", [&] { Travelling::DeleteUnusedAssets(*assetDatabase); });
        return true;
    };
    bool isCopied = mayCopy && BackgroundCopy::Run(write);
    mustReopen |= !isCopied;
    mayCopy = isCopied && BackgroundCopy::Await(StayAlive);
    if (!(isCopied ? BackgroundCopy::HasSucceeded() : write())) return false;
    haveAssetsGrown = false;
    shippedTown->OnSaved();
    KTShareItem::FinishSave();
    RunGuarded(nullptr, "adding records", [] { Travelling::AddRecordsOfSavedItems(); });
    if (auto* progress = KTSaveManager::Instance().get()) {
        progress->versioning.lastAppId = Apps::thisApp;
        progress->Save();
    }
    return true;
}

// Raises an event of the save. When a handler fails, the town may be saved as it shouldn't be, so testers are warned.
template <class... Args>
static void Raise(const Event<Args...>& event, std::type_identity_t<Args>... args) {
    std::string errors;
    {
        LogListener listener([&](LogLevel level, const std::string& line) {
            if (level == LogLevel::Error) errors += line + "\n";
        });
        event(args...);
    }
    if (!errors.empty()) LogError("Please stop testing sharing and wait for a bugfix of this error: " + errors);
}

// Puts down what fingers hold, and ends what the player shall not find again. Returns the things of other apps that may
// stay.
ListOfSharedItems KTSharing::PauseTown() {
    FailedStarts::FinishStart(Travelling::OwnFolder());
    for (auto& person : Travelling::Characters())
        if (person) RunGuarded(person, "leaving the menu", [&] { person->Get<ICharacter>()->PullOutFromMenu(); });
    Travelling::DestroyVisitors();
    Travelling::RemoveCharactersSavedElsewhere();
    auto importedThings = Travelling::UpdateOtherObjectsList();
    isPreparingSave = true;
    RunGuarded(nullptr, "letting things go", [] { KTCameraManager::Instance()->DropAllObjects(); });
    Scene::TellPaused();
    isPreparingSave = false;
    return importedThings;
}

// Brings tweens to their end, and those that they begin: a minute passes for them at once. State machines follow.
static void FinishTweens() {
    constexpr int kSteps = 60;
    auto machines = GameObject::FindAll<StateMachineFSM>();
    for (int frames = 1; frames <= kSteps; ++frames) {  // the steps get longer, because most tweens are short
        Tween::Running::AdvanceAll(frames);
        for (auto* machine : machines) machine->HandleEventsNow();
    }
}

// Finishes what a restart would find half done.
void KTSharing::PrepareTown() {
    isPreparingSave = true;
    Arrival::FinishAll();
    FinishTweens();
    if (Arrival::FinishAll()) FinishTweens();  // the end of a tween may have put a thing into a socket
    auto endlessTweens = Tween::Running::all;
    std::erase_if(endlessTweens, [](auto& tween) { return tween->isPaused; });
    for (auto& tween : endlessTweens) tween->isPaused = true;  // they mustn't move what BeforeSave puts at rest
    Raise(onBeforeSave);  // also shows things that couldn't go home and are hidden for a while
    Scene::TellBeforeSave();
    FinishTweens();  // those that scripts have begun just now
    Lifecycle::LeaveOutVanishing();
    for (auto& tween : endlessTweens) tween->isPaused = false;  // when the game itself saves and fails, they go on
    isPreparingSave = false;
}

bool KTSharing::WriteTown(const ListOfSharedItems& importedThings, const std::string& lastStates) {
    double start = Time::SinceStartup();
    TempFileHolder files(KTGameManager::SharedFolder());
    bool isWritten = RunGuarded(nullptr, "saving the rooms", [&] {
        Travelling::SaveSharableObjects(files, *assetDatabase);
        Travelling::SaveLists(importedThings, files);
        KTShareItem::NoteSavedThings();
        SaveGameState(files);
        SaveStatics(lastStates, files);
        Travelling::DeletePrefabsInRestoreFolder(files);
        assetDatabase->Commit();
    });
    Raise<TempFileHolder&>(onAfterSave, files);
    // Otherwise the last save stays as it was.
    if (!isWritten || !RunGuarded(nullptr, "replacing the last save", [&] { files.Move(); })) return false;
    LogInfo("Save:" + std::to_string(Time::SinceStartup() - start));
    return true;
}

bool KTSharing::SaveBeforeLeaving() {
    auto& game = *KTGameManager::Instance();
    game.ShowCoverNow();
    if (Save()) return true;
    ISurroundings::Tell(&ISurroundings::ShowSavingFailed);
    bool wasPaused = std::exchange(game.IsPaused, true);
    game.ApplicationUnpause();  // brings back the people who were put into a room for the save
    game.IsPaused = wasPaused;  // needed if the town is being restored just now: otherwise no later pause would save it
    return false;
}

void KTSharing::SaveGameState(TempFileHolder& files) {
    SerializationWriter writer;
    for (auto* room : KTRoom::All()) {
        if (!room->SaveHierarchy) continue;
        beforeRoomSave(room);
        writer.Clear();
        // Rooms that each load reads again are also changed by other apps.
        AssetDatabase& assets = ShouldLoad(room) ? *assetDatabase : assetDatabase->ForOwnRooms();
        RuntimePrefab::SerializeGameObject(room->SaveHierarchy, writer, assets);
        files.Write(Travelling::FileOf(*room), writer.Bytes());
        afterRoomSave(room);
    }
    CarriedThings::Save(files, assetDatabase->ForOwnRooms());
    shippedTown->WriteRecord(files);
}

// ---- other apps

bool KTSharing::SaveToRestoreFolder(KTShareItem* item) {
    auto home = Travelling::FolderOf(item->shareInformations.originGame);
    if (home.empty()) {
        LogWarning(item->Describe() + " stays: there is no app " + item->shareInformations.originGame);
        return false;
    }
    if (!ChangeFiles([&](auto& files) { Travelling::SendHome(item, home, files, *assetDatabase); })) return false;
    item->SetDone();
    return true;
}

void KTSharing::DeleteCharacter(KTShareItem* character) {
    onDeleteCharacter(character);
    auto isCharacter = [deleted = character->shareInformations](auto& record) { return record == deleted; };
    ChangeFiles([&](auto& files) {
        Travelling::DeleteItemFromLists(isCharacter, Travelling::AppChoice::AllApps, files);
        Travelling::DeleteItemsFromSharable(isCharacter, Travelling::AppChoice::AllApps, files);
    });
}

// Called while somebody plays, so it must be quick.
bool KTSharing::ChangeFiles(const std::function<void(TempFileHolder&)>& change) {
    if (!KTGameManager::Instance()->MaySave()) return false;
    BackgroundCopy::Stop();  // a copy of the game that is saving doesn't know about the change
    DatabaseLock lock(*assetDatabase, std::chrono::milliseconds(500));
    return lock && RunGuarded(nullptr, "changing what the apps share", [&] {
               TempFileHolder files(KTGameManager::SharedFolder());
               change(files);
               assetDatabase->Commit();
               files.Move();
           });
}

// Calls run. An error only goes to the log.
template <class F>
static void RunDeletion(F&& run) {
    try {
        run();
    } catch (const std::exception& problem) {
        LogError(std::string("Error while deleting all datas") + problem.what());
    }
}

void KTSharing::DeleteAllSavesOfGames() {
    auto& sharedFolder = KTGameManager::SharedFolder();
    if (!FrameworkDirectories::IsSharingFolder(sharedFolder)) {
        LogError("No saves are deleted: \"" + sharedFolder.string() + "\" isn't the folder of the apps");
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
    RunDeletion([&] {
        TempFileHolder files(sharedFolder);
        for (auto& file : FilesBelow(sharedFolder))
            if (!isKept(file.lexically_relative(sharedFolder))) RunDeletion([&] { files.Remove(file); });
        files.Move();
    });
    // Last, because if the app is killed here, rooms that still exist would show wrong pictures.
    if (lock) assetDatabase->DeleteExistingDataAndReset();
}
