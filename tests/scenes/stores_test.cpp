/*
 * Plays the sweet store, the snack truck and the baby store by touch, and checks what is made,
 * filled, eaten or set moving there. Food is followed through its stage numbers and the names of
 * its sprites, rides through positions sampled a moment apart. The helpers that grab and eat work
 * with one finger held down, so a grab has to be ended by a release before the next touch. Many
 * tests reopen the scene halfway through an action and look things up again by path, and some
 * build a small scene from text to try unusual content.
 */
#include "behaviours/food/food_item.h"
#include "behaviours/food/popcorn_box.h"
#include "engine/draw/sprite_renderer.h"
#include "heard.h"
#include "visit.h"

namespace {

struct StoresTest : Visit {
    static void PutOnFloor(const std::string& path, float x) { Put(path, OnFloor(x)); }
    // Takes a new thing from a spawner, and carries it there.
    static Ref<KTDraggableObject> Grab(const std::string& spawner, Vector2 to) {
        // The spawner is brought into view first, so that its middle is a point the finger can
        // press.
        Show(At(spawner)->transform);
        Press(Middle(spawner));
        // The spawned thing is asked for a few frames after the press, while the finger is still
        // down. It stays down on return too: the caller moves on or calls Release.
        Frame::Advance(4);
        Ref<KTDraggableObject> thing = At<KTClickSpawner>(spawner)->SpawnedDraggable();
        Move(to, 14);
        return thing;
    }

    // Holds the sweet just below the mouth until its object goes inactive, which is how eaten food
    // is recognised, for at most 10 seconds. Releasing earlier would drop what is left.
    static void Eat(KTDraggableObject* sweet, const std::string& who) {
        Press(Tour::Middle(sweet));
        Frame::Advance(6);
        Move(Place(who + "/Pictures/Mouth") - Vector2(0, 0.3f), 14);
        WaitUntil([&] { return !sweet->gameObject->ActiveInHierarchy(); }, 10);
        Release();
    }

    // Lets 0.4 seconds pass and compares two positions. What has come back to within 0.05 of its
    // start by then counts as still.
    static bool Moves(const std::string& path) {
        Vector2 before = Place(path);
        Wait(0.4f);
        return Distance(before, Place(path)) > 0.05f;
    }
};

TEST_F(StoresTest, IceCreamOfEveryColourIsMadeKeptInAHandAndEaten) {
    Open("Sweet store");
    std::string machine = "Things/Ice cream machine/", place = machine + "Cone place",
                seller = "Things/Floor/Candy seller", hand = seller + "/Pictures/Right hand";
    std::set<std::string> colours;
    auto cone = [&](const std::string& where) { return At(where)->Within<KTEFoodItem>(); };
    auto colour = [](const Ref<KTEFoodItem>& ice) {
        return ice->foodGameObjects[3]->Get<SpriteRenderer>()->GetSprite()->GetName();
    };
    // The bits of mixed stand for the buttons: 1 is Blue, 2 Yellow, 4 Red. A touch switches a
    // button over, so its state carries into the next round and just the changed bits are touched.
    // From 3 to 4 the XOR is 7: Blue and Yellow go off and Red goes on.
    for (int mixed = 0; mixed < 8; ++mixed) {
        for (size_t i = 0; i < 3; ++i) {  // from one mixture to the next, one button or more changes
            bool isChanged = ((mixed ^ (mixed - 1)) >> i) & 1;
            // In round 0 the XOR with -1 would mark all three buttons as changed, so mixed is
            // tested first.
            if (mixed && isChanged) Touch(machine + std::vector{"Blue", "Yellow", "Red"}[i]);
        }
        // The cone of round 0 stays empty and is used again in round 1. Later ones have been
        // eaten, so a new cone is needed.
        if (!cone(place)) {
            Grab("Things/Cone stack", Place(place) + Vector2(0, 0.4f));
            Release();
            Wait(0.6f);
        }
        ASSERT_TRUE(cone(place)) << mixed;
        Touch(machine + "Lever");
        // Round 5 waits one second instead of three, so the reopening falls into the filling. The
        // cone must then be full without a further wait here.
        Wait(mixed == 5 ? 1 : 3);
        if (mixed == 5) OpenAgain();  // while the machine fills the cone
        // State 2 is the empty cone in its place and 5 the full one.
        ASSERT_EQ(cone(place)->currentState, mixed ? 5 : 2) << "without a colour nothing comes";
        if (!mixed) continue;
        colours.insert(colour(cone(place)));
        if (mixed < 7)
            Eat(cone(place)->Get<KTDraggableObject>().get(), seller);
        else
            Put(place + "/" + cone(place)->GetName(), hand);
    }
    EXPECT_EQ(colours.size(), 7u);
    OpenAgain();
    ASSERT_TRUE(cone(hand));
    EXPECT_EQ(cone(hand)->currentState, 5);
    EXPECT_EQ(colour(cone(hand)), "stores/scoop_rainbow");
}

TEST_F(StoresTest, AColourWithoutScoopsPoursThoseOfTheLastOne) {
    // Only BLUE has sprites here, while the test presses Red, a colour with no entry of its own.
    Open(R"({"use": "stores/IceMachine", "at": [0, 2], "below": {
        "Lever": {"KTCStoresIcecreamMachine": {
            "icecreamTypes": [{"icecreamColor": "BLUE", "sprites": ["stores/scoop", "stores/scoop", "stores/scoop_top"]}]}},
        "Cone place": {"children": [{"use": "stores/Cone", "name": "Cone"}]}}})");
    auto cone = At("Ice cream machine/Cone place")->Within<KTEFoodItem>();
    // The cone is put into the empty state by hand, and UpdateSprite brings its pictures into line
    // with the changed field.
    cone->currentState = 2;
    cone->UpdateSprite();
    Touch("Ice cream machine/Red");
    Touch("Ice cream machine/Lever");
    Wait(2.5f);
    // The stream has shrunk to nothing before the cone counts as full: at 2.5 seconds the machine
    // laughs, and half a second later the state is 5.
    EXPECT_EQ(At("Ice cream machine/Stream")->transform->LocalScale().y, 0) << "all scoops are there";
    EXPECT_TRUE(IsThere("Ice cream machine/Laughs"));
    Wait(0.5f);
    EXPECT_EQ(cone->currentState, 5);
    // The top scoop, at index 5, shows the third sprite of the BLUE list.
    EXPECT_EQ(cone->foodGameObjects[5]->Get<SpriteRenderer>()->GetSprite()->GetName(), "stores/scoop_top");
}

TEST_F(StoresTest, TheFirstColourIsThatOfTheContent) {
    Open(R"({"use": "stores/IceMachine", "at": [0, 2], "below": {
        "Lever": {"KTCStoresIcecreamMachine": {"currentColor": "RED"}},
        "Cone place": {"children": [{"use": "stores/Cone", "name": "Cone"}]}}})");
    // No colour button is touched, so the red scoop can only come from currentColor.
    Touch("Ice cream machine/Lever");
    Wait(3);
    auto cone = At("Ice cream machine/Cone place")->Within<KTEFoodItem>();
    EXPECT_EQ(cone->foodGameObjects[5]->Get<SpriteRenderer>()->GetSprite()->GetName(), "stores/scoop_top_red");
}

TEST_F(StoresTest, ConesAndBonbonsNeverRunOut) {
    Open("Sweet store");
    std::string chute = "Things/Candy wall/Opening/Chute";
    for (int i = 0; i < 8; ++i) {
        // Four spots are used twice: i = 1 and i = 5 both give x = -0.5. The bonbons below share
        // theirs in the same way, between 6 and 7.5.
        auto cone = Grab("Things/Cone stack", Place("Things/Floor") + Vector2(float(i % 4) - 1.5f, 0.6f));
        ASSERT_TRUE(cone->IsMoving()) << i;
        Release();
        Touch("Things/Candy wall");
        Wait(0.7f);
        auto bonbon = At(chute)->Within<KTDraggableObject>();
        ASSERT_TRUE(bonbon) << i;
        // The bonbon still lies in the chute, so this second touch must add none. Moving it away
        // afterwards frees the chute for the next round.
        Touch("Things/Candy wall");
        EXPECT_EQ(At(chute)->transform->ChildCount(), 1) << "one at a time";
        PutOnFloor(bonbon->gameObject->Path(), 6 + 0.5f * float(i % 4));
    }
}

TEST_F(StoresTest, CottonCandyIsSpunAndItsSticksComeBack) {
    Open("Sweet store");
    std::string sheep = "Things/Cotton candy sheep", seller = "Things/Floor/Candy seller",
                hand = seller + "/Pictures/Right hand";
    auto aside = [] { return OnFloor(-8.6f, 0.9f); };
    // Holds a fresh stick in the bowl for 1.3 seconds, drops it aside and waits until it lies
    // still. The food is returned so that the caller can read its state: 0 is a bare stick, 3 a
    // full one.
    auto spin = [&](const std::string& colour) {
        auto stick = Grab("Things/Stick table/" + colour + " sticks", Place(sheep + "/Bowl"));
        Wait(1.3f);
        Move(aside(), 14);
        Release();
        WaitUntilStill(stick);
        return Ref<KTEFoodItem>(stick->Get<KTEFoodItem>());
    };
    EXPECT_EQ(spin("Pink")->currentState, 0) << "it is off";
    At<Collider2D>(sheep + "/Bowl")->SetEnabled(false);  // like in saves of older towns
    OpenAgain();
    Touch(sheep);
    OpenAgain();
    EXPECT_TRUE(IsThere(sheep + "/Sugar")) << "it still spins";
    std::set<std::string> colours;
    for (int i = 0; i < 5; ++i) {  // one jar is used more often than it has sticks
        // The rounds go Pink, Blue, Yellow, Pink, Pink. With the bare stick taken while the sheep
        // was off, that makes four pink ones from one jar but three colours in the set.
        auto candy = spin(i == 1 ? "Blue" : i == 2 ? "Yellow" : "Pink");
        ASSERT_EQ(candy->currentState, 3) << i;
        colours.insert(candy->foodSprites.front()->GetName());
        if (i == 4)
            Put(candy->gameObject->Path(), hand);
        else
            Eat(candy->Get<KTDraggableObject>().get(), seller);
    }
    EXPECT_EQ(colours.size(), 3u);
    OpenAgain();
    EXPECT_EQ(At(hand)->Within<KTEFoodItem>()->currentState, 3);
    auto stick = Grab("Things/Stick table/Blue sticks", Place(sheep + "/Bowl"));
    // Released without the 1.3 seconds in the bowl, the stick must still come out full.
    Release();
    EXPECT_EQ(stick->Get<KTEFoodItem>()->currentState, 3) << "let go at once";
}

TEST_F(StoresTest, PopcornOfEveryColourFillsABoxAndIsEaten) {
    Open("Snack truck");
    for (std::string colour : {"Red", "Yellow", "Blue"}) {
        std::string machine = "Things/" + colour + " popcorn machine/", box = machine + "Tray/" + colour + " box";
        Touch(machine + "Button");
        Wait(2);
        EXPECT_TRUE(IsThere(machine + "On"));
        // One machine of the three is interrupted while it runs. It must finish the same portion
        // in the remaining 3.5 seconds.
        if (colour == "Yellow") OpenAgain();
        Wait(3.5f);
        EXPECT_FALSE(IsThere(machine + "On"));
        ASSERT_EQ(At<KTEPopcornBox>(box)->currLevel, 5) << colour;
        EXPECT_EQ(At<SpriteRenderer>(box + "/Pictures/Heap")->GetColor(), kWhite) << "as it is drawn";
        Put(box, "Things/Floor/Hungry jogger/Pictures/Left hand");
        std::string held = "Things/Floor/Hungry jogger/Pictures/Left hand/" + colour + " box";
        OpenAgain();
        ASSERT_TRUE(IsThere(held));
        // A full box holds five pieces. Each grab takes one out, so the level goes 4, 3, 2, 1, 0
        // as the boy eats.
        for (int left = 4; left >= 0; --left) {
            auto piece = Grab(held + "/" + colour, Place("Things/Floor/Popcorn boy/Pictures/Mouth") - Vector2(0, 0.3f));
            Wait(1.5f);
            Release();
            EXPECT_FALSE(piece->gameObject->ActiveInHierarchy());
            EXPECT_EQ(At<KTEPopcornBox>(held)->currLevel, left);
        }
        // The empty box goes back under the path it had at first, so the machine can fill it
        // again.
        Put(held, machine + "Tray");
        EXPECT_TRUE(IsThere(box)) << "for the next portion";
    }
}

TEST_F(StoresTest, TheForkShowsThatItIsMissingWhereAFingerDipsFruit) {
    Open("Snack truck");
    std::string berries = "Things/Fruit stand/Berries/Here";
    Wait(3);
    // The fruit's name is asked of its socket instead of being written here.
    Take(berries + "/" + At<KTSocket>(berries)->FirstChild()->GetName());
    CarryTo("Things/Chocolate fountain/Chocolate");
    EXPECT_TRUE(IsHeard("drop_metal"));
    CarryTo(berries);
    Drop();
}

TEST_F(StoresTest, FruitIsDippedInChocolateAndGrowsBackWithoutIt) {
    Open("Snack truck");
    std::string holder = "Things/Chocolate fountain/Fork holder", fork = holder + "/Fountain fork",
                stand = "Things/Fruit stand/", cook = "Things/Floor/Snack cook";
    auto look = [](const std::string& where) {
        return At(where)->Within<KTDraggableObject>()->Sprites()->MainSprite()->GetSprite()->GetName();
    };
    for (std::string fruit : {"Berries", "Marshmallows"}) {
        Wait(3);
        auto raw = look(stand + fruit + "/Here");
        Take(fork);
        auto place = At<KTSocket>(stand + fruit + "/Here");
        // The fruit is remembered before the fork comes near, since its place no longer holds it
        // afterwards.
        auto speared = place->FirstChild();
        CarryTo(Place(stand + fruit + "/Here") + Vector2(0, 0.3f));
        Wait(0.3f);
        EXPECT_FALSE(place->Contains(speared)) << "its place is free for the next one";
        EXPECT_TRUE(speared->transform->IsWithin(GameObject::Find("Fountain fork")->transform)) << fruit;
        CarryTo(cook + "/Pictures/Right hand");
        // The same 1.4 seconds as over the chocolate below, so this shows that time on the fork
        // alone doesn't coat the fruit.
        Wait(1.4f);
        EXPECT_EQ(speared->Sprites()->MainSprite()->GetSprite()->GetName(), raw) << "no hand holds chocolate";
        CarryTo(Place("Things/Chocolate fountain/Chocolate") - Vector2(0, 0.5f));
        Wait(1.4f);
        CarryTo(holder);
        Drop();
        // Count is asserted first because look needs a fruit on the tip.
        ASSERT_TRUE(At<KTSocket>(fork + "/Pictures/Tip")->Count()) << fruit;
        EXPECT_EQ(look(fork + "/Pictures/Tip"), "stores/choco_1");
        OpenAgain();
        EXPECT_EQ(look(fork + "/Pictures/Tip"), "stores/choco_1");
        Take(fork);
        CarryTo(cook + "/Pictures/Mouth");
        Wait(4);
        CarryTo(holder);
        Drop();
        // After the coated fruit is eaten, its stand must offer one with the raw look again. The
        // fork is back in its holder, where the second round takes it.
        Wait(3);
        EXPECT_EQ(look(stand + fruit + "/Here"), raw);
    }
}

TEST_F(StoresTest, BerriesGoIntoChocolateAndIntoTheBlender) {
    Open("Snack truck", {"Beach bar"});
    std::string berry = "Beach strawberry", counter = "Snack truck/Things/Snack truck/Counter 1",
                jar = "Beach bar/Things/Side bar/Juice blender/Jar";
    Take("Beach bar/Things/Fruit shelf/Surface/" + berry);
    CarryTo(counter);
    Drop();
    Take("Snack truck/Things/Chocolate fountain/Fork holder/Fountain fork");
    CarryTo(Place(counter) + Vector2(0, 0.3f));
    Wait(0.3f);
    // A draggable object above the berry means that it hangs on the fork instead of lying on the
    // counter.
    EXPECT_TRUE(GameObject::Find(berry)->Above<KTDraggableObject>()) << "on the fork";
    CarryTo(Place("Snack truck/Things/Chocolate fountain/Chocolate") - Vector2(0, 0.5f));
    Wait(1.4f);
    Drop();
    auto look = [&] {
        return GameObject::Find(berry)->Get<KTDraggableObject>()->Sprites()->MainSprite()->GetSprite()->GetName();
    };
    EXPECT_EQ(look(), "stores/choco_1") << "whole as it was";
    // The berry is taken by itself, by whatever path it has now, and is held at the mouth until
    // eaten. The one found by that name afterwards must not have kept the chocolate.
    Take(GameObject::Find(berry)->Path());
    CarryTo(Place("Snack truck/Things/Floor/Snack cook/Pictures/Mouth") - Vector2(0, 0.3f));
    Wait(6);
    Release();
    EXPECT_EQ(look(), "food/strawberry") << "the next one is fresh";
    // Now the other way round: a berry of the truck has to be accepted by the blender in the next
    // room.
    Take("Snack truck/Things/Fruit stand/Berries/Here/Dipping berry");
    CarryTo(jar);
    Drop();
    EXPECT_TRUE(IsThere(jar + "/Dipping berry"));
}

TEST_F(StoresTest, TheTruckHandsOutWhatItsPagesShow) {
    Open("Snack truck");
    std::string truck = "Things/Snack truck/";
    auto full = [&] {
        int count = 0;
        for (const char* place : {"Counter 1", "Counter 2", "Counter 3"}) count += At<KTSocket>(truck + place)->Count();
        return count;
    };
    Put("Things/Floor/Hungry jogger/Pictures/Right hand/Jogger's doughnut", truck + "Counter 3");
    EXPECT_TRUE(IsThere(truck + "Counter 3/Jogger's doughnut")) << "he may put it back";
    Touch(truck + "Panel/First page/Doughnut");
    Touch(truck + "Right");
    // Reopened between the pages, the truck must still show the second one, or the apple couldn't
    // be touched.
    OpenAgain();
    Touch(truck + "Panel/Second page/Truck apple");
    Touch(truck + "Left");
    // The jogger's doughnut, the one from the panel and the apple fill the three counters, so both
    // hot dogs find no room.
    for (int i = 0; i < 2; ++i) Touch(truck + "Panel/First page/Hot dog");
    EXPECT_EQ(full(), 3) << "and no more than there is room for";
    EXPECT_TRUE(IsThere(truck + "Counter 2/Truck apple 1"));

    EXPECT_FALSE(IsThere(truck + "Lollies"));
    Touch(truck + "Hatch");
    Wait(2.5f);
    // A lolly taken out while the hatch is open belongs to the floor, and must stay when the
    // others are shut away.
    Put(truck + "Lollies/Stock/1/Truck lolly", OnFloor(1.4f));
    Touch(truck + "Hatch");
    Wait(1);
    OpenAgain();
    EXPECT_FALSE(IsThere(truck + "Lollies"));
    EXPECT_TRUE(IsThere("Things/Floor/Truck lolly"));
}

TEST_F(StoresTest, TheTruckFetchesWhatContentKeepsFarAboveIt) {
    // Shelves and page start thousands of units above the truck. The apple can be touched and the
    // shelves end below y = 10 only if the truck brings them down itself.
    Open(R"({"use": "stores/Truck", "at": [0, 2], "below": {
        "Shelves": {"at": [0, 5000]}, "Panel/Second page": {"active": true, "at": [0, 9999]}}})");
    std::string truck = "Snack truck/";
    Touch(truck + "Right");
    Touch(truck + "Panel/Second page/Truck apple");
    EXPECT_EQ(At<KTSocket>(truck + "Counter 1")->Count(), 1);
    Touch(truck + "Hatch");
    EXPECT_LT(Place(truck + "Shelves").y, 10);
}

TEST_F(StoresTest, ABabySwingsOnAfterARestart) {
    Open("Baby store");
    std::string basket = "Things/Baby swing/Beam/Swinging/Basket", baby = "Swinging baby";
    Put("Things/Floor/" + baby, basket + "/Seat");
    Touch(basket);
    EXPECT_TRUE(Moves(basket + "/Seat/" + baby));
    OpenAgain();
    EXPECT_TRUE(Moves(basket + "/Seat/" + baby));
    Put(basket + "/Seat/" + baby, OnFloor(-1.2f));
    ASSERT_TRUE(IsThere("Things/Floor/" + baby));
    // With the baby taken out, a touch must not keep the basket going: after 1.2 seconds it has to
    // hang still.
    Touch(basket);
    Wait(1.2f);
    EXPECT_FALSE(Moves(basket));
}

TEST_F(StoresTest, TheUnicornCarriesItsRider) {
    Open("Baby store");
    std::string unicorn = "Things/Unicorn ride", saddle = unicorn + "/Unicorn/Saddle", rider = "Unicorn rider";
    Touch(unicorn);
    EXPECT_FALSE(Moves(saddle)) << "nobody rides";
    Put("Things/Floor/" + rider, saddle);
    // The touch lands away from the saddle, to show that the rest of the unicorn starts the ride
    // too.
    Touch(Place(unicorn) + Vector2(-1.2f, 3));  // on the unicorn's nose
    EXPECT_TRUE(Moves(saddle + "/" + rider));
    OpenAgain();
    EXPECT_TRUE(Moves(saddle + "/" + rider));
    Put(saddle + "/" + rider, OnFloor(7.2f));
    Wait(0.5f);
    EXPECT_FALSE(Moves(saddle));
    EXPECT_TRUE(IsThere("Things/Floor/" + rider));
}

TEST_F(StoresTest, TheToyCarouselTurnsWhileAllItsHooksAreFull) {
    Open("Baby store");
    std::string hook = "Things/Toy carousel/Hook 4/Toy", cloud = "Cloud toy";
    EXPECT_FALSE(Moves(hook));
    Put("Things/Floor/" + cloud, hook);
    EXPECT_TRUE(Moves(hook + "/" + cloud));
    OpenAgain();
    EXPECT_TRUE(Moves(hook + "/" + cloud));
    // Throwing one star away empties a hook. After 5 seconds its successor is too young to count,
    // so the carousel stands; 35 seconds later it turns again without a touch.
    Put("Things/Toy carousel/Hook 1/Toy/Star toy", "Things/Bin/Opening");
    Wait(5);
    EXPECT_FALSE(Moves(hook)) << "the next star still grows";
    Wait(35);
    EXPECT_TRUE(Moves(hook));
    Put(hook + "/" + cloud, OnFloor(0.6f));
    Wait(0.5f);
    EXPECT_FALSE(Moves(hook));
}

// The boy's home is in view again before he has grown back.
TEST_F(StoresTest, WhoIsThrownAwayAndLeftIsAtHomeAgain) {
    Open("Sweet store", {"Promenade", "Spa"});
    std::string boy = "Things/Floor/Boy with a sticky chin";
    // Read before he is taken, as GoTo needs the spot where he belongs and not where he was
    // dropped.
    float home = Place(boy).x;
    Take(boy);
    CarryTo("Promenade/Things/Bin/Opening");
    Release();
    // Leaves the store for another place, then returns after 3 seconds, well before he is due
    // back.
    GoTo("Spa", 0);
    Wait(3);
    GoTo("Sweet store", home);
    Wait(35);
    ASSERT_TRUE(IsThere(boy));
    // Being under the right path isn't enough: he must also be within reach of a finger.
    EXPECT_TRUE(CanTouch(boy));
}

}  // namespace
