/*
 * Checks food and dishes under settings written as JSON right in the test, where a component's
 * fields are given or overridden next to the template it comes from. Open builds the room, At
 * finds a thing or component by its path, and Put drags one to a named place or point. Paths
 * follow the hierarchy, so a thing that was put into another has a new path afterwards. Several
 * tests call the scripts directly where the setting matters and not the touch.
 */
#include "behaviours/containers/stackable.h"
#include "behaviours/food/egg.h"
#include "behaviours/food/food_item.h"
#include "behaviours/food/recipe_mixer.h"
#include "behaviours/food/soup.h"
#include "behaviours/food/vessels.h"
#include "behaviours/pets/pet.h"
#include "visit.h"

namespace {

// Food and dishes whose content sets them up in another way than the rooms of our town.
struct FoodSettings : Visit {};

// With canCraft off the bowl refuses the flour, which therefore is still there for the second try.
// ResetAll opens the bowl, and the same flour goes in.
TEST_F(FoodSettings, AClosedBowlMakesNothingUntilItIsOpened) {
    Open(R"({"use": "kitchen/MixingBowl", "at": [0, 2], "KTECrafting": {"canCraft": false}},
            {"use": "kitchen/Flour", "at": [-4, 1]})");
    auto bowl = At<KTECrafting>("Mixing bowl");
    Put("Flour", "Mixing bowl/Opening");
    EXPECT_TRUE(bowl->IsEmptyInventory());
    bowl->ResetAll();
    Put("Flour", "Mixing bowl/Opening");
    EXPECT_FALSE(bowl->IsEmptyInventory());
}

TEST_F(FoodSettings, FoodThatIsEatenUpGrowsBackWhole) {
    Open(R"({"use": "kitchen/Slice", "at": [0, 1], "KTEFoodItem": {"respawnFull": false}})");
    auto slice = At<KTEFoodItem>("Slice");
    // One bite for every state. The last one eats the slice up, and it is back in its highest
    // state, which is whole, although respawnFull is off.
    for (int bites = slice->StateCount(); bites > 0; --bites) slice->ConsumeFood();
    EXPECT_EQ(slice->currentState, slice->StateCount() - 1);
    // Being thrown away is where respawnFull makes the difference: when it is off, the slice
    // returns in its last state, 0.
    slice->Draggable()->DestroyMe();
    EXPECT_EQ(slice->currentState, 0) << "thrown away";
}

TEST_F(FoodSettings, FoodBeginsHalfEaten) {
    Open(R"({"use": "Food", "name": "Egg", "picture": "food/egg", "at": [0, 1],
             "KTEFoodItem": {"foodSprites": ["food/egg", "food/egg_2"], "currentState": 0}})");
    EXPECT_EQ(At<KTEFoodItem>("Egg")->currentState, 0);
    // The pictures are listed from whole to nearly eaten, while the state counts down. With two
    // pictures, state 0 shows number 2 - 1 - 0 = 1, the bitten egg.
    EXPECT_EQ(PictureOf("Egg"), "food/egg_2");
}

// With destroyAfterLastState off, the eaten egg stays in the room and can be copied. The copy must
// not inherit that state but begin at 1, the highest of its two.
TEST_F(FoodSettings, ACopyOfEatenUpFoodIsWhole) {
    Open(R"({"use": "Food", "name": "Egg", "picture": "food/egg", "at": [0, 1],
             "KTEFoodItem": {"foodSprites": ["food/egg", "food/egg_2"], "destroyAfterLastState": false}})");
    auto egg = At<KTEFoodItem>("Egg");
    for (int bite = 0; bite < 2; ++bite) egg->ConsumeFood();
    EXPECT_TRUE(egg->IsEatenUp());
    Instantiate(egg->gameObject, egg->transform->Parent());
    EXPECT_EQ(At<KTEFoodItem>("Egg(Clone)")->currentState, 1);
    EXPECT_EQ(PictureOf("Egg(Clone)"), "food/egg");
}

// Builds a cone from plain parts, so that the order of eating comes from KTEIcecreamHandler and
// the three items named in it. The ice begins at -1, below its single state 0, and appears when
// FillIcecream is sent.
TEST_F(FoodSettings, IceIsEatenBeforeTheThingThatCarriesIt) {
    Open(R"({"use": "Food", "name": "Cone", "picture": "food/cone", "at": [0, 1],
             "KTEFoodItem": {"foodSprites": ["food/cone", "food/cone_bitten"]},
             "KTEIcecreamHandler": {
                "coneFoodItem": ".", "scoopsIcecreamFoodItem": "Scoops", "spritesIcecreamFoodItem": "Ice"},
             "children": [
                {"name": "Top", "layer": "L_INTERACTIVE", "KTIdentifier": {}, "SortingGroup": {},
                 "BoxCollider2D": {"isTrigger": true}, "KTHovering": {"hoverTag": "Picnic\\Scoop"}},
                {"name": "Scoops", "KTSprites": {}, "KTEFoodItem": {}},
                {"use": "Part", "name": "Ice", "at": [0, 0.6], "picture": "food/soft_ice", "KTSprites": {},
                 "KTEFoodItem": {"currentState": -1, "consumeDelay": 0.8, "foodSprites": ["food/soft_ice"]}}
             ]},
            {"use": "pets/Dog", "at": [4, 1]})");
    auto cone = At<KTEFoodItem>("Cone"), ice = At("Cone")->transform->FindChild("Ice")->Get<KTEFoodItem>();
    cone->SendMessage("FillIcecream", kWhite);
    Take("Cone");
    CarryTo(At<KTEPetController>("Dog")->socketData.mouth->WorldPosition());
    // The ice has a consumeDelay of 0.8, so 0.9 seconds are enough for its one bite. The cone is
    // still whole in state 1 and gets its first bite in the next 0.9 seconds.
    Wait(0.9f);
    EXPECT_TRUE(ice->IsEatenUp());
    EXPECT_EQ(cone->currentState, 1);
    Wait(0.9f);
    EXPECT_EQ(cone->currentState, 0);
    Drop();
}

TEST_F(FoodSettings, ABottleEmptiedToTheLastDropIsRefilled) {
    Open(R"({"use": "kitchen/Bottle", "name": "Bottle", "at": [0, 1], "KTEBottle": {"drinkLevel": 0.5}})");
    auto bottle = At<KTEBottle>("Bottle");
    int emptied = 0;
    bottle->onConsumed.Add(bottle.get(), [&] { ++emptied; });
    // With a drinkLevel of 0.5 two sips empty the bottle. The third finds nothing, and must
    // neither push the level below 0 nor report the end again.
    for (int sips = 0; sips < 3; ++sips) bottle->Drink();
    EXPECT_EQ(bottle->scale, 0);
    EXPECT_EQ(emptied, 1);
    bottle->SetWorldPosition({500, 1});  // where nobody sees it
    Wait(4);
    EXPECT_EQ(bottle->scale, 1);
}

// The content gives the soup a picture of its own, yet the pot shows "food/soup". Ten portions
// must still empty it.
TEST_F(FoodSettings, SoupRunsOutThoughItsPotHasAPicture) {
    Open(
        R"({"use": "kitchen/SoupPot", "at": [0, 2], "below": {"Soup": {"SpriteRenderer": {"sprite": "food/melon"}}}})");
    auto pot = At<KTESoupLaddleSpawner>("Soup pot");
    EXPECT_EQ(pot->Soup()->GetSprite()->GetName(), "food/soup");
    for (int portions = 0; portions < 10; ++portions) pot->ScaleSoup();
    EXPECT_TRUE(pot->isEmpty());
}

// The upper plate stands 0.9 above the lower one, which is the stack's offset, and hangs below the
// lower plate's pictures once the room is open. A plate with another on top must refuse food until
// that one is taken off.
TEST_F(FoodSettings, OnlyTheUppermostDishTakesFood) {
    Open(
        R"({"use": "family/StackedPlate", "at": [0, 1], "KTEStackable": {"stackHeightOffset": 0.9, "stack": ["../Top"]}},
            {"use": "family/StackedPlate", "name": "Top", "at": [0, 1.9]},
            {"use": "Food", "name": "Apple", "picture": "food/apple", "at": [4, 1]})");
    auto lower = At<KTEStackable>("Plate"), top = At<KTEStackable>("Plate/Pictures/Top");
    auto isRefused = [](auto& dish) {
        // The word template is needed because the type of dish depends on the lambda's parameter;
        // without it the compiler would read the < as a comparison.
        auto inside = dish->template Within<KTSocket>();
        // True from this callback means that the socket refuses the thing.
        return inside->draggableIgnoreInterogations.Invoke(At<KTDraggableObject>("Apple").get(), Vector2());
    };
    EXPECT_TRUE(isRefused(lower));
    EXPECT_FALSE(isRefused(top));
    top->UnStack();
    EXPECT_FALSE(isRefused(lower));
}

// The second plate stands 2 above the first, and the shelf is 1.5 high. With
// RemoveIfDraggableIsBigger the size of the whole pile counts, so the plate is refused until it is
// alone.
TEST_F(FoodSettings, ASocketForLowThingsRefusesAPile) {
    Open(
        R"({"use": "family/StackedPlate", "at": [0, 1], "KTEStackable": {"stackHeightOffset": 2, "stack": ["../Top"]}},
            {"use": "family/StackedPlate", "name": "Top", "at": [0, 3]},
            {"use": "Place", "name": "Shelf", "at": [5, 3], "takes": "Home\\Plate", "BoxCollider2D": {"size": [4, 1.5]},
             "KTSocket": {"RemoveIfDraggableIsBigger": true}})");
    auto plate = At<KTEStackable>("Plate");
    auto isRefused = [&] { return plate->Draggable()->socketIgnoreInterogations.Invoke(At<KTSocket>("Shelf").get()); };
    EXPECT_TRUE(isRefused());
    // Destroying the upper plate must take it off the stack as well. The lower one is then its own
    // last member and fits on the shelf.
    DestroyNow(At("Plate/Pictures/Top"));
    EXPECT_FALSE(isRefused());
    EXPECT_EQ(plate->GetLastMember(), plate.get());
}

// A plate that joins a pile with an apple on it would keep the next plate from being added, so the
// apple has to come off.
TEST_F(FoodSettings, PlatesOfAPileAreEmptiedForTheNextOne) {
    Open(
        R"({"use": "Place", "name": "Rack", "at": [0, 2], "takes": "Home\\Plate", "BoxCollider2D": {"size": [1.6, 2], "offset": [0, 1]},
             "KTSocket": {"maxAcceptedItems": -1, "MoveAnimation": false}, "KTEStackInSocket": {}, "children": [
                {"use": "family/StackedPlate", "name": "Lowest"}]},
            {"use": "family/StackedPlate", "name": "Full", "at": [-4, 1]},
            {"use": "family/StackedPlate", "name": "Next", "at": [4, 1]},
            {"use": "Food", "name": "Apple", "picture": "food/apple", "at": [7, 1]})");
    Put("Apple", "Full");
    auto pile = At<KTEStackable>("Rack/Lowest");
    At<KTEStackable>("Full")->AddToStackParent(pile.get());  // as if it was dropped right onto the pile
    Put("Next", "Rack");
    // The two are Full and Next. The lowest plate carries the list and is not counted in it.
    EXPECT_EQ(pile->stack.size(), 2u);
}

// The stove names just "Ring" as its stoveCont, but the pan stands on the other one. Lifting it
// from there has to end the cooking just the same.
TEST_F(FoodSettings, AnEggIsSavedWhenItsPanLeavesAnyRingOfAStove) {
    Open(
        R"({"use": "Furniture", "name": "Stove", "picture": "cave/table", "at": [0, 2], "KTEStove": {"stoveCont": "Ring", "isOn": true}, "children": [
                {"use": "Place", "name": "Ring", "at": [-1, 1.2], "takes": "Kitchen\\Hob"},
                {"use": "Place", "name": "Other ring", "at": [1, 1.2], "takes": "Kitchen\\Hob"}]},
            {"use": "kitchen/FryingPan", "name": "Pan", "at": [-5, 1]}, {"use": "kitchen/Egg", "name": "Egg", "at": [5, 1]})");
    Put("Pan", "Stove/Other ring");
    Put("Egg", At("Stove/Other ring/Pan")->Within<KTSocket>()->WorldPosition());
    // Kept by reference, because the egg's path changes when the pan is carried away.
    Ref<KTEEgg> egg = FindThing("Egg")->Get<KTEEgg>();
    Wait(1);
    // After one second of heat the egg is not done. Four more seconds off the stove must not
    // finish it.
    Put("Stove/Other ring/Pan", OnFloor(-4));
    Wait(4);
    EXPECT_FALSE(egg->isCooked);
}

TEST_F(FoodSettings, DishesWorkWithoutThePartsThatShowTheirContent) {
    std::vector<std::string> dishes{"KTESilverware", "KTEFork",  "KTECoffeeCup", "KTEKettle",
                                    "KTEPopcornBox", "KTEGlass", "KTEFryingPan"};
    std::string things;
    float x = -8;
    // Puts each script on a plain thing with a button for its picture, two apart from x = -6 to 6.
    // Every entry ends with a comma, so the cup at 8 closes the list.
    for (auto& dish : dishes)
        things += R"({"use": "Thing", "picture": "parts/button", "name": ")" + dish + R"(", "at": [)" +
                  std::to_string(x += 2) + ", 1], \"" + dish + R"(": {}},)";
    Open(things + R"({"use": "Cup", "at": [8, 1]})");
    for (auto& dish : dishes) Put(dish, OnFloor(0));  // an error in the log fails the test
}

// This food item sits two levels below the thing that is dragged, so CookFood has to work on a
// part that is no thing of its own.
TEST_F(FoodSettings, FoodThatIsAPartOfAThingIsCooked) {
    Open(R"({"use": "picnic/Cone", "at": [0, 1]})");
    auto cone = At("Cone/Pictures/Cone")->Get<KTEFoodItem>();
    cone->CookFood(true);
    EXPECT_TRUE(cone->isCooked);
}

}  // namespace
