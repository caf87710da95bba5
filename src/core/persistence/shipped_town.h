#pragma once
#include <map>

#include "core/basics/saved_files.h"
#include "core/game/identifier.h"
#include "serialization/restoration.h"

// The town as the content has it, before the saved town takes its place. This object is made when a scene begins,
// before anything moves. It finds out what the content has changed since the town was saved.
class ShippedTown {
  public:
    explicit ShippedTown(AssetDatabase& assets);

    // Brings the rooms that are read up to date. It is the same object until the town is saved, because until then the
    // files are from before the update.
    Restoration& CurrentRestoration();
    void OnSaved() {
        restoration = nullptr;
        homesInContent.clear();
    }

    // Whether content has changed, and the town wasn't saved since then.
    bool IsUpdated() const { return !homesInContent.empty(); }

    // Things that content has moved keep the numbers that they had when the town was saved. Adds those that content
    // refers to now.
    void AddNewNumbers(KTIdentifier::Dictionary& identifiers) const;

    void WriteRecord(TempFileHolder& files) const;  // writes the record of the content beside the saved rooms
    void MoveHomes() const;  // to where the content has each thing now. For things that already have their new origin.
    // The shipped parts of saved rooms are inactive, so that their things don't start before the saved ones replace
    // them. This activates the parts whose saved room couldn't be read.
    void ActivateWaitingParts();

  private:
    void CompareContent();

    AssetDatabase& assets;
    std::unique_ptr<Originals> originals;
    std::unique_ptr<Restoration> restoration;
    std::unique_ptr<ContentRecord> nextRecord;  // null when the content is the same as at the last save
    struct Home {
        Vector2 position;
        int socketID;  // -1: none
    };
    std::map<Origin, Home> homesInContent;  // empty when the content is the same
    std::map<Origin, int> idsInContent;
    List<Ref<GameObject>> waitingParts;  // the shipped parts that wait for their saved room
};
