#include "../visit.h"
#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "core/objects/placement.h"
#include "engine/scene/content.h"
#include "player.h"

namespace {

// It bursts, sticks or hangs on a tube, belongs to its machine, or is worn where hands would get in the way.
bool IsHeldByNobody(const KTDraggableObject* thing) {
    if (thing->socketTags.empty() || !thing->canBeDestroyed || HasScript(thing->gameObject, "KTELegCast")) return true;
    return thing->ContainsTagType("Default\\CharGloveLeft") || thing->ContainsTagType("Default\\CharAccessory");
}

bool IsSmall(KTDraggableObject* thing) {
    constexpr float kMost = 1.3f;  // as fingers feel it
    auto size = thing->Physics()->DraggableCollider()->GetBounds().Size();
    return std::max(size.x, size.y) < kMost;
}

struct TourOfHomes : Visit {
    void SetUp() override { Tour::Open("Town"); }
};

// What fits a hand at home does so everywhere, and each place has a table, a hook or a bin for what belongs to it.
TEST_F(TourOfHomes, EverythingSmallFitsIntoHandsAndHasAHomeInItsPlace) {
    std::map<std::string, std::string> placeOf;
    for (auto& place : Content::List("data/places", ".json"))
        for (auto& room : RoomsOf(place)) placeOf[room] = place;
    std::map<std::string, std::vector<KTSocket*>> sockets;
    std::map<std::string, int> surfaces;
    for (auto* socket : GameObject::FindAll<KTSocket>(Inactive::Include))
        if (auto room = socket->Above<KTRoom>(); room && !socket->DraggableParent())
            sockets[placeOf[room->Name()]].push_back(socket);
    for (auto* surface : GameObject::FindAll<KTPlacementCollider>(Inactive::Include))
        if (auto room = surface->Above<KTRoom>(); room && surface->gameObject->Layer() == PhysicsLayer::L_SHELF())
            ++surfaces[placeOf[room->Name()]];
    std::map<CharacterBodyType, KTECharacterController*> people;  // one of each age
    for (auto* person : KTECharacterController::characters) people.emplace(person->bodyType, person);
    ASSERT_EQ(people.size(), 4u);

    int seen = 0;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
        auto room = thing->Above<KTRoom>();
        bool isAlive = thing->Get<KTECharacterController>() || thing->Get<KTEPetController>();
        if (!room || !placeOf.count(room->Name()) || isAlive || !IsSmall(thing)) continue;
        ++seen;
        auto takes = [&](KTSocket* socket) {
            auto* tag = thing->ContainsSocketTag(socket->socketTag);
            return tag && !tag->onlyDetectHover && !thing->socketIgnoreInterogations.Invoke(socket);
        };
        auto& place = placeOf[room->Name()];
        bool hasHome = surfaces[place] && thing->Physics()->placementLayers.Has(PhysicsLayer::L_SHELF());
        EXPECT_TRUE(hasHome || std::any_of(sockets[place].begin(), sockets[place].end(), takes))
            << "nothing in the place " << place << " takes " << thing->gameObject->Path();
        if (IsHeldByNobody(thing)) continue;
        for (auto& [age, person] : people)
            for (auto* name : {"Pictures/Left hand", "Pictures/Right hand"})
                EXPECT_TRUE(takes(person->transform->FindChild(name)->Get<KTSocket>().get()))
                    << person->GetName() << " can't hold " << thing->gameObject->Path() << " in the " << name;
    }
    EXPECT_GT(seen, 500);
}

}  // namespace
