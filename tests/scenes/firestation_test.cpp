/*
 * Plays the fire station through touches, drags, waits and restarts, and checks what a player
 * would then find. The FireStation fixture opens seven rooms and offers path prefixes and helpers;
 * a mission runs through Call, the Go button, a drive during which isanim is true, and DriveHome,
 * which also waits for inMission to end. Vehicles, people and pets change parents on the way, so a
 * path is part of what is tested. OpenAgain stands for a restart, after which the tests look
 * objects up anew. OtherFireStation opens nothing itself: its tests hand their own small scene to
 * Open.
 */
#include "locations/firestation/mission_run.h"

#include "beckons.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/pets/pet.h"
#include "behaviours/tools/oxygen_mask.h"
#include "core/basics/touch_lock.h"
#include "engine/device/touch.h"
#include "engine/draw/video.h"
#include "heard.h"
#include "locations/firestation/floors.h"
#include "locations/firestation/water.h"
#include "visit.h"

namespace {

struct FireStation : Visit {
    void SetUp() override {
        Open("Fire control", {"Fire garage", "Fire yard", "Rescue street", "Helipad", "Crew room", "Crew kitchen"});
    }

    // The same truck has two paths: under Parking while it is at home and under Arrival while it
    // is out, so the phase of the mission decides between truck and truckOut. The order of these
    // definitions matters, as the later strings are built from the earlier ones.
    static inline const std::string control = "Fire control/Things/", garage = "Fire garage/Things/",
                                    yard = "Fire yard/Things/", street = "Rescue street/Things/",
                                    roof = "Helipad/Things/", crew = "Crew room/Things/",
                                    truck = garage + "Parking/Truck/", truckOut = street + "Arrival/Truck/",
                                    ambulance = "Ambulance/";

    // x counts from the room's own position, so 0 shows its origin and -6 a place six units to the
    // left of it.
    static void Enter(const std::string& room, float x) { GoTo(room, Place(room).x + x); }
    // Looks the button up on each call, so it can still be used after OpenAgain, when a pointer
    // kept from before could not.
    static Ref<KTCFireStationMissionButton> Run() { return At<KTCFireStationMissionButton>(control + "Mission call"); }
    static bool IsAlarm() { return Run()->Get<KTCFireStationAllAlarmButton>()->isOn; }

    // Chooses a mission and calls it; the garage or the roof comes into view.
    static void Call(Mission mission) {
        // The selector is in the control room, so the view must go there before the taps. Right is
        // then tapped until numerator equals the wanted mission, and not at all if that is already
        // chosen; the loop ends only because Right gets round to each mission used here.
        Enter("Fire control", 0);
        while (At<KTCFireStationMissionChange>(control + "Missions")->numerator != mission) Touch(control + "Right");
        Touch(control + "Mission call");
        Wait(0.5f);
    }

    // Calls a mission, and drives there.
    static void DriveOut(Mission mission) {
        Call(mission);
        // A failed ASSERT returns from this helper alone and not from the test that called it. The
        // check comes before Go because a mission that is a flight brings up the Helipad instead,
        // where there is nothing to drive.
        ASSERT_EQ(Room(), "Fire garage");
        Touch(garage + "Go");
        WaitUntil([&] { return !Run()->isanim; }, 7);
        ASSERT_EQ(Room(), "Rescue street");
    }

    static void DriveHome() {
        Touch(street + "Home");
        // Both flags must fall. While the vehicle stands in the street isanim is already false, so
        // waiting for that alone could succeed at once, before the way home has even begun.
        WaitUntil([&] { return !(Run()->isanim || Run()->inMission); }, 4);
        EXPECT_EQ(Room(), "Fire garage");
    }

    // Adds up the three fires of the street. A freshly called burning house gives 3, and the sum
    // reaches 0 when the last of them is out.
    static float Burning() {
        float size = 0;
        for (int i = 1; i <= 3; ++i) size += At<KTCMissionFire>(street + "Fire " + std::to_string(i))->FireSize();
        return size;
    }

    // The seat has to be empty beforehand: a count of exactly 1 afterwards proves that the person
    // was accepted and did not just fall beside it.
    static void Board(const std::string& person, const std::string& seat) {
        Put(person, seat);
        ASSERT_EQ(At<KTSocket>(seat)->Count(), 1);
    }
};

TEST_F(FireStation, TheCrewPutsOutABurningHouse) {
    Call(BurningHouse);
    EXPECT_TRUE(IsAlarm());
    Board(garage + "Floor/Firefighter", truck + "Driver's seat");
    Touch(garage + "Go");
    WaitUntilThere(truckOut + "Driver's seat/Firefighter", 7);  // they came along
    ASSERT_EQ(Room(), "Rescue street");
    EXPECT_TRUE(IsThere(street + "Houses/House 2"));
    EXPECT_FLOAT_EQ(Burning(), 3);

    Take(truckOut + "Hose/Holder/Nozzle");  // the hose reaches the next window
    // The nozzle is held 2.6 to the left of the first fire, and stays in the hand during the wait
    // so that the water has time to work.
    CarryTo(Place(street + "Fire 1") - Vector2(2.6f, 0));
    Wait(3);
    Drop();
    Wait(1);
    // Kept for the comparison after the restart: the fires must come back at this size, neither
    // whole again nor put out.
    float left = Burning();
    EXPECT_LT(left, 2.9f);
    // The nozzle was let go in mid-air, and has to find its own way back to the holder on the
    // truck.
    EXPECT_TRUE(IsThere(truckOut + "Hose/Holder/Nozzle"));
    OpenAgain();
    EXPECT_TRUE(IsThere(truckOut + "Driver's seat/Firefighter"));
    EXPECT_NEAR(Burning(), left, 0.3f) << "it burns as it did";
    // At most 30 aims, so that a fire that never goes out fails the test instead of hanging it.
    for (int aim = 0; aim < 30 && Burning() > 0; ++aim) {
        // The lever goes off by itself when the tank is empty, so its state is read before each
        // aim. A blind tap would switch off a cannon that is still spraying.
        if (!At<KTCFireStationWaterCannonLever>(truckOut + "Cannon lever")->isOn)
            Touch(truckOut + "Cannon lever/Lever");
        Wait(2);
        Press(Middle(truckOut + "Cannon"));
        // Sweeps the cannon in runs of eight: aims 0 to 7 drag it up by 1 (0 / 8 % 2 is 0), aims 8
        // to 15 drag it down (8 / 8 % 2 is 1), and 16 to 23 up again. So the jet passes over
        // windows of different heights.
        Move(Finger() + Vector2(0, aim / 8 % 2 ? -1.f : 1.f), 6);
        Release();
    }
    EXPECT_EQ(Burning(), 0);

    DriveHome();
    EXPECT_TRUE(IsThere(truck + "Driver's seat/Firefighter"));
}

TEST_F(FireStation, AnAppThatIsClosedDuringADriveFindsTheTruckInAPlace) {
    Call(BurningHouse);
    Touch(garage + "Go");
    Wait(3);
    EXPECT_TRUE(Run()->isanim);
    // A quick tap on the door's lever in the middle of the drive, which must have no effect as
    // long as the truck is on its way.
    Press(Middle(garage + "Lever"));
    Release();
    EXPECT_TRUE(At<KTCFireStationInteriorDoor>(garage + "Doorway")->isUp) << "nobody shuts the door on it";
    UseAnotherApp();
    EXPECT_FALSE(Run()->isanim) << "nor does it drive on without the player";
    OpenAgain();
    // Where the truck is found depends on how far it had come. Closed 3 after Go, it is back at
    // its parking place; closed 4.5 after Go, as below, it stands at the end of its way, 28 to the
    // right of Arrival.
    EXPECT_NEAR(Place(garage + "Parking/Truck").x, Place(garage + "Parking").x, 0.01f) << "it hadn't left yet";
    EXPECT_EQ(At<KTCFireStationCarLights>(truck + "Lights")->clickCount, 0) << "nor does its siren wail there";
    Enter("Fire garage", 0);
    Touch(garage + "Go");
    Wait(4.5f);
    // Both flags together show that the truck is already in its mission but still moving, which is
    // the moment the next restart is meant to hit.
    ASSERT_TRUE(Run()->inMission && Run()->isanim);
    OpenAgain();
    EXPECT_NEAR(Place(street + "Arrival/Truck").x, Place(street + "Arrival").x + 28, 0.01f) << "it was nearly there";
    Enter("Rescue street", 0);
    DriveHome();
}

TEST_F(FireStation, TheAmbulanceBringsSomebodyHome) {
    DriveOut(Casualty);
    std::string stretcher = street + "Help/Casualty/Stretcher/Mattress",
                seat = street + "Arrival/Ambulance/Patient's seat";
    // Whoever lies there is kept as a pointer, because the mission picks the person and the path
    // changes when they move to the seat and ride home. That works only since this test never
    // restarts.
    auto patient = At<KTSocket>(stretcher)->FirstChild();
    ASSERT_TRUE(patient);
    EXPECT_TRUE(IsThere(street + "Help/Blanket"));
    // Reads the mood anew on each call, so the same lambda serves for the sad face on the
    // stretcher and the smile in the seat.
    auto face = [&] { return patient->Get<KTECharacterController>()->Face()->CurrentMood(); };
    Wait(0.5f);
    EXPECT_EQ(face(), KTEEmotions::Sad);
    EXPECT_TRUE(patient->Get<KTECharacterController>()->visualData.AreEyesOpen()) << "it hurts too much to sleep";
    auto* things = At("Rescue street/Things")->transform;
    for (std::string help : {"First aid", "Heart monitor", "Bandages"})  // chance decides which of them is there
        things->FindChild(help)->gameObject->SetActive(help == "Heart monitor");
    Touch(street + "Heart monitor/Button");
    EXPECT_TRUE(IsHeard("machines/heartbeat"));
    Touch(patient->gameObject->Path());
    EXPECT_FALSE(IsHeard("machines/heartbeat")) << "until somebody touches them";
    // Held as a Transform, since the ambulance leaves the street for the garage and the door's
    // path changes with it. The position is local for the same reason: its world x would differ at
    // home even with the door shut.
    auto door = At<Transform>(street + "Arrival/Ambulance/Sliding door");
    float shut = door->LocalPosition().x;
    Touch(door->gameObject->Path());
    Wait(1);
    Board(stretcher + "/" + patient->gameObject->name, seat);
    EXPECT_EQ(face(), KTEEmotions::Smile);
    EXPECT_FALSE(IsThere(street + "Help/Blanket"));
    DriveHome();
    EXPECT_NEAR(door->LocalPosition().x, shut, 0.01f) << "nobody drives with an open door";
    EXPECT_TRUE(IsThere(garage + "Parking/Ambulance/Patient's seat/" + patient->gameObject->name));
    // After an ambulance mission the garage belongs to the ambulance, and the truck has taken the
    // washing place in the yard.
    EXPECT_TRUE(IsThere(yard + "Wash/Parking/Truck"));
}

TEST_F(FireStation, WhoIsLeftOnTheStretcherComesHomeByThemselves) {
    std::string stretcher = street + "Help/Casualty/Stretcher/Mattress",
                seat = garage + "Parking/Ambulance/Patient's seat/";
    // These signs in the yard name the vehicle that is in the garage: the truck at first, neither
    // of them while the ambulance is out, and the ambulance once it has come home.
    auto isInside = [](const std::string& car) { return IsThere("Fire yard/" + car + " inside"); };
    EXPECT_TRUE(isInside("Truck") && !isInside("Ambulance"));
    DriveOut(Casualty);
    EXPECT_FALSE(isInside("Truck") || isInside("Ambulance")) << "one is in the yard, one in the street";
    // Only the name is kept, as the restart on the next line would leave a pointer to the old
    // person.
    std::string first = At<KTSocket>(stretcher)->FirstChild()->gameObject->name;
    OpenAgain();
    // The Home button is in the street, so that room must be in view again after the restart
    // before DriveHome can touch it.
    Enter("Rescue street", 0);
    DriveHome();
    EXPECT_TRUE(IsThere(seat + first));
    EXPECT_TRUE(isInside("Ambulance"));

    // The first patient still sits in the ambulance, so this second one finds the only seat for
    // patients taken.
    DriveOut(Casualty);
    std::string second = At<KTSocket>(stretcher)->FirstChild()->gameObject->name;
    // Calling another mission without driving home ends this one. The stretcher must be cleared
    // then, although there is no free seat for its patient.
    Call(BurningHouse);
    EXPECT_EQ(At<KTSocket>(stretcher)->Count(), 0);
    Enter("Rescue street", 0);
    Wait(2);
    // Goes through the characters by name, because the test fixes only the room in which the
    // second patient ends up and not the parent.
    for (auto* person : KTECharacterController::characters) {
        if (person->GetName() != second) continue;
        EXPECT_EQ(RoomOf(person), "Rescue street") << "the ambulance is full";
    }
    EXPECT_TRUE(isInside("Truck") && !isInside("Ambulance"));
}

TEST_F(FireStation, ElsewhereThePatientWaitsForTheNextAmbulance) {
    // With takesHome off, nobody is moved from the stretcher into the ambulance when it leaves.
    // The fire mission in between must not remove the patient either, so the next ambulance finds
    // the same person.
    Run()->takesHome = false;
    DriveOut(Casualty);
    auto stretcher = At<KTSocket>(street + "Help/Casualty/Stretcher/Mattress");
    auto patient = stretcher->FirstChild();
    DriveHome();
    Call(BurningHouse);
    DriveOut(Casualty);
    EXPECT_EQ(stretcher->FirstChild(), patient);
    EXPECT_TRUE(IsThere(street + "Help/Blanket"));
}

TEST_F(FireStation, APetIsTakenFromAWindow) {
    Enter("Crew room", 0);
    // Each of the two pets is first put into a hand, so whichever the mission takes to a window
    // has to be freed from one and brought back to its standing pose.
    Put(crew + "Floor/Dalmatian", crew + "Floor/Hose winder/Pictures/Right hand");
    Enter("Rescue street", 6);
    Put(street + "Apple tree/Crown/Branch/Kitten", street + "Floor/Ball boy/Pictures/Right hand");
    // Looks at the left sill first and then at the right one, and gives null if no pet sits on
    // either.
    auto waiting = [] {
        auto left = At(street + "Pets/Left sill")->Within<KTDraggableObject>();
        return left ? left : At(street + "Pets/Right sill")->Within<KTDraggableObject>();
    };
    DriveOut(LostPet);
    auto pet = waiting();
    ASSERT_TRUE(pet);
    EXPECT_EQ(pet->Get<KTEPetController>()->charState(), CharState::Standing) << "it sat in somebody's hand";
    OpenAgain();
    // The pet pointer is not used after the restart. The name is found from the paths instead: the
    // Kitten if it is on one of the sills, otherwise the Dalmatian, and the next line then finds
    // out which sill it is.
    std::string name = IsThere(street + "Pets/Left sill/Kitten") || IsThere(street + "Pets/Right sill/Kitten")
                           ? "Kitten"
                           : "Dalmatian";
    std::string sill = street + "Pets/" + (IsThere(street + "Pets/Left sill/" + name) ? "Left sill/" : "Right sill/");
    ASSERT_TRUE(IsThere(sill + name)) << "it still waits there";
    // Taking the pet down to the street is the rescue itself. The second round below leaves it on
    // the sill, to see what happens when the mission is replaced.
    Put(sill + name, Place("Rescue street") + Vector2(-1, 0.8f));
    EXPECT_FALSE(IsThere(sill + name));
    DriveHome();

    DriveOut(LostPet);
    pet = waiting();
    ASSERT_TRUE(pet);
    Call(BurningHouse);
    Enter("Rescue street", 6);
    Wait(2);
    // The street's own y is the base of the comparison: less than 4 above it means that the pet no
    // longer sits at a window.
    EXPECT_LT(pet->WorldPosition().y, Place("Rescue street").y + 4) << "nobody came for it, so it got down";
}

TEST_F(FireStation, ThePeoplesTubIsNotForPets) {
    std::string seat = crew + "Bath/Seat";
    Enter("Crew room", 0);
    auto dog = Take(crew + "Floor/Dalmatian");
    // Let go half a unit above the seat, so the dog falls onto it. That way into the socket must
    // be barred as well as being put there directly.
    CarryTo(Place(seat) + Vector2(0, 0.5f));
    Drop();
    EXPECT_FALSE(dog->HaveASocketParent()) << "nor when it falls onto the seat";
}

TEST_F(FireStation, ABrokenStreetLampStaysDarkUntilAMissionComes) {
    Enter("Rescue street", 0);
    std::string lamp = street + "Lamps/Lamp";
    // Five taps break the lamp. The one after the restart would light a lamp that had forgotten
    // this.
    for (int tap = 0; tap < 5; ++tap) Touch(lamp);
    OpenAgain();
    Touch(lamp);
    EXPECT_TRUE(At<SpriteRenderer>(lamp + "/Broken")->Enabled());
    EXPECT_FALSE(At<SpriteRenderer>(lamp + "/On")->Enabled());
    Call(BurningHouse);
    Touch(garage + "Go");
    // Long enough for the truck to arrive; by then the mission has mended the lamp.
    Wait(7);
    EXPECT_FALSE(At<SpriteRenderer>(lamp + "/Broken")->Enabled());
}

TEST_F(FireStation, TheHelicopterFliesAroundTheTown) {
    Call(HelicopterFlight);
    ASSERT_EQ(Room(), "Helipad");
    EXPECT_FALSE(IsAlarm());
    std::string board = roof + "Controls/", helicopter = roof + "Helicopter";
    // Copied as a value before anything moves, so it stays the measure for both flights and for
    // the landing after the restart.
    Vector2 pad = Place(helicopter);
    Board(roof + "Floor/Helicopter pilot", helicopter + "/Seat");
    // Pressed too early on purpose: with the rotors at rest, Fly must not lift the helicopter but
    // point to the Rotor button. The second press checks that the shut door is not pointed out as
    // well.
    Touch(board + "Fly");
    EXPECT_TRUE(Beckons(At(board + "Rotor")));
    Touch(board + "Fly");
    EXPECT_FALSE(Beckons(At(board + "Door"))) << "that is shut";
    EXPECT_NEAR(Place(helicopter).x, pad.x, 0.01f) << "its rotors stand still";
    // Both rotors have to run before Fly works, so the order of these three touches matters; the
    // second flight below repeats it.
    Touch(board + "Rotor");
    Touch(board + "Tail");
    Touch(board + "Fly");
    WaitUntil([&] { return Place(helicopter).x > pad.x + 2; }, 1.5f);
    // Leaving the app does not end a flight as it ends a drive. Only the restart further down puts
    // the helicopter back on its pad.
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_GT(Place(helicopter).x, pad.x + 2) << "it flies on";
    Wait(7.5f);
    EXPECT_NEAR(Place(helicopter).x, pad.x, 0.01f);
    Touch(board + "Rotor");
    Touch(board + "Tail");
    Touch(board + "Fly");
    Wait(4);
    OpenAgain();
    EXPECT_NEAR(Place(helicopter).x, pad.x, 0.01f) << "a restart lands it";
    EXPECT_TRUE(IsThere(helicopter + "/Seat/Helicopter pilot"));
}

TEST_F(FireStation, OneSlidesDownThePoleAndClimbsTheLadder) {
    for (std::string who : {"Dispatcher", "Night guard"}) {
        Take(control + "Floor/" + who);
        CarryTo(control + "Pole/Slide");
        Release();
        WaitUntil([] { return Room() == "Fire garage"; }, 2);
        // Only the Dispatcher is given time to reach the floor. The Night guard is still on the
        // pole when the scene is reopened, and both must be found on the garage floor.
        if (who == "Dispatcher") WaitUntilThere(garage + "Floor/" + who, 2);
        OpenAgain();  // the second time while he slides
        EXPECT_TRUE(IsThere(garage + "Floor/" + who));
    }
    // Two people who came down the same pole must not stand in one spot, where one would cover the
    // other.
    EXPECT_GT(std::abs(Place(garage + "Floor/Dispatcher").x - Place(garage + "Floor/Night guard").x), 1)
        << "side by side";

    Enter("Fire control", 9);
    Touch(control + "Ladder/Rope");
    Touch(control + "Ladder/Rope");  // the ladder ignores this tap
    Wait(2);
    auto ladder = At<KTCFireStationOpenLadder>(control + "Ladder");
    EXPECT_TRUE(ladder->isgoingdown);
    // While the ladder is down the pole takes no touches, so somebody let go near both can only
    // end up on the ladder.
    EXPECT_FALSE(At<Collider2D>(control + "Pole/Slide")->Enabled());
    // This climb runs to its end and takes the view along to the Helipad. The Dispatcher's climb
    // below is cut short by a restart instead.
    Take(control + "Floor/Lieutenant");
    CarryTo(control + "Ladder/Foot");
    Release();
    Wait(4);
    EXPECT_EQ(Room(), "Helipad");
    EXPECT_TRUE(IsThere(roof + "Floor/Lieutenant"));
    OpenAgain();
    EXPECT_TRUE(At<KTCFireStationOpenLadder>(control + "Ladder")->isgoingdown);
    EXPECT_TRUE(IsThere(roof + "Floor/Lieutenant"));
    Take(garage + "Floor/Dispatcher");
    CarryTo(control + "Ladder/Foot");
    Release();
    Wait(0.3f);
    // Makes sure that she is still on the ladder, or the restart would not test an unfinished
    // climb.
    ASSERT_TRUE(IsThere(control + "Ladder/Foot/Dispatcher"));
    OpenAgain();  // while she climbs
    EXPECT_TRUE(IsThere(roof + "Floor/Dispatcher"));
}

TEST_F(FireStation, WhoIsLeftOnThePoleSlidesOnLater) {
    Take(control + "Floor/Dispatcher");
    CarryTo(control + "Pole/Slide");
    Release();
    WaitUntil([] { return Room() == "Fire garage"; }, 2);
    // A few frames bring the slide under way without ending it. Her x is read now, since the view
    // must later return to exactly this part of the garage.
    Frame::Advance(3);
    float below = Place(control + "Pole/Slide/Dispatcher").x;
    UseAnotherApp();
    Enter("Rescue street", 0);
    Wait(4);
    // Somebody left halfway on the pole counts as being in the menu. The slide resumes when the
    // garage is in view again, and then she must leave the menu.
    EXPECT_TRUE(At<KTECharacterController>("Dispatcher")->IsInMenu());
    auto outline = At<KTDraggableObject>("Dispatcher")->Physics()->DraggableCollider();
    EXPECT_FALSE(outline->IsLocked()) << "from there she can be called away";
    // She is kept below y -50, away from the rooms, so that she is not to be seen on the pole as
    // well as in the menu.
    EXPECT_LT(Place("Dispatcher").y, -50) << "in two places";
    GoTo("Fire garage", below);
    Wait(4);
    EXPECT_TRUE(IsThere(garage + "Floor/Dispatcher"));
    EXPECT_FALSE(At<KTECharacterController>(garage + "Floor/Dispatcher")->IsInMenu());
}

TEST_F(FireStation, AMuddyAmbulanceIsWashed) {
    auto car = At<KTCFireStationFireAmbulanceTruck>(yard + "Wash/Parking/Ambulance");
    // Mud is put on directly, which spares the test a whole mission.
    car->ShowMud();
    Enter("Fire yard", -6);
    Take(yard + "Floor/Sponge");
    CarryTo(Place(yard + "Wash/Parking/Ambulance") + Vector2(-1, 1.6f));
    // Rubs to and fro: even strokes go 1 to the right and odd ones 1 to the left, so the sponge
    // stays on the vehicle. Twelve strokes are the limit.
    for (int rub = 0; rub < 12 && car->HasMud(); ++rub) Move(Finger() + Vector2(rub % 2 ? -1.f : 1.f, 0), 10);
    EXPECT_FALSE(car->HasMud());
    Release();
    Wait(1);
    EXPECT_FALSE(At<Collider2D>(yard + "Wash/Parking/Ambulance/Side")->Enabled()) << "in the way of doors and levers";

    car->ShowMud();
    Take(yard + "Floor/Wash brush");
    // The brush needs no rubbing, but it needs time. The mud must still be there after 2 and be
    // gone no later than 1.5 after that, so the wash takes between 2 and 3.5.
    CarryTo(yard + "Wash/Over the vehicle");
    Wait(2);
    EXPECT_TRUE(car->HasMud());
    WaitUntil([&] { return !car->HasMud(); }, 1.5f);
    Release();

    std::string seat = yard + "Wash/Parking/Ambulance/Driver's seat", hand = seat + "/Fire trainee/Pictures/Right hand";
    Board(yard + "Floor/Fire trainee", seat);
    Put(yard + "Floor/Ambulance doctor/Pictures/Left hand/Thermometer", Place(hand));
    EXPECT_FALSE(IsThere(hand + "/Thermometer")) << "behind the door nobody finds it";
}

TEST_F(FireStation, APatientStillGetsAirAfterARestart) {
    std::string car = yard + "Wash/Parking/Ambulance/", oxygen = car + "Oxygen/";
    Enter("Fire yard", -6);
    Touch(car + "Sliding door");
    Wait(1);
    Board(yard + "Floor/Fire trainee", car + "Patient's seat");
    Put(oxygen + "Holder/Mask", Place(oxygen + "Face"));
    Wait(1);
    // Two restarts in a row, because the second loads what the first one left behind. A mask that
    // was put back on but not saved again would be lost only then.
    for (std::string start : {"first", "second"}) {
        OpenAgain();
        EXPECT_TRUE(At<OxygenMask>(oxygen + "Tube")->isEquiped) << start;
    }
    Enter("Fire yard", -6);
    // A restart shuts the sliding door, so it has to be opened again before the mask can be
    // reached.
    Touch(car + "Sliding door");
    Wait(1);
    // Let go half a unit beside its home, so the mask must come off the face and also count as put
    // away after the next restart.
    Put(oxygen + "Holder/Mask", Place(oxygen + "Home") + Vector2(-0.5f, 0));
    OpenAgain();
    EXPECT_FALSE(At<OxygenMask>(oxygen + "Tube")->isEquiped);
}

TEST_F(FireStation, TheTankRunsDryAndIsFilledAgain) {
    Enter("Fire garage", 0);
    auto tank = At<KTCFireStationTruckWaterLevel>(truck + "Tank");
    auto isOn = [] { return At<KTCFireStationWaterCannonLever>(truck + "Cannon lever")->isOn; };
    Touch(truck + "Cannon lever/Lever");
    Wait(5);
    // The pump works against the cannon, so the tank lasts longer than it would alone; hence the
    // generous limit of 40 for running dry.
    Touch(truck + "Pump");
    EXPECT_TRUE(isOn()) << "the pump refills the tank meanwhile";
    WaitUntil([&] { return !tank->HasWater(); }, 40);
    // Nobody touched the lever: it goes off by itself when the water ends, and the tap after this
    // must not switch it on again.
    EXPECT_FALSE(isOn());
    Touch(truck + "Cannon lever/Lever");
    EXPECT_FALSE(isOn()) << "without water";
    Touch(truck + "Valve");
    Wait(3);
    // The app is left halfway through the filling, with the valve open. Both waits of 3 are needed
    // to reach a level of about 0.6, so the filling has to go on afterwards.
    UseAnotherApp();
    Wait(3);
    Touch(truck + "Valve");
    Wait(1);
    float half = tank->Level();
    EXPECT_NEAR(half, 0.6f, 0.2f);
    Touch(truck + "Cannon lever/Lever");
    EXPECT_TRUE(isOn());
    // The cannon is switched off again at once, so that it takes hardly any water and the level
    // after the restart can be held against half.
    Touch(truck + "Cannon lever/Lever");
    OpenAgain();
    EXPECT_NEAR(At<KTCFireStationTruckWaterLevel>(truck + "Tank")->Level(), half, 0.1f);
}

TEST_F(FireStation, TheAlarmWakesTheCrew) {
    std::string bed = crew + "Bed/Mattress";
    Enter("Crew room", -6);
    auto isAwake = [&] { return At<KTECharacterController>(bed + "/Sleepy firefighter")->visualData.AreEyesOpen(); };
    Wait(1);
    EXPECT_FALSE(isAwake());
    Touch(crew + "Alarm button");
    Wait(1);
    EXPECT_TRUE(IsAlarm());
    EXPECT_TRUE(isAwake());
    EXPECT_TRUE(IsThere(yard + "Alarm button/Lit"));
    OpenAgain();
    EXPECT_TRUE(IsAlarm()) << "it still rings";
    Enter("Crew room", -6);
    // The bell shows its child "1" at rest. Any other child means that it is swinging, and after
    // the alarm it must come back to "1".
    WaitUntil([] { return ShownChild(crew + "Bell") != "1"; }, 1);
    Touch(crew + "Alarm button");
    EXPECT_FALSE(IsAlarm());
    EXPECT_FALSE(IsThere(yard + "Alarm button/Lit"));
    EXPECT_EQ(ShownChild(crew + "Bell"), "1");
}

TEST_F(FireStation, DoorsAndLidsAnswerAsBeforeAfterARestart) {
    std::string door = yard + "Wash/Parking/Ambulance/Sliding door", map = control + "City map/",
                lid = street + "Bin/Lid/3", can = crew + "Bin/Lid", hatch = roof + "Helicopter/Door/3";
    // The resting places are measured once, before anything opens, and serve all three rounds.
    float shut = Place(door).x;
    float hung = Place(map + "Map").y;
    float flat = At(can)->transform->Euler().z;
    auto tapAll = [&] {
        Enter("Fire yard", -6);
        Touch(door);
        Enter("Fire control", 6);
        Touch(map + "Up");
        Enter("Rescue street", 9);
        Touch(street + "Bin");
        Enter("Helipad", 0);
        Touch(roof + "Controls/Door");
        Enter("Crew room", 7);
        Touch(crew + "Bin");
        // All five things move at the same time, so a single wait is enough for the last of them
        // to stop.
        Wait(1.2f);
    };
    // Repeating shows whether the places drift. If a restart took the open door for the shut one,
    // the second round would end 3.5 from shut instead of 1.75.
    for (int start = 0; start < 3; ++start) {
        tapAll();
        EXPECT_NEAR(Place(door).x, shut - 1.75f, 0.01f) << start;
        EXPECT_NEAR(Place(map + "Map").y, hung + 2.7f, 0.01f) << start;
        EXPECT_TRUE(IsThere(lid)) << start;
        EXPECT_TRUE(At<Collider2D>(street + "Bin/Opening")->Enabled()) << start;
        EXPECT_TRUE(IsThere(hatch)) << start;
        OpenAgain();
        EXPECT_NEAR(Place(door).x, shut, 0.01f) << start;
        EXPECT_NEAR(Place(map + "Map").y, hung, 0.01f) << start;
        EXPECT_FALSE(IsThere(lid)) << start;
        EXPECT_FALSE(IsThere(hatch)) << start;
        EXPECT_NEAR(At(can)->transform->Euler().z, flat, 0.1f) << start;
    }
    Enter("Crew room", 7);
    Touch(crew + "Blind");
    // it goes up before the window
    WaitUntil([&] { return At<Transform>(crew + "Blind")->LocalScale().y < 0.5f; }, 1.2f);
}

TEST_F(FireStation, TheCrewsBathIsForPeople) {
    auto* bath = At(crew + "Bath")->transform;
    for (std::string who : {"Dalmatian", "Hose winder"}) {
        auto guest = At<KTDraggableObject>(crew + "Floor/" + who);
        // One drop from just above the bath and one from high up, as a faster fall may meet the
        // bath's parts differently.
        for (float height : {1.2f, 3.f}) {
            Put(guest->gameObject->Path(), Vector2(bath->Position()) + Vector2(0.3f, height));
            Wait(1);
            // The expected value depends on the guest: false for the Dalmatian, true for the Hose
            // winder.
            EXPECT_EQ(guest->transform->IsWithin(bath), who != "Dalmatian") << who << " from " << height;
            // Back to the floor, so that each drop starts outside the bath. The path is asked for
            // anew because the guest's parent may have changed.
            Put(guest->gameObject->Path(), Place("Crew room") + Vector2(0, 0.5f));
        }
    }
    std::string bather = crew + "Bath/Seat/Hose winder", hand = bather + "/Pictures/Right hand";
    Put("Hose winder", crew + "Bath/Seat");
    ASSERT_TRUE(IsThere(bather));
    Put(crew + "Floor/Duck", Place(hand));
    EXPECT_TRUE(IsThere(crew + "Bath/Duck's water/Duck")) << "in a hand under water nobody would see it";
}

TEST_F(FireStation, TheStationsVoiceFollowsEveryAlarmButton) {
    auto speaker = [] { return At<KTCFireStationSpeakerSound>(garage + "Speaker")->isOn; };
    Enter("Crew room", -6);
    Touch(crew + "Alarm button");
    EXPECT_TRUE(IsAlarm() && speaker());
    Enter("Fire control", 0);
    Touch(control + "Alarm button");
    // Switched on in the crew room and off in the control room: both buttons must act on one
    // alarm, and the speaker in the garage must follow it each time.
    EXPECT_FALSE(IsAlarm() || speaker());
}

TEST_F(FireStation, ATruckInTheStreetIsSentAnewFromTheGarage) {
    DriveOut(BurningHouse);
    Enter("Fire garage", 0);
    Touch(garage + "Go");
    // Go is pressed while the truck is still out, so it first has to be back at its parking place
    // and then drive the whole way again.
    EXPECT_TRUE(IsThere(garage + "Parking/Truck"));
    Wait(7);
    EXPECT_EQ(Room(), "Rescue street");
    EXPECT_TRUE(IsThere(street + "Arrival/Truck"));
    // The ambulance now takes the garage and the truck goes to the yard, where a siren left over
    // from the drive would still be heard.
    Call(Casualty);
    EXPECT_EQ(At<KTCFireStationCarLights>(yard + "Wash/Parking/Truck/Lights")->clickCount, 0) << "its siren is off";
}

TEST_F(FireStation, TheChosenMissionAlsoStartsWithoutACall) {
    while (At<KTCFireStationMissionChange>(control + "Missions")->numerator != Casualty) Touch(control + "Left");
    // The mission was only chosen and never called. The choice has to outlast the restart, and Go
    // alone then sends the ambulance.
    UseAnotherApp();
    OpenAgain();
    EXPECT_TRUE(IsThere(garage + "Parking/Truck")) << "until it is time to go, the garage stays as it is";
    Enter("Fire garage", 0);
    Touch(garage + "Go");
    WaitUntilThere(street + "Arrival/Ambulance", 7);
}

TEST_F(FireStation, TheRoomOfAMissionDecidesWhetherItIsAFlight) {
    auto& rooms = At<KTCFireStationMissionChange>(control + "Missions")->missionRooms;
    // The casualty now belongs to the Helipad and the flight to the street. The first must
    // therefore start without an alarm, and the second must be driven like any other mission, with
    // the truck.
    std::swap(rooms[Casualty], rooms[HelicopterFlight]);
    Run()->AmbulanceTruck.target = nullptr;  // the fire truck goes its way without it
    Call(Casualty);
    EXPECT_EQ(Room(), "Helipad");
    EXPECT_FALSE(IsAlarm());
    DriveOut(HelicopterFlight);
    EXPECT_TRUE(IsThere(street + "Arrival/Truck"));
    DriveHome();
}

TEST_F(FireStation, AChairThatIsSavedWhileItSinksStaysInItsTwoHeights) {
    std::string seat = control + "Office chair/Seat", lever = seat + "/Lever";
    float high = Place(seat).y;
    Enter("Fire control", -4);
    Touch(lever);
    // Stops the chair on its way down. After the restart it must stand at the full 0.3 below high,
    // not in between, or the next lift would miss its old height.
    Wait(0.4f);
    OpenAgain();
    EXPECT_NEAR(Place(seat).y, high - 0.3f, 0.01f);
    Enter("Fire control", -4);
    Touch(lever);
    Wait(1.2f);
    EXPECT_NEAR(Place(seat).y, high, 0.01f);
}

TEST_F(FireStation, AHelmetFromTheRackStaysWhereItIsPut) {
    std::string rack = control + "Helmet rack/Hooks/";
    // With the first hook empty, the second helmet must not move up into the gap when the rack is
    // loaded again.
    float second = Place(rack + "Helmet 2").x;
    Put(rack + "Helmet", Place("Fire control") + Vector2(-2, 0.6f));
    OpenAgain();
    EXPECT_TRUE(IsThere(control + "Floor/Helmet"));
    EXPECT_NEAR(Place(rack + "Helmet 2").x, second, 0.01f);
}

TEST_F(FireStation, AFilmThatIsStoppedInItsStartStaysOff) {
    Enter("Crew room", 0);
    std::string television = crew + "Television/";
    auto player = At<VideoPlayer>(television + "Player");
    Touch(television + "Start/Button");
    Wait(1);
    Enter("Fire control", 0);
    // An undisturbed start plays within 3.5, as the second half shows. Here 1 + 4 have passed, so
    // the film would be running if leaving the room had not stopped its start.
    Wait(4);
    EXPECT_FALSE(player->IsPlaying());
    Enter("Crew room", 0);
    Touch(television + "Start/Button");
    Wait(3.5f);
    EXPECT_TRUE(player->IsPlaying());
    Touch(television + "Stop");
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(FireStation, ATapThatClosesTheLargeFilmTouchesNothingBehind) {
    Enter("Crew room", 0);
    std::string television = crew + "Television/";
    Touch(television + "Start/Button");
    Wait(3.5f);
    Touch(television + "Large");
    ASSERT_TRUE(IsThere(television + "Over the film"));
    // Touches a point on the screen where the light switch is covered by the large film. The cover
    // has to take the tap, so the lamplight must not change.
    Touch(Middle(crew + "Light switch"));
    EXPECT_FALSE(IsThere(television + "Over the film"));
    EXPECT_FALSE(IsThere("Crew room/Lamplight"));
    EXPECT_TRUE(At<VideoPlayer>(television + "Player")->IsPlaying()) << "it is small again";
}

TEST_F(FireStation, OnlyWhoAFingerReachesNeedsHelp) {
    // Locks everyone but the Lieutenant, and every pet but the Kitten, against touch. Each of the
    // two missions is left with one candidate, so its choice can be foretold.
    TouchLock cell;
    for (auto* person : KTECharacterController::characters)
        if (person->GetName() != "Lieutenant") cell.Close(person->DraggableObject()->Physics()->DraggableCollider());
    for (auto* pet : GameObject::FindAll<KTEPetController>())
        if (pet->GetName() != "Kitten") cell.Close(pet->DraggableObject()->Physics()->DraggableCollider());
    DriveOut(Casualty);
    EXPECT_TRUE(IsThere(street + "Help/Casualty/Stretcher/Mattress/Lieutenant"));
    DriveHome();
    DriveOut(LostPet);
    EXPECT_TRUE(IsThere(street + "Pets/Left sill/Kitten") || IsThere(street + "Pets/Right sill/Kitten"));
}

TEST_F(FireStation, AHydrantsPuddleDriesAlsoWhenTheAppIsClosed) {
    Enter("Fire yard", 8);
    std::string hydrant = yard + "Hydrant/";
    // The puddle's alpha tells how wet it is: 0 is dry and 1 is full.
    auto wet = [&](const std::string& puddle) { return At<SpriteRenderer>(hydrant + puddle)->GetColor().a; };
    Touch(hydrant + "Left valve");
    Touch(hydrant + "Right valve");
    Wait(2);
    Touch(hydrant + "Left valve");
    // Too short for the left puddle to dry while the app runs, so the restart has to finish it.
    // The right valve was never closed, so its puddle must stay at 1.
    Wait(0.4f);
    OpenAgain();
    EXPECT_EQ(wet("Left puddle"), 0);
    EXPECT_EQ(wet("Right puddle"), 1) << "that one still sprays";
}

// A tap must change the thing itself, and not a picture in front of it.
TEST_F(FireStation, WhatIsTappedChangesWhatIsSeen) {
    // Local heights show whether the pane and the shutter's picture have moved within their own
    // frame.
    auto height = [](const std::string& pane) { return At(pane)->transform->LocalPosition().y; };
    std::string window = truck + "Door/Window", shutter = "Crew kitchen/Things/Cupboard/Shutter",
                box = roof + "Electric box";
    Touch(window);
    Touch(shutter);
    Touch(box, 0.5f);
    Wait(0.3f);
    EXPECT_LT(height(window + "/Pane"), -0.7f);
    EXPECT_GT(height(shutter + "/Picture"), 0.7f);
    EXPECT_NE(PictureOf(box + "/Picture"), "firestation/electric_box");
}

// Content that uses the scripts of this place in other ways than our station.
struct OtherFireStation : Visit {};

TEST_F(OtherFireStation, DoorsThatStandOpenShut) {
    // Both panels begin at x -1 and are described as open, with a distance of 2. Shutting must
    // therefore take them to -1 + 2 = 1, and a restart back to -1.
    Open(R"({"use": "Touch", "name": "Side door", "at": [-4, 2], "picture": "parts/button",
             "KTCFireStationAmbulanceSlideDoor": {"ambulanceDoor": "Panel", "distance": 2, "isLeft": true},
             "children": [{"name": "Panel", "at": [-1, 0]}]},
            {"use": "Touch", "name": "Gate", "at": [4, 2], "picture": "parts/button",
             "KTCFireStationSlideDoorGarage": {"leftDoor": "Panel", "distance": 2, "doorisopened": true},
             "children": [{"name": "Panel", "at": [-1, 0]}]})");
    for (std::string door : {"Side door", "Gate"}) {
        auto place = [&] { return At(door + "/Panel")->transform->LocalPosition().x; };
        EXPECT_NEAR(place(), -1, 0.01f) << door;
        Touch(door);
        Wait(1.2f);
        EXPECT_NEAR(place(), 1, 0.01f) << door;
        OpenAgain();
        EXPECT_NEAR(place(), -1, 0.01f) << door << " is open again";
    }
}

TEST_F(OtherFireStation, NothingBurnsBeforeItsMission) {
    // The fire has health from the start, but it is listed among the fires of a mission button, so
    // it must stay at size 0 until that mission is called.
    Open(R"({"use": "firestation/Fire", "at": [0, 2], "KTEFire": {"fireHealth": 1}},
            {"name": "Missions", "KTCFireStationMissionButton": {"fires": ["../Fire"]}})");
    EXPECT_EQ(At<KTCMissionFire>("Fire")->FireSize(), 0);
}

TEST_F(OtherFireStation, ALeverMayCarryItsOwnLamp) {
    // Lever and lamp are both ".", the object itself. Switching the lamp off must not switch off
    // the lever with it, which the third tap would show.
    Open(R"({"use": "Touch", "name": "Lever", "at": [0, 5], "picture": "parts/button",
             "KTCFireStationWaterCannonLever": {"lever": ".", "lightOn": "."}})");
    for (bool on : {true, false, true}) {
        Touch("Lever");
        EXPECT_EQ(At<KTCFireStationWaterCannonLever>("Lever")->isOn, on);
    }
}

TEST_F(OtherFireStation, AFilmWithoutPlayerGivesItsButtonBack) {
    // There is no player for the film, so the start can never be followed by one. The button must
    // still be there after each restart, and the second press proves that it really works again.
    Open(R"({"name": "Television", "KTCFirestationYoutube": {}, "children": [
                {"name": "Start", "at": [0, 4], "KTCFirestationPlayVideo": {"playButton": "Button"}, "children": [
                    {"use": "firestation/Part", "name": "Button", "picture": "firestation/play"}]}]})");
    for (int press = 0; press < 2; ++press) {
        Touch("Television/Start/Button");
        OpenAgain();
        EXPECT_TRUE(CanTouch("Television/Start/Button"));
    }
}

TEST_F(OtherFireStation, TheBackKeyStopsALargeFilm) {
    // The clip has four pictures at one per second and so lasts about 4 seconds. When it is found
    // stopped 0.1 after the Back key, it cannot have ended by itself.
    Open(R"({"name": "Television", "at": [0, 4], "KTCFirestationYoutube": {"fullscreenButton": "Large"}, "children": [
                {"name": "Player", "VideoPlayer": {"playOnAwake": false, "clip": {"perSecond": 1, "pictures": [
                    "firestation/film_1", "firestation/film_2", "firestation/film_3", "firestation/film_1"]}}},
                {"name": "Start", "KTCFirestationPlayVideo": {"playButton": "Button"}, "children": [
                    {"name": "Icon", "picture": "firestation/play"},
                    {"use": "firestation/Part", "name": "Button", "picture": "firestation/play"}]},
                {"use": "firestation/Part", "name": "Large", "at": [2, 0], "picture": "firestation/large",
                 "KTCFireStationTvButton": {"type": "fullscreen"}}
            ]})");
    auto player = At<VideoPlayer>("Television/Player");
    auto icon = At<SpriteRenderer>("Television/Start/Icon");
    Touch("Television/Start/Button");
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_FALSE(icon->Enabled());
    Touch("Television/Large");
    Input::PressKey("Back");
    Wait(0.1f);
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_TRUE(icon->Enabled());
}

// A station may ship its controls switched off, until somebody needs them.
TEST_F(OtherFireStation, AMissionWakesItsControls) {
    // Go and Home come with their colliders off, and the door's body is not simulated; the scripts
    // have to wake them. Street lies at -28 because the truck comes to rest 28 to the right of its
    // place there, which brings it to 0, into view.
    Open(R"({"name": "Panel", "KTIdentifier": {}, "KTCFireStationMissionChange": {
                "numerator": 1, "missionRooms": ["Mision", "Mision"]}},
            {"use": "Touch", "name": "Call", "at": [-4, 6], "picture": "parts/button",
             "KTCFireStationAllAlarmButton": {}, "KTCFireStationMissionButton": {
                "ScreenChanger": "../Panel", "click": ".", "StartButton": "../Go", "BackButton": "../Home",
                "FireTruck": "../Truck", "garageParking": "../Garage", "missionStartPos": "../Street",
                "missionRoom": "Small room", "garageRoom": "Small room"}},
            {"use": "Touch", "name": "Go", "at": [0, 6], "picture": "parts/button", "BoxCollider2D": {"enabled": false}},
            {"use": "Touch", "name": "Home", "at": [4, 6], "picture": "parts/button",
             "BoxCollider2D": {"enabled": false}},
            {"name": "Garage", "KTIdentifier": {}}, {"name": "Street", "at": [-28, 0], "KTIdentifier": {}},
            {"name": "Truck", "KTIdentifier": {}, "KTCFireStationFireAmbulanceTruck": {"door1": ["Door"]}, "children": [
                {"use": "Touch", "name": "Door", "at": [0, 2], "picture": "parts/button",
                 "Rigidbody2D": {"bodyType": "Kinematic", "simulated": false},
                 "KTEClickObjectAnimation": {"objects": ["Shut", "Open"]},
                 "children": [{"name": "Shut"}, {"name": "Open", "active": false}]}]})");
    // The scene lists the truck beside the garage, yet it is already found under it: opening the
    // scene has parked it there.
    Touch("Garage/Truck/Door");
    WaitUntilThere("Garage/Truck/Door/Open", 1);
    EXPECT_FALSE(At<Collider2D>("Go")->Enabled()) << "before the alarm";
    Touch("Call");
    Touch("Go");
    WaitUntilThere("Street/Truck", 6);
    // Street/Truck exists while the truck is still rolling in, so Home is touched only after the
    // drive has ended.
    WaitUntil([] { return !At<KTCFireStationMissionButton>("Call")->isanim; }, 3);
    Touch("Home");
    WaitUntilThere("Garage/Truck", 3);
}

TEST_F(OtherFireStation, OneButtonLowersAndRaisesThePanel) {
    // One object serves as both buttonDown and buttonUp, so each tap has to go by the state of the
    // panel: the first lowers it from 6 to 5, the second lifts it back.
    Open(R"({"name": "Panel", "at": [0, 6], "picture": "firestation/panel"},
            {"use": "Touch", "name": "Button", "at": [0, 3], "picture": "parts/button",
             "KTCFireStationControlPanelShowHide": {"pannel": "../Panel", "buttonDown": ".", "buttonUp": "."}})");
    for (float height : {5.f, 6.f}) {
        Touch("Button");
        Wait(1.1f);
        // Taking off the parent's height leaves the panel's place within its room, which can be
        // held against the numbers of the scene.
        EXPECT_NEAR(Place("Panel").y - At("Panel")->transform->Parent()->Position().y, height, 0.01f);
    }
}

TEST_F(OtherFireStation, AHatchWithoutAPlateServesFoodAlone) {
    Open(R"({"use": "machines/ServingHatch", "name": "Hatch", "at": [0, 1], "KTCSpawnInPlate": {"Plate": null}})");
    Wait(2);
    ASSERT_EQ(At("Hatch/Food/Here")->transform->ChildCount(), 1);
    // Without a plate the food stays under Food/Here, but it must still appear where the plate
    // would have stood.
    EXPECT_LT(Distance(At("Hatch/Food/Here")->transform->Child(0)->Position(),
                       At("Hatch/Plates/Here")->transform->Position()),
              0.1f);
}

// A picture may be hidden by its object, and any part may be missing.
TEST_F(OtherFireStation, WorksWithHiddenPicturesAndWithoutSomeParts) {
    Open(R"({"use": "Touch", "name": "Lamp", "at": [-6, 6], "picture": "parts/button",
             "KTCFireStationStreetLights": {"lightOn": "On", "lightBroke": "Broken", "click": "."},
             "children": [{"name": "On", "active": false, "picture": "firestation/play"},
                          {"name": "Broken", "active": false, "picture": "firestation/play"}]},
            {"use": "Touch", "name": "Bin", "at": [-2, 6], "picture": "parts/button",
             "KTCFireStationTrashCan": {"trashSocket": "Opening"},
             "children": [{"use": "Place", "name": "Opening", "KTSocket": {"enabled": false}}]},
            {"use": "Touch", "name": "Button", "at": [2, 6], "picture": "parts/button",
             "KTCFireStationGarageDoorExterior": {"garageDoor": "../Door", "buttonUp": ".", "InteriorDoor": "../Inside"}},
            {"name": "Door", "at": [2, 3.62]},
            {"name": "Inside", "KTIdentifier": {}, "KTCFireStationInteriorDoor": {}})");
    Touch("Lamp");
    EXPECT_TRUE(IsThere("Lamp/On"));
    // One tap lit the lamp, and these four make it five, the number that breaks it.
    for (int tap = 0; tap < 4; ++tap) Touch("Lamp");
    EXPECT_TRUE(IsThere("Lamp/Broken"));

    // The socket is described as disabled, so the opening must not take anything until the bin is
    // tapped, and then both collider and socket must be on.
    EXPECT_FALSE(At<Collider2D>("Bin/Opening")->Enabled());
    Touch("Bin");
    EXPECT_TRUE(At<Collider2D>("Bin/Opening")->Enabled());
    EXPECT_TRUE(At<KTSocket>("Bin/Opening")->Enabled());

    Touch("Button");
    Wait(1.1f);
    // The door rises by 4.1, from 3.62 to 7.72, although the button has no counterpart for
    // lowering it; the inner door follows.
    EXPECT_NEAR(At("Door")->transform->LocalPosition().y, 7.72f, 0.01f);
    EXPECT_TRUE(At<KTCFireStationInteriorDoor>("Inside")->isUp);
}

TEST_F(OtherFireStation, TheFirstHelmetTakesTheFirstPlace) {
    Open(R"({"use": "Place", "name": "Rack", "at": [0, 5], "takes": "Firestation\\Rack",
             "KTSocket": {"maxAcceptedItems": 4}, "KTCCustomSocketPosition": {"pos": [[-1, 0], [0, 0], [1, 0]]}},
            {"use": "Thing", "name": "Helmet", "at": [4, 1], "picture": "toys/drum", "fits": ["Firestation\\Rack"]})");
    auto helmet = At<KTDraggableObject>("Helmet");
    // Handed over directly, without a finger. The helmet is the first item in the rack, so it
    // belongs at the first entry of pos, which is x -1.
    At<KTSocket>("Rack")->Receive(helmet);
    Wait(1);
    EXPECT_NEAR(helmet->LocalPosition().x, -1, 0.01f);
}

}  // namespace
