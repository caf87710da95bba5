/*
 * Checks at home how people react to being carried, seated and laid down, and how things come back
 * or stay where they were put. Each test opens one room and acts through touches and paths; a
 * person or thing that is put elsewhere is then found below its new place.
 */
#include "behaviours/characters/character.h"
#include "visit.h"

namespace {

struct HomeTest : Visit {
    static CharState StateOf(const std::string& person) { return At<KTECharacterController>(person)->charState(); }
};

TEST_F(HomeTest, TheyLaughAndSit) {
    Open("Home");
    // Bound by reference, so that both checks read her present state and not a copy from before
    // she was lifted.
    auto& grandmother = At<KTECharacterController>("Things/Floor/Grandmother")->visualData;
    Take("Things/Floor/Grandmother");
    EXPECT_TRUE(grandmother.IsLaughing());
    Drop();
    EXPECT_FALSE(grandmother.IsLaughing());
    Put("Things/Floor/Grandmother", "Things/Sofa/Seat");
    EXPECT_EQ(StateOf("Things/Sofa/Seat/Grandmother"), CharState::Sitting);
}

TEST_F(HomeTest, BabiesSleepInBeds) {
    Open("Bedroom");
    Put("Things/Floor/Sleepyhead", "Things/Bed/Mattress");
    EXPECT_EQ(StateOf("Things/Bed/Mattress/Sleepyhead"), CharState::Sleeping);
}

TEST_F(HomeTest, WhatTheBinTakesGrowsBackWhereItBelongs) {
    Open("Kitchen");
    auto banana = At<KTDraggableObject>("Things/Floor/banana");
    // Noted before the banana goes into the bin, as it has to grow back at this very spot.
    Vector2 home = banana->WorldPosition();
    Put("Things/Floor/banana", "Things/Bin/Opening");
    EXPECT_FALSE(banana->IsVisibleByCamera());
    Wait(20);
    Show(banana);
    WaitUntil([&] { return banana->IsVisibleByCamera(); }, 20);
    // Read as soon as the banana is visible, while it is still below half its size.
    EXPECT_LT(banana->Sprites()->Scale().x, 0.5f) << "it grows";
    Wait(1);
    EXPECT_TRUE(banana->IsVisibleByCamera());
    EXPECT_LT(Distance(banana->WorldPosition(), home), 0.01f);
}

TEST_F(HomeTest, TheFridgeKeepsWhatIsPutInside) {
    Open("Kitchen");
    Touch("Things/Fridge");
    Put("Things/Window sill/Glass", "Things/Fridge/On/Middle");
    std::string cup = "Things/Fridge/On/Middle/Glass";
    // The height of the shelf is the measure before the door shuts and after it opens again.
    float board = Place("Things/Fridge/On/Middle").y;
    EXPECT_NEAR(Place(cup).y, board, 0.05f);
    Touch("Things/Fridge/On/Door");
    Wait(1);
    EXPECT_FALSE(IsThere(cup));
    Touch("Things/Fridge");
    Wait(1);
    EXPECT_NEAR(Place(cup).y, board, 0.05f);
}

}  // namespace
