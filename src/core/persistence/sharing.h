#pragma once
#include <memory>

#include "core/basics/saving.h"
#include "engine/scene/game_object.h"

class CarriedThings;
class KTGameManager;
class KTRoom;
class KTSaveManager;
class Restoration;
class RestoredThings;
class RuntimeAssetDatabase;
class ShippedTown;
class TempFileHolder;
struct ListOfSharedItems;

// Saves and restores the rooms, and lets characters and their things travel between the sibling apps, which share a
// folder. There is always one, also when sharing is off: then Load only raises onAfterLoad.
class KTSharing : public Saving {
  public:
    static KTSharing* Instance();

    void SetupSharing() override;
    bool Save() override;
    // Call it before you load another scene. False when the town can't be saved: the player is told, and must stay.
    bool SaveBeforeLeaving();
    void Load() override;
    void DeleteAllSavesOfGames() override;

    // In the copy that saves. The new files don't replace the old ones yet. Also raised when they couldn't be written.
    Event<TempFileHolder&> onAfterSave;
    Event<KTRoom*> beforeRoomSave, afterRoomSave;  // for each room that is written
    // Rooms are read once, when the scene is new. When a handler returns true, each Load reads that room again.
    List<Handler<bool(KTRoom*)>> shouldLoad;

    bool BeforeSave() const { return IsPreparingSave(); }
    bool IsTownRead() const;  // everything that was saved is read, or sharing is off

    bool SaveToRestoreFolder(KTShareItem* item) override;
    // Removes a character that the player deletes from the files of all apps. The caller destroys the object.
    void DeleteCharacter(KTShareItem* character);
    Event<KTShareItem*> onDeleteCharacter;  // for scripts that would create the character again

  private:
    bool SaveTown();
    ListOfSharedItems PauseTown();
    void PrepareTown();
    bool WriteTown(const ListOfSharedItems& importedThings, const std::string& lastStates);
    void SaveGameState(TempFileHolder& files);
    void ReportGoodStart();
    void LoadChanges();
    void DeleteSavesBeforeUpdate(KTSaveManager& progress);
    void LoadTown();
    void ExchangeThings(Restoration& restoration);
    void LoadGameState(Restoration& restoration);
    void ReadTown(Restoration& restoration, RestoredThings& restored, CarriedThings& carried);
    void ReadChanges(Restoration& restoration, RestoredThings& restored);
    bool LoadRoom(KTRoom& room, Restoration& restoration, RestoredThings& restored);
    bool ShouldLoad(KTRoom* room) const;
    bool ChangeFiles(const std::function<void(TempFileHolder&)>& change);

    std::shared_ptr<RuntimeAssetDatabase> assetDatabase;  // null before SetupSharing
    std::shared_ptr<ShippedTown> shippedTown;             // of the scene
    // Rooms without a usable file, until things were exchanged with other apps.
    List<Ref<GameObject>> roomsAsShipped;

    // What was read and saved. Nothing is saved while loadedTown is null or isLoadIncomplete.
    Ref<KTGameManager> loadedTown;  // its rooms were read; null again when its scene ends or all saves are deleted
    bool areOwnPeopleHere = false;  // also those who are in no room
    bool isLoadIncomplete = false;  // the last load couldn't read everything, so it is tried again
    int incompleteLoadCount = 0;    // so that only the last one of them is tried again
    bool hasLastSaveFailed = false;
    bool mustReopen = false;  // the game has saved without a copy, which has ended what was going on
};
