/*
 * Plays hotel rooms and their furniture with simulated fingers, then checks paths, pictures,
 * colliders and positions. A test opens either named rooms or a small scene written as JSON, and
 * moves things with the helpers inherited from Visit. A thing that a place accepts is found below
 * that place's path, so a check of place plus name shows where it ended up. Many tests reopen the
 * game halfway and repeat their checks, because the state has to survive that. Steps within a test
 * build on each other: what one leaves in the hand, on a floor or in the lift is where the next
 * one starts.
 */
#include "behaviours/characters/character.h"
#include "behaviours/machines/elevator.h"
#include "behaviours/toolkit/effect.h"
#include "engine/particles/particle_system.h"
#include "visit.h"

namespace {

struct HotelTest : Visit {
    // Something must already be held when this is called. The distance x counts from the place of
    // the room's floor, not from the room's own place: 2.6 means 2.6 to the right of it and 0.9
    // above.
    static void LetGoAt(const std::string& room, float x) {
        CarryTo(Vector2(x, 0.9f) + Place(room + "/Things/Floor"));
        Drop();
    }

    // The argument is a path below the car, such as "Seat/Travelling singer". The thing stays in
    // the hand through the entrance until it is dropped in the lobby. Going to the hotel comes
    // first because an earlier call ends in the lobby.
    static void BringIntoTheLobby(const std::string& fromCar, float x) {
        GoTo("Hotel", Place("Hotel").x);
        Take("Hotel/Things/Hotel car/" + fromCar);
        GoThrough("Hotel/Into the hotel", "Hotel lobby");
        LetGoAt("Hotel lobby", x);
    }

    // The button is touched only while the doors are shut, so this can be called again for a
    // second rider whether or not the doors still stand open from the first.
    static void CallElevator(const std::string& room) {
        if (!At<Elevator>(room + "/Things/Elevator")->IsOpen()) Touch(room + "/Things/Elevator/Call");
        Wait(1);
    }

    // The finger grips the car 0.7 to the left of its place and 0.4 above, and the goal gets the
    // same offset, so the second argument is where the car itself should arrive. A goal of (5, 1)
    // sends the finger to (4.3, 1.4). The finger rests there for a while before it lets go, which
    // gives the car time to follow.
    static void DriveToyCar(const std::string& car, Vector2 to) {
        Press(Place(car) + Vector2(-0.7f, 0.4f));
        Move(to + Vector2(-0.7f, 0.4f), 10);
        Wait(2);
        Release();
        Wait(0.5f);
    }
};

// Begins with a slash so that it can follow a room's name. Tests that use it inside the opened
// room cut the slash off with substr(1).
const std::string kCabin = "/Things/Elevator/Here/Cabin/Floor";
const std::vector<std::string> kHouse{"Hotel lobby", "Hotel bedroom", "Hotel pool", "Hotel suite", "Hotel dining room"};

TEST_F(HotelTest, TheHotelsCarComesAndGoes) {
    Open("Hotel", kHouse);
    // Measured before anything moves, as the mark for the car's return.
    float stop = Place("Things/Hotel car").x;
    std::string son = "Singer's son", front = "Things/Hotel car/Driver's seat";
    EXPECT_FALSE(CanTouch(front)) << "the door is shut";
    Touch("Things/Hotel car/Door");
    Wait(0.5f);
    Put("Things/Floor/" + son, front);
    ASSERT_TRUE(IsThere(front + "/" + son));
    // The son gets out again before the car is sent away, so the seat has to give back what it
    // took.
    Put(front + "/" + son, Vector2(2.3f, 0.2f));
    Touch("Things/Car post/Car button");
    // The distance is absolute, so it doesn't matter to which side the car leaves. The game is
    // reopened as soon as the car is more than 10 away, and the next tap on the button has to
    // bring it back from there.
    WaitUntil([&] { return std::abs(Place("Things/Hotel car").x - stop) > 10; }, 4);  // it is away
    OpenAgain();
    Touch("Things/Car post/Car button");
    Wait(4);
    EXPECT_NEAR(Place("Things/Hotel car").x, stop, 0.1f);
    // The first reopening met a car that was away, this one meets a car that stands at its stop.
    OpenAgain();
    EXPECT_NEAR(Place("Things/Hotel car").x, stop, 0.1f) << "it waits";
    Touch(front + "/Chauffeur");
    Wait(0.5f);
    EXPECT_TRUE(IsThere(front + "/Chauffeur")) << "the door is shut, but he was in there";
}

TEST_F(HotelTest, AGuestStaysFromTheCarToBreakfastAndKeepsTheLuggage) {
    std::string guest = "Travelling singer", suitcase = "Singer's suitcase";
    Open("Hotel", kHouse);
    BringIntoTheLobby("Trailer/" + suitcase, -0.6f);
    BringIntoTheLobby("Seat/" + guest, 2.6f);

    // The suitcase rides first and the guest second. The lift is called for both, because the
    // doors may have shut while the other one was being placed.
    for (auto& rider : {suitcase, guest}) {
        CallElevator("Hotel lobby");
        Put("Hotel lobby/Things/Floor/" + rider, "Hotel lobby" + kCabin);
        EXPECT_TRUE(IsThere("Hotel lobby" + kCabin + "/" + rider));
    }
    Wait(6);  // until the doors have shut
    OpenAgain();
    Touch("Hotel lobby/Things/Elevator/Call");
    Wait(1);
    Touch("Hotel lobby/Things/Elevator/First");
    Wait(0.8f);
    OpenAgain();  // while the lift is between two floors
    std::string bed = "Hotel bedroom/Things/Double bed/";
    GoTo("Hotel bedroom", Place("Hotel bedroom").x);
    // The wall side has to be empty. Otherwise the check that the back blanket is missing would
    // fail because of the late sleeper, whatever the guest does.
    Put(bed + "Wall side/Late sleeper", Place("Hotel bedroom/Things/Floor") + Vector2(4.6f, 0.5f));
    Touch("Hotel bedroom/Things/Elevator/Call");
    Wait(1);
    // Both were put into the lobby's cabin and are now looked for under the bedroom's name, so the
    // cabin's contents must have moved with the lift. The test stops here if one is missing, since
    // the next steps take the guest from this path.
    for (auto& rider : {guest, suitcase}) ASSERT_TRUE(IsThere("Hotel bedroom" + kCabin + "/" + rider)) << rider;

    Put("Hotel bedroom" + kCabin + "/" + guest, bed + "Front side");
    EXPECT_TRUE(IsThere(bed + "Front blanket"));
    EXPECT_FALSE(IsThere(bed + "Back blanket"));
    // Reopened with the guest in bed and the suitcase left behind in the cabin, so both places
    // have to be remembered.
    OpenAgain();
    EXPECT_TRUE(IsThere(bed + "Front blanket"));
    EXPECT_TRUE(IsThere("Hotel bedroom" + kCabin + "/" + suitcase));

    // The blanket must go as soon as the guest is lifted, with no wait in between. The guest then
    // stays in the hand all the way to the dining room.
    Take(bed + "Front side/" + guest);
    EXPECT_FALSE(IsThere(bed + "Front blanket"));
    GoTo("Hotel dining room", Place("Hotel dining room").x);
    CarryTo("Hotel dining room/Things/Chair/Seat");
    Drop();
    EXPECT_EQ(At<KTECharacterController>("Hotel dining room/Things/Chair/Seat/" + guest)->charState(),
              CharState::Sitting);
}

TEST_F(HotelTest, WhoeverHoppedIntoTheElevatorIsStillInIt) {
    Open("Hotel lobby", {"Hotel bedroom", "Hotel pool"});
    Touch("Things/Elevator/Call");
    Wait(1);
    UseAnotherApp();
    Wait(0.3f);
    EXPECT_TRUE(At<Elevator>("Things/Elevator")->IsOpen()) << "it waits for whoever comes";
    Take("Things/Floor/Strong man");
    // The man is let go 1.5 above the cabin's floor instead of on it, so he still has to come down
    // into the lift by himself.
    CarryTo(Place(kCabin.substr(1)) + Vector2(0, 1.5f));
    Drop();
    // Longer than the 6 after which the luggage test counts the doors as shut, so the game is
    // reopened with him behind closed doors.
    Wait(7);
    OpenAgain();
    Wait(1);
    EXPECT_TRUE(IsThere(kCabin.substr(1) + "/Strong man"));
}

TEST_F(HotelTest, AChildDrivesIntoTheElevatorAndOutUpstairs) {
    Open("Hotel lobby", {"Hotel bedroom", "Hotel pool"});
    std::string cabin = "/Things/Elevator/Here/Cabin/Toy car", car = "Things/Floor/Toy car", girl = "Mole hunter";
    Put("Things/Floor/" + girl, car + "/Seat");
    ASSERT_TRUE(IsThere(car + "/Seat/" + girl));
    float before = Place(car).x;
    Press(Place(car) + Vector2(0, 0.4f));  // in front of her legs, and of the things that she holds
    // The finger pulls 2 to the right, but the car needs to gain only 0.5, so it may lag behind.
    // What matters is that the pull moves the car and doesn't lift the girl out of her seat.
    Move(Finger() + Vector2(2, 0), 10);
    Release();
    EXPECT_GT(Place(car).x, before + 0.5f);
    ASSERT_TRUE(IsThere(car + "/Seat/" + girl));
    Vector2 lift = Place("Things/Elevator");
    // The goal lies 0.36 above the lift's place while the check below allows less than 0.25, so
    // the shut doors must have held the car back.
    DriveToyCar(car, lift + Vector2(0, 0.36f));
    Vector2 stop = Place(car);
    EXPECT_LT(stop.y, lift.y + 0.25f) << "the doors are shut";
    OpenAgain();
    EXPECT_NEAR(Place(car).y, stop.y, 0.01f);
    // Backs the car away from the doors before the lift is called.
    DriveToyCar(car, lift + Vector2(0, -1.4f));
    Touch("Things/Elevator/Call");
    // The finger rests on the car for 6, the time in which the doors shut in the luggage test.
    // Here they have to stay open because the car is held.
    Press(Place(car) + Vector2(-0.7f, 0.4f));
    Wait(6);
    EXPECT_TRUE(At<Elevator>("Things/Elevator")->IsOpen()) << "it waits for who drives there";
    Release();
    Wait(2);
    Touch("Things/Elevator/Call");
    Wait(0.8f);
    // This goal is lower than the one that the shut doors refused, yet now the car has to end up
    // below the cabin's path instead of the floor's.
    DriveToyCar(car, lift + Vector2(0, 0.15f));
    ASSERT_TRUE(IsThere("Hotel lobby" + cabin)) << "it is hidden behind the shaft";
    Touch("Things/Elevator/First");
    // No step here goes to the bedroom. The view itself has to follow the lift.
    WaitUntil([] { return Room() == "Hotel bedroom"; }, 4);
    ASSERT_TRUE(IsThere("Hotel bedroom" + cabin + "/Seat/" + girl));
    OpenAgain();
    GoTo("Hotel bedroom", Place("Hotel bedroom").x - 5);
    Touch("Hotel bedroom/Things/Elevator/Call");
    Wait(1);
    // The car's path still leads through the cabin when the drive begins. Afterwards the car
    // belongs to the bedroom's floor, with the girl still below its seat.
    DriveToyCar("Hotel bedroom" + cabin, Place("Hotel bedroom/Things/Elevator") + Vector2(3, -1.5f));
    EXPECT_TRUE(IsThere("Hotel bedroom/Things/Floor/Toy car/Seat/" + girl));
}

TEST_F(HotelTest, MolesAreHitAndTheMalletComesBack) {
    Open("Hotel lobby", {"Hotel bedroom", "Hotel pool"});
    std::string moles = "Things/Moles/";
    auto mallet = Take(moles + "Hook/Mallet");
    CarryTo(Middle(moles + "Hole 2"));
    Wait(1);
    EXPECT_EQ(TextOf(moles + "Score/Text"), "000") << "nobody is there";
    // Start is pressed with a second finger, number 1, because the first one holds the mallet. Two
    // frames pass between press and release so that the game can notice the finger.
    Press(Middle(moles + "Start"), 1);
    Frame::Advance(2);
    Release(1);
    // Visits the holes in turn: hole 4 gives 1 + 4 % 3, which is "Hole 2". The mallet stays up to
    // 9 frames over a hole, and both loops end as soon as its position is locked, the sign that it
    // strikes. After 90 visits without a strike the check below fails instead of the test running
    // on forever.
    for (int hole = 0; !mallet->lockPosition && hole < 90; ++hole) {
        CarryTo(Middle(moles + "Hole " + std::to_string(1 + hole % 3)));
        for (int frame = 0; !mallet->lockPosition && frame < 9; ++frame) Frame::Advance();
    }
    EXPECT_TRUE(mallet->lockPosition) << "it swings by itself";
    Frame::Advance(6);
    EXPECT_NE(TextOf(moles + "Score/Text"), "000");
    OpenAgain();  // while the mallet strikes
    // The mallet is looked up by name, since the pointer from before the reopening may no longer
    // be used. A strike that was cut short must leave neither the lock nor a tilt behind.
    EXPECT_FALSE(FindThing("Mallet")->lockPosition);
    EXPECT_EQ(FindThing("Mallet")->Sprites()->LocalRotation(), 0);
    Touch(moles + "Start");
    UseAnotherApp();
    // A hole's collider is enabled while its mole is up, so this tells whether there is something
    // to hit.
    auto isUp = [&](const char* hole) { return At<Collider2D>(moles + hole)->Enabled(); };
    WaitUntil([&] { return isUp("Hole 1") || isUp("Hole 2") || isUp("Hole 3"); }, 3);
    // Nobody strikes during the whole game, so the score has to stay at zero and the hole must be
    // closed at the end.
    Wait(60);
    EXPECT_EQ(TextOf(moles + "Score/Text"), "000") << "the game is over";
    EXPECT_FALSE(At<Collider2D>(moles + "Hole 1")->Enabled());
}

TEST_F(HotelTest, MolesInOneFrameStaySideBySide) {
    // Both pictures of the mole are children of one frame that stands at x 2. The game is given
    // paths to the pictures, and setting them up must not shift the frame they share.
    Open(R"({"name": "Game", "KTCWhackGame": {"sockets": ["Hole"], "hit": ["Mole/Dizzy"], "nohit": ["Mole/Awake"]},
             "children": [{"use": "Place", "name": "Hole"}, {"name": "Mole", "at": [2, 0], "children": [
                {"name": "Dizzy", "picture": "market/bun"}, {"name": "Awake", "picture": "market/bun"}]}]})");
    EXPECT_EQ(At("Game/Mole")->transform->LocalPosition().x, 2);
}

TEST_F(HotelTest, TheTowerTellsHowStrongABlowWas) {
    // With testnum 5 a full blow lights five rows and shows 500. The value 120 for hammerOrder is
    // what the hammer's sorting order has to become above the pad.
    Open(R"({"use": "hotel/StrengthTower", "at": [3, 2], "KTCHammerGame": {"testnum": 5, "hammerOrder": 120}},
            {"use": "hotel/Sledge", "at": [-4, 0.6]}, {"use": "hotel/Sledge", "name": "Second hammer", "at": [-6, 0.6]},
            {"use": "hotel/Mallet", "at": [-8, 0.6]})");
    std::string tower = "Strength tower/";
    // Counts the direct children of Rows that are switched on; true adds 1 and false adds 0.
    auto lit = [&] {
        int rows = 0;
        for (auto* row : At(tower + "Rows")->transform->Children()) rows += row->gameObject->ActiveSelf();
        return rows;
    };
    Take("Mallet");
    CarryTo(Middle(tower + "Pad/Top"));
    Wait(2);
    EXPECT_EQ(lit(), 0) << "that is no sledgehammer";
    Drop();
    auto hammer = Take("Sledgehammer");
    CarryTo(Middle(tower + "Pad/Top"));
    EXPECT_EQ(hammer->SortingOrder(), 120);
    // Rows go out again after a blow, so the highest count over 45 frames is kept. A single look
    // at the end could miss the peak.
    int highest = 0;
    for (int frame = 0; frame < 45; ++frame) {
        Frame::Advance();
        highest = std::max(highest, lit());
    }
    EXPECT_EQ(highest, 5);
    EXPECT_EQ(TextOf(tower + "Score/Text"), "500");
    EXPECT_FALSE(hammer->lockPosition);
    Drop();
    Wait(5);
    EXPECT_EQ(lit(), 0);
    EXPECT_EQ(TextOf(tower + "Score/Text"), "000");
}

TEST_F(HotelTest, OnlyItsOwnKeyOpensTheRoom) {
    Open("Hotel bedroom", {"Hotel lobby", "Hotel suite", "Hotel pool"});
    std::string door = "Hotel bedroom/Things/Room door/", lock = door + "Lock/Keyhole/";
    // Fetches a key from its hook in the lobby, drops it at the keyhole and taps the leaf once. A
    // call therefore also tries the door, and the checks after it can look at the leaf directly.
    // The keyhole must be free beforehand.
    auto bring = [&](const std::string& key, const std::string& hook) {
        GoTo("Hotel lobby", Place("Hotel lobby").x - 6);
        Take("Hotel lobby/Things/Key board/" + hook + "/" + key);
        GoTo("Hotel bedroom", Place("Hotel bedroom").x + 6);
        CarryTo(door + "Lock/Keyhole");
        Drop();
        // The tap is a point measured from the leaf's place, so it doesn't depend on whether the
        // open or the shut picture is showing.
        Touch(Place(door + "Leaf") + Vector2(-0.5f, 1));
        Wait(1);
    };
    bring("Blue key", "2");
    EXPECT_TRUE(IsThere(lock + "Blue"));
    EXPECT_TRUE(IsThere(door + "Leaf/Shut"));
    // The wrong key has to leave the keyhole before the right one can go in, and its picture in
    // the lock must vanish with it.
    Take(lock + "Blue key");
    CarryTo(Place("Hotel bedroom/Things/Floor") + Vector2(8, 0.6f));
    Drop();
    EXPECT_FALSE(IsThere(lock + "Blue"));
    bring("Key", "1");
    EXPECT_TRUE(IsThere(door + "Leaf/Open"));
    OpenAgain();
    EXPECT_TRUE(IsThere(lock + "Own"));
    GoTo("Hotel bedroom", Place("Hotel bedroom").x + 6);
    // The first tap hits the open leaf, which must then be gone; the second hits the shut one,
    // which must be gone in turn. The door ends up open again, as the walk into the suite further
    // down needs.
    for (auto* leaf : {"Leaf/Open/Leaf", "Leaf/Shut"}) {
        Touch(Middle(door + leaf) + Vector2(0, 1));
        Wait(1);
        EXPECT_FALSE(IsThere(door + leaf)) << "a tap shuts the door, and the next one opens it";
    }
    // The bounds are kept as a value because their centre is tapped again after the trip to the
    // suite. The key has to hang to the left of them, clear of the way in.
    auto entrance = At<Collider2D>(door + "Leaf/Open/Way in")->GetBounds();
    EXPECT_LT(Place(lock + "Key").x, entrance.Min().x) << "the key went with the door's leaf";
    Take("Hotel bedroom/Things/Floor/Pillow fighter");
    GoThrough("Hotel bedroom/Things/Room door/Leaf/Open/Way in", "Hotel suite");
    LetGoAt("Hotel suite", 0);
    EXPECT_TRUE(IsThere("Hotel suite/Things/Floor/Pillow fighter"));
    Touch("Hotel suite/To the bedroom");
    Wait(1);
    // Taps a bare point instead of a path, so the way in has to be what a finger really meets
    // there.
    Touch(Vector2(entrance.center));
    Wait(1);
    EXPECT_EQ(Room(), "Hotel suite");
}

TEST_F(HotelTest, ACardOpensTheWayFromThePoolAndABlanketFitsTheBed) {
    Open("Hotel lobby", {"Hotel bedroom", "Hotel pool", "Hotel suite"});
    std::string door = "Hotel pool/Things/Door of the suite/";
    Take("Things/Floor/Hotel receptionist/Pictures/Right hand/Key card");
    GoTo("Hotel pool", Place("Hotel pool").x + 6);
    CarryTo(door + "Lock/Keyhole");
    Drop();
    EXPECT_TRUE(IsThere(door + "Lock/Keyhole/Card"));
    Touch(Place(door + "Leaf") + Vector2(-0.5f, 1));
    Wait(1);
    Touch(door + "Leaf/Open/Way in");
    Wait(1);
    ASSERT_EQ(Room(), "Hotel suite");
    std::string bed = "Hotel suite/Things/Single bed/";
    // The blanket lies on the floor first. Once on the cover it has to show its spread picture,
    // and still do so after the reopening.
    Put("Hotel suite/Things/Floor/Woollen blanket", bed + "Cover");
    OpenAgain();
    EXPECT_TRUE(IsThere(bed + "Cover/Woollen blanket/Pictures/Spread"));
}

TEST_F(HotelTest, CrayonsStandSideBySideInTheirGlass) {
    Open("Hotel dining room", {"Hotel lobby", "Hotel bedroom", "Hotel pool"});
    // A set keeps equal values once, so of three crayons two at the same x would leave fewer than
    // three entries. Children that can't be dragged are not counted.
    std::set<float> places;
    for (auto* crayon : At("Things/Buffet/Pens/Here/Glass of crayons/Crayons")->transform->Children())
        if (crayon->Get<KTDraggableObject>()) places.insert(crayon->Position().x);
    EXPECT_EQ(places.size(), 3u);
}

TEST_F(HotelTest, ASurpriseThatWasThrownAwayIsShutWhenItComesBack) {
    Open("Hotel dining room", {"Hotel lobby", "Hotel bedroom", "Hotel pool"});
    std::string here = "Things/Surprise shelf/Surprises/Here/";
    // Cuts the last slash off to get the path of the socket itself. The socket must hold something
    // when this is called, which is why the loop waits before it asks.
    auto name = [&] { return At<KTSocket>(here.substr(0, here.size() - 1))->FirstChild()->GetName(); };
    for (int times = 0; times < 3; ++times) {  // more often than there are surprises
        Wait(6);
        // The name is asked for anew in each round, because a different surprise may lie there
        // after the last one was destroyed.
        std::string box = here + name();
        EXPECT_TRUE(IsThere(box + "/Pictures/Shut")) << times;
        auto surprise = Take(box);
        CarryTo(OnFloor(-2, 0.5f));
        Drop();
        // The path comes from the thing itself, since dropping it moved it away from the shelf.
        EXPECT_TRUE(IsThere(surprise->gameObject->Path() + "/Pictures/Open"));
        surprise->DestroyMe();
    }
}

TEST_F(HotelTest, ALostCrayonComesBackToItsGlass) {
    Open(R"({"use": "hotel/PenGlass", "at": [-6, 0.5]})");
    std::string glass = "Glass of crayons", crayon = glass + "/Crayons/Second crayon";
    Put(glass, Place("Floor") + Vector2(5, 1));
    // Measured after the glass was moved, and relative to it. The crayon has to come back to where
    // the glass stands now, not to where it stood at first.
    Vector2 in = Place(crayon) - Place(glass);
    At<KTDraggableObject>(crayon)->DestroyMe();
    Wait(35);
    EXPECT_LT(Distance(Place(crayon) - Place(glass), in), 0.5f);
}

TEST_F(HotelTest, TheSuitcaseShowsWhatItShowed) {
    Open("Hotel bedroom", {"Hotel lobby", "Hotel suite", "Hotel pool"});
    std::string rack = "Things/Suitcase rack/";
    Touch(rack + "Right");
    // The first round looks before a reopening and the second after one. The number only labels a
    // failure.
    for (int restart : {0, 1}) {
        EXPECT_TRUE(IsThere(rack + "Clothes/Packed top hat")) << restart;
        EXPECT_FALSE(IsThere(rack + "Clothes/Packed sun hat")) << restart;
        OpenAgain();
    }
    Touch(rack + "Right");
    EXPECT_TRUE(IsThere(rack + "Clothes/Packed sun hat"));

    // The name is read before the socket is emptied, as there is no first child to ask afterwards.
    // The shoes then lie on the floor under that name.
    auto feet = At<KTECharacterController>("Things/Floor/Chambermaid")->socketData.shoes;
    std::string shoes = feet->FirstChild()->GetName();
    feet->DiscardAll();
    Put("Things/Floor/" + shoes, rack + "Clothes");
    EXPECT_TRUE(IsThere(rack + "Clothes/" + shoes)) << "what came in last is seen";
    // The clothes form a ring. From the shoes, which came in last, Right leads to the top hat;
    // when that is taken out, the one before it is seen, which is the shoes again.
    Touch(rack + "Right");
    Put(rack + "Clothes/Packed top hat", OnFloor(4, 0.5f));
    EXPECT_TRUE(IsThere(rack + "Clothes/" + shoes)) << "before the first comes the last";
    // While the top hat is growing back, Right must step over it from the shoes to the sun hat,
    // and Left from the sun hat back to the shoes. After the long wait the same tap on Right finds
    // the top hat again.
    At<KTDraggableObject>("Things/Floor/Packed top hat")->DestroyMe();
    Wait(1);
    Touch(rack + "Right");
    EXPECT_TRUE(IsThere(rack + "Clothes/Packed sun hat")) << "not the one that still grows back";
    Touch(rack + "Left");
    EXPECT_TRUE(IsThere(rack + "Clothes/" + shoes));
    Wait(32);
    Touch(rack + "Right");
    EXPECT_TRUE(IsThere(rack + "Clothes/Packed top hat"));
}

TEST_F(HotelTest, WhoSleepsInFrontDoesntHideTheBedAtTheWall) {
    Open(R"({"use": "hotel/DoubleBed", "at": [-3, 2.1]}, {"use": "people/Woman", "name": "Mother", "at": [3, 0.6]},
            {"use": "people/Teenager", "name": "Son", "at": [6, 0.6]})");
    std::string wall = "Double bed/Wall side";
    Put("Mother", "Double bed/Front side");
    ASSERT_TRUE(IsThere("Double bed/Front side/Mother"));
    // The middle of the wall side at its lower bound, where both sides of the bed meet.
    Vector2 edge(Middle(wall).x, At<Collider2D>(wall)->GetBounds().Min().y);
    for (float hips : {-0.15f, 0.f, 0.15f, 0.3f}) {  // height of his hips above the edge between both sides
        // His place is taken to be 0.6 below his hips. For hips at -0.15 he is let go 0.75 below
        // the edge, for 0.3 he is let go 0.3 below it, and both must land him at the wall although
        // his mother lies in front.
        Put("Son", edge + Vector2(0, hips - 0.6f));
        ASSERT_TRUE(IsThere(wall + "/Son")) << hips;
        Put(wall + "/Son", Place("Floor") + Vector2(5, 0.6f));
    }
}

TEST_F(HotelTest, NobodyIsTuckedInBeforeTheyAreSeenAgain) {
    Open("Hotel bedroom", {"Hotel lobby", "Hotel suite", "Hotel pool"});
    std::string bed = "Things/Double bed/", wall = bed + "Wall side";
    // The sleeper grows back after being destroyed. Until he is seen again the blanket must stay
    // away, and his side has to remain free for others.
    At<KTDraggableObject>(wall + "/Late sleeper")->DestroyMe();
    Wait(1);
    EXPECT_FALSE(IsThere(bed + "Back blanket"));
    EXPECT_TRUE(CanTouch(wall)) << "somebody else may lie there";
    WaitUntilThere(bed + "Back blanket", 31);
}

TEST_F(HotelTest, OddBedsStayAsTheyAreLeftAndKeepTheirGuests) {
    Open("Hotel suite");
    std::string cupboard = "Things/Cupboard bed", sofa = "Things/Sofa bed", guest = "Grandmother on holiday";
    Touch(cupboard);
    Wait(1);
    EXPECT_TRUE(IsThere(cupboard + "/Out"));
    Put("Things/Floor/" + guest, cupboard + "/Edge");
    ASSERT_TRUE(IsThere(cupboard + "/Edge/" + guest)) << "one can sit there, too";
    Put(cupboard + "/Edge/" + guest, cupboard + "/Mattress");
    EXPECT_TRUE(IsThere(cupboard + "/Blanket"));
    // This tap would fold the bed if it were empty. With the guest asleep in it, the bed has to
    // stay out.
    Touch(Place(cupboard) + Vector2(1.5f, 3.4f));
    Wait(1);
    OpenAgain();
    EXPECT_TRUE(IsThere(cupboard + "/Out")) << "she sleeps";
    EXPECT_TRUE(IsThere(cupboard + "/Blanket"));
    Show(At(sofa)->transform);
    Press(Middle("Things/Television shelf"), 1);
    // Makes sure that the resting palm really counts as a finger, or the tap on the sofa would
    // prove nothing about it.
    ASSERT_EQ(KTCameraManager::Instance()->GetNumberOfInputs(), 1);
    Touch(sofa);
    Wait(1);
    Release(1);
    EXPECT_TRUE(IsThere(sofa + "/Unfolded")) << "also beside a palm that rests on a shelf";
    // She was put on the mattress but is found below its left side. Once she has moved to the
    // sofa, nothing keeps the cupboard from shutting, so the next tap on it has to work.
    Put(cupboard + "/Mattress/Left side/" + guest, sofa + "/Sleep/Mattress");
    Touch(cupboard);
    Wait(1);
    OpenAgain();
    EXPECT_TRUE(IsThere(cupboard + "/Shut"));
    EXPECT_TRUE(IsThere(sofa + "/Unfolded"));
    EXPECT_TRUE(IsThere(sofa + "/Sleep/Mattress/" + guest));
}

TEST_F(HotelTest, TheRegisterHandsOutMoneyForTheSafe) {
    Open("Hotel lobby", {"Hotel bedroom", "Hotel pool"});
    std::string desk = "Things/Reception/Register";
    auto tap = [&] {
        Touch(desk);
        Wait(0.5f);
    };
    // The drawer must still be missing before each of the three taps and is there after the last.
    // The fourth tap, below, shuts it and leaves one piece of money on the tray.
    for (int taps = 0; taps < 3; ++taps) {
        EXPECT_FALSE(IsThere(desk + "/Drawer"));
        tap();
    }
    EXPECT_TRUE(IsThere(desk + "/Drawer"));
    tap();
    EXPECT_EQ(At<KTSocket>(desk + "/Tray")->Count(), 1);
    OpenAgain();
    // Five taps are more than the three that opened the drawer at first, so it stays shut because
    // of the money on the tray and not for want of taps.
    for (int taps = 0; taps < 5; ++taps) tap();
    EXPECT_FALSE(IsThere(desk + "/Drawer")) << "the money has to be taken first";
    EXPECT_EQ(At<KTSocket>(desk + "/Tray")->Count(), 1);
}

TEST_F(HotelTest, TheDishIsBelowItsCover) {
    Open("Hotel dining room", {"Hotel lobby", "Hotel bedroom", "Hotel pool"});
    std::string setting = "Things/Breakfast table/Setting", dish = setting + "/Covered dish",
                cake = dish + "/Dish/Plate/Surprise cake";
    EXPECT_FALSE(IsThere(dish));
    Put(setting + "/Silver cover", OnFloor(4));
    EXPECT_TRUE(IsThere(cake));
    // Dropped 0.1 above the dish, the cover must go back into the setting and hide the dish
    // instead of landing beside it.
    Put("Things/Floor/Silver cover", Place(dish) + Vector2(0, 0.1f));
    EXPECT_TRUE(IsThere(setting + "/Silver cover"));
    EXPECT_FALSE(IsThere(dish));
    OpenAgain();
    EXPECT_FALSE(IsThere(dish));
    Put(setting + "/Silver cover", OnFloor(4));
    EXPECT_TRUE(IsThere(cake));
    // The dish stays in sight while the cover is still growing back, and has to vanish within 31
    // when the cover returns.
    At<KTDraggableObject>("Things/Floor/Silver cover")->DestroyMe();
    Wait(1);
    EXPECT_TRUE(IsThere(cake)) << "the cover is still unseen";
    WaitUntilGone(dish, 31);
}

// The cover works on the small table as well.
TEST_F(HotelTest, FoodThatGrowsBackUnderACoverIsHidden) {
    Open("Hotel dining room", {"Hotel lobby", "Hotel bedroom", "Hotel pool"});
    std::string setting = "Things/Breakfast table/Setting", dish = setting + "/Covered dish";
    Vector2 away = OnFloor(4);
    std::string table = "Things/Small table/Top", apple = table + "/Breakfast apple";
    Put(setting + "/Silver cover", away);
    auto plate = Take(dish);
    CarryTo(away + Vector2(2, 0));
    Drop();
    // The cover goes over the empty setting before the plate is destroyed, so the plate has to
    // grow back underneath it, out of sight.
    Put("Things/Floor/Silver cover", Place(setting) + Vector2(0, 0.1f));
    plate->DestroyMe();
    WaitUntilGone(dish, 32);
    // Moving the cover tests two things at once: the dish that grew back comes to light, and the
    // apple on the small table is hidden in its place.
    Put(setting + "/Silver cover", table);
    EXPECT_TRUE(IsThere(dish));
    EXPECT_FALSE(IsThere(apple + "/Pictures"));
    Put(table + "/Silver cover", away);
    auto food = Take(apple);
    CarryTo(away + Vector2(2, 0));
    Drop();
    Put("Things/Floor/Silver cover", table);
    food->DestroyMe();
    Wait(32);
    EXPECT_FALSE(IsThere(apple + "/Pictures"));
}

TEST_F(HotelTest, TwoPlatesStandSideBySideOnTheBreakfastTable) {
    Open(R"({"use": "hotel/BreakfastTable", "at": [0, 2]}, {"use": "hotel/Dish", "name": "First", "at": [4, 1]},
            {"use": "hotel/Dish", "name": "Second", "at": [6, 1]})");
    std::string setting = "Breakfast table/Setting";
    Put("First", Place(setting));
    // Dropped only 0.5 beside the first plate. Both must fit the same setting without one pushing
    // the other out.
    Put("Second", Place(setting) + Vector2(0.5f, 0));
    EXPECT_TRUE(IsThere(setting + "/First") && IsThere(setting + "/Second"));
}

TEST_F(HotelTest, AQuickPuffBlowsOutTheCandles) {
    Open(R"({"use": "hotel/BreakfastTable", "at": [0, 2]})");
    std::string flame = "Breakfast table/Candlestick/1/Flame";
    EXPECT_NE(PictureOf(flame), "");
    Touch("Breakfast table/Fan");
    EXPECT_EQ(PictureOf(flame), "");
}

TEST_F(HotelTest, ARollHangsOnWithTheSheetsThatAreLeft) {
    Open("Hotel suite");
    std::string rod = "Things/Paper holder/Rod";
    Put("Things/Floor/Pink roll", rod);
    EXPECT_TRUE(At<SpriteRenderer>(rod + "/Roll")->Enabled());
    OpenAgain();
    EXPECT_TRUE(At<SpriteRenderer>(rod + "/Roll")->Enabled());
    // The roll must be neither lost nor doubled by the reopening.
    EXPECT_EQ(At<KTSocket>(rod)->Count(), 1);
}

TEST_F(HotelTest, LampsThatNoTapChangesBlinkFromTheStart) {
    Open(R"({"name": "Lamps", "KTCHotelLights": {"curNum": 2, "sprites": ["First", "Second"]}, "children": [
                {"name": "First", "picture": "toys/ball"}, {"name": "Second", "picture": "toys/ball"}]})");
    // The lamps needn't be lit at the same moment, so the test waits for one after the other.
    // Nothing is touched, so they have to begin by themselves.
    for (auto* lamp : {"Lamps/First", "Lamps/Second"})
        WaitUntil([&] { return At<SpriteRenderer>(lamp)->Enabled(); }, 1);
}

TEST_F(HotelTest, APillowThatComesWhileTheSleeperIsOutOfSightIsDented) {
    Open(R"({"use": "hotel/SingleBed", "at": [0, 2]}, {"use": "people/Man", "name": "Sleeper", "at": [-6, 1]})");
    std::string place = "Single bed/Pillows/Left pillow", pillow = place + "/Pillow";
    Put("Sleeper", "Single bed/Mattress");
    auto sleeper = At<KTECharacterController>("Single bed/Mattress/Left side/Sleeper");
    // The pillow is taken away and put back while the sleeper is out of view. The dent therefore
    // has to appear although he wasn't there to see the pillow come.
    SlideOutOfView(sleeper);
    Put(pillow, OnFloor(5));
    Put(PathOf("Pillow"), place);
    SlideIntoView(sleeper);
    EXPECT_EQ(PictureOf(pillow), "tools/pillow_dent");
}

TEST_F(HotelTest, AHiddenGuestDoesNotHoldTheSofa) {
    Open(R"({"use": "hotel/SofaBed", "at": [0, 2], "below": {
                "On the bed": {"children": [{"use": "people/Boy", "name": "Hidden"}]}}})");
    Touch("Sofa bed");
    EXPECT_TRUE(IsThere("Sofa bed/On the bed/Hidden"));
}

TEST_F(HotelTest, EffectsOfAnyTemplateWaitForTheirMoment) {
    // Emission is off in the scene's text, so any notes found later were set off by the key. The
    // steam is told to play on awake and still must not be emitting before its moment.
    Open(R"({"use": "Touch", "name": "Key", "at": [3, 3], "picture": "toys/drum", "KTCPianoKey": {"particle": "Notes"},
             "children": [{"name": "Notes", "ParticleSystem": {"emission": false, "rate": 30}}]},
            {"use": "machines/EspressoMachine", "at": [-3, 2],
             "below": {"Steam": {"KTEInstantiateParticleSystem": {"playOnAwake": true}}}})");
    auto steam = At<KTEInstantiateParticleSystem>("Espresso machine/Steam");
    EXPECT_FALSE(steam->ParticleSystem()->IsEmitting());
    Press(Middle("Key"));
    Wait(0.5f);
    EXPECT_FALSE(At<ParticleSystem>("Key/Notes")->Particles().empty());
    Release();
}

TEST_F(HotelTest, AnElevatorsFloorIsSolidWhileItIsOpen) {
    // The cabin's floor starts with its collider off. Opening has to switch it on at once, before
    // any time passes, while the door needs a moment to slide to the 0.3 given as aside.
    Open(R"({"use": "machines/Elevator", "at": [0, 2],
             "KTCHotelElevator": {"rCollider": "Here/Cabin/Floor", "aside": 0.3}, "below": {
                "Here": {"children": [{"name": "Cabin", "KTIdentifier": {}, "children": [
                    {"name": "Floor", "KTIdentifier": {}, "BoxCollider2D": {"enabled": false}}]}]}}})");
    auto floor = At<Collider2D>("Elevator/Here/Cabin/Floor");
    EXPECT_FALSE(floor->Enabled());
    At("Elevator")->SendMessage("Open");
    EXPECT_TRUE(floor->Enabled());
    Wait(1);
    EXPECT_FLOAT_EQ(At("Elevator/First")->transform->LocalPosition().x, 0.3f);
}

TEST_F(HotelTest, ABedThatIsSwitchedOffIsEmpty) {
    Open(R"({"use": "hotel/CupboardBed", "at": [0, 2], "KTCRedbed": {"open": true}},
            {"use": "people/Boy", "name": "Sleeper", "at": [-6, 1]})");
    Put("Sleeper", "Cupboard bed/Mattress");
    ASSERT_TRUE(FindThing("Sleeper")->CurrentSocketParent());
    // Switching the bed's colliders off must also release whoever lies in it, so the sleeper no
    // longer has a socket.
    At("Cupboard bed")->SendMessage("SetColliderState", false);
    EXPECT_FALSE(FindThing("Sleeper")->CurrentSocketParent());
}

TEST_F(HotelTest, ATelevisionBeginsSwitchedOff) {
    // The film isn't marked as hidden in the scene's text, so it is the television that has to
    // hide it until the first tap.
    Open(
        R"({"use": "Touch", "name": "Television", "at": [0, 3], "picture": "toys/drum", "KTCTv": {"channelOne": "Film"},
             "children": [{"name": "Film", "picture": "toys/ball", "Animator": {}}]})");
    EXPECT_FALSE(IsThere("Television/Film"));
    Touch("Television");
    EXPECT_TRUE(IsThere("Television/Film"));
}

TEST_F(HotelTest, ABlanketThatNoticesNoBedsLiesAsItIsTold) {
    Open(R"({"use": "hotel/Blanket", "name": "Blanket", "at": [0, 1], "KTCBlanket": {"onlySpread": false}})");
    auto blanket = Take("Blanket");
    // The message comes while the blanket is still held. Letting go afterwards must not undo the
    // spread state.
    blanket->gameObject->SendMessage("SetState", true);  // as a bed does when the finger lets go
    Drop();
    EXPECT_TRUE(blanket->Sprites()->transform->FindChild("Spread")->gameObject->ActiveSelf());
}

TEST_F(HotelTest, ThingsThatLieReadyAreSmallForFingers) {
    Open(
        R"({"use": "hotel/Buffet", "at": [0, 2], "below": {"Plates": {"KTCSpawnerContent": {"touchSize": [0.37, 0.25]}}}})");
    std::string ready = "Buffet/Plates/Here";
    auto plate = At<KTSocket>(ready)->FirstChild();
    ASSERT_TRUE(plate);
    // Reads the collider afresh at each call, since the width changes from the 0.37 in the scene's
    // text to more than 0.5 once the plate has left the stack.
    auto width = [&] { return As<BoxCollider2D>(plate->Physics()->DraggableCollider())->Size().x; };
    EXPECT_EQ(width(), 0.37f);
    Put(ready + "/" + plate->GetName(), OnFloor(-3));
    EXPECT_GT(width(), 0.5f);
}

}  // namespace
