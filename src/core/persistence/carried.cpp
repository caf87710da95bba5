/*
 * Writes one entry for a thing that no room file covers: its kind of holder, the holder's origin
 * and a block with the object. Load reads these fields in the same order, creates the object
 * asleep under the holder that it finds by origin, and remembers it in things. Settle needs that
 * list and awake objects, so it comes last.
 */
#include "core/persistence/carried.h"

#include <set>

#include "core/game/rooms.h"
#include "core/objects/character.h"
#include "core/objects/draggable_home.h"
#include "core/objects/socket.h"
#include "core/persistence/travelling.h"
#include "engine/scene/component_index.h"

std::filesystem::path CarriedThings::File() { return Travelling::OwnFolder() / "Carried.data"; }

// A room whose file the disk refuses is left out, so its things count as carried and are saved
// here instead.
static std::set<const GameObject*> SavedParts() {
    std::set<const GameObject*> parts;
    for (auto* room : KTRoom::All())
        if (room->SaveHierarchy && !IsRefusedByDisk(Travelling::FileOf(*room))) parts.insert(room->SaveHierarchy.get());
    return parts;
}

// Looks at all parents, not just the nearest. If a cup lies in a bag on a machine and both belong
// to the rooms, only the bag gets an entry, because the cup is in the bag's block.
static bool IsCarried(const KTDraggableObject& thing, const std::set<const GameObject*>& savedParts) {
    if (!thing.belongsToRooms || !thing.gameObject->IsSaved()) return false;
    auto holder = thing.transform->Parent();
    for (auto above = holder; above; above = above->Parent()) {
        auto carrier = above->Get<KTDraggableObject>();
        if (savedParts.contains(above->gameObject) || (carrier && carrier->belongsToRooms))
            return false;  // it is saved together with that
    }
    if (!holder) return !thing.Get<ICharacter>();  // a character without a parent waits in the menu
    return holder->Above<KTRoom>();
}

// Settle drops a Socket thing that ends up without a holder, but leaves a Machine thing where it
// stands.
CarriedThings::HolderKind CarriedThings::HolderKindOf(const KTDraggableObject& thing) {
    if (!thing.transform->Parent()) return HolderKind::None;
    return thing.Holder() ? HolderKind::Socket : HolderKind::Machine;
}

void CarriedThings::Save(TempFileHolder& files, AssetDatabase& assets) {
    SerializationWriter writer;
    auto savedParts = SavedParts();
    List<KTDraggableObject*> carried;  // a few of thousands
    for (auto* component : ComponentIndex::All(TypeOf<KTDraggableObject>()))
        if (auto* thing = static_cast<KTDraggableObject*>(component); IsCarried(*thing, savedParts))
            carried.push_back(thing);
    std::sort(carried.begin(), carried.end(), ComponentIndex::IsBefore);
    for (auto* thing : carried) {
        auto holder = thing->transform->Parent();
        writer.Write(HolderKindOf(*thing));
        writer.Write(holder ? holder->gameObject->sceneOrigin : Origin());
        int32_t start = writer.BeginLengthTracker();
        RuntimePrefab::SerializeGameObject(thing->gameObject, writer, assets);
        writer.EndLengthTracker(start);
    }
    files.Write(File(), writer.Bytes());
}

void CarriedThings::Load(SerializationReader file, Restoration& restoration, bool mustBeWhole) {
    auto& sleeping = restoration.SleepingObjects();
    // Objects from earlier files may sleep in the same list. The cleanup after a failure must not
    // touch them.
    size_t firstNewObject = sleeping.size();
    try {
        while (file.InObject()) {
            auto holderKind = file.Read<HolderKind>();
            auto origin = file.Read<Origin>();
            auto* holder = Origin::Find(origin);
            auto* parent = holder ? holder->transform : nullptr;
            auto* object = RuntimePrefab::DeserializeAsleep(file.ReadBlock(), restoration, parent);
            if (auto thing = GetFrom<KTDraggableObject>(object)) things.push_back({thing, holderKind, origin});
        }
    } catch (...) {
        // Here the entries before the damage stay in things, so Settle can still place them.
        if (!mustBeWhole) throw;
        for (size_t i = firstNewObject; i < sleeping.size(); ++i)
            if (sleeping[i]) DestroyNow(sleeping[i]);
        things.clear();
        throw;
    }
}

void CarriedThings::Settle() {
    for (auto& entry : things)
        RunGuarded(entry.thing, "going back", [entry] {
            auto& [thing, holderKind, origin] = entry;
            if (!thing) return;  // it was also in another file
            thing->BelongToRooms();
            auto holder = thing->transform->Parent();
            // This is also the way for AddGoingHome: it notes Machine, so a thing without a parent
            // goes home instead of falling.
            bool isHolderGone = !holder && holderKind != HolderKind::None;
            if (isHolderGone) {
                thing->SetWorldPosition(MiddleOfRoom(origin));  // there it stays if it has no home in this town
                GoHome(*thing);
                return;
            }
            // The socket has to take its children first, since the next line drops a thing without
            // a holder.
            if (auto socket = GetAbove<KTSocket>(holder)) socket->ReceiveChildren();
            if (holderKind != HolderKind::Machine && !thing->Holder()) thing->BeginDrop();
        });
}
