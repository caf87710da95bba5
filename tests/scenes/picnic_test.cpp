/*
 * Plays small scenes with food on a barbecue, a popcorn machine and a tea tray, and checks what
 * became of each thing. A path names the place that holds a thing, so the sausage is looked up
 * below the floor first and below the grate once it lies there. The Picnic fixture opens its room
 * before each test, while a Barbecue test has to open its own content first.
 */
#include "behaviours/food/food_item.h"
#include "behaviours/food/popcorn_box.h"
#include "engine/machine/state_machine.h"
#include "visit.h"

namespace {

struct Picnic : Visit {
    void SetUp() override { Open("Picnic"); }
    std::string grate = "Things/Barbecue/Grate";
};

TEST_F(Picnic, EachPieceIsCookedInItsOwnTime) {
    // Fetched while both still lie on the floor, because these paths no longer hold once the grate
    // has them.
    auto sausage = At<KTEFoodItem>("Things/Floor/Sausage");
    auto corn = At<KTEFoodItem>("Things/Floor/Corn");
    Put("Things/Floor/Sausage", Place(grate) + Vector2(-0.4f, 0));
    Touch("Things/Barbecue/Body");
    Wait(4);
    Put("Things/Floor/Corn", Place(grate) + Vector2(0.4f, 0));
    Wait(5);
    // The sausage has now lain there for 4 + 5 = 9 seconds, the corn for 5.
    EXPECT_TRUE(sausage->isCooked);
    EXPECT_FALSE(corn->isCooked);
    Put(grate + "/Corn", Place("Things/Stump") + Vector2(0, -1));
    Wait(8);
    // Left on the grate, the corn would have had 5 + 8 = 13 seconds.
    EXPECT_FALSE(corn->isCooked) << "it was taken off";
}

TEST_F(Picnic, ItGoesOnCookingWhenTheTownIsOpenedAgain) {
    Put("Things/Floor/Sausage", Place(grate));
    Touch("Things/Barbecue/Body");
    Wait(2);
    OpenAgain();
    EXPECT_FALSE(At<KTEFoodItem>(grate + "/Sausage")->isCooked);
    Wait(11);
    EXPECT_TRUE(At<KTEFoodItem>(grate + "/Sausage")->isCooked);
}

TEST_F(Picnic, ABoxIsFullOfPopcornAlsoWhenTheTownIsClosedMeanwhile) {
    auto level = [] { return At<KTEPopcornBox>("Things/Popcorn machine/Tray/Popcorn box")->currLevel; };
    ASSERT_EQ(level(), 0);
    Touch("Things/Popcorn machine");
    Wait(0.5f);
    OpenAgain();
    // No Wait comes before this, so opening the town again has to finish the filling by itself.
    EXPECT_EQ(level(), 5);
    EXPECT_EQ(At<StateMachineFSM>("Things/Popcorn machine")->ActiveStateName(), "Ready");
}

TEST_F(Picnic, TeaStandsOnItsTray) {
    std::string tray = "Things/Lemonade stand/Mat 1", tea = tray + "/Iced tea";
    Take(tea);
    CarryTo(Place(tray) + Vector2(0, 1.5f));
    CarryTo(Place(tray) + Vector2(0.1f, 0.1f));
    Drop();
    Wait(4);
    EXPECT_TRUE(IsThere(tea)) << "it isn't spilt";
    OpenAgain();
    EXPECT_TRUE(IsThere(tea));
}

struct Barbecue : Visit {};

TEST_F(Barbecue, ThrowsOffWhatIsNoFood) {
    Open(R"({"use": "machines/Barbecue", "at": [0, 2]}, {"use": "diner/Sausage", "at": [-3, 1]},
            {"use": "Toy", "name": "Drum", "at": [3, 1], "picture": "toys/drum",
             "KTDraggableObject": {"socketTags": ["Diner\\Grill"]}})");
    Put("Sausage", Place("Barbecue/Grate") + Vector2(-0.3f, 0));
    ASSERT_TRUE(IsThere("Barbecue/Grate/Sausage"));
    Put("Drum", Place("Barbecue/Grate") + Vector2(0.3f, 0));
    // Zero speaks for both things: the drum isn't kept, and the sausage that lay there has left
    // the grate too.
    EXPECT_EQ(At<KTSocket>("Barbecue/Grate")->Count(), 0);
}

}  // namespace
