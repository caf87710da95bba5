/*
 * These tests open a room from a description, handle food and dishes with a simulated finger, and
 * check what state the things are in afterwards. Several call OpenAgain in the middle of an action
 * and expect the action to be finished or undone, but not left halfway. The others stay in one
 * session and follow what is destroyed and grows back. Things are named by their paths, and a path
 * changes when a thing is put somewhere else. After OpenAgain the tests look things up anew
 * instead of using what they found before.
 */
#include "behaviours/food/food_item.h"
#include "behaviours/food/recipe_mixer.h"
#include "behaviours/food/silverware.h"
#include "visit.h"

namespace {

// The app is closed while a finger holds a thing of the kitchen, or while the thing is in the air or in the fire.
struct InterruptedTest : Visit {
    // Takes the path and not a found thing, so it can be asked right after OpenAgain. The pictures
    // have a position, scale and rotation of their own apart from the thing's, and an animation
    // that was cut short could leave its mark on either, so both are compared. It suits things
    // whose normal scale is 1.
    static void ExpectWhole(const std::string& path) {
        auto thing = At<KTDraggableObject>(path);
        // A thing may look right and still be lost to the player if its collider stayed off, so
        // that is checked first.
        EXPECT_TRUE(thing->Physics()->DraggableCollider()->Enabled()) << path << " can't be taken any more";
        EXPECT_EQ(thing->Sprites()->Scale(), Vector2(1, 1)) << path;
        EXPECT_EQ(thing->Sprites()->LocalPosition(), Vector2()) << path;
        // The rotation may be off by a tenth, while position and scale must match exactly.
        EXPECT_NEAR(thing->Sprites()->LocalRotation(), 0, 0.1f) << path;
        EXPECT_EQ(thing->Scale(), Vector2(1, 1)) << path;
    }
};

// One restart covers four things in different stages. The table below gives the picture expected
// after it, and then the picture of the one that replaces the thing once it is used up.
TEST_F(InterruptedTest, WhatIsCookedStaysCookedAndGrowsBackRaw) {
    Open(R"({"use": "kitchen/Stove", "at": [0, 3]}, {"use": "kitchen/Toaster", "at": [-6, 2]},
            {"use": "kitchen/Slice", "at": [-8, 1]}, {"use": "kitchen/Dough", "at": [4, 1]},
            {"use": "kitchen/FryingPan", "at": [-4, 1]}, {"use": "kitchen/Egg", "at": [7, 1]},
            {"use": "kitchen/Egg", "name": "Dropped egg", "at": [9, 1]}, {"use": "people/Girl", "at": [2, 0.8]},
            {"use": "kitchen/CoffeeCup", "at": [6, 1.5]})");
    Put("Egg", "Frying pan/Inside");
    Put("Coffee cup", "Girl/Pictures/Right hand");
    // The door is opened before the dough goes in and shut after it, and the four seconds that
    // follow are its time to bake.
    Touch("Stove/Door");
    Wait(0.5f);
    Put("Dough", "Stove/Oven");
    Touch("Stove/Door");
    Wait(4);
    Touch("Stove/Door");
    // Nothing waits for the toaster before the restart, so the slice is expected to be toasted by
    // the reopening itself.
    Put("Slice", "Toaster/Slots/Left");
    // Let go at a height of 6, the egg breaks. The picture is checked before the restart, because
    // afterwards the same egg must be whole again and the fall would leave no trace.
    Put("Dropped egg", Vector2(9, 6));
    EXPECT_EQ(PictureOf("Dropped egg"), "food/egg_broken");
    OpenAgain();
    struct {
        std::string path, cooked, raw;
    } const things[] = {{"Toaster/Slots/Left/Slice", "food/slice_toasted", "food/slice"},
                        {"Stove/Oven/Dough", "food/bread", "food/dough"},
                        {"Frying pan/Inside/Egg", "food/egg_fried", "food/egg"},
                        {"Dropped egg", "food/egg", "food/egg"}};
    // The cup is looked up under the girl's hand, so this fails if the restart lets it fall.
    EXPECT_TRUE(IsThere("Girl/Pictures/Right hand/Coffee cup"));
    ExpectWhole("Toaster/Slots/Left/Slice");
    for (auto& thing : things) {
        auto draggable = At<KTDraggableObject>(thing.path);
        EXPECT_EQ(PictureOf(thing.path), thing.cooked);
        // DestroyMe uses the thing up but leaves the object in place to grow back, so the same
        // reference can still be asked for its picture. The slice, for example, goes from
        // food/slice_toasted to food/slice at once.
        draggable->DestroyMe();
        EXPECT_EQ(draggable->Sprites()->MainSprite()->GetSprite()->GetName(), thing.raw) << "the next one";
    }
}

TEST_F(InterruptedTest, ABrokenCupGrowsBackWholeOnItsBoard) {
    Open(R"({"use": "wedding/Chest", "at": [0, 2], "below": {"Top": {"children": [{"use": "kitchen/CoffeeCup"}]}}})");
    std::string cup = "Chest of drawers/Top/Coffee cup";
    // From here the cup is no longer below the chest, so the next line asks PathOf for its new
    // path.
    Put(cup, Vector2(5, 8));
    EXPECT_EQ(PictureOf(PathOf("Coffee cup")), "kitchen/coffee_cup_broken");
    // The old path names the cup again only when it is back on the chest, and CanTouch is asked
    // only after that. The picture is compared a second later.
    WaitUntil([&] { return IsThere(cup) && CanTouch(cup); }, 60);
    Wait(1);
    EXPECT_EQ(PictureOf(cup), "kitchen/coffee_cup");
}

// The slice is in the slot from the start, so no finger ever puts it there. The toaster must
// notice it by itself, both at the beginning and when the next one has grown back.
TEST_F(InterruptedTest, ASliceThatBeginsInTheToasterIsToasted) {
    isSecondDay = false;
    Open(R"({"use": "kitchen/Toaster", "at": [0, 1],
             "below": {"Slots/Left": {"children": [{"use": "kitchen/Slice"}]}}})");
    auto isToasted = [] { return PictureOf("Toaster/Slots/Left/Slice") == "food/slice_toasted"; };
    WaitUntil(isToasted, 7);
    auto slice = At<KTDraggableObject>("Toaster/Slots/Left/Slice");
    slice->DestroyMe();
    // After 10 seconds the next slice is still hidden. The 21 seconds further down make it 31, the
    // time that the next test allows for growing back, and then up to 7 more are left for
    // toasting.
    Wait(10);
    EXPECT_FALSE(slice->Physics()->DraggableCollider()->Enabled()) << "nobody sees the next slice yet";
    Wait(21);
    WaitUntil(isToasted, 7);
}

// The right slot makes the toaster run while the left one holds a slice that is still hidden. That
// run mustn't brown the hidden slice, or it would appear ready-made.
TEST_F(InterruptedTest, AToasterLeavesTheSliceAloneThatGrowsBackInIt) {
    isSecondDay = false;
    Open(R"({"use": "kitchen/Toaster", "at": [0, 1],
             "below": {"Slots/Left": {"children": [{"use": "kitchen/Slice", "name": "Eaten"}]}}},
            {"use": "kitchen/Slice", "at": [6, 1]})");
    auto eaten = At<KTDraggableObject>("Toaster/Slots/Left/Eaten");
    eaten->DestroyMe();
    Put("Slice", "Toaster/Slots/Right");
    WaitUntil([] { return PictureOf("Toaster/Slots/Right/Slice") == "food/slice_toasted"; }, 7);
    EXPECT_FALSE(CanTouch("Toaster/Slots/Left/Eaten")) << "nobody sees it";
    // The picture is compared as soon as the slice has grown back, before the toaster can finish
    // with it.
    WaitUntil([&] { return !eaten->IsGrowingBack(); }, 31);
    EXPECT_EQ(PictureOf("Toaster/Slots/Left/Eaten"), "food/slice");
    Wait(2);
    // Line by line this is the same check as above, but for another reason: the slice is visible
    // now and locked while it toasts.
    EXPECT_FALSE(CanTouch("Toaster/Slots/Left/Eaten")) << "now it is toasted";
}

TEST_F(InterruptedTest, DoughThatGrowsBackInAnOvenStaysRaw) {
    isSecondDay = false;
    Open(R"({"use": "kitchen/Stove", "at": [0, 3], "below": {"Oven": {"children": [{"use": "kitchen/Dough"}]}}})");
    // The dough is used up before the door moves, so the oven is opened and shut around a hidden
    // one. Elsewhere in these tests four seconds behind a shut door make bread, but here it must
    // still be dough after 31.
    At<KTDraggableObject>("Stove/Oven/Dough")->DestroyMe();
    Touch("Stove/Door");
    Wait(1);
    Touch("Stove/Door");
    Wait(31);
    EXPECT_EQ(PictureOf("Stove/Oven/Dough"), "food/dough");
}

// Batter is the second recipe, so a bowl that fell back on the first one after a restart would
// fail. The ingredient is given as Flour while the recipe says flour, so the match has to ignore
// case.
TEST_F(InterruptedTest, ABowlKnowsWhatItHasMade) {
    Open(R"({"use": "kitchen/MixingBowl", "at": [0, 2],
             "KTECrafting": {"recipes": [{"name": "Soup", "ingredients": [{"name": "milk"}]},
               {"name": "Batter", "ingredients": [{"name": "flour"}]}]}})");
    At<KTECrafting>("Mixing bowl")->ReceiveIngredient("Flour");
    OpenAgain();
    auto bowl = At<KTECrafting>("Mixing bowl");
    // Stops the test here if there is no recipe, because the next line reads its name.
    ASSERT_TRUE(bowl->GetLastRecipe());
    EXPECT_EQ(bowl->GetLastRecipe()->name, "Batter");
    EXPECT_TRUE(bowl->fillObject->ActiveSelf());
    // The bowl is still full of batter, so it mustn't start another recipe.
    EXPECT_FALSE(bowl->canCraft);
}

// Eight batches are made and taken out without a restart. The bowl can craft again only when its
// cookies have left it, so canCraft tells whether a batch could really be taken.
TEST_F(InterruptedTest, ABowlNeverRunsOutOfCookies) {
    Open(R"({"use": "kitchen/MixingBowl", "at": [0, 2]})");
    int servings = 0;
    for (int batch = 0; batch < 8; ++batch) {
        for (auto* ingredient : {"flour", "sugar"}) At<KTECrafting>("Mixing bowl")->ReceiveIngredient(ingredient);
        Wait(0.3f);
        Press(Middle("Mixing bowl/Cookies"));
        // Each batch is laid 0.8 further to the right, from 2 for the first to 7.6 for the eighth,
        // so that they don't pile up on one spot.
        Move(Place("Mixing bowl") + Vector2(2 + 0.8f * float(batch), 0), 10);
        Release();
        Wait(1);
        if (At<KTECrafting>("Mixing bowl")->canCraft)
            ++servings;
        else
            break;
    }
    EXPECT_EQ(servings, 8) << "there are fewer, and the oldest come back";
}

// One room goes through a chain of restarts, each at another awkward moment, and later steps build
// on what the earlier ones left in the bowl.
TEST_F(InterruptedTest, NothingStaysHalfPouredThrownOrSpilt) {
    Open(R"({"use": "kitchen/MixingBowl", "at": [0, 2]}, {"use": "kitchen/Flour", "at": [-2, 1]},
            {"use": "kitchen/Sugar", "at": [-3, 1]}, {"use": "kitchen/Glass", "at": [3, 1]},
            {"use": "kitchen/Bottle", "at": [5, 1]}, {"use": "kitchen/Milk", "at": [2, 1]},
            {"use": "picnic/TrayDrink", "at": [-5, 1]}, {"use": "diner/Sausage", "at": [-7, 1]})");
    Take("Flour");
    // The flour is still held over the bowl when the room closes. The bag must come back upright,
    // and yet its flour must count as poured.
    CarryTo(Middle("Mixing bowl/Opening"));
    OpenAgain();
    ExpectWhole("Flour");
    EXPECT_FALSE(At<KTECrafting>("Mixing bowl")->IsEmptyInventory());
    // Sugar completes the recipe begun with the flour before the last restart, so the cookies also
    // prove that the bowl kept its contents.
    Put("Sugar", Middle("Mixing bowl/Opening"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Mixing bowl/Cookies")) << "they are done";
    Press(Middle("Mixing bowl/Cookies"));
    Move(Place("Mixing bowl") + Vector2(3, 0), 10);
    Release();
    Wait(1);
    // Once the cookies are taken, neither they nor the batter may be left in the bowl.
    EXPECT_FALSE(IsThere("Mixing bowl/Cookies"));
    EXPECT_FALSE(IsThere("Mixing bowl/Batter"));

    Take("Orange juice");
    CarryTo(Middle("Glass/Opening"));
    Wait(1);
    // Makes sure that the bottle is really tilted before the restart. Otherwise the check after it
    // would pass without any pouring.
    EXPECT_GT(At<KTDraggableObject>("Orange juice")->Sprites()->LocalRotation(), 50);
    OpenAgain();
    ExpectWhole("Orange juice");

    Take("Milk");
    CarryTo(Middle("Mixing bowl/Opening"));
    Wait(0.5f);
    OpenAgain();
    ExpectWhole("Milk");

    // The drink is first caught in the hand, and then, after the next restart, shortly after it
    // was set down.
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
    // The sausage had 0.3 seconds over the heat. It must look normal again but stay cooked.
    EXPECT_TRUE(At<KTEFoodItem>("Sausage")->isCooked);
}

TEST_F(InterruptedTest, ASpoonOfSoupDoesntMakeTheNextBitesSmall) {
    Open(R"({"use": "kitchen/SoupPot", "at": [0, 2]}, {"use": "kitchen/Spoon", "at": [5, 1]})");
    // Looks the spoon up at each call, so the same helper works before and after the restart.
    auto spoon = [] { return At<KTESilverware>("Spoon"); };
    auto biteSize = [&] { return spoon()->foodSprite->transform->LocalScale(); };
    Vector3 usual = biteSize();
    Take("Spoon");
    CarryTo(Middle("Soup pot/Opening"));
    Wait(0.5f);
    EXPECT_FALSE(spoon()->isEmpty());
    // Soup must change the size of the bite here, or the comparison after the restart would prove
    // nothing.
    EXPECT_NE(biteSize(), usual);
    OpenAgain();
    EXPECT_EQ(biteSize(), usual);
}

}  // namespace
