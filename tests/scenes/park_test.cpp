/*
 * Plays through outdoor rooms with simulated fingers and checks where vehicles, toys and their
 * riders end up. A test opens its rooms, lays things down by path, presses, moves and waits, then
 * compares places or looks for a thing under its new parent. Paths are the shared state: a rider
 * is found below its seat, and a thing that is carried or flies can leave the floor, so a path may
 * go stale after a step. Many tests restart the game or leave the app halfway, to check that the
 * movement ends or goes on properly.
 */
#include "behaviours/characters/washable.h"
#include "engine/draw/sprite_renderer.h"
#include "heard.h"
#include "visit.h"

namespace {

const std::string floor_ = "Things/Floor/";

// Where a finger takes a person by the head, whatever hides the rest.
Vector2 HeadOf(GameObject* person) {
    // Starts at the upper right corner of the collider and goes 0.6 left and 0.4 down: a corner at
    // (3, 2.5) gives (2.4, 2.1).
    return person->Get<KTDraggableObject>()->Physics()->DraggableCollider()->GetBounds().Max() - Vector3(0.6f, 0.4f);
}

struct Road : Visit {
    void SetUp() override { Open("Road", {"Street", "Park"}); }

    static inline const std::string buggy = floor_ + "Buggy", kart = floor_ + "Go-kart", girl = floor_ + "Racer";

    // Pulls a car there, with a finger on its bonnet.
    static void Drive(Vector2 to, float seconds, const std::string& car = buggy) {
        // The sign of the scale tells which way the car faces. With scale 1 the bonnet is 1.9 left
        // of the car's origin, with -1 it is 1.9 right of it.
        Vector2 bonnet = Place(car) + Vector2(At(car)->transform->LocalScale().x * -1.9f, 0.8f);
        // Goes halfway between both ends of the pull before the finger comes down: a bonnet at -4
        // and a goal at -10 give -7.
        GoTo(Room(), (bonnet.x + to.x) / 2);
        Press(bonnet);
        Move(to, 10);
        // The finger stays down afterwards, so that a test can check the car while it is held or
        // pull it further. Callers have to release it themselves.
        Wait(seconds);
    }
};

TEST_F(Road, TheBuggyTakesEverybodyIntoTownAndBack) {
    Put(girl, buggy + "/Front seat");
    Put(floor_ + "Mechanic", buggy + "/Back seat");
    Drive(Middle("To the street"), 6);
    ASSERT_EQ(Room(), "Street");
    // The sign has moved the buggy to the other room, so its path now begins with that room's
    // name.
    std::string inTown = "Street/Things/Floor/Buggy";
    auto everybody = [](const std::string& car) {
        return IsThere(car + "/Front seat/Racer") && IsThere(car + "/Back seat/Mechanic");
    };
    EXPECT_TRUE(everybody(inTown));
    EXPECT_GT(At<SortingGroup>(inTown)->SortingOrder(), At<SortingGroup>("Street/Things/Bench")->SortingOrder());
    OpenAgain();  // while the finger still holds the buggy
    EXPECT_TRUE(everybody(inTown));
    // The buggy has to move from one room to the other. A copy left on the road would be found
    // here.
    EXPECT_FALSE(IsThere("Road/" + buggy));
    EXPECT_TRUE(At(inTown)->Get<KTEPolygon>()) << "it can be washed there, too";

    Drive(Middle("Street/To the road"), 6, inTown);
    EXPECT_EQ(Room(), "Road");
    Release();
    EXPECT_TRUE(everybody("Road/" + buggy));
}

TEST_F(Road, APassengerCanBeLiftedOutOfTheMovingBuggy) {
    Put(girl, buggy + "/Back seat");
    Drive(Place(buggy) + Vector2(-5, 0.5f), 0.1f);
    auto passenger = At<KTDraggableObject>(buggy + "/Back seat/Racer");
    // Finger 1 takes the passenger while the first finger, which Drive() left down, keeps pulling
    // the buggy.
    Press(HeadOf(passenger->gameObject), 1);
    Move(Finger(1) + Vector2(1, 1), 12, 1);
    EXPECT_TRUE(passenger->IsMoving());
    // Pulls with the first finger again, so the buggy is still being dragged while its passenger
    // hangs on the other one.
    Move(Finger() + Vector2(3, 0), 10);
    Release();
    Release(1);
    WaitUntilStill(passenger);
    // Checks both ends of the bond: the passenger has no seat any more, and the seat counts
    // nobody.
    EXPECT_FALSE(passenger->HaveASocketParent());
    EXPECT_EQ(At<KTSocket>(buggy + "/Back seat")->Count(), 0);
}

TEST_F(Road, DrivingMakesTheBuggyMuddyAndASpongeMakesItClean) {
    // Looks the renderer up on each call, so it can also be used after OpenAgain().
    auto mud = [] { return At<SpriteRenderer>(buggy + "/Body/Mud")->GetColor().a; };
    Drive(Place(buggy) + Vector2(-3, 0.5f), 3);
    Release();
    EXPECT_EQ(mud(), 1);
    OpenAgain();
    EXPECT_EQ(mud(), 1);
    auto sponge = Take("Things/Bucket/Water/Sponge")->Within<SpriteRenderer>();
    CarryTo(Place(buggy) + Vector2(0, 0.8f));
    // Rubs to and fro: even strokes go 1 to the left, odd ones 1 to the right. After 12 strokes
    // the finger is back where it began.
    for (int i = 0; i < 12; ++i) Move(Finger() + Vector2(i % 2 ? 1 : -1, 0), 8);
    // The sponge darkens as it takes up the mud; its red falls from 1 to below 0.9. Dipping it
    // into the bucket has to bring back exactly 1.
    EXPECT_LT(sponge->GetColor().r, 0.9f);
    CarryTo("Things/Bucket/Water");
    Drop();
    Wait(3);
    EXPECT_EQ(mud(), 0);
    EXPECT_EQ(sponge->GetColor().r, 1) << "the water rinses it";
}

TEST_F(Road, AGoKartFollowsTheFingerOnceSomebodySitsInIt) {
    Put(kart, Vector2(2, 0.4f) + Place("Things"));
    Put(girl, kart + "/Seat");
    auto driver = At<KTDraggableObject>(kart + "/Seat/Racer");
    float from = Place(kart).x;
    Press(Middle(kart + "/Blocker"));
    // Pulls up as well as to the left, so that the height check below means something: the kart
    // may follow the finger sideways only.
    Move(Finger() + Vector2(-3, 2), 10);
    Wait(2);
    EXPECT_LT(Place(kart).x, from - 2);
    EXPECT_LT(Place(kart).y, 1.3f) << "it stays on the road";

    Press(HeadOf(driver->gameObject), 1);  // another finger takes the driver away
    Move(Finger(1) + Vector2(1, 1), 12, 1);
    EXPECT_TRUE(driver->IsMoving());
    Release(1);
    Release();
    WaitUntilStill(driver);
    Wait(1);
    // Measured anew after the driver is down and a second has passed. Two equal places a second
    // apart show that the kart stands still, not just that it is slow.
    from = Place(kart).x;
    Wait(1);
    EXPECT_EQ(Place(kart).x, from);
    Put(kart, Vector2(4, 0.7f) + Place("Things"));
    EXPECT_NEAR(Place(kart).x, Place("Things").x + 4, 0.2f) << "without a driver it is carried";
    Take(kart);
    // The game is closed while the kart is still held high up. After the restart it has to be down
    // again, now below "Things/Back" and no longer on the floor's path.
    CarryTo(Place("Things") + Vector2(-8, 6));
    OpenAgain();
    Wait(1);
    EXPECT_TRUE(IsThere("Things/Back/Go-kart")) << "it comes down though the game was closed meanwhile";
    EXPECT_LT(Place("Things/Back/Go-kart").y, 2);
}

TEST_F(Road, AGoKartThatWasLeftWithItsDriverDrivesOn) {
    Put(kart, Vector2(5, 0.05f) + Place("Things"));  // half of the kart is beside the road
    Put(girl, kart + "/Seat");
    // Returns how far the kart went, with its sign: from 5 to 2 gives -3. It goes to the kart
    // first, because each drive leaves it somewhere else, and the pull is relative to the finger.
    auto drive = [](Vector2 pull) {
        float from = Place(kart).x;
        GoTo(Room(), from);
        Press(Middle(kart + "/Blocker"));
        Move(Finger() + pull, 10);
        Wait(1.5f);
        Release();
        return Place(kart).x - from;
    };
    EXPECT_LT(drive({-2.5f, 0}), -2);
    OpenAgain();
    EXPECT_GT(drive({2.5f, 0}), 2);
    // Pulls against the direction of the drive before. If the released finger still had a hold on
    // the kart, it wouldn't come this far.
    EXPECT_LT(drive({-2.5f, 0}), -2) << "the finger has let it go";

    Press(Middle(kart + "/Blocker"));
    // Both fingers hold the same spot, and the first one lets go before the second one moves. The
    // start is measured after that, so only the second finger's pull counts.
    Press(Middle(kart + "/Blocker"), 1);
    Release();
    float from = Place(kart).x;
    Move(Finger(1) + Vector2(2.5f, 0), 10, 1);
    Wait(1.5f);
    EXPECT_GT(Place(kart).x, from + 2) << "one finger is still there";
    Release(1);
}

TEST_F(Road, TheBuggyFollowsTheFingerThatStays) {
    Drive(Place(buggy) + Vector2(-3, 0.8f), 1);
    Press(Place(buggy) + Vector2(-1.8f, 0.8f), 1);  // a second finger holds the bonnet
    Release();
    float from = Place(buggy).x;
    // The first pull went to the left. This one goes right, so the buggy can only pass the limit
    // below by obeying the finger that stayed.
    Move(Finger(1) + Vector2(2, 0), 10, 1);
    Wait(1);
    EXPECT_GT(Place(buggy).x, from + 1);
    Release(1);
}

TEST_F(Road, TheBuggyIsPulledToItsSignsByItsNoseAndBeforeADoor) {
    GoTo(Room(), -10);
    // Presses further forward than Drive() does, 2.3 before the origin instead of 1.9, so the hold
    // is at the very nose.
    Press(Place(buggy) + Vector2(-2.3f, 0.5f));
    Move(Middle("To the street") + Vector2(0.5f, 0), 10);
    Wait(4);
    ASSERT_EQ(Room(), "Street");
    Release();
    // One second at the door isn't meant to take the buggy inside. The same finger then moves on
    // to the road sign, and the room reached must be the road.
    Drive(Middle("Street/To the family's house"), 1, "Street/Things/Floor/Buggy");
    Move(Middle("Street/To the road") + Vector2(0, 0.3f), 10);  // both are there
    Wait(3);
    EXPECT_EQ(Room(), "Road");
    Release();
}

TEST_F(Road, ATapSendsTheVanOff) {
    std::string van = floor_ + "Ice-cream van";
    Put(van, Vector2(0, 0.7f) + Place("Things"));
    float from = Place(van).x;
    Touch(van);
    Wait(1);
    // Keeps its sign, because the van may set off either way. The length is compared without it,
    // and the sign is used for the nose check.
    float distance = Place(van).x - from;
    EXPECT_NEAR(std::abs(distance), 3, 0.4f);
    // The product is positive only when the front wheel lies on the side the van drove to: a wheel
    // at -1.2 and a distance of -3 give 3.6.
    EXPECT_GT((Place(van + "/Pictures/Front wheel").x - Place(van).x) * distance, 0) << "it drives nose first";
    Wait(5);
    auto view = KTCameraManager::Instance()->GameCamera()->View();
    float end = Place(van).x;
    EXPECT_TRUE(end > view.x && end < view.XMax()) << "it stops where it is still seen";
    // A single tap needn't turn the van round, so it gets up to 12 taps. The loop ends early once
    // the van is 3 away from where it had stopped.
    for (int tap = 0; tap < 12 && std::abs(Place(van).x - end) < 3; ++tap) {
        Touch(van);
        Wait(1.5f);
    }
    EXPECT_GT(std::abs(Place(van).x - end), 3) << "and turns round one time or another";
}

struct Park : Visit {
    void SetUp() override { Open("Park"); }
    static inline const std::string girl = floor_ + "Skater";

    // Lets half a second pass and wants exactly the same place afterwards. The height limit of 2
    // keeps something that hangs still in the air from counting as resting. The path must stay
    // valid during the wait.
    static bool IsResting(const std::string& thing) {
        Vector2 before = Place(thing);
        Wait(0.5f);
        return Place(thing) == before && before.y < 2;
    }
};

TEST_F(Park, ThoseWhoSitOnWheelsRollTheWayTheyWereCarried) {
    for (std::string ride : {"Segway", "Skateboard"}) {
        Put(floor_ + ride, Vector2(1, 0.7f));
        EXPECT_TRUE(IsResting(floor_ + ride)) << "nobody sits on it";
        Put(girl, floor_ + ride + "/Seat");
        auto rider = At<KTDraggableObject>(floor_ + ride + "/Seat/Skater");
        // Goes from x = 1 to x = 0, thus to the left, so with its rider the ride has to roll on to
        // the left, past -2.
        Put(floor_ + ride, Vector2(0, 0.3f));
        EXPECT_LT(Place(floor_ + ride).x, -2) << ride;
        Wait(3);
        EXPECT_TRUE(IsResting(floor_ + ride)) << "the view ends";
        auto view = KTCameraManager::Instance()->GameCamera()->View();
        EXPECT_TRUE(Place(floor_ + ride).x > view.x);

        // One finger carries the ride, the other one takes its rider.
        Take(floor_ + ride);
        Move(Finger() + Vector2(3, 1), 12);
        Press(HeadOf(rider->gameObject), 1);
        Move(Finger(1) + Vector2(2, 0), 12, 1);
        EXPECT_TRUE(rider->IsMoving());
        // The ride is dropped first, while the other finger still holds the rider. It has to rest
        // where it lands, since nobody sits on it any more.
        Drop();
        Release(1);
        WaitUntilStill(rider);
        EXPECT_TRUE(IsResting(floor_ + ride)) << "the rider is gone";
        EXPECT_TRUE(IsThere(girl));
    }
}

TEST_F(Park, ATouchOnTheRidersLegsStopsTheRide) {
    Put(girl, floor_ + "Segway/Seat");
    Take(floor_ + "Segway");
    CarryTo(Vector2(4, 0.3f));
    Release();
    Wait(0.2f);
    // The ride is rolling by now. PathOf() finds its present path, which may differ from the one
    // on the floor.
    Press(Middle(PathOf("Segway") + "/Blocker"));
    // Measured while the finger is still down. The ride must be at exactly this place a second
    // after the release, so letting go may not set it off again.
    float stopped = Place(PathOf("Segway")).x;
    Release();
    Wait(1);
    EXPECT_EQ(Place(PathOf("Segway")).x, stopped);
    EXPECT_TRUE(IsThere(PathOf("Segway") + "/Seat/Skater"));

    auto segway = At<KTDraggableObject>(PathOf("Segway"));
    Press(Middle(PathOf("Segway") + "/Blocker"));
    // The same spot that only stopped the ride before now has to carry it, because this time the
    // finger moves 2 to the left.
    Move(Finger() - Vector2(2, 0), 12);
    EXPECT_TRUE(segway->IsMoving()) << "a finger that pulls there takes it along, with its rider";
    Release();
}

TEST_F(Visit, RidesAndToysStayInTheirRoomWhileNobodyLooks) {
    Open("Street", {"Park"});
    std::string ride = "Park/" + floor_ + "Segway";
    // Rooms lie side by side in the world, so the limits below are counted from the park's own
    // place.
    Vector2 park = Place("Park");
    GoTo("Park", park.x);
    Put("Park/" + floor_ + "Skater", ride + "/Seat");
    // The pointer from Take() is kept, so the ride can be measured from the street without asking
    // for its path.
    auto segway = Take(ride);
    CarryTo(park + Vector2(-4, 0.3f));
    Release();
    Wait(0.2f);
    GoTo("Street", 0);
    Wait(4);
    // It left to the left from -4 and rolled on unseen. It still has to stop before 11.5 left of
    // the park's middle.
    EXPECT_GT(segway->WorldPosition().x, park.x - 11.5f);

    GoTo("Park", park.x);
    auto car = Take("Park/" + floor_ + "Toy car");
    CarryTo(park + Vector2(3, 1.5f));
    Release();
    GoTo("Street", 0);  // before the car lands
    Wait(6);
    // The car has to land and run to the end of the room unseen, to the same 11.2 that
    // WhatRunsByItselfStopsAtTheEnd expects when the room is watched.
    EXPECT_NEAR(car->WorldPosition().x, park.x + 11.2f, 0.4f);
}

TEST_F(Visit, NobodySitsDownOnARideInRollerSkates) {
    // The skates are put together here from single components, with two ball pictures as left and
    // right shoe, so the test doesn't need finished content for them.
    Open(R"({"use": "park/Segway", "at": [2, 0.5]}, {"use": "people/Girl", "at": [-2, 0.5]},
            {"use": "Thing", "name": "Skates", "at": [-4, 0.5],
             "KTDraggableObject": {"socketTags": ["Default\\CharShoes"]},
             "KTERollerblades": {"shoesStates": {"LeftRenderer": "Pictures/Left", "RightRenderer": "Pictures/Right"}},
             "below": {"Pictures": {"children": [{"name": "Left", "picture": "toys/ball"},
                {"name": "Right", "picture": "toys/ball"}]}}})");
    auto seat = At<KTSocket>("Segway/Seat");
    auto skates = At<KTDraggableObject>("Skates");
    auto girl = At<KTDraggableObject>("Girl");
    auto feet = At<KTSocket>("Girl/Pictures/Shoes");
    // Asks the seat's own callback directly instead of carrying the girl there. True means that
    // the seat ignores her.
    auto refuses = [&] { return seat->draggableIgnoreInterogations.Invoke(girl, seat->WorldPosition()); };
    EXPECT_FALSE(refuses());
    feet->Receive(skates);
    EXPECT_TRUE(refuses());
    feet->Discard(skates);
    EXPECT_FALSE(refuses());
}

TEST_F(Visit, AFlyingToyMayTurnInsteadAndLandByItself) {
    Open(R"({"use": "museum/ToyRocket", "at": [0, 0.5]})");
    std::string toy = "Toy rocket", remote = "Camera/Remote/";
    Put(toy, Vector2(0, 0.5f));
    // Kept as a pointer, because the path of the toy may change when it takes off.
    auto flying = At<KTDraggableObject>(PathOf(toy));
    auto hold = [&](const std::string& button, float seconds) {
        Press(Middle(remote + button));
        Wait(seconds);
        Release();
    };
    hold("Up", 1.5f);
    float x = flying->WorldPosition().x;
    hold("Left", 0.5f);
    // Half a second of "Left" turns the toy by about 50 degrees instead of moving it sideways. The
    // next "Up" therefore has to carry it to the left.
    EXPECT_NEAR(flying->LocalRotation(), 50, 5);
    hold("Up", 0.5f);
    EXPECT_LT(flying->WorldPosition().x, x - 0.5f) << "the way that it points";
    float y = flying->WorldPosition().y;
    // A short press is enough to begin the landing. In the second after it the toy may sink by
    // about 1 only, and later it comes down without a finger and stands upright.
    hold("Down", 0.1f);
    Wait(1);
    EXPECT_NEAR(flying->WorldPosition().y, y - 1, 0.3f) << "slowly";
    WaitUntil([&] { return flying->WorldPosition().y < 2; }, 6);
    EXPECT_NEAR(flying->LocalRotation(), 0, 0.1f);
}

TEST_F(Park, TheHelicopterFliesByItsRemoteControl) {
    std::string inTheAir = "Things/Helicopter", remote = "Camera/Remote";
    // The first round ends with a restart, which takes the remote control away. The second one
    // starts by putting the helicopter down again, which has to bring it back, and leaves it on
    // the screen.
    for (int time = 0; time < 2; ++time) {
        Put(PathOf("Helicopter"), Vector2(2, 0.9f));
        ASSERT_TRUE(IsThere(remote));
        Press(Middle(remote + "/Up"));
        Wait(1);
        Release();
        EXPECT_GT(Place(inTheAir).y, 3);
        float x = Place(inTheAir).x;
        Press(Middle(remote + "/Left"));
        Wait(1);
        Release();
        EXPECT_LT(Place(inTheAir).x, x - 1);
        if (time == 0) OpenAgain();
        EXPECT_EQ(IsThere(remote), time == 1);
    }
    Touch(Vector2(5, 6));
    Wait(3);
    EXPECT_TRUE(IsResting(PathOf("Helicopter")));
    EXPECT_FALSE(IsThere(remote));
}

TEST_F(Park, ThePlaneFliesALoopAndComesBack) {
    std::string inTheAir = "Things/Plane";
    // Asks for the path each time, because the plane is directly below "Things" while it flies and
    // on the floor otherwise.
    auto touch = [] { Touch(PathOf("Plane")); };
    Vector2 home = Place(floor_ + "Plane");
    touch();
    Wait(3);
    EXPECT_GT(Place(inTheAir).y, home.y + 2);
    Wait(5);
    // Three seconds after the touch the plane is more than 2 above its start. After eight it must
    // be back within 0.3 of it.
    EXPECT_LT(Distance(Place(PathOf("Plane")), home), 0.3f);

    touch();
    Wait(1.5f);
    EXPECT_TRUE(IsHeard("park/propeller"));
    auto toy = Take(inTheAir);
    EXPECT_FALSE(IsHeard("park/propeller"));
    Drop();
    EXPECT_TRUE(IsResting(PathOf("Plane")));
    EXPECT_EQ(toy->LocalRotation(), 0);

    // Starts 2.5 from the left end of the room. With a limit of -12 that is -9.5, and the plane
    // may not get past -12 on its loop.
    home = Vector2(KTCameraManager::Instance()->CurrentRoom()->leftLimit + 2.5f, 0.4f);
    Put(PathOf("Plane"), home);
    touch();
    Wait(1.5f);
    EXPECT_GT(Place(inTheAir).x, home.x - 2.5f) << "it turns before the room next door";
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(IsResting(PathOf("Plane"))) << "a pause ends its flight";
    OpenAgain();
    EXPECT_LT(Distance(Place(PathOf("Plane")), home), 0.3f);
}

TEST_F(Park, WhatRunsByItselfStopsAtTheEnd) {
    for (std::string toy : {"Toy car", "Chariot"}) {
        Put(floor_ + toy, Vector2(-3, 0.7f));
        float from = Place(floor_ + toy).x;
        Wait(0.5f);
        EXPECT_GT(Place(floor_ + toy).x, from + 0.5f) << toy;
        // Restarted in the middle of the run. The toy must not run on afterwards.
        OpenAgain();
        EXPECT_TRUE(IsResting(floor_ + toy)) << toy;
        Put(floor_ + toy, Vector2(3, 0.7f));
        Wait(8);
        EXPECT_TRUE(IsResting(floor_ + toy)) << toy;
        EXPECT_NEAR(Place(floor_ + toy).x, 11.2f, 0.4f) << toy;
    }
    Take(floor_ + "Toy car");
    CarryTo(Vector2(3, 1.5f));
    Release();
    // The app is left while the car is still falling. It has to land and run to the end all the
    // same.
    UseAnotherApp();
    Wait(6);
    EXPECT_NEAR(Place(floor_ + "Toy car").x, 11.2f, 0.4f) << "also after a look at another app";
    // Fetched before the car goes into the bin, since the car's path on the floor won't do there.
    // The same renderer is asked again 32 seconds later.
    auto balloon = At<SpriteRenderer>(floor_ + "Toy car/Balloon/Picture");
    Put(floor_ + "Toy car", "Things/Bin/Opening");
    EXPECT_FALSE(balloon->Enabled()) << "it hangs in the air";
    Wait(32);
    EXPECT_TRUE(balloon->Enabled());
}

TEST_F(Park, AWornParachuteOpensByItsCord) {
    std::string worn = girl + "/Pictures/Accessory/Parachute/Pictures/";
    EXPECT_FALSE(IsThere(floor_ + "Parachute/Pictures/Worn"));
    Put(floor_ + "Parachute", girl + "/Pictures/Accessory");
    EXPECT_TRUE(IsThere(worn + "Worn") && !IsThere(worn + "Packed"));
    Touch(worn + "Worn/Cord");
    // Leaves the app right after the pull at the cord. The parachute has to open nevertheless.
    UseAnotherApp();
    Wait(0.3f);
    EXPECT_TRUE(IsThere(worn + "Open"));
    // A second pull brings the open parachute down. After the restart it is simply worn again, and
    // the next pull has to open it instead of going on from here.
    Touch(worn + "Worn/Cord");
    EXPECT_TRUE(IsThere(worn + "On the ground") && !IsThere(worn + "Open"));
    OpenAgain();
    EXPECT_TRUE(IsThere(worn + "Worn") && !IsThere(worn + "On the ground"));
    EXPECT_TRUE(At<SortingGroup>(girl + "/Pictures/Accessory")->Enabled()) << "only an open one mixes with its wearer";
    Touch(worn + "Worn/Cord");
    EXPECT_TRUE(IsThere(worn + "Open")) << "its cord begins anew";
    // Taking it off has to pack it again, although it is open at this moment.
    Put(girl + "/Pictures/Accessory/Parachute", Vector2(0, 0.7f));
    EXPECT_TRUE(IsThere(floor_ + "Parachute/Pictures/Packed"));
}

}  // namespace
