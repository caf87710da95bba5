#include "core/persistence/restored_things.h"

#include <map>
#include <set>
#include <unordered_set>

#include "core/game/rooms.h"
#include "core/objects/character.h"
#include "core/objects/socket.h"
#include "core/persistence/failed_starts.h"
#include "core/persistence/travelling.h"

namespace fs = std::filesystem;

namespace {

// By which a thing is known in all files; "" for copies that were made while playing, of which there are many.
std::string NameOf(const GameObject& thing) {
    if (auto item = thing.Get<KTShareItem>(); item && item->shareInformations.originGame != "none") {
        auto& infos = item->shareInformations;
        return infos.staticObjectID ? std::to_string(infos.staticObjectID) : infos.ToString();
    }
    auto& origin = thing.shipped;
    bool isOne = origin.IsInScene() && !origin.IsCopy();
    return isOne ? std::to_string(origin.file) + ":" + std::to_string(origin.place) : "";
}

void Forget(RuntimePrefab::Asleep& all, const std::unordered_set<GameObject*>& gone) {
    std::erase_if(all, [&](auto* object) { return gone.contains(object); });
}

void AddAllBelow(const GameObject* top, std::unordered_set<GameObject*>& objects) {
    for (auto* node : top->AllBelow<Transform>(Inactive::Include)) objects.insert(node->gameObject);
}

}  // namespace

void RestoredThings::CameFrom(const fs::path& file, size_t first) {
    std::error_code error;  // then it is the oldest
    auto time = fs::last_write_time(file, error);
    sources.push_back({first, error ? fs::file_time_type::min() : time});
}

void RestoredThings::DropTwins(CarriedThings& loose) {
    struct Known {
        GameObject* object;
        fs::file_time_type time;
    };
    std::map<std::string, Known> known;
    std::vector<Ref<GameObject>> older;
    for (size_t i = 0, next = 0; i < all.size(); ++i) {
        while (next < sources.size() && sources[next].first <= i) ++next;
        auto name = all[i]->Get<KTDraggableObject>() ? NameOf(*all[i]) : "";
        if (name.empty() || next == 0) continue;
        Known one{all[i], sources[next - 1].time};
        auto [other, isFirst] = known.emplace(name, one);
        if (isFirst) continue;
        if (other->second.time < one.time) std::swap(other->second, one);
        older.push_back(one.object);
    }
    std::unordered_set<GameObject*> gone;
    for (auto& twin : older) {
        if (!twin) continue;  // it went with what it was in
        LogInfo(twin->Path() + " is elsewhere now");
        for (Ref<KTDraggableObject> held : twin->AllBelow<KTDraggableObject>(Inactive::Include)) {
            auto found = held ? known.find(NameOf(*held->gameObject)) : known.end();
            bool isOnlyHere = found != known.end() && found->second.object == held->gameObject;
            if (!isOnlyHere || !held->transform->IsBelow(twin->transform)) continue;
            held->transform->SetParent(twin->transform->Parent());
            loose.Add(held);
        }
        AddAllBelow(twin, gone);
        DestroyNow(twin);
    }
    Forget(all, gone);
}

void RestoredThings::BringMissing(AssetDatabase& assets, CarriedThings& loose) {
    std::set<std::string> known = {""};
    for (auto* object : all) known.insert(NameOf(*object));
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
        known.insert(NameOf(*thing->gameObject));
    for (auto* each : KTRoom::rooms()) {
        if (each->Name() == "GPS") continue;  // that room travels
        const auto file = FailedStarts::GoodCopy(Travelling::FileOf(*each));
        RuntimePrefab::Asleep copy;
        GameObject* room = nullptr;
        ReadOrSetAside(file, [&](auto bytes) {
            room = RuntimePrefab::DeserializeAsleep({bytes, file}, assets, nullptr, copy);
        });
        if (!room) continue;
        for (auto* object : copy) {
            auto thing = object->Get<KTDraggableObject>();
            bool isCarried = thing && thing->Above<ICharacter>();  // people have records of their own
            if (!thing || isCarried || !object->transform->IsBelow(room->transform)) continue;
            if (!known.insert(NameOf(*object)).second) continue;
            LogInfo(object->Path() + " comes back");
            object->transform->SetParent(nullptr);
            loose.Add(thing, true);
        }
        std::unordered_set<GameObject*> rest;
        AddAllBelow(room, rest);
        DestroyNow(room);
        Forget(copy, rest);
        all.insert(all.end(), copy.begin(), copy.end());
    }
}

void RestoredThings::DropShipped(const std::vector<Ref<KTDraggableObject>>& present, bool isFirstLoad) const {
    std::set<Origin> origins;
    for (auto* object : all)
        if (object->shipped.file && !object->shipped.IsCopy()) origins.insert(object->shipped);
    for (auto& thing : present) {
        if (!thing || !origins.contains(thing->gameObject->shipped)) continue;
        if (!isFirstLoad && thing->Get<KTShareItem>()) continue;
        if (auto socket = thing->CurrentSocketParent()) socket->ForceRemove(thing);
        DestroyNow(thing->gameObject);
    }
}
