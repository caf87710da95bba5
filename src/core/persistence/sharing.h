#pragma once
#include <filesystem>
#include <memory>

#include "engine/object/event.h"
#include "engine/scene/game_object.h"

class KTGameManager;
class KTRoom;
class KTSaveManager;
class KTShareItem;
class Restoration;
class RuntimeAssetDatabase;
class ShippedTown;
class TempFileHolder;

// Saves and restores the rooms, and lets characters and their things travel between the sibling apps, which share a
// folder. There is always one, also when sharing is off: then Load only raises onAfterLoad.
class KTSharing {
  public:
    static KTSharing* Instance();

    void SetupSharing();
    void Save(Object* sender);
    // For who is about to leave for another scene. When the town can't be saved the player stays, and is told why.
    bool SaveToLeave();
    // What can't be had just now, because another app keeps it or the disk refuses it, is tried again every few
    // seconds. Until then nothing is saved.
    void Load(Object* sender);
    void DeleteAllSavesOfGames();

    Event<> onBeforeSave;                // raised before components hear BeforeSave, which is all that scripts need
    Event<TempFileHolder&> onAfterSave;  // all is written, nothing has replaced a file yet
    Event<> onBeforeLoad, onAfterLoad;
    // Rooms are read once, when the scene is new. Whoever answers true here has that room read again.
    std::vector<Handler<bool(KTRoom*)>> shouldLoad;

    bool BeforeSave() const { return beforeSave; }  // while onBeforeSave is raised
    bool IsLoading() const { return isLoading; }
    bool IsTownRead() const;  // all that was saved of it, if anything is

    // Sends a thing, with all that it carries, back to the app that it came from; the caller destroys it then. False
    // when it can't go there and has to stay.
    bool SaveToRestoreFolder(KTShareItem* item);
    // Things of this app that come back from another one. A listener is in the list once.
    template <class C, class B>
    void StartListenLoadObjectFromRestore(C* owner, void (B::*method)(KTShareItem*)) {
        onLoadedFromRestore.Remove(owner, method);
        onLoadedFromRestore.Add(owner, method);
    }
    template <class C, class B>
    void StopListenLoadObjectFromRestore(C* owner, void (B::*method)(KTShareItem*)) {
        onLoadedFromRestore.Remove(owner, method);
    }
    // Takes a character that the player deletes out of the files of all apps. The caller destroys it.
    void DeleteCharacter(KTShareItem* character);
    Event<KTShareItem*> onDeleteCharacter;  // for who would make them anew

  private:
    void SaveTown();
    void SaveGameState(TempFileHolder& files);
    void EndStart();
    void CatchUp();
    void DeleteSavesBeforeUpdate(KTSaveManager& progress);
    void LoadTown();
    void LoadGameState(Restoration& restoration);
    // The file that it came from; "" when it stays as it is shipped.
    std::filesystem::path LoadRoom(KTRoom& room, Restoration& restoration);
    bool ShouldLoad(KTRoom* room) const;
    bool Change(const std::function<void(TempFileHolder&)>& change);

    Event<KTShareItem*> onLoadedFromRestore;
    std::shared_ptr<RuntimeAssetDatabase> assetDatabase;  // null before SetupSharing
    std::shared_ptr<ShippedTown> shipped;                 // of the scene
    Ref<KTGameManager> loadedTown;  // whose rooms were read; null again when its scene is left or all saves are deleted
    std::vector<Ref<GameObject>> asShipped;  // rooms without a sound file, until things were exchanged with other apps
    bool beforeSave = false, isLoading = false;
    bool isBehind = false;  // the last load couldn't read everything
    bool isAhead = false;   // the last save couldn't write it
    int loads = 0;
};
