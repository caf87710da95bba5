/*
 * Plays the diner scene with simulated fingers and checks what its machines and dishes make of it.
 * Diner opens the scene before each of its tests, while DinerMixer leaves that to the test. Things
 * are found by their path, which changes as soon as a thing is put elsewhere, so a test goes on
 * with the new path or keeps a pointer. After OpenAgain things are looked up afresh.
 */
#include "behaviours/food/vessels.h"
#include "visit.h"

namespace {

struct Diner : Visit {
    void SetUp() override { Open("Diner"); }
    static Color Colour(const std::string& path) { return At<SpriteRenderer>(path)->GetColor(); }
    void CheckPlate() const {
        auto bounds = At<Collider2D>(rack + "Plate")->GetBounds();
        EXPECT_GT(bounds.Size().y, bounds.Size().x) << "plates stand on their edge";
        EXPECT_GT(bounds.Min().y, Place(washer + "Door").y) << "and not below the door";
    }

    // Where a finger shuts the dishwasher: only this corner of the door is free when dishes stand in the rack.
    Vector2 DoorCorner() const { return Place(washer + "Door") + Vector2(1.2f, 1.8f); }
    // Where a dish stands in the dishwasher. x: beside the rack's middle.
    Vector2 InRack(float x = 0) const { return Middle(washer + "Rack") + Vector2(x, -0.4f); }
    // On the floor before the counter. x: beside the counter's middle.
    static Vector2 BeforeCounter(float x = 0) { return Place("Things/Counter") + Vector2(x, -1.2f); }

    // Members are initialised in the order of their declaration: mixer must stand before shake,
    // and washer before dirty and rack.
    std::string top = "Things/Counter/Top/", mixer = "Things/Mixer/", shake = mixer + "Holder/Shake";
    std::string washer = "Things/Dishwasher/", dirty = washer + "Top/", rack = washer + "Rack/";
};

TEST_F(Diner, AFruitBecomesADrinkOfItsColour) {
    Put(top + "Shake", mixer + "Holder");
    ASSERT_TRUE(IsThere(shake));
    auto cup = At<KTEBottle>(shake);
    Touch("Things/Mixer");
    Wait(1);
    EXPECT_EQ(cup->scale, 0) << "there is nothing to mix";

    Put(top + "Strawberry", shake + "/Inside");
    Touch("Things/Mixer");
    EXPECT_TRUE(IsThere(mixer + "Whirl"));
    EXPECT_FALSE(IsThere(shake + "/Inside/Strawberry"));
    EXPECT_EQ(Colour(mixer + "Splash").a, 1) << "the cup was open";
    EXPECT_FALSE(At<Collider2D>(shake)->Enabled()) << "nobody takes it now";
    WaitUntilGone(mixer + "Whirl", 4);
    EXPECT_TRUE(cup->IsFilled());
    EXPECT_TRUE(At<Collider2D>(shake)->Enabled());
    WaitUntil([&] { return Colour(mixer + "Splash").a == 0; }, 7);
}

TEST_F(Diner, AShakeIsReadyThoughTheGameWasClosedMeanwhile) {
    Put(top + "Shake", mixer + "Holder");
    Put(top + "Banana", shake + "/Inside");
    Put(top + "Lid", Middle(shake + "/Rim"));
    ASSERT_TRUE(IsThere(shake + "/Rim/Lid/Lid"));
    Touch("Things/Mixer");
    EXPECT_EQ(Colour(mixer + "Splash").a, 0) << "it has a lid";
    // No Wait stands between the touch and the restart, so the drink must be finished by loading,
    // not by a mixer that runs on.
    OpenAgain();
    EXPECT_TRUE(At<KTEBottle>(shake)->IsFilled());
    EXPECT_FALSE(IsThere(mixer + "Whirl"));
    Put(shake, BeforeCounter());
    EXPECT_FALSE(IsThere(shake));
}

TEST_F(Diner, WhoTakesAClosedCupByItsMiddleHasTheFruitInIt) {
    Put(top + "Strawberry", top + "Shake/Inside");
    Put(top + "Lid", Middle(top + "Shake/Rim"));
    // Gives points and no path, so what lies under the finger decides what is taken: the whole cup
    // while the lid is on, the fruit alone once it is off.
    auto drag = [](Vector2 from, Vector2 to) {
        Press(from);
        Move(to, 8);
        Release();
        Wait(1);
    };
    drag(Middle(top + "Shake/Inside/Strawberry"), Middle(mixer + "Holder"));
    std::string fruit = shake + "/Inside/Strawberry";
    ASSERT_TRUE(IsThere(fruit));
    OpenAgain();
    Put(shake + "/Rim/Lid/Lid", BeforeCounter());
    drag(Middle(fruit), BeforeCounter(1));
    EXPECT_TRUE(IsThere(shake));
    EXPECT_FALSE(IsThere(fruit)) << "the cup is open";
}

TEST_F(Diner, ACupThatAnotherFingerPullsOutIsFilledAllTheSame) {
    Put(top + "Shake", mixer + "Holder");
    Put(top + "Orange", shake + "/Inside");
    auto cup = At<KTEBottle>(shake);
    // Finger 0 holds the cup while finger 1, the second argument below, starts the mixer. Only
    // then does finger 0 pull, so the cup leaves in the middle of the mixing.
    Press(Place(shake) + Vector2(0, 0.15f));
    Press(Middle("Things/Mixer"), 1);
    Release(1);
    ASSERT_TRUE(IsThere(mixer + "Whirl"));
    Move(BeforeCounter(-1), 8);
    Release();
    Wait(4);
    EXPECT_FALSE(IsThere(shake));
    EXPECT_TRUE(cup->IsFilled());
    EXPECT_TRUE(cup->Get<Collider2D>()->Enabled());
}

TEST_F(Diner, DishesComeOutClean) {
    Touch(washer + "Door");
    Wait(0.6f);
    EXPECT_TRUE(IsThere(washer + "At rest"));
    Put("Things/Floor/Corn", Middle(washer + "Rack"));
    EXPECT_FALSE(IsThere(rack + "Corn"));
    Put(dirty + "Plate", InRack());
    Put(dirty + "Glass", InRack(-0.7f));
    Put(dirty + "Bowl", InRack(0.6f));
    ASSERT_TRUE(IsThere(rack + "Plate"));
    CheckPlate();
    ASSERT_TRUE(IsThere(rack + "Glass") && IsThere(rack + "Bowl"));
    auto glass = At<KTECup>(rack + "Glass");
    // Still dirty. The same check early in the wash shows that the 0 found later is the work of
    // the machine.
    EXPECT_GT(glass->scale, 0.4f);
    Touch(DoorCorner());
    Wait(1);
    EXPECT_TRUE(IsThere(washer + "Washing"));
    Touch(Place(washer + "Door") + Vector2(0, 1));
    Wait(0.5f);
    EXPECT_TRUE(IsThere(washer + "Panel/1")) << "it is washing";
    EXPECT_GT(glass->scale, 0.4f);
    WaitUntil([&] { return glass->scale == 0; }, 2.5f);
    EXPECT_EQ(At<KTEBowl>(rack + "Bowl")->scale, 0);
    WaitUntilThere(washer + "Panel/3", 5);  // it has opened by itself
    Put(rack + "Glass", BeforeCounter());
    EXPECT_FALSE(IsThere(rack + "Glass"));
    // The rack has set the plate on its edge, see CheckPlate. On the floor it must lie flat again.
    Put(rack + "Plate", BeforeCounter(-2.2f));
    EXPECT_EQ(At<KTDraggableObject>("Things/Floor/Plate")->LocalRotation(), 0);
}

TEST_F(Diner, AWashEndsWhenTheGameIsClosed) {
    Touch(washer + "Door");
    Wait(0.6f);
    Put(dirty + "Glass", InRack());
    // Aims at the very spot where the glass was put. The rack must take the bowl all the same.
    Put(dirty + "Bowl", InRack());
    EXPECT_TRUE(IsThere(rack + "Bowl")) << "also where a glass stands";
    Put(dirty + "Plate", InRack(-0.7f));
    Touch(DoorCorner());
    Wait(1);
    // Closes the game during the wash. Loading has to finish it: the glass is clean, the panel
    // shows 3 as after a full wash, and the glass can be taken.
    OpenAgain();
    Wait(1);
    EXPECT_EQ(At<KTECup>(rack + "Glass")->scale, 0);
    EXPECT_TRUE(IsThere(washer + "Panel/3"));
    EXPECT_TRUE(At<Collider2D>(rack + "Glass")->Enabled());
    CheckPlate();
    Touch(DoorCorner());
    OpenAgain();  // the door has hardly moved
    EXPECT_EQ(PictureOf(washer + "Dial"), "diner/dial_0");
}

TEST_F(Diner, AGlassThatAFingerHoldsComesOutThoughTheDoorCloses) {
    Touch(washer + "Door");
    Wait(0.6f);
    Put(dirty + "Glass", InRack());
    auto glass = At<KTDraggableObject>(rack + "Glass");
    Press(DoorCorner(), 1);
    Release(1);
    Wait(0.2f);
    Press(*TouchPlaceOf(glass));
    WaitUntilThere(washer + "Panel/1", 1);
    EXPECT_FALSE(glass->IsMoving());
    // Finger 0 has rested on the glass since before the wash began. Its move must still bring the
    // glass to the floor, where the collider has to be enabled.
    Move(BeforeCounter(), 12);
    Release();
    Wait(1);
    EXPECT_TRUE(IsThere("Things/Floor/Glass"));
    EXPECT_TRUE(glass->Physics()->DraggableCollider()->Enabled());
}

TEST_F(Diner, SausagesBrownWhileTheGrillIsOn) {
    auto sausage = At("Things/Floor/Sausage")->Get<KTEFoodItem>();
    Put("Things/Floor/Sausage", Place("Table grill/Grate"));
    Wait(7);
    EXPECT_FALSE(sausage->isCooked) << "the grill is off";
    sausage->Get<KTDraggableObject>()->Sprites()->SetScale({0.8f, 0.8f});  // a small sausage
    Touch("Table grill");
    Wait(3);
    // Off and on again starts the browning anew. By the next check the grill has been on for 3 + 5
    // = 8 s, more than the 5 + 2 = 7 s that must suffice in one go, yet the sausage is still raw.
    Touch("Table grill");
    Touch("Table grill");
    Wait(5);
    EXPECT_FALSE(sausage->isCooked) << "it was off for a moment";
    WaitUntil([&] { return sausage->isCooked; }, 2);
    sausage->Reset();
    Touch("Table grill");
    Touch("Table grill");
    OpenAgain();
    EXPECT_TRUE(FindThing("Sausage")->Get<KTEFoodItem>()->isCooked) << "the grill is off now";
}

TEST_F(Diner, NothingGoesThroughALid) {
    auto food = At<Collider2D>("Things/Covered dish/Food");
    EXPECT_FALSE(food->Enabled());
    Put("Things/Covered dish/Lid/Cloche", BeforeCounter());
    EXPECT_TRUE(food->Enabled());
    Put("Things/Floor/Corn", Place("Things/Covered dish/Food"));
    EXPECT_TRUE(IsThere("Things/Covered dish/Food/Corn"));
    // Removes the lid without a touch. The food stays within reach at first, but its collider must
    // be disabled again within 31 s.
    FindThing("Cloche")->DestroyMe();
    EXPECT_TRUE(food->Enabled()) << "nobody sees a lid";
    WaitUntil([&] { return !food->Enabled(); }, 31);
}

TEST_F(Diner, TheHenGivesAnOpenEgg) {
    Vector2 hen = Middle("Things/Hen");
    Press(hen);
    Move(hen + Vector2(-2, -1), 6);
    Release();
    Wait(1);
    // The egg need not be on the floor yet, so it is looked for by its bare name first and there
    // afterwards.
    auto egg = GameObject::Find("Egg 1") ? GameObject::Find("Egg 1").get() : At("Things/Floor/Egg 1");
    EXPECT_EQ(egg->Within<SpriteRenderer>()->GetSprite()->GetName(), "diner/egg_2");
}

TEST_F(Diner, TheBootFollowsTheFingerAndCatches) {
    std::string game = "Fruit game/Screen/Game/";
    Touch("Fruit game/Button");
    ASSERT_TRUE(IsThere(game + "Boot"));
    Vector2 screen = Place("Fruit game/Screen");
    Press(screen + Vector2(0.6f, 0));
    Wait(0.2f);
    EXPECT_NEAR(Place(game + "Boot").x, screen.x + 0.6f, 0.02f);
    // The boot is a child as well, hence the - 1: three children are two drops.
    auto drops = [&] { return At("Fruit game/Screen/Game")->transform->ChildCount() - 1; };
    int highestCount = 0;
    for (int i = 0; i < 60 * 10; ++i) {  // the boot stays below the next drop
        auto children = At("Fruit game/Screen/Game")->transform->Children();
        // Child 0 is the boot and child 1 the next drop, so a size of 1 means there is nothing to
        // follow. The finger takes only the x of the drop.
        if (children.size() > 1) Move(Vector2(children[1]->Position().x, screen.y), 1);
        Frame::Advance(2);
        // Without the highest count, a game that never dropped anything would pass the check for
        // an empty screen below.
        highestCount = std::max(highestCount, int(drops()));
    }
    Release();
    EXPECT_GT(highestCount, 0);
    Wait(6);
    EXPECT_EQ(drops(), 0) << "there were enough sweets";
    Touch("Fruit game/Button");
    Wait(1);
    EXPECT_GT(drops(), 0) << "a new game";
}

struct DinerMixer : Visit {};

TEST_F(DinerMixer, MayTakeOnlySomeFruits) {
    // A fruit name need only be part of the fruit's string: "strawberry" contains "berry" and is
    // mixed, while "banana" contains neither "kiwi" nor "berry" and stays in the cup.
    Open(R"({"use": "diner/Mixer", "at": [0, 1], "KTCSmoothieMachine": {"fruitNames": ["kiwi", "berry"]}},
            {"use": "diner/Shake", "name": "Shake", "at": [-4, 1]},
            {"use": "diner/Fruit", "name": "Banana", "picture": "food/banana", "at": [-7, 1],
             "KTEDataHolder": {"strings": "banana"}},
            {"use": "diner/Fruit", "name": "Strawberry", "picture": "food/strawberry", "at": [4, 1],
             "KTEDataHolder": {"strings": "strawberry"}})");
    std::string inside = "Mixer/Holder/Shake/Inside";
    Put("Shake", "Mixer/Holder");
    Put("Banana", inside);
    Touch("Mixer");
    EXPECT_TRUE(IsThere(inside + "/Banana"));
    Put(inside + "/Banana", Vector2(-7, 1));
    Put("Strawberry", inside);
    Touch("Mixer");
    EXPECT_FALSE(IsThere(inside + "/Strawberry"));
}

}  // namespace
