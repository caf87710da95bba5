#include "../visit.h"
#include "engine/device/device.h"
#include "engine/draw/renderer.h"

namespace {

struct RoadTest : Visit {
    void SetUp() override { Open("Road", {"Street", "Park"}); }

    static inline const std::string floor = "Things/Floor/", buggy = floor + "Buggy", kart = floor + "Go-kart";

    // A finger on the bonnet pulls it there.
    static void Drive(Vector2 to, float seconds) {
        Vector2 bonnet = Place(buggy) + Vector2(At(buggy)->transform->LocalScale().x * -1.9f, 0.8f);
        GoTo(Room(), bonnet.x);
        Press(bonnet);
        Move(to, 10);
        Wait(seconds);
    }
};

TEST_F(RoadTest, TheBuggyTakesEverybodyIntoTownAndBack) {
    Put(floor + "Schoolgirl", buggy + "/Front seat");
    Put(floor + "Grandmother", buggy + "/Back seat");
    Drive(Middle("To the street"), 6);
    EXPECT_EQ(Room(), "Street");
    const std::string inTown = "Street/Things/Floor/Buggy";
    auto everybody = [&] { return IsThere(inTown + "/Front seat/Schoolgirl") && IsThere(inTown + "/Back seat/Grandmother"); };
    EXPECT_TRUE(everybody());
    OpenAgain();  // with the finger still on it
    EXPECT_TRUE(everybody());
    EXPECT_FALSE(IsThere("Road/Things/Floor/Buggy"));
}

}  // namespace
