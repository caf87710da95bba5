#include "core/persistence/restored_things.h"

#include <map>
#include <set>

#include "core/game/rooms.h"
#include "core/objects/character.h"
#include "core/objects/socket.h"
#include "core/persistence/failed_starts.h"
#include "core/persistence/travelling.h"

namespace fs = std::filesystem;

namespace {

// The name by which a thing is known in all files. "" for copies that were made during the game, as there are many.
std::string NameOf(const GameObject& thing) {
    auto& origin = thing.sceneOrigin;
    if (auto item = thing.Get<KTShareItem>(); item && item->HasRecord()) {
        auto& infos = item->shareInformations;
        if (infos.staticObjectID) return std::to_string(infos.staticObjectID);
        // Several things of one kind may have the same number, and things made in play may have none.
        if (infos.objectID && (!origin.IsShipped() || thing.Get<ICharacter>())) return infos.ToString();
    }
    return origin.IsShipped() ? std::to_string(origin.file) + ":" + std::to_string(origin.pathHash) : "";
}

Ref<KTShareItem> CarrierOf(const GameObject& thing) {
    auto* person = As<Component>(thing.Above<ICharacter>().get());
    return GetFrom<KTShareItem>(person);
}

void DestroyThing(KTDraggableObject& thing) {
    if (auto socket = thing.CurrentSocketParent()) socket->ForceRemove(&thing);
    DestroyNow(thing.gameObject);
}

}  // namespace

RestoredThings::RestoredThings(Restoration& restoration) : objects(restoration.SleepingObjects()) {
    auto things = GameObject::FindAll<KTDraggableObject>(Inactive::Include);
    shippedThings.assign(things.begin(), things.end());
}

void RestoredThings::AddSource(const fs::path& file, size_t firstObjectIndex) {
    std::error_code error;  // without a time, it counts as the oldest
    auto time = fs::last_write_time(file, error);
    sources.push_back({firstObjectIndex, error ? fs::file_time_type::min() : time});
}

namespace {

struct Version {
    GameObject* object;
    fs::file_time_type time;
    size_t source;
};
using Versions = std::map<std::string, Version>;  // by the object's name

// Things that only this twin holds fall from its place.
void DestroyTwin(GameObject& twin, const Versions& newest, CarriedThings& looseThings) {
    LogInfo(twin.Path() + " is elsewhere now");
    for (Ref<KTDraggableObject> held : twin.AllWithin<KTDraggableObject>(Inactive::Include)) {
        auto version = held ? newest.find(NameOf(*held->gameObject)) : newest.end();
        bool isOnlyHere = version != newest.end() && version->second.object == held->gameObject;
        if (!isOnlyHere || !held->transform->IsWithin(twin.transform)) continue;
        held->transform->SetParent(twin.transform->Parent());
        looseThings.AddFalling(held);
    }
    DestroyNow(&twin);
}

}  // namespace

void RestoredThings::DestroyTwins(CarriedThings& looseThings) {
    Versions newest;
    List<Ref<GameObject>> olderTwins;
    size_t nextSource = 0;
    for (size_t i = 0; i < objects.size(); ++i) {
        while (nextSource < sources.size() && sources[nextSource].firstObjectIndex <= i) ++nextSource;
        auto name = GetFrom<KTDraggableObject>(objects[i]) ? NameOf(*objects[i]) : "";
        if (name.empty() || nextSource == 0) continue;
        Version version{objects[i], sources[nextSource - 1].time, nextSource};
        auto [twin, isFirst] = newest.emplace(name, version);
        if (isFirst) continue;
        // A machine may give out several things with one number, so two of them are no twins, unless one comes from the
        // older copy of a damaged file.
        bool isMadeInPlay = !objects[i]->sceneOrigin.IsShipped() && !objects[i]->Get<ICharacter>();
        bool maybeAgain = FailedStarts::HasFoundDamage() && twin->second.source != nextSource;
        if (isMadeInPlay && !maybeAgain) continue;
        if (twin->second.time < version.time) std::swap(twin->second, version);
        olderTwins.push_back(version.object);
    }
    for (auto& twin : olderTwins)
        if (twin) DestroyTwin(*twin, newest, looseThings);  // null: it was destroyed together with its holder
}

namespace {

// Finds the things that have a name (see NameOf) but are missing in the town, and brings them back.
class MissingThings {
  public:
    explicit MissingThings(Restoration& restoration) : restoration(restoration) {
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
            thingsByName.emplace(NameOf(*thing->gameObject), thing->gameObject);
    }

    // A person who was in the damaged room, but not in its older copy, came from a record of the last save, with all
    // things that the person carried. The older copy may have the same things. Destroys those from the older copy.
    static void DestroyOlderTwins() {
        std::set<std::string> carriedNames;
        List<Ref<KTDraggableObject>> uncarriedThings;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
            auto carrier = CarrierOf(*thing->gameObject);
            if (carrier && carrier->importedHash)
                carriedNames.insert(NameOf(*thing->gameObject));
            else
                uncarriedThings.push_back(thing);
        }
        carriedNames.erase("");
        for (auto& thing : uncarriedThings)
            if (thing && carriedNames.contains(NameOf(*thing->gameObject))) DestroyThing(*thing);
    }

    // Brings back the missing things that are in from, which is a copy of file. They go to their homes. False when it
    // is damaged: then some may be left.
    bool BringBackFrom(const fs::path& from, const fs::path& file, bool isRoomRemoved = false) {
        FailedStarts::SetRoomBeingRead(file);
        std::error_code error;  // when there is no such file, nothing is read
        auto time = fs::last_write_time(from, error);
        bool isWhole = ReadCopies(from, file == CarriedThings::File());
        auto& copies = restoration.SleepingObjects();
        // After an earlier update, its things have come home. What has vanished since then stays gone.
        bool isOld = isRoomRemoved && !copies.empty() && !restoration.WasRoomInContent(*copies.front());
        List<Transform*> namedThings, missingThings;
        for (auto& copy : copies) {
            if (!GetFrom<KTDraggableObject>(copy) || NameOf(*copy).empty()) continue;
            namedThings.push_back(copy->transform);
            if (!isOld && IsMissing(*copy, time)) {
                thingsByName.emplace(NameOf(*copy), copy);
                missingThings.push_back(copy->transform);
            }
        }
        // Each thing is kept or destroyed alone, with its nameless parts.
        for (auto* thing : namedThings) thing->SetParent(nullptr);
        for (auto& copy : copies) {
            bool isNeeded = copy && std::ranges::find(missingThings, copy->transform->Root()) != missingThings.end();
            if (copy && !isNeeded) DestroyNow(copy);
        }
        CarriedThings looseThings;
        for (auto* thing : missingThings) {
            LogInfo(thing->gameObject->name + " comes back");
            looseThings.AddGoingHome(thing->Get<KTDraggableObject>());
        }
        restoration.WakeUp();
        looseThings.Settle();
        return isWhole;
    }

  private:
    // Reads copies of things, which sleep until BringBackFrom has chosen some of them. False when the file is damaged.
    bool ReadCopies(const fs::path& from, bool areCarried) {
        std::string content = ReadShared(from);
        std::string name = from;
        if (content.empty()) return false;
        SerializationReader reader(BytesOf(content), name);
        try {
            if (areCarried)
                CarriedThings().Load(reader, restoration);
            else
                RuntimePrefab::DeserializeAsleep(reader, restoration);
        } catch (const StreamError&) {
            return false;  // it was read up to the damage
        }
        return true;
    }

    // If a person is in another app now, the things that the person carried are there, too.
    bool IsMissing(const GameObject& thing, fs::file_time_type wasHere) const {
        if (HasOwnRecord(thing) || thingsByName.contains(NameOf(thing)) || IsRemovedFromContent(thing)) return false;
        if (auto carrier = CarrierOf(thing)) {
            auto person = thingsByName.find(NameOf(*carrier->gameObject));
            auto item = person != thingsByName.end() && person->second ? person->second->Get<KTShareItem>() : nullptr;
            if (!item || !item->shareInformations.BelongToThisGame()) return false;
        }
        return !elsewhere.Contains(thing, wasHere);
    }

    // People who travel are never missing here.
    static bool HasOwnRecord(const GameObject& thing) {
        auto character = thing.Get<ICharacter>();
        auto item = thing.Get<KTShareItem>();
        return character && !character->StaysInThisApp() && item && item->HasRecord();
    }

    // Also when content no longer has the whole room. The rooms of other apps were never in this content. What somebody
    // from there had put down comes back to them.
    bool IsRemovedFromContent(const GameObject& thing) const {
        bool isRoomRemoved = restoration.WasRoomInContent(thing) && !Origin::Find({thing.sceneOrigin.file}) &&
                             !restoration.HasOwnerElsewhere(thing);
        return isRoomRemoved || restoration.IsRemovedFromContent(thing);
    }

    Restoration& restoration;
    const Travelling::ThingsElsewhere elsewhere;
    std::map<std::string, Ref<GameObject>> thingsByName;
};

}  // namespace

void RestoredThings::BringBackMissing(Restoration& restoration) {
    MissingThings::DestroyOlderTwins();
    MissingThings missing(restoration);
    List<fs::path> files = {CarriedThings::File()};
    for (auto* room : KTRoom::All()) {
        if (!room->RoomTag.IsMap()) files.push_back(Travelling::FileOf(*room));
    }
    for (auto& file : files) missing.BringBackFrom(FailedStarts::GoodCopyOf(file), file);
    std::error_code error;  // a damaged file may have things that are in no other file
    for (auto& file : files)
        if (!fs::exists(file, error)) missing.BringBackFrom(DamagedPathOf(file), file);
    FailedStarts::SetRoomBeingRead("");
}

void RestoredThings::BringBackFromRemovedRooms(Restoration& restoration) {
    auto files = Travelling::FilesOfRemovedRooms();
    if (files.empty()) return;
    MissingThings missing(restoration);
    for (auto& file : files) {
        auto tryToRead = [&](const fs::path& from) {
            return ReadOrSetAside(from, [&](auto) {
                if (!missing.BringBackFrom(from, file, true)) throw std::runtime_error(from.string() + " is damaged");
            });
        };
        // No ReadNewest, because a file that no room needs isn't damage: the rooms would get no new copies.
        if (!tryToRead(file)) tryToRead(FailedStarts::GoodCopyOf(file));
    }
    FailedStarts::SetRoomBeingRead("");
}

void RestoredThings::LeaveOutTravellers() {
    std::erase_if(shippedThings, [](auto& thing) { return GetFrom<KTShareItem>(thing); });
}

void RestoredThings::DestroyShippedTwins() const {
    std::set<Origin> restored;
    for (auto& object : objects)
        if (object && object->sceneOrigin.file && !object->sceneOrigin.IsCopy()) restored.insert(object->sceneOrigin);
    for (auto& thing : shippedThings)
        if (thing && restored.contains(thing->gameObject->sceneOrigin)) DestroyThing(*thing);
}
