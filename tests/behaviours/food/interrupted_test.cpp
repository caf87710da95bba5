#include "../../visit.h"
#include "behaviours/food/food_item.h"
#include "behaviours/food/recipe_mixer.h"

namespace {

// The app is closed while something of the kitchen is in the finger, in the air or in the fire.
struct InterruptedTest : Visit {
    static void ExpectWhole(const std::string& path) {
        auto thing = At<KTDraggableObject>(path);
        EXPECT_TRUE(thing->Physics()->DraggableCollider()->Enabled()) << path << " can't be taken any more";
        EXPECT_EQ(thing->Sprites()->Scale(), Vector2(1, 1)) << path;
        EXPECT_EQ(thing->Sprites()->LocalPosition(), Vector2()) << path;
        EXPECT_NEAR(thing->Sprites()->LocalRotation(), 0, 0.1f) << path;
        EXPECT_EQ(thing->Scale(), Vector2(1, 1)) << path;
    }
};

TEST_F(InterruptedTest, NothingStaysHalfPouredThrownOrSpilt) {
    Open(
        R"({"use": "kitchen/MixingBowl", "at": [0, 2]}, {"use": "kitchen/Flour", "at": [-2, 1]}, {"use": "kitchen/Sugar", "at": [-3, 1]},
            {"use": "kitchen/Glass", "at": [3, 1]}, {"use": "kitchen/Bottle", "at": [5, 1]}, {"use": "kitchen/Milk", "at": [2, 1]},
            {"use": "picnic/TrayDrink", "at": [-5, 1]}, {"use": "diner/Sausage", "at": [-7, 1]})");
    Take("Flour");
    CarryTo(Middle("Mixing bowl/Opening"));
    OpenAgain();
    ExpectWhole("Flour");
    EXPECT_FALSE(At<KTECrafting>("Mixing bowl")->IsEmptyInventory());
    Put("Sugar", Middle("Mixing bowl/Opening"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Mixing bowl/Cookies")) << "they are done";
    Press(Middle("Mixing bowl/Cookies"));
    Move(Place("Mixing bowl") + Vector2(3, 0), 10);
    Release();
    Wait(1);
    EXPECT_FALSE(IsThere("Mixing bowl/Cookies"));
    EXPECT_FALSE(IsThere("Mixing bowl/Batter"));

    Take("Orange juice");
    CarryTo(Middle("Glass/Opening"));
    Wait(1);
    EXPECT_GT(At<KTDraggableObject>("Orange juice")->Sprites()->LocalRotation(), 50);
    OpenAgain();
    ExpectWhole("Orange juice");

    Take("Milk");
    CarryTo(Middle("Mixing bowl/Opening"));
    Wait(0.5f);
    OpenAgain();
    ExpectWhole("Milk");

    Take("Iced tea");
    OpenAgain();
    ExpectWhole("Iced tea");
    Put("Iced tea", Vector2(-5, 1.2f));
    Wait(0.3f);
    At<KTEFoodItem>("Sausage")->CookFood();
    Wait(0.3f);
    OpenAgain();
    ExpectWhole("Iced tea");
    EXPECT_FALSE(IsThere("Iced tea/Puddle"));
    ExpectWhole("Sausage");
    EXPECT_TRUE(At<KTEFoodItem>("Sausage")->isCooked);
}

}  // namespace
