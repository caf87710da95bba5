/*
 * Works machines as a player would, by touching their buttons and doors and putting things into
 * them, and then looks at what they show, play and produce. Many tests close the game or switch to
 * another app in the middle of a job, because machines differ in what should follow: some finish
 * at once, some stay as they were, and some go back to rest. The state is read from the outside,
 * through paths that exist or not, sounds that are heard, and the level or picture of what was
 * inside.
 */
#include "behaviours/food/food_item.h"
#include "behaviours/food/liquid_item.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

// Tests machines that exist in several places.
namespace {

// Puts a machine on a table of its own, so its parts are found below "Table of X/X/". A comma
// follows the table, so there must be at least one more thing in the second text. The sorting
// order of 1 draws the machine in front of the table.
std::string Table(const std::string& machine, const std::string& things, float x = 0) {
    return R"({"use": "Furniture", "name": "Table of )" + machine + R"(", "at": [)" + std::to_string(x) +
           R"(, 2.2], "picture": "furniture/table", "children": [{"use": "machines/)" + machine + R"(", "name": ")" +
           machine + R"(", "at": [0, 1.1], "SortingGroup": {"sortingOrder": 1}}]},)" + things;
}

const std::string kPie = R"({"use": "Food", "name": "Pie", "picture": "food/bread", "at": [-4, 1]})";

struct MachinesTest : Visit {
    // The path of the pie changes with each place it is put in, so it is searched for by name
    // among the food.
    static std::string Pie() {  // finds the pie wherever it is
        for (auto* food : GameObject::FindAll<KTEFoodItem>())
            if (food->GetName() == "Pie") return food->gameObject->Path();
        throw std::runtime_error("there is no pie");
    }

    // True at any depth below the place, not just for its direct children.
    static bool IsIn(const std::string& place) { return At(Pie())->transform->IsWithin(At(place)->transform); }
    static bool IsCooked() { return At<KTEFoodItem>(Pie())->isCooked; }
};

TEST_F(MachinesTest, AMicrowaveHeatsBehindItsDoor) {
    Open(Table("Microwave", kPie));
    std::string oven = "Table of Microwave/Microwave/", inside = oven + "Inside";
    Put(Pie(), inside);
    // The same Put is tried with the door shut and then open, so this first failure shows that it
    // is the door that decides.
    EXPECT_FALSE(IsIn(inside)) << "its door is shut";
    Touch(oven + "Door");
    Put(Pie(), inside);
    ASSERT_TRUE(IsIn(inside));
    Touch(oven + "Start");
    EXPECT_FALSE(IsThere(oven + "Light")) << "not through an open door";
    Wait(0.3f);
    Touch(oven + "Door");
    Wait(0.5f);
    // Behind the shut door the pie is locked, so a finger can't pull it out through the glass.
    EXPECT_TRUE(At<Collider2D>(Pie())->IsLocked());
    Touch(oven + "Start");
    EXPECT_TRUE(IsThere(oven + "Light"));
    // The light has just come on. The restart must count the heating as finished and not begin it
    // again.
    OpenAgain();
    EXPECT_TRUE(IsCooked()) << "it is done when the game is closed in the middle";
    EXPECT_FALSE(IsThere(oven + "Light"));
    Wait(1);
    // The door isn't touched after the restart, so the pie comes out only if the machine opened
    // it.
    Put(Pie(), Vector2(4, 1));
    EXPECT_FALSE(IsIn(inside)) << "and its door is open";
}

// Three interruptions at different moments: while the door opens, during the wash, and while the
// door falls shut. The first two end with the door open and panel 3 on, and the last one goes on
// to wash.
TEST_F(MachinesTest, APauseEndsAWash) {
    Open(R"({"use": "kitchen/Dishwasher", "at": [0, 2.2]}, {"use": "kitchen/Glass", "at": [-4, 1]})");
    std::string washer = "Dishwasher/";
    Touch(washer + "Door");
    WaitUntilThere(washer + "Panel/2", 1);
    OpenAgain();
    WaitUntilThere(washer + "Panel/3", 1);
    EXPECT_TRUE(IsThere(washer + "Open")) << "its lamp knows it, too";
    Put("Glass", washer + "Rack");
    ASSERT_TRUE(IsThere(washer + "Rack/Glass"));
    // The open door lies somewhere else than the shut one, so it is touched at an offset from its
    // place.
    Touch(Place(washer + "Door") + Vector2(1.2f, 1.8f));
    Wait(1);
    // Makes sure that the wash really runs, or its silence after the pause would prove nothing.
    ASSERT_TRUE(IsHeard("washing"));
    UseAnotherApp();
    WaitUntilThere(washer + "Panel/3", 1);
    EXPECT_FALSE(IsHeard("washing"));
    Touch(Place(washer + "Door") + Vector2(1.2f, 1.8f));
    Wait(0.1f);
    OpenAgain();  // while the door falls shut
    EXPECT_TRUE(IsHeard("washing"));
}

// This oven has no start button. Shutting the door with the pie inside is enough.
TEST_F(MachinesTest, AnOvenBakesAsSoonAsItIsShut) {
    Open(R"({"use": "machines/BrickOven", "at": [0, 2.2]},)" + kPie);
    std::string inside = "Brick oven/Inside";
    Touch("Brick oven/Door");
    Wait(0.5f);
    Put(Pie(), inside);
    Touch("Brick oven/Door");
    Wait(1);
    EXPECT_TRUE(IsThere("Brick oven/Glow"));
    // A touch in the middle of baking must neither finish the pie early nor spoil it. It still has
    // to be done six seconds later.
    Touch(Middle("Brick oven/Door"));
    EXPECT_FALSE(IsCooked());
    Wait(6);
    EXPECT_TRUE(IsCooked());
    EXPECT_FALSE(IsThere("Brick oven/Glow"));
}

TEST_F(MachinesTest, AStoveStaysOnAndCooks) {
    Open(Table("GasRing", kPie));
    std::string ring = "Table of GasRing/GasRing/";
    Touch(ring + "Knob");
    // Unlike the microwave, the gas ring must still burn after a restart.
    OpenAgain();
    EXPECT_TRUE(IsThere(ring + "Flames"));
    Put(Pie(), ring + "Ring");
    // The ring is switched off right after the pie is put on. Four seconds are enough with the
    // flame on, as the second half shows, so the first wait can tell whether a cold ring cooks.
    Touch(ring + "Knob");
    Wait(4);
    EXPECT_FALSE(IsCooked()) << "it was switched off before";
    Touch(ring + "Knob");
    Wait(4);
    EXPECT_TRUE(IsCooked());
}

// One is a real kettle under another name, and the other a plain thing with the picture of a
// teapot. Each must let off steam through its own particle system.
TEST_F(MachinesTest, WaterBoilsWhateverItsKettleIsCalled) {
    Open(Table("GasRing", R"({"use": "kitchen/Kettle", "name": "For tea", "at": [-4, 1]},
        {"use": "Thing", "name": "Old teapot", "picture": "kitchen/teapot", "at": [4, 1], "fits": ["Home\\Plate"],
         "children": [{"name": "Spout", "ParticleSystem": {"playOnAwake": false}}]})"));
    std::string ring = "Table of GasRing/GasRing/";
    Touch(ring + "Knob");
    // The knob was turned once before the loop, so the second one is set on a ring that already
    // burns.
    for (auto [kettle, spout] : {std::pair<std::string, std::string>("For tea", "/Steam"), {"Old teapot", "/Spout"}}) {
        Put(kettle, ring + "Ring");
        Wait(1);
        // The particle system of the teapot doesn't play on awake, so it can only play because of
        // the heat.
        EXPECT_TRUE(At(ring + "Ring/" + kettle + spout)->Within<ParticleSystem>()->IsPlaying()) << kettle;
        // Clears the ring for the next one.
        Put(ring + "Ring/" + kettle, Vector2(-4, 1));
    }
}

TEST_F(MachinesTest, CoffeeFillsACupThatNobodyTakesMeanwhile) {
    Open(Table("EspressoMachine", R"({"use": "machines/PaperCup", "name": "Cup", "at": [-4, 1]},
        {"use": "machines/CoffeeTower", "name": "Tower", "at": [5, 2.2]})"));
    std::string machine = "Table of EspressoMachine/EspressoMachine/", cup = machine + "Below/Cup";
    Put("Cup", machine + "Below");
    auto level = [](const std::string& cup) { return At<KTEFoodItem>(cup)->currentState; };
    EXPECT_EQ(level(cup), 0);
    Touch(machine + "Button");
    // In the middle of pouring the level lies between 0 and 3, and the cup is locked so that
    // nobody takes it half full. Two seconds later it is at 3.
    Wait(1.9f);
    EXPECT_GT(level(cup), 0);
    EXPECT_LT(level(cup), 3);
    EXPECT_TRUE(At<Collider2D>(cup)->IsLocked());
    Wait(2);
    EXPECT_EQ(level(cup), 3);

    Touch("Tower/Button");
    Wait(0.1f);
    // The tower was touched only a tenth of a second ago. After the restart its cup must be there,
    // full and in its final place.
    OpenAgain();
    std::string made = "Tower/Cup place/Paper cup";
    EXPECT_EQ(level(made), 3) << "it is full when the game is closed in the middle";
    // Keeps the height after the restart, to compare it with a cup that came down in the normal
    // way. A cup that had stopped halfway would show a difference.
    float belowTap = Place(made).y;
    Wait(1);
    Put(made, Vector2(0, 1));
    // The first cup has to be gone from its place, or the level read further down could be that of
    // the old one.
    EXPECT_FALSE(IsThere(made));
    Touch("Tower/Button");
    Wait(6);
    EXPECT_EQ(level(made), 3);
    EXPECT_NEAR(Place(made).y, belowTap, 0.01f) << "it came all the way down before the restart, too";
}

TEST_F(MachinesTest, AVendingMachineGivesWhatWasChosen) {
    Open(R"({"use": "machines/VendingMachine", "name": "Vending", "at": [-4, 2.2]},
            {"use": "machines/SnackMachine", "name": "Snacks", "at": [4, 2.2]})");
    auto lies = [](const std::string& tray) {
        auto thing = At<KTSocket>(tray)->FirstChild();
        return thing ? thing->GetName() : "nothing";
    };
    Wait(1);
    Touch("Vending/2");
    // The second button is pressed while the first choice is still on its way, and must be
    // ignored.
    Touch("Vending/1");
    Wait(0.2f);
    OpenAgain();
    EXPECT_EQ(lies("Vending/Tray"), "Cookie") << "the first one, also when the game is closed while it falls";
    Touch("Vending/6");
    Wait(2);
    // The tray shows one thing at a time. The carrot must take the place of the cookie, which
    // nobody picked up.
    EXPECT_EQ(lies("Vending/Tray"), "Carrot") << "the next one pushes it out";
    // Moves the choice from the cookie to the apple, so one picture goes and the other appears.
    Touch("Snacks/Down");
    EXPECT_TRUE(IsThere("Snacks/Display/Apple"));
    EXPECT_FALSE(IsThere("Snacks/Display/Cookie"));
    // Two rounds show that the machine is ready again after its tray was emptied. The restart in
    // each comes while an apple lies there, so the lock must be lifted afterwards as well.
    for (int i = 0; i < 2; ++i) {
        Touch("Snacks/Take");
        Wait(2);
        EXPECT_EQ(lies("Snacks/Tray"), "Apple");
        EXPECT_TRUE(At<Collider2D>("Snacks/Take")->IsLocked()) << "until the tray is empty";
        EXPECT_FALSE(IsThere("Snacks/Flap"));
        OpenAgain();
        Put("Snacks/Tray/Apple", Vector2(float(i), 1));
        EXPECT_TRUE(IsThere("Snacks/Flap"));
    }
    // Two apples were sold, so the second picture has gone from the stock while the first is still
    // there.
    EXPECT_TRUE(IsThere("Snacks/Seen/Apple 1/Picture"));
    EXPECT_FALSE(IsThere("Snacks/Seen/Apple 2/Picture"));
}

TEST_F(MachinesTest, ATreadmillRunsWhileSomebodyStandsOnIt) {
    Open(R"({"use": "machines/BreathTreadmill", "name": "Mill", "at": [-9, 2.2]},
            {"use": "people/Girl", "name": "Girl", "at": [-4, 1]})");
    std::string belt = "Mill/On the belt/Belt", girl = belt + "/Girl";
    Put("Girl", belt);
    // The girl must go on running after the restart without being put on the belt again.
    OpenAgain();
    std::set<float> heights;
    // Gathers the different heights of the girl in ten samples. A set keeps equal values once, so
    // more than four means that she bobs up and down.
    for (int i = 0; i < 10; ++i, Wait(0.04f)) heights.insert(Place(girl).y);
    EXPECT_GT(heights.size(), 4u) << "she runs";
    EXPECT_TRUE(IsThere("Mill/Curve"));
    // The mask must have come to her mouth, and its place is kept to compare it after the trip to
    // the other room.
    auto mask = Place("Mill/Masks/Mask");
    EXPECT_LT(Distance(mask, Middle(girl + "/Pictures/Mouth")), 0.3f);
    GoTo(Room(), 12);
    Wait(1);
    EXPECT_LT(Distance(Place("Mill/Masks/Mask"), mask), 0.3f) << "out of sight she is far away, and her tube isn't";
    Show(At("Mill")->transform);
    Wait(1);
    Put(girl, Vector2(-4, 1));
    EXPECT_FALSE(IsThere("Mill/Masks/Mask"));
    EXPECT_FALSE(IsThere("Mill/Curve"));
    // The belt has moved under her feet and must be back exactly where it began.
    EXPECT_EQ(At(belt)->transform->LocalPosition(), Vector3());
}

// The order matters: once the small weight is on, the large one is refused. The reverse isn't
// tried here.
TEST_F(MachinesTest, WeightsGoOntoABarFromLargeToSmall) {
    Open(R"({"use": "machines/Barbell", "name": "Barbell", "at": [0, 2.2]}, {"use": "machines/Dumbbell", "at": [7, 1]},
            {"use": "machines/Weight", "name": "small", "at": [-6, 1], "picture": "machines/weight_small"},
            {"use": "machines/Weight", "name": "large", "at": [5, 1], "picture": "machines/weight_large"})");
    std::string bar = "Barbell/Bar";
    auto isSeen = [](const std::string& end) { return At<SpriteRenderer>("Barbell/" + end)->Enabled(); };
    Put("small", bar);
    Put("large", bar);
    EXPECT_TRUE(isSeen("small left"));
    EXPECT_FALSE(isSeen("large left")) << "it doesn't fit any more";
    OpenAgain();
    EXPECT_TRUE(isSeen("small right"));
    // On the bar the weight's collider is as wide as the bar, so it can be taken at either end.
    auto small = At<BoxCollider2D>(bar + "/small");
    Press(Place("Barbell/small right"));
    Wait(0.5f);
    Move(Vector2(-6, 1.5f), 10);
    // It was gripped at the far right end but must hang under the finger. If the distance from the
    // grip had stayed, it would be well away from -6.
    EXPECT_NEAR(small->transform->Position().x, -6, 0.1) << "it is under the finger";
    Release();
    Wait(1);
    EXPECT_FALSE(isSeen("small right"));
    EXPECT_LT(small->Size().x, 2) << "it is no longer as wide as the bar";
    // The collider tells how the dumbbell is turned: wider than high when it lies, higher than
    // wide when it is held.
    auto* dumbbell = FindThing("Dumbbell");
    auto shape = [&] { return dumbbell->Get<BoxCollider2D>()->Size(); };
    EXPECT_GT(shape().x, shape().y) << "it lies";
    Take(dumbbell->gameObject->Path());
    EXPECT_LT(shape().x, shape().y) << "and stands in the hand, also after a restart";
    Drop();
}

TEST_F(MachinesTest, DoorsSlideOpenAndFindTheirPlacesAgain) {
    Open(R"({"use": "machines/GlassDoor", "name": "Entrance", "at": [-5, 2.2]},
            {"use": "machines/GarageDoor", "name": "Garage", "at": [0.4, 2.2]},
            {"use": "machines/FoldingDoor", "name": "Bathroom", "at": [5, 2.2]},
            {"use": "people/Girl", "name": "Girl", "at": [7.5, 1]})");
    auto leafX = [](const std::string& leaf) { return At(leaf)->transform->LocalPosition().x; };
    // The shut positions are measured before anything opens, and later checks are relative to
    // them.
    float shut = leafX("Entrance/Left"), garage = leafX("Garage/left 1");
    Touch("Bathroom/Door");
    Wait(1.2f);
    // She can be put behind the bathroom door only once it has opened.
    Put("Girl", "Bathroom/Behind it");
    Touch("Garage");
    Wait(1.5f);
    EXPECT_NEAR(leafX("Garage/left 1"), garage - 2.3f, 0.01f);
    Take("Bathroom/Behind it/Girl");
    // She is still held in front of the entrance, not put down, so a carried person must keep the
    // door open as well.
    CarryTo(Place("Entrance") + Vector2(0, 0.4f));
    Wait(10);
    EXPECT_LT(leafX("Entrance/Left"), shut - 1) << "it stays open while she is there";
    EXPECT_TRUE(IsThere("Entrance/Green"));
    Drop();
    // Where she hangs after being let go isn't fixed, so her path is looked up.
    Take(PathOf("Girl"));
    CarryTo(Vector2(7.5f, 1));
    Drop();
    Wait(1);
    // A pause leaves the door as it is, but the restart further down closes it and the garage. The
    // folding door keeps its state instead.
    UseAnotherApp();
    Wait(0.3f);
    EXPECT_LT(leafX("Entrance/Left"), shut - 1) << "a pause shuts no door";
    OpenAgain();
    EXPECT_NEAR(leafX("Entrance/Left"), shut, 0.01f);
    EXPECT_TRUE(IsThere("Entrance/Red"));
    EXPECT_NEAR(leafX("Garage/left 1"), garage, 0.01f);
    EXPECT_TRUE(At<SpriteRenderer>("Bathroom/Door/left open")->Enabled()) << "it is as it was left";
    // The folded door is touched where its open leaves are, beside its place.
    Touch(Place("Bathroom") + Vector2(-1.1f, 2));
    Wait(1.2f);
    EXPECT_NEAR(leafX("Bathroom/Door/left 1"), -0.2f, 0.01f);
    EXPECT_TRUE(At<SpriteRenderer>("Bathroom/Door/left 1")->Enabled());
}

TEST_F(MachinesTest, FishSwimInTheirWaterAndHurryWhenSomebodyKnocks) {
    Open(R"({"use": "machines/ReefTank", "name": "Reef", "at": [-5, 4]},
            {"use": "machines/WaitingTank", "name": "Tank", "at": [0, 2.2]},
            {"use": "machines/FishBowl", "name": "Bowl", "at": [5, 3]})");
    std::vector<std::string> fish{"Reef/Orange", "Tank/Pink", "Bowl/Water/Goldfish"};
    // Adds up the sideways steps of each frame, not the distance from start to end. A fish that
    // turns round and comes back has still swum the whole way.
    auto swim = [&](float seconds) {  // returns how far each fish came
        std::vector<float> ways(fish.size());
        for (int frame = 0; frame < int(seconds * 30); ++frame) {
            std::vector<float> before;
            for (auto& name : fish) before.push_back(Place(name).x);
            Frame::Advance();
            for (size_t i = 0; i < fish.size(); ++i) ways[i] += std::abs(Place(fish[i]).x - before[i]);
        }
        return ways;
    };
    auto calm = swim(1.2f);
    // The reef and the bowl are knocked on at the fish, the tank at a point two above its place.
    Touch(Place(fish[0]));
    Touch(Place("Tank") + Vector2(0, 2));
    Touch(fish[2]);
    auto fast = swim(1.2f);
    // Both measurements last 1.2 seconds, so the sums can be compared directly. A fish that came
    // 1.0 before must now come more than 1.5.
    for (size_t i = 0; i < fish.size(); ++i) EXPECT_GT(fast[i], calm[i] * 1.5f) << fish[i];
    swim(20);
    // After 20 more seconds no fish may have strayed 2 or more sideways from its own tank. The
    // lists of fish and tanks go by the same order.
    for (size_t i = 0; i < fish.size(); ++i)
        EXPECT_LT(std::abs(Place(fish[i]).x - Place(std::vector{"Reef", "Tank", "Bowl"}[i]).x), 2) << fish[i];
}

TEST_F(MachinesTest, WhatIsServedIsFull) {
    Open(R"({"use": "machines/ServingHatch", "name": "Hatch", "at": [-5, 2.2]},
            {"use": "machines/WaterFridge", "name": "Fridge", "at": [0, 2.2]},
            {"use": "machines/Vase", "name": "Vase", "at": [4, 2.2]}, {"use": "machines/Rose", "at": [6, 1]},
            {"use": "kitchen/Glass", "at": [3, 1]})");
    // The hatch needs a moment to bring out the first dish.
    Wait(2);
    std::string plate = "Hatch/Plates/Here/Dish", onPlate = "/Dish/Plate";
    auto served = At<KTSocket>(plate + onPlate)->FirstChild();
    ASSERT_TRUE(served);
    // Coming back from another app mustn't trigger a second serving, neither while the dish is
    // full nor when its food was taken. A new one comes only after the plate itself is gone.
    UseAnotherApp();
    Wait(1);
    EXPECT_EQ(At("Hatch/Food/Here")->transform->ChildCount(), 0) << "nothing more comes after a pause";
    Put(plate + onPlate + "/" + served->GetName(), Vector2(-7, 1));
    UseAnotherApp();
    Wait(1);
    EXPECT_EQ(At<KTSocket>(plate + onPlate)->Count(), 0) << "nor when it was taken";
    Put(plate, Vector2(-5, 1));
    Wait(30);
    // The same path now leads to a new dish, so the food on it is looked up again.
    served = At<KTSocket>(plate + onPlate)->FirstChild();
    ASSERT_TRUE(served) << "there is always another one";
    EXPECT_TRUE(served->gameObject->ActiveInHierarchy());

    auto glass = At<KTELiquidItem>("Glass");
    // Leaves the glass empty but red. Blue is 0 and red is 1 at this point, so the later check can
    // pass only if the water brings its own colour.
    glass->Fill(0.1f, {1, 0, 0, 1});  // the glass had juice, which somebody drank
    glass->SetLevel(0);
    Put("Glass", "Fridge/Niche");
    Touch("Fridge/Button");
    Wait(3.5f);
    EXPECT_TRUE(glass->IsFilled());
    EXPECT_GT(glass->color.b, glass->color.r) << "it is water";
    glass->SetLevel(0);
    // The second filling is cut off by the restart, and the glass must be full all the same.
    Touch("Fridge/Button");
    OpenAgain();  // while the water runs
    EXPECT_TRUE(At<KTELiquidItem>("Fridge/Niche/Glass")->IsFilled());
    // The glass is tried first, so the smile after the rose is due to the rose and not to just
    // anything in the opening.
    Put("Fridge/Niche/Glass", "Vase/Opening");
    EXPECT_FALSE(IsThere("Vase/Smile")) << "it only takes roses";
    Put("Rose", "Vase/Opening");
    EXPECT_TRUE(IsThere("Vase/Smile"));
}

// The ring takes two things, and the apple goes on first. The whistle must be found for the teapot
// behind it, and must stop when the stove goes off.
TEST_F(MachinesTest, AllTeapotsOnAStoveFallSilentWithIt) {
    Open(
        R"({"use": "Place", "name": "Ring", "at": [3, 3], "takes": "Home\\Plate", "KTSocket": {"maxAcceptedItems": 2}},
            {"use": "Button", "at": [0, 3], "KTCHomeStove": {"rStoveSocket": "../Ring", "teapotWhistleSound": "machines/hum"}},
            {"use": "Food", "name": "Apple", "picture": "food/apple", "at": [4, 1]},
            {"use": "Food", "name": "teapot", "picture": "food/apple", "at": [5, 1]})");
    for (auto* thing : {"Apple", "teapot"}) Put(thing, "Ring");
    Touch("Button");
    Wait(0.5f);
    EXPECT_TRUE(IsHeard("machines/hum"));
    Touch("Button");
    Wait(0.2f);
    EXPECT_FALSE(IsHeard("machines/hum"));
}

// The van lacks its first wheel and the clock its first arm. The remaining wheel and hand must
// turn all the same, so an empty entry is skipped and doesn't end the update.
TEST_F(MachinesTest, WhatIsLeftOutDoesNotStopTheOtherParts) {
    Open(R"({"name": "Road", "at": [0, 2], "layer": "L_SHELF", "SortingGroup": {"sortingLayerID": "S_INTERACTIVE"},
             "KTPlacementCollider": {}, "EdgeCollider2D": {"points": [[-8, 0], [8, 0]]}, "children": [
                {"use": "park/Van", "name": "Van", "at": [-3, 0],
                 "KTECar": {"randomDirection": false, "wheels": [null, "Pictures/Back wheel"]}}]},
            {"use": "gadgets/WallClock", "name": "Clock", "at": [3, 5], "KTEClock": {"arm1": null}})");
    Touch("Road/Van");
    for (std::string part : {"Road/Van/Pictures/Back wheel", "Clock/Minute"}) {
        // Reads the angle anew at each call, once before the wait and once after it.
        auto angle = [&] { return At(part)->transform->LocalEuler().z; };
        float before = angle();
        Wait(1.1f);
        EXPECT_NE(angle(), before) << part;
    }
}

}  // namespace
