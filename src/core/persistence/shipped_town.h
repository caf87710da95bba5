#pragma once
#include <map>

#include "core/persistence/saved_files.h"
#include "serialization/restoration.h"

// The town as its content has it, before a saved one takes its place. It is made when a scene begins, while nothing has
// changed yet, and compares: what does the content say otherwise than it did when the town was saved?
class ShippedTown {
  public:
    explicit ShippedTown(AssetDatabase& assets);

    // Brings what is read up to date. The same one serves until the town is saved, because the files are old until
    // then.
    Restoration& Load();
    void IsSaved() {
        restoration = nullptr;
        homes.clear();
    }
    void Record(TempFileHolder& files) const;  // what the content says now, beside the rooms that are saved
    void MoveHomes() const;  // of things that content has elsewhere now; when they have their new origins
    // Rooms that are about to be read sleep, so that their things don't begin twice. This wakes those that couldn't be.
    void WakeUp();

  private:
    void Compare();

    AssetDatabase& assets;
    std::unique_ptr<Originals> originals;
    std::unique_ptr<Restoration> restoration;
    std::string record;                   // to be saved; "" when the content says what it said then
    std::map<Origin, Vector2> homes;      // of all things, when it doesn't
    std::vector<Ref<GameObject>> asleep;  // the saved parts of rooms
};
