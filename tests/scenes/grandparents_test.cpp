/*
 * Plays through the rooms of the grandparents' house and checks above all that things are as they
 * were left after a restart, even one that comes in the middle of a movement. Each test opens its
 * own room, often with neighbouring rooms to walk to, or builds a small scene from JSON text to
 * try a setting by itself. It then touches, drags and waits, and looks things up by path. Since a
 * path names the current parent, finding a thing under a new path proves that it has moved there.
 */
#include <set>

#include "beckons.h"
#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "engine/animate/animator.h"
#include "engine/draw/line.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

// There is no common SetUp: a test has to call Open before it uses these helpers, because they
// search the scene that is open.
struct GrandparentsTest : Visit {
    static bool IsMown(int patch) {
        return At<SpriteRenderer>("Things/Lawn/Grass1 " + std::to_string(patch) + "/Cut")->Enabled();
    }

    static int Mown() {
        int mown = 0;
        // Each cut patch adds 1, so the result runs from 0 to 8.
        for (int patch = 0; patch < 8; ++patch) mown += IsMown(patch);
        return mown;
    }

    static bool IsLit(const std::string& light) { return IsThere("Things/" + light + "/Shine"); }
};

TEST_F(GrandparentsTest, TheLawnIsMownGrowsBackAndIsMownAgain) {
    Open("Grandparents", {"Back garden", "Village", "Parlour"});
    std::string mower = "Things/Floor/Lawn mower";
    auto growsBack = [] {  // the lawn grows back patch by patch, in the order in which it was cut
        // Between two looks a second apart at most one patch may grow back: after 4 cut patches, 3
        // will do but 2 is a failure. The loop gives up after 60 looks, and the result then says
        // that grass is still cut.
        for (int mown = Mown(), seconds = 0; mown > 0 && seconds < 60; mown = Mown(), ++seconds) {
            Wait(1);
            EXPECT_GE(Mown(), mown - 1);
        }
        return Mown() == 0;
    };
    for (int time = 0; time < 2; ++time) {
        Put(mower, Vector2(2.8f, 0.9f));
        Touch(mower + "/Switch");
        Wait(8);
        EXPECT_GE(Mown(), 3);
        Touch(mower + "/Switch");
        // The first round watches the lawn grow back without a break. The second restarts while it
        // is cut, so both the cut patches and their growing back have to survive.
        if (time == 0) {
            EXPECT_TRUE(growsBack());
            continue;
        }
        OpenAgain();
        EXPECT_GE(Mown(), 3) << "it was mown before";
        Wait(30);
        EXPECT_EQ(Mown(), 0);
    }
    Touch(mower + "/Handle");
    Put(mower, Vector2(2.8f, 0.9f));
    Touch(mower + "/Switch");
    OpenAgain();
    Wait(0.1f);
    EXPECT_NE(At<Transform>(mower + "/Handle/Bar")->LocalEuler().z, 0);
    // The place is measured after the restart, so distance covered before it doesn't count. The
    // mower has to go on to the left by itself, by more than 0.5 within a second.
    float place = Place(mower).x;
    Wait(1);
    EXPECT_LT(Place(mower).x, place - 0.5f) << "it mows on";
}

TEST_F(GrandparentsTest, LightsAndWireAgreeAfterEveryRestart) {
    Open("Old kitchen", {"Parlour", "Back garden"});
    EXPECT_TRUE(IsLit("Left light"));
    Touch("Things/Left light");
    EXPECT_FALSE(IsLit("Left light"));
    OpenAgain();
    EXPECT_FALSE(IsLit("Left light"));
    EXPECT_TRUE(IsLit("Right light"));
    GoTo("Parlour", Place("Parlour").x);
    // A minute elsewhere is longer than the wire holds in the kitchen, yet the power is still on
    // at the return. The time until it breaks must not run out while nobody is in the room.
    Wait(60);
    GoTo("Old kitchen", Place("Old kitchen").x);
    EXPECT_FALSE(IsThere("Things/Power/Dark")) << "nobody comes into the dark";
    Wait(45);  // until the wire breaks
    ASSERT_TRUE(IsThere("Things/Power/Dark"));
    EXPECT_FALSE(IsLit("Right light"));
    // A tap on a lamp without power must not light it, neither now nor after the restart, when the
    // lamp has to learn again that the power is off.
    Touch("Things/Right light");
    EXPECT_FALSE(IsLit("Right light")) << "without power";
    OpenAgain();
    ASSERT_TRUE(IsThere("Things/Power/Dark"));
    Touch("Things/Right light");
    EXPECT_FALSE(IsLit("Right light")) << "still without power";
    Touch("Things/Power/Wire");
    EXPECT_TRUE(IsThere("Things/Power/Ghost"));
    Touch("Things/Power/Ghost");
    EXPECT_FALSE(IsThere("Things/Power/Ghost"));
    Touch("Things/Fuse box");
    // The left light was switched off by hand and the right one was tapped twice in the dark. The
    // fuse box lights both all the same.
    EXPECT_TRUE(IsLit("Left light") && IsLit("Right light"));
}

TEST_F(GrandparentsTest, WhoSitsInTheRockingChairRocksWithIt) {
    Open("Parlour", {"Grandparents"});
    auto aunt = At<Transform>("Things/Rocking chair/Seat/Knitting aunt");
    float before = aunt->Position().x;
    // Only the distance counts, not the direction, since the chair may be swinging either way when
    // the test begins.
    WaitUntil([&] { return std::abs(aunt->Position().x - before) > 0.05f; }, 1);
}

TEST_F(GrandparentsTest, TheSafeOpensBehindThePortrait) {
    Open("Parlour", {"Grandparents"});
    std::string safe = "Things/Secret/";
    Touch(safe + "Portrait");
    Wait(1);
    Touch(safe + "Cover");
    // The second tap comes while the cover is still dealing with the first, and then the app is
    // left. The cover must be gone in the end and stay so through two more taps on the portrait.
    Touch(safe + "Cover");
    UseAnotherApp();
    Wait(0.5f);
    for (int time = 0; time < 2; ++time) {  // the portrait doesn't bring the cover back
        Touch(safe + "Portrait");
        Wait(1);
    }
    // The finger goes down without being lifted, and two frames later the scene is closed, so the
    // door has barely begun to open. After the restart the treasure must be within reach
    // nevertheless.
    Press(*TouchPlaceOf(At<KTClickableObject>(safe + "Door").get()));
    Frame::Advance(2);
    OpenAgain();  // while the door opens
    Wait(1);
    EXPECT_FALSE(IsThere(safe + "Cover"));
    Put(safe + "Treasure/Golden ring", Vector2(-0.6f, 0.6f));
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Floor/Golden ring"));
    std::string box = "Things/Hearth/Mantel/Jewel box/", ring = box + "Cushion/Golden ring";
    // The lid is opened to let the ring in and shut again over it. Only then does a touch at the
    // ring's place show which of the two takes it.
    Touch(box + "Lid");
    Wait(1);
    Put("Things/Floor/Golden ring", box + "Cushion");
    Touch(box + "Lid");
    Wait(1);
    Touch(Place(ring));
    WaitUntilThere(box + "Lid/Open", 1);  // a finger finds the lid, not what lies below it
    Put(ring, Vector2(-0.6f, 0.6f));
    EXPECT_TRUE(IsThere("Things/Floor/Golden ring"));
}

TEST_F(GrandparentsTest, AHoseHangsFromTheTapUntilItIsRolledUp) {
    Open("Back garden", {"Grandparents", "Old kitchen"});
    Put("Things/Floor/Coiled hose", "Things/Tap/Spout");
    // Once the coil hangs on the spout, a nozzle appears in its rest. The hose and its nozzle are
    // separate objects that have to agree, also after the restart.
    EXPECT_TRUE(IsThere("Things/Nozzle rest/Long nozzle"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Nozzle rest/Long nozzle"));
    auto nozzle = Take("Things/Nozzle rest/Long nozzle");
    CarryTo(Place("Things/Bed 1") + Vector2(-0.7f, 1));
    Wait(0.5f);
    EXPECT_TRUE(nozzle->Within<ParticleSystem>()->IsPlaying()) << "it waters the bed";
    CarryTo(Vector2(-6.6f, 0.4f));
    Drop();
    // The restart stands in the loop's step, so the second round begins with a hose that was
    // restored while hanging. By now the nozzle has been dropped, and it comes back on the floor
    // instead of in its rest.
    for (int time = 0; time < 2; ++time, OpenAgain()) {
        PutNext("Things/Tap/Wheel", Vector2(-9.8f, 0.9f));
        EXPECT_FALSE(IsThere("Things/Floor/Long nozzle"));
        EXPECT_TRUE(IsThere("Things/Floor/Coiled hose"));
        Put("Things/Floor/Coiled hose", "Things/Tap/Spout");
        EXPECT_TRUE(IsThere("Things/Floor/Long nozzle"));
    }
}

TEST_F(GrandparentsTest, ABushGrowsOnAfterARestart) {
    Open("Back garden", {"Grandparents", "Old kitchen"});
    std::string plant = "Things/Bush bed/Plant";
    Touch("Things/Bush bed/Soil");
    Take("Things/Floor/Seed bag");
    // Two kinds of bed are told apart here. The bush bed is already dug but shows no preview for
    // seeds, while the flower bed draws attention to its dirt because it has to be dug before it
    // can take any.
    EXPECT_FALSE(IsThere("Things/Bush bed/Preview")) << "it isn't for seeds";
    EXPECT_TRUE(Beckons(At("Things/Bed 1/Dirt"))) << "it wants to be dug first";
    Drop();
    Touch("Things/Bush seedling");
    EXPECT_EQ(PictureOf(plant), "grandparents/bush_1");
    Touch("Things/Reel/Wheel");
    Take("Things/Reel/Hook/Short hose");
    CarryTo(Place("Things/Bush bed") + Vector2(1, 0.4f));
    Wait(0.5f);
    Drop();
    // The picture is looked at only after the restart. Growth that the water has set off must
    // therefore be saved or finished when the scene is closed, not lost with the movement.
    OpenAgain();
    EXPECT_TRUE(IsThere(plant));
    EXPECT_EQ(PictureOf(plant), "grandparents/bush_2");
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

    Put("Things/Ladder/Top/Brave cousin", "Things/Ladder/Top");  // put there without a climb
    // The top is taken, so the sleepy cousin waits at the foot. As soon as the place is free the
    // climb begins without another touch: whoever waits has to keep looking for room.
    Put("Things/Floor/Sleepy cousin", "Things/Ladder/Foot");
    Wait(3);
    EXPECT_TRUE(IsThere("Things/Ladder/Foot/Sleepy cousin")) << "there is no room up there";
    Put("Things/Ladder/Top/Brave cousin", Vector2(3, 0.6f));
    Wait(3);
    EXPECT_TRUE(IsThere("Things/Ladder/Top/Sleepy cousin"));

    // The room is left while somebody climbs.
    Vector2 top = Place("Things/Ladder/Top/Sleepy cousin");
    // The room is left at once, after 0.9 seconds and after 1.1 seconds, to catch the climb at
    // different stages. Each time the cousin must end up at the top and within 0.1 of the usual
    // place, not stuck halfway or shifted.
    for (float seconds : {0.f, 0.9f, 1.1f}) {
        Put("Things/Ladder/Top/Sleepy cousin", Vector2(3, 0.6f));
        Put("Things/Floor/Sleepy cousin", "Things/Ladder/Foot");
        Wait(seconds);
        GoTo("Parlour", 0);
        Wait(4);
        GoTo("Old loft", 0);
        Wait(3);
        ASSERT_TRUE(IsThere("Things/Ladder/Top/Sleepy cousin")) << seconds;
        EXPECT_LT(Distance(Place("Things/Ladder/Top/Sleepy cousin"), top), 0.1f) << seconds;
    }
}

// ---- closed while it is going on

TEST_F(GrandparentsTest, NothingDriftsWithEveryRestart) {
    Open("Parlour", {"Grandparents", "Old loft"});
    std::string lamp = "Things/Hearth/Mantel/Lava lamp", cord = "Things/Wall lamp/Cord", blob = lamp + "/Blobs/1";
    float cordAt = Place(cord).y;
    float blobAt = Place(blob).y;
    // The lamp is tapped once in each round, so it glows after the first restart and is dark after
    // the second. The cord is caught 0.2 seconds after its pull. If its place were saved in that
    // moment, the error would show against the height measured at the start.
    for (int time = 0; time < 2; ++time) {
        Touch(lamp);
        Wait(1);
        Touch(cord);
        Wait(0.2f);
        OpenAgain();
        EXPECT_EQ(IsThere(lamp + "/Glow"), time == 0) << "it isn't as it was left";
        EXPECT_NEAR(Place(cord).y, cordAt, 0.01f);
    }
    // This is checked after the loop, when the lamp is off again and its blob should be back at
    // its first height.
    EXPECT_NEAR(Place(blob).y, blobAt, 0.01f);
}

TEST_F(GrandparentsTest, TheToasterIsReadyAgainAfterARestart) {
    Open("Old kitchen", {"Parlour", "Back garden"});
    std::string toaster = "Things/Kitchen counter/Top/Toaster/";
    float lever = Place(toaster + "Lever").y;
    Put("Things/Kitchen counter/Top/Grandma's bread", toaster + "Slot");
    Wait(1);
    UseAnotherApp();
    Wait(0.5f);
    OpenAgain();
    // The app was left and closed while the bread was in the toaster. The lever must be up again
    // and the bread free to be taken, or both would be stuck in a toasting that no longer runs.
    EXPECT_NEAR(Place(toaster + "Lever").y, lever, 0.01f);
    Put(toaster + "Slot/Grandma's bread", Vector2(0, 0.6f));
    EXPECT_TRUE(IsThere("Things/Floor/Grandma's bread"));
}

TEST_F(GrandparentsTest, ADuckSwimsInAFullTubAlsoAfterARestart) {
    Open("Old bathroom");
    std::string tub = "Things/Tub/", duck = tub + "Pond/Rubber duck";
    Touch(tub + "Taps/Tap");
    Wait(5);
    EXPECT_TRUE(At(tub + "Taps/Water")->Within<ParticleSystem>()->IsPlaying());
    OpenAgain();
    Wait(0.2f);
    // The pond takes the duck after the restart, so the water level has to be restored along with
    // the tap. The short wait lets the room settle first.
    Put("Things/Floor/Rubber duck", tub + "Pond");
    EXPECT_TRUE(IsThere(duck));
    OpenAgain();
    Wait(0.2f);
    EXPECT_TRUE(IsThere(duck));
    // This tap empties the tub, and the duck can't stay in a pond without water.
    Touch(tub + "Taps/Tap");
    WaitUntilGone(duck, 10);  // the water is out
}

TEST_F(GrandparentsTest, AnOvenThatIsOpenedEarlyLeavesTheBreadRaw) {
    Open("Old kitchen", {"Parlour", "Back garden"});
    std::string oven = "Things/Stove/Oven/", bread = oven + "Inside/Grandma's bread";
    // This shuts the oven, waits, notes whether it is still hot and opens it again. The door must
    // be open before each call, because the first tap would otherwise open it. Heat has to end
    // with the opening, whatever the bread is like.
    auto shut = [&](float seconds) {
        Touch(oven + "Door");
        Wait(seconds);
        bool isHot = IsThere(oven + "Pipes");
        Touch(oven + "Door");
        Wait(0.3f);
        EXPECT_FALSE(IsThere(oven + "Pipes"));
        return isHot;
    };
    Touch(oven + "Door");
    Wait(0.3f);
    Put("Things/Kitchen counter/Top/Grandma's bread", oven + "Inside");
    // After 4 seconds the oven is still hot and the bread raw. After 7 more it has gone cold by
    // itself with the bread baked, and with baked bread inside it is cold after 1 second.
    EXPECT_TRUE(shut(4));
    EXPECT_FALSE(At<KTEFoodItem>(bread)->isCooked);
    EXPECT_FALSE(shut(7)) << "it doesn't end";
    EXPECT_TRUE(At<KTEFoodItem>(bread)->isCooked);
    EXPECT_FALSE(shut(1)) << "it is done";
}

TEST_F(GrandparentsTest, TheBlowerBlowsTheLeavesAway) {
    Open("Grandparents", {"Back garden"});
    Take("Things/Floor/Grandpa's leaf blower");
    CarryTo(Middle("Things/Leafpile") + Vector2(1, 0.3f));
    // Here the leaves are one object that changes its picture, so the test waits for the picture
    // of the empty pile.
    WaitUntil([] { return PictureOf("Things/Leafpile") == "grandparents/leaves_0"; }, 2);
    Drop();
}

TEST_F(GrandparentsTest, NoGhostStaysForGood) {
    Open("Old kitchen", {"Parlour", "Back garden"});
    Wait(42);
    Touch("Things/Power/Wire");
    ASSERT_TRUE(IsThere("Things/Power/Ghost"));
    // The ghost isn't tapped away this time. It has to leave by itself within 12 seconds although
    // the restart interrupted whatever was timing it.
    OpenAgain();
    Wait(12);
    EXPECT_FALSE(IsThere("Things/Power/Ghost"));
}

TEST_F(GrandparentsTest, TheScareFromTheChestEndsWithARestart) {
    Open("Old loft", {"Parlour", "Old bathroom"});
    Touch("Things/Old chest/Ghost head");
    // The clock rings while the ghost head is out, and this sets off the scare. After the restart
    // the two part ways: the scare is over, but the clock rings on.
    Touch("Things/Floor/Alarm clock");
    ASSERT_TRUE(IsThere("Things/Old chest/Scare"));
    OpenAgain();
    EXPECT_FALSE(IsThere("Things/Old chest/Scare"));
    WaitUntilThere("Things/Floor/Alarm clock/Rings", 0.4f);  // it was left ringing
}

TEST_F(GrandparentsTest, WhatIsOnStaysOn) {
    Open("Parlour", {"Grandparents", "Old loft"});
    std::string channels = "Things/Television/Set/";
    // Each tap moves on by one channel, and each channel has its own sound, so picture and sound
    // are both checked after every restart. The tap after the last channel switches the set off,
    // and the next one begins again with the first.
    for (auto [channel, programme] :
         {std::pair("Sun", "music/merry"), std::pair("Fish", "bubbling"), std::pair("Band", "music/festive")}) {
        Touch("Things/Television/Set");
        WaitUntilThere(channels + channel, 3);
        OpenAgain();
        EXPECT_TRUE(IsThere(channels + channel));
        EXPECT_TRUE(IsHeard(programme));
    }
    Touch("Things/Television/Set");
    Wait(3);
    EXPECT_FALSE(IsThere(channels + "Band"));
    Touch("Things/Television/Set");
    WaitUntilThere(channels + "Sun", 3);  // it was off after the last channel
}

TEST_F(GrandparentsTest, TheFrozenBoilerIsWarmedAndStaysHot) {
    Open("Old kitchen", {"Parlour", "Back garden"});
    auto ice = [] { return At<SpriteRenderer>("Things/Boiler/Frost/Ice")->GetColor().a; };
    Wait(1);
    EXPECT_EQ(ice(), 1);
    // The taps follow each other without a wait, so each must count even if the marker is still on
    // its way from the one before.
    for (int tap = 0; tap < 3; ++tap) Touch("Things/Boiler/Warmer");
    float marker = Place("Things/Boiler/Marker").y;
    OpenAgain();
    EXPECT_NEAR(Place("Things/Boiler/Marker").y, marker, 0.01f);
    EXPECT_TRUE(IsThere("Things/Boiler/Sign"));
    Wait(3);
    EXPECT_TRUE(At<ParticleSystem>("Things/Boiler/Steam")->IsPlaying()) << "it steams on";
    EXPECT_EQ(ice(), 0);
    // A single step down is enough to take the sign away, while the steam and the melted ice
    // belong to the heat before it.
    Touch("Things/Boiler/Colder");
    EXPECT_FALSE(IsThere("Things/Boiler/Sign"));
}

TEST_F(GrandparentsTest, TheHousesDoorsStayShutAndNoPotLeavesTheGarden) {
    Open("Grandparents", {"Back garden", "Village", "Parlour"});
    float open = Place("Things/House doors/Left").x;
    Touch(Middle("Things/House doors"));
    UseAnotherApp();
    // The left wing closes to the right, so its x grows. Leaving the app and the restart both come
    // soon after the tap, and the doors must still be found shut.
    WaitUntil([&] { return Place("Things/House doors/Left").x > open + 0.5f; }, 1);
    OpenAgain();
    Wait(1);
    EXPECT_GT(Place("Things/House doors/Left").x, open + 0.5f);
    // Twelve taps to the right of the pot's place give it every chance to wander off. It has to
    // stop before x = -9.5, where it would be out of reach.
    for (int tap = 0; tap < 12; ++tap) {
        Touch(Place("Things/Red pot") + Vector2(0.2f, 0.4f));
        Wait(0.6f);
    }
    EXPECT_GT(Place("Things/Red pot").x, -9.5f);
}

TEST_F(GrandparentsTest, WhoWatersTheTulipsStaysInTheGarden) {
    Open("Grandparents", {"Back garden"});
    Take("Things/Floor/Grandpa/Pictures/Left hand/Grandpa's can");
    // The can is held where a dragged thing might also count as pointing at the way out. Watering
    // for 2 seconds must not change the room.
    CarryTo(Place("Things/Tulip bed") + Vector2(1.3f, 0.9f));  // in front of the signpost
    Wait(2);
    EXPECT_EQ(Room(), "Grandparents");
    Drop();
}

TEST_F(GrandparentsTest, HighGrassGrowsOnAfterARestart) {
    Open("Back garden", {"Grandparents", "Old kitchen"});
    Touch("Things/High grass");
    Wait(1);
    OpenAgain();
    // The grass was cut just a second before the restart. Its height must go on rising to nearly
    // full size instead of stopping at what was saved.
    WaitUntil([] { return At("Things/High grass/High")->transform->LocalScale().y > 0.9f; }, 12);
}

TEST_F(GrandparentsTest, AHastyTapDoesNotTurnTheJewelBoxAround) {
    Open("Parlour", {"Grandparents", "Old loft"});
    std::string box = "Things/Hearth/Mantel/Jewel box/";
    Touch(box + "Lid", 0);
    Touch(box + "Lid", 0);
    // It doesn't matter whether the box ends up open or shut. The cushion may take things exactly
    // when the lid is open, so the two must agree after hasty taps as well.
    WaitUntil([&] { return At<KTSocket>(box + "Cushion")->Collider()->Enabled() == IsThere(box + "Lid/Open"); }, 1);
}

TEST_F(GrandparentsTest, TheLaundryIsWashedAlsoAcrossARestart) {
    std::string machine = "Things/Old washing machine/";
    Open("Old bathroom", {"Old loft"});
    Touch(machine + "Door");
    Wait(1);
    Put(machine + "Pile/Laundry sweater", machine + "Drum");
    EXPECT_NEAR(Place(machine + "Drum/Laundry sweater").x, Place(machine + "Drum").x, 0.01f) << "it is alone in there";
    // The door has to be shut before the knob is tapped, and the pause lets it finish closing.
    Touch(machine + "Door");
    Wait(1);
    Touch(machine + "Knob");
    EXPECT_TRUE(IsThere(machine + "Suds"));
    Wait(3);
    OpenAgain();
    EXPECT_TRUE(IsThere(machine + "Suds")) << "it goes on";
    // The wash is restarted 3 seconds in and may take up to 13 more. It has to come to an end,
    // since the sweater is taken out of the drum afterwards.
    WaitUntilGone(machine + "Suds", 13);
    Touch(machine + "Door");
    Wait(1);
    Put(machine + "Drum/Laundry sweater", Vector2(0, 0.8f));
    EXPECT_NEAR(Place("Things/Floor/Laundry sweater").x, 0, 0.5f);
}

TEST_F(GrandparentsTest, TheSeatRocksWithItsChair) {
    Open("Parlour", {"Old kitchen"});
    std::set<float> places;
    for (int look = 0; look < 20; ++look) {
        Wait(0.1f);
        // The set keeps each different value once, so 20 looks shrink to the number of places.
        // This works with exact floats because the seat jumps between fixed places; a gliding seat
        // would give many more than 3.
        places.insert(At<Transform>("Things/Rocking chair/Seat")->LocalPosition().x);
    }
    EXPECT_EQ(places.size(), 3u) << "one for each picture of the chair";
}

TEST_F(GrandparentsTest, TwoSleepInTheFoldingBedWhichStaysOpenForThem) {
    Open("Old loft", {"Parlour", "Old bathroom"});
    Put("Things/Floor/Sleepy cousin", "Things/Folding bed/Left");
    Put("Things/Floor/Brave cousin", "Things/Folding bed/Right");
    for (int day = 1; day <= 2; ++day, OpenAgain()) {
        ASSERT_TRUE(IsThere("Things/Folding bed/Left/Sleepy cousin")) << "day " << day;
        ASSERT_TRUE(IsThere("Things/Folding bed/Right/Brave cousin")) << "day " << day;
        // With two people in it the bed ignores the tap. The second day repeats this after a
        // restart, when the bed has to find its sleepers again.
        Touch("Things/Folding bed");
        Wait(1);
        EXPECT_TRUE(IsThere("Things/Folding bed/Open")) << "day " << day;
    }
}

TEST_F(GrandparentsTest, WhoSleepsOutOfSightGetsUpWhenTheFoldingBedIsPutAway) {
    Open("Old loft", {"Parlour", "Old bathroom"});
    Put("Things/Floor/Sleepy cousin", "Things/Folding bed/Right");
    auto sleeper = At<KTECharacterController>("Things/Folding bed/Right/Sleepy cousin");
    // The sleeper is out of view when the bed is put away, so getting up must not depend on being
    // seen. Place and posture are both checked: the cousin stands in the room and no longer lies
    // where the bed was.
    SlideOutOfView(sleeper);
    Touch("Things/Folding bed");
    Wait(1);
    SlideIntoView(sleeper);
    EXPECT_TRUE(IsThere("Things/Folding bed/Away"));
    EXPECT_TRUE(IsThere("Things/Back/Sleepy cousin"));
    EXPECT_EQ(sleeper->charState(), CharState::Standing);
}

TEST_F(GrandparentsTest, WhatLiesOnTheFoldingBedFallsDownWhenItIsPutAway) {
    Open("Old loft", {"Parlour", "Old bathroom"});
    // A toy doesn't keep the bed open as the two sleepers did. It must be handed to the room
    // before its surface is folded away, or it would vanish with it.
    Put("Things/Loft shelf/Surface/Loft bear", "Things/Folding bed/Open/Surface");
    ASSERT_TRUE(IsThere("Things/Folding bed/Open/Surface/Loft bear"));
    Touch("Things/Folding bed");
    Wait(1);
    EXPECT_TRUE(IsThere("Things/Folding bed/Away"));
    EXPECT_TRUE(IsThere("Things/Back/Loft bear"));
}

TEST_F(GrandparentsTest, TheFireBurnsAtTheFirstTapAndTheKettleWhistles) {
    Open("Parlour", {"Grandparents", "Old loft", "Old kitchen"});
    Touch("Things/Hearth/Flames");
    Wait(2);
    EXPECT_TRUE(At<ParticleSystem>("Things/Hearth/Fire/1")->IsPlaying());
    // Playing alone isn't enough: the first tap must also give flames of a proper size, so the
    // largest particle size is checked too.
    EXPECT_GT(At<ParticleSystem>("Things/Hearth/Fire/1")->startSize.max, 0.5f);
    Touch("Things/Hearth/Flames");
    Wait(0.5f);
    UseAnotherApp();
    WaitUntil([] { return !At<ParticleSystem>("Things/Hearth/Fire/1")->IsPlaying(); }, 15);  // it goes on going out
    // The stove is in a neighbouring room, hence the path that starts with the room's name. It can
    // be used without going there.
    Touch("Old kitchen/Things/Stove");
    Wait(1);
    std::string teapot = "Old kitchen/Things/Stove/Ring/Whistling teapot";
    auto steams = [&] { return At<ParticleSystem>(teapot + "/Steam")->IsPlaying(); };
    EXPECT_TRUE(steams());
    // The teapot is removed while it steams. Its path can still be looked up 2 seconds later, so
    // the steam has to be stopped explicitly until the pot has grown back.
    At<KTDraggableObject>(teapot)->DestroyMe();
    Wait(2);
    EXPECT_FALSE(steams()) << "it still grows back";
    Wait(30);
    EXPECT_TRUE(steams());
}

TEST_F(GrandparentsTest, ARadioPlaysMoreProgrammesThanItHasLights) {
    // Three programmes share a single light, so the number of the programme can't be used as the
    // number of a light without a check.
    Open(R"({"name": "Radio", "at": [0, 2], "KTIdentifier": {}, "children": [
                {"use": "Button", "name": "Next"}, {"use": "Button", "name": "Back", "at": [2, 0]},
                {"name": "Light", "at": [0, 2], "KTIdentifier": {}, "picture": "parts/button"}],
             "KTCGrandparentsRadioController": {
                "buttons": ["Light"], "left": "Next", "right": "Back",
                "radioSounds": ["music/merry", "music/festive", "music/seaside"]}})");
    // A light counts as lit when its own picture is hidden, so the renderer's state is turned
    // round here.
    auto isLit = [] { return !At<SpriteRenderer>("Radio/Light")->Enabled(); };
    std::set<std::string> heard;
    for (int press = 0; press < 6; ++press) {
        Touch("Radio/Next");
        // The light changes with each press: lit after presses 0, 2 and 4, dark after 1, 3 and 5.
        // The programmes meanwhile have to run through all three sounds.
        EXPECT_EQ(isLit(), press % 2 == 0) << press;
        for (auto* programme : {"music/merry", "music/festive", "music/seaside"})
            if (IsHeard(programme)) heard.insert(programme);
    }
    EXPECT_EQ(heard.size(), 3u);
}

TEST_F(GrandparentsTest, DoorsAndHosesBeginAsContentSays) {
    // The wings are given no places of their own, so they start at 0. Being marked as open must
    // move them 1 to each side at once, without a tap.
    Open(R"({"name": "Doors", "at": [-5, 2], "KTIdentifier": {}, "KTClickableObject": {},
             "KTCGrandparentsSlidingDoors": {"leftDoor": "Left", "rightDoor": "Right", "isOpen": true},
             "children": [{"name": "Left", "KTIdentifier": {}}, {"name": "Right", "KTIdentifier": {}}]},
            {"name": "Tap", "at": [4, 3], "KTIdentifier": {}, "children": [
                {"name": "Hose", "KTIdentifier": {},
                 "KTCGrandparentsHose": {"end": "../Nozzle", "frontLine": "Line"},
                 "children": [{"name": "Line", "LineRenderer": {"useWorldSpace": false}}]},
                {"use": "Thing", "name": "Nozzle", "at": [1, -2], "picture": "parts/button"},
                {"use": "Place", "name": "Spout", "takes": "Grandparents\\Tap", "KTCGrandparentsHoseReceiver": {
                    "hose": "../Hose", "hoseEnd": "../Nozzle", "clickable": "../Hose"}}]})");
    EXPECT_NEAR(At("Doors/Left")->transform->LocalPosition().x, -1, 0.01);
    EXPECT_NEAR(At("Doors/Right")->transform->LocalPosition().x, 1, 0.01);
    ASSERT_TRUE(IsThere("Tap/Hose")) << "it hangs there already";
    auto line = At<LineRenderer>("Tap/Hose/Line")->GetBounds();
    // The tap is at (4, 3), 5 away from the origin, and the nozzle is about 2.2 from the tap. A
    // hose that hangs between them has its middle well within 3, while one drawn around the origin
    // would fail.
    EXPECT_LT(Distance(Vector2(line.center), Place("Tap")), 3);
}

TEST_F(GrandparentsTest, ShutDoorsLetNobodyIn) {
    Open("Grandparents", {"Back garden", "Village", "Parlour"});
    Touch("Things/House doors/Left");
    Wait(1.5f);
    // The first tap on the entrance is spent on opening the doors, and the second goes through.
    // The wait in between lets the wings get out of the way.
    Touch(Place("Into the house") + Vector2(0, 1.9f));
    Wait(1.5f);
    EXPECT_EQ(Room(), "Grandparents") << "they open again, that is all";
    Touch(Place("Into the house") + Vector2(0, 1.9f));
    Wait(1.5f);
    EXPECT_EQ(Room(), "Parlour");
}

TEST_F(GrandparentsTest, AFullTubWaitsForItsTap) {
    Open(R"({"name": "Tub", "at": [0, 2], "KTIdentifier": {}, "KTEGrandparentsSinkController": {
                "scaleThis": "Water", "speed": [0.05, 0.05, 0], "time": 0.5, "co1": "Button"},
             "children": [{"use": "Button", "at": [0, 2]}, {"name": "Water", "KTIdentifier": {}}]})");
    auto level = [] { return At("Tub/Water")->transform->LocalScale().y; };
    // The water starts at full scale, and 2 seconds without a tap must not lower it. A tub that is
    // full from the start may not begin to drain by itself.
    Wait(2);
    EXPECT_EQ(level(), 1);
    for (int tap = 0; tap < 2; ++tap) Touch("Tub/Button");
    Wait(2);
    EXPECT_LT(level(), 0.1f);
}

TEST_F(GrandparentsTest, AYoungBushStaysInABedForFlowers) {
    Open(R"({"use": "tools/SeedHole", "at": [0, 2]},
            {"use": "Machine", "name": "Seedling", "at": [4, 2], "picture": "grandparents/seedling",
             "KTCGrandparentsBushSeedling": {"seedHole": "../Hole", "scissorHoverSocket": "Trim",
                "growSprites": ["grandparents/bush_1", "grandparents/bush_2"]},
             "children": [{"use": "Place", "name": "Trim", "at": [3, 0]}]})");
    // The hole must be dug before the seedling is tapped, because the young bush is planted into
    // it. It also has to be saved there, although this is a hole for flowers and not the bush bed.
    Touch("Hole/Soil");
    Touch("Seedling");
    Wait(0.1f);
    ASSERT_TRUE(IsThere("Hole/Plant"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Hole/Plant"));
}

TEST_F(GrandparentsTest, ContentMayHideTheYoungBushAtFirst) {
    Open(R"({"use": "tools/SeedHole", "at": [0, 2]},
            {"name": "Seedling", "at": [4, 2], "BoxCollider2D": {"isTrigger": true}, "KTClickableObject": {},
             "KTCGrandparentsBushSeedling": {"seedHole": "../Hole", "scissorHoverSocket": "Trim"},
             "children": [{"name": "Picture", "active": false, "picture": "grandparents/seedling"},
                          {"use": "Place", "name": "Trim", "at": [3, 0]}]})");
    // The picture is inactive in the content, and nothing is tapped. The seedling itself has to
    // show it by the time the scene is open.
    EXPECT_TRUE(IsThere("Seedling/Picture"));
}

TEST_F(GrandparentsTest, ClocksAreRightAsSoonAsTheTownIsBack) {
    setenv("TZ", "Evening0", true);
    Open(R"({"use": "apartment/DigitalClock", "at": [0, 4]})", {"Parlour"});
    Touch("Digital clock");
    auto hour = [] { return At("Parlour/Things/Tall clock/Hour")->transform->LocalEuler().z; };
    float evening = hour();
    std::string shown = TextOf("Digital clock/Time");
    // Changing the time zone moves the local time without waiting. In this notation the sign is
    // reversed, so -7 means 7 hours ahead of the zone before. The hour hand turns by 7 * 30 = 210
    // degrees, which is 150 the short way round and far above the 10 asked for.
    setenv("TZ", "Later-7", true);  // some hours pass
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_GT(std::abs(DeltaAngle(hour(), evening)), 10);
    EXPECT_NE(TextOf("Digital clock/Time"), shown);
    // The variable belongs to the whole process, so it is removed again before other tests read
    // the clock.
    unsetenv("TZ");
}

}  // namespace
