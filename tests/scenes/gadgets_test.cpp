/*
 * Plays with a room of gadgets the way a user does and checks how each gadget reacts. The
 * GoogleTest cases tap, take, carry and drop things named by scene path, let time pass with Wait,
 * WaitUntil or Frame::Advance, and then read sockets, angles, particle effects and animator
 * states. A path names the present parent, so a thing's path changes when it moves: tests either
 * use the new path or keep a reference fetched before the move. Many cases call OpenAgain midway,
 * to check which state outlasts a restart and which must settle. The last fixtures build small
 * scenes from JSON instead of opening the full rooms.
 */
#include "behaviours/characters/character.h"
#include "core/objects/placement.h"
#include "engine/animate/animator.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

struct Gadgets : Visit {
    void SetUp() override { Open("Gadgets", {"Allotment", "Meadow"}); }
    // Callers that expect an angle near zero pass this through DeltaAngle, so that a small turn
    // the other way counts as, say, -10 and not 350.
    static float Turn(const std::string& path) { return At(path)->transform->Euler().z; }
    static Ref<ParticleSystem> EffectOf(const std::string& path) { return At(path)->Within<ParticleSystem>(); }
    static int Held(const std::string& seat) { return At<KTSocket>(seat)->Count(); }
};

// These strings are built in the order they are defined, so kPods has to stay above the paths that
// start with it.
const std::string kPods = "Things/Teleporter/";
const std::string kLeft = kPods + "Way back/Screen/Home/Pod/", kRight = kPods + "Screen/Other pod/Pod/";
const std::string kMoon = kPods + "Screen/Moon/Swing/Seat";

TEST_F(Gadgets, TheRobotDancesWhenItGetsItsBattery) {
    Take("Things/Floor/Battery");
    CarryTo("Robot/Battery case");
    Release();
    WaitUntilThere("Robot/Joy", 1);
    OpenAgain();
    // The battery has to be back in its case straight after the restart, while the dance may run
    // on for up to 3 seconds before it must end.
    EXPECT_TRUE(IsThere("Robot/Battery case/Battery"));
    WaitUntilGone("Robot/Joy", 3);
}

TEST_F(Gadgets, TheTeleporterTakesPeopleWhereTheScreenSays) {
    Touch(kLeft + "Button");
    Wait(0.3f);
    // Either picture of the beam will do, so the check doesn't depend on the exact frame reached
    // after 0.3 seconds.
    EXPECT_TRUE(IsThere(kLeft + "Beam/3") || IsThere(kLeft + "Beam/2"));
    Touch(kLeft + "Button");  // this cancels the trip
    Wait(2);
    // Two seconds is more than the 1.5 allowed below for a whole trip to the moon, so a trip that
    // had not been cancelled would show here as an empty stool.
    EXPECT_EQ(Held(kLeft + "Stool"), 1);

    Touch(kPods + "Left");  // the screen turns from the first place to the last
    Touch(kLeft + "Button");
    WaitUntil([] { return Room() == "Allotment"; }, 2.5f);
    OpenAgain();
    std::string cloud = kPods + "Screen/Cloud/Arrival/Seat";
    // The arrival seat keeps its path under the teleporter although the room on show is now the
    // Allotment; its x has to match the little cloud there.
    EXPECT_NEAR(Place(cloud + "/Inventor").x, Place("Allotment/Little cloud").x, 0.1f);
    Put(cloud + "/Inventor", Place("Allotment/Little cloud") + Vector2(3.9f, -4.7f));
    EXPECT_TRUE(IsThere("Allotment/Things/Floor/Inventor"));
    Take("Allotment/Things/Floor/Inventor");
    // He is held from Take to Drop, right through the change of room, and so gets back to the left
    // stool that the next trip starts from.
    GoTo("Gadgets", 0);
    CarryTo(kLeft + "Stool");
    Drop();

    Touch(kPods + "Left");
    Touch(kLeft + "Button");
    WaitUntil([&] { return Held(kMoon) == 1; }, 1.5f);
    OpenAgain();
    Put(kMoon + "/Inventor", kLeft + "Stool");
    // The screen stood two steps left of the first place, on the moon. Two steps right lead over
    // the last place back to the first, the other pod. This needs the choice to have outlasted the
    // restart.
    for (int tap = 0; tap < 2; ++tap) Touch(kPods + "Right");
    Touch(kLeft + "Button");
    Wait(0.5f);
    OpenAgain();  // in the middle of the trip
    // There is no wait before this check: reopening has to finish the interrupted trip at once,
    // with the passenger at the far end and not lost between the pods.
    EXPECT_EQ(Held(kRight + "Stool"), 1);
    Touch(kRight + "Button");
    WaitUntil([&] { return Held(kLeft + "Stool") == 1; }, 1.5f);  // and back
}

TEST_F(Gadgets, TheTeleporterNeedsAFreePlaceAtTheOtherEnd) {
    Put("Things/Floor/Assistant", kRight + "Stool");
    Touch(kLeft + "Button");
    Wait(1.5f);
    EXPECT_EQ(Held(kLeft + "Stool"), 1) << "there is no place for two";
    // The stool has to be empty again before the next part, or a full seat and a refusing seat
    // could not be told apart.
    Put(kRight + "Stool/Assistant", "Things/Floor");

    auto otherStool = At<KTSocket>(kRight + "Stool");
    // The handler turns away whoever is about to be seated. It captures the stool by value,
    // because it is called later, during the trip, and stays attached for the rest of the test.
    otherStool->OnBeforeReceivedObject.Add(otherStool, std::function([=](Object*, KTDraggableObject* guest) {
                                               otherStool->RemoveOnBeforeRecieveObject(guest);
                                           }));
    Touch(kLeft + "Button");
    Wait(1.5f);
    EXPECT_EQ(Held(kLeft + "Stool"), 1) << "the other pod doesn't want him";
    Put(kLeft + "Stool/Inventor", "Things/Floor");
}

TEST_F(Gadgets, SnowballsFallUntilTheMachineIsEmpty) {
    // Counts just the snowballs that have landed: a ball has to be over a placement collider and
    // no longer falling, so one in mid-air is left out.
    auto lying = [] {
        int count = 0;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>())
            count += thing->GetName() == "Snowball" && thing->Above<KTPlacementCollider>() && !thing->IsFalling();
        return count;
    };
    Wait(16);
    EXPECT_EQ(lying(), 3);
    // Three balls lie there after 16 seconds. The same three must remain after the restart, and
    // four more seconds must not bring a fourth, so the machine has to remember that it is empty.
    OpenAgain();
    Wait(4);
    EXPECT_EQ(lying(), 3);

    Touch("Things/Snow machine/Right");
    Touch("Things/Snow machine/Right");  // the machine ignores taps while it slides
    Wait(1);
    EXPECT_TRUE(IsThere("Things/Snow machine/Face/Cold"));
    Touch("Things/Snow machine/Left");
    // Reopening comes right after the tap, while the faces are still sliding. The new face must
    // then stand exactly at x 0, not part of the way there.
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Snow machine/Face/Smile"));
    EXPECT_FLOAT_EQ(At("Things/Snow machine/Face/Smile")->transform->LocalPosition().x, 0);
    Touch("Things/Snow machine/Left");
    Wait(1);
    EXPECT_TRUE(IsThere("Things/Snow machine/Face/Snore"));
}

TEST_F(Gadgets, ToysFollowTheirBatteryAndTheirWorm) {
    auto claw = At("Robot/Arm/Claw")->transform;
    // The tip is a point 1.95 along the claw's own x axis, turned into world coordinates anew at
    // each call, so it follows the arm as it moves.
    auto tip = [&] { return Vector2(claw->TransformPoint({1.95f, 0, 0})); };
    // Fetched before the battery is taken, because this path no longer fits once it has left the
    // floor.
    auto middle = At("Things/Floor/Battery/Middle")->transform;
    Take("Things/Floor/Battery");
    CarryTo(Place("Robot") + Vector2(-2.2f, 2));
    EXPECT_LT(Distance(tip(), middle->Position()), 0.1f);
    CarryTo(Place("Robot") + Vector2(-12, 2));  // too far away: the arm stretches
    // At 12 units the battery is out of reach, so the tip stops 3.55 from the arm's base instead
    // of meeting it.
    EXPECT_NEAR(Distance(tip(), Place("Robot/Arm")), 3.55f, 0.01f);
    Drop();
    Put("Things/Floor/Worm", Place("Things/Floor/Worm") + Vector2(-1, -0.3f));
    EXPECT_NEAR(Place("Bird").x, Place("Things/Floor/Worm").x, 0.1f);
    OpenAgain();
    EXPECT_NEAR(Place("Bird").x, Place("Things/Floor/Worm").x, 0.1f);
    Touch("Bird/Flight");
    EXPECT_EQ(At<Animator>("Bird/Flight")->StateName(), "Joy");
    WaitUntil([] { return At<Animator>("Bird/Flight")->StateName() == "Hover"; }, 3.2f);
}

TEST_F(Gadgets, AToolRestsUntilSomebodyUsesIt) {
    // In a raw string both backslashes reach the JSON text, where they stand for a single one in
    // the socket tag.
    const std::string bolt = R"({"use": "Place", "name": "Bolt", "takes": "Gadgets\\Bolt", "children": [
        {"use": "gadgets/Spanner"}]})";
    isSecondDay = false;
    // The same bolt and spanner are placed twice, once in the open and once inside a paper bag, to
    // check both cases in one scene.
    Open(bolt + R"(, {"name": "Paper bag", "at": [4, 0], "children": [{"name": "Inside", "children": [)" + bolt +
         "]}]}");
    UseAnotherApp();
    EXPECT_FALSE(EffectOf("Bolt/Spanner/Sparks")->IsEmitting());
    OpenAgain();
    EXPECT_FALSE(EffectOf("Paper bag/Inside/Bolt/Spanner/Sparks")->IsEmitting()) << "it is packed";
}

TEST_F(Gadgets, ToolsWorkWhereTheyAreHeldAndHangOnTheirOwnHooks) {
    std::string rail = "Things/Rail/", bolt = "Things/Snow machine/Bolt";
    auto spanner = Take(rail + "1/Spanner");
    CarryTo(rail + "2");
    // The second hook belongs to the oil can, so the spanner stays in the hand and gets no socket
    // as its parent.
    EXPECT_FALSE(spanner->CurrentSocketParent());
    CarryTo(bolt);
    float lowest = 0, highest = 0;
    for (int frame = 0; frame < 60; ++frame, Wait(0.04f)) {
        // DeltaAngle makes the turn signed: 340 degrees reads as -20. Without it the lowest value
        // would stay at 0. The 60 steps of 0.04 seconds cover 2.4 seconds of swinging.
        float turn = DeltaAngle(0, spanner->WorldRotation());
        lowest = std::min(lowest, turn);
        highest = std::max(highest, turn);
    }
    EXPECT_NEAR(lowest, -20, 2);
    EXPECT_NEAR(highest, 20, 2);
    Drop();
    EXPECT_TRUE(EffectOf(bolt + "/Spanner/Sparks")->IsEmitting()) << "left there it goes on";
    OpenAgain();
    EXPECT_TRUE(EffectOf(bolt + "/Spanner/Sparks")->IsEmitting()) << "also after a restart";
    // Taking the spanner off the bolt must straighten it at once, with no frame in between.
    EXPECT_FLOAT_EQ(Take(bolt + "/Spanner")->WorldRotation(), 0);
    CarryTo(rail + "1");
    Drop();

    // Fetched while the can still hangs on its hook; the reference stays usable after the can has
    // left this path.
    auto oil = EffectOf(rail + "2/Oil can/Oil");
    Take(rail + "2/Oil can");
    CarryTo(bolt);
    EXPECT_TRUE(oil->IsEmitting());
    CarryTo(rail + "2");
    Drop();
    EXPECT_FALSE(oil->IsEmitting());
}

TEST_F(Gadgets, TheRemoteControlPointsAtTheRobot) {
    std::string rail = "Things/Rail/";
    auto remote = Take(rail + "3/Remote control");
    // The tilt is read from the pictures inside the remote, not from the remote's own transform.
    auto pictures = remote->Sprites();
    CarryTo(Place("Robot") + Vector2(-2, 2));
    Wait(1);
    EXPECT_LT(pictures->Scale().x * (Place("Robot/Antenna").x - pictures->WorldPosition().x), 10);
    EXPECT_GT(std::abs(DeltaAngle(0, pictures->LocalRotation())), 3);
    CarryTo(rail + "3");
    Drop();
    Wait(1);
    EXPECT_NEAR(DeltaAngle(0, pictures->LocalRotation()), 0, 1);
}

TEST_F(Gadgets, WhoHoldsTheMagnetHoldsNothingElse) {
    std::string magnet = "Things/Rail/4/Magnet", left = "Things/Floor/Assistant/Pictures/Left hand",
                right = "Things/Floor/Assistant/Pictures/Right hand";
    Put("Things/Floor/Battery", left);
    // Taking the magnet in one hand empties the other and switches off its collider, so nothing
    // can be put there until the magnet is back on the rail.
    Put(magnet, right);
    EXPECT_EQ(At<KTSocket>(left)->Count(), 0);
    EXPECT_FALSE(At<KTSocket>(left)->Collider()->Enabled());
    Put(right + "/Magnet", "Things/Rail/4");
    EXPECT_TRUE(At<KTSocket>(left)->Collider()->Enabled());
}

TEST_F(Gadgets, EverythingOnTheBoardAnswers) {
    std::string lamp = "Board/Lamp", stars = "Board/Night";
    EXPECT_TRUE(IsThere("Board/Lights"));
    EXPECT_FALSE(IsThere(lamp + "/On") || IsThere(stars + "/Stars"));
    for (auto& knob : {lamp, stars}) Touch(knob);
    Wait(1);
    EXPECT_FLOAT_EQ(At<SpriteRenderer>(lamp + "/On")->GetColor().a, 1);
    Touch(lamp);
    // The lamp is on at this point. The first tap fades it out; if the second counted too, it
    // would be on again when checked below.
    Touch(lamp);  // the lamp ignores taps while it fades
    Touch("Board/Propeller");
    Touch("Board/Valve");
    Touch("Things/Hatch");
    Touch("Board/Popper");
    Touch("Board/Popper");
    // Each tap makes its own burst, so two quick taps give two systems, and both have to clear
    // themselves away within 1.5 seconds.
    EXPECT_EQ(At("Board/Popper")->AllWithin<ParticleSystem>().size(), 2u);
    Wait(1.5f);
    EXPECT_EQ(At("Board/Popper")->AllWithin<ParticleSystem>().size(), 0u);
    EXPECT_FALSE(IsThere(lamp + "/On"));
    EXPECT_TRUE(IsThere(stars + "/Stars"));
    EXPECT_EQ(At<Animator>("Board/Propeller")->StateName(), "click");
    EXPECT_EQ(At<Animator>("Things/Hatch")->StateName(), "Open");
    EXPECT_TRUE(EffectOf("Board/Valve")->IsEmitting());

    auto shown = [] {
        int count = 0;
        // A mood counts as shown when its local y is below 1; the others wait higher up.
        for (auto* mood : At("Board/Mood/Moods")->transform->Children()) count += mood->LocalPosition().y < 1;
        return count;
    };
    // The tap comes after the check in each round, so the first round tests the mood shown before
    // anyone has touched it.
    for (int tap = 0; tap < 3; ++tap, Touch("Board/Mood")) EXPECT_EQ(shown(), 1);

    OpenAgain();
    EXPECT_EQ(At<Animator>("Things/Hatch")->StateName(), "Open");
    Touch("Things/Hatch");
    EXPECT_EQ(At<Animator>("Things/Hatch")->StateName(), "Close");
}

TEST_F(Gadgets, ClocksAndBallsRunUntilTheyAreStopped) {
    Touch("Alarm clock");
    Wait(1);
    EXPECT_TRUE(IsThere("Alarm clock/Rest")) << "it is wound up";
    Wait(1.3f);
    EXPECT_FALSE(IsThere("Alarm clock/Rest") && IsThere("Alarm clock/Left"));
    Touch("Alarm clock");
    Wait(0.5f);
    EXPECT_TRUE(IsThere("Alarm clock/Rest"));

    std::string balls = "Things/Bench/Balls/";
    // A ball counts as swinging beyond 3 degrees to either side, so slight movement is ignored.
    auto swings = [&](const char* ball) { return std::abs(DeltaAngle(0, Turn(balls + ball))) > 3; };
    // A touch right of the middle sets off ball 5. By 0.8 seconds the swing has passed to ball 1
    // at the other end, and 5 hangs still.
    Touch(Middle("Things/Bench/Balls") + Vector2(0.9f, 0));
    Wait(0.2f);
    EXPECT_TRUE(swings("5") && !swings("1"));
    Wait(0.6f);
    EXPECT_TRUE(swings("1") && !swings("5"));
    Wait(1);
    Touch("Things/Bench/Balls");
    Wait(1.3f);
    EXPECT_FALSE(swings("1") || swings("5"));
    Touch(Middle("Things/Bench/Balls") + Vector2(0.9f, 0));
    Wait(0.1f);
    // An ASSERT, because the check after the restart would prove nothing if the ball had not been
    // up in the first place.
    ASSERT_TRUE(swings("5"));
    OpenAgain();
    EXPECT_FALSE(swings("5")) << "it doesn't hang in the air";

    auto minute = [] { return Turn("Wall clock/Minute"); };
    float before = minute();
    Wait(2);
    // The minute hand turns 6 degrees a second, a full round in 60 seconds, and clockwise is
    // negative: two seconds give -12.
    EXPECT_NEAR(DeltaAngle(before, minute()), -12, 0.1f);
    Touch("Wall clock");
    Wait(0.3f);
    // By now 2.3 seconds have passed, which alone make about 13.8 degrees. More than 15 shows that
    // the tap moved the hand too.
    EXPECT_GT(std::abs(DeltaAngle(before, minute())), 15);
}

TEST_F(Gadgets, ABlueprintIsUnrolledOnTheWall) {
    std::string roll = "Things/Floor/Blueprint", wall = "Things/Wall for pictures/Blueprint";
    Put(roll, Place("Things/Wall for pictures") + Vector2(-8.2f, -1.5f));
    EXPECT_EQ(PictureOf(wall), "gadgets/blueprint");
    OpenAgain();
    EXPECT_EQ(PictureOf(wall), "gadgets/blueprint");
    Put(wall, Place("Things/Teleporter") + Vector2(0, -1.3f));
    // The picture depends on where the blueprint is: unrolled on the wall, also after a restart,
    // and a roll again once it lies on the floor.
    EXPECT_EQ(PictureOf(roll), "gadgets/blueprint_roll");
}

TEST_F(Gadgets, CandyPopsInTheMouth) {
    auto bangs = [] {
        int count = 0;
        for (auto* system : GameObject::FindAll<ParticleSystem>()) count += system->GetName() == "Bang(Clone)";
        return count;
    };
    EXPECT_EQ(bangs(), 0) << "nothing has gone";
    auto candy = Take("Things/Floor/Popping candy");
    CarryTo("Things/Floor/Assistant/Pictures/Mouth");
    // The reference is kept because the candy is still held here; the bang is counted before
    // Release and must be gone within 2 seconds after it.
    WaitUntil([&] { return !candy->IsMoving(); }, 6);
    EXPECT_EQ(bangs(), 1);
    Release();
    WaitUntil([&] { return bangs() == 0; }, 2);
}

TEST_F(Gadgets, NothingStandsOverTheEndOfTheBench) {
    std::string top = "Things/Bench/Top";
    for (float height : {0.6f, 0.f}) {  // it falls onto the bench, or is set down there
        // The path is looked up in each round, since in the second one the worm already lies on
        // the bench. Put down at -1.95, it has to end up at -1.5 both times.
        Put(PathOf("Worm"), Place(top) + Vector2(-1.95f, height));
        EXPECT_NEAR(At(top + "/Worm")->transform->LocalPosition().x, -1.5f, 0.1f) << height;
    }
}

TEST_F(Gadgets, AFlaskIsShakenAndASparklerBurnsOnAfterARestart) {
    std::string plate = "Things/Bench/Shaker/Plate", hand = "Things/Floor/Assistant/Pictures/Left hand";
    Put("Things/Floor/Flask", plate);
    Put("Things/Floor/Sparkler", hand);
    // Both rounds make the same checks, the first on things just put in place and the second on
    // what the restart brought back.
    for (int visit : {1, 2}) {
        SCOPED_TRACE("visit " + std::to_string(visit));
        float widest = 0;
        for (int frame = 0; frame < 30; ++frame, Frame::Advance())
            widest = std::max(widest, std::abs(DeltaAngle(0, Turn(plate + "/Flask"))));
        EXPECT_NEAR(widest, 12, 2);
        EXPECT_TRUE(EffectOf(plate + "/Flask/Bubbles")->IsEmitting());
        EXPECT_TRUE(EffectOf(hand + "/Sparkler/Sparks")->IsEmitting());
        OpenAgain();
    }
    Put(plate + "/Flask", Place("Things/Teleporter") + Vector2(0, -1.3f));
    // Off the plate the flask must stand exactly upright, whatever angle the shaking had reached.
    EXPECT_FLOAT_EQ(Turn("Things/Floor/Flask"), 0);
}

// The empty SetUp keeps the two rooms from opening, so each test can build its own scene and still
// use the helpers of Gadgets.
struct Rattle : Gadgets {
    void SetUp() override {}
};

TEST_F(Rattle, RocksAsItsHookHoldsIt) {
    Open(R"({"use": "Place", "name": "Hook", "at": [0, 3], "KTSocket": {"socketTag": "Home\\Plate"}},
            {"use": "Thing", "name": "Rattle", "picture": "toys/ball", "at": [-4, 1],
             "KTDraggableObject": {"socketTags": [{"socketTag": "Home\\Plate", "rotate": 90}]},
             "KTEOnReceiveRotation": {"mySockets": ["Home\\Plate"], "myAngle": 20, "myDuration": 0.4,
              "rotateOnHold": true}})");
    Put("Rattle", "Hook");
    // The start values lie outside the expected range, so the first frame replaces both. The hook
    // holds the toy at 90 degrees and myAngle 20 is the whole width of the swing: 10 to each side,
    // from 80 to 100.
    float lowest = 360, highest = 0;
    for (int frame = 0; frame < 40; ++frame, Frame::Advance()) {
        lowest = std::min(lowest, Turn("Hook/Rattle"));
        highest = std::max(highest, Turn("Hook/Rattle"));
    }
    EXPECT_NEAR(lowest, 80, 3);
    EXPECT_NEAR(highest, 100, 3);
}

TEST_F(Rattle, IsStillUntilItHasGrownBack) {
    Open(R"({"use": "Place", "name": "Hook", "at": [0, 3], "takes": "Home\\Plate", "children": [
                {"use": "Thing", "name": "Rattle", "picture": "toys/ball", "fits": ["Home\\Plate"],
                 "KTEOnReceiveRotation": {"mySockets": ["Home\\Plate"], "mySound": "bubbling"},
                 "KTEOnReceiveParticleSystem": {"mySockets": ["Home\\Plate"]},
                 "children": [{"name": "Sparks", "effect": "template:gadgets/Sparks"}]}]})");
    auto runs = [] { return IsHeard("bubbling") && EffectOf("Hook/Rattle/Sparks")->IsEmitting(); };
    EXPECT_TRUE(runs());
    FindThing("Rattle")->DestroyMe();
    Wait(1);
    // The effect is still looked up under the hook, so DestroyMe must leave the toy in the scene,
    // silent and without sparks, until it comes back within the next 31 seconds.
    EXPECT_FALSE(IsHeard("bubbling") || EffectOf("Hook/Rattle/Sparks")->IsEmitting());
    WaitUntil(runs, 31);
}

struct GadgetsBench : Visit {};

TEST_F(GadgetsBench, LetsTwoHatsRestAtItsEnd) {
    Open(R"({"use": "gadgets/Bench", "at": [0, 2.2]}, {"use": "wear/SunHat", "name": "First", "at": [-5, 0.6]},
            {"use": "wear/SunHat", "name": "Second", "at": [5, 0.6]})");
    // Both hats are aimed at the same point, to see that the second can rest there without being
    // made to glide away.
    for (auto* hat : {"First", "Second"}) Put(PathOf(hat), Place("Bench/Top") + Vector2(1.6f, 0.5f));
    auto hat = FindThing("Second");
    for (int frame = 0; frame < 10; ++frame, Frame::Advance()) EXPECT_FALSE(hat->IsGliding());
}

struct GadgetsScroller : Visit {};

TEST_F(GadgetsScroller, ShowsAllThingsAtOnePlaceWhereverTheyStand) {
    Open(R"({"use": "Button", "name": "Right", "at": [2, 1]},
            {"name": "Small", "scale": 0.5, "at": [0, 3], "children": [{"name": "One", "picture": "toys/ball"}]},
            {"name": "Far", "at": [5, 4], "children": [{"name": "Two", "picture": "toys/ball"}]},
            {"name": "Scroller", "KTEScroller": {"rightButton": "../Right",
             "objects": ["../Small/One", null, "../Far/Two"], "slideDistance": 2, "slideTime": 1}})");
    // Noted before the tap, because the first ball leaves this spot as soon as the slide begins.
    Vector2 middle = Place("Small/One");
    Touch("Right");
    Wait(0.3f);
    // During the slide the two are slideDistance apart in world units, although one parent is
    // scaled by 0.5 and the other stands elsewhere. The null between them in the list is passed
    // over by the same single tap.
    EXPECT_NEAR(Place("Far/Two").x - Place("Small/One").x, 2, 0.01f);
    Wait(1);
    EXPECT_LT(Distance(Place("Far/Two"), middle), 0.01f);
    EXPECT_FALSE(IsThere("Small/One"));
}

}  // namespace
