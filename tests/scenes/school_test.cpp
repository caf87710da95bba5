/*
 * Plays through the school's rooms as a player would and checks what is then to be seen. A test
 * opens a place, by name or from JSON, acts through the helpers inherited from Visit, lets time
 * pass and inspects objects by their paths. Paths change as things move from one holder to
 * another, so a step has to name a thing by where the step before left it. Many tests call
 * OpenAgain halfway, which separates what must outlast a restart from what must be reset. The
 * waits give animations, refills and games their time.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/garden/watering_can.h"
#include "engine/draw/renderer.h"
#include "engine/particles/particle_system.h"
#include "ui/gift_system.h"
#include "visit.h"

namespace {

struct SchoolTest : Visit {
    enum Hand { Left, Right };
    // Reads the hand's position at the moment of the call, so it has to be asked for again once
    // the person has moved. The person must be found under the given path with both hand sockets
    // filled in.
    static Vector2 HandOf(const std::string& person, Hand hand) {
        auto& hands = At<KTECharacterController>(person)->socketData;
        return (hand == Left ? hands.leftHand : hands.rightHand)->WorldPosition();
    }

    // Carries the thing to a point 0.2 below the hand and lets go there, so it is the ordinary
    // drop that has to find the hand. Both paths are resolved before the drop; afterwards the
    // thing's old path no longer fits if the hand has taken it.
    static void Give(const std::string& thing, const std::string& person, Hand hand = Left) {
        Take(thing);
        CarryTo(HandOf(person, hand) - Vector2(0, 0.2f));
        Drop();
    }

    // Searches by name alone, wherever the ball hangs in the scene, and the result is used as a
    // yes or no. This complements IsThere, which needs the full path.
    static GameObject* Ball(const std::string& name) { return GameObject::Find(name); }
};

TEST_F(SchoolTest, ALesson) {
    Open("Classroom");
    Put("Things/Floor/Clever pupil", "Things/Left desk/Seat");
    Put("Things/Floor/Sleepy pupil", "Things/Right desk/Seat");
    ASSERT_TRUE(IsThere("Things/Left desk/Seat/Clever pupil"));

    Touch("Things/Projector/Machine");
    Wait(2.5f);
    std::string slide = "Things/Projector/Slide", remote = "Things/Projector/Way of the remote/Remote/";
    ASSERT_TRUE(IsThere(slide));
    auto shown = [&] { return PictureOf(slide); };
    // A copy of the picture's name, to compare with later. Next must lead away from it and Last
    // back to it; one more Last from the first slide must show another one, which holds only if
    // the slides wrap round and there are at least two.
    auto firstSlide = shown();
    Touch(remote + "Next");
    EXPECT_NE(shown(), firstSlide);
    Touch(remote + "Last");
    EXPECT_EQ(shown(), firstSlide);
    Touch(remote + "Last");
    EXPECT_NE(shown(), firstSlide) << "it goes round";
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(IsThere(slide)) << "the lesson goes on";
    Touch(remote + "Voice");

    // The pencil is dropped back on the desk and not on the test, so the red mark must come from
    // merely holding it over the paper. Blue is checked as well because a mark of the wrong colour
    // would be a failure too.
    Take("Things/Teacher's desk/Top/Red pencil");
    CarryTo(Middle("Things/Test"));
    CarryTo("Things/Teacher's desk/Top");
    Drop();
    EXPECT_TRUE(IsThere("Things/Test/Red"));
    EXPECT_FALSE(IsThere("Things/Test/Blue"));

    std::string metronome = "Things/Music cabinet/Metronome";
    // DeltaAngle folds the angle round zero before the sign is dropped: an arm at 350 degrees
    // counts as 10 and not as 350. Without it, a small swing to one side would look like a huge
    // one, and the check for rest could fail near 360.
    auto slant = [&] { return std::abs(DeltaAngle(0, At(metronome + "/Arm")->transform->LocalEuler().z)); };
    Touch(metronome);
    WaitUntil([&] { return slant() > 10; }, 1);

    // The restart divides the lesson in two: seated pupils and marks on the test stay, while the
    // swinging metronome and the projected slide are back at rest.
    OpenAgain();
    EXPECT_LT(slant(), 1) << "it rests";
    EXPECT_TRUE(IsThere("Things/Left desk/Seat/Clever pupil"));
    EXPECT_TRUE(IsThere("Things/Test/Red")) << "a mark stays";
    EXPECT_FALSE(IsThere(slide));
    Touch("Things/Projector/Machine");
    WaitUntilThere(slide, 2.5f);  // the first tap after a restart switches it on
}

TEST_F(SchoolTest, ACrayonMarksInTheColourThatItShows) {
    // The name says nothing of a colour; only the picture does, and it is yellow. So the mark has
    // to follow the picture that this crayon was given. It is checked before the drop, since
    // holding the crayon over the test is enough.
    Open(R"({"use": "school/Test", "at": [4, 3]},
            {"use": "Crayon", "name": "Second crayon", "picture": "school/pencil_yellow", "at": [-4, 1]})");
    Take("Second crayon");
    CarryTo(Middle("Test"));
    EXPECT_TRUE(IsThere("Test/Yellow"));
    EXPECT_FALSE(IsThere("Test/Blue"));
    Drop();
}

TEST_F(SchoolTest, ADrawerKeepsWhatLiesInIt) {
    Open("Classroom");
    std::string drawer = "Things/Teacher's desk/Drawer";
    // Worked out afresh at each call because the knob travels with the drawer. A point stored
    // while it was shut would be more than 0.8 off after opening and the next tap could miss.
    auto knob = [&] { return Middle(drawer) + Vector2(0.72f, 0); };
    auto shut = Place(drawer);
    Touch(knob());
    Wait(0.5f);
    EXPECT_GT(Place(drawer).x, shut.x + 0.8f);
    // The drawer has to be open before the apple is put in. Afterwards the restart is tried in
    // both states, open and shut, and the apple is looked for only once the drawer has been opened
    // again.
    Put("Things/Floor/apple", drawer + "/Inside");
    ASSERT_TRUE(IsThere(drawer + "/Inside/apple"));
    OpenAgain();
    EXPECT_GT(Place(drawer).x, shut.x + 0.8f) << "as it was left";
    Touch(knob());
    Wait(0.5f);
    EXPECT_NEAR(Place(drawer).x, shut.x, 0.01f);
    OpenAgain();
    EXPECT_NEAR(Place(drawer).x, shut.x, 0.01f);
    Touch(knob());
    Wait(0.5f);
    EXPECT_TRUE(IsThere(drawer + "/Inside/apple"));
    Put(drawer + "/Inside/apple", OnFloor(9));
    EXPECT_TRUE(IsThere("Things/Floor/apple"));
}

TEST_F(SchoolTest, TheVolleyballIsNotLostWhileNobodyLooks) {
    // The player stays in the school hall while the sports hall is merely loaded beside it. Two
    // rounds of waiting and restarting give a ball left in play the chance to end up on the floor
    // there, which is where the last line looks.
    Open("School hall", {"Sports hall"});
    Wait(3);
    OpenAgain();
    Wait(3);
    OpenAgain();
    EXPECT_FALSE(IsThere("Sports hall/Things/Floor/Match volleyball"));
}

TEST_F(SchoolTest, VolleyballIsPlayedWheneverSomebodyLooks) {
    Open("Sports hall");
    std::string court = "Things/Court/";
    std::string girl = court + "Left place/Volleyball girl", boy = court + "Right place/Tennis boy";
    ASSERT_TRUE(IsThere(girl) && IsThere(boy));

    Wait(1);
    ASSERT_TRUE(IsThere(court + "Match volleyball")) << "they play when one comes in";
    // Both start beyond any place in the court, so the first sample replaces them. The loop then
    // samples 60 times at 0.05 seconds, which makes 3 seconds of play; a ball that only bounced on
    // one side would not spread over more than 4 units.
    float left = 99, right = -99;
    for (int i = 0; i < 60; ++i) {
        Wait(0.05f);
        left = std::min(left, Place(court + "Match volleyball").x);
        right = std::max(right, Place(court + "Match volleyball").x);
    }
    EXPECT_GT(right - left, 4) << "from one to the other, and back";
    OpenAgain();
    Wait(0.5f);
    ASSERT_TRUE(IsThere(court + "Match volleyball")) << "they go on after a restart";
    // Putting the ball on the floor changes its path, and the next line destroys it under that new
    // path. The game has to notice the loss: no ball may appear within the first second, but a new
    // one must come within the 32 that follow.
    Put(court + "Match volleyball", OnFloor(1));
    At<KTDraggableObject>("Things/Floor/Match volleyball")->DestroyMe();
    Wait(1);
    EXPECT_FALSE(IsThere(court + "Match volleyball")) << "it is still unseen";
    WaitUntilThere(court + "Match volleyball", 32);
}

TEST_F(SchoolTest, BadmintonAndTennisArePlayedOnTheSameCourt) {
    Open("Sports hall");
    std::string court = "Things/Court/", locker = "Things/Sports locker/";
    std::string girl = court + "Left place/Volleyball girl", boy = court + "Right place/Tennis boy";
    Wait(1);
    Touch(locker + "Door");
    Wait(1);
    // Each tap on the changer moves on by one game. The test goes round the whole circle:
    // volleyball to badminton, then tennis, then volleyball, and badminton once more at the end.
    Touch(court + "Changer");
    // Three frames are enough for the change to have begun but not to have ended, so moving the
    // teacher falls right into it.
    Frame::Advance(3);
    Put("Things/Floor/Sports teacher", OnFloor(1));  // nothing that happens now may disturb the change of the court
    Wait(1.5f);
    ASSERT_TRUE(IsThere(locker + "Badminton/Left/Badminton racket"));
    Put("Things/Floor/Match volleyball", OnFloor(0));  // the ball has fallen down
    Give(locker + "Badminton/Left/Badminton racket", girl);
    // The ball is looked for on the court and anywhere else, because a ball in flight need not
    // hang under the court. It may only come when both players hold a racket of the same game.
    EXPECT_FALSE(IsThere(court + "BADMINTONBALL") || Ball("BADMINTONBALL")) << "one racket is none";
    Give(locker + "Badminton/Right/Badminton racket", boy);
    ASSERT_TRUE(Ball("BADMINTONBALL"));

    Touch(court + "Changer");
    Wait(1.5f);
    EXPECT_FALSE(Ball("BADMINTONBALL"));
    // Here the rackets go into the right hands, whereas the badminton rackets went into the left
    // ones. The last step relies on this when it takes the tennis racket out of the boy's right
    // hand.
    Give(locker + "Tennis/Left/Tennis racket", girl, Right);
    Give(locker + "Tennis/Right/Tennis racket", boy, Right);
    ASSERT_TRUE(Ball("TENNISBALL"));
    OpenAgain();
    Wait(0.5f);
    EXPECT_TRUE(Ball("TENNISBALL"));
    // No time passes between moving the girl and the check, so the ball must vanish as soon as a
    // player has left the court.
    Put(girl, OnFloor(-6));
    EXPECT_FALSE(Ball("TENNISBALL")) << "nobody is there to play with";
    Touch(court + "Changer");
    // The restart interrupts the change from tennis to volleyball. The new game must have been
    // noted already when the door closed, and the locker has to come back open, since nobody would
    // be there to finish the animation.
    OpenAgain();  // while the locker's door is closed
    EXPECT_TRUE(IsThere(locker + "Volleyball"));
    EXPECT_TRUE(IsThere(locker + "Door/Open"));
    Touch(court + "Changer");
    WaitUntilThere(locker + "Badminton", 1.5f);
    Put(boy + "/Pictures/Right hand/Tennis racket", locker + "Badminton/Left");
    EXPECT_FALSE(IsThere(locker + "Badminton/Left/Tennis racket")) << "it would be gone with the next game";
}

TEST_F(SchoolTest, TreatsAreNeverEatenUpButSomeAreToBeWon) {
    Open("School yard", {"School hall"});
    std::string kiosk = "Things/Kiosk/", counter = kiosk + "Counter/";
    Touch(kiosk + "Stick");
    Wait(1);
    // The first lolly is left on the floor and the second is held to a mouth, so two places on the
    // stand are empty in different ways. Both must be filled again.
    Put(counter + "Sticks/1/Treats/1/Lolly", OnFloor(-1));
    Take(counter + "Sticks/1/Treats/2/Lolly");
    CarryTo(At<KTECharacterController>("Things/Floor/Ice-cream lady")->socketData.mouth->WorldPosition() -
            Vector2(0, 0.5f));
    Wait(4);  // until the lolly is eaten, and the next ones are there
    Drop();
    EXPECT_TRUE(IsThere("Things/Floor/Lolly")) << "nobody takes it back";
    EXPECT_TRUE(IsThere(counter + "Sticks/1/Treats/1/Lolly"));
    EXPECT_TRUE(IsThere(counter + "Sticks/1/Treats/2/Lolly"));
    Touch(kiosk + "On");
    Wait(1);
    EXPECT_TRUE(IsThere(counter + "Sticks/2/Treats/1/Mint lolly"));
    EXPECT_FALSE(IsThere(counter + "Sticks/1"));
    // The shutter tells whether a treat can be had: it is down for cones, which have not been won
    // yet, and up for doughnuts. With doughnuts chosen, the arrow must leave the lollies at their
    // second stick.
    Touch(kiosk + "Cone");
    EXPECT_TRUE(IsThere(kiosk + "Shutter"));
    Touch(kiosk + "Doughnut");
    EXPECT_FALSE(IsThere(kiosk + "Shutter"));
    Touch(kiosk + "On");
    EXPECT_TRUE(IsThere(counter + "Sticks/2")) << "the arrows belong to the lollies";

    auto& screen = KTGiftSystem::Instance();
    screen->ShowGiftScreen(99);
    Wait(1);
    auto bubbles = screen->gameObject->AllWithin<KTInterfaceButton>();
    // Finds the position of the cone prize among the objects on the screen. The same number then
    // picks the button, so this relies on buttons and objects standing in the same order.
    int won = 0;
    while (screen->spawnedObjects.at(won).object->name != "Cone surprise") ++won;
    for (int press = 0; press < 2; ++press) screen->PressedButton(bubbles.at(won), won);
    Wait(4);
    std::string cones = counter + "Cones/Cone surprise/";
    ASSERT_TRUE(IsThere(cones + "1/Cone")) << "it is shown at once";
    EXPECT_NEAR(Place(cones + "2").x, (Place(cones + "1").x + Place(cones + "3").x) / 2, 0.1f) << "side by side";
    // Taking a cone away has to bring a new one to the same place within 5 seconds. The new one
    // must lie in the interactive layer like any other thing that can be handled.
    Put(cones + "1/Cone", OnFloor(-1));
    WaitUntil([&] { return IsThere(cones + "1/Cone"); }, 5);
    EXPECT_EQ(At(cones + "1/Cone")->Get<SortingGroup>()->SortingLayer(), SortingLayers::Id("S_INTERACTIVE"));
    EXPECT_FALSE(IsThere(kiosk + "Shutter"));
    OpenAgain();
    EXPECT_TRUE(IsThere(cones + "1/Cone"));
    EXPECT_FALSE(IsThere(kiosk + "Shutter"));
}

TEST_F(SchoolTest, AnyOfThreeButtonsSilencesTheAlarm) {
    Open("School hall");
    // Adds up three flags, so 3 means that all alarms ring and 0 that all are silent. A partial
    // count of 1 or 2 would show that one alarm did not follow the others.
    auto ringing = [] {
        int count = 0;
        for (std::string side : {"Left", "Middle", "Right"})
            count += At<KTEClickObjectAnimation>("Things/" + side + " alarm")->isPlaying;
        return count;
    };
    Touch("Things/Middle alarm");
    EXPECT_EQ(ringing(), 3);
    OpenAgain();
    EXPECT_EQ(ringing(), 3) << "it doesn't stop by itself";
    Touch("Things/Right alarm");
    EXPECT_EQ(ringing(), 0);
}

TEST_F(SchoolTest, ALunchPlateIsWashedUp) {
    Open("School hall");
    // The food's path runs through the plate's place in the rack, so it can be found there only
    // after the plate has been put in.
    std::string washer = "Things/Dishwasher/", plate = washer + "Rack/Lunch plate",
                food = plate + "/Dish/Plate/Lunch noodles";
    Touch(washer + "Door");
    Wait(0.6f);
    Put("Things/Lunch table/Top/Lunch plate", washer + "Rack");
    ASSERT_TRUE(IsThere(food));
    Touch(Place(washer + "Door") + Vector2(1.2f, 1.8f));
    Wait(1);
    EXPECT_TRUE(IsThere(washer + "Panel/1"));
    Wait(3);
    // The noodles are still found by their path; only their sprites are switched off. That is why
    // IsThere is not asked here: the object has to survive so that the plate can be filled again.
    EXPECT_FALSE(At<KTDraggableObject>(food)->Sprites()->Active()) << "there will be more later";
    // The restart comes about 4 seconds into the washing. Afterwards the machine must stand at the
    // end of its programme, with the plate still in the rack, and not begin anew or stay locked.
    OpenAgain();  // before it has finished
    Wait(1);
    EXPECT_TRUE(IsThere(washer + "Panel/3")) << "it has opened by itself";
    EXPECT_TRUE(IsThere(plate));
}

TEST_F(SchoolTest, WhoeverClimbedOntoATakenDeskStandsThereAfterARestart) {
    Open("Classroom");
    std::string desk = "Things/Left desk/";
    // Both pupils are let go at the very same point. The first takes the free seat; the second
    // finds it taken and has to end up on the desk top.
    Put("Things/Floor/Clever pupil", Place(desk + "Top") + Vector2(0.5f, 3));
    ASSERT_TRUE(IsThere(desk + "Seat/Clever pupil"));
    Put("Things/Floor/Sleepy pupil", Place(desk + "Top") + Vector2(0.5f, 3));
    ASSERT_TRUE(IsThere(desk + "Top/Sleepy pupil"));
    // Freeing the seat before the restart sets the trap: when the scene is loaded, the pupil on
    // the desk must not slip into the seat that is now empty.
    Put(desk + "Seat/Clever pupil", OnFloor(-6));
    OpenAgain();
    Wait(0.5f);
    EXPECT_TRUE(IsThere(desk + "Top/Sleepy pupil"));
}

TEST_F(SchoolTest, WhoeverIsCarriedPastAChairStandsBehindTheCounter) {
    isSecondDay = false;  // then the place is found before the person has stood up
    Open("School hall");
    std::string place = "Things/Canteen/Behind the counter", pupil = place + "/Second helping";
    // The cook leaves first, so that the place is free for the pupil.
    Put(place + "/School cook", OnFloor(-3));
    Take("Things/Floor/Second helping");
    // The pupil is held over the seat but not dropped there. The sitting pose taken on the way
    // must be gone by the end, hence the check of the state and not just of the place.
    CarryTo("Things/Free chair/Seat");
    CarryTo(Place(place) - Vector2(0, 1.8f));
    Drop();
    WaitUntilThere(pupil, 1);
    EXPECT_EQ(At<KTECharacterController>(pupil)->charState(), CharState::Standing);
}

TEST_F(SchoolTest, FlowersGrowUnderALamp) {
    Open("Science room");
    std::string lamp = "Things/Grow lamp/", soil = lamp + "Pot/Flower pot/Soil";
    // The soil counts as awake when its collider is on, because only then can it be touched. It is
    // looked up anew at each call, which keeps the check usable after OpenAgain.
    auto isAwake = [&] { return At<Collider2D>(soil)->Enabled(); };
    EXPECT_FALSE(isAwake());
    Touch(lamp + "Lamp");
    EXPECT_TRUE(isAwake());
    // The tap on the soil comes before the seeds. The bag is then held 0.8 above it for 3 seconds
    // and put away before the plant is checked.
    Touch(soil + "/Soil");
    Take("Things/Floor/Seed bag");
    CarryTo(Place(soil) + Vector2(0, 0.8f));
    Wait(3);
    Drop();
    Wait(1);
    EXPECT_TRUE(At<KTESeedHole>(soil)->hasPlant);
    OpenAgain();
    EXPECT_TRUE(At<KTESeedHole>(soil)->hasPlant);
    EXPECT_TRUE(isAwake()) << "the lamp is still on";
    Touch(lamp + "Lamp");
    EXPECT_FALSE(isAwake());
}

TEST_F(SchoolTest, SeedsAndWaterNeverEnd) {
    Open("Science room");
    std::string lamp = "Things/Grow lamp/", soil = lamp + "Pot/Flower pot/Soil", floor = "Things/Floor/";
    Touch(lamp + "Lamp");
    Touch(soil + "/Soil");
    // Four rounds with the same bag and the same can. Each round has to leave both on the floor
    // again, since the next one takes them from there.
    for (int plant = 0; plant < 4; ++plant) {
        Put(floor + "Seed bag", Place(soil) + Vector2(0, 0.8f));
        Wait(4);
        ASSERT_TRUE(At<KTESeedHole>(soil)->hasPlant) << plant;
        Take(floor + "Watering can");
        CarryTo(Place(soil) + Vector2(0.9f, 0.3f));
        Wait(6);
        // The can goes under the pump while the plant grows, so one wait of 3 seconds serves both
        // the filling and the growing.
        CarryTo("Things/Laboratory pump/Below");
        Drop();
        Touch("Things/Laboratory pump/Handle");
        Wait(3);
        ASSERT_TRUE(At<KTESeedHole>(soil)->isGrown) << plant;
        Put("Things/Laboratory pump/Below/Watering can", OnFloor(9, 0.5f));
        EXPECT_TRUE(At<KTEWateringCan>(floor + "Watering can")->IsFilled());
        // Picks the flowers and lays them out by round, at x -8, -7, -6 and -5, so that those of
        // one round don't lie on those of another.
        for (auto* flower : At(soil + "/Plant")->AllWithin<KTDraggableObject>())
            Put(flower->gameObject->Path(), OnFloor(float(plant) - 8, 1));
        // Long enough for the plant to wither. The tap on what is left clears the soil, without
        // which the next round could not sow.
        Wait(121);
        Touch(soil + "/Dead");
        Wait(1);
    }
}

TEST_F(SchoolTest, BaseballEndsInAWindow) {
    Open("School yard", {"School hall"});
    std::string cracks = "Things/Broken window", far = "School hall/Things/Headmaster's broken window";
    auto isBroken = [&](const std::string& window) { return At<SpriteRenderer>(window)->Enabled(); };
    Give("Things/Floor/Bat", "Things/Floor/Batter");
    Give("Things/Floor/Glove", "Things/Floor/Pitcher");
    // The times build on each other: nothing is broken after 9 seconds, but the window is after
    // 11.5. Later waits are chosen against this: 15 seconds in another room and 12 with the
    // pitcher too far off would both be enough for a break if the game went on.
    Wait(9);  // two hits, which the pitcher catches
    EXPECT_FALSE(isBroken(cracks));
    Wait(2.5f);
    EXPECT_TRUE(isBroken(cracks));
    // One hit breaks the window in the yard and also the one in the headmaster's room, which lies
    // in the other place.
    EXPECT_TRUE(isBroken(far));
    OpenAgain();
    EXPECT_FALSE(isBroken(cracks)) << "mended over night";
    Wait(11.5f);
    EXPECT_TRUE(isBroken(cracks)) << "they go on after a restart";
    Wait(61);
    EXPECT_FALSE(isBroken(cracks));
    GoTo("School hall", 0);
    Wait(15);
    EXPECT_FALSE(isBroken(cracks)) << "nobody plays unseen";
    GoTo("School yard", 0);
    Wait(12.5f);
    EXPECT_TRUE(isBroken(cracks));
    UseAnotherApp();
    Wait(1);
    EXPECT_FALSE(isBroken(cracks)) << "mended meanwhile";
    Put("Things/Floor/Pitcher", OnFloor(-9));
    Wait(12);
    EXPECT_FALSE(isBroken(cracks)) << "too far away to play";
}

TEST_F(SchoolTest, ARobotIsBuilt) {
    Open("Robot workshop");
    std::string robot = "Things/Robot/";
    Put(robot + "Heads/1/Cat head", robot + "Head");
    Put(robot + "Hands/1/Claw hand", robot + "Left hand");
    ASSERT_TRUE(IsThere(robot + "Left hand/Claw hand"));
    // The hand is made for the right side, so on the left its x scale turns negative. Taking it
    // off must undo this, and the restart in between must neither lose the mirroring nor apply it
    // twice.
    EXPECT_LT(At(robot + "Left hand/Claw hand")->transform->LocalScale().x, 0) << "a right hand, mirrored";
    OpenAgain();
    ASSERT_TRUE(IsThere(robot + "Head/Cat head"));
    EXPECT_LT(At(robot + "Left hand/Claw hand")->transform->LocalScale().x, 0);
    EXPECT_TRUE(At<KTEObjectAnimation>(robot + "Head/Cat head")->isPlaying) << "it is still awake";
    Put(robot + "Hands/4/Bubble hand", robot + "Right hand");
    Wait(0.5f);
    EXPECT_TRUE(At(robot + "Right hand/Bubble hand")->Within<ParticleSystem>()->IsPlaying());

    Put(robot + "Left hand/Claw hand", OnFloor(-2));
    auto hand = At("Things/Floor/Claw hand");
    EXPECT_GT(hand->transform->LocalScale().x, 0);
    EXPECT_FALSE(hand->Get<KTEObjectAnimation>()->isPlaying);
    // The head socket holds one head. Putting the bulb head on has to send the cat head back to
    // its own shelf, and the glow must last exactly as long as the bulb head is worn.
    Put(robot + "Heads/3/171_others bulb head", robot + "Head");
    EXPECT_TRUE(IsThere(robot + "Heads/1/Cat head")) << "one head is enough";
    EXPECT_TRUE(At(robot + "Glow")->Within<ParticleSystem>()->IsPlaying()) << "it has an idea";
    Put(robot + "Head/171_others bulb head", robot + "Heads/3");
    EXPECT_FALSE(At(robot + "Glow")->Within<ParticleSystem>()->IsPlaying());
}

TEST_F(SchoolTest, AnAlchemistTriesEverything) {
    Open("Science room");
    std::string set = "Things/Alchemy/", bowl = set + "Bowl";
    Touch(set + "Burner");
    // Each entry gives the vial's place in the stand, its name and the particles it sets off. An
    // empty effect marks the colourful vial, which makes a rainbow blob and a rainbow picture in
    // place of particles.
    for (auto& [place, name, effect] :
         std::vector<std::tuple<std::string, std::string, std::string>>{{"Red", "Red vial", "Hearts"},
                                                                        {"Blue", "Blue vial", "Bubbles"},
                                                                        {"Green", "Green vial", "Smoke"},
                                                                        {"Yellow", "Yellow vial", "Stars"},
                                                                        {"Violet", "Violet vial", "violet sparks"},
                                                                        {"Many", "Colourful vial", ""}}) {
        Put(set + "Vials/" + place + "/" + name, bowl);
        Wait(1);
        EXPECT_TRUE(IsThere(set + (effect.empty() ? "Rainbow blob" : "Blob"))) << name;
        Wait(3.5f);
        if (effect.empty())
            EXPECT_TRUE(IsThere(set + "Rainbow/Picture"));
        else
            EXPECT_TRUE(At(set + "Reactions/" + effect)->Within<ParticleSystem>()->IsPlaying()) << name;
        // Cracks belong to the violet vial alone. As the colourful one comes after it, this also
        // shows that they are gone again by the next reaction.
        EXPECT_EQ(IsThere(set + "Cracks"), name == "Violet vial");
        // Empties the bowl for the next round and puts the vial back where its own path expects
        // it.
        Put(bowl + "/" + name, set + "Vials/" + place);
    }
    Put(set + "Vials/Red/Red vial", bowl);
    Wait(1);
    // Leaving the app must let the reaction go on, whereas the restart that follows ends it and
    // puts out the burner.
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(IsThere(set + "Blob"));
    OpenAgain();  // before it has finished
    EXPECT_FALSE(IsThere(set + "Blob"));
    Put(set + "Vials/Blue/Blue vial", Middle(bowl));       // the bowl is full, so the vial falls in front of the stand
    Touch(Place(set + "Burner") + Vector2(0.26f, 0.27f));  // on the knob
    Wait(1);
    EXPECT_TRUE(IsThere(set + "Blob")) << "one tap lights it again";
    Touch(set + "Burner");
    EXPECT_FALSE(IsThere(set + "Blob"));
}

TEST_F(SchoolTest, ACopiedVialReactsLikeItsOriginal) {
    Open("Science room");
    std::string set = "Things/Alchemy/";
    // The copy gets new identifiers before the restart, so that it is not saved under those of the
    // red vial. It has another name and another parent as well, so its reaction can depend on
    // neither.
    auto* copy = Instantiate(At(set + "Vials/Red/Red vial"), At("Things/Floor")->transform);
    KTIdentifier::AssignNewIDs(copy);  // as spawners do it
    copy->name = "Second vial";
    copy->transform->SetLocalPosition({4, 0.6f, 0});
    OpenAgain();
    Put("Things/Floor/Second vial", set + "Bowl");
    ASSERT_TRUE(IsThere(set + "Bowl/Second vial"));
    Touch(set + "Burner");
    Wait(1);
    EXPECT_TRUE(IsThere(set + "Blob"));
}

TEST_F(SchoolTest, AVolcanoErupts) {
    Open("Science room");
    std::string volcano = "Things/Volcano/";
    auto lava = [&] { return At(volcano + "Mouth/Lava")->Within<ParticleSystem>()->IsPlaying(); };
    auto flask = Take("Things/Floor/Science teacher/Pictures/Left hand/Lava flask");
    CarryTo(Middle(volcano + "Crater"));
    Wait(0.3f);
    // Over the crater the flask tilts to 80 degrees while it is still held, and letting go
    // elsewhere sets it upright again. The lava comes with a delay, so it is checked 2 seconds
    // later.
    EXPECT_NEAR(flask->LocalRotation(), 80, 1) << "it pours by itself";
    CarryTo(OnFloor(6));
    Drop();
    EXPECT_NEAR(flask->LocalRotation(), 0, 1);
    Wait(2);
    EXPECT_TRUE(lava());
    OpenAgain();
    // A restart ends the eruption and brings back the first picture of the mountain, ready for a
    // second eruption with the flask that now lies on the floor.
    EXPECT_FALSE(lava());
    EXPECT_TRUE(IsThere(volcano + "Mountain/0"));
    Take("Things/Floor/Lava flask");
    CarryTo(Middle(volcano + "Crater"));
    Wait(3);
    EXPECT_TRUE(lava()) << "and again";
    Drop();
    UseAnotherApp();
    Wait(1);
    EXPECT_FALSE(lava()) << "it is over when one comes back";
}

TEST_F(SchoolTest, HairStandsUpAndLiesDownAgain) {
    Open("Science room");
    std::string coil = "Things/Tesla coil";
    // Counts the pictures of raised hair over all persons. A renderer may have no sprite, so that
    // is tested before its name is read.
    auto standing = [] {
        int count = 0;
        for (auto* person : KTECharacterController::characters) {
            for (auto* picture : person->gameObject->AllWithin<SpriteRenderer>())
                count += picture->GetSprite() && picture->GetSprite()->GetName() == "school/hair_up";
        }
        return count;
    };
    Press(Middle(coil));
    Wait(0.5f);
    EXPECT_EQ(standing(), 3);
    Release();
    Wait(0.1f);
    EXPECT_EQ(standing(), 0);
    Press(Middle(coil));
    Wait(0.5f);
    // The restart comes while the finger still holds the coil, so the hair has had no release to
    // lie down at.
    OpenAgain();
    EXPECT_EQ(standing(), 0) << "nobody keeps it";
}

TEST_F(SchoolTest, ASkeletonDancesAtEveryTap) {
    // The dance has three frames of which only the first has a picture. Bones itself shows a drum,
    // which has to be hidden during the dance and return afterwards, even if the app is left or,
    // in the second round, restarted halfway.
    Open(R"({"use": "Machine", "name": "Bones", "at": [0, 2], "picture": "toys/drum", "children": [
                {"name": "Dance", "active": false, "KTEObjectAnimation": {"objects": ["1", "2", "3"], "frameSpeed": 0.4},
                 "children": [{"name": "1", "picture": "toys/drum"}, {"name": "2"}, {"name": "3"}]}],
             "KTCSchoolSkeletonAnim": {"animations": ["Dance"]}})");
    for (int tap = 0; tap < 3; ++tap) {
        Touch("Bones");
        UseAnotherApp();
        Wait(0.2f);
        EXPECT_TRUE(PictureOf("Bones").empty()) << "its still picture is hidden";
        if (tap == 1) OpenAgain();  // in the middle of a dance
        Wait(2);
        EXPECT_EQ(PictureOf("Bones"), "toys/drum");
    }
}

// Content that other people wrote may leave out some of the parts.
TEST_F(SchoolTest, PropsGoOnWithoutAllTheirParts) {
    // The listed references are set to null, so the clock and the projector have to run without
    // these parts. Both must still switch on with the first tap and off with the second.
    Open(R"({"use": "school/OwlClock", "at": [-4, 1],
             "KTCSchoolClock": {"leftWing": null, "rightWing": null, "rightEye": null, "hourIndicator": null}},
            {"use": "school/Projector", "at": [2, 0.5], "below": {"Machine": {
                "KTCSchoolProjector": {"whiteCanvas": null, "projectorController": null, "slide": null}}}})");
    auto minute = [] { return At("Owl clock/Minute")->transform->Euler().z; };
    for (bool isOn : {true, false}) {
        Touch("Owl clock");
        Touch("Projector/Machine");
        Wait(1.8f);
        EXPECT_EQ(IsThere("Projector/Machine/On"), isOn);
        // The clock's hand is compared with itself 0.3 seconds later: it must have moved while the
        // clock is on and stand still once it is off.
        float before = minute();
        Wait(0.3f);
        EXPECT_EQ(minute() != before, isOn);
    }
    // Nothing is checked after this; saving and loading the incomplete props without a failure is
    // the test.
    OpenAgain();
}

}  // namespace
