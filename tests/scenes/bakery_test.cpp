/*
 * Plays the kitchens and shops for cakes and pizzas as a finger would: fill the bowl, pour it into
 * a machine, bake, pile up, decorate, cut and eat. The fixtures build on one another: BakeryTest
 * fills, pours and feeds, TierCakeTest adds the pile of three cakes, and PizzaTest the toppings
 * and the oven. Steps name things by their paths in the scene, which change when a thing is put
 * somewhere else. Machines, tables and spawners keep their state between helpers, so the order of
 * calls matters. OpenAgain often comes halfway, because what was begun has to go on after a
 * restart.
 */
#include "behaviours/fire/fire.h"
#include "behaviours/food/recipe_mixer.h"
#include "behaviours/toolkit/effect.h"
#include "core/objects/camera_manager.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "engine/draw/sprite_renderer.h"
#include "locations/bakery/cakes.h"
#include "locations/bakery/pizza.h"
#include "visit.h"

namespace {

struct BakeryTest : Visit {
    static std::string OnTable(const std::string& thing) { return "Things/Mixing table/Surface/" + thing; }
    // Holds a thing over a place that grips it, and brings the thing back.
    static void HoldOver(const std::string& thing, const std::string& place, float seconds) {
        // Read before the thing is taken, because from then on its position follows the finger.
        auto home = At(thing)->transform->Position();
        Take(thing);
        Move(Middle(place), 12);
        Wait(seconds);
        Move(home, 12);
        CarryTo(home);
        Drop();
    }

    static void Throw(const std::string& thing, const std::string& place) {
        Take(thing);
        CarryTo(place);
        Release();
        Wait(1);
    }

    // A finger that rests on a cake cuts it. The slice goes into the mouth of this person.
    static void Eat(const std::string& slices, const std::string& person) {
        // The finger stays down from the cut to the mouth: half a second of rest cuts the slice,
        // and two seconds at the mouth leave time for it to be eaten before the finger lets go.
        Press(Middle(slices));
        Wait(0.5f);
        Move(Place(person + "/Pictures/Mouth") - Vector2(0, 0.3f), 12);
        Wait(2);
        Release();
        Wait(0.5f);
    }

    // Bakes one of the robot's cakes: of the kind that the robot shows, or of the next kind.
    enum class Kind { Shown, Next };
    static void BakeSmall(Kind kind) {
        std::string robot = "Things/Cake robot";
        for (auto name : {"flour", "egg", "milk"}) At<KTECrafting>(OnTable("Batter bowl"))->ReceiveIngredient(name);
        HoldOver(OnTable("Batter bowl"), robot + "/Funnel", 2.3f);
        // The robot keeps the kind it was switched to. In the party test Next gives CherryCake,
        // then BlueberryCake, then CherryCake again, and Shown after that one more CherryCake.
        if (kind == Kind::Next) Touch(Place(robot + "/Dough") + Vector2(0, 0.2f));
        Wait(0.5f);
        Touch(robot + "/Bake");
        Wait(3.3f);
    }

    // Counts all things that can be carried, wherever they are.
    static std::map<std::string, int> Things() {
        std::map<std::string, int> things;
        // Hidden things count too, so slices waiting in a pool are in the numbers, and a
        // comparison before and after finds what was lost or doubled.
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) ++things[thing->GetName()];
        return things;
    }

    // Bakes a cake. dough and look count from what the machine shows now.
    static void Bake(int dough, int look) {
        std::string machine = "Things/Cake machine";
        auto batter = At<KTECrafting>(OnTable("Batter bowl"));
        // A bowl that was filled by hand before the call is used as it is; only one without a
        // recipe gets the three ingredients here.
        if (!batter->GetLastRecipe())
            for (auto name : {"flour", "egg", "milk"}) batter->ReceiveIngredient(name);
        EXPECT_TRUE(IsThere(machine + "/Batter hint"));
        HoldOver(OnTable("Batter bowl"), machine + "/Funnel", 2.3f);
        ASSERT_FALSE(batter->GetLastRecipe()) << "it is still full";
        EXPECT_FALSE(IsThere(machine + "/Batter hint")) << "it asks for more";
        auto touchNext = [&](const std::string& button) {
            Touch(Place(machine + button) + Vector2(0.5f, 0));
            Wait(0.5f);
        };
        // The dough comes first, since its choice is confirmed before the look is chosen. Both go
        // on from the last cake: (0, 0), (1, 1) and (1, 0) in a row give StrawberryBigCake,
        // ChocolateHeartsBigCake and MintBigCake.
        for (int i = 0; i < dough; ++i) touchNext("/Dough");
        Touch(machine + "/Dough is right");
        for (int i = 0; i < look; ++i) touchNext("/Cake");
        Touch(machine + "/Bake");
    }

    static void OpenMachine() {
        Touch("Things/Cake machine/Door");
        Wait(1);
    }
};

struct TierCakeTest : BakeryTest {
    static inline const std::string machine = "Things/Cake machine", plate = "Things/Decorating table/Turntable/Cakes",
                                    lowest = plate + "/StrawberryBigCake", onLowest = lowest + "/Pictures/";

    static int CountGhosts() {  // outlines of the places where decorations can be put
        int count = 0;
        for (auto* picture : GameObject::FindAll<SortingGroup>()) count += picture->GetName() == "Ghost";
        return count;
    }

    // place counts from the plate. ghosts is how many outlines must be seen while the finger holds
    // the decoration; after it lets go none may be left.
    static void Decorate(const std::string& jar, Vector2 place, int ghosts) {
        Press(Middle(jar));
        Frame::Advance(9);
        EXPECT_EQ(CountGhosts(), ghosts) << jar;
        Move(Place(plate) + place, 15);
        Frame::Advance(5);
        Release();
        Wait(1);
        EXPECT_EQ(CountGhosts(), 0);
    }

    void PileUpThreeTiers() {
        Bake(0, 0);
        // Nobody waits for the first cake: the restart finishes it, while the other two get four
        // seconds.
        OpenAgain();
        OpenMachine();
        ASSERT_TRUE(IsThere(machine + "/Out/StrawberryBigCake"));
        Put(machine + "/Out/StrawberryBigCake", plate);
        ASSERT_TRUE(IsThere(lowest));
        Bake(1, 1);
        Wait(4);
        OpenMachine();
        Take(machine + "/Out/ChocolateHeartsBigCake");
        // One cake stands on the plate already, so the outline has to appear 0.66 above the plate,
        // where the second tier will be.
        auto ghost = At<SpriteRenderer>(plate + "/Ghosts/Cake");
        EXPECT_TRUE(ghost->Enabled()) << "it shows where it will stand";
        EXPECT_NEAR(ghost->transform->Position().y, Place(plate).y + 0.66f, 0.01f);
        CarryTo(plate);
        Drop();
        EXPECT_FALSE(ghost->Enabled());
        // The upper cakes hang below the pictures of the lowest, both directly, so whoever carries
        // the lowest carries the pile.
        ASSERT_TRUE(IsThere(onLowest + "ChocolateHeartsBigCake"));
        OpenAgain();
        Bake(1, 0);
        Wait(4);
        OpenMachine();
        Put(machine + "/Out/MintBigCake", plate);
        ASSERT_TRUE(IsThere(onLowest + "MintBigCake"));
    }

    // Feeds a tier's five slices to the taster, one by one. The restart comes with three left, so
    // a half-eaten tier must keep its count, and the tier must be gone after the fifth.
    void EatTier(const std::string& tier) {
        for (int slice = 5; slice > 0; --slice) {
            ASSERT_TRUE(IsThere(tier)) << slice << " slices are left";
            if (slice == 3) OpenAgain();
            Eat(tier + "/Pictures/Slices", "Things/Floor/Cake taster");
        }
        EXPECT_FALSE(IsThere(tier));
    }
};

TEST_F(TierCakeTest, ACakeOfThreeTiersIsSharedOut) {
    Open("Cake kitchen");
    auto before = Things();
    for (auto thing : {"Flour", "Egg"}) Throw(OnTable(thing), OnTable("Batter bowl/Pictures/Opening"));
    HoldOver(OnTable("Milk"), OnTable("Batter bowl/Pictures/Opening"), 1.5f);
    ASSERT_TRUE(At<KTECrafting>(OnTable("Batter bowl"))->GetLastRecipe());
    OpenAgain();
    PileUpThreeTiers();

    // Nine outlines for the first side decoration, eight for the second because one place is
    // taken, and one for the top. The shift of 0.7 to either side picks the left or the right
    // socket.
    Decorate("Things/Jar of side decorations", {-0.7f, 0.6f}, 9);
    Decorate("Things/Jar of side decorations", {0.7f, 0.6f}, 8);
    Decorate("Things/Jar of top decorations", {0, 2}, 1);
    EXPECT_TRUE(IsThere(onLowest + "decor_socket_left/Flower decoration"));
    EXPECT_TRUE(IsThere(onLowest + "decor_socket_right/Star decoration"));
    EXPECT_TRUE(IsThere(onLowest + "MintBigCake/Pictures/decor_socket_top/Candle decoration"));
    OpenAgain();
    EXPECT_TRUE(IsThere(onLowest + "decor_socket_left/Flower decoration"));
    EXPECT_TRUE(IsThere(onLowest + "MintBigCake/Pictures/decor_socket_top/Candle decoration"));

    std::string table = "Things/Tasting table/Surface", cake = table + "/StrawberryBigCake";
    Put(lowest, table);
    EXPECT_TRUE(IsThere(cake));
    // From the top down: the upper tiers belong to the lowest cake, which therefore has to be
    // eaten last.
    for (std::string tier : {"/Pictures/MintBigCake", "/Pictures/ChocolateHeartsBigCake", ""}) {
        EatTier(cake + tier);
        OpenAgain();
    }
    for (auto& [thing, count] : Things()) EXPECT_EQ(count, before.count(thing) ? before.at(thing) : 0) << thing;

    int lyingAbout = 0;
    for (auto* thing : At("Things")->AllWithin<KTDraggableObject>())
        lyingAbout += thing->GetName().find("slice") != std::string::npos;
    EXPECT_EQ(lyingAbout, 0) << "slices that were eaten";
}

TEST_F(BakeryTest, TwoThingsStayOnTheirPlate) {
    Open(R"({"use": "Plate", "name": "Red", "at": [0, 1], "below": {"Plate": {"children": [
                {"use": "Food", "name": "Cookie", "picture": "food/cookie"}]}}},
            {"use": "kitchen/Egg", "name": "Egg", "at": [-4, 1]})");
    Put("Egg", Place("Red/Plate") + Vector2(0.19f, 0.1f));
    Vector2 cookie = Place("Red/Plate/Cookie"), egg = Place("Red/Plate/Egg");
    OpenAgain();
    EXPECT_EQ(Place("Red/Plate/Cookie"), cookie);
    EXPECT_EQ(Place("Red/Plate/Egg"), egg);
}

TEST_F(BakeryTest, NobodyBakesForNothing) {
    Open("Cake kitchen");
    std::string machine = "Things/Cake machine", cake = machine + "/Out/StrawberryBigCake";
    // The first two cakes go to a table each. In the third round both still stand there, so the
    // machine must hold one thing, but not a third StrawberryBigCake.
    for (std::string table : {"Things/Tasting table/Surface", "Things/Decorating table/Turntable/Cakes", ""}) {
        Bake(0, 0);
        Wait(4);
        OpenMachine();
        EXPECT_EQ(At<KTSocket>(machine + "/Out")->Count(), 1);
        EXPECT_EQ(IsThere(cake), !table.empty()) << "there are two of them";
        if (IsThere(cake)) Put(cake, table);
    }
    // Small hands let go before anything is poured.
    for (auto thing : {"Flour", "Egg", "Milk"}) Throw(OnTable(thing), OnTable("Batter bowl/Pictures/Opening"));
    EXPECT_TRUE(At<KTECrafting>(OnTable("Batter bowl"))->GetLastRecipe());
    Throw(OnTable("Batter bowl"), machine + "/Funnel");
    EXPECT_FALSE(IsThere(machine + "/Batter hint")) << "it asks for more";
}

TEST_F(BakeryTest, ACakeWaitsBehindItsDoorAfterARestart) {
    Open("Cake kitchen");
    OpenMachine();
    Bake(0, 0);
    UseAnotherApp();
    Wait(0.2f);
    // A fifth of a second isn't enough to bake, and leaving the app doesn't hurry it. The restart
    // then finishes the cake without the usual four seconds.
    EXPECT_EQ(At<KTSocket>("Things/Cake machine/Out")->Count(), 0) << "it isn't done yet";
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Cake machine/Door/1"));
    EXPECT_EQ(At<KTSocket>("Things/Cake machine/Out")->Count(), 1);
}

TEST_F(BakeryTest, TheRobotBakesAnotherWhenAllItsCakesLieAbout) {
    Open("Party kitchen");
    auto out = At<KTSocket>("Things/Cake robot/Out");
    for (int cake = 0; cake < 8; ++cake) {
        BakeSmall(Kind::Shown);
        ASSERT_EQ(out->Count(), 1) << cake;
        // Each cake gets a spot of its own, 1.8 apart from -7 to 5.6, and leaves the outlet empty
        // for the next.
        Put(out->FirstChild()->gameObject->Path(), OnFloor(-7 + 1.8f * float(cake), 0.3f));
    }
}

// Puts toppings on a pizza, bakes it and opens the oven again.
struct PizzaTest : BakeryTest {
    static inline const std::string kOven = "Things/Pizza oven", kWork = "Things/Pizza counter/Work place",
                                    kDough = "Things/Pizza counter/Dough";
    // Where the first pizza lies in the oven; a later one is called "Second pizza" while the first
    // is still in use.
    static std::string Baked() { return kOven + "/Inside/Pizza"; }
    static void Begin(const std::string& topping) {
        PutNext(kDough, Middle(kWork));
        Top(topping);
    }

    // Adds one topping as a finger would. Cheese falls from a mill that is touched, sauce runs
    // from a bottle that has to be held, and the rest is dropped from a bowl.
    static void Top(const std::string& topping) {
        if (topping == "Cheese") {
            Touch("Things/Pizza counter/Cheese mill", 1);
            return;
        }
        bool isSauce = topping == "Ketchup";
        Press(Middle(isSauce ? "Things/Flour table/Sauce rack" : "Things/Bowl of " + topping));
        Frame::Advance(9);
        // Toppings are let go 0.3 lower than the bottle and after 0.2 seconds; the bottle stays
        // for 1.3 seconds so that its ketchup falls.
        Move(Middle(kWork) + Vector2(-0.2f, 0.1f) - Vector2(0, isSauce ? 0 : 0.3f), 12);
        Wait(isSauce ? 1.3f : 0.2f);
        Release();
        Wait(0.7f);
    }

    static void TouchDoor() {
        Touch(kOven + "/Door");
        Wait(0.6f);
    }

    // Needs a shut oven and leaves it open, so a caller shuts the door before the next Bake. It
    // hides the cakes' Bake of two counts: here the number is the seconds behind the shut door.
    static void Bake(float seconds) {
        TouchDoor();
        Put(kWork + "/Pizza", kOven + "/Inside");
        ASSERT_TRUE(IsThere(Baked()));
        TouchDoor();
        Wait(seconds);
        TouchDoor();
    }

    static std::string Look(const std::string& pizza) { return PictureOf(pizza + "/Pictures/food_sprite"); }
};

TEST_F(PizzaTest, EveryRecipeIsBakedAndEaten) {
    Open("PizzaRoom");
    const struct {
        std::vector<std::string> toppings;
        // kind names the slices that lie on the baked pizza, look the picture of the whole one,
        // whose ending is the number of slices left. Ketchup alone already makes the kind
        // "Cheese"; with all toppings the pineapple wins.
        std::string kind, look;
    } pizzas[] = {
        {{"salami"}, "Salami", "pizza_salami_6"},
        {{"Ketchup", "mushrooms"}, "Mushroom", "pizza_mushroom_6"},
        {{"pineapple", "Cheese"}, "Pineapple", "pizza_pineapple_6"},
        {{"peppers"}, "Pepper", "pizza_pepper_6"},
        {{"Ketchup"}, "Cheese", "pizza_basil_6"},
        {{"Ketchup", "Cheese"}, "Cheese", "pizza_basil_6"},
        {{"Ketchup", "Cheese", "peppers", "mushrooms", "salami", "pineapple"},
         "Pineapple",
         "pizza_pineapple_6"},  // all toppings together
    };
    for (auto& [toppings, kind, look] : pizzas) {
        PutNext(kDough, Middle(kWork));
        ASSERT_TRUE(IsThere(kWork + "/Pizza"));
        for (auto& topping : toppings) Top(topping);
        EXPECT_EQ(At<KTCCreatePizzaHandler>(kWork + "/Pizza")->ingredients.size(), toppings.size()) << kind;
        Bake(5.2f);
        EXPECT_EQ(Look(Baked()), "bakery/" + look);
        Put(Baked(), "Things/Dinner table/Surface");
        TouchDoor();
        std::string pizza = "Things/Dinner table/Surface/Pizza";
        // The picture counts down from 6 to 1 as slices are eaten. The restart with three left
        // checks that the count is kept.
        for (int slice = 6; slice > 0; --slice) {
            ASSERT_TRUE(IsThere(pizza + "/Pictures/Slices/" + kind)) << slice;
            if (slice == 3) OpenAgain();
            EXPECT_TRUE(Look(pizza).ends_with(std::to_string(slice))) << Look(pizza);
            Eat(pizza + "/Pictures/Slices/" + kind, "Things/Floor/Pizza courier");
        }
        EXPECT_FALSE(IsThere(pizza)) << "it is dough again";
    }
}

TEST_F(PizzaTest, NoKetchupFallsOutOfABottleThatIsOnlyCarriedPast) {
    Open("PizzaRoom");
    PutNext(kDough, Middle(kWork));
    Press(Middle("Things/Flour table/Sauce rack"));
    Frame::Advance(9);
    Move(Middle(kWork) + Vector2(-0.2f, 0.1f), 12);
    Move(OnFloor(-3, 1), 12);
    Release();
    Wait(0.7f);
    EXPECT_TRUE(At<KTCCreatePizzaHandler>(kWork + "/Pizza")->ingredients.empty());
}

TEST_F(PizzaTest, AllHaveASliceAndTheNextOneIsMade) {
    Open("PizzaRoom");
    std::string first = kWork + "/Pizza", second = kWork + "/Second pizza";
    Begin("salami");
    Bake(5.2f);
    Put(Baked(), kWork);
    auto pizza = At<KTDraggableObject>(first);
    // Six slices side by side from -9 to -4. None is eaten, so the pizza still exists without a
    // picture, and the next one from the dough needs another name.
    for (int slice = 0; slice < 6; ++slice)
        PutNext(first + "/Pictures/Slices/Salami", OnFloor(-9 + float(slice), 0.3f));
    EXPECT_FALSE(pizza->Sprites()->Active()) << "its shadow lies there";
    OpenAgain();
    Begin("mushrooms");
    ASSERT_TRUE(IsThere(second)) << "the first is in its way";
    EXPECT_TRUE(IsThere(second + "/Pictures/Toppings/Mushroom"));

    Put(second, kOven + "/Inside");
    TouchDoor();
    Wait(1);
    // Only a second was spent behind the shut door; the restart brings the rest of the baking, and
    // the clock hand stands at 0 afterwards.
    OpenAgain();
    EXPECT_EQ(Look(kOven + "/Inside/Second pizza"), "bakery/pizza_mushroom_6") << "it was baked meanwhile";
    EXPECT_FLOAT_EQ(At(kOven + "/Clock/Hand")->transform->LocalEuler().z, 0);
}

TEST_F(PizzaTest, ItsFireIsPutOutAndLitAgain) {
    Open("PizzaRoom");
    std::string box = kOven + "/Fire box";
    auto fire = At<KTEFire>(box + "/Fire");
    ASSERT_TRUE(fire->IsBurning());
    auto can = Take("Things/Floor/Oven extinguisher");
    CarryTo(Middle(box + "/Fire") + Vector2(0.9f, -0.6f));
    WaitUntil([&] { return !fire->IsBurning(); }, 5);
    CarryTo(OnFloor(-8.9f));
    Drop();
    Touch(box);
    Wait(2);
    EXPECT_TRUE(fire->IsBurning());
}

TEST_F(PizzaTest, ItsMenuStaysOpenAtThePageThatWasChosen) {
    Open("PizzaRoom");
    auto menu = [] { return PictureOf("Things/Menu"); };
    Touch("Things/Menu");
    OpenAgain();
    EXPECT_EQ(menu(), "bakery/menu_mushroom");
    Touch("Things/Menu");
    EXPECT_EQ(menu(), "bakery/menu_pineapple");
}

TEST_F(PizzaTest, OneThatIsForgottenBurns) {
    Open("PizzaRoom");
    Begin("salami");
    Bake(7);  // opens the oven in time
    EXPECT_EQ(Look(Baked()), "bakery/pizza_salami_6");
    Put(Baked(), kWork);
    // Seven seconds in the oven and eight outside are more than the time after which a pizza
    // burns, so the time outside must not count.
    Wait(8);
    std::string rain = "Things/Smoke detector/Rain", pizza = kWork + "/Pizza";
    EXPECT_FALSE(IsThere(rain));
    EXPECT_EQ(At<SpriteRenderer>(pizza + "/Pictures/food_sprite")->GetColor(), kWhite);

    Put(pizza, kOven + "/Inside");
    TouchDoor();
    OpenAgain();  // a baked pizza stays as it is
    TouchDoor();
    EXPECT_EQ(Look(Baked()), "bakery/pizza_salami_6");
    Put(Baked(), "Things/Dinner table/Surface");
    TouchDoor();

    Begin("salami");
    TouchDoor();
    Put(kWork + "/Second pizza", kOven + "/Inside");
    TouchDoor();
    // Eleven seconds in the shut oven bring smoke, and the rain must follow within 2.5 more, so
    // between 11 and 13.5 seconds.
    Wait(11);
    EXPECT_FALSE(IsThere(rain)) << "it only smokes";
    WaitUntilThere(rain, 2.5f);
    TouchDoor();
    std::string burnt = kOven + "/Inside/Second pizza";
    EXPECT_LT(At<SpriteRenderer>(burnt + "/Pictures/food_sprite")->GetColor().b, 0.5f);
    OpenAgain();
    Wait(5);
    EXPECT_FALSE(IsThere(rain));
    EXPECT_LT(At<SpriteRenderer>(burnt + "/Pictures/food_sprite")->GetColor().b, 0.5f);
}

TEST_F(PizzaTest, TheRainEndsAFireInTheOven) {
    Open("PizzaRoom");
    Begin("salami");
    TouchDoor();
    Put(kWork + "/Pizza", kOven + "/Inside");
    TouchDoor();
    At<KTEFire>(kOven + "/Fire box/Fire")->StopFire(1);  // like the extinguisher does
    // 13.5 seconds are 11 and 2.5, the longest that the test above grants the rain to begin; four
    // more must end the fire.
    Wait(13.5f);
    auto burns = [&] { return Effect(At<KTEInstantiateParticleSystem>(kOven + "/Burning")).IsPlaying(); };
    EXPECT_TRUE(burns());
    Wait(4);
    EXPECT_FALSE(burns()) << "the rain ends it";
}

TEST_F(PizzaTest, ToppingsGoBackToTheirBowlUnlessSomebodyHasThem) {
    Open("PizzaRoom");
    std::string bowl = "Things/Bowl of salami", girl = "Things/Floor/Cheese lover";
    auto hasSalami = [&](const std::string& person) {
        for (auto* thing : At(person)->AllWithin<KTDraggableObject>())
            if (thing->GetName() == "Salami") return true;
        return false;
    };
    // Leaves the finger down, so the caller decides whether and when to let go.
    auto take = [&](Vector2 to) {
        Press(Middle(bowl));
        Frame::Advance(9);
        Move(to, 12);
    };
    take(Middle(girl));
    Release();
    Wait(1);
    ASSERT_TRUE(hasSalami(girl));
    OpenAgain();
    Ref<GameObject> lover = At(girl);
    lover->SetActive(false);  // as in a closed menu strip
    lover->SetActive(true);
    take(OnFloor(-3, 0.5f));
    // After 25 seconds a topping that nobody has goes back to its bowl. Neither the girl's salami
    // nor the one under the finger may do so, though the girl was switched off in between.
    Wait(25);
    EXPECT_TRUE(hasSalami(girl));
    EXPECT_EQ(KTCameraManager::Instance()->GetCurrentObjects().size(), 1u) << "a finger still holds it";
    Release();
    Wait(25);
    EXPECT_GE(At<KTClickSpawner>(bowl)->poolTransform->ChildCount(), 1);
}

// The spawner "Ham" has four slices, and hands out those that were eaten again.
TEST_F(PizzaTest, SixSlicesAreEatenOfEveryPizza) {
    std::string slice = R"({"use": "bakery/PizzaSlice", "picture": "bakery/pizza_slice_salami",
                            "bites": ["bakery/pizza_slice_salami"]})";
    // Both entries of foodSprites fit a pizza of ham, and the later one has to win. Its pictures
    // are ordered from the whole pizza down.
    Open(R"({"use": "bakery/Pizza", "at": [0, 2], "KTCCreatePizzaHandler": {
                "recipes": [{"ingredientsRequired": ["Ham"]}],
                "foodSprites": [
                    {"name": "Ham", "foodSprites": ["bakery/dough"]},
                    {"name": "Ham Pineapple", "foodSprites": ["bakery/pizza_salami_6", "bakery/pizza_salami_5"]}]},
             "below": {"Pictures/Slices": {"children": [
                {"use": "bakery/PizzaSlices", "name": "Ham", "below": {"Pool": {"children": [)" +
         slice + ", " + slice + ", " + slice + ", " + slice + "]}}}]}}}");
    auto pizza = At<KTCCreatePizzaHandler>("Pizza");
    pizza->AddIngredient("Ham");
    ASSERT_TRUE(pizza->SearchRecipe());
    pizza->CookPiza();
    pizza->SetTakeable(true);
    EXPECT_EQ(Look("Pizza"), "bakery/pizza_salami_6") << "the last look that fits, and whole";
    auto ham = At<KTClickSpawner>("Pizza/Pictures/Slices/Ham");
    for (int eaten = 0; eaten < 6; ++eaten) {
        ASSERT_TRUE(pizza->cooked) << eaten;
        ASSERT_TRUE(ham->GenerateNewItem()) << eaten;
        // Destroying the slice counts as eating it; with four in the pool, the fifth round needs
        // one of them again.
        ham->SpawnedDraggable()->DestroyMe();
        Wait(0.2f);
    }
    EXPECT_FALSE(pizza->cooked) << "it is dough again";
}

// Where the outline of a decoration's place is seen.
static Vector2 PlaceOfGhost() {
    for (auto* picture : GameObject::FindAll<SortingGroup>())
        if (picture->GetName() == "Ghost") return picture->transform->Position();
    return {};
}

TEST_F(BakeryTest, PartyCakesArePiledUpAndShared) {
    Open("Party kitchen");
    std::string robot = "Things/Cake robot", table = "Things/Party table/Cakes", first = table + "/CherryCake";
    auto before = Things();
    BakeSmall(Kind::Next);
    Put(robot + "/Out/CherryCake", table);
    ASSERT_TRUE(IsThere(first));
    BakeSmall(Kind::Next);
    Put(robot + "/Out/BlueberryCake", table);
    EXPECT_FALSE(IsThere(table + "/BlueberryCake")) << "of another kind";
    OpenAgain();
    for (int tier = 2; tier <= 3; ++tier) {
        // After the BlueberryCake one step leads back to CherryCake, which the robot then goes on
        // showing for the third tier.
        BakeSmall(tier == 2 ? Kind::Next : Kind::Shown);
        Put(robot + "/Out/CherryCake", table);
        EXPECT_EQ(At<KTSocket>(table)->Count(), tier);
    }
    OpenAgain();
    auto cakes = At<KTSocket>(table);
    ASSERT_EQ(cakes->Count(), 3);
    EXPECT_NEAR(cakes->DraggablesList()[2]->LocalPosition().y, 0.78f, 0.01f);
    Press(Middle("Things/Jar for the sides"));
    Frame::Advance(9);
    // Read while the finger still holds the decoration, for the outline goes when it is let go.
    Vector2 shown = PlaceOfGhost();
    Move(Place(table) + Vector2(0, 0.5f), 12);
    Release();
    Wait(1);
    EXPECT_LT(Distance(shown, Place(first + "/Pictures/decor_socket_left/deco_star")), 0.01f)
        << "it sits where it was shown";
    PutNext("Things/Jar for the top", Place(table) + Vector2(0, 1.2f));
    EXPECT_TRUE(
        cakes->DraggablesList()[2]->gameObject->transform->Child(0)->FindChild("decor_socket_top/deco_strawberry"));
    // Three cakes of five slices each. slice % 5 == 1 is true at 1, 6 and 11, the second slice of
    // a cake, and then one slice is eaten before the cake is all cut. The restart at 7 falls into
    // the second cake.
    for (int slice = 0; slice < 15; ++slice) {
        if (slice == 7) OpenAgain();
        Touch(Place(table) + Vector2(0, 0.5f));
        Wait(0.5f);
        if (slice == 0) PutNext("Things/Jar for the sides", Place(table) + Vector2(0, 0.5f));
        EXPECT_FALSE(IsThere(first + "/Pictures/decor_socket_center/deco_flower")) << "the cake is cut";
        if (slice % 5 == 1)  // somebody eats one slice before the other cakes are cut
            At<KTSocket>(table)->DraggablesList().back()->Within<KTClickSpawner>()->SpawnedDraggable()->DestroyMe();
    }
    EXPECT_EQ(At<KTSocket>(table)->Count(), 0);
    // The whole maps are compared, so a thing that is missing fails as well as one too many.
    EXPECT_EQ(Things(), before);
}

TEST_F(BakeryTest, TheCakeOfTheDayComesBackWhole) {
    Open("Bakery");
    std::string cake = "Things/Show table/Cake of the day/MintStarsBigCake", slices = cake + "/Pictures/Slices";
    for (int slice = 0; slice < 5; ++slice) {
        // Held for 0.6 seconds, since a short tap doesn't cut a cake.
        Touch(slices, 0.6f);
        Wait(1);
    }
    EXPECT_FALSE(IsThere(slices)) << "it is eaten up";
    Wait(35);
    EXPECT_EQ(At<KTClickSpawner>(slices)->itemsLeft, 5);
    EXPECT_EQ(At<KTClickSpawner>(slices)->AvailItemsCount(), 5);
}

TEST_F(BakeryTest, TheCakeInTheWindowIsWholeEachDayAndFriendsKeepTheirSlices) {
    Open("Bakery");
    std::string cake = "Things/Window table/Window cake", hand = "Things/Floor/Hungry postman/Pictures/Right hand";
    for (int day = 0; day < 2; ++day) {
        for (int slice = 0; slice < 9; ++slice) {
            Touch(cake);
            Wait(1);
            // Put aside once, after the very first cut. The hand must still hold it after nine
            // touches on the next day, when the window cake is whole again.
            if (day == 0 && slice == 0) Put(PathOf("WindowSlice(Clone)"), hand);
        }
        EXPECT_EQ(At<KTSocket>(hand)->Count(), 1) << "day " << day;
        OpenAgain();
    }
}

TEST_F(BakeryTest, TheShopAlwaysHasACake) {
    Open("Bakery");
    std::string stand = "Things/Shop counter/Cake stand/Cake", cake = stand + "/LemonCake";
    Wait(1);
    auto lemonCake = Take(cake);
    CarryTo(OnFloor(2, 0.5f));
    Wait(4);
    CarryTo(stand);
    Drop();
    EXPECT_EQ(At<KTSocket>(stand)->FirstChild(), lemonCake) << "its place was kept while a finger had it";
    // Three cakes in a row are eaten, each with a restart after its second slice. Four seconds
    // later the next must stand in the same place.
    for (int round = 0; round < 3; ++round) {
        for (int slice = 0; slice < 5; ++slice) {
            ASSERT_TRUE(IsThere(cake)) << round << ", " << slice;
            if (slice == 2) {
                OpenAgain();
                Wait(1);
            }
            Eat(cake + "/Pictures/Slices", "Things/Floor/Hungry postman");
        }
        Wait(4);
    }
    Touch(cake + "/Pictures/Slices");
    EXPECT_EQ(At<KTClickSpawner>(cake + "/Pictures/Slices")->itemsLeft, 5) << "a tap doesn't cut it";
}

TEST_F(BakeryTest, TheNextCakeWaitsWhileABigOneStandsInItsPlace) {
    Open("Bakery");
    std::string stand = "Things/Shop counter/Cake stand/Cake", cake = stand + "/LemonCake", table = "Things/Show table",
                big = "/MintStarsBigCake";
    Wait(1);
    Vector2 floor = OnFloor(2, 0.5f);
    Put(cake, floor);
    Put(table + "/Cake of the day" + big, stand);
    ASSERT_TRUE(IsThere(stand + big));
    for (int slice = 0; slice < 5; ++slice)
        Eat("Things/Floor/LemonCake/Pictures/Slices", "Things/Floor/Hungry postman");
    // Now the next lemon cake is due, but the stand is taken. It has to wait, also over the
    // restart, and come once the big cake is gone.
    Wait(4);
    OpenAgain();
    Wait(1);
    Put(stand + big, floor);
    Wait(4);
    EXPECT_TRUE(IsThere(cake)) << "its place was taken for a while";
}

TEST_F(BakeryTest, ThereIsAlwaysACupcake) {
    Open("Bakery");
    std::string pedestal = "Things/Cupcake pedestal/Next cupcake", guest = "Things/Floor/Hungry postman";
    for (int eaten = 0; eaten < 12; ++eaten) {
        // Asked for anew in each round, because the cupcake that was eaten is replaced by the next
        // within half a second.
        auto cupcake = At<KTSocket>(pedestal)->FirstChild();
        ASSERT_TRUE(cupcake && cupcake->Sprites()->Active()) << "after " << eaten;
        Put(cupcake->gameObject->Path(), guest + "/Pictures/Mouth");
        Wait(0.5f);
    }

    std::string tray = "Things/Cupcake wheel/Hub/Wheel/1/Cupcake";
    Put(tray + "/cupcake", guest + "/Pictures/Mouth");
    auto muffin = At<KTSocket>("Things/Muffin shelf/Right")->FirstChild();
    // The muffin takes the empty tray; it must stay first there although the tray's own cupcake
    // comes back.
    Put(muffin->gameObject->Path(), tray);
    EXPECT_EQ(At<KTSocket>(tray)->FirstChild(), muffin) << "while the cupcake grows back";

    Touch("Things/Cupcake wheel/Hub");
    Wait(2);
    // The hub turned the wheel by more than 60 degrees, but the tray must hang upright within half
    // a degree.
    EXPECT_NEAR(At("Things/Cupcake wheel/Hub/Wheel/1")->transform->Euler().z, 0, 0.5f);
    EXPECT_GT(std::abs(DeltaAngle(0, At("Things/Cupcake wheel/Hub/Wheel")->transform->Euler().z)), 60);
}

// Content that other people wrote may leave out what ours says, or have things switched off that open only later.
TEST_F(PizzaTest, OvenAndPizzaBeginAsContentSays) {
    Open(R"({"use": "bakery/Oven", "at": [0, 2.1], "below": {"Inside": {"BoxCollider2D": {"enabled": false}}}},
            {"use": "bakery/Oven", "name": "Cold oven", "at": [-5, 2.1], "below": {"Inside": {"children": [
                {"use": "bakery/Pizza", "name": "Raw pizza", "KTCCreatePizzaHandler": {"ingredients": ["Salami"]}}]}}},
            {"use": "bakery/Pizza", "at": [4, 0.6],
             "KTCCreatePizzaHandler": {"cooked": true, "ingredients": ["Salami"]}})");
    EXPECT_EQ(Look("Pizza"), "bakery/pizza_salami_6");
    Touch("Pizza oven/Door");
    Wait(0.6f);
    // The inside was switched off in the content, so opening the door has to make it take things.
    Put("Pizza", "Pizza oven/Inside");
    EXPECT_TRUE(IsThere("Pizza oven/Inside/Pizza"));
    // Six seconds are enough to bake behind a door that was shut. The cold oven was never touched,
    // so its pizza stays raw.
    Wait(6);
    EXPECT_FALSE(At<KTCCreatePizzaHandler>("Cold oven/Inside/Raw pizza")->cooked) << "nobody has shut its door";
}

TEST_F(BakeryTest, CakesOfOtherContentAreCutAndCarried) {
    Open(R"({"use": "bakery/MintStarsBigCake", "at": [-4, 0.6],
             "below": {"Pictures/Slices": {"KTClickSpawner": {"runsOut": false}}}},
            {"use": "bakery/CherryCake", "at": [3, 0.6],
             "below": {"Pictures/Knife": {"BoxCollider2D": {"enabled": true}}}})");
    Vector2 place = OnFloor(5, 0.6f);
    // The knife's collider is switched on here from the start, and the cake must still be carried
    // rather than cut.
    Put("CherryCake", place);
    EXPECT_NEAR(Place("CherryCake").x, place.x, 0.1f) << "the knife is only for the table";
    std::string slices = "MintStarsBigCake/Pictures/Slices";
    for (int slice = 0; slice < 5; ++slice) {
        Touch(slices, 0.6f);
        Wait(1);
    }
    Wait(35);
    EXPECT_EQ(At<KTClickSpawner>(slices)->AvailItemsCount(), 5);
}

}  // namespace
