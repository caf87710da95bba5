/*
 * Packs toys into bags, boxes and hands, breaks in with taps, grabs and reloads, and checks who
 * holds a toy and whether it comes out free and of full size. The Packing tests rely on SetUp,
 * which first brings the toys from the locker to the attic floor where their paths expect them;
 * Bag and Plates open scenes of their own. HolderOf and ExpectFree look a thing up by name, so
 * they still work when a bag has gone to another room and the paths have changed.
 */
#include "behaviours/containers/stackable.h"
#include "behaviours/containers/suitcase.h"
#include "core/objects/spawners.h"
#include "visit.h"

namespace {

// Whatever is packed comes out again as it went in: once, of its own size, and within reach of a finger.
struct Packing : Visit {
    // The paths are built from one another and are set up in the order they are written, so floor
    // and box must stay ahead of those that use them.
    static inline const std::string floor = "Things/Floor/", suitcase = floor + "Suitcase",
                                    backpack = floor + "Backpack", box = floor + "Gift box", knob = box + "/Knob",
                                    present = floor + "Small present", shelf = "Things/Doll shelf/Row/";
    void SetUp() override {
        // The bedroom is opened too, because some tests carry their luggage there.
        Open("Attic", {"Bedroom"});
        Vector2 attic = Place("Attic");
        Put("Things/locker_green/Above/Teddy", attic + Vector2(9.4f, 0.6f));
        Put("Things/locker_green/Middle/Duck", attic + Vector2(8.2f, 0.9f));
        Put("Things/locker_green/Above/Small present", attic + Vector2(-5.6f, 0.7f));
    }

    static std::string HolderOf(const std::string& name) {
        auto* thing = FindThing(name);
        // Goes from the socket to the draggable thing it belongs to, such as the suitcase. An
        // empty name means that the thing lies free.
        return thing->HaveASocketParent() ? thing->CurrentSocketParent()->DraggableParent()->GetName() : "";
    }

    static void ExpectFree(const std::string& name) {
        auto* thing = FindThing(name);
        EXPECT_FALSE(thing->HaveASocketParent()) << name;
        EXPECT_EQ(thing->Scale(), Vector2(1, 1)) << name;
        // The thing and its sprites have scales of their own, and packing may leave either of them
        // small, so both are checked.
        EXPECT_EQ(thing->Sprites()->Scale(), Vector2(1, 1)) << name;
        EXPECT_TRUE(thing->Physics()->DraggableCollider()->Enabled()) << name;
        Show(thing);
        // Needed just for the message: it names what lies over the thing when no finger can reach
        // it.
        auto* over = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(Tour::Middle(thing)));
        EXPECT_TRUE(TouchPlaceOf(thing)) << name << " can't be taken at " << DescribePlace(thing->WorldPosition())
                                         << ": there is " << (over ? over->Describe() : "nothing");
    }

    // Packs the duck into the gift box, and lets it out again. It is still in the air.
    static KTDraggableObject* LetDuckLeap() {
        // The first tap opens the lid and the second lets the duck out. The waits between them
        // give the lid time to open and the duck time to sink in.
        Touch(knob);
        Wait(1.5f);
        Put(floor + "Duck", box + "/Inside");
        Wait(2);
        Touch(knob);
        auto* duck = FindThing("Duck");
        // Ends as soon as the duck has left its socket. With a fixed wait it might have landed,
        // and the callers would have no leap to break into.
        WaitUntil([&] { return !duck->HaveASocketParent(); }, 2);
        return duck;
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
    // Puts the refused duck aside, so that it doesn't lie where the suitcase is touched next.
    Put(floor + "Duck", Vector2(Place("Attic") + Vector2(2.3f, 0.4f)));
    Touch(suitcase);
    Put(floor + "Duck", suitcase + "/Inside");
    Put(floor + "Teddy", suitcase + "/Inside");
    EXPECT_EQ(HolderOf("Duck"), "Suitcase");
    EXPECT_EQ(HolderOf("Teddy"), "Suitcase");

    CarryToBedroom(suitcase);
    OpenAgain();
    // Looked up by type after the reload, since its path now begins in the bedroom.
    auto* packed = GameObject::FindAll<KTEScannedSuitcase>().at(0);
    EXPECT_EQ(RoomOf(packed), "Bedroom");
    EXPECT_FALSE(packed->isOpen);
    ASSERT_EQ(packed->modules.size(), 2u);
    auto tap = [&] {
        Show(packed->Get<KTDraggableObject>());
        Tap(*TouchPlaceOf(packed->Get<KTDraggableObject>()));
        Wait(1.5f);
    };
    // Four taps in all: the first opens the suitcase, the second lets out the teddy, which went in
    // last, the third the duck, and the fourth shuts it empty.
    tap();
    tap();
    EXPECT_EQ(HolderOf("Duck"), "Suitcase") << "the last one comes out first";
    ExpectFree("Teddy");
    tap();
    ExpectFree("Duck");
    tap();
    EXPECT_FALSE(packed->isOpen);
}

TEST_F(Packing, ABackpackHoldsThreeAndNoOtherLuggage) {
    // Four toys are tried and the backpack holds three, so the car, which comes last, must be left
    // outside.
    for (auto& toy : {floor + "Teddy", floor + "Duck", shelf + "1/Rocket", shelf + "1/Car"}) {
        Put(toy, backpack + "/Inside");
        Wait(2);
    }
    for (auto& toy : {"Teddy", "Duck", "Rocket"}) EXPECT_EQ(HolderOf(toy), "Backpack") << toy;
    ExpectFree("Car");

    // The suitcase is opened first, so that a shut lid can't be the reason why the backpack is
    // refused.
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
        // The step is added before use, so the toys land at -1, 2 and 5 from the bedroom's place,
        // clear of one another.
        Put("Bedroom/Things/Floor/Backpack/Inside/" + std::string(toy), Place("Bedroom") + Vector2(x += 3, 0.5f));
        ExpectFree(toy);
    }
}

TEST_F(Packing, WhatStandsOnAShutGiftBoxStillStandsThereTheNextDay) {
    // The knob hasn't been touched, so the duck ends up on the lid although the path says Inside.
    // After the reload it must not be shrunk as if it were packed.
    Put(floor + "Duck", box + "/Inside");
    OpenAgain();
    EXPECT_EQ(FindThing("Duck")->Sprites()->Scale(), Vector2(1, 1));
    Put(box + "/Inside/Duck", OnFloor(8, 0.9f));
    ExpectFree("Duck");
}

TEST_F(Packing, AnInterruptedGiftBoxLosesNothing) {
    Touch(knob);
    Wait(1.5f);
    // The reload finds the lid open. The next tap must open the box, not be lost on shutting a lid
    // that is no longer up.
    OpenAgain();
    Touch(knob);
    Wait(1.5f);
    EXPECT_TRUE(IsThere(box + "/Pictures/Lid/Open")) << "at the first tap";
    Put(floor + "Duck", box + "/Inside");
    Wait(0.1f);  // the duck is still on its way below the lid
    OpenAgain();
    EXPECT_EQ(HolderOf("Duck"), "Gift box");
    Touch(Place(box) + Vector2(0, 0.2f));
    Wait(0.45f);  // the duck has just jumped out
    OpenAgain();
    Wait(2);
    ExpectFree("Duck");
}

TEST_F(Packing, WhatIsCaughtInItsLeapOutOfTheGiftBoxLands) {
    auto* duck = LetDuckLeap();
    Touch(Tour::Middle(duck), 0.4f);
    Wait(1);
    // The duck is held for a moment and let go on the spot. It has to come to rest at this height,
    // not hang where it was caught.
    EXPECT_NEAR(duck->Physics()->SupportBottom(), Place("Things/Back").y + 1.9f, 0.05f);
}

TEST_F(Packing, WhatIsCarriedOffInItsLeapOutOfTheGiftBoxStaysAway) {
    auto* duck = LetDuckLeap();
    Press(Tour::Middle(duck));
    Move(Finger() + Vector2(-3, 0), 5);
    // Read before the release, about 3 units from where the duck was caught. If the leap went on
    // afterwards, it would pull the duck back further than the 0.6 allowed.
    float x = duck->WorldPosition().x;
    Release();
    Wait(1);
    EXPECT_NEAR(duck->WorldPosition().x, x, 0.6f);
}

TEST_F(Packing, ContainersTakeAlongWhatSinksIntoThem) {
    auto carryAway = [](const std::string& container, const std::string& toy) {
        Take(floor + toy);
        CarryTo(container + "/Inside");
        // The container is pressed right after the release, while the toy is still sinking. A toy
        // left behind would end up about 3 units from the inside, far beyond both limits below.
        Release();
        Press(Middle(container));
        Move(Finger() + Vector2(-3, 0), 8);
        Drop();
        Wait(1);
        return Distance(Place(container + "/Inside"), Place(container + "/Inside/" + toy));
    };
    Touch(knob);
    Wait(1.5f);
    EXPECT_LT(carryAway(box, "Teddy"), 0.1f);
    EXPECT_LT(carryAway(backpack, "Duck"), 1.2f) << "it lies lower, but not beside the bag";
}

TEST_F(Packing, ACapsuleBecomesItsToyForAWhile) {
    std::string machine = "Things/Capsule machine";
    auto take = [&] {
        Press(Middle(machine));
        Ref<KTDraggableObject> capsule = At<KTClickSpawner>(machine)->SpawnedDraggable();
        Move(Place("Attic") + Vector2(-9, 1), 16);
        Release();
        WaitUntilStill(capsule);
        // The path is read when the capsule lies still, as landing may give it another parent.
        return capsule->gameObject->Path();
    };
    auto isToy = [](const std::string& capsule) {
        // Ball and toy must take turns: both at once, or neither, is a failure.
        EXPECT_NE(IsThere(capsule + "/Pictures/Ball"), IsThere(capsule + "/Pictures/Toy"));
        return IsThere(capsule + "/Pictures/Toy");
    };
    std::string capsule = take();
    EXPECT_FALSE(isToy(capsule));
    Touch(capsule);
    EXPECT_TRUE(isToy(capsule));
    OpenAgain();
    EXPECT_TRUE(isToy(capsule));
    Wait(62);
    EXPECT_FALSE(IsThere(capsule)) << "it is back in the machine";
    // Several are taken, so that the one that came back is likely to be among them. It must not
    // still be a toy.
    for (int turn = 0; turn < 3; ++turn) EXPECT_FALSE(isToy(take())) << "and a capsule again";
}

TEST_F(Packing, APresentIsUnwrappedInAHand) {
    std::string hand = floor + "Explorer/Pictures/Left hand", held = hand + "/Small present/Pictures/";
    Put(present, Vector2(Place("Attic") + Vector2(2.3f, 0.4f)));
    EXPECT_TRUE(IsThere(present + "/Pictures/Paper"));
    // On the floor the present kept its paper, so it is the hand that unwraps it.
    Put(present, hand);
    Wait(0.6f);
    EXPECT_TRUE(IsThere(held + "Gift") && !IsThere(held + "Paper"));
}

struct Bag : Visit {};

TEST_F(Bag, ShowsEqualToysSideBySide) {
    Open(R"({"use": "attic/Backpack"}, {"use": "SoftToy", "name": "Teddy", "at": [3, 0.5], "picture": "toys/teddy"},
            {"use": "SoftToy", "name": "Other teddy", "at": [5, 0.5], "picture": "toys/teddy"})");
    for (auto& teddy : {"Teddy", "Other teddy"}) {
        Put(teddy, "Backpack/Inside");
        Wait(1);
    }
    // Keeps the sign, so that two teddies that change sides in the reload are noticed: 0.3 would
    // become -0.3.
    auto distance = [] { return Place("Backpack/Inside/Other teddy").x - Place("Backpack/Inside/Teddy").x; };
    float atFirst = distance();
    EXPECT_GT(std::abs(atFirst), 0.2f);
    OpenAgain();
    Wait(1);
    EXPECT_NEAR(distance(), atFirst, 0.01f);
}

struct Plates : Visit {};

TEST_F(Plates, APileIsCarriedWholeAndTakenApart) {
    Open("Kitchen");
    auto pile = [] {
        std::vector<KTEStackable*> lowest;
        // A pile counts once, by its lowest plate, as those above are members of it. A plate lying
        // alone counts as a pile too.
        for (auto* plate : GameObject::FindAll<KTEStackable>())
            if (!plate->IsMember()) lowest.push_back(plate);
        return lowest;
    };
    ASSERT_EQ(pile().size(), 1u);
    // Takes hold of the lowest plate, so the whole pile must come along. It is still one pile
    // after the reload, and has left the fridge's top.
    Put("Things/Fridge/Top/Plate", Place("Kitchen") + Vector2(-5, 0.8f));
    OpenAgain();
    ASSERT_EQ(pile().size(), 1u);
    ASSERT_EQ(pile()[0]->stack.size(), 2u);
    EXPECT_LT(pile()[0]->WorldPosition().y, 2);
    auto* top = pile()[0]->GetLastMember();
    Show(top->Draggable());
    Press(*TouchPlaceOf(top->Draggable()));
    Move(Place("Kitchen") + Vector2(0, 1), 10);
    Release();
    WaitUntilStill(top->Draggable());
    // With the top plate put down elsewhere, both it and the rest count as lowest.
    EXPECT_EQ(pile().size(), 2u);
}

TEST_F(Plates, WhatAHandTakesIsntPiledUp) {
    Open(R"({"use": "people/Man", "name": "Cook", "at": [-5, 1]}, {"use": "attic/Tin", "at": [0, 1]},
            {"use": "attic/Tin", "name": "Held", "at": [4, 1]})");
    auto hand = At<KTSocket>("Cook/Pictures/Left hand");
    auto tin = Take("Held");
    CarryTo(Place("Tin") + Vector2(0, 0.3f));
    // The tin hangs just above the other one when the finger lifts, so the hand and the pile could
    // both claim it. The hand must win, and the tin must not become a member as well.
    tin->OnPointerUp.Add(hand.get(), [&](auto&&...) { hand->Receive(tin); });  // as if another finger had brought it
    Drop();
    EXPECT_EQ(tin->transform->Parent(), hand->transform);
    EXPECT_FALSE(tin->Get<KTEStackable>()->IsMember());
}

}  // namespace
