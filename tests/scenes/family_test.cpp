/*
 * Drives finger gestures through the rooms of a house and checks what they changed, on one gtest
 * fixture that takes nearly all its helpers from Visit. A test opens a named room, or a scene
 * written as JSON in the test itself, moves things with Take, CarryTo, Drop or the shorter Put,
 * and reads components back by path. A path follows the parent of a thing, so a move is proved by
 * finding the thing under its new place, and the next step has to use that new path. OpenAgain
 * plays a restart, so what is checked after it must have come through saving and loading. Waits
 * stand between a touch and its check wherever the change takes time; a check without one demands
 * the change at once.
 */
#include "beckons.h"
#include "behaviours/characters/character.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/food/food_item.h"
#include "behaviours/garden/watering_can.h"
#include "behaviours/motion/rocking.h"
#include "behaviours/pets/aquarium.h"
#include "behaviours/sounds/switched_sound.h"
#include "engine/device/device.h"
#include "engine/draw/video.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "ui/bottom_menu.h"
#include "ui/gifts.h"
#include "visit.h"

namespace {

// Adds a single question to Visit: the eyes stand for being awake, and the character is looked up
// by path at each call, so the answer also holds after a restart.
struct FamilyHouse : Visit {
    static bool IsAwake(const std::string& path) { return At<KTECharacterController>(path)->visualData.AreEyesOpen(); }
};

// The toast changes its parent twice, from the oven into the dish and with the dish onto the hob.
// The path in food is written for the end of that way and finds nothing before the dish stands on
// the hob.
TEST_F(FamilyHouse, CooksOnAndInTheStove) {
    Open("Family kitchen");
    std::string stove = "Things/Stove/", dish = "Things/Floor/Baking dish", toast = "Things/Floor/toast";
    Touch(stove + "Door");
    Wait(0.5f);
    Put(toast, stove + "Oven");
    // Two taps with the toast inside leave the oven switch as it was found, which the check for
    // raw toast further down relies on.
    for (int taps = 0; taps < 2; ++taps) Touch(stove + "Switch");
    Wait(0.5f);
    Touch(stove + "Door");
    Wait(0.5f);
    Put(stove + "Oven/toast", dish + "/Inside");
    Put(dish, stove + "Hob");
    std::string food = stove + "Hob/Baking dish/Inside/toast";
    // Gives a heat source that was wrongly left on the time to cook the toast. Without the wait
    // the check for raw food would pass at once and prove nothing.
    Wait(3);
    EXPECT_FALSE(At<KTEFoodItem>(food)->isCooked) << "both are off";
    Touch(stove + "Knob");
    WaitUntil([&] { return At<KTEFoodItem>(food)->isCooked; }, 4);
    Touch(stove + "Knob");
    EXPECT_FALSE(IsThere(stove + "Flames"));
}

// The bathroom is opened as a second room, so its things need the room name in front of their
// path, while those of the first room are found from "Things/" on.
TEST_F(FamilyHouse, WhatPlainlyBelongsSomewhereFits) {
    Open("Family kitchen", {"Family bathroom"});
    std::string kitchen = "Things/", bath = "Family bathroom/Things/";
    Touch("Things/Stove/Door");
    Wait(0.5f);
    // The first pair spells out its type because the list takes its element type from there; the
    // bare braces after it are converted to the same type.
    for (auto& [thing, place] : {std::pair<std::string, std::string>{kitchen + "Floor/toast", kitchen + "Stove/Oven"},
                                 {kitchen + "Table/Surface/mug_pink", kitchen + "Counter/Sink"},
                                 {bath + "Floor/Toothbrush", bath + "Washbasin/Toothbrush glass"},
                                 {bath + "Floor/Ball", bath + "Bathtub/Water"},
                                 {bath + "Floor/duck", bath + "Bathtub/Water"}}) {
        Put(thing, place);
        // The slash stays in the cut-off name: "Things/Floor/toast" gives "/toast", and the path
        // looked for is "Things/Stove/Oven/toast".
        EXPECT_TRUE(IsThere(place + thing.substr(thing.rfind('/')))) << thing;
    }
    // Aims 0.15 below the middle of the toast while the oven is still open from the first touch.
    // The check needs that open door, so nothing may shut it between.
    Touch(Middle(kitchen + "Stove/Oven/toast") - Vector2(0, 0.15f), 0.5f);
    EXPECT_TRUE(IsThere(kitchen + "Stove/Door/Open")) << "a finger that takes the toast doesn't shut it";
}

// A stacked plate hangs in the pictures of the one below it. Toast on the upper plate is therefore
// found at "Things/Floor/Plate/Pictures/plate_red/Pictures/Food/toast", which tells it apart from
// toast on the lower one.
TEST_F(FamilyHouse, PlatesHoldFoodUntilTheyAreInTheSink) {
    Open("Family kitchen");
    std::string shelf = "Things/Plate shelf/Left/", sink = "Things/Counter/Sink", plate = "Things/Floor/Plate",
                red = "/Pictures/plate_red";
    Put(shelf + "Plate", OnFloor(7.2f, 0.5f));
    Wait(5);
    // The drop points rise with the stack: the red plate goes 0.3 above the lower plate and the
    // toast 0.4, so that it meets the upper plate.
    Put(shelf + "plate_red", Place(plate) + Vector2(0, 0.3f));
    Put("Things/Floor/toast", Place(plate) + Vector2(0, 0.4f));
    ASSERT_TRUE(IsThere(plate + red + "/Pictures/Food/toast")) << "on the upper one";
    Put(plate, sink);
    EXPECT_FALSE(IsThere(sink + "/Plate" + red + "/Pictures/Food/toast"));
    OpenAgain();
    // The red plate was in the sink during the restart. Taken out, it has to hold food again, so
    // the ban of the sink must not stick to it.
    Put(sink + "/Plate" + red, OnFloor(7.2f, 0.5f));
    Put("Things/Back/toast", "Things/Floor/plate_red/Pictures/Food");
    EXPECT_TRUE(IsThere("Things/Floor/plate_red/Pictures/Food/toast"));
    Put("Things/Floor/plate_red", Place(sink + "/Plate") + Vector2(0, 0.3f));
    // The red plate is only a grandchild of the sink, through the lower plate. Both food places
    // must be closed, not just the one of the plate that lies in the sink directly.
    for (std::string washed : {"/Plate", "/Plate/Pictures/plate_red"})
        EXPECT_FALSE(At<Collider2D>(sink + washed + "/Pictures/Food")->Enabled()) << washed;
    Put("Things/Back/toast", "Things/Toast chute/Funnel");
    EXPECT_FALSE(At(sink)->transform->FindChild("Plate")->Within<KTEFoodItem>()) << "the chute finds another plate";
}

TEST_F(FamilyHouse, TheKitchenRollHangsStraightWhileASheetIsOnIt) {
    Open("Family kitchen");
    std::string roll = "Things/Kitchen roll/";
    // DeltaAngle gives the signed difference to zero, so that a roll turned to 354 degrees reads
    // as -6 and can be compared with small tolerances around zero.
    auto turn = [&] { return DeltaAngle(0, At(roll + "Roll")->transform->LocalEuler().z); };
    Wait(3);
    EXPECT_NEAR(turn(), 0, 0.1f);
    Take(roll + "Edge/Sheet");
    // Checked with the sheet still in the hand and without a wait, so the roll has to tilt in the
    // moment the sheet leaves it. It may take up to three seconds to hang straight again after the
    // drop.
    EXPECT_NEAR(turn(), -6, 0.1f);
    CarryTo(OnFloor(1, 0.8f));
    Drop();
    Wait(3);
    EXPECT_NEAR(turn(), 0, 0.1f);
}

TEST_F(FamilyHouse, CoffeeNeedsItsPot) {
    Open("Family kitchen");
    std::string maker = "Things/Counter/Coffee maker/";
    // From here on the pot is a thing of the floor, which is why the way back starts at
    // "Things/Floor/Coffee pot". The collider of the button has to follow the pot at once in both
    // directions.
    Put(maker + "Hot plate/Coffee pot", OnFloor(1, 0.8f));
    EXPECT_FALSE(At<Collider2D>(maker + "Button")->Enabled());
    Put("Things/Floor/Coffee pot", maker + "Hot plate");
    EXPECT_TRUE(IsThere(maker + "Hot plate/Coffee pot"));
    EXPECT_TRUE(At<Collider2D>(maker + "Button")->Enabled());
}

TEST_F(FamilyHouse, AMugIsEmptyUntilItIsFilledAgain) {
    Open("Family kitchen");
    std::string mug = "Things/Table/Surface/mug_pink", drink = mug + "/Pictures/Drink";
    ASSERT_TRUE(IsThere(drink));
    // The spot is remembered before the mug is taken, since its path no longer leads to the table
    // while a finger holds it. Dropped there, it has its old path again, and the checks for mug
    // and drink can use it.
    Vector2 table = Place(mug);
    Take(mug);
    CarryTo("Things/Floor/Cook/Pictures/Mouth");
    Wait(1.2f);
    CarryTo(table);
    Drop();
    EXPECT_TRUE(IsThere(mug));
    EXPECT_FALSE(IsThere(drink));
    // The drink comes back by itself while the mug stands on the table; 20 seconds is the longest
    // the test waits for it.
    WaitUntilThere(drink, 20);
}

TEST_F(FamilyHouse, SleepsUntilTheAlarmRings) {
    Open("Family bedroom");
    std::string bed = "Things/Bed/";
    // The blanket must be missing first, so that finding it later shows that it came with the
    // sleeper.
    EXPECT_FALSE(IsThere(bed + "Blanket"));
    Put("Things/Floor/Mum", bed + "Mattress");
    ASSERT_TRUE(IsThere(bed + "Mattress/Mum"));
    EXPECT_TRUE(IsThere(bed + "Blanket"));
    Wait(1);
    EXPECT_FALSE(IsAwake(bed + "Mattress/Mum"));
    Touch("Things/Nightstand/Alarm clock");
    WaitUntil([&] { return IsAwake(bed + "Mattress/Mum"); }, 2);
    // The alarm only wakes her. She was not taken out of the bed, so the restart has to bring back
    // both her place on the mattress and the blanket.
    OpenAgain();
    EXPECT_TRUE(IsThere(bed + "Mattress/Mum"));
    EXPECT_TRUE(IsThere(bed + "Blanket"));
}

// Two flags tell three states apart: while the film runs the player is playing and the film is
// visible, when it is stopped the film stays visible, and without a disc it is hidden.
TEST_F(FamilyHouse, WatchesTheFilmOfItsDisc) {
    Open("Family room");
    std::string television = "Things/Television/";
    Touch(television + "Screen");
    EXPECT_TRUE(Beckons(At("Things/Floor/Rocket film/Pictures"))) << "it waits for a disc";
    // The disc is dropped on the screen, but it ends up in the slot, where the last step of the
    // test takes it out.
    Put("Things/Floor/Rocket film", television + "Screen");
    Wait(0.5f);
    auto player = At<VideoPlayer>(television + "Player");
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_TRUE(At<Renderer>(television + "Film")->Enabled());
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(At<VideoPlayer>(television + "Player")->IsPlaying()) << "after another app was used";
    EXPECT_TRUE(At<Renderer>(television + "Film")->Enabled());
    player = At<VideoPlayer>(television + "Player");
    Touch(television + "Screen");
    EXPECT_FALSE(player->IsPlaying());
    // The app is left a second time, now with the film stopped. Coming back must keep the picture,
    // and the next touch must go on with the same disc.
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(At<Renderer>(television + "Film")->Enabled()) << "it was only stopped";
    Touch(television + "Screen");
    Wait(0.2f);
    EXPECT_TRUE(player->IsPlaying());
    Put(television + "Slot/Rocket film", OnFloor(-3));
    EXPECT_FALSE(At<Renderer>(television + "Film")->Enabled());
}

TEST_F(FamilyHouse, RobotComesHome) {
    Open("Family room");
    // Taken before the robot moves. The restart comes in the middle of its trip, so at the end it
    // can only match this place if it still knows its dock.
    Vector2 dock = Place("Things/Robot");
    Touch("Things/Robot");
    WaitUntil([&] { return Place("Things/Robot").x > dock.x + 1; }, 1);
    OpenAgain();
    // Read after the restart, as the start for the next wait. Any difference counts as movement,
    // hence the comparison without a tolerance.
    float left = Place("Things/Robot").x;
    WaitUntil([&] { return Place("Things/Robot").x != left; }, 1);  // it goes on after a restart
    // The lamp going out marks the end of the trip, and the distance to the dock is measured only
    // then.
    WaitUntilGone("Things/Robot/Lamp", 25);
    EXPECT_LT(Distance(Place("Things/Robot"), dock), 0.1f);
}

TEST_F(FamilyHouse, FillsItsBathAndPopsBubbles) {
    Open("Family bathroom");
    // The height of the low water layer runs from 0 to 1. Both checks compare exactly, so filling
    // and draining have to stop on these limits and not just near them.
    auto water = [] { return At("Things/Bathtub/Low water")->transform->LocalScale().y; };
    Touch("Things/Bathtub/Warm");
    Wait(3);
    EXPECT_EQ(water(), 1);
    Touch("Things/Bathtub/Warm");
    Wait(30);
    EXPECT_EQ(water(), 0);
}

TEST_F(FamilyHouse, JumpsUntilAFingerComes) {
    Open("Play garden");
    Vector2 cloth = Place("Things/Trampoline/Cloth");
    // Finds the ball by its name at each call, because its parent changes between floor and finger
    // and because the scene is opened again halfway through the test.
    auto ball = [] { return GameObject::Find("Ball")->Get<KTDraggableObject>(); };
    // Follows the ball for 60 frames and keeps its highest point, since a single look could catch
    // it at the bottom of a jump. The search starts at 0, so a ball that stays below that reads as
    // 0.
    auto highest = [&] {
        float height = 0;
        for (int i = 0; i < 60; ++i) {
            Frame::Advance();
            height = std::max(height, ball()->WorldPosition().y);
        }
        return height;
    };
    Take("Things/Floor/Ball");
    CarryTo(cloth + Vector2(0, 2));
    Release();
    Wait(8);
    EXPECT_GT(highest(), cloth.y + 0.5f) << "it still jumps after eight seconds";
    OpenAgain();
    EXPECT_GT(highest(), cloth.y + 0.5f) << "and after a restart";
    // Puts the ball far below the floor by hand. Within four seconds it has to be above 0 again.
    ball()->SetWorldPositionY(-20);
    Wait(4);
    EXPECT_GT(ball()->WorldPosition().y, 0) << "it has fallen past the floor, and comes back";
}

TEST_F(FamilyHouse, TaxiTakesItsPassengersAway) {
    Open("Driveway");
    Touch("Taxi post/Taxi button");
    Wait(1);
    // Another app is used one second after the call, while the taxi may still be on its way. It
    // has to arrive with its driver and an open place at the stop all the same.
    UseAnotherApp();
    Wait(3);
    EXPECT_TRUE(IsThere("Taxi/Driver's seat/Driver"));
    float stop = Place("Taxi").x;
    Touch("Taxi/Door");
    Wait(0.5f);
    EXPECT_TRUE(IsThere("Taxi/Door/Open"));
    // The same button that called the taxi sends it off. The door was opened before, so its
    // shutting must come from the departure and not from a touch.
    Touch("Taxi post/Taxi button");
    Wait(1);
    EXPECT_GT(Place("Taxi").x, stop);
    EXPECT_FALSE(IsThere("Taxi/Door/Open")) << "nobody falls out";
    // The ride is a scene of its own between the driveway and the town, and each of the two
    // changes has its own time limit.
    WaitUntil([] { return Scene::Active()->name == "Taxi ride"; }, 2);
    WaitUntil([] { return Scene::Active()->name == "Town"; }, 6);
}

TEST_F(FamilyHouse, FridgeIsAsItWasLeft) {
    Open("Family kitchen");
    std::string fridge = "Things/Fridge";
    // An open fridge shows its inside and no longer the magnet on its door. Checking both, and
    // that the upper part can be touched, rules out a fridge that is left half in each state.
    auto expectOpen = [&](const std::string& when) {
        EXPECT_TRUE(IsThere(fridge + "/Open") && CanTouch(fridge + "/Open/Upper")) << when;
        EXPECT_FALSE(IsThere(fridge + "/Magnet 3")) << when;
    };
    Touch(fridge);
    Wait(1);
    expectOpen("after a tap");
    OpenAgain();
    expectOpen("after a restart");
    Touch(fridge);
    Wait(1);
    EXPECT_TRUE(IsThere(fridge + "/Magnet 3"));
    // The fridge is shut here, so the press starts to open it. No release follows before the
    // restart: the test waits for the half-open door and saves in that moment, and a door caught
    // on its way must load as open.
    Press(*TouchPlaceOf(At<KTClickableObject>(fridge).get()));
    WaitUntilThere(fridge + "/Half", 1);
    OpenAgain();
    Wait(1);
    expectOpen("saved while its door was on the way");
}

TEST_F(FamilyHouse, GrillHeatsAllThatLiesOnIt) {
    Open("Family kitchen");
    std::string grill = "Things/Table grill", plate = grill + "/Plate";
    // Each food on the hot plate brings its own smoke, so the number of particle systems below the
    // plate counts the foods that are heated: two for toast and cookie, none after cooling.
    auto smoking = [&] { return At(plate)->AllWithin<ParticleSystem>().size(); };
    Put("Things/Floor/toast", plate);
    Put("Things/Floor/Cookie plate/Here/cookie", plate);
    Touch(grill);
    Wait(5);
    EXPECT_EQ(smoking(), 2u);
    EXPECT_TRUE(IsHeard("sizzle"));
    Touch(grill);
    EXPECT_FALSE(IsHeard("sizzle"));
    Wait(4);
    EXPECT_EQ(smoking(), 0u);
}

TEST_F(FamilyHouse, AGrillNeedsOnlyItsSocket) {
    // The place of the oven script is set to null, which leaves the socket of the grill as its
    // only way to know what lies on it. The doubled backslash is JSON for a single one.
    Open(R"({"use": "family/Grill", "at": [0, 2], "KTCHomeOven": {"place": null}},
            {"use": "Food", "name": "Pie", "picture": "food/bread", "at": [-4, 1], "fits": ["Family\\Oven"]})");
    Touch("Table grill");
    Put("Pie", "Table grill/Plate");
    Wait(2);
    EXPECT_TRUE(At("Table grill/Plate/Pie")->Within<ParticleSystem>());
}

TEST_F(FamilyHouse, WhaleBlowsBubblesOnlyWithSoap) {
    Open("Family bathroom");
    std::string whale = "Things/Bubble whale/";
    auto blows = [&] { return At(whale + "Bubbles")->Within<ParticleSystem>()->emission; };
    Put("Things/Floor/Pink soap", whale + "Soap place");
    // Soap alone starts the bubbles. The first round of the loop therefore expects false, because
    // the first tap turns them off, and the second expects true. Each round also restarts, to see
    // that the choice was saved.
    EXPECT_TRUE(blows());
    OpenAgain();
    EXPECT_TRUE(blows()) << "nobody has tapped it";
    for (bool isOn : {false, true}) {
        Touch(whale + "Whale");
        EXPECT_EQ(blows(), isOn);
        EXPECT_EQ(At<KTCHomeSoundController>(whale + "Bubbling")->isPlaying, isOn);
        OpenAgain();
        EXPECT_EQ(blows(), isOn) << "after a restart";
    }
    // The last tap left the whale switched on, so it is only the missing soap that keeps it from
    // blowing after this restart.
    Put(whale + "Soap place/Pink soap", OnFloor(8));
    OpenAgain();
    EXPECT_FALSE(blows());
}

TEST_F(FamilyHouse, TheNetSwingsAgainWhenAThingDoesNotReachItsPlace) {
    Open("Family bathroom");
    std::string net = "Things/Hanging net";
    auto place = At<KTSocket>(net + "/Inside");
    auto duck = At<KTDraggableObject>("Things/Floor/duck");
    // Calls the socket directly instead of using a finger, and lets no time pass, so that the duck
    // is still travelling at the next check. Discard then breaks the journey off, and the net must
    // get its physics back although nothing arrived.
    ASSERT_TRUE(place->Receive(duck));
    EXPECT_FALSE(At<Rigidbody2D>(net)->Simulated()) << "while the duck is on its way";
    place->Discard(duck);
    EXPECT_TRUE(At<Rigidbody2D>(net)->Simulated());
}

TEST_F(FamilyHouse, TheSprinklerIsHeardWhileItWaters) {
    Open("Play garden");
    std::string sprinkler = "Things/Sprinkler";
    Touch(sprinkler);
    EXPECT_TRUE(IsHeard("watering"));
    // With the flag cleared by hand, the sound after the restart can't come from that flag and has
    // to follow from the sprinkler that is running.
    At<KTCHomeSoundController>(sprinkler + "/Watering")->isPlaying = false;  // like in saves of older towns
    OpenAgain();
    EXPECT_TRUE(IsHeard("watering"));
    Touch(sprinkler);
    EXPECT_FALSE(IsHeard("watering"));
}

TEST_F(FamilyHouse, TheFullWardrobeTakesBackWhatFellOut) {
    Open("Family bedroom");
    std::string wardrobe = "Things/Wardrobe", inside = wardrobe + "/Open/Upper shelf/duck";
    Touch(wardrobe);
    Wait(1);
    Put("Things/Back/duck", Place(wardrobe) + Vector2(0, 2.4f));
    ASSERT_TRUE(IsThere(inside));
    OpenAgain();
    EXPECT_TRUE(IsThere(inside)) << "only its doors let things fall out";
    // The wardrobe is open here, so two taps shut it and open it again. The check then looks into
    // an open wardrobe, and a missing duck has really fallen out.
    for (int tap = 0; tap < 2; ++tap) {
        Touch(wardrobe);
        Wait(1);
    }
    EXPECT_FALSE(IsThere(inside));
}

TEST_F(FamilyHouse, ADuckSwimsOnInItsBath) {
    Open("Family bathroom");
    std::string tub = "Things/Bathtub/", duck = tub + "Water/duck";
    // Takes a function instead of a value so that it can read twice, 0.7 seconds apart. A
    // difference in either direction counts as a change.
    auto changes = [&](auto&& value) {
        auto before = value();
        Wait(0.7f);
        return value() != before;
    };
    auto swims = [&] { return changes([&] { return Place(duck).x; }); };
    auto height = [&](const char* layer) { return At(tub + layer)->transform->LocalScale().y; };
    // Adds both layers, so that rising water is seen whichever of the two is growing: with the low
    // one full at 1 and the high one going from 0 to 0.2, the sum still goes from 1 to 1.2.
    auto rises = [&] { return changes([&] { return height("Low water") + height("High water"); }); };
    Put("Things/Floor/duck", tub + "Water");
    Touch(duck + "/Key");
    Touch(tub + "Warm");
    // The second round starts after a restart, without touching key or tap again, so duck and
    // water must both have gone on by themselves.
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(swims());
        EXPECT_TRUE(rises());
        OpenAgain();
    }
    Touch(duck + "/Key");
    OpenAgain();
    EXPECT_FALSE(swims());
}

TEST_F(FamilyHouse, BellRingsAgainAfterARestart) {
    Open("Driveway");
    Touch("Things/Doorbell");
    EXPECT_FALSE(CanTouch("Things/Doorbell")) << "it is heard to its end";
    OpenAgain();
    EXPECT_TRUE(CanTouch("Things/Doorbell"));
}

TEST_F(FamilyHouse, BuildsTowersOfUnloadedBlocks) {
    Open("Play garden");
    std::string bed = "Things/Wagon/Bed/", floor = "Things/Floor/";
    // The blue block leaves the wagon first and is the base of the tower later. After the restart
    // the red one, still loaded, must refuse blocks on top, yet stack on the blue one once it is
    // unloaded.
    Put(bed + "Blue block", OnFloor(-6));
    OpenAgain();
    EXPECT_FALSE(At<KTEStackable>(bed + "Red block")->canStackOnTopOfThis);
    Put(bed + "Red block", Place(floor + "Blue block") + Vector2(0, 0.5f));
    EXPECT_TRUE(IsThere(floor + "Blue block/Pictures/Red block"));
}

TEST_F(FamilyHouse, TaxiComesWithoutADriverWhoIsBusy) {
    Open("Driveway", {"Family room"});
    auto driver = Take("Things/Floor/Driver");
    // The first finger keeps holding the driver, so the button is pressed with a second one,
    // number 1, and only that finger is lifted two frames later.
    Press(Middle("Taxi post/Taxi button"), 1);
    Frame::Advance(2);
    Release(1);
    Wait(3);
    EXPECT_TRUE(driver->IsMoving()) << "a finger holds him";
    GoTo("Family room", Place("Family room").x);
    CarryTo(Place("Family room") + Vector2(-2, 0.6f));
    Drop();
    GoTo("Driveway", Place("Driveway").x);
    Wait(3);
    Touch("Taxi post/Taxi button");
    // A few frames are enough to start the departure, but not to end it. The view then moves to
    // another room, and the ride still has to reach the town.
    Frame::Advance(5);
    Check("sending it off while he is in the house");
    GoTo("Family room", Place("Family room").x);
    Wait(4);
    EXPECT_EQ(Scene::Active()->name, "Town") << "it takes nobody along who has gone in";
}

TEST_F(FamilyHouse, ShowerGoesOnWhenSomebodyLooksAgain) {
    Open("Family bathroom", {"Family room"});
    std::string place = "Things/Shower/Place";
    // Fetched before the son is moved, since his path changes with the shower. The handle is used
    // again after both visits to other rooms.
    auto makeup = At<KTECharacterController>("Things/Floor/Son")->visualData.makeupRenderer;
    Put("Things/Floor/Son", place);
    Touch("Things/Shower/Wheel");
    for (std::string room : {"Family room", "Family bathroom"}) {
        GoTo(room, Place(room).x - 6);
        Wait(3);
    }
    // The make-up may be gone already, so it is painted on again after the return. Only a shower
    // that still runs can bring its alpha back to exactly 0.
    makeup->SetAlpha(1);
    WaitUntil([&] { return makeup->GetColor().a == 0; }, 6);
}

TEST_F(FamilyHouse, AquariumLetsEverybodyOut) {
    Open("Aquarium", {"Family room"});
    GoTo("Family room", Place("Family room").x);
    // TouchPlaceOf gives nothing when no finger could reach the arrow, so the check inside the
    // loop fails if the open menu strip still covers it on arrival.
    auto arrow = At<KTRoomNavigator>("Way back/Arrow");
    for (int times = 0; times < 2; ++times) {
        GoTo("Family room", Place("Family room").x);
        BottomMenu::Instance()->ShowMenu();
        Wait(1);
        GoTo("Aquarium", Place("Aquarium").x);
        Wait(1);
        EXPECT_TRUE(TouchPlaceOf(arrow.get())) << "the menu strip was open when they came";
    }
    auto isSeen = [&] { return KTCameraManager::Instance()->GameCamera()->View().Contains(arrow->WorldPosition()); };
    // Upright windows are tried in two ways: the window changes while the aquarium is on screen,
    // and then the room is entered anew with the window already upright.
    Device::SetScreenSize({500, 900});
    Wait(0.1f);
    EXPECT_TRUE(isSeen()) << "the window has become upright";
    GoTo("Family room", Place("Family room").x);
    GoTo("Aquarium", Place("Aquarium").x);
    EXPECT_TRUE(isSeen()) << "upright";
}

TEST_F(FamilyHouse, WatersTheFlowersAtItsWindow) {
    Open("Driveway");
    std::string path = "Things/Floor/Watering can";
    auto can = At<KTEWateringCan>(path);
    float full = can->scale;
    Take(path);
    CarryTo("Things/Flowers/Bed");
    Wait(1);
    // The sign of the watering point tells which side the can pours to. It is positive at the
    // flowers and negative again after the drop, and the picture is mirrored by a negative x scale
    // to match.
    EXPECT_GT(can->wateringPoint.x, 0) << "it turns to the flowers";
    EXPECT_LT(can->Draggable()->Sprites()->transform->FindChild("Can")->LocalScale().x, 0);
    EXPECT_TRUE(can->targetPoint->Enabled());
    EXPECT_TRUE(can->Within<ParticleSystem>()->IsPlaying());
    EXPECT_LT(can->scale, full);
    Drop();
    EXPECT_LT(can->WorldPosition().y, 3) << "it hangs in the air";
    EXPECT_LT(can->wateringPoint.x, 0);
}

// A drawer or a lift is made like the slide, but what lies in it stays there.
TEST_F(FamilyHouse, OnlyPeopleOnTheSlideGetOff) {
    // The destination "../End" is a neighbour of the lift, at (3, 4). The girl has to stand there
    // and still be found as "Lift/Girl", so she is moved without leaving her socket, in the first
    // round directly and in the second after a restart.
    Open(R"({"use": "Place", "name": "Lift", "at": [0, 2], "takes": "Default\\CharSitArea",
             "BoxCollider2D": {"size": [1.5, 2]}, "KTCHomeSlideReceived": {"destination": "../End"}},
            {"name": "End", "at": [3, 4]},
            {"use": "people/Girl", "name": "Girl", "at": [-4, 1]})");
    Put("Girl", "Lift");
    for (bool isAgain : {false, true}) {
        if (isAgain) OpenAgain();
        ASSERT_TRUE(IsThere("Lift/Girl")) << isAgain;
        EXPECT_LT(Distance(Place("Lift/Girl"), Place("End")), 0.1f) << isAgain;
    }
}

TEST_F(FamilyHouse, OneAfterTheOtherSlides) {
    Open("Play garden");
    for (std::string child : {"Goalkeeper", "Dancer"}) {
        auto slider = Take("Things/Floor/" + child);
        CarryTo("Things/Slide/Top");
        Drop();
        Wait(2);
        // An empty socket parent shows that the slide has let go of the child, and being to the
        // right of the slide shows that it got off at the end.
        EXPECT_FALSE(slider->CurrentSocketParent()) << "gets off at the end";
        EXPECT_GT(slider->WorldPosition().x, Place("Things/Slide").x + 0.5f);
    }
    // Both children come from the floor and are found in the back after sliding. The distance
    // keeps the second from standing right on the first.
    EXPECT_GT(Distance(Place("Things/Back/Goalkeeper"), Place("Things/Back/Dancer")), 1) << "both are seen";
}

TEST_F(FamilyHouse, TheHungryBurrowEatsNobody) {
    Open("Play garden");
    // A thing that was swallowed would have its pictures switched off. The dancer must also still
    // be found on the floor under the old path.
    Put("Things/Floor/Dancer", Place("Things/Floor/Hungry burrow/Mouth"));
    EXPECT_TRUE(At<KTDraggableObject>("Things/Floor/Dancer")->Sprites()->Active());
}

TEST_F(FamilyHouse, ASheetIsWipedAndColouredAgain) {
    Open("Play garden");
    std::string easel = "Things/Easel", sheet = easel + "/Board/Drawing", small = easel + "/1/Front";
    // Read before anything is touched, as the picture that each round has to bring back after the
    // sheet was wiped.
    auto drawn = PictureOf(small);
    ASSERT_NE(drawn, "");
    for (int times = 0; times < 2; ++times) {
        Put("Things/Floor/Drawing", easel + "/Board");
        OpenAgain();
        EXPECT_TRUE(IsThere(sheet + "/Pictures/Colours"));
        EXPECT_EQ(PictureOf(small), drawn);
        Touch(easel + "/Wiper");
        OpenAgain();
        EXPECT_FALSE(IsThere(sheet + "/Pictures/Colours"));
        EXPECT_EQ(PictureOf(small), "");
        // Takes the sheet back to the floor, where the next round picks it up. That round begins
        // with a wiped sheet and shows that the easel colours it again.
        Put(sheet, OnFloor(5.8f, 0.5f));
    }
}

TEST_F(FamilyHouse, TheMoleMakesWashedPetsMuddyAgain) {
    Open("Play garden");
    auto isMuddy = [] { return bool(At("Things/Floor/Cat")->transform->FindChild("Pictures/Body/DirtGO")); };
    Touch("Things/Sprinkler");
    Wait(0.1f);
    EXPECT_FALSE(isMuddy());
    // The number of taps until the cat gets dirty isn't fixed, so the loop ends at the first dirt
    // and gives up after 20 taps, which are 40 seconds of waiting.
    for (int taps = 0; taps < 20 && !isMuddy(); ++taps) {
        Touch("Things/Molehill");
        Wait(2);
    }
    EXPECT_TRUE(isMuddy());
}

TEST_F(FamilyHouse, WhoHasSwungHoldsOneThingInAHand) {
    Open("Family bedroom");
    std::string seat = "Things/Hanging chair/Basket/Seat", hand = "Things/Floor/Toddler/Pictures/Left hand";
    Put("Things/Floor/Toddler", seat);
    // The restart comes while the toddler sits in the chair. Back on the floor, his hand must take
    // one toy and refuse the next two, as it would without the swing in between.
    OpenAgain();
    Put(seat + "/Toddler", OnFloor(2.3f, 0.9f));
    for (std::string toy : {"Little car", "Good-night book", "teddy"}) Put("Things/Floor/" + toy, hand);
    EXPECT_EQ(At<KTSocket>(hand)->Count(), 1);
}

TEST_F(FamilyHouse, BathToysFindTheirPlaces) {
    Open("Family bathroom");
    std::string net = "Things/Hanging net";
    Touch(net);
    Wait(0.2f);
    EXPECT_GT(std::abs(DeltaAngle(0, At(net)->transform->LocalEuler().z)), 3) << "it hangs still";
    Wait(4);
    EXPECT_NEAR(DeltaAngle(0, At(net)->transform->LocalEuler().z), 0, 0.1f);
    Touch(net);
    Put("Things/Floor/duck", net + "/Inside");
    // The duck goes in while the net is swinging. The angle has to be exactly 0 right away, so the
    // swing is cut off and not left to fade as it does above.
    EXPECT_EQ(At(net)->transform->LocalEuler().z, 0) << "it swings on";
    Put(net + "/Inside/duck", "Things/Bath shelf/Board");
    Wait(1);
    EXPECT_TRUE(IsThere("Things/Bath shelf/Board/duck")) << "it fell off";
}

TEST_F(FamilyHouse, AFishThatIsLetGoAboveTheWaterIsBackAtOnce) {
    Open("Aquarium");
    auto fish = Take("Things/Water/Orange");
    CarryTo(Place("Things/Water") + Vector2(0, 4));
    Release();
    // No time passes between letting go and these checks: the socket of the water must own the
    // fish again at once, and the fish must already be swimming.
    EXPECT_TRUE(At<KTSocket>("Things/Water")->Contains(fish));
    EXPECT_TRUE(fish->Get<KTCHomeFish>()->isMoving);
}

TEST_F(FamilyHouse, EachKettleHasItsOwnTimeToBoil) {
    Open("Driveway");
    std::string stall = "Things/Tea stall/", kettle = "Things/Floor/Kettle";
    Touch(stall + "Knob");
    // The burner stays on through both rounds, and the second kettle comes 0.7 seconds later in
    // its cycle. A clock shared by all kettles would shift the result by more than the tolerance
    // of 0.3.
    for (float later : {0.f, 0.7f}) {
        Wait(later);
        auto boils = Take(kettle)->Get<KTEOnReceiveRotation>();
        CarryTo(stall + "Burner");
        Release();
        float seconds = 0;
        // Counts in steps of 0.1 seconds until the kettle moves and gives up at 5, so that a
        // kettle that never boils fails the check below instead of hanging the test.
        for (; !boils->isRotating && seconds < 5; seconds += 0.1f) Wait(0.1f);
        EXPECT_NEAR(seconds, 1.5f, 0.3f);
        Put(stall + "Burner/Kettle", OnFloor(-4.6f));
    }
}

TEST_F(FamilyHouse, AKettleBoilsWhileAnotherOneArrives) {
    Open(R"({"use": "family/TeaStall", "at": [0, 2], "below": {"Burner": {"KTSocket": {"maxAcceptedItems": 2}}}},
            {"use": "kitchen/Kettle", "name": "First", "at": [-4, 1]},
            {"use": "kitchen/Kettle", "name": "Second", "at": [4, 1]})");
    Touch("Tea stall/Knob");
    Put("First", "Tea stall/Burner");
    // The first kettle has used up 0.8 of its roughly 1.5 seconds when the second arrives. If that
    // arrival set it back, it could not boil within the one second allowed next, while the second
    // must still be quiet then.
    Wait(0.8f);
    Put("Second", "Tea stall/Burner");
    WaitUntil([] { return At<KTEOnReceiveRotation>("Tea stall/Burner/First")->isRotating; }, 1);
    EXPECT_FALSE(At<KTEOnReceiveRotation>("Tea stall/Burner/Second")->isRotating);
}

TEST_F(FamilyHouse, ADiscSwitchesItsPlayerOn) {
    // The player is disabled in the scene, so the disc has to enable it as well as start the film.
    Open(R"({"use": "family/Television", "at": [0, 2], "below": {"Player": {"VideoPlayer": {"enabled": false}}}},
            {"use": "family/Disc", "name": "Film", "picture": "family/disc_rocket", "at": [-4, 1], "KTEDisc": {}})");
    Put("Film", "Television/Slot");
    Wait(0.5f);
    EXPECT_TRUE(At<VideoPlayer>("Television/Player")->IsPlaying());
}

TEST_F(FamilyHouse, AFishCanBeWon) {
    Open("Aquarium");
    Wait(1);
    for (auto* fish : GameObject::FindAll<KTCHomeFish>()) {
        float x = fish->WorldPosition().x;
        Frame::Advance();
        // Compares one frame with the next: no fish may move further than the upper end of its own
        // speed range. The small extra allows for rounding.
        EXPECT_LE(std::abs(fish->WorldPosition().x - x), fish->speedIntervall.y + 0.0001f) << fish->GetName();
    }
    // The present is inactive until it is won, so inactive objects have to be searched too. The
    // count is asserted because the next lines use the first entry without asking.
    auto gifts = GameObject::FindAll<KTGiftItem>(Inactive::Include);
    std::erase_if(gifts, [](auto* gift) { return gift->GetName() != "Goldfish"; });
    ASSERT_EQ(gifts.size(), 1u);
    auto fish = gifts[0]->Get<KTDraggableObject>();
    EXPECT_FALSE(fish->Active());
    fish->Get<KTCHomeFish>()->speedIntervall = {0.018f, 0.018f};  // the quickest fish
    fish->SetActive(true);                                        // like on the screen that shows a won present
    Wait(0.1f);
    gifts[0]->AllocateGift(0, At("Things/Water")->transform);
    Wait(4);
    ASSERT_TRUE(IsThere("Things/Water/Goldfish"));
    float x = fish->WorldPosition().x;
    WaitUntil([&] { return fish->WorldPosition().x != x; }, 1);
}

// Cups that a room has right in such a socket are spread over its places, too.
TEST_F(FamilyHouse, CupsFindTheirPlacesFromTheStart) {
    // Three positions take one cup each, and the first names no object. With two cups, one child
    // under "1" and one under "2" means that the unnamed position stayed empty and that no cup
    // lies on another.
    Open(
        R"({"use": "Place", "name": "Rack", "at": [0, 2], "takes": "Family\\Mug rack", "BoxCollider2D": {"size": [3, 1.2]},
             "KTSocket": {"maxAcceptedItems": 3},
             "KTCHomeDetectSocketPositions": {"positions": [{"maxObjects": 1}, {"transformObject": "1", "maxObjects": 1},
                                                            {"transformObject": "2", "maxObjects": 1}]},
             "children": [{"name": "1", "at": [-1, 0]}, {"name": "2", "at": [1, 0]},
                          {"use": "family/Mug", "name": "A"}, {"use": "family/Mug", "name": "B"}]})");
    // The second round looks at the same rack after a restart, when the cups must not be spread
    // differently.
    for (int day = 0; day < 2; ++day) {
        Wait(1);
        EXPECT_EQ(At("Rack/1")->transform->ChildCount(), 1) << PathOf("A") << PathOf("B");
        EXPECT_EQ(At("Rack/2")->transform->ChildCount(), 1);
        OpenAgain();
    }
}

}  // namespace
