#include "../visit.h"
#include "behaviours/containers/boxes.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/containers/suitcase.h"

namespace {

// Whatever is packed comes out again as it went in: once, of its own size, and within reach of a finger.
struct Packing : Visit {
    static inline const std::string floor = "Things/Floor/", suitcase = floor + "Suitcase",
                                    backpack = floor + "Backpack", box = floor + "Gift box",
                                    bow = box + "/Pictures/Lid/Bow";
    void SetUp() override { Open("Attic", {"Bedroom"}); }

    static KTDraggableObject* Only(const std::string& name) {
        std::vector<KTDraggableObject*> found;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>())
            if (thing->GetName() == name) found.push_back(thing);
        if (found.size() != 1) throw std::runtime_error("there are " + std::to_string(found.size()) + " of " + name);
        return found[0];
    }
    static std::string HolderOf(const std::string& name) {
        auto* thing = Only(name);
        return thing->HaveASocketParent() ? thing->CurrentSocketParent()->DraggableParent()->GetName() : "";
    }
    static void ExpectFree(const std::string& name) {
        auto* thing = Only(name);
        EXPECT_FALSE(thing->HaveASocketParent()) << name;
        EXPECT_EQ(thing->Scale(), Vector2(1, 1)) << name;
        EXPECT_EQ(thing->Sprites()->Scale(), Vector2(1, 1)) << name;
        EXPECT_TRUE(thing->Physics()->DraggableCollider()->Enabled()) << name;
        Show(thing);
        auto* over = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(Tour::Middle(thing)));
        EXPECT_TRUE(Reach(thing)) << name << " can't be taken at " << Where(thing->WorldPosition()) << ": there is "
                                  << (over ? over->Describe() : "nothing");
    }
    static void CarryToBedroom(const std::string& path) {
        Take(path);
        GoTo("Bedroom", Place("Bedroom").x);
        CarryTo(Place("Bedroom") + Vector2(-2, 0.6f));
        Drop();
    }
};

TEST_F(Packing, ASuitcaseKeepsItsToysOnAJourney) {
    Put(floor + "Duck", Middle(suitcase));
    EXPECT_EQ(HolderOf("Duck"), "") << "it is closed";
    Put(floor + "Duck", Vector2(Place("Attic") + Vector2(-5, 0.5f)));
    Touch(suitcase);
    Put(floor + "Duck", suitcase + "/Inside");
    Put(floor + "Teddy", suitcase + "/Inside");
    EXPECT_EQ(HolderOf("Duck"), "Suitcase");
    EXPECT_EQ(HolderOf("Teddy"), "Suitcase");

    CarryToBedroom(suitcase);
    OpenAgain();
    auto* packed = GameObject::FindAll<KTEScannedSuitcase>().at(0);
    EXPECT_EQ(RoomOf(packed), "Bedroom");
    EXPECT_FALSE(packed->isOpen);
    ASSERT_EQ(packed->modules.size(), 2u);
    auto tap = [&] {
        Show(packed->Get<KTDraggableObject>());
        Tap(*Reach(packed->Get<KTDraggableObject>()));
        Wait(1.5f);
    };
    tap(), tap();
    EXPECT_EQ(HolderOf("Duck"), "Suitcase") << "the last one comes out first";
    ExpectFree("Teddy");
    tap();
    ExpectFree("Duck");
    tap();
    EXPECT_FALSE(packed->isOpen);
}

TEST_F(Packing, ABackpackHoldsThreeAndNoOtherLuggage) {
    for (auto& toy : {"Teddy", "Duck", "Rocket", "Block"}) Put(floor + toy, backpack + "/Inside"), Wait(2);
    for (auto& toy : {"Teddy", "Duck", "Rocket"}) EXPECT_EQ(HolderOf(toy), "Backpack") << toy;
    ExpectFree("Block");

    Touch(suitcase);
    Put(backpack, suitcase + "/Inside");
    EXPECT_EQ(HolderOf("Backpack"), "") << "no bag goes into another";
    EXPECT_EQ(HolderOf("Duck"), "Backpack");

    CarryToBedroom(backpack);
    OpenAgain();
    Wait(2);
    float x = -4;
    for (auto& toy : {"Rocket", "Duck", "Teddy"}) {
        ASSERT_EQ(HolderOf(toy), "Backpack") << toy;
        Put("Bedroom/Things/Floor/Backpack/Inside/" + std::string(toy), Place("Bedroom") + Vector2(x += 3, 0.5f));
        ExpectFree(toy);
    }
}

TEST_F(Packing, AGiftBoxGivesBackWhatItHidesAlsoWhenItIsInterrupted) {
    Touch(bow), Wait(1.5f);
    Put(floor + "Duck", box + "/Inside");
    Wait(0.1f);  // it is still on its way below the lid
    OpenAgain();
    EXPECT_EQ(HolderOf("Duck"), "Gift box");
    Touch(bow), Wait(0.45f);  // it has just jumped out
    OpenAgain();
    Wait(2);
    ExpectFree("Duck");
}

TEST_F(Packing, ACapsuleBecomesItsToyForAWhile) {
    auto* capsule = At("Things/Shelf/Surface/Orange capsule");
    Touch("Things/Shelf/Surface/Orange capsule");
    auto ball = capsule->Get<KTEBallWithToy>();
    EXPECT_TRUE(ball->isToy);
    EXPECT_FALSE(ball->mainSprite->gameObject->ActiveSelf());
    OpenAgain();
    EXPECT_TRUE(At<KTEBallWithToy>("Things/Shelf/Surface/Orange capsule")->isToy);
}

TEST_F(Packing, AParcelIsUnwrappedInAHand) {
    Put(floor + "Parcel", Vector2(Place("Attic") + Vector2(8, 0.7f)));
    EXPECT_TRUE(IsThere(floor + "Parcel/Pictures/Paper"));
    auto* paper = At(floor + "Parcel/Pictures/Paper");
    Put(floor + "Parcel", floor + "Boy/Pictures/Left hand");
    Wait(0.6f);
    EXPECT_FALSE(paper->ActiveSelf());
}

struct Plates : Visit {};

TEST_F(Plates, APileIsCarriedWholeAndTakenApart) {
    Open("Kitchen");
    auto pile = [] {
        std::vector<KTEStackable*> lowest;
        for (auto* plate : GameObject::FindAll<KTEStackable>())
            if (!plate->IsMember()) lowest.push_back(plate);
        return lowest;
    };
    ASSERT_EQ(pile().size(), 1u);
    Put("Things/Top of the fridge/Plate", Place("Kitchen") + Vector2(-5, 0.8f));
    OpenAgain();
    ASSERT_EQ(pile().size(), 1u);
    ASSERT_EQ(pile()[0]->stack.size(), 2u);
    EXPECT_LT(pile()[0]->WorldPosition().y, 2);
    auto* top = pile()[0]->GetLastMember();
    Show(top->Draggable());
    Press(*Reach(top->Draggable()));
    Move(Place("Kitchen") + Vector2(0, 1), 10);
    Release();
    Settle(top->Draggable());
    EXPECT_EQ(pile().size(), 2u);
}

}  // namespace
