/*
 * Plays through kitchen scenes with a simulated finger: food is poured, eaten, fried, baked or
 * shut in a fridge, and the scene is then asked what became of it. The fixtures stand on Visit,
 * whose helpers open a room, touch and carry things by path and let time pass. KitchenRoom opens
 * its rooms in SetUp; the other fixtures add nothing, and their tests open a shipped room or a
 * small one written as JSON. Order matters, since a path names a thing by where it stands: once an
 * egg has slid onto a plate, it is looked for under the plate.
 */
#include "behaviours/food/plate.h"
#include "behaviours/food/vessels.h"
#include "visit.h"

namespace {

// Breakfast and a picnic, with interruptions.
struct KitchenRoom : Visit {
    void SetUp() override { Open("Kitchen", {"Picnic"}); }
    static Vector2 In(const std::string& room, Vector2 place) { return At(room)->transform->Position() + place; }
    // Holds a thing over a place for some seconds, and puts it down somewhere.
    static void Hold(const std::string& path, Vector2 place, float seconds, Vector2 after) {
        auto* thing = At(path)->Get<KTDraggableObject>().get();
        // TouchPlaceOf gives nothing for what no finger can reach, so the thing is brought into
        // view before its place is asked for.
        Show(thing);
        Vector2 from = *TouchPlaceOf(thing);
        // The grip is the way from the finger to the custom box. With the thing at (2, 3), a box
        // offset of (0.5, 1) and the finger at (2, 3.2) it is (0.5, 0.8). Sending the finger to
        // the place minus the grip brings the box over the place, and not the fingertip.
        Vector2 grip;
        if (thing->Physics()->sweepType == KTPhysics::SweepType::UseCustom)
            grip = thing->WorldPosition() + thing->Physics()->boxOffset - from;
        Press(from);
        Move(place - grip, 12);
        // Thirty frames count as a second, so half a second would be 15 frames; a part of a frame
        // is cut off.
        Frame::Advance(int(seconds * 30));
        Move(after - grip, 12);
        Release();
        WaitUntilStill(thing);
    }
};

// The meal is stopped halfway, its state is noted, and the same values must come back after
// OpenAgain. Almost nothing is compared with a fixed amount, so the speed of pouring may change as
// long as the limits below are kept.
TEST_F(KitchenRoom, HalfEatenAndHalfFullStaysSo) {
    std::string kitchen = "Kitchen/Things/", picnic = "Picnic/Things/";
    std::string glass = kitchen + "Window sill/Glass", bowl = kitchen + "Table/Surface/Bowl";
    std::string apple = picnic + "Floor/Apple", sandwich = picnic + "Floor/Sandwich";
    Hold(kitchen + "Window sill/Orange juice", Middle(glass + "/Opening"), 1, In("Kitchen", {-1.6f, 7.5f}));
    Hold(kitchen + "Table/Surface/Cereal", Middle(bowl + "/Inside"), 2, In("Kitchen", {2, 3}));
    Show(At(apple)->transform);
    Frame::Advance(30);
    Hold(apple, Middle(picnic + "Floor/Camper/Pictures/Mouth"), 1, In("Picnic", {-1, 1.4f}));
    At(sandwich)->Get<KTEFoodItem>()->CookFood();
    Frame::Advance(40);
    Check("eating and drinking");
    float level = At(glass)->Get<KTECup>()->scale;
    int flakes = At(bowl)->Get<KTEBowl>()->Count();
    auto brown = At(sandwich)->Within<SpriteRenderer>()->GetColor();
    // An empty or a full glass might pass the comparison after the restart without having been
    // saved, so the level has to lie clearly in between.
    ASSERT_GT(level, 0.1f);
    ASSERT_LT(level, 0.9f);
    ASSERT_GT(flakes, 3);
    ASSERT_EQ(PictureOf(apple), "food/apple_bitten");

    OpenAgain();
    Frame::Advance(5);
    auto juice = At(glass)->Get<KTECup>();
    EXPECT_EQ(juice->scale, level);
    EXPECT_EQ(juice->color, At(kitchen + "Window sill/Orange juice")->Get<KTEBottle>()->color);
    EXPECT_EQ(juice->Within<KTEWaterSpriteController>()->GetColor(), juice->color);
    EXPECT_EQ(At(bowl)->Get<KTEBowl>()->Count(), flakes);
    EXPECT_EQ(PictureOf(apple), "food/apple_bitten");
    EXPECT_TRUE(At(sandwich)->Get<KTEFoodItem>()->isCooked);
    EXPECT_EQ(At(sandwich)->Within<SpriteRenderer>()->GetColor(), brown);
    // If the loaded brown were taken for the raw colour, Reset would go back to brown. White shows
    // that the two are kept apart.
    At(sandwich)->Get<KTEFoodItem>()->Reset();
    EXPECT_EQ(At(sandwich)->Within<SpriteRenderer>()->GetColor(), kWhite) << "it can be raw again";
    Check("a restart");
}

struct EggTest : Visit {};

// The egg is dropped from high up, and its sprites must be off 4 seconds later and on again after
// 40 in all. The same reference is asked both times, so it is one egg that comes back and not a
// second one.
TEST_F(EggTest, TheNextOneIsWhole) {
    Open("Kitchen");
    auto egg = Take("Egg box/Surface/Egg");
    CarryTo(Place("Things") + Vector2(-3, 8));
    Drop();
    Wait(4);
    EXPECT_FALSE(egg->Sprites()->Active()) << "it broke";
    Wait(36);
    EXPECT_TRUE(egg->Sprites()->Active());
}

TEST_F(EggTest, AllGrowBackInTheirBox) {
    Open("Kitchen");
    // Each egg is noted with its x before the first one is destroyed. They then grow back at the
    // same time, and each must be within 0.01 of its own x, so an egg that took its neighbour's
    // place would fail.
    std::vector<std::pair<Ref<KTDraggableObject>, float>> eggs;
    for (auto* egg : At("Egg box/Surface")->AllWithin<KTDraggableObject>())
        eggs.emplace_back(egg, egg->WorldPosition().x);
    ASSERT_EQ(eggs.size(), 3u);
    for (auto& [egg, x] : eggs) egg->DestroyMe();
    Wait(36);
    for (auto& [egg, x] : eggs) EXPECT_NEAR(egg->WorldPosition().x, x, 0.01f);
}

TEST_F(EggTest, IsFriedOnAnyStoveAndSlidesOntoAPlate) {
    Open(R"({"use": "kitchen/Stove", "at": [0, 3]}, {"use": "family/Stove", "name": "Other stove", "at": [-8, 3]},
            {"use": "kitchen/FryingPan", "at": [-4, 1]},
            {"use": "apartment/Pan", "at": [-2, 1]}, {"use": "people/Boy", "name": "Eater", "at": [2, 1]},
            {"use": "family/Dish", "name": "Plate", "at": [4, 1]}, {"use": "kitchen/Egg", "at": [7, 1]},
            {"use": "farm/Egg", "name": "Farm egg", "at": [9, 1]},
            {"use": "Plate", "name": "Blue plate", "at": [-7, 1]})");
    using Names = std::array<std::string, 5>;
    // Each row is one meal with its own egg, stove, knob, pan and plate. In the second row the
    // knob makes the touched path Other stove/Knob, and the egg goes from Other stove/Hob/Little
    // pan/Inside to Blue plate/Plate.
    for (auto& [egg, stove, knob, pan, plate] :
         {Names{"Egg", "Stove", "", "Frying pan", "Plate/Inside"},
          Names{"Farm egg", "Other stove", "/Knob", "Little pan", "Blue plate/Plate"}}) {
        Put(pan, stove + "/Hob");
        Touch(stove + knob);
        Put(egg, stove + "/Hob/" + pan + "/Inside");
        Wait(4);
        Take(stove + "/Hob/" + pan);
        CarryTo(plate);
        // Three seconds over the plate must be enough for the egg to slide. The pan then returns
        // to the hob in the same hold, and the egg may not go back with it.
        Wait(3);
        CarryTo(stove + "/Hob");
        Drop();
        Touch(stove + knob);
        EXPECT_EQ(PictureOf(plate + "/" + egg), "food/egg_fried");
        auto fried = Take(plate + "/" + egg);
        CarryTo("Eater/Pictures/Mouth");
        Wait(3);
        EXPECT_FALSE(fried->Sprites()->Active()) << "it is eaten without a fork, too";
        Drop();
    }
}

// The stove is touched once, before the loop, and serves both rounds. In the first the pan is let
// go at once, and the egg must reach the plate all the same; in the second it has 3 seconds to
// slide. Either way the pan must end more than 1 to the side of the plate.
TEST_F(EggTest, SlidesOutOfAPanThatIsLetGoOverAPlateForCups) {
    Open(R"({"use": "kitchen/Stove", "at": [0, 3]}, {"use": "kitchen/FryingPan", "name": "Pan", "at": [-4, 1]},
            {"use": "kitchen/Egg", "name": "Egg 1", "at": [7, 1]},
            {"use": "kitchen/Egg", "name": "Egg 2", "at": [8, 1]}, {"use": "Plate", "name": "Plate 1", "at": [4, 1]},
            {"use": "Plate", "name": "Plate 2", "at": [-7, 1]})");
    Touch("Stove");
    for (std::string number : {"1", "2"}) {
        Put("Pan", "Stove/Hob");
        Put("Egg " + number, "Stove/Hob/Pan/Inside");
        Wait(4);
        std::string plate = "Plate " + number + "/Plate";
        auto pan = Take("Stove/Hob/Pan");
        CarryTo(plate);
        if (number == "2") Wait(3);  // the egg slides before the finger lifts
        Drop();
        EXPECT_TRUE(IsThere(plate + "/Egg " + number));
        EXPECT_GT(std::abs(pan->WorldPosition().x - Place(plate).x), 1) << "it would hide the egg";
    }
}

// The egg lies on the grate itself, without a pan, and gets 12 seconds where a pan on the stove
// gets 4.
TEST_F(EggTest, IsFriedOnAGrillToo) {
    Open(R"({"use": "machines/Barbecue", "at": [0, 2]}, {"use": "farm/Egg", "at": [4, 1]})");
    Touch("Barbecue/Body");
    Put("Egg", "Barbecue/Grate");
    Wait(12);
    EXPECT_EQ(PictureOf("Barbecue/Grate/Egg"), "food/egg_fried");
}

TEST_F(EggTest, FriesWhereTheLastOneStillSmokes) {
    Open(R"({"use": "kitchen/Stove", "at": [0, 3]}, {"use": "family/Stove", "name": "Other stove", "at": [-8, 3]},
            {"use": "kitchen/FryingPan", "at": [-4, 1]},
            {"use": "kitchen/FryingPan", "name": "Other pan", "at": [-2, 1]}, {"use": "kitchen/Egg", "at": [7, 1]},
            {"use": "kitchen/Egg", "name": "Next", "at": [8, 1]},
            {"use": "kitchen/Egg", "name": "Other egg", "at": [9, 1]},
            {"use": "kitchen/Egg", "name": "Last", "at": [10, 1]})");
    using Names = std::array<std::string, 5>;
    for (auto& [stove, knob, pan, egg, secondEgg] : {Names{"Stove", "", "Frying pan", "Egg", "Next"},
                                                     Names{"Other stove", "/Knob", "Other pan", "Other egg", "Last"}}) {
        Put(pan, stove + "/Hob");
        std::string inside = stove + "/Hob/" + pan + "/Inside";
        Touch(stove + knob);
        Put(egg, inside);
        // The second egg joins after 6.5 seconds, and 3.5 seconds later the first has had at least
        // 10. By then only one child may be left in the pan, and it must be fully opaque: clearing
        // away the first egg may not fade the one that came after it.
        Wait(6.5f);
        Put(secondEgg, inside);
        Wait(3.5f);
        EXPECT_GT(At(inside + "/" + secondEgg)->Within<SpriteRenderer>()->GetColor().a, 0.99f) << "it is done";
        EXPECT_EQ(At(inside)->transform->ChildCount(), 1) << "the burnt one is gone";
        Touch(stove + knob);
    }
}

struct OvenTest : Visit {};

TEST_F(OvenTest, BakesBreadAndEggsAlsoInTheApartment) {
    Open(R"({"use": "apartment/Stove", "at": [0, 2]}, {"use": "kitchen/Dough", "at": [5, 1]},
            {"use": "farm/Egg", "at": [8, 1]})");
    Touch("Stove/Door");
    using Baked = std::pair<std::string, const char*>;
    // The touch before the loop opens the door, and each round shuts and opens it once, so the
    // next food finds it open again. What is done is put aside to free the oven.
    for (auto& [raw, baked] : {Baked{"Dough", "food/bread"}, {"Egg", "food/egg_fried"}}) {
        Put(raw, "Stove/Inside");
        Touch("Stove/Door");
        Wait(5);
        EXPECT_EQ(PictureOf("Stove/Inside/" + raw), baked);
        EXPECT_TRUE(At<KTEFoodItem>("Stove/Inside/" + raw)->isCooked) << "it isn't baked again";
        Touch("Stove/Door");
        Put("Stove/Inside/" + raw, Vector2(-5, 1));
    }
}

struct SoupTest : Visit {};

TEST_F(SoupTest, IsLadledIntoColouredPlates) {
    Open(R"({"use": "kitchen/SoupPot", "at": [0, 2]}, {"use": "family/StackedPlate", "name": "Plate", "at": [5, 1]})");
    PutNext("Soup pot", Middle("Plate/Pictures/Food"));
    EXPECT_TRUE(At<KTEPlate>("Plate/Pictures/Food")->HasSoup());
}

TEST_F(SoupTest, LeavesNoLadleInTheAirWhenATapMissesThePot) {
    Open(R"({"use": "kitchen/SoupPot", "at": [0, 2]})");
    auto pot = At<KTClickableObject>("Soup pot");
    // The pointer calls go straight to the pot, as a finger aimed at the pot would be no miss.
    // Press and release come without a frame between them, which leaves the ladle hardly any time
    // to appear and be taken back.
    pot->PointerDown(pot->WorldPosition());  // a tap just beside a button presses it, too
    pot->PointerUp(pot->WorldPosition());
    Frame::Advance(2);
    EXPECT_FALSE(GameObject::Find("Ladle(Clone)"));
}

struct CrumbsTest : Visit {};

TEST_F(CrumbsTest, AreOfTheColourOfWhatIsEaten) {
    Open(R"({"use": "people/Boy", "name": "Eater", "at": [0, 1]},
            {"use": "Food", "name": "Carrot", "picture": "food/carrot", "at": [4, 1]})");
    Take("Carrot");
    CarryTo("Eater/Pictures/Mouth");
    // The crumbs are a spawned copy, so they are waited for and looked at while the carrot is
    // still at the mouth. Red must lead blue by more than 0.3: (1, 0.5, 0.1) passes, but white
    // fails, as 1 is not above 1.3.
    WaitUntil([] { return GameObject::Find("Bite(Clone)"); }, 2);
    Color color = At("Bite(Clone)")->Within<ParticleSystem>()->startColor.max;
    EXPECT_GT(color.r, color.b + 0.3f);
    Drop();
}

struct MuffinTest : Visit {};

TEST_F(MuffinTest, IsBakedWithWhatTheFridgeHolds) {
    Open("Kitchen");
    std::string fridge = "Things/Fridge", cup = "Muffin cup", oven = "Things/Muffin oven";
    Touch(fridge);
    Put(fridge + "/On/Middle/Egg", cup + "/Inside");
    Put("Things/Floor/Orange flour", cup + "/Inside");
    // Egg and flour are dropped into the cup, but the milk is poured: it is held over the cup for
    // 1.5 seconds and carried back to its board in the same hold.
    Take(fridge + "/On/Upper/Milk");
    CarryTo(cup + "/Inside");
    Wait(1.5f);
    CarryTo(fridge + "/On/Upper");
    Drop();
    Take(cup);
    CarryTo(oven + "/Mouth");
    Wait(3.5f);
    CarryTo(Vector2(3, 0.7f));
    Drop();
    ASSERT_TRUE(IsThere(oven + "/Mouth/muffin_orange"));
    auto muffin = Take(oven + "/Mouth/muffin_orange");
    CarryTo("Things/Floor/Pastry cook/Pictures/Mouth");
    Wait(1);
    EXPECT_FALSE(muffin->Active()) << "nobody ate it";
    Drop();
}

struct FridgeTest : Visit {};

TEST_F(FridgeTest, WhoeverIsShutInStandsThereAfterARestart) {
    Open(R"({"use": "Fridge", "at": [0, 2.2]},
            {"use": "people/Teenager", "name": "Friend", "at": [5, 0.5], "Looks": {"wears": ["Firefighter"]}})");
    std::string board = "Fridge/On/Lower";
    Touch("Fridge");
    Put("Friend", Place(board) + Vector2(0.64f, 0.2f));  // at the edge of the board
    ASSERT_TRUE(IsThere(board + "/Friend"));
    Touch("Fridge");
    OpenAgain();
    Touch("Fridge");
    Wait(1);
    EXPECT_TRUE(IsThere(board + "/Friend"));
}

// A load puts it there before the furniture knows that its door is shut.
TEST_F(FridgeTest, FoodThatStillFallsStaysOnItsBoardWhenTheBoardIsSwitchedOff) {
    Open(R"({"use": "Fridge", "at": [0, 2.2]})");
    const std::string milk = "Fridge/On/Upper/Milk";
    Touch("Fridge");
    auto thing = At<KTDraggableObject>(milk);
    thing->ResetToInitialPosition();
    // The board is switched off between the reset and the fall, so the milk starts to fall with no
    // collider below it and must still end up as the board's child.
    At<Collider2D>("Fridge/On/Upper")->SetEnabled(false);
    thing->FallFromStart();
    Wait(1);
    EXPECT_TRUE(IsThere(milk)) << thing->gameObject->Path();
}

// The milk stands outside when the room is restarted, so it goes by the name Milk. Once destroyed
// it must grow back at its old path in the fridge, and not where it stood. It can't be touched 1
// second after the door opens, but it can 31 seconds later.
TEST_F(FridgeTest, FoodGrowsBackBehindAShutDoor) {
    Open(R"({"use": "Fridge", "at": [0, 2.2]})");
    std::string milk = "Fridge/On/Upper/Milk";
    Touch("Fridge");
    Put(milk, Vector2(5, 0.5f));
    Touch("Fridge");
    OpenAgain();
    At<KTDraggableObject>("Milk")->DestroyMe();
    Touch("Fridge");
    Wait(1);
    EXPECT_FALSE(TouchPlaceOf(At<KTDraggableObject>(milk))) << "it is still growing";
    Wait(31);
    EXPECT_TRUE(TouchPlaceOf(At<KTDraggableObject>(milk)));
}

}  // namespace
