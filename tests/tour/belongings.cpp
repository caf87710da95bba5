#include "belongings.h"

#include "behaviours/characters/character.h"
#include "behaviours/vehicles/driving.h"
#include "core/game/identifier.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "player.h"

namespace {

// The thing waits in a pool. A spawner, or the place beside the pool, will give it out again.
bool HasItsTurnLater(const KTDraggableObject* thing) {
    auto pool = thing->transform->Parent();
    if (pool && pool->Parent())
        for (auto* place : pool->Parent()->Children())
            if (HasScript(place->gameObject, "KTCCakesDecoratorSocket")) return true;
    auto spawners = GameObject::FindAll<KTSpawnerBase>();
    return std::ranges::any_of(spawners,
                               [&](auto* spawner) { return spawner->poolTransform == thing->transform->Parent(); });
}

// Clothes in a suitcase that shows one piece at a time.
bool IsUnderOthers(const KTDraggableObject* thing) {
    auto place = thing->transform->Parent();
    return place && place->Parent() && HasScript(place->Parent()->gameObject, "KTCSuitcase");
}

// A film in a can that has its lid on.
bool IsBelowLid(const KTDraggableObject* thing) {
    auto place = thing->transform->Parent();
    auto can = GetAbove<KTDraggableObject>(place);
    if (!can) return false;
    auto lids = can->gameObject->AllWithin<KTSocket>(Inactive::Include);
    return std::ranges::any_of(lids,
                               [](auto* lid) { return HasScript(lid->gameObject, "KTEFilmCap") && lid->Count() > 0; });
}

// A coiled hose that is hidden, because it hangs unrolled from its tap.
bool IsUnrolled(const KTDraggableObject* thing) {
    auto tap = thing->transform->Parent();
    return thing->GetName() == "Coiled hose" && tap && tap->Get<KTSocket>();
}

// A bag or packet of seeds in a seeder, which empties it onto the beds.
bool IsInSeeder(const KTDraggableObject* thing) {
    auto seeder = thing->transform->Parent();
    return seeder && (HasScript(seeder->gameObject, "KTCNewSeeder") || HasScript(seeder->gameObject, "KTCSeeder"));
}

// Hidden behind a shut door, in sand until somebody digs, or under the blanket of the person who wears the thing. Or a
// key in a lock, where the door has a picture of it.
bool IsCovered(const KTDraggableObject* thing) {
    auto place = thing->transform->Parent();
    auto wearer = GetAbove<KTECharacterController>(place);
    if (wearer && wearer->charState() == CharState::Sleeping) return true;
    auto socket = GetFrom<KTSocket>(place);
    return socket &&
           (!socket->gameObject->ActiveSelf() || !socket->Collider()->Enabled() || socket->GetName() == "Keyhole");
}

// Whether the thing is in sight, or where a child looks for it: in a cupboard, or in the strip of people.
bool IsThere(const KTDraggableObject* thing) {
    if (!thing->gameObject->ActiveSelf()) {
        auto person = thing->Get<KTECharacterController>();
        return (person && person->IsInMenu()) || HasItsTurnLater(thing) || IsUnderOthers(thing) || IsBelowLid(thing) ||
               IsUnrolled(thing) || IsInSeeder(thing);
    }
    auto carrier = thing->transform->Parent();
    auto above = GetAbove<KTDraggableObject>(carrier);
    auto pictures = const_cast<KTDraggableObject*>(thing)->Sprites();
    return pictures && (pictures->Active() || IsCovered(thing)) && (!above || IsThere(above));
}

// Whether a save keeps the thing. Content marks the few things that a save doesn't keep.
bool IsKept(const KTDraggableObject* thing) { return !HasScript(thing->gameObject, "KTCDestroyGameObjectBeforeSave"); }

std::multimap<int, KTDraggableObject*> ThingsByNumber() {
    std::multimap<int, KTDraggableObject*> things;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
        if (int id = thing->IdentifierID(); id && thing->gameObject->IsSaved())  // not the copy on the other hand
            things.emplace(id, thing);
    return things;
}

bool IsLoose(const KTDraggableObject* thing) {
    auto ground = thing->transform->Parent();
    return ground && ground->Get<KTPlacementCollider>() && thing->gameObject->ActiveInHierarchy();
}

bool IsDrawn(const KTDraggableObject* thing) {
    auto pictures = thing->gameObject->AllWithin<SpriteRenderer>();
    return std::ranges::any_of(pictures, [](auto* picture) {
        return picture->Enabled() && picture->GetSprite() && picture->GetColor().a > 0.1f &&
               std::abs(picture->transform->LossyScale().x) > 0.01f;
    });
}

}  // namespace

Belongings::Belongings() {
    for (auto& [id, thing] : ThingsByNumber()) {
        if (thing->gameObject->ActiveInHierarchy() && IsThere(thing) && IsKept(thing))
            watched.push_back({id, thing->Describe(), thing, IsLoose(thing) ? thing->transform->LossyScale().y : 1});
    }
}

void Belongings::FindAgain() {
    auto things = ThingsByNumber();
    for (auto& belonging : watched) {
        auto [first, last] = things.equal_range(belonging.id);
        auto match = std::find_if(first, last, [](auto& entry) { return IsThere(entry.second); });
        if (match == last) match = first;
        belonging.thing = match == last ? nullptr : match->second;
        if (match != last) things.erase(match);
    }
}

void Belongings::NoteLost(const std::function<std::string()>& story) {
    if (!IsInTown()) return;
    bool isNewTown = std::ranges::none_of(watched, [](auto& belonging) { return belonging.thing; });
    if (isNewTown) FindAgain();  // after a ride by taxi the town has new objects
    for (auto& belonging : watched) {
        if (belonging.thing && IsThere(belonging.thing))
            belonging.lastSeen.clear();
        else if (belonging.lastSeen.empty())
            belonging.lastSeen = story();
    }
}

bool Belongings::IsAnyAway() const {
    return std::ranges::any_of(watched, [](auto& belonging) { return !belonging.lastSeen.empty(); });
}

void Belongings::Check(const std::string& when) {
    std::erase_if(watched, [&](auto& belonging) {
        bool isLost = !belonging.thing || !IsThere(belonging.thing);
        if (isLost)
            ADD_FAILURE() << belonging.name << (belonging.thing ? " hasn't come back " : " is gone for ever ") << when
                          << ". It disappeared after " << belonging.lastSeen;
        return isLost;
    });
}

std::vector<Ref<KTDraggableObject>> Belongings::All() const {
    std::vector<Ref<KTDraggableObject>> things;
    for (auto& belonging : watched)
        if (belonging.thing) things.push_back(belonging.thing);
    return things;
}

std::vector<Ref<KTDraggableObject>> Belongings::Loose() const {
    auto loose = All();
    std::erase_if(loose, [](auto& thing) { return !IsLoose(thing); });
    return loose;
}

float Belongings::SizeOf(const Ref<KTDraggableObject>& thing) const {
    auto belonging = std::ranges::find_if(watched, [&](auto& candidate) { return candidate.thing == thing; });
    return belonging == watched.end() ? 1 : belonging->size;
}

// Finds things that keep the size or the turn that they had in their place, like in a bed or on a carousel.
std::string Search::DistortionOf(KTDraggableObject* thing, float usual) {
    if (thing->IsFalling() || thing->IsGliding() || thing->IsMoving()) return "";
    constexpr float kBreath = 0.03f;  // the mascot's
    for (auto* part : {thing->transform, thing->Sprites()->transform}) {
        Vector3 size = part->LossyScale();
        if (std::abs(std::abs(size.x) - usual) > kBreath || std::abs(size.y - usual) > kBreath)
            return "is " + std::to_string(size.x / usual) + " times as wide and " + std::to_string(size.y / usual) +
                   " times as high as it should be";
    }
    constexpr float kOnWaves = 8;
    float turn = DeltaAngle(0, thing->transform->Euler().z);
    if (std::abs(turn) > kOnWaves) return "is turned by " + std::to_string(int(turn)) + " degrees";
    auto person = thing->Get<KTECharacterController>();
    if (!person) return "";
    for (auto& hand : {person->socketData.leftHand, person->socketData.rightHand})
        if (!hand->Collider()->Enabled() || hand->Collider()->IsLocked()) return "has a hand that takes nothing";
    return "";
}

// Other things may cover this one if a finger can move them away, and so may a door that a tap opens. A machine or an
// arrow may not.
std::string Search::FaultOf(KTDraggableObject* thing, bool mayTapDoor) {
    if (!IsDrawn(thing)) return "isn't seen";
    if (IsCaught(thing)) return "";
    Show(thing);
    if (TouchPlaceOf(thing)) return "";
    Bounds bounds = thing->Physics()->DraggableCollider()->GetBounds();
    std::string cover = "nothing that answers";
    Vector2 met = bounds.center;
    for (float x : {-0.4f, 0.f, 0.4f}) {
        for (float y : {-0.4f, 0.f, 0.4f}) {
            Vector2 place = bounds.center + Vector2(x, y) * Vector2(bounds.Size());
            auto* input = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(place));
            if (!input) continue;
            auto movable = input->Above<KTDraggableObject>();  // for a slice: the whole cake
            if (movable == input || (movable && !thing->transform->IsWithin(movable->transform))) return "";
            bool isRemoteControl = input->gameObject->Path().starts_with("Camera/Remote");  // goes with the next touch
            bool isJack = HasScript(FurnitureOf(input)->gameObject, "KTCCarJack");          // a finger carries it away
            if (isRemoteControl || isJack || input->Above<DrivenVehicle>()) return "";
            cover = input->Describe();
            met = place;
        }
    }
    if (mayTapDoor) {
        Touch(met);
        Wait(1.5f);
        return FaultOf(thing, false);
    }
    return "at " + DescribePlace(bounds.center) + " can't be reached: there is " + cover;
}

bool Search::IsCaught(KTDraggableObject* thing) {
    for (auto* place = PlaceOf(thing); place; place = place->Parent())
        if (HasScript(place->gameObject, "KTCPoliceBricks")) return thing->Physics()->DraggableCollider()->IsLocked();
    return false;
}
