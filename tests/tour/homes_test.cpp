// Has every thing a place in its part of the town, where it can be put and taken again? The tour lays things into
// hands, onto boards and into bins, and looks whether a child still sees each of them.

#include "behaviours/characters/character.h"
#include "behaviours/characters/shifter.h"
#include "behaviours/motion/floating.h"
#include "behaviours/pets/pet.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "engine/scene/content.h"
#include "player.h"
#include "visit.h"

namespace {

// Things that no hand can hold: they burst, stick, hang on a tube, belong to a machine, or are worn where a hand would
// get in the way.
bool IsHeldByNobody(const KTDraggableObject* thing) {
    if (thing->socketTags.empty() || !thing->canBeDestroyed || HasScript(thing->gameObject, "KTELegCast")) return true;
    return thing->ContainsTagType("Default\\CharGloveLeft") || thing->ContainsTagType("Default\\CharAccessory");
}

bool IsSmall(KTDraggableObject* thing) {
    constexpr float kMost = 1.3f;  // of the area that a finger touches, in world units
    auto size = thing->Physics()->DraggableCollider()->GetBounds().Size();
    return std::max(size.x, size.y) < kMost;
}

struct TourOfHomes : Visit {
    void SetUp() override { Tour::Open("Town"); }

    static void ExpectTakenAgainFrom(const std::vector<KTPlacementCollider*>& surfaces);
};

bool TakesAtAll(KTSocket* socket, KTDraggableObject* thing) {
    auto* tag = thing->ContainsSocketTag(socket->socketTag);
    return tag && !tag->onlyDetectHover && !thing->socketIgnoreInterogations.Invoke(socket);
}

using PeopleByAge = std::map<CharacterBodyType, KTECharacterController*>;

void ExpectHandsHold(KTDraggableObject* thing, const PeopleByAge& people) {
    for (auto& [age, person] : people) {
        for (auto* hand : {"Pictures/Left hand", "Pictures/Right hand"})
            EXPECT_TRUE(TakesAtAll(person->transform->FindChild(hand)->Get<KTSocket>().get(), thing))
                << person->GetName() << " can't hold " << thing->gameObject->Path() << " in the " << hand;
    }
}

// Each hand holds every small thing. Each place has a table, a hook or a bin for its things, and a bucket that makes
// its sponges clean again.
TEST_F(TourOfHomes, EverythingSmallFitsIntoHandsAndHasAHomeInItsPlace) {
    std::map<std::string, std::string> placeOf;
    for (auto& place : Content::NamesIn("data/places", ".json"))
        for (auto& room : RoomsOf(place)) placeOf[room] = place;
    std::map<std::string, std::vector<KTSocket*>> sockets;
    std::map<std::string, int> surfaces;
    for (auto* socket : GameObject::FindAll<KTSocket>(Inactive::Include)) {
        if (auto room = socket->Above<KTRoom>(); room && !socket->DraggableParent())
            sockets[placeOf[room->Name()]].push_back(socket);
    }
    for (auto* surface : GameObject::FindAll<KTPlacementCollider>(Inactive::Include)) {
        if (auto room = surface->Above<KTRoom>(); room && surface->gameObject->Layer() == PhysicsLayer::L_SHELF())
            ++surfaces[placeOf[room->Name()]];
    }
    PeopleByAge people;
    for (auto* person : KTECharacterController::characters) people.emplace(person->bodyType, person);
    ASSERT_EQ(people.size(), 4u);

    int seen = 0;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
        auto room = thing->Above<KTRoom>();
        bool isAlive = thing->Get<KTECharacterController>() || thing->Get<KTEPetController>();
        if (!room || !placeOf.count(room->Name()) || isAlive || !IsSmall(thing)) continue;
        ++seen;
        auto takes = [&](KTSocket* socket) { return TakesAtAll(socket, thing); };
        auto& place = placeOf[room->Name()];
        auto isBucket = [](KTSocket* socket) { return socket->socketTag.name == "Park\\BucketInside"; };
        EXPECT_TRUE(!HasScript(thing->gameObject, "KTESponge") ||
                    std::any_of(sockets[place].begin(), sockets[place].end(), isBucket))
            << "nothing in the place " << place << " rinses " << thing->gameObject->Path();
        bool hasHome = surfaces[place] && thing->Physics()->placementLayers.Has(PhysicsLayer::L_SHELF());
        EXPECT_TRUE(hasHome || std::any_of(sockets[place].begin(), sockets[place].end(), takes))
            << "nothing in the place " << place << " takes " << thing->gameObject->Path();
        auto shifter = thing->Get<KTEDraggableShifter>();
        bool hangsBesideSocket = shifter && shifter->selectedSocket;  // until a touch
        if (!IsHeldByNobody(thing) && !hangsBesideSocket) ExpectHandsHold(thing, people);
    }
    EXPECT_GT(seen, 500);
}

// A thing that was thrown away grows back on the hook, rack, shelf or box where it began.
TEST_F(TourOfHomes, WhatIsThrownAwayGrowsBackAtHome) {
    struct Home {
        Ref<KTDraggableObject> thing;
        Ref<KTSocket> socket;
        std::string path;
    };
    std::set<int> given;  // things that return to their spawner instead
    for (auto* spawner : GameObject::FindAll<KTSpawnerBase>(Inactive::Include))
        given.insert(spawner->prefabsToSpawn.begin(), spawner->prefabsToSpawn.end());
    std::vector<Home> homes;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
        auto socket = thing->CurrentSocketParent();
        bool isSomebodys = !thing->canBeDestroyed || thing->Above<ICharacter>() || given.count(thing->IdentifierID());
        if (thing->GetName() == "First bag") continue;  // makes way for the next bag, and lies below the drip stand
        if (socket && !isSomebodys && !socket->DraggableParent() && !RoomOf(thing).empty())
            homes.push_back({thing, socket, thing->gameObject->Path()});
    }
    EXPECT_GT(homes.size(), 200u);
    for (auto& home : homes)
        if (home.thing) home.thing->DestroyMe();
    Wait(33);
    for (auto& [thing, socket, path] : homes) {
        if (!thing || !thing->gameObject->ActiveInHierarchy()) continue;
        EXPECT_EQ(thing->CurrentSocketParent(), socket) << path << " lies at " << DescribePlace(thing->WorldPosition());
    }
}

// Puts a doll onto each surface. A finger must be able to take them again.
void TourOfHomes::ExpectTakenAgainFrom(const std::vector<KTPlacementCollider*>& surfaces) {
    std::vector<std::pair<Ref<KTDraggableObject>, std::string>> dolls;  // with the path of their surface
    for (auto* surface : surfaces) {
        auto bounds = surface->Collider()->GetBounds();
        Vector3 place(bounds.center.x, bounds.Max().y, 0);
        auto doll = Instantiate(Content::Template("salon/Doll"), place)->Get<KTDraggableObject>();
        dolls.emplace_back(doll, surface->gameObject->Path());
        doll->transform->SetParent(surface->transform);
        doll->BeginDrop();
    }
    Frame::Advance(40);
    for (auto& [doll, surface] : dolls) {
        if (!doll || RoomOf(doll).empty()) continue;
        Show(doll);
        auto* over = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(Tour::Middle(doll)));
        bool isBehindDoor = over && over != doll && FurnitureOf(over) == FurnitureOf(doll);
        bool isBehindToy = As<KTDraggableObject>(over) && over != doll;  // a finger can take the toy away
        EXPECT_TRUE(isBehindDoor || isBehindToy || TouchPlaceOf(doll))
            << "a doll can't be taken from " << surface << ", but " << (over ? over->Describe() : "nothing")
            << " is there";
    }
    for (auto& [doll, surface] : dolls)
        if (doll) DestroyNow(doll->gameObject);
}

TEST_F(TourOfHomes, WhatWasPutSomewhereCanBeTakenAgain) {
    std::map<std::string, std::vector<KTPlacementCollider*>> surfaces;
    for (auto* surface : GameObject::FindAll<KTPlacementCollider>()) {
        if (auto room = surface->Above<KTRoom>();
            room && surface->Collider()->Enabled() && surface->gameObject->Layer() == PhysicsLayer::L_SHELF())
            surfaces[room->Name()].push_back(surface);
    }
    size_t mostInOneRoom = 0, count = 0;
    for (auto& [room, list] : surfaces) {
        mostInOneRoom = std::max(mostInOneRoom, list.size());
        count += list.size();
    }
    EXPECT_GT(count, 300u);

    // One surface in each room at a time, so that the dolls don't hide each other.
    for (size_t i = 0; i < mostInOneRoom; ++i) {
        std::vector<KTPlacementCollider*> oneInEachRoom;
        for (auto& [room, list] : surfaces)
            if (i < list.size()) oneInEachRoom.push_back(list[i]);
        ExpectTakenAgainFrom(oneInEachRoom);
    }
}

// Puts two cups onto the middle of each board, plate and basket, one after the other. A child must see both.
TEST_F(TourOfHomes, NothingIsPutExactlyInsideAnother) {
    struct Place {
        Component* holder;
        Ref<KTDraggableObject> first, second;
    };
    std::vector<Place> places;
    for (auto* board : GameObject::FindAll<KTPlacementCollider>()) {
        if (board->gameObject->Layer() == PhysicsLayer::L_SHELF() && !RoomOf(board).empty() &&
            !board->Above<Floating>() && !HasScript(FurnitureOf(board)->gameObject, "KTCVimble1BasketHolder"))
            places.push_back({board, {}, {}});
    }
    for (auto* socket : KTSocket::sockets) {
        if (socket->socketTag.name == "Home\\Plate" && socket->maxAcceptedItems != 1 && !RoomOf(socket).empty())
            places.push_back({socket, {}, {}});
    }
    EXPECT_GT(places.size(), 400u);
    for (auto cup : {&Place::first, &Place::second}) {
        for (auto& place : places) {
            Bounds bounds = place.holder->Get<Collider2D>()->GetBounds();
            Vector3 above(bounds.center.x, bounds.Max().y + 0.2f);
            Ref<KTDraggableObject> thing = Instantiate(Content::Template("Cup"), above)->Get<KTDraggableObject>();
            thing->transform->SetParent(place.holder->Above<KTRoom>()->transform);
            auto* socket = As<KTSocket>(place.holder);
            if (!socket || !TakesNow(socket, thing.get()) || !socket->Receive(thing)) thing->BeginDrop();
            place.*cup = thing;
        }
        Wait(2);
    }
    for (auto& [holder, first, second] : places) {
        if (!first || !second || !first->Sprites()->Active()) continue;
        EXPECT_GT(Distance(first->WorldPosition(), second->WorldPosition()), 0.1f) << holder->gameObject->Path();
    }
}

}  // namespace
