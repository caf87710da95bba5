/*
 * Plays through an aircraft the way a finger would: it touches, presses, drags and waits, then
 * checks which objects are there, where they are and who holds them. Most tests open finished
 * rooms by name, while others describe a small room in JSON to try one setting the finished rooms
 * may not have. The fixture below supplies the shared steps of a flight, and their order matters:
 * engine before lever, door before jump. Many tests reopen the rooms or switch to another app
 * halfway through a movement, since a saved state has to make sense even then.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/fire/fire.h"
#include "behaviours/vehicles/parachute.h"
#include "core/objects/share_item.h"
#include "engine/ui/canvas.h"
#include "heard.h"
#include "locations/airport/aircraft/flight.h"
#include "visit.h"

namespace {

// Steps that several tests share. Their paths begin with the name of a room, so a test may start
// the engine from the cockpit after it has boarded the cabin. They keep no state of their own:
// each looks its objects up afresh, which lets them work after the rooms were opened again.
struct Aircraft : Visit {
    // Boards an aircraft. People who leave it in the air come down in the sky, over the tower.
    void Board(const std::string& room) { OpenFirst(room, {"Cabin", "Cockpit", "Sky", "Control room"}); }

    // The same touch stops an engine that runs, so tests also call this to land.
    static void StartEngine() { Touch("Cockpit/Console/Engine"); }
    // Without a running engine the pull leaves the aircraft on the ground.
    static void PullLever() { Touch("Cockpit/Console/Speed lever"); }
    // The engine has to run before the lever is pulled. The wait at the end frees the lever for
    // the next step; a test that has its own long wait calls the first two steps alone.
    static void TakeOff() {
        StartEngine();
        PullLever();
        Wait(kFlight);
    }

    // The flag turns with the command and not with the end of the movement: it is true right after
    // the pull and false as soon as the engine is stopped, though the landing still goes on. Add a
    // wait where the flight or the landing must be over.
    static bool IsFlying() { return At<KTCAirportSpeedLever>("Cockpit/Console/Speed lever")->inAir; }
    static constexpr float kFlight = 5.5f;  // seconds until the lever is free again

    // Searches the list of all characters, because people change rooms and parents during a test
    // and a fixed path would soon be wrong. It throws when nobody has the name, so callers use the
    // result without a check for null.
    static KTECharacterController* Person(const std::string& name) {
        for (auto* person : KTECharacterController::characters)
            if (person->GetName() == name) return person;
        throw std::runtime_error(name + " is lost");
    }

    // The wait lets the door finish, so that the way out behind it can be used by the next step.
    static void TouchDoor() {
        Touch("Cabin/Entrance/Door");
        Wait(2.5f);
    }

    // Carries someone to the entrance and holds him there for a while before the release. It
    // doesn't check where he ends up, as that depends on the door and the flight: tests also use
    // it with a shut door and on the ground, where he must stay in the cabin. The path is asked
    // for at the last moment, since he may have another parent by now.
    static void HoldIntoDoor(const std::string& person) {
        GoTo("Cabin", Place("Cabin").x);
        Take(Person(person)->gameObject->Path());
        CarryTo(Place("Cabin/Entrance") + Vector2(0, 0.1f));
        Wait(1.2f);
        Release();
        Wait(1);
    }

    // Needs an aircraft in the air and an open door. When it succeeds, the camera is in the sky
    // and no longer in the cabin. A failed ASSERT_EQ leaves only this helper, and the test that
    // called it runs on.
    static void JumpOut(const std::string& person) {
        HoldIntoDoor(person);
        ASSERT_EQ(Room(), "Sky") << person;
        EXPECT_FALSE(At<Canvas>("OverlayCanvas")->Enabled()) << "the menus are away";
    }
};

TEST_F(Aircraft, TakesOffAndLands) {
    Board("Cockpit");
    PullLever();
    EXPECT_FALSE(IsFlying()) << "the engine is off";
    StartEngine();
    Vector2 lever = Middle("Cockpit/Console/Speed lever");
    Press(lever);
    // The finger rests on the lever for nine moves of a second each, swinging by 0.1. That is
    // longer than the 5.5 seconds after which the lever is free again, so a lever that answered a
    // resting finger twice would have time to do so.
    for (int second = 0; second < 9; ++second) Move(lever + Vector2(second % 2 ? 0.1f : 0, 0), 30);
    Release();
    EXPECT_TRUE(IsFlying()) << "a finger that stays on the lever pulls it once";
    EXPECT_TRUE(IsThere("Console/Sign/Down"));
    StartEngine();
    EXPECT_FALSE(IsFlying()) << "it lands before the engine stops";
    // Together 8.5 seconds from the stop of the engine. Three alone are too few, as the next test
    // shows: the lever is still out of reach then.
    Wait(3);
    Wait(kFlight);
    EXPECT_TRUE(IsThere("Console/Sign/Up"));
    EXPECT_TRUE(IsThere("Console/Halo"));
}

// Engine and lever recover separately. Three seconds after the stop the engine runs again, but the
// lever stays blocked until the landing is over, and only then does a pull take off once more.
TEST_F(Aircraft, TheEngineCanStartAgainWhileItLands) {
    Board("Cockpit");
    TakeOff();
    StartEngine();  // it runs: this stops it
    ASSERT_FALSE(IsFlying());
    Wait(3);
    StartEngine();
    EXPECT_TRUE(At<KTCAirportSpeedLever>("Cockpit/Console/Speed lever")->engine);
    EXPECT_FALSE(CanTouch("Cockpit/Console/Speed lever")) << "first it lands";
    Wait(kFlight);
    PullLever();
    EXPECT_TRUE(IsFlying());
}

TEST_F(Aircraft, TheWindGrowsWhileTheEmergencyDoorOpens) {
    Board("Cockpit");
    TakeOff();
    // Finds the wind by its clip among the sounds that play, wherever its object is. Silence and a
    // sound that doesn't play both give 0, so the last check in the loop accepts either.
    auto volume = [] {
        for (auto* sound : GameObject::FindAll<KTAudioController>())
            if (sound->IsPlaying() && sound->Source()->clip->name == "aircraft/wind") return sound->Volume();
        return 0.f;
    };
    // The second round shows that shutting the door resets the sound: it must grow from a low
    // volume again and not start at the full one.
    for (int time = 0; time < 2; ++time) {
        Touch("Cockpit/Emergency exit/Door");
        WaitUntil([&] { return volume() > 0; }, 2);
        // Checked as soon as the wind is heard: a sound that began at full volume would fail here,
        // while one that grows reaches 1 in the next 1.2 seconds.
        EXPECT_LT(volume(), 0.5f);
        Wait(1.2f);
        EXPECT_FLOAT_EQ(volume(), 1);
        Touch("Cockpit/Emergency exit/Door");
        Wait(2.5f);
        EXPECT_EQ(volume(), 0);
    }
}

TEST_F(Aircraft, DoorLeadsToTheGateOrIntoTheSky) {
    Board("Cabin");
    EXPECT_FALSE(IsThere("Entrance/Way out"));
    TouchDoor();
    EXPECT_TRUE(IsThere("Entrance/Way out/To the gate"));
    // The door is still open here. Taking off shuts it and hides the way out, so the next touch
    // opens it anew, this time into the sky.
    TakeOff();
    EXPECT_FALSE(IsThere("Entrance/Way out")) << "nobody takes off with an open door";
    TouchDoor();
    EXPECT_TRUE(IsThere("Entrance/Way out/Into the sky"));
    EXPECT_FALSE(IsThere("Entrance/Way out/To the gate"));
}

// Here the airport isn't among the rooms that are opened, so whoever jumps comes down in the sky
// room and stays there.
TEST_F(Aircraft, WhoLeavesItInTheAirComesDownByParachute) {
    Board("Cabin");
    std::string boy = "Holidaymaker";
    TakeOff();
    GoTo("Cabin", Place("Cabin").x);
    EXPECT_FALSE(IsThere("Down to the apron")) << "the ground is far below";
    // The same gesture is made twice, first with the door shut and then with it open, so that the
    // door alone makes the difference.
    HoldIntoDoor(boy);
    ASSERT_EQ(Room(), "Cabin") << "the door is shut";
    TouchDoor();
    HoldIntoDoor(boy);
    ASSERT_EQ(Room(), "Sky");
    EXPECT_TRUE(Person(boy)->gameObject->Within<KTEParachuteFixer>());
    float height = Person(boy)->WorldPosition().y;
    // After three seconds he must have sunk by more than 1 but still be above 2. Both limits
    // matter: they prove that the rooms are opened again in the middle of his fall.
    Wait(3);
    EXPECT_LT(Person(boy)->WorldPosition().y, height - 1);
    EXPECT_GT(Person(boy)->WorldPosition().y, 2);
    OpenAgain();
    EXPECT_EQ(RoomOf(Person(boy)), "Sky");
    EXPECT_LT(Person(boy)->WorldPosition().y, 2) << "nobody hangs in the air";
    // He is carried back from the sky to the cabin and set down 7 to the left of its middle. After
    // the reopening the aircraft is on the ground, so the open door no longer drops him into the
    // sky.
    Take(Person(boy)->gameObject->Path());
    GoTo("Cabin", Place("Cabin").x);
    CarryTo(Place("Cabin") + Vector2(-7, 0.6f));
    Drop();
    TouchDoor();
    HoldIntoDoor(boy);
    EXPECT_EQ(RoomOf(Person(boy)), "Cabin") << "it stands on the ground";
}

TEST_F(Aircraft, NobodyLeavesItWhileItBurns) {
    OpenRooms({"Cabin", "Cockpit", "Sky", "Airport"});
    std::string fuses = "Cockpit/Fuse box/";
    StartEngine();
    PullLever();
    // Five touches cut the wire, and a cut wire that nobody mends catches fire within the 13
    // seconds that follow. The same wait covers the take-off, which needs 5.5, so no other wait is
    // needed before the door.
    for (int tap = 0; tap < 5; ++tap) Touch(fuses + "Touch");
    Wait(13);
    ASSERT_TRUE(At<KTEFire>(fuses + "Fire")->IsBurning());
    GoTo("Cabin", Place("Cabin").x);
    TouchDoor();
    // The jump itself succeeds. What must not happen is that the fire burns on behind it: by the
    // time he is in the sky, the flames are out and the wire is whole.
    JumpOut("Holidaymaker");
    EXPECT_FALSE(At<KTEFire>(fuses + "Fire")->IsBurning()) << "it is put out first";
    EXPECT_TRUE(IsThere(fuses + "Wire"));
}

// They arrive wherever the camera looks by then, and whatever fingers do meanwhile.
TEST_F(Aircraft, WhoJumpsArrivesAtTheAirport) {
    // With the airport among the rooms, a jump goes on from the sky to there.
    OpenRooms({"Cabin", "Cockpit", "Sky", "Airport"});
    TakeOff();
    GoTo("Cabin", Place("Cabin").x);
    TouchDoor();

    JumpOut("Holidaymaker");
    Vector2 inTheSky = Person("Holidaymaker")->WorldPosition();
    // Drags a finger from just above him down and to the side while he hangs in the air. His
    // height must not follow it.
    Press(inTheSky + Vector2(0, 1));
    Move(inTheSky + Vector2(4, -3), 20);
    Release();
    EXPECT_GT(Person("Holidaymaker")->WorldPosition().y, 3) << "nobody is pulled out of the sky";
    Wait(7.8f);
    ASSERT_EQ(Room(), "Airport");
    EXPECT_GT(Person("Holidaymaker")->WorldPosition().y, 3) << "he comes down there";
    WaitUntil([&] { return Person("Holidaymaker")->WorldPosition().y < 1.5f; }, 4);

    JumpOut("Film star");
    // Takes people from the menu and stands them in a row after the film star has jumped, so the
    // landing meets places that were free before. Measured from the middle of the room the row
    // goes 8, 6.4, 4.8 and so on to the left, and it ends about 8 on the other side.
    float crowd = Place("Airport").x + 8;
    for (auto* person : KTECharacterController::characters) {
        if (!person->IsInMenu() || crowd <= Place("Airport").x - 8) continue;
        person->Visibility()->SetWorldPosition({crowd, 0.6f});
        crowd -= 1.6f;
    }
    Wait(14);
    EXPECT_EQ(RoomOf(Person("Film star")), "Airport") << "the only free place is at its other end";
    EXPECT_GT(Distance(Person("Film star")->WorldPosition(), Person("Holidaymaker")->WorldPosition()), 1);
    JumpOut("Flight attendant");
    // The player leaves during the jump, and the app even goes into the background. The jump has
    // to finish without him: the camera stays in the control room, but the attendant still arrives
    // at the airport, as the loop at the end checks.
    GoTo("Control room", 0);
    UseAnotherApp();
    GoTo("Control room", 0);
    Wait(12);
    EXPECT_EQ(Room(), "Control room") << "nobody is fetched from where he went";
    auto saved = Person("Flight attendant")->Get<KTShareItem>()->ThingsTakenSinceSave();
    EXPECT_TRUE(saved.empty()) << "the parachute was only lent";
    // Reopened right after the jump, so nothing is left of the fall to wait for. All four must
    // stand near the ground, and each is taken by his present path to show that a finger can still
    // lift him.
    JumpOut("Pianist");
    OpenAgain();
    for (auto* name : {"Holidaymaker", "Film star", "Flight attendant", "Pianist"}) {
        EXPECT_EQ(RoomOf(Person(name)), "Airport") << name;
        EXPECT_LT(Person(name)->WorldPosition().y, 1.9f) << name;
        Take(Person(name)->gameObject->Path());
        Drop();
    }
}

TEST_F(Aircraft, WhoSitsLiesDownWithTheSeat) {
    Board("Cabin");
    // Two kinds of seats are compared. The window seat has one button for both ways and moves its
    // guest between Seat and Bed; the first class seat has a button for each way and swaps its
    // parts Sitting and Lying. In both the guest has to change his parent along with the seat, and
    // a reopened room must find him lying.
    std::string seat = "Things/Window seat/";
    Touch(seat + "Button");
    Wait(1);
    EXPECT_TRUE(IsThere(seat + "Bed/Pianist"));
    EXPECT_TRUE(IsThere(seat + "Blanket"));
    Put("Things/Floor/Film star", "Things/First class seat/Sitting/Seat");
    Touch("Things/First class seat/Panel/Lie");
    Wait(1);
    OpenAgain();
    EXPECT_TRUE(IsThere(seat + "Bed/Pianist"));
    EXPECT_TRUE(IsThere(seat + "Blanket"));
    EXPECT_TRUE(IsThere("Things/First class seat/Lying/Mattress/Film star"));
    Touch(seat + "Button");
    Touch("Things/First class seat/Panel/Sit");
    Wait(1);
    EXPECT_TRUE(IsThere(seat + "Seat/Pianist"));
    EXPECT_TRUE(Person("Pianist")->visualData.AreEyesOpen());
    EXPECT_FALSE(IsThere(seat + "Blanket"));
    EXPECT_TRUE(IsThere("Things/First class seat/Sitting/Seat/Film star"));
}

TEST_F(Aircraft, WhoSitsJustOutOfSightLiesDownWithTheSeat) {
    Board("Cabin");
    std::string seat = "Cabin/Things/Window seat/";
    // Once the camera is away, the pianist waits in the menu, so the seat has to move someone who
    // isn't in his place. Back in the cabin he must come out in the bed, where a finger can reach
    // him.
    GoTo("Cockpit", 0);
    Wait(2);
    auto button = At<KTClickableObject>(seat + "Button");  // may be in sight when the person isn't
    button->PointerDown(button->WorldPosition());
    button->PointerUp(button->WorldPosition());
    Wait(2);
    EXPECT_TRUE(Person("Pianist")->IsInMenu()) << "the bed is out of sight, too";
    GoTo("Cabin", 0);
    Wait(1);
    ASSERT_TRUE(IsThere(seat + "Bed/Pianist"));
    EXPECT_TRUE(TouchPlaceOf(At<KTDraggableObject>(seat + "Bed/Pianist").get()));
}

// The bed is 0.4 + 200 = 200.4 above the chair until it is needed. The sleeper must end up below
// 3, so the chair has to bring the bed down and not merely change his parent.
TEST_F(Aircraft, APlaceToLieMayWaitFarAbove) {
    Open(R"({"name": "Chair", "at": [0, 0.6],
             "KTCAirportReclinerChair": {"clickable": "Button", "socketSit": "Seat", "socketSleep": "Couch/Bed"},
             "children": [
                {"use": "Seat"},
                {"name": "Couch", "at": [-1, 0.4], "children": [
                    {"use": "Place", "name": "Bed", "at": [0, 200], "takes": "Default\\CharSleepAreaLeft",
                     "BoxCollider2D": {"size": [3.6, 1.4]}}
                ]},
                {"use": "Button", "at": [1.5, 0.6]}
             ]},
            {"use": "people/Person", "name": "Sleeper", "at": [3, 0.6]})");
    Put("Sleeper", "Chair/Seat");
    Touch("Chair/Button");
    Wait(1);
    EXPECT_LT(Place("Chair/Couch/Bed/Sleeper").y, 3);
}

TEST_F(Aircraft, NothingVanishesWithASeat) {
    Board("Cabin");
    std::string seat = "Things/First class seat/", thing = "Sandwich";
    Put("Things/Floor/" + thing, seat + "Sitting/Seat/Surface");
    ASSERT_TRUE(IsThere(seat + "Sitting/Seat/Surface/" + thing));
    // Kept as a reference, because the path through Sitting is no longer right once the seat lies
    // flat.
    Ref<GameObject> sandwich = At(seat + "Sitting/Seat/Surface/" + thing);
    Touch(seat + "Panel/Lie");
    Wait(2);
    // A thing that stayed on the folded seat would be hidden with it. The sandwich must remain
    // active and come to rest lower than the mattress, and the seat must take a guest afterwards.
    EXPECT_TRUE(sandwich->ActiveInHierarchy());
    EXPECT_LT(sandwich->transform->Position().y, Place(seat + "Lying/Mattress").y);
    Touch(seat + "Panel/Sit");
    Wait(1);
    Put("Things/Floor/Film star", seat + "Sitting/Seat");
    EXPECT_TRUE(IsThere(seat + "Sitting/Seat/Film star"));
}

TEST_F(Aircraft, MaskIsForWhoSitsBelowIt) {
    Board("Cabin");
    // A mask can be in three places: stowed in Set/Holder, hanging free directly in the set, or
    // worn by a person. The checks below tell them apart by path alone.
    std::string set = "Things/Oxygen 1/", seat = "Things/Window seat/Seat/", worn = seat + "Pianist/Pictures/Mask/Mask";
    Touch(set + "Door");
    Wait(0.3f);
    UseAnotherApp();  // while the mask comes down
    Wait(2);
    Put(set + "Mask", "Things/Floor/Holidaymaker/Pictures/Mask");
    EXPECT_TRUE(IsThere(set + "Mask")) << "he stands";
    Put(set + "Mask", seat + "Pianist/Pictures/Mask");
    ASSERT_TRUE(IsThere(worn));
    OpenAgain();
    ASSERT_TRUE(IsThere(worn));
    UseAnotherApp();
    Wait(1);
    ASSERT_TRUE(IsThere(worn));
    // When the camera leaves, the pianist goes to the menu and the mask goes back to its set. When
    // the camera returns, he must have it on again without any touch.
    GoTo("Cockpit", Place("Cockpit").x);
    WaitUntilThere("Cabin/" + set + "Mask", 1.5f);  // he waits in the strip without it
    GoTo("Cabin", Place("Cabin").x);
    Wait(1);
    ASSERT_TRUE(IsThere(worn));
    // The mask belongs to the seat's place and not to the person, so it returns as soon as he is
    // moved to the floor.
    Put(seat + "Pianist", OnFloor(-7));
    Wait(1);
    EXPECT_TRUE(IsThere(set + "Mask"));
    auto saved = Person("Pianist")->Get<KTShareItem>()->ThingsTakenSinceSave();
    EXPECT_TRUE(saved.empty()) << "the other app would show him with another mask";
    // A short pull up and to the side, by 0.3 and 0.5, sends the hanging mask back into its
    // holder.
    Put(set + "Mask", Place(set + "Mask") + Vector2(0.3f, 0.5f));
    Wait(2);
    EXPECT_TRUE(IsThere(set + "Set/Holder/Mask"));
    Touch(set + "Door");
    OpenAgain();  // while the mask comes down again
    EXPECT_TRUE(IsThere(set + "Mask"));
}

TEST_F(Aircraft, AnOpenDoorIsShutAfterARestart) {
    Open(R"({"use": "Button", "name": "Door", "at": [0, 3], "KTIdentifier": {}, "TransformSaver": {},
             "KTCAirportEmergencyDoor": {"movePos": 4, "particles": "Wind"},
             "children": [{"name": "Handle"}, {"name": "Wind", "KTCAirportStartAllParticles": {}}]})");
    auto place = [] { return At("Door")->transform->LocalPosition().x; };
    Touch("Door");
    Wait(2.5f);
    ASSERT_NEAR(place(), 4, 0.01f);
    // Going to another app saves the room while it goes on. The saved door is shut, at 0, but the
    // one on the screen has to stay at 4, or it would jump under the player's eyes.
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_NEAR(place(), 4, 0.01f) << "only the saved one is shut";
    OpenAgain();
    EXPECT_NEAR(place(), 0, 0.01f);
}

TEST_F(Aircraft, AMaskWithoutAHolderHangsFree) {
    Open(R"({"name": "Hang", "at": [0, 3]},
            {"use": "Thing", "name": "Mask", "at": [0, 3], "picture": "tools/oxygen_mask",
             "KTCAirportOxygenDraggable": {"maxPoints": "../Hang"}})");
    // Hang is at 3, so the mask is let go once 2 below it and once 1 above it, each time 2 to the
    // right. It must come back from both sides although it names no holder.
    for (float height : {1.f, 4.f}) {
        Put("Mask", Place("Hang") + Vector2(2, height - 3));
        Wait(1);
        EXPECT_NEAR(Distance(FindThing("Mask")->WorldPosition(), Place("Hang")), 0, 0.1f) << height;
    }
}

TEST_F(Aircraft, AMaskFallsAndReturnsFromHighUp) {
    Open(R"({"name": "High", "at": [1, 4.5]},
            {"name": "Set", "at": [0, 4], "KTIdentifier": {}, "children": [
                {"use": "Place", "name": "Holder", "takes": "Aircraft\\Oxygen mask", "BoxCollider2D": {"size": [0.9, 0.9]},
                 "KTCAirportOxygenMask": {"o2Set": "..", "o2SetTopPos": 4, "o2SetBotPos": 3},
                 "children": [
                    {"use": "Thing", "name": "Mask", "picture": "tools/oxygen_mask", "fits": ["Aircraft\\Oxygen mask"],
                     "KTCAirportOxygenDraggable": {"ownerSocket": "..", "maxPoints": "../../../High"}}
                 ]}
            ]})");
    std::string holder = "Small room/Things/Set/Holder/Mask";
    // The mask is let go well below High, which is at 4.5, and must still be low after the rooms
    // are opened again. The second time it is let go above that point, at 5.8, and has to find its
    // own way into the holder. Its path is asked for anew, as it may have left the holder.
    Put("Set/Holder/Mask", Vector2(1.5f, 1.5f));
    Wait(1);
    OpenAgain();
    EXPECT_LT(FindThing("Mask")->WorldPosition().y, 2);
    Put(PathOf("Mask"), Vector2(0.5f, 5.8f));
    WaitUntil([&] { return PathOf("Mask") == holder; }, 2);
}

TEST_F(Aircraft, AttendantAnswersCalls) {
    Board("Cabin");
    OpenAgain();
    // Both calls light the one lamp in the galley, and a single touch there has to answer them
    // together.
    for (const char* call : {"Things/Oxygen 1/Call", "Things/Oxygen 2/Call"}) Touch(call);
    EXPECT_TRUE(IsThere("Things/Oxygen 2/Call/On"));
    WaitUntilThere("Galley light/On", 1);
    Touch("Galley light");
    EXPECT_FALSE(IsThere("Things/Oxygen 1/Call/On"));
    EXPECT_FALSE(IsThere("Things/Oxygen 2/Call/On"));
    Wait(1);
    EXPECT_TRUE(IsThere("Galley light/Off"));
}

TEST_F(Aircraft, BlindMovesWhileItsButtonIsHeld) {
    Board("Cabin");
    float up = Place("Window 2/Blind").y;
    // The second number is how long the finger stays. After 0.3 seconds the blind has moved a
    // little, and it must stand still, to the exact value, once the finger is gone.
    Touch("Window 2/Down", 0.3f);
    float half = Place("Window 2/Blind").y;
    EXPECT_LT(half, up - 0.2f);
    Wait(1);
    EXPECT_EQ(Place("Window 2/Blind").y, half);
    // Three seconds each way are more than the way needs. The blind ends where it began, so it
    // stops at its upper end and doesn't run past it.
    Touch("Window 2/Down", 3);
    Touch("Window 2/Up", 3);
    EXPECT_FLOAT_EQ(Place("Window 2/Blind").y, up);
}

TEST_F(Aircraft, WireIsMendedBeforeItBurnsOrPutOut) {
    Board("Cockpit");
    std::string box = "Fuse box/";
    auto fire = At<KTEFire>(box + "Fire");
    // The fifth touch cuts the wire and a sixth mends it. Mended in time, it must not burn in the
    // 12 seconds after that; left cut, it burns after 13.
    for (int tap = 0; tap < 5; ++tap) Touch(box + "Touch");
    EXPECT_TRUE(IsThere(box + "Cut wire"));
    Touch(box + "Touch");
    EXPECT_TRUE(IsThere(box + "Wire"));
    Wait(12);
    EXPECT_FALSE(fire->IsBurning());
    for (int tap = 0; tap < 5; ++tap) Touch(box + "Touch");
    Wait(13);
    ASSERT_TRUE(fire->IsBurning());
    Touch(box + "Touch");
    EXPECT_TRUE(IsThere(box + "Cut wire")) << "first the fire";
    Take("Things/Floor/Extinguisher");
    // The extinguisher is held 0.9 beside the fire for four seconds. Only then does a touch mend
    // the wire, which the flames prevented before.
    CarryTo(Place(box + "Fire") + Vector2(0.9f, 0));
    Wait(4);
    Drop();
    EXPECT_FALSE(fire->IsBurning());
    Touch(box + "Touch");
    EXPECT_TRUE(IsThere(box + "Wire"));
    Wait(61);
    EXPECT_TRUE(IsThere(box + "Cut wire")) << "it comes loose again";
}

// Content may keep fingers away from what has no use at the beginning.
TEST_F(Aircraft, WhatCantBeTouchedAtFirstIsReadyInTime) {
    // Each control that starts with its collider off has a partner that gives it a use: a call
    // wakes Answer, the handle frees the door, a shut hatch frees its handle, and lying down frees
    // Sit. The partner has to switch the collider on, or the control would stay dead.
    Open(R"({"use": "Button", "name": "Answer", "at": [-7, 3], "BoxCollider2D": {"enabled": false},
             "KTEClickObjectAnimation": {"objects": ["Dark", "Lit"], "loop": true},
             "KTCAirportStuwardessAnswerBtn": {"btns": ["../Call"]},
             "children": [{"name": "Dark"}, {"name": "Lit", "active": false}]},
            {"use": "Button", "name": "Call", "at": [-7, 1.5],
             "KTCAirportStuwardessCallBtn": {"btn": "../Answer", "turnedOnSprite": "On", "turnedOffSprite": "Off"},
             "children": [{"name": "On", "KTIdentifier": {}}, {"name": "Off", "KTIdentifier": {}}]},
            {"name": "Panel", "at": [-3, 3], "children": [
                {"use": "Button", "name": "Door", "BoxCollider2D": {"enabled": false},
                 "KTCAirportAirplaneDoor": {"handle": "../Handle", "closedXPos": -3, "openXPos": -4}},
                {"use": "Button", "name": "Handle", "at": [0, -1.5],
                 "KTCAirportAirplaneDoorHandle": {"door": "../Door", "exitSign": "../Sign"}},
                {"name": "Sign"}
            ]},
            {"use": "Button", "name": "Old call", "at": [-5, 1.5], "BoxCollider2D": {"enabled": false},
             "KTCAirportStuwardessCallBtn": {"btn": "../Answer", "isOn": true}},
            {"name": "Hatch", "at": [-1, 3], "children": [
                {"use": "Button", "name": "Door",
                 "KTCAirportAirplaneDoor": {"handle": "../Handle", "closedXPos": -1, "openXPos": -1, "isOpen": true}},
                {"use": "Button", "name": "Handle", "at": [0, -1.5], "BoxCollider2D": {"enabled": false},
                 "KTCAirportAirplaneDoorHandle": {"door": "../Door", "isOpen": true}}
            ]},
            {"use": "aircraft/FirstClassSeat", "at": [2, 0.6], "below": {"Panel/Sit": {"BoxCollider2D": {"enabled": false}}}})");
    Touch("Call");
    ASSERT_TRUE(IsThere("Call/On"));
    Touch("Answer");
    EXPECT_TRUE(IsThere("Call/Off"));
    // This call was on from the start and has no pictures. Answering must reach it through the
    // button they share, so that it can be used again.
    EXPECT_TRUE(CanTouch("Old call"));
    Touch("Answer");
    Wait(0.5f);
    EXPECT_FALSE(IsThere("Answer/Lit")) << "nobody calls";

    // The handle unlocks the panel first. The door then slides from -3 to -4, a way of 1, of which
    // more than 0.5 must show.
    Touch("Panel/Handle");
    Wait(1.2f);
    float shut = Place("Panel").x;
    Touch("Panel/Door");
    Wait(1.2f);
    EXPECT_LT(Place("Panel").x, shut - 0.5f);

    // This door starts open, and its open and shut places are the same. Nothing moves when it
    // shuts, yet its handle must become touchable.
    Touch("Hatch/Door");
    Wait(1.2f);
    EXPECT_TRUE(CanTouch("Hatch/Handle")) << "it can be locked when it is shut";

    Touch("First class seat/Panel/Lie");
    ASSERT_TRUE(IsThere("First class seat/Lying"));
    Touch("First class seat/Panel/Sit");
    EXPECT_TRUE(IsThere("First class seat/Sitting"));
}

TEST_F(Aircraft, LockerOpensWhenItsHandleIsTurned) {
    Board("Cockpit");
    std::string panel = "Locker/Panel";
    float shut = Place(panel).x;
    // Turning the handle unlocks the locker and shows the sign; the door slides only after that.
    // On the way back the door is shut first, and the next turn of the handle takes the sign away.
    Touch(panel + "/Handle");
    WaitUntilThere("Locker/Exit sign", 1.2f);
    Touch(panel + "/Door");
    Wait(1.2f);
    EXPECT_LT(Place(panel).x, shut - 1);
    Touch(panel + "/Door");
    Wait(1.2f);
    EXPECT_FLOAT_EQ(Place(panel).x, shut);
    Touch(panel + "/Handle");
    Wait(1.2f);
    EXPECT_FALSE(IsThere("Locker/Exit sign"));
}

TEST_F(Aircraft, LuggageRidesIntoTheHold) {
    Open("Apron");
    std::string bag = "Purple bag", belt = "Conveyor car/Belt", hold = "Things/Hold/Luggage/";
    Touch("Chooser/Go");
    WaitUntilThere("Things/Hold", 4);
    Put("Things/Floor/" + bag, belt);
    ASSERT_TRUE(IsThere(belt + "/" + bag));
    Touch("Conveyor car/Up");
    WaitUntilThere(hold + bag, 4);
    Touch("Conveyor car/Down");
    WaitUntilThere(belt + "/Blue bag", 2.5f);
    // A bag is on the belt at this moment. Leaving the app moves it into the hold, so that no save
    // has a bag halfway, and the reopened room shows both bags there.
    UseAnotherApp();
    EXPECT_TRUE(IsThere(hold + "Blue bag")) << "the belt was emptied";
    OpenAgain();
    EXPECT_TRUE(IsThere(hold + bag));
    EXPECT_TRUE(IsThere(hold + "Blue bag"));
    Touch("Conveyor car/Down");
    WaitUntil([&] { return At<KTSocket>(belt)->Count() > 0; }, 2.5f);
    // The car is sent off with a bag on its belt. From the first moment it leaves, the belt must
    // refuse a touch.
    Touch("Chooser/Go");
    EXPECT_FALSE(CanTouch("Conveyor car/Down")) << "bags would fall beside the room";
    WaitUntilGone("Things/Hold", 4);
}

TEST_F(Aircraft, AllLuggageThatLeavesTheBeltCanBeTaken) {
    Open("Apron");
    Touch("Chooser/Go");
    Wait(4);
    Touch("Conveyor car/Down");
    Wait(20);
    // The second touch stops the belt, so no bag is still moving when the places are checked.
    Touch("Conveyor car/Down");
    int arrived = 0;
    for (auto* bag : GameObject::FindAll<KTDraggableObject>()) {
        // Bags in the hold, on the belt or in a hand have a socket as parent and are skipped; what
        // remains has left the belt. The count below keeps the loop from passing because nothing
        // arrived.
        if (!bag->GetName().ends_with("bag") || bag->HaveASocketParent()) continue;
        ++arrived;
        EXPECT_TRUE(TouchPlaceOf(bag)) << bag->Describe() << " at " << DescribePlace(bag->WorldPosition());
    }
    EXPECT_GT(arrived, 3);
}

TEST_F(Aircraft, LuggageWaitsInTheHoldWhileTheBeltIsFull) {
    Open("Apron");
    std::string belt = "Conveyor car/Belt";
    Touch("Chooser/Go");
    Wait(4);
    // The luggage is destroyed to empty the hold. New pieces grow back only after a time, and the
    // belt must not fetch them before they are ready.
    for (std::string thing : {"Blue bag", "Red bag", "Holiday bunny"})
        At<KTDraggableObject>("Things/Hold/Luggage/" + thing)->DestroyMe();
    Touch("Conveyor car/Down");
    Wait(3);
    EXPECT_EQ(At<KTSocket>(belt)->Count(), 0) << "it still grows back";
    Touch("Conveyor car/Down");
    Wait(30);
    // The step is added before each use, so the four things are let go at -1.2, -0.8, -0.4 and 0
    // from the middle of the belt, side by side and 1.6 above it.
    float x = -1.6f;
    for (std::string thing : {"Loader/Pictures/Left hand/Surfboard", "Purple bag", "Yellow bag", "Holiday dog"})
        Put("Things/Floor/" + thing, Place(belt) + Vector2(x += 0.4f, 1.6f));
    ASSERT_EQ(At<KTSocket>(belt)->Count(), 4);
    // With four things on the belt there is no room for a fifth. The counts must stay 4 and 3:
    // nothing leaves the hold and nothing gets lost between the two.
    Touch("Conveyor car/Down");
    Wait(1.6f);
    ASSERT_EQ(At<KTSocket>(belt)->Count(), 4);
    EXPECT_EQ(At<KTSocket>("Things/Hold/Luggage")->Count(), 3);
}

TEST_F(Aircraft, ACarThatLeavesIsGoneAlsoAfterAPause) {
    Open("Apron");
    Touch("Chooser/Go");
    Wait(4);
    ASSERT_TRUE(IsThere("Things/Hold"));
    // The second touch sends the car away, and the app is left after half a second of its drive.
    // The hold must still disappear, and the car must be able to come again.
    Touch("Chooser/Go");
    Wait(0.5f);
    UseAnotherApp();
    Wait(4);
    EXPECT_FALSE(IsThere("Things/Hold"));
    Touch("Chooser/Go");
    Wait(4);
    EXPECT_TRUE(IsThere("Things/Hold"));
}

TEST_F(Aircraft, WheelsRollWhereTheCarDrives) {
    Open("Apron");
    Touch("Chooser/Go");
    Wait(0.2f);
    // A wheel that rolls to the left turns anticlockwise, which lifts its right side, so y becomes
    // positive. It is measured after 0.2 seconds because the sign changes after half a turn.
    EXPECT_GT(At("Conveyor car/Left wheel")->transform->Right().y, 0.05f) << "it comes from the right";
}

TEST_F(Aircraft, AChooserWorksWithOneVehicle) {
    // Only the second vehicle is named. The first Go has nothing to move and must not disturb the
    // chooser; after Right the truck drives from 8 to 0.
    Open(R"({"name": "Truck", "at": [8, 2], "KTIdentifier": {}, "children": [{"name": "Front"}, {"name": "Back"}]},
            {"name": "Chooser", "at": [0, 3],
             "KTCAirportCarChanger": {
                "rCar2": "../Truck", "carScreen1": "Belt", "carScreen2": "Fuel", "greenButton": "Go",
                "leftArrow": "Left", "rightArrow": "Right", "carGoToHere": [0, 2], "carGoToThere": [8, 2]},
             "children": [
                {"name": "Belt"}, {"name": "Fuel"}, {"use": "Button", "name": "Go"},
                {"use": "Button", "name": "Left", "at": [-3, 0]}, {"use": "Button", "name": "Right", "at": [3, 0]}
             ]})");
    Touch("Chooser/Go");  // there is no conveyor car
    Touch("Chooser/Right");
    Touch("Chooser/Go");
    Wait(4);
    EXPECT_NEAR(At("Truck")->transform->LocalPosition().x, 0, 0.01f);
}

TEST_F(Aircraft, FuelTruckTakesItsTurn) {
    Open("Apron");
    Touch("Chooser/Go");
    Wait(4);
    Touch("Chooser/Right");
    Touch("Chooser/Go");
    // Long enough for two drives, as the conveyor car has to clear the place before the truck
    // takes it.
    Wait(7);
    EXPECT_GT(Place("Conveyor car").x, Place("Fuel truck").x + 8);
    Touch("Fuel truck/Lever");
    // One pull empties two of the five bars, so 3 is still there and 4 is gone. Further pulls
    // change nothing until the truck has been away and come back full.
    Wait(4.2f);
    EXPECT_TRUE(IsThere("Fuel truck/Bars/3"));
    EXPECT_FALSE(IsThere("Fuel truck/Bars/4"));
    for (int pull = 0; pull < 2; ++pull) {
        Touch("Fuel truck/Lever");
        Wait(3);
    }
    EXPECT_TRUE(IsThere("Fuel truck/Bars/3")) << "it pumps once a visit";
    float parked = Place("Fuel truck").x;
    Touch("Chooser/Go");
    Wait(0.8f);
    EXPECT_EQ(Place("Fuel truck").x, parked) << "the hose comes in first";
    Wait(6);
    EXPECT_GT(Place("Fuel truck").x, Place("Things").x + 12);
    Touch("Chooser/Go");
    Wait(4);
    EXPECT_TRUE(IsThere("Fuel truck/Bars/5")) << "it is full again";
    Touch("Fuel truck/Lever");
    Wait(4.2f);
    EXPECT_FALSE(IsThere("Fuel truck/Bars/4"));
    Touch("Chooser/Left");
    Touch("Chooser/Go");
    // The change of cars is cut off before the truck has even moved. The reopened room must show
    // its end: the conveyor car in place and the truck more than 12 to the right.
    OpenAgain();  // while the truck draws its hose in
    EXPECT_TRUE(IsThere("Things/Hold")) << "the conveyor car has come";
    EXPECT_GT(Place("Fuel truck").x, Place("Things").x + 12);
}

}  // namespace
