/*
 * Plays with people and things in rooms of the real town and checks what becomes of them. Each
 * test opens its scene, then takes, puts or touches things by their paths, and reads states and
 * places afterwards. A path names the parents, so a thing that was put somewhere else is found
 * under its new place.
 */
#include "../visit.h"
#include "behaviours/characters/character.h"
#include "core/game/identifier.h"

namespace {

// The town as it is shipped. Its things are touched where they stand.
struct FamilyTest : Visit {
    static CharState StateOf(const std::string& person) { return At<KTECharacterController>(person)->charState(); }
};

TEST_F(FamilyTest, TheTownNumbersItsThingsAlikeEveryTime) {
    std::map<int, std::string> first;
    for (int round = 0; round < 2; ++round) {
        Tour::Open("Town");
        std::map<int, std::string> numbers;
        for (auto* identifier : GameObject::FindAll<KTIdentifier>(Inactive::Include)) {
            // emplace reports false when the number is already there, so two things with one
            // number fail here, as does a thing with the number 0.
            bool isNew = numbers.emplace(identifier->ID, identifier->GetName()).second;
            EXPECT_TRUE(identifier->ID && isNew) << identifier->Describe();
        }
        EXPECT_GT(numbers.size(), 50u);
        // The first round compares the numbers with themselves. The second, after the town was
        // opened anew, is the real test.
        if (round == 0) first = numbers;
        EXPECT_EQ(numbers, first);
    }
}

TEST_F(FamilyTest, TheyLaughAndSit) {
    Open("Home");
    // The reference is taken before she is lifted, so the checks don't depend on her path while
    // she is held.
    auto& grandmother = At<KTECharacterController>("Things/Floor/Grandmother")->visualData;
    Take("Things/Floor/Grandmother");
    EXPECT_TRUE(grandmother.IsLaughing());
    Drop();
    EXPECT_FALSE(grandmother.IsLaughing());
    Put("Things/Floor/Grandmother", "Things/Sofa/Seat");
    EXPECT_EQ(StateOf("Things/Sofa/Seat/Grandmother"), CharState::Sitting);
}

TEST_F(FamilyTest, BabiesSleepInBeds) {
    Open("Bedroom");
    Put("Things/Floor/Sleepyhead", "Things/Bed/Mattress");
    EXPECT_EQ(StateOf("Things/Bed/Mattress/Sleepyhead"), CharState::Sleeping);
}

TEST_F(FamilyTest, WhatTheBinTakesGrowsBackWhereItBelongs) {
    Open("Kitchen");
    // The banana itself is kept, not its path, because the test follows it after the bin has taken
    // it.
    auto banana = At<KTDraggableObject>("Things/Floor/banana");
    Vector2 home = banana->WorldPosition();
    Put("Things/Floor/banana", "Things/Bin/Opening");
    EXPECT_FALSE(banana->IsVisibleByCamera());
    Wait(20);
    Show(banana);
    // Stops at the first frame in which the banana can be seen, because its small size can only be
    // caught at the beginning. After 600 frames it gives up, and the checks below fail.
    for (int frame = 0; frame < 600 && !banana->IsVisibleByCamera(); ++frame) Frame::Advance();
    EXPECT_LT(banana->Sprites()->Scale().x, 0.5f) << "it grows";
    Wait(1);
    EXPECT_TRUE(banana->IsVisibleByCamera());
    EXPECT_LT(Distance(banana->WorldPosition(), home), 0.01f);
}

TEST_F(FamilyTest, TheFridgeKeepsWhatIsPutInside) {
    Open("Kitchen");
    Touch("Things/Fridge");
    Put("Things/Window sill/Glass", "Things/Fridge/On/Middle");
    std::string cup = "Things/Fridge/On/Middle/Glass";
    float board = Place("Things/Fridge/On/Middle").y;
    EXPECT_NEAR(Place(cup).y, board, 0.05f);
    // Touching the door shuts the fridge, and the cup can't be found any more. The next touch must
    // bring it back at the same height, not let it fall or start elsewhere.
    Touch("Things/Fridge/On/Door");
    Wait(1);
    EXPECT_FALSE(IsThere(cup));
    Touch("Things/Fridge");
    Wait(1);
    EXPECT_NEAR(Place(cup).y, board, 0.05f);
}

}  // namespace
