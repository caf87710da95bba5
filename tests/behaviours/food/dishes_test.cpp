/*
 * Plays kitchen scenes the way a child would, with a finger, and then reads the state of the
 * scripts behind them. A test places things from content templates, lifts one with Take, moves it
 * with CarryTo, lets time run with Wait and ends the touch with Release. Because the touch stays
 * down between Take and Release, what is carried keeps acting on whatever it hovers over, so the
 * waits decide how much is poured, spooned or eaten. Many checks come in pairs, one before and one
 * after an effect is due, which ties the tests to the delays set in the content.
 */
#include "behaviours/food/plate.h"
#include "behaviours/food/popcorn_box.h"
#include "behaviours/food/potion.h"
#include "behaviours/food/recipe_mixer.h"
#include "behaviours/food/silverware.h"
#include "behaviours/food/soup.h"
#include "behaviours/food/vessels.h"
#include "behaviours/things/breakable.h"
#include "core/persistence/sharing.h"
#include "kitchen.h"

namespace {

struct DishesTest : KitchenTest {};

// Follows one pot, one plate and one spoon through the whole cycle: serving, eating, serving
// again, running out and refilling. The steps build on each other, since the portions taken early
// count towards emptying the pot later.
TEST_F(DishesTest, SoupGoesFromThePotOntoAPlateAndIntoAMouth) {
    auto* pot = AddThing("kitchen/SoupPot", {0, 3});
    auto* dish = AddThing("kitchen/Dish", {4, 1});
    auto plate = PartOf(dish, "Dish/Plate")->Get<KTEPlate>();
    auto* spoon = AddThing("kitchen/Spoon", {7, 1})->Get<KTESilverware>().get();
    auto soup = pot->Get<KTESoupLaddleSpawner>();
    // Drags from the pot to a point 0.2 above the middle of the plate in twelve steps. The three
    // frames before and after Release let the scripts update while the ladle hovers and again
    // after it is dropped, so the checks that follow see the result.
    auto serve = [&] {
        Press(Middle(pot));
        Move(Middle(pot), Middle(plate->gameObject) + Vector2(0, 0.2f), 12);
        Frame::Advance(3);
        Release();
        Frame::Advance(3);
    };
    serve();
    ASSERT_TRUE(plate->HasSoup());
    EXPECT_FALSE(GameObject::Find("Ladle")) << "it is gone when it is let go";
    // One serving shrinks the soup in the pot from full size to 0.95.
    EXPECT_NEAR(soup->soupSprite->transform->LocalScale().x, 0.95f, 0.001f);

    auto* mouth = Mouth({8, 5});
    Take(spoon->gameObject);
    // Half a second over the plate fills the spoon and 0.7 seconds at the mouth empties it. The
    // plate counts the portions taken from it, so _consumedPortions reads 1, 2 and 3 while the
    // spoon is still full.
    for (int portion = 1; portion <= 3; ++portion) {
        CarryTo(Middle(plate->gameObject));
        Wait(0.5f);
        EXPECT_FALSE(spoon->isEmpty());
        EXPECT_EQ(plate->_consumedPortions, portion);
        CarryTo(Middle(mouth->gameObject));
        Wait(0.7f);
        EXPECT_TRUE(spoon->isEmpty());
    }
    // The spoon has to be down before serve runs, because serve makes a Press and Release of its
    // own.
    CarryTo({7, 2});
    Release();
    Wait(1);
    // Three portions were eaten from this plate. Serving onto it again sets the count back to 0
    // instead of going on from 3, so the loop below needs the full soupPortions calls to empty it.
    serve();
    EXPECT_EQ(plate->_consumedPortions, 0) << "a new plateful";
    for (int portion = 0; portion < plate->soupPortions; ++portion) plate->scaleSoup();
    EXPECT_FALSE(plate->HasSoup());

    // Two servings were taken above, so eight more make ten, which is enough to empty the pot. A
    // ladle from an empty pot then leaves the plate without soup.
    for (int i = 0; i < 8; ++i) soup->ScaleSoup();
    EXPECT_TRUE(soup->isEmpty());
    serve();
    EXPECT_FALSE(plate->HasSoup());
    // Long enough for the pot to have soup again without anybody touching it.
    Wait(42);
    EXPECT_FALSE(soup->isEmpty()) << "there is always more";
}

// A bowl holds loose flakes, read with Count, and liquid, read with scale. The test fills both and
// checks that one spoonful lowers both.
TEST_F(DishesTest, ABowlIsFilledWithFlakesAndSpoonedOut) {
    auto* bowl = AddThing("kitchen/Bowl", {0, 1})->Get<KTEBowl>().get();
    auto* box = AddThing("kitchen/Cereal", {-5, 1});
    auto* spoon = AddThing("kitchen/Spoon", {5, 1});
    Take(box);
    CarryTo(Middle(bowl->bowlSocket->gameObject));
    Wait(2);
    // Flakes fall one after another, so after two seconds the bowl is partly filled, with 6 to 19
    // of them. The loose range allows for small shifts in timing; the exact check waits until the
    // bowl is full.
    EXPECT_GT(bowl->Count(), 5);
    EXPECT_LT(bowl->Count(), 20);
    Wait(4);
    EXPECT_EQ(bowl->Count(), bowl->capacity);
    // The box is still held over the bowl here. Its pictures are upright again because the bowl
    // has reached its capacity, not because the box was moved away.
    EXPECT_EQ(box->Get<KTDraggableObject>()->Sprites()->LocalRotation(), 0);
    CarryTo({-5, 2});
    Release();

    // The flakes came without liquid, so this sets the level to 0.5. One spoonful then takes two
    // flakes and 0.05 of the liquid, which leaves capacity - 2 and 0.45.
    bowl->Fill(0.5f);
    Take(spoon);
    CarryTo(Middle(bowl->bowlSocket->gameObject));
    Wait(0.5f);
    EXPECT_EQ(bowl->Count(), bowl->capacity - 2);
    EXPECT_NEAR(bowl->scale, 0.45f, 0.001f);
    EXPECT_EQ(spoon->Get<KTESilverware>()->foodSprite->GetSprite()->GetName(), "food/cereal");
    CarryTo({5, 2});
    Release();
    // Throwing the bowl away has to clear its flakes as well, or it would come back with old food
    // in it.
    bowl->Draggable()->DestroyMe();
    EXPECT_EQ(bowl->Count(), 0);
}

TEST_F(DishesTest, APlateIsEmptiedIntoTheBin) {
    auto* dish = AddThing("kitchen/Dish", {-4, 1});
    auto* bin = AddThing("Bin", {4, 2});
    auto plate = PartOf(dish, "Dish/Plate")->Get<KTSocket>();
    // The two pieces go 0.35 to the left and right of the middle, so that they lie side by side on
    // the plate.
    for (float x : {-0.35f, 0.35f}) Put(AddThing("kitchen/Popcorn", {0, 1}), Middle(plate->gameObject) + Vector2(x, 0));
    ASSERT_EQ(plate->Count(), 2);
    // The whole dish is held over the opening and not let go, so the bin has to empty the plate
    // while the plate itself stays in the hand.
    Take(dish);
    CarryTo(Middle(PartOf(bin, "Opening")));
    Wait(2.5f);
    EXPECT_EQ(plate->Count(), 0);
    CarryTo({-4, 2});
    Release();
}

// Brings flour, milk and sugar to a mixing bowl and checks that the recipe completes once, that
// the bowl stays closed until the result is taken out, and that it then starts afresh. Flour,
// sugar and egg go away when they are accepted; the milk is a container that pours and stays in
// the hand.
TEST_F(DishesTest, WhatARecipeAsksForIsMade) {
    auto* bowl = AddThing("kitchen/MixingBowl", {0, 2})->Get<KTECrafting>().get();
    auto* flour = AddThing("kitchen/Flour", {-5, 1});
    auto* sugar = AddThing("kitchen/Sugar", {-7, 1});
    auto* egg = AddThing("kitchen/Egg", {5, 1});
    auto* milk = AddThing("kitchen/Milk", {7, 1});
    auto* opening = PartOf(bowl->gameObject, "Opening");
    std::vector<std::string> made;
    // Collects the names from the event, so that a recipe reported twice would show up as a second
    // entry.
    bowl->OnRecipeComplete.Add(bowl, [&](KTECrafting*, std::string name) { made.push_back(name); });
    Put(flour, opening);
    EXPECT_TRUE(IsAway(flour));
    EXPECT_TRUE(bowl->fillObject->ActiveSelf());
    EXPECT_FALSE(bowl->IsEmptyInventory());
    Take(milk);
    CarryTo(Middle(opening));
    Wait(0.3f);
    // At 0.3 seconds the carton is still turning and nothing counts yet. At 1.1 seconds it lies at
    // about 90 degrees and the milk is in. The absolute value is compared because it may tilt to
    // either side.
    EXPECT_FALSE(bowl->recipes[0].ingredients[2].gotit) << "it still tilts";
    Wait(0.8f);
    EXPECT_TRUE(bowl->recipes[0].ingredients[2].gotit);
    EXPECT_NEAR(std::abs(milk->Get<KTDraggableObject>()->Sprites()->LocalRotation()), 90, 1);
    CarryTo({7, 2});
    Release();
    Wait(1);
    EXPECT_NEAR(milk->Get<KTDraggableObject>()->Sprites()->LocalRotation(), 0, 0.1f);
    EXPECT_TRUE(made.empty());
    Put(sugar, opening);
    // Sugar was the last thing needed: flour and milk were in already, and the egg is not part of
    // this recipe. Completing it also clears the inventory.
    ASSERT_EQ(made, std::vector<std::string>{"Cookies"});
    EXPECT_TRUE(bowl->IsEmptyInventory()) << "the milk is forgotten, too";
    // While the finished cookies lie in the bowl it refuses ingredients, so the egg stays where it
    // is. The same egg is accepted further down, once the cookies are out.
    Put(egg, opening);
    EXPECT_FALSE(IsAway(egg)) << "there is no room now";

    auto* cookies = PartOf(bowl->gameObject, "Cookies");
    ASSERT_TRUE(cookies->ActiveSelf());
    // Dragging the cookies out switches off both their picture in the bowl and the filling. What
    // is left in the room is a separate object named "cookie".
    Press(Middle(cookies));
    Move(Middle(cookies), {3, 4}, 10);
    Release();
    Wait(1);
    EXPECT_FALSE(cookies->ActiveSelf());
    EXPECT_FALSE(bowl->fillObject->ActiveSelf());
    EXPECT_TRUE(GameObject::Find("cookie"));
    Put(egg, opening);
    EXPECT_TRUE(IsAway(egg));
    // The egg is in already. Handing over flour and milk by name skips the dragging and the
    // tilting, and the three together set off the sparkles.
    for (auto name : {"flour", "milk"}) bowl->ReceiveIngredient(name);
    EXPECT_TRUE(PartOf(bowl->gameObject, "Sparkles")->Get<ParticleSystem>()->IsEmitting()) << "for the next one, too";
}

// A muffin cup needs one flour, an egg and milk before the oven takes its contents. The test
// brings it to the oven once without milk and once complete, and the kind of flour decides which
// muffin comes out.
TEST_F(DishesTest, MuffinsTakeAnEggMilkAndOneFlour) {
    auto* cup = AddThing("kitchen/MuffinCup", {0, 1});
    auto* oven = AddThing("kitchen/MuffinOven", {5, 2});
    auto* egg = AddThing("kitchen/Egg", {-3, 1});
    auto* milk = AddThing("kitchen/MilkCarton", {-8, 1});
    auto* inside = PartOf(cup, "Inside");
    auto* brown = AddThing("kitchen/MuffinFlour", {-5, 1});
    auto* yellow = AddThing("kitchen/MuffinFlour", {-6, 1});
    // Both flours come from the same template, so the name is what tells them apart. It must be
    // changed before the flour is put in.
    yellow->name = "Flour_Yellow";
    Put(brown, inside);
    Put(yellow, inside);
    EXPECT_TRUE(IsAway(brown));
    EXPECT_FALSE(IsAway(yellow)) << "one kind is enough";
    Put(yellow, {-6, 2});
    Put(egg, inside);
    Take(cup);
    CarryTo(Middle(PartOf(oven, "Mouth")));
    Wait(1);
    // The egg is still in the cup after a second at the oven, so an incomplete mixture is left
    // alone and nothing is lost.
    EXPECT_EQ(Value(cup, "KTEMixerCup.isEgged"), 1) << "the milk is missing";
    CarryTo({0, 2});
    Release();
    Wait(1);
    Take(milk);
    CarryTo(Middle(inside));
    Wait(0.8f);
    EXPECT_EQ(Value(cup, "KTEMixerCup.isMilked"), 1);
    CarryTo({-8, 2});
    Release();
    Take(cup);
    CarryTo(Middle(PartOf(oven, "Mouth")));
    Wait(1);
    // The oven has taken the mixture, which empties the cup while it is still held. The muffin
    // appears in the socket of the mouth a little later, hence the two seconds below.
    EXPECT_EQ(Value(cup, "KTEMixerCup.isEgged"), 0);
    CarryTo({0, 2});
    Release();
    Wait(2);
    auto muffin = PartOf(oven, "Mouth")->Get<KTSocket>()->FirstChild();
    ASSERT_TRUE(muffin);
    // The brown flour went in first and the yellow one was refused, so the muffin is brown.
    EXPECT_EQ(PictureNameOf(muffin), "food/muffin_brown");

    // A cup that is thrown away with an egg in it must lose the egg, because the same object is
    // used again afterwards.
    Put(AddThing("kitchen/Egg", {3, 1}), inside);
    cup->Get<KTDraggableObject>()->DestroyMe();
    EXPECT_EQ(Value(cup, "KTEMixerCup.isEgged"), 0) << "it grows back filled";
}

// With this, a test can tell scripts that a saved room is being read.
struct SavedRoom : Saving {
    // Naming the member through the derived class satisfies the language's rule for protected
    // access, while the pointer still has the type bool Saving::*. That is why it can be applied
    // to the real Saving::Instance(), which is no SavedRoom.
    static constexpr bool Saving::*kIsLoading = &SavedRoom::isLoading;
};

// States count down as food is eaten, so with one look 0 means whole, but with two looks 0 means
// bitten and 1 means whole. A saved 0 from the time of one look has to be lifted to 1 when it is
// read.
TEST_F(DishesTest, AWholeEggStaysWholeWhenItHasMoreLooksNow) {
    // The egg is created below a sleeping parent, so its state can be set as if read from a file
    // before it comes to life. SetParent(nullptr) takes it out of there at the end.
    auto* pool = GameObject::CreateAsleep("Pool");
    auto* egg = Instantiate(Content::Template("farm/Egg"), {}, {}, pool->transform);
    egg->Get<KTEFoodItem>()->currentState = 0;  // as it was saved when it had only one look
    {
        // The braces end the life of this guard right after OnFieldsRead, so the egg leaves the
        // pool when the guard is gone.
        ScopedBool loading(Saving::Instance()->*SavedRoom::kIsLoading, true);
        egg->Get<KTEFoodItem>()->OnFieldsRead();
    }
    egg->transform->SetParent(nullptr);
    EXPECT_EQ(PictureOf(egg), "farm/egg_white");
    EXPECT_EQ(egg->Get<KTEFoodItem>()->currentState, 1);
}

// Fills a box in two goes and empties it by hand. The level of the box and the number of items its
// spawner has left must agree all the way down.
TEST_F(DishesTest, PopcornPopsIntoABoxAndIsTakenOut) {
    auto* machine = AddThing("kitchen/PopcornMachine", {0, 2});
    auto* box = AddThing("kitchen/PopcornBox", {-5, 1});
    auto popcorn = box->Get<KTEPopcornBox>();
    Put(box, PartOf(machine, "Tray"));
    Tap(machine);
    Put(box, {-5, 2});  // before the box is full
    // How many have landed by now depends on timing, so the test keeps the number and compares
    // with it later instead of expecting a fixed one.
    int some = popcorn->currLevel;
    EXPECT_GT(some, 0);
    EXPECT_TRUE(popcorn->popcornSpawnerBlue->Get<Collider2D>()->Enabled()) << "what is in it can be eaten";
    Tap(machine);
    Wait(3);
    EXPECT_EQ(popcorn->currLevel, some) << "it isn't there any more";
    // With the box back on the tray, the second filling goes on from what was in it and stops at
    // 5, the highest level.
    Put(box, PartOf(machine, "Tray"));
    Tap(machine);
    Wait(4);
    EXPECT_EQ(popcorn->currLevel, 5);
    // A level above the highest is ignored or cut down, so the level stays 5 and the popcorn stays
    // at the height that belongs to it.
    popcorn->popcornState(6);
    EXPECT_EQ(popcorn->currLevel, 5);
    EXPECT_NEAR(popcorn->popcorn->transform->LocalPosition().y, 0.383f, 0.001f);
    Put(box, {-5, 2});
    auto* opening = popcorn->popcornSpawnerBlue->gameObject;
    // Starting from 5, each drag takes out one piece, so the numbers left are 4, 3, 2, 1 and 0. At
    // 0 the collider is switched off and the empty box can't be grabbed for more.
    for (int left = 4; left >= 0; --left) {
        Press(Middle(opening));
        Move(Middle(opening), {-8, 3}, 10);
        Release();
        EXPECT_EQ(popcorn->currLevel, left);
        EXPECT_EQ(popcorn->popcornSpawnerBlue->itemsLeft, left);
    }
    EXPECT_FALSE(opening->Get<Collider2D>()->Enabled());
}

// What a fork picks up is a draggable thing in its own right. It can slide off into the socket of
// a plate, or a finger can pull it from the fork.
TEST_F(DishesTest, AForkCarriesWholePiecesToAPlate) {
    auto* cart = AddThing("picnic/IceCart", {0, 2});
    auto* fork = AddThing("kitchen/Fork", {-6, 1});
    auto* plate = PartOf(AddThing("kitchen/Dish", {5, 1}), "Dish/Plate");
    Take(fork);
    CarryTo(Middle(PartOf(cart, "Vanilla")));
    EXPECT_FALSE(fork->Get<KTESilverware>()->isEmpty());
    CarryTo(Middle(plate));
    Wait(0.5f);
    EXPECT_TRUE(fork->Get<KTESilverware>()->isEmpty());
    auto piece = plate->Get<KTSocket>()->FirstChild();
    ASSERT_TRUE(piece);
    EXPECT_EQ(PictureNameOf(piece), "food/strawberry");

    CarryTo(Middle(PartOf(cart, "Vanilla")));
    CarryTo({-6, 2});
    Release();
    Wait(1);
    EXPECT_FALSE(fork->Get<KTESilverware>()->isEmpty());
    // The piece hangs below the fork's food sprite. Once it is pulled off it must no longer be a
    // descendant of the fork, and the fork must count as empty so that it can pick up again.
    auto another = fork->Get<KTESilverware>()->foodSprite->Within<KTDraggableObject>();
    ASSERT_TRUE(another);
    Put(another->gameObject, {-9, 2});
    EXPECT_FALSE(another->transform->IsWithin(fork->transform));
    EXPECT_TRUE(fork->Get<KTESilverware>()->isEmpty()) << "a finger has taken it off";
}

// Stacks three scoops on a cone, eats them, adds soft ice from the machine, eats all of it and
// waits for a new cone. What lies on top has to be gone before the cone itself loses a bite.
TEST_F(DishesTest, IceIsEatenBeforeItsCone) {
    auto* cart = AddThing("picnic/IceCart", {0, 2});
    auto* spoon = AddThing("picnic/IceSpoon", {-6, 1});
    auto* cone = PartOf(cart, "Cones 1/Cone");
    auto food = [&](const char* name) { return PartOf(cone, name)->Get<KTEFoodItem>(); };
    Put(cone, {-4, 1});
    Take(spoon);
    for (int scoops = 0; scoops < 3; ++scoops) {
        CarryTo(Middle(PartOf(cart, "Vanilla")));
        EXPECT_FALSE(spoon->Get<KTESilverware>()->isEmpty());
        CarryTo(Middle(PartOf(cone, "Top")));
        Wait(1.3f);
        EXPECT_TRUE(spoon->Get<KTESilverware>()->isEmpty());
        // The state of the scoops is an index: the first scoop gives 0, the second 1 and the third
        // 2.
        EXPECT_EQ(food("Pictures/Scoops")->currentState, scoops);
    }
    CarryTo({-7, 2});
    Release();
    auto* mouth = Mouth({6, 5});
    Take(cone);
    CarryTo(Middle(mouth->gameObject));
    // Long enough for all three scoops but too short for a bite of the cone, which is still whole
    // in state 1.
    Wait(2.8f);
    EXPECT_FALSE(food("Pictures/Scoops")->Active());
    EXPECT_EQ(food("Pictures/Cone")->currentState, 1);
    CarryTo(Middle(PartOf(cart, "Ice machine/Tray")));
    Frame::Advance(3);
    Release();
    Wait(1);
    Tap(PartOf(cart, "Ice machine/Green"));
    Wait(0.2f);
    EXPECT_TRUE(food("Pictures/Soft ice")->Active());
    EXPECT_EQ(food("Pictures/Soft ice")->currentState, 2);
    // The crumbs take the colour of the chosen ice, so green must outweigh red after the green
    // button.
    EXPECT_GT(food("Pictures/Soft ice")->eatParticleColor.g, food("Pictures/Soft ice")->eatParticleColor.r);
    Take(cone);
    CarryTo(Middle(mouth->gameObject));
    // Five seconds are enough for the soft ice and the cone below it. The cone goes away while it
    // is still held, so the finger is lifted only afterwards.
    Wait(5);
    EXPECT_TRUE(IsAway(cone)) << "eaten up";
    Release();
    Wait(33);
    EXPECT_FALSE(IsAway(cone));
    EXPECT_EQ(food("Pictures/Cone")->currentState, 1) << "a new one";
    EXPECT_FALSE(food("Pictures/Soft ice")->Active());
}

// Ketchup and salt flow only while they are held over food. Position, content of the plate and the
// touch itself can each stop the stream.
TEST_F(DishesTest, SauceAndSaltFindTheFood) {
    auto* cake = AddThing("kitchen/Cake", {0, 1});
    auto* dish = AddThing("kitchen/Dish", {6, 1});
    auto* ketchup = AddThing("kitchen/Ketchup", {-4, 1});
    auto* salt = AddThing("kitchen/Salt", {9, 1});
    auto flows = [](GameObject* thing) { return thing->Within<ParticleSystem>()->IsEmitting(); };
    // Rounded, so that tiny errors of the rotation don't matter in the exact comparisons below.
    auto turn = [&] { return std::round(ketchup->Get<KTDraggableObject>()->Sprites()->WorldRotation()); };
    Take(ketchup);
    EXPECT_FALSE(flows(ketchup));
    // The cake stands at x = 0. From 0.3 on its right the bottle turns to 135 degrees and from 0.3
    // on its left to 225, which is 180 less or plus 45: upside down, leaning to opposite sides.
    CarryTo({0.3f, 2});
    EXPECT_TRUE(flows(ketchup));
    EXPECT_EQ(turn(), 135);
    CarryTo({-0.3f, 2});
    EXPECT_EQ(turn(), 225);
    CarryTo({-4, 2});
    Release();
    EXPECT_FALSE(flows(ketchup));
    EXPECT_EQ(turn(), 0);

    auto* plate = PartOf(dish, "Dish/Plate");
    Take(salt);
    CarryTo(Middle(plate));
    EXPECT_FALSE(flows(salt)) << "the plate is empty";
    CarryTo({9, 2});
    Release();
    Wait(1);
    // The place is the same as before. With the cake on the plate the salt now flows, so it is the
    // food that counts and not the plate.
    Put(cake, plate);
    Take(salt);
    CarryTo(Middle(plate));
    EXPECT_TRUE(flows(salt));
    CarryTo({9, 3});
    EXPECT_FALSE(flows(salt));
    CarryTo(Middle(plate));
    EXPECT_TRUE(flows(salt));
    Release();
    EXPECT_FALSE(flows(salt)) << "it is let go over the plate";
}

// The potion hides whoever drinks it and shows a duck instead. The spell ends in two ways, by time
// and by a pause of the game, and both must bring the girl back.
TEST_F(DishesTest, WhoeverDrinksThePotionIsSomethingElseForAWhile) {
    auto* girl = AddThing("people/Girl", {4, 1})->Get<KTECharacterController>().get();
    auto* potion = AddThing("picnic/Potion", {-4, 1})->Get<KTEPotion>().get();
    auto duck = potion->transform->FindChild("Duck")->gameObject;
    Take(potion->gameObject);
    CarryTo(girl->socketData.mouth->WorldPosition());
    Wait(3);
    EXPECT_FALSE(girl->gameObject->ActiveInHierarchy());
    EXPECT_TRUE(duck->ActiveInHierarchy());
    Release();
    Wait(2);
    Put(duck, {0, 2});
    // Together with the two seconds above, more than 120 seconds have passed since the potion was
    // let go. The girl started at x = 4 but returns near 0, because the duck was moved there.
    Wait(118);
    EXPECT_TRUE(girl->gameObject->ActiveInHierarchy());
    EXPECT_FALSE(duck->ActiveInHierarchy());
    EXPECT_NEAR(girl->WorldPosition().x, 0, 0.5f) << "where the duck was";
    // The potion needs time to grow back before it can be drunk a second time.
    Wait(33);
    ASSERT_FALSE(IsAway(potion->gameObject));

    Take(potion->gameObject);
    CarryTo(girl->socketData.mouth->WorldPosition());
    Wait(3);
    Release();
    ASSERT_FALSE(girl->gameObject->ActiveInHierarchy());
    auto hand = AddThing("people/Boy", {-6, 1})->Get<KTECharacterController>()->socketData.leftHand;
    // The duck sits in a boy's hand when the pause comes. The hand has to be emptied too, or it
    // would go on holding a duck that is gone.
    Put(duck, hand->gameObject);
    ASSERT_EQ(hand->Count(), 1);
    Scene::TellPaused();
    EXPECT_EQ(hand->Count(), 0);
    EXPECT_TRUE(girl->gameObject->ActiveInHierarchy()) << "nobody is a duck after a pause";
}

// Looks at the ways food goes and returns: tea spills when it is dropped, melon and cocoa grow
// back after different times, and a lolly shrinks while it is licked.
TEST_F(DishesTest, SomeFoodIsSpiltAndSomeComesBack) {
    auto* tea = AddThing("picnic/TrayDrink", {-4, 1});
    auto* melon = AddThing("picnic/Melon", {4, 1});
    auto* cocoa = AddThing("picnic/Cocoa", {8, 1});
    auto* lolly = AddThing("picnic/Lolly", {0, 1});
    // Let go above the ground, the tea spills: the puddle shows after one second, and after four
    // the drink is away. The 31 seconds that follow bring it back for the bin, where it must
    // vanish without a puddle.
    Put(tea, {-4, 2});
    Wait(1);
    EXPECT_TRUE(PartOf(tea, "Puddle")->ActiveSelf());
    Wait(3);
    EXPECT_TRUE(IsAway(tea));
    Wait(31);
    Put(tea, PartOf(AddThing("Bin", {-8, 2}), "Opening"));
    Wait(1);
    EXPECT_TRUE(IsAway(tea));
    EXPECT_FALSE(PartOf(tea, "Puddle")->ActiveSelf()) << "it went whole";

    for (int i = 0; i < 3; ++i) melon->Get<KTEFoodItem>()->ConsumeFood();
    for (int i = 0; i < 2; ++i) cocoa->Get<KTEFoodItem>()->ConsumeFood();
    // After 32 seconds the melon is whole again while the cocoa is still at 0. The cocoa is whole
    // by 92 seconds, so the two have delays of their own.
    Wait(32);
    EXPECT_EQ(melon->Get<KTEFoodItem>()->currentState, 2);
    EXPECT_EQ(cocoa->Get<KTEFoodItem>()->currentState, 0);
    Wait(60);
    EXPECT_EQ(cocoa->Get<KTEFoodItem>()->currentState, 2);

    auto* mouth = Mouth({6, 5});
    Take(lolly);
    CarryTo(Middle(mouth->gameObject));
    Wait(1);
    CarryTo({6, 2});
    Release();
    Wait(1);
    // The smaller size stays after the lolly is put down, so the second visit to the mouth goes on
    // from there and finishes it.
    EXPECT_LT(Picture(lolly->Get<KTDraggableObject>())->transform->LocalScale().x, 0.9f);
    Take(lolly);
    CarryTo(Middle(mouth->gameObject));
    Wait(3.5f);
    EXPECT_TRUE(IsAway(lolly));
    Release();
}

// Builds a nest of three: the straw in the glass, the glass on the plate. Breaking the plate must
// set free what stands on it without taking apart what the glass holds.
TEST_F(DishesTest, AGlassKeepsItsStrawWhenThePlateBelowItBreaks) {
    auto* dish = AddThing("Plate", {0, 1});
    auto* glass = AddThing("kitchen/Glass", {3, 1});
    auto* straw = AddThing("cinema/Straw", {5, 1});
    // Hands the thing straight to the socket, without a touch. A failing ASSERT_TRUE leaves just
    // this lambda, so the test would go on with its next line.
    auto put = [](GameObject* thing, const GameObject* place) {
        ASSERT_TRUE(place->Get<KTSocket>()->Receive(thing->Get<KTDraggableObject>()));
        Wait(0.5f);
    };
    put(straw, PartOf(glass, "Straw"));
    put(glass, PartOf(dish, "Plate"));
    dish->Get<KTEBreaker>()->Break();
    Wait(0.5f);
    EXPECT_FALSE(glass->transform->IsWithin(dish->transform));
    EXPECT_TRUE(straw->transform->IsWithin(glass->transform));
}

}  // namespace
