#include "../visit.h"
#include "behaviours/tools/seed_hole.h"
#include "engine/animate/animator.h"

namespace {

struct GrandparentsTest : Visit {
    static bool IsMown(int patch) {
        return At<SpriteRenderer>("Things/Lawn/Grass1 " + std::to_string(patch) + "/Cut")->Enabled();
    }
    static int Mown() {
        int mown = 0;
        for (int patch = 0; patch < 8; ++patch) mown += IsMown(patch);
        return mown;
    }
    static bool IsLit(const std::string& light) { return IsThere("Things/" + light + "/Shine"); }
};

TEST_F(GrandparentsTest, TheLawnIsMownGrowsBackAndIsMownAgain) {
    Open("Grandparents", {"Back garden", "Village", "Parlour"});
    const std::string mower = "Things/Floor/Lawn mower";
    for (int time = 0; time < 2; ++time) {
        Put(mower, Vector2(2.8f, 0.9f));
        Touch(mower + "/Switch");
        Wait(8);
        EXPECT_GE(Mown(), 3);
        Touch(mower + "/Switch");
        if (time == 0) {
            OpenAgain();
            EXPECT_GE(Mown(), 3) << "it was mown before";
        }
        Wait(60);
        EXPECT_EQ(Mown(), 0) << "it doesn't grow back";
    }
}

TEST_F(GrandparentsTest, LightsAndWireAgreeAfterEveryRestart) {
    Open("Old kitchen", {"Parlour", "Back garden"});
    EXPECT_TRUE(IsLit("Left light"));
    Touch("Things/Left light");
    EXPECT_FALSE(IsLit("Left light"));
    OpenAgain();
    EXPECT_FALSE(IsLit("Left light"));
    EXPECT_TRUE(IsLit("Right light"));
    Wait(45);  // the wire breaks
    ASSERT_TRUE(IsThere("Things/Power/Wire/Broken"));
    EXPECT_FALSE(IsLit("Right light"));
    Touch("Things/Right light");
    EXPECT_FALSE(IsLit("Right light")) << "without power";
    OpenAgain();
    ASSERT_TRUE(IsThere("Things/Power/Wire/Broken"));
    Touch("Things/Right light");
    EXPECT_FALSE(IsLit("Right light")) << "still without power";
    Touch("Things/Power/Wire");
    EXPECT_TRUE(IsThere("Things/Power/Ghost"));
    Touch("Things/Power/Ghost");
    EXPECT_FALSE(IsThere("Things/Power/Ghost"));
    Touch("Things/Fuse box");
    EXPECT_TRUE(IsLit("Left light") && IsLit("Right light"));
}

TEST_F(GrandparentsTest, TheSafeOpensBehindThePortrait) {
    Open("Parlour", {"Grandparents"});
    const std::string safe = "Things/Secret/";
    Touch(safe + "Portrait");
    Wait(1);
    Touch(safe + "Cover");
    Touch(safe + "Cover");
    Touch(safe + "Door");
    Wait(1);
    Put(safe + "Treasure/Golden ring", Vector2(-0.6f, 0.6f));
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Floor/Golden ring"));
}

TEST_F(GrandparentsTest, AHoseHangsFromTheTapUntilItIsRolledUp) {
    Open("Back garden", {"Grandparents", "Old kitchen"});
    Put("Things/Floor/Coiled hose", "Things/Tap/Spout");
    EXPECT_TRUE(IsThere("Things/Nozzle rest/Long nozzle"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Nozzle rest/Long nozzle"));
    Press(Middle("Things/Tap/Wheel"));
    Frame::Advance(6);
    Move(Vector2(-9.8f, 0.9f), 10);
    Release();
    Wait(1);
    EXPECT_FALSE(IsThere("Things/Nozzle rest"));
    EXPECT_TRUE(IsThere("Things/Floor/Coiled hose"));
}

TEST_F(GrandparentsTest, WhoStandsAtTheLadderClimbsIt) {
    Open("Old loft", {"Parlour", "Old bathroom"});
    Put("Things/Floor/Sleepy cousin", "Things/Ladder/Foot");
    Wait(3);
    EXPECT_TRUE(IsThere("Things/Ladder/Top/Sleepy cousin"));
    OpenAgain();
    Put("Things/Ladder/Top/Sleepy cousin", Vector2(3, 0.6f));
    Put("Things/Floor/Brave cousin", "Things/Ladder/Foot");
    Wait(3);
    EXPECT_TRUE(IsThere("Things/Ladder/Top/Brave cousin"));
}

}  // namespace
