/*
 * Scene tests for the gym: they move, hit or destroy things by finger or by call, let time pass or
 * reopen the scene, and compare the result with the state before.
 */
#include "visit.h"

namespace {

struct FireGym : Visit {
    void SetUp() override { Open("Fire gym"); }
};

TEST_F(FireGym, ScalesKeepTheWeightOfWhoStandsThere) {
    std::string needle = "Things/Scales/Needle";
    Put("Things/Floor/Fitness trainer", "Things/Scales/Platform");
    Wait(2);
    float weight = At(needle)->transform->LocalEuler().z;
    EXPECT_NE(weight, 0);
    OpenAgain();
    Wait(2);
    EXPECT_NEAR(At(needle)->transform->LocalEuler().z, weight, 0.1f);
}

TEST_F(FireGym, AWeightIsFreeWhileTheOneAboveGrowsBack) {
    std::string rack = "Things/Weight rack/", lower = rack + "Lower/large weight";
    EXPECT_FALSE(CanTouch(lower));
    At<KTDraggableObject>(rack + "Upper/small weight")->DestroyMe();
    EXPECT_TRUE(CanTouch(lower));
    Wait(32);
    EXPECT_FALSE(CanTouch(lower));
    At<KTDraggableObject>(rack + "Upper/small weight")->DestroyMe();
    // With the upper weight destroyed and the lower one moved to the floor, both places of the
    // rack are empty when the wait starts.
    Put(lower, Place("Things/Floor/medium weight") + Vector2(-2, 0));
    Wait(35);
    EXPECT_TRUE(IsThere(rack + "Lower/small weight")) << "not in the air above it";
    EXPECT_TRUE(CanTouch(rack + "Lower/small weight"));
}

TEST_F(FireGym, ABagThatWasHitHangsStraightAfterARestart) {
    std::string bag = "Things/Punching bag/Bag";
    // A slight tilt may be read as 359; the remainder makes that -1 and abs makes it 1.
    auto turn = [&] { return std::abs(std::remainder(At(bag)->transform->LocalEuler().z, 360)); };
    for (int hits = 0; hits < 9 && turn() <= 3; ++hits) Touch(bag, 0.2f);  // some are weak
    EXPECT_GT(turn(), 3);
    OpenAgain();
    EXPECT_LT(turn(), 0.1f);
}

}  // namespace
