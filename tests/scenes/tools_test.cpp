/*
 * Plays the tools of the Allotment, the Bathroom and the Meadow by finger and checks what state
 * they reach after a time. Hold leaves the finger down on a thing, so a test may go on with Carry
 * and has to end with Release, while Put does all of it and waits until the thing lies still.
 * OpenAgain comes between steps whose result must outlive a restart, and objects are looked up
 * again where they are needed after it. Wait counts in seconds, Frame::Advance and Move count in
 * frames.
 */
#include "behaviours/characters/character.h"
#include "behaviours/fire/fire.h"
#include "behaviours/fire/fire_box.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/garden/sprout.h"
#include "behaviours/garden/watering_can.h"
#include "behaviours/machines/washing_machine.h"
#include "behaviours/things/breakable.h"
#include "behaviours/tools/dust.h"
#include "behaviours/tools/hose.h"
#include "behaviours/town/weather.h"
#include "engine/draw/line.h"
#include "heard.h"
#include "visit.h"

namespace {

// Uses the tools of the town as a child does.
struct Tools : Visit {
    // GoogleTest calls this before each test on a new fixture, so every test starts from rooms
    // opened anew and may use paths in all three.
    void SetUp() override { Open("Allotment", {"Bathroom", "Meadow"}); }
    // Takes a tool, and holds it with its foot at the place.
    static Ref<KTDraggableObject> Hold(const std::string& path, Vector2 place, float seconds = 0) {
        auto thing = At<KTDraggableObject>(path);
        Show(thing);
        // The thing must have a place that can be touched by now, because the result of
        // TouchPlaceOf is dereferenced at once.
        Press(*TouchPlaceOf(thing));
        Frame::Advance(9);
        Carry(thing, place);
        Wait(seconds);
        // The finger is still down here, and it is up to the caller to release it.
        return thing;
    }

    // Brings the thing's own position to the place, not the finger, wherever the finger has taken
    // hold of it. With the finger at (2, 1), the thing at (2, 0.5) and the place (5, 3), the
    // finger goes to (5, 3.5).
    static void Carry(const Ref<KTDraggableObject>& thing, Vector2 place) {
        // The room is found by the x of the place, so a tool can be carried from one room into
        // another without naming it. There has to be a room at that x.
        GoTo(KTGeneralGameManager::Instance()->RoomAt(place.x)->RoomName, place.x);
        // The distance is worked out again for the second, shorter move, which makes up for what
        // the thing still lacked or shifted during the first.
        for (int frames : {6, 3}) Move(Finger() + place - thing->WorldPosition(), frames);
    }

    // Hides the Put of Visit, as a name in a derived struct hides that name in its base. A test
    // that wants the other one has to write Visit::Put.
    static void Put(const std::string& path, Vector2 place) {
        auto thing = Hold(path, place, 0.1f);
        Release();
        WaitUntilStill(thing);
    }

    static Vector2 Mouth(const std::string& person) { return Place(person + "/Pictures/Mouth"); }
    // Also runs after a test that a failed ASSERT has ended early.
    void TearDown() override { Check("the test"); }
};

const std::string allotment = "Allotment/Things/", meadow = "Meadow/Things/", bathroom = "Bathroom/Things/";

// Follows one hole from the first digging to the cleared bed. Each step needs the state that the
// step before has left, so they can't be reordered.
TEST_F(Tools, APlotGrowsFromHoleToFlowersAndWithers) {
    auto hole = At<KTESeedHole>(allotment + "Hole 1");
    // Captures the variable by reference, so it follows the hole that is looked up again after the
    // restart.
    auto over = [&] { return hole->WorldPosition() + Vector2(0, 0.6f); };
    Touch(allotment + "Hole 1/Soil");
    EXPECT_TRUE(hole->isPlowed);
    // Held one unit beside and three above the sowing place, the bag must already make the hole
    // show its preview.
    auto bag = Hold(allotment + "Shelf/Surface/Seed bag", over() + Vector2(1, 3));
    EXPECT_TRUE(hole->plantPreview->gameObject->ActiveInHierarchy());
    Carry(bag, over());
    Release();
    EXPECT_FALSE(hole->plantPreview->gameObject->ActiveInHierarchy());
    Wait(5);
    ASSERT_TRUE(hole->hasPlant);
    EXPECT_EQ(hole->plant->GetSprite()->GetName(), "tools/plant_1");

    OpenAgain();
    hole = At<KTESeedHole>(allotment + "Hole 1");
    ASSERT_TRUE(hole->hasPlant) << "it was left like that overnight";
    auto can = Hold(allotment + "Floor/Watering can", over() + Vector2(0.8f, 0.2f), 4);
    EXPECT_TRUE(hole->isGrown);
    EXPECT_LT(can->Get<KTEWateringCan>()->scale, 1);
    Carry(can, over() + Vector2(0, -2));
    Release();

    Put(allotment + "Hole 1/Plant/2/2", over() + Vector2(0, -2));
    EXPECT_TRUE(GameObject::Find(allotment + "Floor/2")) << "a flower was picked";
    // The 130 seconds in the Meadow are longer than the 121 that are enough for the plant to die
    // once its hole is in view, so time spent elsewhere must not count.
    GoTo("Meadow", Place("Meadow").x);
    Wait(130);
    EXPECT_FALSE(hole->isDead) << "nobody was there to water it";
    Show(hole.get());
    Wait(121);
    EXPECT_TRUE(hole->isDead);
    // The plant is dead by now, but its ripe flower can still be picked.
    Put(allotment + "Hole 1/Plant/1/1", over() + Vector2(0.6f, -2));
    EXPECT_TRUE(GameObject::Find(allotment + "Floor/1")) << "it was ripe";
    Touch(allotment + "Hole 1/Dead");
    Wait(1);
    EXPECT_TRUE(hole->CanBePlanted());
}

TEST_F(Tools, ABagOfSeedsIsEnoughForAllHoles) {
    std::string bag = allotment + "Shelf/Surface/Seed bag";
    for (std::string hole : {"Hole 1", "Hole 2", "Hole 3"}) {
        Touch(allotment + hole + "/Soil");
        // After each sowing 36 seconds pass, in which the plant comes up and the bag returns to
        // its old path on the shelf, where the next pass takes it again.
        Visit::Put(bag, Place(allotment + hole) + Vector2(0, 0.6f));
        Wait(36);
        EXPECT_TRUE(At<KTESeedHole>(allotment + hole)->hasPlant);
        EXPECT_TRUE(At<KTDraggableObject>(bag)->Sprites()->Active()) << "it is there again after " << hole;
    }
    auto held = Take(bag);
    // This plant was never watered and its flower may still be hidden, so the search has to
    // include inactive objects.
    At<KTESeedHole>(allotment + "Hole 1")->flowers[0]->Within<KTDraggableObject>(Inactive::Include)->DestroyMe();
    Wait(36);
    EXPECT_TRUE(held->IsMoving()) << "a flower that grows back doesn't take it out of a hand";
    Drop();
    // The messages bring the plant to its end without the minutes of waiting that it takes in the
    // test above.
    At(allotment + "Hole 2")->SendMessage("Grow");
    At(allotment + "Hole 2")->SendMessage("KillPlant");
    OpenAgain();
    // There is no wait between this touch and the restart. The clearing gets a second in the test
    // above, and here it must count as done although it was cut short.
    Touch(allotment + "Hole 2/Dead");
    OpenAgain();
    EXPECT_TRUE(At<KTESeedHole>(allotment + "Hole 2")->CanBePlanted()) << "the dead plant was cleared away";
}

TEST_F(Tools, AShovelHeldForAWhileDigsOnce) {
    auto hole = At<KTESeedHole>(allotment + "Hole 2");
    // These 2.5 seconds are too short to dig, and the hole must stay as it was during the 2
    // seconds after the shovel has left. Only the 9 seconds further down are enough, and at their
    // end the hole must still be plowed, so going on holding the shovel there doesn't undo it.
    auto shovel = Hold(allotment + "Hook/End/Shovel", hole->WorldPosition() + Vector2(0, 0.3f), 2.5f);
    Carry(shovel, hole->WorldPosition() + Vector2(0, 3));
    Wait(2);
    EXPECT_FALSE(hole->isPlowed) << "it was taken away too early";
    Carry(shovel, hole->WorldPosition() - Vector2(0, 0.3f));  // the shovel's tip is in front of the hole
    Wait(9);
    EXPECT_TRUE(hole->isPlowed);
    Release();
}

TEST_F(Tools, SeedsOfAPacketGrowUntilTheyArePickedOrTrimmed) {
    Vector2 bed = Place(allotment + "Bed/Left");
    auto packet = Hold(allotment + "Floor/Seed packet", bed + Vector2(0, 3), 1);
    // The packet is three units above the bed at this point. Sprouts may already be there to be
    // looked at, but none of them may be grown.
    for (auto* shown : GameObject::FindAll<KTESprout>()) EXPECT_FALSE(shown->allGrown) << "nothing was sown yet";
    Carry(packet, bed + Vector2(0, 0.4f));
    Release();
    Put(allotment + "Floor/Bushes", Place(allotment + "Bush bed/Left") + Vector2(0, 0.4f));
    Wait(16);
    // The sprouts in the beds are clones that come with the sowing, so they can't be looked up any
    // earlier.
    auto sprout = At(allotment + "Bed/Left")->Within<KTESprout>();
    auto bush = At(allotment + "Bush bed/Left")->Within<KTESprout>();
    ASSERT_TRUE(sprout && bush);
    EXPECT_EQ(sprout->gameObject->AllWithin<KTDraggableObject>().size(), 3u);
    auto flower = sprout->Within<KTDraggableObject>();
    flower->DestroyMe();
    Frame::Advance(2);
    // A Ref turns false when its object is gone. Other things come back some time after DestroyMe,
    // but this flower must not exist any more.
    EXPECT_FALSE(flower) << "there are always new ones";
    ASSERT_TRUE(bush->CanBeCut());
    Hold(allotment + "Hook/End/Shears", bush->WorldPosition() + Vector2(0.3f, 0.8f), 3.5f);
    Release();
    EXPECT_TRUE(bush->hasBeenCut);
    Wait(95);
    EXPECT_TRUE(sprout->isDead);
    // A dead sprout must not keep flowers that could still be picked.
    EXPECT_FALSE(sprout->Within<KTDraggableObject>());
    Touch(allotment + "Bed/Left/Bells(Clone)/Remove");
    Wait(1);
    EXPECT_FALSE(sprout);
    ASSERT_TRUE(bush->isDead);
    Touch(allotment + "Bush bed/Left/Bush(Clone)/Remove");
    // Reopened right after the touch, so the removal has to be complete in what was saved, too.
    OpenAgain();
    EXPECT_FALSE(At(allotment + "Bush bed/Left")->Within<KTESprout>()) << "the bed would stay taken";
}

// Goes through the ways in which a hose is rolled up: the wheel pulled to the floor, the wheel
// touched, the tap touched beside it, and the wheel pressed by a second finger during spraying.
TEST_F(Tools, AHoseSpraysOnceItIsOnTheTap) {
    Put(allotment + "Floor/Coiled hose", Place(allotment + "Tap/Spout"));
    std::string nozzle = allotment + "Tap/Holder/Nozzle";
    auto held = Hold(nozzle, Place(allotment + "Hole 3") + Vector2(0.6f, 1));
    EXPECT_TRUE(held->Within<ParticleSystem>()->IsEmitting());
    Release();
    Wait(1);
    EXPECT_FALSE(held->Within<ParticleSystem>()->IsEmitting());
    EXPECT_TRUE(GameObject::Find(nozzle)) << "it hangs in its holder again";
    // The finger pulls at the wheel and goes to the floor, which leaves the coiled hose there. A
    // mere touch, as below, leaves it under Back, so the later steps fetch it from there.
    PutNext(allotment + "Tap/Wheel", Place(allotment + "Floor") + Vector2(-5, 0.5f));
    EXPECT_TRUE(GameObject::Find(allotment + "Floor/Coiled hose")) << "rolled up again";
    EXPECT_FALSE(GameObject::Find(nozzle));

    Put(allotment + "Floor/Coiled hose", Place(allotment + "Tap/Spout"));
    Touch(allotment + "Tap/Wheel");
    Wait(1);
    EXPECT_TRUE(IsThere(allotment + "Back/Coiled hose")) << "it doesn't hang in the air";

    Put(allotment + "Back/Coiled hose", Place(allotment + "Tap/Spout"));
    Touch(Place(allotment + "Tap") + Vector2(-0.4f, 0));
    Wait(1);
    EXPECT_TRUE(IsThere(allotment + "Back/Coiled hose")) << "a tap beside the wheel rolls it up, too";

    Put(allotment + "Back/Coiled hose", Place(allotment + "Tap/Spout"));
    Hold(nozzle, Place(allotment + "Hole 3") + Vector2(0.6f, 1));
    // The first finger still holds the nozzle while the second one rolls up the hose, so the
    // nozzle disappears out of a hand that hasn't let go.
    Press(Middle(allotment + "Tap/Wheel"), 1);
    Wait(0.1f);
    Release(1);
    Release();
    Wait(1);
    Put(allotment + "Back/Coiled hose", Place(allotment + "Tap/Spout"));
    Wait(0.5f);
    // After all that the hose is put on the tap once more, and its last point must be where the
    // nozzle is, not where the hand was.
    Vector2 end = At<KTEHose>(allotment + "Tap/Hose")->Points().back();
    EXPECT_LT(Distance(end, Place(nozzle)), 0.1f) << "another finger has rolled it up out of the hand";
}

TEST_F(Tools, TheCloudRainsWhenItIsTouched) {
    auto rain = At<ParticleSystem>("Allotment/Weather/Rain/Here");
    // Each pass touches the cloud once: the first touch starts the rain and the second ends it,
    // and both states must still hold after a restart.
    for (bool pours : {true, false}) {
        Touch("Allotment/Cloud");
        EXPECT_EQ(rain->emission, pours);
        OpenAgain();
        EXPECT_EQ(At<KTEWeather>("Allotment/Weather")->weather == KTEWeather::Weather::Rain, pours);
        rain = At<ParticleSystem>("Allotment/Weather/Rain/Here");
    }
}

TEST_F(Tools, EachVisitDecidesWhetherItRains) {
    auto weather = At<KTEWeather>("Allotment/Weather");
    weather->Rain();
    // A chance of 0 makes the result certain. With a larger one it might rain again, and the test
    // would fail now and then.
    weather->chance = 0;
    GoTo("Meadow", Place("Meadow").x);
    EXPECT_FALSE(At<ParticleSystem>("Allotment/Weather/Rain/Here")->emission);
}

// One tool leads to the next: the log lights the fire, the hammer opens the box, and the
// extinguisher from the box puts the fire out.
TEST_F(Tools, WoodLightsAFireAndFoamPutsItOut) {
    auto fire = At<KTEFire>(meadow + "Campfire/Fire");
    auto box = At<KTCMuseumFirebox>(meadow + "Fire box");
    Put(meadow + "Wood rack/1/Log", Place(meadow + "Campfire/Wood"));
    Wait(2);
    EXPECT_TRUE(fire->IsBurning());
    EXPECT_EQ(fire->fireHealth, 1);

    auto hammer = Take(meadow + "Floor/Hammer");
    CarryTo(box->WorldPosition() + Vector2(-0.3f, 2.6f));
    Drop();
    EXPECT_EQ(box->curr, 1) << "laid on the glass, it cracks it";
    Hold(hammer->gameObject->Path(), box->WorldPosition() + Vector2(0.4f, 3.2f));
    // Breaking the glass takes a while with the hammer held above it, so the test waits for the
    // state itself, with 4 as the limit.
    WaitUntil([&] { return !box->canBreak; }, 4);
    EXPECT_TRUE(IsHeard("shatter"));
    Release();
    auto nozzle = fire->WorldPosition() + Vector2(0.9f, 0);
    auto extinguisher = Hold(meadow + "Fire box/Inside/Extinguisher", nozzle, 1);
    // Full health is 1, and a second of foam must bring it below 0.9. The value is kept to show
    // that it rises again while the extinguisher is three units away.
    float low = fire->fireHealth;
    EXPECT_LT(low, 0.9f);
    Carry(extinguisher, nozzle + Vector2(0, 3));
    Wait(5);
    EXPECT_GT(fire->fireHealth, low) << "it flares up again";
    Carry(extinguisher, nozzle);
    // The 4 seconds without a break put the fire out, which the single second before could not.
    Wait(4);
    EXPECT_FALSE(fire->IsBurning());
    Release();
    for (auto& shard : box->glassShards) EXPECT_FALSE(shard->ActiveSelf()) << "nobody picks up what isn't seen";
}

TEST_F(Tools, ASheepGivesWoolAndASandShovelFillsABucket) {
    auto wool = [] {
        int tufts = 0;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
            auto picture = thing->Within<SpriteRenderer>();  // null for wool that is still buried
            // The condition is added as 0 or 1, and it stops at a missing picture or sprite before
            // asking for a name.
            tufts += picture && picture->GetSprite() && picture->GetSprite()->GetName() == "tools/wool";
        }
        return tufts;
    };
    Hold(meadow + "Floor/Clipper", Place(meadow + "Floor/Sheep/Fur"), 1);
    EXPECT_EQ(wool(), 1);
    Wait(6);
    // One tuft after the first second and at least three after seven: the clipper goes on without
    // being lifted.
    EXPECT_GE(wool(), 3) << "it goes on as long as she is shorn";
    Carry(At<KTDraggableObject>("Clipper"), Place(meadow + "Floor/Sheep") + Vector2(-2, 0));
    Release();

    auto bucket = Place(meadow + "Floor/Bucket/Opening");
    auto shovel = Hold(meadow + "Floor/Sand shovel", Place(meadow + "Sandbox/Sand"), 0.2f);
    // Each pass empties a load into the bucket and fetches the next one: the first load makes it
    // Half, the second Full. The last trip to the sand also takes the shovel away from the bucket
    // before it is released.
    for (std::string look : {"Half", "Full"}) {
        Carry(shovel, bucket - Vector2(0, 0.3f));
        Wait(0.3f);
        EXPECT_TRUE(GameObject::Find(meadow + "Floor/Bucket/Pictures/Upright/" + look));
        Carry(shovel, Place(meadow + "Sandbox/Sand"));
        Wait(0.3f);
    }
    Release();
    Touch(meadow + "Floor/Bucket");
    Wait(0.4f);
    EXPECT_TRUE(GameObject::Find(meadow + "Floor/Bucket/Pictures/Upside down"));
}

TEST_F(Tools, AVaseBreaksFromHighAndIsSweptUp) {
    std::string shelf = bathroom + "Shelf/Surface/";
    auto vase = GameObject::FindAll<KTEBreaker>()[0];
    Vector2 home = vase->WorldPosition();
    // The vase ends 4.5 units lower but is carried down all the way, so the height it comes from
    // must not matter, only a fall.
    Put(vase->gameObject->Path(), home + Vector2(0, -4.5f));
    EXPECT_EQ(vase->Status(), KTEBreaker::BreakStatus::None) << "it was put down gently";
    Hold(vase->gameObject->Path(), {home.x - 3, 7});
    Release();
    Wait(2);
    ASSERT_EQ(vase->Status(), KTEBreaker::BreakStatus::Broken);
    EXPECT_TRUE(vase->breakObj->gameObject->ActiveInHierarchy());
    auto broom = Hold(bathroom + "Floor/Broom", vase->WorldPosition() + Vector2(-0.8f, 0));
    // The broom starts 0.8 to the left of the vase and moves 1.2 to the right, so it crosses the
    // shards and ends 0.4 beyond them.
    Move(Finger() + Vector2(1.2f, 0), 12);
    EXPECT_EQ(vase->Status(), KTEBreaker::BreakStatus::None) << "the shards are gone";
    Release();
    // The status is None as soon as the shards are swept up, but the vase is back only later, and
    // at its first place, not where it broke.
    Wait(35);
    EXPECT_LT(Distance(vase->WorldPosition(), home), 0.1f) << "it has grown back";
}

TEST_F(Tools, WhatIsHeldToAMouth) {
    std::string baby = bathroom + "Changing table/Surface/Baby", girl = bathroom + "Floor/Schoolgirl";
    // After 0.4 seconds there must be no foam yet, after 0.9 in all there must be, and it goes
    // within 0.1 when the brush is taken away.
    auto brush = Hold(bathroom + "Floor/Toothbrush", Mouth(girl) + Vector2(0.44f, -0.38f), 0.4f);
    auto foam = [&] { return GameObject::Find(girl + "/Pictures/Toothpaste(Clone)"); };
    EXPECT_FALSE(foam());
    Wait(0.5f);
    EXPECT_TRUE(foam());
    Carry(brush, Place(bathroom + "Floor/Duck") + Vector2(2, 0));
    Wait(0.1f);
    EXPECT_FALSE(foam());
    Release();

    auto thermometer = Hold(bathroom + "Floor/Thermometer", Mouth(girl) + Vector2(0.4f, -0.2f), 0.2f);
    Release();
    Wait(1.5f);
    EXPECT_TRUE(GameObject::Find(girl + "/Pictures/Mouth/Thermometer"));
    Check("putting a thermometer into a mouth");
    // The width of the column tells the temperature: 1 in the mouth and about 0.07 some time after
    // it was taken out.
    EXPECT_NEAR(thermometer->transform->FindChild("Pictures/Column")->LocalScale().x, 1, 0.01f);
    Put(girl + "/Pictures/Mouth/Thermometer", Place(bathroom + "Floor/Duck") + Vector2(2, 0));
    Wait(1.5f);
    EXPECT_NEAR(thermometer->transform->FindChild("Pictures/Column")->LocalScale().x, 0.07f, 0.01f);

    Put(bathroom + "Changing table/Surface/Diaper", Place(baby) + Vector2(0, 0.4f));
    auto diaper = At<KTDraggableObject>(bathroom + "Changing table/Surface/Diaper");
    EXPECT_EQ(PictureOf(diaper->gameObject->Path()), "tools/diaper_used");
    Put(diaper->gameObject->Path(), Place(bathroom + "Floor/Duck") + Vector2(1, 0));
    // A used diaper has to lie there long enough to be carried to the bin.
    Wait(8);
    EXPECT_LT(Distance(diaper->WorldPosition(), Place(bathroom + "Floor/Duck")), 2)
        << "it is gone before it is in the bin";
}

// Restarts while a diaper is used, a can is tilted and a thermometer is rising. None of them may
// come back halfway.
TEST_F(Tools, ASaveEndsWhatWasHalfDone) {
    std::string baby = bathroom + "Changing table/Surface/Baby", diaper = bathroom + "Changing table/Surface/Diaper",
                can = allotment + "Floor/Watering can";
    auto use = [&] {
        Put(diaper, Place(baby) + Vector2(0, 0.4f));
        return PictureOf(diaper);
    };
    EXPECT_EQ(use(), "tools/diaper_used");
    auto pictures = Hold(can, Place(allotment + "Hole 1") + Vector2(0.8f, 0.8f), 1)->Sprites();
    // The can is moved out of its resting position to pour, and this shift must not be saved as
    // its usual one.
    EXPECT_NE(pictures->LocalPosition(), Vector2());

    OpenAgain();
    for (auto* wateringCan : GameObject::FindAll<KTEWateringCan>()) {
        EXPECT_EQ(wateringCan->Draggable()->Sprites()->LocalPosition(), Vector2()) << wateringCan->Describe();
        EXPECT_NEAR(wateringCan->Draggable()->Sprites()->LocalRotation(), 0, 0.1f) << wateringCan->Describe();
    }
    EXPECT_EQ(PictureOf(diaper), "tools/diaper");
    EXPECT_EQ(use(), "tools/diaper_used");

    std::string girl = bathroom + "Floor/Schoolgirl";
    Hold(bathroom + "Floor/Thermometer", Mouth(girl) + Vector2(0.4f, -0.2f), 0.2f);
    Release();
    // The thermometer gets 1.5 seconds to rise in the test above. Here it has none, so the restart
    // itself must bring it to its end.
    OpenAgain();
    std::string column = girl + "/Pictures/Mouth/Thermometer/Pictures/Column";
    EXPECT_NEAR(At(column)->transform->LocalScale().x, 1, 0.01f) << "it has risen";
}

TEST_F(Tools, WhatWorksInAHand) {
    std::string body = bathroom + "Floor/Schoolgirl/Pictures/", left = body + "Left hand", right = body + "Right hand";
    Put(allotment + "Umbrella stand/Opening/Umbrella", Place(left) - Vector2(0, 0.3f));
    EXPECT_TRUE(GameObject::Find(left + "/Umbrella/Pictures/Open"));
    // A negative width mirrors the umbrella for the left hand.
    EXPECT_EQ(At(left + "/Umbrella/Pictures/Open")->transform->LocalScale().x, -1);
    Put(left + "/Umbrella", Place(bathroom + "Floor/Duck") + Vector2(1, 0));
    EXPECT_TRUE(GameObject::Find(bathroom + "Floor/Umbrella/Pictures/Closed"));

    Put(meadow + "Tent/Mat/Torchlight", Place(right) - Vector2(0, 0.3f));
    auto beam = At<SpriteRenderer>(right + "/Torchlight/Beam");
    EXPECT_TRUE(beam->Enabled());
    Touch(right + "/Torchlight");
    EXPECT_FALSE(beam->Enabled());

    auto ray = At<LineRenderer>(meadow + "Floor/Laser");
    Hold(meadow + "Floor/Laser", Place(meadow + "Sandbox"));
    int flashes = 0;
    for (int frame = 0; frame < 2 * 30; ++frame) {
        bool before = ray->Enabled();
        Frame::Advance();
        // Counts the changes from off to on, not the frames in which the ray is seen, so a flash
        // of several frames counts once.
        flashes += !before && ray->Enabled();
    }
    EXPECT_EQ(flashes, 2);
    Release();
}

TEST_F(Tools, TheDuckSwimsAndDustGoes) {
    Put(bathroom + "Floor/Duck", Place(bathroom + "Bath/Water"));
    std::string duck = bathroom + "Bath/Water/Duck";
    float x = Place(duck).x;
    Wait(1);
    // The exact comparison is intended: before its key is touched, the duck must not drift at all.
    EXPECT_EQ(Place(duck).x, x);
    Touch(duck + "/Key");
    Wait(1);
    EXPECT_GT(std::abs(Place(duck).x - x), 0.2f);

    auto dust = At<KTEDust>(bathroom + "Dust");
    Hold(bathroom + "Floor/Duster", dust->WorldPosition() - Vector2(0, 1.2f), 2.5f);
    EXPECT_LT(dust->Within<SpriteRenderer>()->GetColor().a, 0.01f);
    Release();
    Wait(22);
    EXPECT_EQ(dust->Within<SpriteRenderer>()->GetColor().a, 1);
}

TEST_F(Tools, AHandBeforeTheWindowDoesNotStopTheCleaner) {
    std::string hand = bathroom + "Floor/Schoolgirl/Pictures/Left hand";
    // With the window right behind the hand, the socket of the hand takes the cleaner first.
    At("Bathroom/Window")->transform->SetPosition(Vector3(Place(hand)));
    auto cleaner = Hold(bathroom + "Floor/Window cleaner", Place(hand) - Vector2(0, 0.3f));
    EXPECT_TRUE(cleaner->CurrentSocketParent());
    // Small steps find the first position where the hand lets go, which is still close to the
    // window. The limit of 30 steps, 3 units in all, ends the loop if the hand never does.
    for (int step = 0; cleaner->CurrentSocketParent() && step < 30; ++step) Move(Finger() - Vector2(0.1f, 0), 1);
    Wait(1);
    EXPECT_TRUE(cleaner->Within<ParticleSystem>()->IsPlaying());
    Release();
}

TEST_F(Tools, TheMachineWashesWhatIsInItWithPowder) {
    std::string machine = bathroom + "Washing machine/";
    auto washing = At<KTEWashingMachineGrandparents>(machine + "Knob");
    Hold(bathroom + "Shelf/Surface/Powder", Place(machine + "Tray"), 2);
    EXPECT_GT(washing->trayPowder->LocalScale().x, 0.4f);
    Release();
    Touch(machine + "Knob");
    EXPECT_FALSE(washing->isOn) << "it is empty";
    Touch(machine + "Door");
    Wait(1);
    Put(bathroom + "Floor/TShirt", Place(machine + "Drum"));
    Touch(machine + "Knob");
    EXPECT_FALSE(washing->isOn) << "it is open";
    Show(washing);
    Tap(Place(machine + "Door") + Vector2(-0.2f, 0));
    Wait(1);
    Touch(machine + "Knob");
    EXPECT_TRUE(washing->isOn);
    // Read once the machine runs, so what is missing at the end was used by this wash.
    float powder = washing->trayPowder->LocalScale().x;
    washing->washingSocket->DiscardAll();  // a spawner may fetch its shirts back, too
    Wait(13);
    EXPECT_FALSE(washing->isOn);
    EXPECT_LT(washing->trayPowder->LocalScale().x, powder);
}

TEST_F(Tools, AMachineThatLosesItsClothesOpensAfterARestart) {
    std::string machine = bathroom + "Washing machine/";
    auto drum = At<KTSocket>(machine + "Drum");
    // Put straight into the drum, the shirt is inside while the door was never opened, and the
    // knob works at once.
    drum->Receive(At<KTDraggableObject>(bathroom + "Floor/TShirt"));
    Touch(machine + "Knob");
    ASSERT_TRUE(At<KTEWashingMachineGrandparents>(machine + "Knob")->isOn);
    // The drum is emptied during the wash and the town is reopened at once. The door must not stay
    // locked for a wash that has nothing left to finish.
    drum->DiscardAll();
    OpenAgain();
    Touch(machine + "Door");
    EXPECT_TRUE(At<KTEDoor>(machine + "Door")->isOpen());
}

}  // namespace
