/*
 * Plays through the police rooms, from the cell and the cellar to the garage, yard, station and
 * office, and through single machines set up from JSON text. Many machines show their state by
 * which named child is there, such as Shut or Open, so most checks ask for a path. Some tests open
 * a room with a list of others, because people and the view move between them. OpenAgain restarts
 * in the middle of things and UseAnotherApp leaves the game for a moment; both must leave the
 * machines in a state that fits together. The waits give a movement time to end, or cut it short
 * on purpose, so their lengths belong to what is tested.
 */
#include "behaviours/characters/character.h"
#include "core/objects/spawners.h"
#include "engine/device/device.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

struct Police : Visit {
    // Adds up what the nine slots of the cell's wall hold: 9 is a whole wall, 0 an open one. Which
    // brick sits in which slot makes no difference.
    static int Bricks() {
        int laid = 0;
        for (int i = 1; i <= 9; ++i) laid += At<KTSocket>(Slot(i))->Count();
        return laid;
    }

    static std::string Slot(int number) { return "Things/Cell/Slot " + std::to_string(number); }
    // Drags from one point to another in a straight pull, then waits a little so that the thing
    // let go can settle before the caller looks.
    static void Slide(Vector2 from, Vector2 to) {
        Press(from);
        Move(to, 15);
        Release();
        Wait(0.3f);
    }

    // The path of the car has to end with a slash, since the names of its parts are simply
    // appended. The door is opened before the driver is put in and shut again behind him.
    static void SeatDriver(const std::string& car) {
        std::string door = car + "Seats/Police_frontDoor/";
        Touch(door + "Shut");
        Wait(1);
        Put("Things/Floor/Police driver", car + "Seats/Driver's seat");
        // ASSERT_TRUE works only in a function that returns void, and on failure it leaves just
        // this helper, while the calling test goes on.
        ASSERT_TRUE(IsThere(car + "Seats/Driver's seat/Police driver"));
        Touch(door + "Open");
        Wait(1);
        EXPECT_TRUE(IsThere(door + "Shut"));
    }
};

TEST_F(Police, CellNeedsAKey) {
    Open("GroundFloorRoom");
    std::string cell = "Things/Cell/", door = cell + "Door/";
    // The first tap comes before the key is in the keyhole, and the door must still be shut after
    // the time it would need to open.
    Touch(door + "Shut");
    Wait(1);
    EXPECT_TRUE(IsThere(door + "Shut"));
    Put("Things/Guard's table/Surface/105_others_keys", cell + "Keyhole");
    ASSERT_TRUE(IsThere(cell + "Keyhole/105_others_keys"));
    // The key in the door is a picture, while the one that can be dragged sits in the keyhole.
    // Both must be at the same spot, within 0.05.
    Vector2 keyInDoor = At<SpriteRenderer>(door + "Shut/Key")->GetBounds().center;
    EXPECT_LT(Distance(Middle(cell + "Keyhole/105_others_keys"), keyInDoor), 0.05f) << "it is taken where it is seen";
    Touch(door + "Shut");
    WaitUntilThere(door + "Open", 1);
    OpenAgain();
    EXPECT_TRUE(IsThere(door + "Open"));
    EXPECT_TRUE(IsThere(door + "Open/Key"));
    Touch(door + "Open");
    WaitUntilThere(door + "Shut", 1);
    // With the key taken out, the picture of it must vanish from the door, and the door must
    // refuse to open again.
    Put(cell + "Keyhole/105_others_keys", OnFloor(-3));
    EXPECT_FALSE(IsThere(door + "Shut/Key"));
    Touch(door + "Shut");
    Wait(1);
    EXPECT_TRUE(IsThere(door + "Shut"));
}

TEST_F(Police, TheCellsWallFallsAndIsBuiltAgain) {
    Open("GroundFloorRoom", {"BasementRoom", "Police station"});
    std::string cell = "Things/Cell/";
    // The wall must still be whole after some time has passed and after the player was in another
    // app.
    Wait(3.5f);
    UseAnotherApp();
    Wait(0.5f);
    auto thief = At<KTDraggableObject>(cell + "Floor/Thief");
    EXPECT_TRUE(thief->Physics()->DraggableCollider()->IsLocked()) << "a shut cell keeps him";
    EXPECT_EQ(Bricks(), 9);
    EXPECT_FALSE(IsThere(cell + "Way out"));
    // One brick is enough: a tap on the middle one brings down all nine.
    Touch(Slot(5) + "/Brick 5");
    WaitUntil([&] { return Bricks() == 0; }, 7);
    EXPECT_TRUE(IsThere(cell + "Way out"));

    // Things behind the bars can be taken, too.
    Vector2 behind = Place(cell + "Door") + Vector2(0, 0.6f);
    Put(cell + "Floor/Brick 1", behind);
    // The brick is still found under Floor, and may come to rest a bit away from the point where
    // it was let go.
    EXPECT_LT(Distance(Place(cell + "Floor/Brick 1"), behind), 0.7f);

    // The exit is half bricked up. A restart keeps it like that, and the other bricks can be added then.
    Put(cell + "Floor/Brick 1", Slot(1));
    // Bricks fit into slots with other numbers, too: here Brick 6 goes into Slot 2.
    Put(cell + "Floor/Brick 6", Slot(2));
    EXPECT_EQ(Bricks(), 2);
    OpenAgain();
    EXPECT_EQ(Bricks(), 2);
    EXPECT_FALSE(IsThere(cell + "Way out"));
    Put(cell + "Floor/Brick 3", Slot(3));
    EXPECT_EQ(Bricks(), 3);
    // A wall of only three bricks falls at a tap as well.
    Touch(Slot(1) + "/Brick 1");
    WaitUntil([&] { return Bricks() == 0; }, 2);
}

TEST_F(Police, ThiefEscapesAndIsCaught) {
    Open("GroundFloorRoom", {"BasementRoom", "Police station"});
    std::string cell = "Things/Cell/";
    Touch(Slot(5) + "/Brick 5");
    Wait(7);
    Put(cell + "Floor/Thief", Place(cell + "Floor/Thief") + Vector2(0.3f, 0));
    Take(cell + "Floor/Thief");
    CarryTo(cell + "Way out");
    // The thief is still held while the view changes to the next room. He is dropped only when
    // that room is reached.
    WaitUntil([] { return Room() == "BasementRoom"; }, 2.5f);
    Drop();

    // The thief climbs the ladder, and comes out in the police station.
    std::string hole = "BasementRoom/Things/Manhole/", station = "Police station/";
    // This brick blocks the lever, so it has to go before the lever is touched.
    Put(hole + "Lower brick/Brick", Place("BasementRoom/Things") + Vector2(1, 0.4f));
    Touch(hole + "Lever");
    Wait(3);
    // He was dropped in the cellar and now lies in its Back. Putting him on the rung makes him
    // climb, and the view goes with him.
    Put("BasementRoom/Things/Back/Thief", hole + "Rung");
    WaitUntil([] { return Room() == "Police station"; }, 3);
    OpenAgain();
    Take(station + "Things/Floor/Thief");
    CarryTo(station + "To the cells");
    WaitUntil([] { return Room() == "GroundFloorRoom"; }, 2.5f);
    CarryTo(cell + "Floor");
    Drop();
    EXPECT_TRUE(IsThere(cell + "Floor/Thief"));
    // The wall must not have been built again while he was away. Three rooms and a restart lie
    // between the fall and this check.
    EXPECT_EQ(Bricks(), 0);

    Wait(4);
    Put("Things/Guard's table/Surface/105_others_keys", cell + "Keyhole");
    Touch(cell + "Door/Shut");
    WaitUntilThere(cell + "Door/Open", 1);
}

TEST_F(Police, WallThatFallsIsOpenAfterARestart) {
    Open("GroundFloorRoom");
    Touch(Slot(5) + "/Brick 5");
    Wait(1);
    // Some bricks must still be in their slots here, otherwise the restart would not catch the
    // wall in the middle of its fall.
    EXPECT_GT(Bricks(), 0);
    OpenAgain();
    // The restart finishes the fall instead of putting the remaining bricks back: no brick is left
    // in a slot, and the way out is there.
    EXPECT_EQ(Bricks(), 0);
    EXPECT_TRUE(IsThere("Things/Cell/Way out"));
}

TEST_F(Police, BrickGrowsBackAtTheFootOfTheWall) {
    Open("GroundFloorRoom", {"BasementRoom", "Police station"});
    Touch(Slot(5) + "/Brick 5");
    Wait(7);
    // The wait before this lets the wall come down completely, so the brick is thrown away from
    // the floor and not from its slot.
    At<KTDraggableObject>("Things/Cell/Floor/Brick 5")->DestroyMe();
    Wait(1);
    EXPECT_TRUE(IsThere("Things/Cell/Way out"));
    Wait(31);
    // Brick 5 comes back in Slot 1, not in Slot 5 where it was at first. This single brick also
    // closes the way out.
    EXPECT_TRUE(IsThere(Slot(1) + "/Brick 5")) << "or it would hang in the air";
    EXPECT_FALSE(IsThere("Things/Cell/Way out"));
}

TEST_F(Police, PosterFallsWhenSomebodyComesBackThroughTheHole) {
    Open("GroundFloorRoom", {"BasementRoom", "Police station"});
    // The poster's path begins with its room, since the view leaves that room and returns before
    // the last check.
    std::string cell = "Things/Cell/", poster = "GroundFloorRoom/Things/Cell/Hook/Poster";
    Put("Things/Guard's table/Surface/105_others_keys", cell + "Keyhole");
    Touch(cell + "Door/Shut");
    Wait(1);
    Touch(Slot(5) + "/Brick 5");
    Wait(4);
    // The poster is hung up only after the wall is down, so that the hole is already open when the
    // view goes away and comes back.
    Put("Things/Floor/Poster", cell + "Hook");
    ASSERT_TRUE(IsThere(poster));
    GoTo("BasementRoom", 0);
    Wait(1);
    GoTo("GroundFloorRoom", 0);
    Wait(1);
    EXPECT_FALSE(IsThere(poster));
}

TEST_F(Police, OnlyTheBricksInFrontOfTheLeverMustGo) {
    // The brick called Beside belongs to the wall named in bricksGo but lies five units to the
    // side. It stays there, and the ladder must come down all the same. In the raw string both
    // backslashes are kept, and JSON reads them as one.
    Open(R"({"use": "police/Manhole", "at": [0, 2.2],
             "below": {"Lever": {"KTCPoliceManHole": {"bricksGo": "../Wall"}}},
             "children": [{"name": "Wall", "KTIdentifier": {}, "children": [
                {"use": "Place", "name": "Beside", "at": [-5, 1.4], "takes": "Police\\Brick",
                 "children": [{"use": "police/Brick"}]}]}]})");
    Put("Manhole/Lower brick/Brick", OnFloor(3, 0.4f));
    Touch("Manhole/Lever");
    WaitUntilThere("Manhole/Ladder/4", 3);
}

TEST_F(Police, LadderLeadsIntoTheStation) {
    Open("BasementRoom", {"Police station", "GroundFloorRoom"});
    std::string hole = "Things/Manhole/";
    // The lever is tapped before the brick is moved, to show that it stays up as long as the brick
    // is there.
    Touch(Middle(hole + "Lever"));
    Wait(1);
    EXPECT_TRUE(IsThere(hole + "Lever/Up")) << "a brick blocks it";
    Put(hole + "Lower brick/Brick", OnFloor(1, 0.4f));
    Touch(hole + "Lever");
    WaitUntilThere(hole + "Ladder/4", 3);
    // The lever in the cellar also opens the hole in the station above, so both ends are checked.
    EXPECT_TRUE(IsThere("Police station/Down the manhole"));
    OpenAgain();
    EXPECT_TRUE(IsThere(hole + "Ladder/4"));
    Put("Things/Floor/Cellar boy", hole + "Rung");
    WaitUntil([] { return Room() == "Police station"; }, 3);
    EXPECT_TRUE(IsThere("Police station/Things/Floor/Cellar boy"));
    // The screen point (0, 0) gives the left edge of the view in world units. The boy has to be
    // more than one unit to the right of it.
    float left = KTCameraManager::Instance()->GameCamera()->ScreenToWorld({0, 0}).x;
    EXPECT_GT(Place("Police station/Things/Floor/Cellar boy").x, left + 1) << "he is seen";
}

// A finger changes the lever meanwhile, or the player leaves the game at that moment.
TEST_F(Police, NobodyIsLeftOnTheLadder) {
    Open("BasementRoom", {"Police station", "GroundFloorRoom"});
    std::string hole = "Things/Manhole/";
    Put(hole + "Lower brick/Brick", OnFloor(1, 0.4f));
    Touch(hole + "Lever");
    // A wait of 0.7 is shorter than the ladder needs, so the player leaves the game between the
    // pull of the lever and the ladder's arrival.
    Wait(0.7f);
    UseAnotherApp();  // before the ladder comes down
    Wait(3);
    Take("Things/Floor/Cellar boy");
    CarryTo(hole + "Rung");
    Release();
    // The lever is moved back while the boy is on the rung. He must still arrive above, and the
    // ladder must go up again after him.
    Touch(Middle(hole + "Lever"));
    Wait(4);
    EXPECT_TRUE(IsThere("Police station/Things/Floor/Cellar boy"));
    EXPECT_TRUE(IsThere(hole + "Ladder/1"));

    GoTo("BasementRoom", Place(hole + "Lever").x);
    Touch(Middle(hole + "Lever"), 0.03f);
    OpenAgain();  // the lever is half down
    // Either result is right after a restart at this moment. What counts is that the ladder and
    // the hole above agree, and that the next tap changes both.
    bool isOpen = IsThere(hole + "Ladder/4");
    EXPECT_EQ(IsThere("Police station/Down the manhole"), isOpen);
    Touch(hole + "Lever");
    Wait(4);
    EXPECT_EQ(IsThere(hole + "Ladder/4"), !isOpen);
    EXPECT_EQ(IsThere("Police station/Down the manhole"), !isOpen);
}

TEST_F(Police, RopeLeadsIntoTheCell) {
    Open("BasementRoom", {"GroundFloorRoom", "Police station"});
    // He may land in Back or on Floor when he comes down, so his path is worked out anew at each
    // call.
    auto boy = [] {
        std::string things = "BasementRoom/Things/";
        return things + (IsThere(things + "Back/Cellar boy") ? "Back" : "Floor") + "/Cellar boy";
    };
    // The first round lets him climb on, the second restarts the game while he climbs. In both the
    // view then goes elsewhere and must stay there.
    for (bool isClosed : {false, true}) {
        Take(boy());
        CarryTo("BasementRoom/Things/Rope/End");
        Release();
        Wait(0.4f);
        if (isClosed) OpenAgain();
        KTCameraManager::Instance()->GoToRoom("Police station");
        Wait(4);
        EXPECT_EQ(Room(), "Police station") << "nobody is fetched to where he climbs";
        KTCameraManager::Instance()->GoToRoom("BasementRoom");
        WaitUntil([&] { return IsThere(boy()); }, 1);  // he has come down again
    }
    // Now nobody interferes: the view follows him up, and he ends on the floor of the cell.
    Put(boy(), "BasementRoom/Things/Rope/End");
    WaitUntil([] { return Room() == "GroundFloorRoom"; }, 4);
    EXPECT_TRUE(IsThere("GroundFloorRoom/Things/Cell/Floor/Cellar boy"));
}

TEST_F(Police, WhoClimbsWhileTheViewSlidesOnCanBeTaken) {
    Open("BasementRoom", {"GroundFloorRoom", "Police station"});
    Take("Things/Floor/Cellar boy");
    CarryTo("Things/Rope/End");
    Release();
    Wait(0.4f);
    // The pointer is taken while he hangs on the rope, because his path changes when he arrives.
    auto boy = At<KTECharacterController>("Things/Rope/End/Cellar boy");
    SlideOutOfView(boy);
    // He first leaves the view as somebody carried along in the menu. The wait ends once he is no
    // longer there, and he must then be in the cell.
    WaitUntil([&] { return !boy->IsInMenu(); }, 4);  // he is where the view is now
    EXPECT_TRUE(IsThere("GroundFloorRoom/Things/Cell/Floor/Cellar boy"));
}

TEST_F(Police, CarDrivesOutWithItsSiren) {
    Open("Police garage", {"Police yard"});
    std::string car = "Things/Police car/", siren = car + "Roof/Siren/Pictures/On/Howl";
    EXPECT_TRUE(IsThere(car + "Roof/Siren/Pictures/On")) << "it shines";
    EXPECT_FALSE(IsThere(siren));
    Vector2 home = Place("Things/Police car"), jack = Middle("Things/Jack");
    // The finger grips the middle of the jack, but the jack's own position has to reach the point.
    // So the finger moves by the difference of the two: from x 2 to a point at x 5 it would be 3
    // to the right.
    Vector2 below = jack + Place("Things/Points/Right point") - Place("Things/Jack");
    Touch("Things/Gate");
    Wait(5);
    EXPECT_EQ(Place("Things/Police car"), home) << "nobody drives";
    // The second tap shuts the gate again, so that the driver gets in while the car is still at
    // home.
    Touch("Things/Gate");
    Wait(2);
    SeatDriver(car);
    auto driver = At<KTDraggableObject>(car + "Seats/Driver's seat/Police driver");
    // Whether somebody can be taken is read from the lock on his collider. It changes with the
    // view and with the car, so it is asked anew each time.
    auto canBeTaken = [&] { return !driver->Physics()->DraggableCollider()->IsLocked(); };
    EXPECT_FALSE(canBeTaken());
    EXPECT_FALSE(CanTouch(car + "Seats/Driver's seat/Police driver/Pictures/Hat/PoliceCap")) << "not above the roof";
    KTCameraManager::Instance()->GoToRoom("Police yard");
    Wait(2);
    EXPECT_TRUE(canBeTaken()) << "out of the menu strip";
    KTCameraManager::Instance()->GoToRoom("Police garage");
    Wait(1);
    EXPECT_FALSE(canBeTaken());
    Touch("Things/Gate");
    WaitUntil([&] { return Place("Things/Police car").x > home.x + 3; }, 6);
    // The player leaves the game while the car is on its way. The drive and the siren must go on
    // afterwards.
    UseAnotherApp();
    Wait(0.5f);
    GoTo("Police garage", home.x);
    EXPECT_TRUE(IsThere(siren));
    // The point for the jack is gone while the car is away, so a jack put down there has nothing
    // to lift.
    EXPECT_FALSE(IsThere("Things/Points/Right point"));
    Slide(jack, below);
    Touch("Things/Jack");
    EXPECT_GT(Place("Things/Police car").x, home.x + 3) << "it can't be lifted now";
    Wait(2);
    EXPECT_TRUE(canBeTaken()) << "out of the menu strip, while the car is away";
    // This has to last until the car is home again; then the siren is off and the gate is back at
    // its first picture.
    Wait(20);
    EXPECT_NEAR(Place("Things/Police car").x, home.x, 0.01f);
    EXPECT_FALSE(IsThere(siren));
    EXPECT_TRUE(IsThere("Things/Gate/1"));
}

TEST_F(Police, WhoGrowsBackBehindAShutDoorStaysInTheCar) {
    Open("Police garage");
    std::string seats = "Things/Police car/Seats/";
    auto woman = At<KTDraggableObject>(seats + "Last seat/Patrol woman");
    auto canBeTaken = [&] { return !woman->Physics()->DraggableCollider()->IsLocked(); };
    EXPECT_FALSE(canBeTaken());
    Touch(seats + "Police_backDoor/Shut");
    Wait(1);
    EXPECT_TRUE(canBeTaken());
    // She is thrown away while the door is open, and the door is shut before she grows back. She
    // must then be locked in like at the start.
    woman->DestroyMe();
    Touch(seats + "Police_backDoor/Open");
    Wait(40);
    EXPECT_FALSE(canBeTaken()) << "not even beside the door";
}

TEST_F(Police, JackGivesTheCarANewWheel) {
    Open("Police garage");
    std::string car = "Things/Police car/", wheel = car + "Left wheel/";
    Vector2 from = Middle("Things/Jack");
    Vector2 to = from + Place("Things/Points/Left point") - Place("Things/Jack");
    Slide(from, to);
    Touch("Things/Jack");
    Wait(0.5f);
    // A turn other than 0 shows that the car stands on the jack. Only then is the wheel changed
    // below.
    EXPECT_NE(At("Things/Police car")->transform->LocalEuler().z, 0);
    UseAnotherApp();  // the car stays on its jack
    Wait(0.5f);
    Put(wheel + "Tyre", OnFloor(-6, 0.5f));
    Put("Things/Rack/Surface/Star tyre", car + "Left wheel");
    EXPECT_TRUE(IsThere(wheel + "Star tyre"));
    // Pulling the jack away sets the car down, which must bring its turn back to exactly 0.
    Slide(Middle("Things/Jack"), from);
    EXPECT_EQ(At("Things/Police car")->transform->LocalEuler().z, 0);
    OpenAgain();
    EXPECT_TRUE(IsThere(wheel + "Star tyre"));
    Vector2 grip = Middle("Things/Jack/Handle/Grip");  // it can be carried by its handle, too
    Slide(grip, grip + Place("Things/Points/Right point") - Place("Things/Jack"));
    // DeltaAngle measures from 0 in the shorter direction, so that a handle at 355 degrees counts
    // as -5 and can be compared with small turns.
    auto turn = [] { return DeltaAngle(0, At("Things/Jack/Handle")->transform->LocalEuler().z); };
    float before = turn();
    grip = Middle("Things/Jack/Handle/Grip");
    // A pull of only 0.1 should turn the handle by about 5 degrees. A handle that jumped to the
    // finger would turn much further.
    Slide(grip, grip - Vector2(0, 0.1f));
    EXPECT_NEAR(turn(), before + 5, 3) << "it turns from where it was left";
    for (float stroke : {-1.3f, 1.3f, -1.3f}) {
        // The grip moves with the handle, so its middle is looked up again before each of the
        // three strokes.
        grip = Middle("Things/Jack/Handle/Grip");
        Slide(grip, grip + Vector2(0, stroke));
    }
    EXPECT_TRUE(CanTouch(car + "Right wheel/Tyre")) << "the handle lifts it, too";
    // The tyre is thrown away while the car is lifted, and the jack is gone before it grows back.
    // On a standing car the new tyre must not come off.
    At<KTDraggableObject>(car + "Right wheel/Tyre")->DestroyMe();
    Slide(Middle("Things/Jack"), from);
    Wait(40);
    EXPECT_FALSE(CanTouch(car + "Right wheel/Tyre")) << "it grew on a car that stands on its wheels";
}

TEST_F(Police, SpongeSoapsTheCarAndIsRinsed) {
    Open("Police garage");
    std::string side = "Things/Police car/Right side";
    Take("Things/Floor/2_cleaningtools_sponge");
    CarryTo(Middle(side));
    // The foam belongs to the side of the car and plays while the sponge is held over it. It must
    // stop as soon as the sponge is over the water.
    EXPECT_TRUE(At(side)->Within<ParticleSystem>()->IsPlaying());
    CarryTo("Things/Bucket/Water");
    EXPECT_FALSE(At(side)->Within<ParticleSystem>()->IsPlaying()) << "only the car is soapy";
    Drop();
    EXPECT_TRUE(IsThere("Things/Bucket/Water/2_cleaningtools_sponge"));
}

TEST_F(Police, MachinesGoOnWithoutSomeOfTheirParts) {
    // Each case is a scene in which some fields of a machine are null, the parts to touch in this
    // order, and the path that must appear at the end.
    struct Case {
        const char* machine;
        std::vector<std::string> touched;
        const char* seen;
    };
    const Case cases[] = {
        {R"({"use": "police/DogHouse", "at": [0, 2.2],
             "below": {"Door": {"KTCPoliceDogHouse": {"screw": null, "locker": null}}}})",
         {"Dog house/Door/Unlock", "Dog house/Door"},
         "Dog house/Door/Open"},
        {R"({"use": "police/Cell", "at": [0, 2.2],
             "below": {"Door": {"KTCPoliceCellDoor": {"socket": null, "state1": null}}}})",
         {"Cell/Door/Shut"},
         "Cell/Door/Open"},
        {R"({"use": "police/Closet", "at": [0, 2.2],
             "KTCPoliceLiftDown": {"coffeMachine": null, "aquariumTransform": null}})",
         {"Secret closet/Hand"},
         "Secret closet/Secret"},
    };
    for (auto& [machine, touched, seen] : cases) {
        SCOPED_TRACE(seen);
        Open(machine);
        // The result must not be there from the start, otherwise the taps would prove nothing.
        EXPECT_FALSE(IsThere(seen));
        for (auto& part : touched) {
            Touch(part);
            Wait(1);
        }
        EXPECT_TRUE(IsThere(seen));
    }
}

TEST_F(Police, MachinesSwitchOnWhatContentHasOff) {
    // Each entry holds the content's name, the path of the machine with its slash, and the part
    // whose collider is switched off. For the cell the last two join to "Cell/Keyhole".
    const std::array<std::string, 3> parts[] = {{"police/Carousel", "Carousel/", "Beam/Seat"},
                                                {"police/Printer", "Printer/", "Plate"},
                                                {"police/Cell", "Cell/", "Keyhole"},
                                                {"police/SandPit", "Sand pit/", "Below 2/Bone"}};
    for (auto& [machine, name, part] : parts) {
        Open(R"({"use": ")" + machine + R"(", "at": [0, 2], "below": {")" + part +
             R"(": {"BoxCollider2D": {"enabled": false}}}})");
        EXPECT_TRUE(At<BoxCollider2D>(name + part)->Enabled()) << name << part;
    }
    Open(R"({"use": "police/Closet", "at": [0, 2.2],
             "below": {"Coffee tower": {"BoxCollider2D": {"enabled": false}}}})");
    // The first tap opens the closet and the second shuts it. Only then is the tower back in its
    // place and its collider checked.
    for (int tap = 0; tap < 2; ++tap) {
        Touch("Secret closet/Hand");
        Wait(1);
    }
    EXPECT_TRUE(At<BoxCollider2D>("Secret closet/Coffee tower")->Enabled());
}

TEST_F(Police, DogsPlayInTheYard) {
    Open("Police yard");
    std::string house = "Things/Dog house/Door/", seat = "Things/Course/Way/Seat";
    // The screw's place is noted while the house is still locked, to compare it with the place
    // after locking again.
    float lock = Place(house + "Screw").x;
    Touch(house + "Unlock");
    Wait(1);
    Touch("Things/Dog house/Door");
    WaitUntilThere(house + "Open", 1);
    Put("Things/Floor/Rex", house + "Inside");
    EXPECT_TRUE(IsThere(house + "Inside/Rex"));
    // Bella is followed by pointer, since her parent changes from the floor to the seat and again
    // at the end of the course.
    auto bella = At<KTDraggableObject>("Things/Floor/Bella");
    float start = bella->WorldPosition().x;
    Put("Things/Floor/Bella", seat);
    ASSERT_TRUE(IsThere(seat + "/Bella"));
    // The player leaves the game while she is on the course. She must still come more than three
    // units further than she began.
    UseAnotherApp();
    Wait(0.5f);
    GoTo("Police yard", start);
    WaitUntil([&] { return bella->WorldPosition().x > start + 3; }, 8);  // at the end of the slide
    // The shovel is accepted by the sand pit just like a dog. The seat of the course must tell
    // them apart.
    Put("Things/Floor/Shovel", "Things/Sand pit/Spot 1");
    ASSERT_TRUE(IsThere("Things/Sand pit/Spot 1/Shovel")) << "it digs, too";
    Put("Things/Sand pit/Spot 1/Shovel", seat);
    EXPECT_FALSE(IsThere(seat + "/Shovel")) << "but runs no course";
    OpenAgain();
    EXPECT_TRUE(IsThere(house + "Inside/Rex"));
    Touch(Middle(house + "Unlock"));
    WaitUntilThere(house + "Shut", 1);  // there is no screw now
    Wait(0.2f);
    EXPECT_NEAR(Place(house + "Screw").x, lock, 0.01f) << "it is locked again";
}

TEST_F(Police, DogFindsWhatIsBuried) {
    Open("Police yard");
    std::string pit = "Things/Sand pit/";
    // The bone lies open at first, so a tap throws sand over it and leaves a mound. A dog put on
    // the spot digs it out again.
    Touch(pit + "Below 2/Bone");
    EXPECT_TRUE(IsThere(pit + "Spot 2/Mound")) << "a tap buries it";
    Put("Things/Floor/Bella", pit + "Spot 2");
    EXPECT_TRUE(IsThere(pit + "Spot 2/Hole")) << "a dog digs it out";
    auto found = At<KTDraggableObject>(pit + "Below 2/Bone");
    Put(pit + "Below 2/Bone", OnFloor(8, 0.5f));
    Wait(50);
    // This puts the bone back into the ground directly, without a finger, and it is taken out
    // again at once. The pit must still bury something by itself in the time that follows.
    At<KTSocket>(pit + "Below 2")->Receive(found.get());
    Put(pit + "Below 2/Bone", OnFloor(8, 0.5f));
    Wait(42);  // what the player has buried doesn't delay the next thing
    int buried = 0;
    for (int i = 1; i <= 4; ++i) buried += At<KTSocket>(pit + "Below " + std::to_string(i))->Count();
    // Exactly one of the four places may be filled by then, wherever the pit has chosen to bury
    // it.
    EXPECT_EQ(buried, 1);
    Put("Things/Floor/Rex", pit + "Spot 1");
    EXPECT_TRUE(IsThere(pit + "Spot 1/Hole"));

    // Looks for the place that holds something and remembers the thing in it. It needs at least
    // one filled place, as the next step uses the result directly.
    Ref<KTDraggableObject> bone;
    for (int i = 1; i <= 4; ++i)
        if (auto below = At<KTSocket>(pit + "Below " + std::to_string(i)); below->Count()) bone = below->FirstChild();
    bone->DestroyMe();
    WaitUntil([&] { return bone->HaveASocketParent(); }, 21);  // what was thrown away is buried again
}

TEST_F(Police, BoneGrowsBackUnderTheSand) {
    Open("Police yard");
    std::string pit = "Things/Sand pit/";
    auto bone = At<KTDraggableObject>(pit + "Below 2/Bone");
    bone->DestroyMe();
    // The hole is filled up while the bone is gone, so the bone grows back under closed sand.
    Touch(Middle(pit + "Spot 2/Hole"));
    Wait(32);
    // The bone exists again, but its pictures are off until a dog digs at the spot. The pointer
    // from the start stays usable after DestroyMe.
    EXPECT_FALSE(bone->Sprites()->Active());
    Put("Things/Floor/Bella", pit + "Spot 2");
    EXPECT_TRUE(bone->Sprites()->Active()) << "a dog digs it out";
}

TEST_F(Police, PhotographsComeOutOfTheMachines) {
    Open("Police station", {"GroundFloorRoom", "BasementRoom"});
    Take("Things/Floor/Sergeant");
    CarryTo("Things/Photo booth/Seat");
    Release();
    WaitUntil([] { return IsHeard("studio/shutter"); }, 1);
    WaitUntilThere("Things/Photo booth/Shelf/photo_booth", 4);
    // The printer stands elsewhere in the same room, so the view is moved to it before the girl is
    // put on its platform.
    GoTo(Room(), Place("Things/Printer").x);
    Wait(0.2f);
    Put("Things/Floor/Lost girl", "Things/Printer/Platform");
    Touch("Things/Printer/Button");
    EXPECT_FALSE(CanTouch("Things/Printer/Button")) << "one page at a time";
    WaitUntilThere("Things/Printer/Shelf/paper_page", 4);
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Photo booth/Shelf/photo_booth"));
    EXPECT_TRUE(IsThere("Things/Printer/Shelf/paper_page"));
    Put("Things/Printer/Platform/Lost girl", OnFloor(-1, 0.4f));
    // A page on the plate is copied instead of a person on the platform. The girl is taken off
    // first, and in the end one page lies on the plate and another on the shelf.
    Put("Things/Printer/Shelf/paper_page", "Things/Printer/Plate");
    Touch("Things/Printer/Button");
    Wait(4);
    EXPECT_TRUE(IsThere("Things/Printer/Shelf/paper_page")) << "its copy";
    EXPECT_TRUE(IsThere("Things/Printer/Plate/paper_page"));
}

TEST_F(Police, ADogIsScannedLikeAnybody) {
    Open("Police station", {"GroundFloorRoom", "BasementRoom"});
    Put("Things/Floor/Sniffer dog", "Things/Printer/Platform");
    Touch("Things/Printer/Button");
    // Only the arrival of some page on the shelf is checked, not its name or picture.
    WaitUntil([] { return At("Things/Printer/Shelf")->transform->ChildCount() > 0; }, 5);
}

TEST_F(Police, PrinterNeverRunsOutOfPaper) {
    Open("Police station", {"GroundFloorRoom", "BasementRoom"});
    auto print = [] {
        // The spawner is looked up at each call, because this lambda is used before and after the
        // restart.
        auto paper = At<KTClickSpawner>("Things/Printer/Paper");
        Touch("Things/Printer/Button");
        Wait(7);
        return paper->SpawnedDraggable();
    };
    GoTo(Room(), Place("Things/Printer").x);
    Wait(0.2f);
    Put("Things/Floor/Lost girl", "Things/Printer/Platform");
    for (int i = 0; i < 6; ++i) print();
    // Six pages were printed without taking any from the shelf, yet one must still be available
    // for the next print.
    EXPECT_EQ(At<KTClickSpawner>("Things/Printer/Paper")->AvailItemsCount(), 1);
    OpenAgain();
    auto first = print();
    // Two prints in a row must give two different objects, so the page just printed isn't the one
    // used again.
    auto second = print();
    ASSERT_TRUE(first && second);
    EXPECT_NE(first, second) << "the oldest page is taken";
}

TEST_F(Police, BoothNeverRunsOutOfPaper) {
    Open("Police station", {"GroundFloorRoom", "BasementRoom"});
    auto paper = At<KTClickSpawner>("Things/Photo booth/Paper");
    // It starts as null, so the first round also fails if no photo comes out. Each later one is
    // compared with the photo before it.
    Ref<KTDraggableObject> lastPhoto;
    for (int i = 0; i < 8; ++i) {
        Put("Things/Floor/Sergeant", "Things/Photo booth/Seat");
        Wait(3);
        Ref<KTDraggableObject> photo = paper->SpawnedDraggable();
        EXPECT_NE(photo, lastPhoto);
        lastPhoto = photo;
        // The sergeant goes back to the floor, since the next round takes him from there.
        Put("Things/Photo booth/Seat/Sergeant", OnFloor(1, 0.4f));
    }
}

TEST_F(Police, AlarmShutsTheWayOut) {
    Open("Police station", {"GroundFloorRoom", "BasementRoom"});
    Touch("Things/Alarm");
    WaitUntilGone("To the avenue", 1);
    OpenAgain();
    EXPECT_FALSE(IsThere("To the avenue"));
    Touch("Things/Alarm");
    WaitUntilThere("To the avenue", 1);
    // The alarm stores 0 when it is switched off. The default of -1 would show that nothing was
    // stored at all.
    EXPECT_EQ(Preferences::GetInt("False", -1), 0);
    Preferences::Set("False", 1);  // also rings again where no room saves the lever
    OpenAgain();
    EXPECT_FALSE(IsThere("To the avenue"));
}

TEST_F(Police, CabinetOpensAndShutsEitherDoor) {
    Open("BasementRoom", {"Police station", "GroundFloorRoom"});
    for (std::string door : {"Things/Cabinet/Left door/", "Things/Cabinet/Right door/"}) {
        Touch(door + "Shut");
        Wait(1);
        // The dinosaur is behind one of the doors only. It is moved out before the brick goes in.
        if (IsThere(door + "Inside/Hidden dinosaur")) Put(door + "Inside/Hidden dinosaur", OnFloor(-6, 0.5f));
        Put("Things/Floor/Brick", door + "Inside");
        ASSERT_TRUE(IsThere(door + "Inside/Brick"));
        Touch(door + "Open");
        Wait(1);
        OpenAgain();
        // Behind the shut door the brick's pictures are off, but the brick is still inside and can
        // be taken out once the door opens.
        EXPECT_FALSE(IsThere(door + "Inside/Brick/Pictures"));
        Touch(door + "Shut");
        Wait(1);
        // The brick has to be back on the floor for the second door, which uses the same one.
        Put(door + "Inside/Brick", OnFloor(1, 0.5f));
        EXPECT_TRUE(IsThere("Things/Floor/Brick"));
    }
}

TEST_F(Police, SteamBlowsTheSootAway) {
    Open("BasementRoom", {"Police station", "GroundFloorRoom"});
    std::string valve = "Things/Valve/";
    Touch(valve + "Wheel");
    WaitUntilGone(valve + "Left spot/Soot/Pictures", 5);  // it comes back later
}

TEST_F(Police, DogsLeaveSomethingOnTheGrass) {
    Open("Police yard");
    auto droppings = At<KTClickSpawner>("Things/Droppings");
    EXPECT_EQ(droppings->AvailItemsCount(), 4);
    // The count falls from 4 to 2, so two of them must have been dropped within this time.
    WaitUntil([&] { return droppings->AvailItemsCount() == 2; }, 125);  // one of each dog
}

TEST_F(Police, KeyCannotBeLockedIntoTheSafe) {
    Open("Police office");
    std::string safe = "Things/Safe/", keys = "Safe keys";
    Vector2 gate = Middle(safe + "Gate");
    // The gate opens to the left by 2.5, and the same two points serve to pull it open and shut.
    Vector2 aside = gate - Vector2(2.5f, 0);
    Slide(gate, aside);
    EXPECT_FALSE(IsThere(safe + "Inside/Gold")) << "it is locked";
    Put("Things/Floor/" + keys, safe + "Lock");
    Slide(gate, aside);
    ASSERT_TRUE(IsThere(safe + "Inside/Gold"));
    // The key is moved from the lock into the open safe, and the gate is then shut in front of it.
    Put(safe + "Lock/" + keys, safe + "Inside");
    ASSERT_TRUE(IsThere(safe + "Inside/" + keys));
    Slide(aside, gate);
    EXPECT_FALSE(IsThere(safe + "Inside/" + keys));
    OpenAgain();
    // The lock is empty now and the key is behind the gate. The gate must open all the same, even
    // after a restart, or the key could not be reached again.
    Slide(gate, aside);
    EXPECT_TRUE(IsThere(safe + "Inside/" + keys));
}

TEST_F(Police, TheBagMachineShinesUntilAllBagsAreBack) {
    Open("Police office", {"Police station", "Police garage", "GroundFloorRoom"});
    std::string opening = "Things/Bag machine/Opening", light = "Things/Bag machine/Light";
    EXPECT_EQ(PictureOf(light), "");
    // Five bags are taken out and laid one unit apart, from x -2 to 2.
    for (float x : {-2.f, -1.f, 0.f, 1.f, 2.f}) PutNext(opening, OnFloor(x, 0.3f));
    for (int i = 0; i < 5; ++i) {
        // This is checked before each bag goes back, so with 0 to 4 bags returned the light must
        // still shine. After the fifth it looks as it did at the start.
        EXPECT_NE(PictureOf(light), "") << "after " << i;
        Put("Things/Floor/Bag", Middle(opening));
    }
    EXPECT_EQ(PictureOf(light), "");
}

TEST_F(Police, HandOpensTheSecretCloset) {
    Open("Police office");
    std::string closet = "Things/Secret closet/";
    Touch(closet + "Hand");
    Wait(2);
    EXPECT_TRUE(IsThere(closet + "Secret"));
    EXPECT_FALSE(IsThere(closet + "Coffee tower"));
    OpenAgain();
    EXPECT_TRUE(IsThere(closet + "Secret"));
    // The closet is open here, so this tap shuts it. The restart after 0.1 must finish that
    // movement and not leave the wall halfway.
    Touch(closet + "Hand");
    Wait(0.1f);
    OpenAgain();  // while the wall slides
    EXPECT_TRUE(IsThere(closet + "Coffee tower"));
    EXPECT_TRUE(IsThere(closet + "Wall/Shut"));
    Touch(closet + "Hand");
    WaitUntilThere(closet + "Wall/Open", 2);
}

TEST_F(Police, AGateWithItsOwnLockSlidesOnlyWithAKey) {
    // The handle's collider is switched off here, so it can be pulled only after the key in the
    // lock has made the gate switch it on.
    Open(R"({"name": "Gate", "KTIdentifier": {}, "at": [0, 3], "KTCPoliceSafeGate": {"minX": -2.5, "maxX": 0.1},
             "children": [
                {"use": "Touch", "name": "Handle", "BoxCollider2D": {"size": [1, 1], "enabled": false},
                 "KTClickableObject": {"actAsBackground": false}},
                {"use": "Place", "name": "Lock", "at": [2, 0], "takes": "Police\\Safe key"}]},
            {"use": "police/Keys", "name": "Key", "at": [5, 1]})");
    // Pulls the handle one unit to the left, well within minX, and returns where the gate stands
    // afterwards.
    auto pull = [] {
        Press(Middle("Gate/Handle"));
        Move(Middle("Gate/Handle") + Vector2(-1, 0), 10);
        Release();
        return Place("Gate").x;
    };
    float shut = Place("Gate").x;
    EXPECT_EQ(pull(), shut);
    Put("Key", "Gate/Lock");
    EXPECT_LT(pull(), shut - 0.5f);
}

TEST_F(Police, PlainMachinesAnswerOnlyWhenTheyCanWork) {
    // This handle can be touched from the start, unlike one whose collider is off, so the gate
    // must slide although its lock is empty.
    Open(R"({"name": "Gate", "KTIdentifier": {}, "at": [0, 3],
             "KTCPoliceSafeGate": {"minX": -2.5, "maxX": 0, "redLight": "Red", "greenLight": "Green"},
             "children": [
                {"use": "Touch", "name": "Handle", "BoxCollider2D": {"size": [1, 1]},
                 "KTClickableObject": {"actAsBackground": false}},
                {"use": "Place", "name": "Lock", "at": [2, 0], "takes": "Police\\Safe key"},
                {"name": "Red", "picture": "police/lamp_red"},
                {"name": "Green", "active": false, "picture": "police/lamp_green"}]},
            {"use": "police/Printer", "at": [6, 2], "KTCPolicePrinter": {"answersEmpty": false}},
            {"use": "people/Man", "name": "Guest", "at": [-5, 1]})");
    float shut = Place("Gate").x;
    Slide(Middle("Gate/Handle"), Middle("Gate/Handle") - Vector2(1, 0));
    EXPECT_LT(Place("Gate").x, shut - 0.5f) << "its handle can be touched, so it isn't locked";
    // With answersEmpty set to false the button takes no touch until somebody is on the platform.
    EXPECT_FALSE(CanTouch("Printer/Button"));
    Put("Guest", "Printer/Platform");
    EXPECT_TRUE(CanTouch("Printer/Button"));
}

TEST_F(Police, ADogHouseMayBeSwitchedOffUntilItsScrewIsOut) {
    Open(R"({"use": "Touch", "name": "House", "at": [0, 2], "BoxCollider2D": {"enabled": false, "size": [1.7, 1.8]},
             "KTEClickObjectAnimation": {"objects": ["Shut", "Open"]},
             "KTCPoliceDogHouse": {"screw": "Screw", "locker": "Lock", "unlock": "Unlock"},
             "children": [
                {"name": "Shut", "picture": "police/dog_door_1"}, {"name": "Lock", "picture": "police/lock_plate"},
                {"name": "Open", "active": false, "picture": "police/dog_door_3"}, {"name": "Screw"},
                {"use": "Touch", "name": "Unlock", "at": [0.8, 0.9], "BoxCollider2D": {"size": [1, 1]}}]})");
    // The house itself can't be touched yet. Its collider is off in the scene, and taking the
    // screw out must switch it on.
    EXPECT_FALSE(CanTouch("House"));
    Touch("House/Unlock");
    Wait(2);
    Touch("House");
    WaitUntilThere("House/Open", 1);
}

TEST_F(Police, TheEndSoundOfTheAlarmsLeverHowlsUntilTheAlarmIsOff) {
    Open(R"({"use": "Machine", "name": "Alarm", "at": [0, 2], "KTCPoliceAlarm": {"leverOn": "On", "leverOff": "Off"},
             "KTEClickObjectAnimation": {"objects": ["Up", "Down"], "endSound": "splash"},
             "children": [{"name": "Up", "picture": "police/lever_off"}, {"name": "On"}, {"name": "Off"},
                          {"name": "Down", "active": false, "picture": "police/lever_on"}]})");
    Touch("Alarm");
    // The wait is long so that a sound played once with the lever's movement would not be enough.
    Wait(6);
    EXPECT_TRUE(IsHeard("splash"));
    OpenAgain();
    // The alarm was on before the restart, so the sound must start again without a tap.
    Wait(6);
    EXPECT_TRUE(IsHeard("splash"));
    Touch("Alarm");
    Wait(1);
    EXPECT_FALSE(IsHeard("splash"));
}

TEST_F(Police, ASmallPhotoStaysWhereItComesOut) {
    Open(R"({"use": "police/PhotoBooth", "at": [0, 2],
             "KTCPolicePhotograph": {"fillsPaper": false, "falls": false, "moveTo": [3, 2]}},
            {"use": "people/Man", "name": "Guest", "at": [-5, 1]})");
    Put("Guest", "Photo booth/Seat");
    Wait(4);
    // The photo is still below the spawner Paper, since with falls set to false it isn't dropped
    // to the floor.
    auto photo = At("Photo booth/Paper")->Within<KTDraggableObject>();
    ASSERT_TRUE(photo);
    // moveTo counts from the booth: with the booth at (0, 2) and moveTo (3, 2) the photo has to
    // end at (3, 4).
    EXPECT_LT(Distance(photo->WorldPosition(), Place("Photo booth") + Vector2(3, 2)), 0.01f);
    EXPECT_NEAR(photo->Sprites()->MainSprite()->GetBounds().Size().y, 0.44f, 0.01f);
}

}  // namespace
