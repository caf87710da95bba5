#pragma once
#include <filesystem>

#include "core/objects/draggable.h"
#include "serialization/runtime_prefab.h"

class TempFileHolder;

// What belongs to the rooms, but is outside of their saved parts when the town is saved: in a socket of a machine, on
// one, or between two places. It goes back to whoever held it, and what nobody held falls from where it was.
class CarriedThings {
  public:
    static void Save(TempFileHolder& files, AssetDatabase& assets);

    // mustBeWhole: of a damaged file nothing is left, for there is another one.
    void Load(SerializationReader file, Restoration& restoration, bool mustBeWhole = false);
    static std::filesystem::path File();
    // Some that nobody holds any more: they fall from where they are, or go to where they belong.
    void Add(KTDraggableObject* thing, bool goesHome = false);
    void Settle();  // when they are awake

  private:
    enum class Hold : uint8_t { None, Socket, Machine };
    struct Entry {
        Ref<KTDraggableObject> thing;
        Hold hold;
    };
    std::vector<Entry> things;
};
