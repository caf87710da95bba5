#pragma once
#include <filesystem>

#include "core/game/temp_files.h"
#include "engine/object/event.h"

class KTShareItem;

// Saves and restores the rooms, in the folder that sibling apps share. There is always one, also when sharing is off.
class KTSharing {
  public:
    static KTSharing* Instance();

    void SetupSharing();
    void Save(Object* sender);
    void Load(Object* sender);
    void DeleteAllSavesOfGames();
    void SaveToRestoreFolder(KTShareItem* item);  // home to its own app; the caller frees the object then

    Event<> onBeforeSave;                // bring everything into the state that shall be saved
    Event<TempFileHolder&> onAfterSave;  // all is written, nothing is committed yet
    Event<> onBeforeLoad, onAfterLoad;
    bool BeforeSave() const { return beforeSave; }  // while onBeforeSave is raised
    bool IsLoading() const { return isLoading; }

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

  private:
    Event<KTShareItem*> onLoadedFromRestore;
    std::filesystem::path myGameDirectory;
    bool initialized = false, beforeSave = false, isLoading = false;
};
