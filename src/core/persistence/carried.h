#pragma once
#include <filesystem>

#include "core/objects/draggable.h"
#include "serialization/runtime_prefab.h"

class TempFileHolder;

// Things that belong to the rooms, but are outside of the rooms' saved parts during a save: in a machine's socket, on a
// machine, or between two places. After a load they go back to their holder. Things without a holder fall down. Things
// whose holder is gone after an update go home: see GoHome.
class CarriedThings {
  public:
    static void Save(TempFileHolder& files, AssetDatabase& assets);

    // mustBeWhole: loads nothing from a damaged file, because there is another copy.
    void Load(SerializationReader file, Restoration& restoration, bool mustBeWhole = false);
    static std::filesystem::path File();
    // Add a thing that nobody holds any more. Settle then lets it fall from its place, or sends it home.
    void AddFalling(KTDraggableObject* thing) { things.push_back({thing, HolderKind::None, {}}); }
    void AddGoingHome(KTDraggableObject* thing) { things.push_back({thing, HolderKind::Machine, {}}); }
    void Settle();  // call it when the things are awake

  private:
    enum class HolderKind : uint8_t { None, Socket, Machine };
    struct CarriedThing {
        Ref<KTDraggableObject> thing;
        HolderKind holderKind;
        Origin holder;  // from the file
    };
    static HolderKind HolderKindOf(const KTDraggableObject& thing);

    List<CarriedThing> things;
};
