/*
 * Tries out the places that hold things in the attic and the guest room: piles, shelf, pegs, ring
 * pole, suitcase, beds and tins. Being held makes a thing the child of its holder, so the tests
 * look up its current path by name or compare paths to see who holds it. Two fixtures open the
 * rooms before each test, the second one inheriting the helpers of the first. Reopening in the
 * middle of a test checks that an arrangement is restored and can still be taken apart.
 */
#include "core/objects/spawners.h"
#include "heard.h"
#include "visit.h"

namespace {

// Opens the attic before each test and offers helpers that go by name. They ask for the path at
// the moment of the call, because piling moves a thing below another one and makes a stored path
// stale.
struct Attic : Visit {
    void SetUp() override { Open("Attic"); }

    static void PutDown(const std::string& name, float x) { Put(PathOf(name), Vector2(x, 0.5f)); }
    // Held by a place such as a shelf or a peg, not by a finger.
    static bool IsHeld(const std::string& name) { return At<KTDraggableObject>(PathOf(name))->HaveASocketParent(); }
    // Compares the whole path, so a crate that stands on another crate does not count, even if the
    // lower one lies on the floor.
    static bool LiesOnFloor(const std::string& name) { return PathOf(name) == Room() + "/Things/Floor/" + name; }

    static inline const std::string floor = "Things/Floor/";
};

TEST_F(Attic, CratesPileUpAndComeOffOneByOne) {
    Put(floor + "Blue crate", Place(floor + "Old crate") + Vector2(0, 0.4f));
    EXPECT_FALSE(LiesOnFloor("Blue crate"));
    PutDown("Blue crate", 2.3f);
    EXPECT_TRUE(LiesOnFloor("Blue crate"));

    std::string pallet = "Things/Pallet/Top";
    // Grows by 0.74 with each crate inside the check below, which evaluates its arguments once.
    // From a top at 1.0, the crates are expected at 1.74 and then 2.48.
    float height = Place(pallet).y;
    for (std::string crate : {"Blue crate", "Old crate"}) {
        Put(floor + crate, Middle(pallet) + Vector2(0.6f, 0));  // beside the middle of the pile
        EXPECT_NEAR(Place(PathOf(crate)).y, height += 0.74f, 0.05f) << crate;
        Check("piling up " + crate);
    }
    OpenAgain();
    // The height still holds the value for the last crate, which was the upper one.
    EXPECT_NEAR(Place(PathOf("Old crate")).y, height, 0.05f);
    for (std::string crate : {"Old crate", "Blue crate"}) {
        // Taken off from the top down, and set at different spots because a crate let go above
        // another would join it again.
        PutDown(crate, crate == "Old crate" ? 2.3f : 4);
        EXPECT_TRUE(LiesOnFloor(crate)) << crate;
    }
}

TEST_F(Attic, TheFanBlowsAPileAsideAsAWhole) {
    Put(floor + "Blue crate", Place(floor + "Old crate") + Vector2(0, 0.4f));
    // Moves the pile by its lower crate, which has to bring the upper one along. It is let go only
    // about 0.2 beside the fan, so ending up more than 0.9 away must be the fan's doing, in either
    // direction.
    Put(PathOf("Old crate"), Place("Things/Fan") + Vector2(0.2f, 0.1f));
    Wait(1);
    float lowest = Place(PathOf("Old crate")).x;
    EXPECT_GT(std::abs(lowest - Place("Things/Fan").x), 0.9f);
    EXPECT_NEAR(Place(PathOf("Blue crate")).x, lowest, 0.05f);
}

TEST_F(Attic, ASecondFingerTakesTheTopOffAPileThatIsCarried) {
    Put(floor + "Blue crate", Middle("Things/Pallet/Top"));
    // Kept as a reference, since the crate leaves its parent during the test and its path changes.
    auto top = At<KTDraggableObject>(PathOf("Blue crate"));
    Take("Things/Pallet/Top/Crate");
    CarryTo(Vector2(0.5f, 3));
    // Finger 1 joins while finger 0 still carries the pile. The point is worked out after the
    // carrying, because the crate has moved with the pile, and the crate must be touchable there
    // for the result to be dereferenced.
    Press(*TouchPlaceOf(top.get()), 1);
    Frame::Advance(9);
    Move(Vector2(-1, 3), 10, 1);
    // The second finger lets go first, while the pile is still in the air. The two halves then end
    // on different sides of 0: the lower crate near 0.5 and the upper one near -1.
    Release(1);
    Drop();
    EXPECT_GT(Place(PathOf("Crate")).x, 0);
    EXPECT_LT(top->WorldPosition().x, 0);
    EXPECT_EQ(top->Scale(), Vector2(1, 1));
}

TEST_F(Attic, APileIsTintedOnlyWhileItWouldJoinAnother) {
    Put(floor + "Blue crate", Place(floor + "Old crate") + Vector2(0, 0.4f));
    // The pile that is lifted next is thus a restored one, not one that was just built by hand.
    OpenAgain();
    auto isTinted = [](const std::string& name) {
        return At<KTDraggableObject>(PathOf(name))->Sprites()->MainSprite()->GetColor() != kWhite;
    };
    Take(PathOf("Old crate"));
    CarryTo(Middle("Things/Pallet/Top"));
    EXPECT_TRUE(isTinted("Old crate"));
    CarryTo(Vector2(0.5f, 3));
    EXPECT_FALSE(isTinted("Old crate"));
    // The upper crate is checked too: a tint given to the whole pile has to be taken back from the
    // whole pile.
    EXPECT_FALSE(isTinted("Blue crate"));
}

TEST_F(Attic, TheShelfIsAlwaysFilledFromItsBeginning) {
    std::string row = "Things/Doll shelf/Row/";
    // Let go over the middle of the row, not over a certain slot. Two toys are there already, so
    // the teddy has to move up to slot 3.
    Put(PathOf("Teddy"), Middle("Things/Doll shelf/Row"));
    EXPECT_TRUE(IsThere(row + "1/Rocket") && IsThere(row + "2/Car") && IsThere(row + "3/Teddy"));
    // Emptying slot 1 makes the others move up: car and teddy go from 2 and 3 to 1 and 2. When the
    // car leaves as well, the teddy ends in slot 1.
    PutDown("Rocket", 2.3f);
    OpenAgain();
    EXPECT_TRUE(IsThere(row + "1/Car") && IsThere(row + "2/Teddy"));
    EXPECT_TRUE(IsHeld("Teddy"));
    PutDown("Car", 3.3f);
    EXPECT_TRUE(IsThere(row + "1/Teddy"));
}

TEST_F(Attic, EachPegOfTheLineHoldsOneThing) {
    std::string line = "Things/Clothes line/Line/";
    // Lets the toy go 0.6 below the peg and tells whether it now hangs from just that peg. False
    // also covers a toy that went to another peg.
    auto hang = [&](const std::string& toy, const std::string& peg) {
        Put(PathOf(toy), Place(line + peg) - Vector2(0, 0.6f));
        return IsThere(line + peg + "/" + toy);
    };
    EXPECT_TRUE(hang("Teddy", "2") && hang("Duck", "3"));
    EXPECT_FALSE(hang("Car", "2"));
    OpenAgain();
    // Toys hang upside down, also after reopening. The angle is rounded because one that has gone
    // through a rotation is seldom exactly 180.
    EXPECT_EQ(std::round(At(line + "2/Teddy")->transform->LocalEuler().z), 180);
    EXPECT_TRUE(hang("Car", "1"));
    PutDown("Teddy", 2.3f);
    EXPECT_TRUE(hang("Rocket", "2"));
}

TEST_F(Attic, OnlyTheUppermostRingComesOffItsPole) {
    // Looks the socket up at each call, so it can be used both before and after reopening.
    auto pole = [] { return At<KTSocket>("Things/Ring pole/Pole"); };
    pole()->DraggablesList().back()->DestroyMe();
    Wait(1);
    EXPECT_TRUE(TouchPlaceOf(pole()->FirstChild().get())) << "the one above it is still unseen";
    Put(PathOf("ring_blue"), Middle("Things/Ring pole/Pole"));
    EXPECT_EQ(pole()->Count(), 3);
    OpenAgain();
    // Counts down 3, 2, 1. In each round the last ring of the list is the uppermost, and it alone
    // may offer a place to touch; it is then taken off to uncover the next.
    for (int left = 3; left > 0; --left) {
        ASSERT_EQ(pole()->Count(), left);
        for (auto& ring : pole()->DraggablesList())
            EXPECT_EQ(bool(TouchPlaceOf(ring.get())), ring == pole()->DraggablesList().back());
        Put(pole()->DraggablesList().back()->gameObject->Path(), Vector2(2.3f, 0.5f));
    }
}

TEST_F(Attic, TheFinderRemembersWhatItFound) {
    Take(PathOf("Feelings finder"));
    CarryTo(Middle(floor + "Explorer") + Vector2(0.7f, -0.5f));
    // The finder works while it is in the finger, so it is held near the Explorer for a while
    // before it is set down.
    Wait(4);
    CarryTo(Vector2(2.3f, 0.5f));
    Drop();
    OpenAgain();
    EXPECT_EQ(PictureOf(floor + "Feelings finder"), "attic/detector_3");
    // Opens the suitcase, which has to happen before anything can be put inside. Touching the lid
    // later closes it with the finder in it.
    Touch(floor + "Suitcase");
    Put(floor + "Feelings finder", floor + "Suitcase/Inside");
    EXPECT_LT(At(floor + "Suitcase/Inside/Feelings finder")->transform->LocalScale().x, 0.1f) << "it is packed";
    Touch(floor + "Suitcase/Pictures/Open/Lid");
    EXPECT_TRUE(IsThere(floor + "Suitcase/Pictures/Closed"));
}

// Replaces the SetUp of Attic without calling it. The attic is opened as a second room, so its
// paths need the room's name in front, while those of the guest room can do without.
struct GuestRoom : Attic {
    void SetUp() override { Open("Guest room", {"Attic"}); }
};

TEST_F(GuestRoom, TheBedHasRoomForTwo) {
    std::string bed = "Things/Guest bed/Mattress", lower = bed + "/Lower blanket", upper = bed + "/Upper blanket";
    Take("Attic/Things/Floor/Explorer");
    // Changes rooms with the Explorer still in the finger. He is then let go within the guest
    // room, so that he belongs to its floor from there on.
    GoTo("Guest room", Place("Guest room").x);
    CarryTo(Vector2(Place("Guest room") + Vector2(-1, 1)));
    Drop();
    Put(floor + "Explorer", bed);
    Put(floor + "Guest", bed);
    OpenAgain();
    EXPECT_TRUE(IsThere(lower + "/Place/Explorer") && IsThere(upper + "/Place/Guest"));
    // The lower blanket goes away with its sleeper although the other bed is still taken, and
    // coming back must fill the lower place again.
    PutDown("Explorer", Place("Guest room").x - 1);
    EXPECT_FALSE(IsThere(lower));
    Put(floor + "Explorer", bed);
    EXPECT_TRUE(IsThere(lower + "/Place/Explorer"));
}

TEST_F(GuestRoom, TheBellRingsAtEveryTap) {
    // The bell comes up twice, so that a repeated tap on the same thing is covered as well as one
    // on the rope.
    for (std::string touched : {"Bell", "Bell rope", "Bell"}) {
        Touch(floor + touched);
        EXPECT_TRUE(IsHeard("family/ring")) << touched;
        Wait(2);
    }
}

// In a town with a sea, the game asks each thing that is let go whether it dives.
TEST_F(Visit, TheRopeOfATappedBellIsCarriedAlsoInATownWithASea) {
    Open("Guest room", {"Beach"});
    // The tap comes first on purpose: the rope has to be movable after the bell has been rung, not
    // just when untouched.
    Touch("Things/Floor/Bell");
    Put("Things/Floor/Bell rope", Vector2(Place("Guest room").x, 0.5f));
    EXPECT_TRUE(IsThere("Things/Floor/Bell rope"));
}

TEST_F(GuestRoom, ThingsLookAsTheirPlaceWants) {
    std::string house = "Things/Doll house/Kitchen", teddy = house + "/teddy", hook = "Things/Frame/Hook";
    // Reads the scale of the sprites, which the place sets: 0.6 in the doll house and 1 on the
    // floor.
    auto size = [](const std::string& thing) { return At<KTDraggableObject>(thing)->Sprites()->Scale().x; };
    Put(floor + "teddy", house);
    Put(floor + "Treasure map", hook);
    for (bool again : {false, true}) {
        if (again) OpenAgain();
        EXPECT_FLOAT_EQ(size(teddy), 0.6f);
        EXPECT_TRUE(IsThere(hook + "/Treasure map/Pictures/Open"));
    }
    PutDown("teddy", Place("Guest room").x - 1);
    EXPECT_EQ(size(floor + "teddy"), 1);
    Take(floor + "teddy");
    CarryTo(house);
    UseAnotherApp();  // this lets it go
    // The finger is lifted after the teddy has already been let go, which must not disturb its
    // place or size.
    Release();
    EXPECT_FLOAT_EQ(size(teddy), 0.6f);
    std::string robot = "Things/Doll house/Bedroom/robot";
    EXPECT_FLOAT_EQ(size(robot), 0.6f);
    // The robot has to appear again at the same path within 35, and in the size the doll house
    // wants, not its full one.
    At<KTDraggableObject>(robot)->DestroyMe();
    Wait(35);
    EXPECT_FLOAT_EQ(size(robot), 0.6f) << "grown back";
}

TEST_F(GuestRoom, OnlyEmptyTinsPileUp) {
    float x = Place("Guest room").x;
    std::string tin = floor + "Tin", coin = tin + "/Opening/Coin";
    // Fills the tin while it is still on the shelf. The coin travels inside it to the floor, which
    // is why its path is later written below the floor.
    Put(floor + "Coin", "Things/Tin shelf/Board/Tin/Opening");
    PutDown("Tin", x + 1);
    // Lets the red tin go a little above the other one and tells whether it was accepted. It finds
    // the red tin by name, since a refused attempt leaves it somewhere else.
    auto pile = [&] {
        Put(PathOf("tin_red"), Vector2(x + 1, 0.9f));
        return IsThere(tin + "/Pictures/tin_red");
    };
    EXPECT_FALSE(pile());
    Put(coin, Vector2(x + 3, 0.4f));
    EXPECT_TRUE(pile());
    // The opening is covered by the red tin now, so the coin must be refused and end up where a
    // finger can still reach it.
    Put(floor + "Coin", tin + "/Opening");
    EXPECT_FALSE(IsThere(coin)) << "it is between the tins";
    EXPECT_TRUE(TouchPlaceOf(GameObject::Find("Coin")->Get<KTDraggableObject>().get())) << "it is behind them";
}

TEST_F(GuestRoom, ACaughtFishIsBackWhenTheTownIsOpenedAgain) {
    // The second round works only if reopening has put the fish back into the pond, since the rod
    // is led to the fish there.
    for (int time = 0; time < 2; ++time) {
        Take("Fishing rod");
        // The finger holds the rod, not its magnet, so it stops short of the ring: for a ring at
        // (5, 1) it goes to (4.4, 0.8).
        CarryTo(Middle("Fishing pond/Paper fish/Nose/Ring") - Vector2(0.6f, 0.2f));
        Wait(0.5f);
        CarryTo(Vector2(Place("Guest room") + Vector2(1, 1)));
        Drop();
        EXPECT_TRUE(IsThere(floor + "Fishing rod/Magnet/Paper fish"));
        if (time == 0) OpenAgain();
    }
    // The second catch isn't followed by reopening. Taking up the rod again has to be enough to
    // send the fish back.
    Take("Fishing rod");
    EXPECT_TRUE(IsThere("Fishing pond/Paper fish")) << "the rod is free for the next one";
}

TEST_F(GuestRoom, CrayonsComeOutOfThePotAndGoBack) {
    std::string pot = "Guest room/Things/Pencil pot";
    GoTo("Guest room", Place("Guest room").x);
    for (int tap = 0; tap < 3; ++tap) {
        Touch(pot);
        Wait(1.5f);
    }
    // The full names and paths of the crayons aren't known beforehand, so they are gathered by the
    // start of their name and sorted from left to right.
    std::vector<Ref<KTDraggableObject>> crayons;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>())
        if (thing->GetName().starts_with("Crayon")) crayons.push_back(thing);
    // Stops the test here on any other number, because the code below indexes three crayons.
    ASSERT_EQ(crayons.size(), 3u);
    std::sort(crayons.begin(), crayons.end(),
              [](auto& a, auto& b) { return a->WorldPosition().x < b->WorldPosition().x; });
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_LT(crayons[i]->WorldPosition().y, Place(pot).y - 0.3f) << "it isn't behind the pot";
        // Neighbours need more than 0.4 between them: 1.0, 1.5 and 2.0 pass, while 1.0 and 1.3
        // don't. The first crayon has no left neighbour and is let through before the index could
        // drop below 0.
        EXPECT_TRUE(i == 0 || crayons[i]->WorldPosition().x > crayons[i - 1]->WorldPosition().x + 0.4f);
    }
    int left = At<KTClickSpawner>(pot)->AvailItemsCount();
    EXPECT_EQ(left, 1) << "there is always one more";
    // Stored as text, because the crayon is looked up afresh after reopening. Putting it back must
    // raise the stock from 1 to 2.
    std::string first = crayons[0]->gameObject->Path();
    OpenAgain();
    Put(first, pot);
    EXPECT_EQ(At<KTClickSpawner>(pot)->AvailItemsCount(), left + 1);
}

}  // namespace
