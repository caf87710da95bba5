/*
 * Plays through the seaside rooms as a visitor would: a test opens a room, or a small piece of
 * JSON content, moves things about with a simulated finger, lets time pass and then checks what
 * has become of them. Objects are addressed by their path in the tree, so a thing that changes
 * hands, falls into the sea or is put on the floor gets a new path, and that path is the main
 * evidence. Many tests call OpenAgain or UseAnotherApp in the middle of a movement, to see that
 * the state left behind can be resumed. Pointers and component references fetched before OpenAgain
 * are looked up anew after it, and so are values read through lambdas.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/characters/washable.h"
#include "behaviours/food/liquid_item.h"
#include "behaviours/motion/floating.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "engine/scene/content.h"
#include "heard.h"
#include "visit.h"

namespace {

struct BeachTest : Visit {
    static bool IsWithin(const std::string& path, const char* water) {
        return At(path)->transform->IsWithin(At(water)->transform);
    }

    // The spade goes back to its stand by itself after a spadeful, and the next call fetches it
    // from there, so the pause must outlast both the digging and the way back. The paths begin
    // with "Things/", so tests that open the treasure alone write these steps out.
    static void Dig(const std::string& heap) {
        Put("Things/Treasure/Spade stand/Spade", "Things/Treasure/" + heap);
        Wait(2);
    }
};

TEST_F(BeachTest, WhatFallsIntoTheSeaFloatsThereAndCanBeTakenOut) {
    Open("Pier", {"Sea bottom"});
    std::string floor = "Things/Floor/", sea = "Things/Sea/";
    // Three different things go through the same course, since each must float, survive a restart
    // and come out again.
    for (std::string thing : {"Swimming ring", "Boatswain", "Yellow surfboard"}) {
        for (float height : {6.f, 2.6f}) {  // the thing falls from above, or is let go under water
            // In the first round the thing still lies on the floor, in the second it already
            // floats in the sea, so its path depends on the round.
            Take(IsThere(floor + thing) ? floor + thing : sea + thing);
            // Relative to the origin of the sea the heights are 6 - 3.9 = 2.1, which is above it,
            // and 2.6 - 3.9 = -1.3, which is below it.
            CarryTo(Place("Things/Sea") + Vector2(-0.8f, height - 3.9f));
            Drop();
            Wait(3);
            ASSERT_TRUE(IsThere(sea + thing)) << thing << " from " << height;
            EXPECT_NEAR(Place(sea + thing).y, Place("Things/Sea").y, 2.2f);
        }
        // The position is kept before the bobbing starts to be watched, so the comparison after
        // the restart must allow for the bobbing: hence 0.8 and not equality.
        auto before = Place(sea + thing);
        WaitUntil([&] { return Place(sea + thing) != before; }, 1);  // it bobs
        OpenAgain();
        ASSERT_TRUE(IsThere(sea + thing)) << "it floats there still";
        EXPECT_NEAR(Distance(Place(sea + thing), before), 0, 0.8f);
        Put(sea + thing, OnFloor(1, 0.8f));
        EXPECT_TRUE(IsThere(floor + thing));
        // Whatever tilt the thing had in the waves must be gone on land; the comparison is exact,
        // so not even a small rest of it may stay.
        EXPECT_EQ(At(floor + thing)->transform->LocalEuler().z, 0);
    }
    // The ring is let go 2 above the origin of the sea and the app is left at once, in mid-fall.
    // After the return it must have come down below 0.5, so the fall has to be resumed or
    // completed.
    Take(floor + "Swimming ring");
    CarryTo(Place("Things/Sea") + Vector2(-0.8f, 2));
    Release();
    UseAnotherApp();
    Wait(2);
    EXPECT_LT(Place(sea + "Swimming ring").y, Place("Things/Sea").y + 0.5f) << "it doesn't hang in the air";
}

TEST_F(BeachTest, WhoFellIntoTheSeaIsntStartledForLong) {
    Open("Pier", {"Sea bottom"});
    auto face = At<KTECharacterController>("Things/Floor/Boatswain")->Face();
    // The mood is remembered and not assumed, so the test holds for whatever face the room gives
    // him at the start.
    int mood = face->CurrentMood();
    Take("Things/Floor/Boatswain");
    CarryTo(Place("Things/Sea") + Vector2(-0.8f, 2.1f));
    Release();
    // Surprise must show within a second of letting go; 1.5 seconds after it was seen the old mood
    // has to be back.
    WaitUntil([&] { return face->CurrentMood() == KTEEmotions::Surprise; }, 1);
    Wait(1.5f);
    EXPECT_EQ(face->CurrentMood(), mood);
}

// The left heap takes three spadefuls to clear and the right heap covers the hole again. The test
// goes through both directions, with restarts in between, and ends with the chest outside the
// hole.
TEST_F(BeachTest, ATreasureIsDugUpAndBuriedAgain) {
    Open("Beach");
    std::string chest = "Things/Treasure/Hole/Treasure chest", gold = chest + "/Loot/Gold bar";
    auto isOpen = [&](const std::string& where) { return IsThere(where + "/Pictures/Open"); };
    Dig("Left heap");
    // Put is called without the pause of Dig, so that the restart comes while the spade is still
    // at work. The interrupted spadeful counts: with the Dig before and the one after it that
    // makes three, as many as the other tests need.
    Put("Things/Treasure/Spade stand/Spade", "Things/Treasure/Left heap");
    OpenAgain();  // while the heap is dug
    ASSERT_TRUE(IsThere("Things/Treasure/Spade stand/Spade")) << "it is back in its place";
    Touch(Place(chest) + Vector2(0.9f, 0.9f));
    Wait(1);
    EXPECT_FALSE(isOpen(chest)) << "one more spadeful";
    Dig("Left heap");
    Touch(chest);
    Wait(1);
    ASSERT_TRUE(isOpen(chest));
    // The loot can be taken only out of an open chest, so this also shows that opening made it
    // reachable.
    Put(gold, OnFloor(3));
    EXPECT_TRUE(IsThere("Things/Floor/Gold bar"));

    Dig("Right heap");
    EXPECT_FALSE(isOpen(chest)) << "sand lies on it";
    // After one spadeful from the right heap a single one from the left is enough to free the
    // chest, which is then carried away.
    Dig("Left heap");
    Put(chest, OnFloor(-8));
    // The hole is filled while the chest is elsewhere. That must not mark the chest as buried,
    // neither now nor after the restart.
    Dig("Right heap");
    OpenAgain();
    Touch("Things/Floor/Treasure chest");
    WaitUntil([&] { return isOpen("Things/Floor/Treasure chest"); }, 1);  // whoever has it can open it
}

// The content turns off the first collider of the chest, shifts the collider of the loot by 100
// and hides the picture of the gold. Digging up and opening must put right what the play needs,
// whatever the content says.
TEST_F(BeachTest, AChestThatContentHasSwitchedOffOpensWhenItIsDugUp) {
    Open(R"({"use": "beach/Treasure", "at": [0, 1], "below": {
        "Hole/Treasure chest": {"BoxCollider2D": [{"enabled": false}, {}]},
        "Hole/Treasure chest/Loot": {"BoxCollider2D": {"offset": [0, 100]}},
        "Hole/Treasure chest/Loot/Gold bar/Pictures": {"SpriteRenderer": {"enabled": false}}}})");
    // Three spadefuls clear the heap. Here the treasure is opened by itself, so its path has no
    // "Things/" in front and Dig can't be used.
    for (int i = 0; i < 3; ++i) {
        Put("Treasure/Spade stand/Spade", "Treasure/Left heap");
        Wait(2);
    }
    Touch("Treasure/Hole/Treasure chest");
    Wait(1);
    std::string gold = "Treasure/Hole/Treasure chest/Loot/Gold bar";
    EXPECT_EQ(PictureOf(gold), "police/gold");
    Put(gold, OnFloor(6));
    // The gold is dropped close to the loot's own position. A collider still 100 above it would
    // not notice the gold, so this checks that the offset has been corrected.
    Put("Floor/Gold bar", Place("Treasure/Hole/Treasure chest/Loot") + Vector2(-0.5f, 0.2f));
    EXPECT_TRUE(IsThere(gold));
}

TEST_F(BeachTest, ABoatIsHeardWhileAFingerPullsIt) {
    Open(R"({"use": "beach/Sea", "at": [0, 3], "children": [{"use": "beach/Boat"}]})");
    std::string boat = "Sea/Boat";
    Press(Place(boat));
    // The target is worked out from the boat's present place at each step, so the finger stays 1
    // ahead of it and the pull doesn't end when the boat catches up.
    for (int i = 0; i < 20; ++i) Move(Place(boat) + Vector2(1, 0), 1);
    EXPECT_TRUE(IsHeard("beach/waves"));
    Release();
    // The sound needn't stop at the moment of release, but it must be gone after 1.2 seconds.
    Wait(1.2f);
    EXPECT_FALSE(IsHeard("beach/waves"));
}

TEST_F(BeachTest, TheBeachStandsAsItWasLeft) {
    Open("Beach");
    std::string bin = "Things/Rubbish counter/", flags = "Things/Flagpole/Flags/",
                chest = "Things/Treasure/Hole/Treasure chest";
    // The needle is looked up at each call, because OpenAgain comes between the readings and a
    // kept transform would belong to the room before it.
    auto needle = [&] { return At(bin + "Needle")->transform->LocalEuler().z; };
    Put("Things/Floor/Empty can", bin + "Opening");
    UseAnotherApp();  // while the needle moves
    Wait(1.5f);
    // This reading follows a movement that was interrupted by another app, and serves as the
    // reference for the rest of the test.
    float counted = needle();
    // Each round taps the crab, leaves the app and restarts. The crab is compared with its very
    // first place and not with that of the round before, so that small shifts which add up are
    // noticed too.
    float home = Place("Things/Crab").x;
    for (int i = 0; i < 2; ++i) {
        Touch("Things/Crab");
        Touch("Things/Flagpole");
        Wait(0.5f);
        UseAnotherApp();  // while the flag goes up
        Wait(2);
        OpenAgain();
        EXPECT_NEAR(Place("Things/Crab").x, home, 0.01f) << "or else it walks off for ever";
    }
    // Two taps on the flagpole have gone by, each interrupted and followed by a restart, and flag
    // 3 must be the one that is up. The scale tells which flag is shown: 1 for it, 0 for flag 1.
    EXPECT_EQ(At(flags + "3")->transform->LocalScale().x, 1);
    EXPECT_EQ(At(flags + "1")->transform->LocalScale().x, 0);
    // The restarts must not count the can again or forget it. DeltaAngle compares across the full
    // turn, so 359 and 1 differ by 2 and not by 358.
    EXPECT_NEAR(DeltaAngle(needle(), counted), 0, 1);
    Put("Things/Floor/Banana peel", bin + "Opening");
    Wait(1.5f);
    // A piece turns the needle back by 60 degrees. If the can left it at 60, the peel brings it to
    // 0, and from there to the counted angle it is 60.
    EXPECT_NEAR(DeltaAngle(needle(), counted), 60, 1) << "it counts on";

    for (int i = 0; i < 3; ++i) Dig("Left heap");
    Touch(chest);
    Wait(1);
    OpenAgain();
    // The chest was dug up and opened before the restart, and must be found open without another
    // tap; the gold is then taken out to show that it is still within reach.
    EXPECT_TRUE(IsThere(chest + "/Pictures/Open"));
    Put(chest + "/Loot/Gold bar", OnFloor(3));
    EXPECT_TRUE(IsThere("Things/Floor/Gold bar"));
}

TEST_F(BeachTest, NothingGetsLostAtTheRubbishCounter) {
    Open("Beach");
    std::string floor = "Things/Floor/", opening = "Things/Rubbish counter/Opening",
                boy = floor + "Sandcastle builder/Pictures/Right hand/";
    for (std::string thing : {"Builder's ice cream", "Red racket"}) {
        // The thing may lie on the floor or be in the right hand of the sandcastle builder, so the
        // path is chosen by where it is found.
        Put(IsThere(floor + thing) ? floor + thing : boy + thing, opening);
        Wait(2.5f);
        EXPECT_TRUE(IsThere(floor + thing)) << "it is no rubbish, and lies on the sand";
    }
    std::string can = "Things/Rock pool/Water/Second can";
    Put(can, opening);
    Wait(4);
    // The can that was thrown away is used up; the same path must be filled again by a new one
    // within the four seconds.
    EXPECT_TRUE(IsThere(can)) << "the next one is where it was";
}

TEST_F(BeachTest, NoFingerTakesTheSpadeWhileItDigs) {
    Open("Beach");
    std::string heap = "Things/Treasure/Left heap";
    // The steps of Put are done singly here, so that the test can step in 12 frames after the
    // release, while the spade is digging.
    Ref<KTDraggableObject> spade = Take("Things/Treasure/Spade stand/Spade");
    CarryTo(heap);
    Release();
    Frame::Advance(12);
    // The finger aims at the centre of the collider as it is now, since the spade moves while it
    // digs. It is held for 9 frames, time enough for a drag to begin if one were allowed.
    Press(spade->Physics()->DraggableCollider()->GetBounds().center);
    Frame::Advance(9);
    EXPECT_FALSE(spade->IsMoving());
    Release();
    // The attempt must not break off the digging either: the spade still has to find its way back
    // to the stand.
    WaitUntilThere("Things/Treasure/Spade stand/Spade", 2);
}

TEST_F(BeachTest, WhoeverSwimsGoesOnAfterAVisitElsewhere) {
    Open("Pier", {"Sea bottom"});
    std::string swimmer = "Things/Sea/Boatswain";
    Put("Things/Floor/Boatswain", Place("Things/Sea") + Vector2(-3, 1.5f));
    // The visit goes to the other room and back, so swimming has to be taken up again when the
    // pier is shown, not just kept going.
    for (std::string room : {"Sea bottom", "Pier"}) {
        GoTo(room, 0);
        Wait(2);
    }
    auto before = Place(swimmer);
    // A movement of more than 0.01 within half a second is enough; the direction doesn't matter.
    WaitUntil([&] { return Distance(Place(swimmer), before) > 0.01f; }, 0.5f);
}

TEST_F(BeachTest, WhatLivesAtTheBottomAnswersEveryTap) {
    Open("Sea bottom");
    for (std::string what : {"Coral", "Crab army", "Anemone", "Sunken chest", "Starfish", "Clam"}) {
        // Three taps in a row catch a thing that answers once and then stays switched off. The six
        // seconds give its answer time to end before the collider is looked at.
        for (int i = 0; i < 3; ++i) {
            Touch("Things/" + what);
            Wait(6);
            EXPECT_TRUE(At("Things/" + what)->Get<Collider2D>()->Enabled()) << what << " is dead after tap " << i + 1;
        }
    }
    // Looks up the animation at each call, since it is asked both before and after a restart.
    auto sings = [] { return At<KTEObjectAnimation>("Things/Singing mermaid")->isPlaying; };
    Touch("Things/Singing mermaid");
    Touch("Things/Anemone");
    // She is still singing after the tap on the anemone, so one answer doesn't cut off the other.
    EXPECT_TRUE(sings());
    Wait(1);
    OpenAgain();
    EXPECT_FALSE(sings()) << "her song is over";
    EXPECT_EQ(ShownChild("Things/Anemone"), "1") << "it is open again";
    // Nobody taps in these 11 seconds: she has to begin by herself.
    Wait(11);
    EXPECT_TRUE(sings()) << "for whoever only looks";
}

TEST_F(BeachTest, FishBiteAndJumpBack) {
    Open("Pier", {"Sea bottom"});
    std::string hand = "Things/Fishing spot/Seat/Angler/Pictures/Right hand/";
    // The angler is removed for good, so the spot has to get a new one before any fishing can go
    // on. The paths below name him again, and therefore rely on his replacement having the same
    // name and rod.
    At<KTDraggableObject>("Things/Fishing spot/Seat/Angler")->DestroyMe();
    Wait(1);
    EXPECT_FALSE(IsThere("Things/Fishing spot/Ripple")) << "no line hangs in the water while nobody is seen";
    Wait(31);
    auto pool = At<KTClickSpawner>("Things/Fishing spot");
    int stock = pool->AvailItemsCount();
    // The socket is fetched anew at each call, because the restart in the third round replaces the
    // whole room.
    auto hook = [&] { return At(hand + "fishing_rod/Pictures/Rig/Hook")->Get<KTSocket>(); };
    for (int i = 0; i < 6; ++i) {
        WaitUntil([&] { return hook()->Count() == 1; }, 10);
        EXPECT_NEAR(Place("Things/Fishing spot/Ripple").x, hook()->WorldPosition().x, 0.2f) << "it is at the line";
        // The third round restarts with a catch at the hook and takes nothing; the next round then
        // checks that there is a single catch at the hook again. The pool must be fetched again as
        // well.
        if (i == 2) {
            OpenAgain();
            pool = At<KTClickSpawner>("Things/Fishing spot");
            continue;
        }
        // Odd rounds wait 1.6 seconds, until the hook is up; even ones wait 0.6 and grab the catch
        // on its way.
        Wait(i % 2 ? 1.6f : 0.6f);  // takes the fish also while the hook still rises
        Ref<KTDraggableObject> fish = hook()->FirstChild();
        // The tag decides what is expected below: what is tagged as a fish gets away from the
        // floor, anything else stays where it was put. It is read before the drag, while the catch
        // is known to be at the hook.
        bool jumps = fish->gameObject->tag == "fish";
        Press(fish->Physics()->DraggableCollider()->GetBounds().center);
        Frame::Advance(6);
        Move(OnFloor(-1), 10);
        Release();
        Wait(3);
        if (jumps) {
            EXPECT_FALSE(fish->gameObject->ActiveInHierarchy()) << "it is off and away";
            // The lower limit sinks by one each round: stock - 2 at i = 0 and stock - 7 at i = 5.
            // It leaves room for one catch per round and one more that may already be on the line.
            EXPECT_GE(pool->AvailItemsCount(), stock - 2 - i);
        } else {
            EXPECT_TRUE(fish->gameObject->ActiveInHierarchy()) << "it can be kept";
        }
    }
}

TEST_F(BeachTest, ACatchFallsIntoTheSeaWhenTheRodIsTaken) {
    Open("Pier", {"Sea bottom"});
    std::string rod = "Things/Fishing spot/Seat/Angler/Pictures/Right hand/fishing_rod";
    auto hook = At<KTSocket>(rod + "/Pictures/Rig/Hook");
    WaitUntil([&] { return hook->Count() == 1; }, 10);
    Ref<KTDraggableObject> fish = hook->FirstChild();
    // As in the test above, 1.6 seconds are enough for the hook to come up, so the height is
    // measured at rest and a lower one afterwards means a fall.
    Wait(1.6f);
    float height = fish->WorldPosition().y;
    Take(rod);
    // The check comes shortly after the rod is taken: the catch must still be visible and already
    // on its way down, not vanish with the line.
    Wait(0.2f);
    EXPECT_TRUE(fish->gameObject->ActiveInHierarchy());
    EXPECT_LT(fish->WorldPosition().y, height);
    CarryTo(OnFloor(-1));
    Drop();
    Wait(2);
    // Either end is right: the catch may have gone back to the fishing spot or be afloat in the
    // sea. It must not hang on the rod any longer.
    EXPECT_TRUE(fish->transform->IsWithin(At("Things/Fishing spot")->transform) ||
                fish->transform->IsWithin(At("Things/Sea")->transform))
        << fish->gameObject->Path();
}

TEST_F(BeachTest, WhatIsCaughtAtTheOtherStoolCanBeKept) {
    Open("Pier", {"Sea bottom"});
    Put("Things/Fishing spot/Seat/Angler", "Things/Fishing stand/Seat");
    ASSERT_TRUE(IsThere("Things/Fishing stand/Seat/Angler"));
    std::string rod = "Things/Fishing stand/Seat/Angler/Pictures/Right hand/fishing_rod/Pictures/";
    // The same rod has two lines. At this stool the one named "Long rig" is used, and the other
    // must be out of sight.
    EXPECT_FALSE(IsThere(rod + "Rig")) << "the line of the first one is wound up";
    for (int i = 0; i < 5; ++i) {  // one more than there are fish: the first one is caught again
        auto hook = At<KTSocket>(rod + "Long rig/Hook");
        WaitUntil([&] { return hook->Count() == 1; }, 10);
        Wait(1.2f);
        Ref<KTDraggableObject> fish = hook->FirstChild();
        auto top = KTUtilities::CalculateBoundsFromRenderers(fish->gameObject).Top();
        // The upper edge of what is drawn must be at the hook, within 0.1. Measuring the picture
        // and not the origin makes the check hold for catches of any size.
        EXPECT_LT(Distance(top, hook->WorldPosition()), 0.1f) << fish->GetName() << " hangs beside the hook";
        Press(fish->Physics()->DraggableCollider()->GetBounds().center);
        Frame::Advance(6);
        // The catches are laid down side by side at -4, -3, -2, -1 and 0, so that they don't land
        // on one another.
        Move(OnFloor(float(i) - 4), 10);
        Release();
        Wait(1);
        EXPECT_TRUE(fish->transform->IsWithin(At("Things/Floor")->transform)) << fish->gameObject->Path();
    }
}

TEST_F(BeachTest, ADivingBellGoesDownAndComesBack) {
    Open("Pier", {"Sea bottom"});
    // The bell has one path for each end of its way. The captain's part is kept apart, so that it
    // can be appended to either.
    std::string above = "Things/Sea/Crane hook/Diving bell", below = "Sea bottom/Things/Bell way/Diving bell",
                captain = "/Seat/Submarine captain";
    Put("Things/Floor/Submarine captain", above + "/Seat");
    ASSERT_TRUE(IsThere(above + captain));
    Touch("Things/Crane/Lever");
    // The ride is followed from the pier; the room below needn't be shown for the bell to arrive
    // there.
    WaitUntilThere(below, 7);
    Touch("Down to the sea bottom");
    Wait(2);
    ASSERT_EQ(Room(), "Sea bottom");
    ASSERT_TRUE(IsThere(below + captain)) << "she sits in it";
    Put(below + captain, Place("Sea bottom/Things/Floor") + Vector2(1.2f, 0.6f));
    EXPECT_TRUE(IsThere("Sea bottom/Things/Floor/Submarine captain"));
    // She goes out and in again before the restart, so the saved state must name the seat in the
    // bell and not the place she had at first.
    Put("Sea bottom/Things/Floor/Submarine captain", below + "/Seat");
    OpenAgain();
    ASSERT_TRUE(IsThere(below + captain)) << "also after a restart";

    Touch("Sea bottom/Up to the pier");
    Wait(2);
    Touch("Pier/Things/Crane/Lever");
    Wait(3);
    // Three seconds after the lever the bell is still on its way up. After the restart it must be
    // at the crane hook within a second, with the captain in it.
    OpenAgain();  // while the crane lifts
    Wait(1);
    ASSERT_TRUE(IsThere("Pier/" + above + captain));
    Put("Pier/" + above + captain, Place("Pier/Things/Floor") + Vector2(1.2f, 0.6f));
    EXPECT_TRUE(IsThere("Pier/Things/Floor/Submarine captain"));
}

TEST_F(BeachTest, ASubmarineComesBackByItself) {
    Open("Pier", {"Sea bottom"});
    std::string sub = "Things/Sea/Diving point/Submarine", rider = "/Seat/Surfer";
    // The first round leaves the app during the dive, the second restarts the game. Both must end
    // with the submarine back at its place.
    for (bool restart : {false, true}) {
        Put("Things/Floor/Surfer", sub + "/Seat");
        ASSERT_TRUE(IsThere(sub + rider));
        // The height of the rider is compared after the trip, so that a seat or boat that comes
        // back slightly shifted is noticed.
        float height = Place(sub + rider).y;
        Touch(sub + "/Glass");
        Wait(8);
        if (!restart) UseAnotherApp();
        EXPECT_TRUE(IsThere("Sea bottom/Things/Submarine way/Submarine"));
        if (restart) OpenAgain();
        Wait(18);
        ASSERT_TRUE(IsThere(sub + rider));
        EXPECT_NEAR(Place(sub + rider).y, height, 0.01f);
        EXPECT_TRUE(IsThere(sub + "/Glass/Open"));
        // The rider is put ashore so that the second round finds the surfer on the floor, as the
        // first one did.
        Put(sub + rider, OnFloor(6, 0.8f));
        ASSERT_TRUE(IsThere("Things/Floor/Surfer")) << "out again";
    }
}

TEST_F(BeachTest, ARiddenBoardStaysInTheWater) {
    Open("Pier", {"Sea bottom"});
    std::string board = "Things/Sea/Yellow surfboard";
    Put("Things/Floor/Yellow surfboard", Place("Things/Sea") + Vector2(-1.7f, 1.5f));
    Wait(3);
    Put("Things/Floor/Boatswain", board + "/Top");
    ASSERT_TRUE(IsThere(board + "/Top/Boatswain"));
    // The board is held by reference from here on. That is good until OpenAgain, after which paths
    // are used again.
    Ref<KTDraggableObject> held = At<KTDraggableObject>(board);
    float y = held->WorldPosition().y;
    // The finger presses 1 to the left of the board's middle, so that it takes the board and not
    // the rider standing on it.
    Press(Place(board) + Vector2(-1, 0.2f));
    Frame::Advance(8);
    // The finger goes 3 above the sea, but with a rider the board may follow only sideways: its
    // height must stay within 0.4.
    Move(Place("Things/Sea") + Vector2(-1, 3), 20);
    EXPECT_NEAR(held->WorldPosition().y, y, 0.4f);
    auto angler = At<KTDraggableObject>("Things/Fishing spot/Seat/Angler");
    EXPECT_FALSE(KTUtilities::IsAInFront(held->SortingGroup(), angler->SortingGroup())) << "he sits on the pier";
    // The finger pulls 14 to the left, further than the board may go; it has to stop less than 10
    // from the middle of the sea.
    Move(Place("Things/Sea") + Vector2(-14, 3), 20);
    EXPECT_GT(held->WorldPosition().x, Place("Things/Sea").x - 10);
    Release();
    Wait(1);
    EXPECT_TRUE(IsThere(board + "/Top/Boatswain"));
    OpenAgain();
    Put(board + "/Top/Boatswain", OnFloor(0, 0.8f));
    Put(board, OnFloor(-5));
    EXPECT_TRUE(IsThere("Things/Floor/Yellow surfboard")) << "without a rider it can be taken out";
}

TEST_F(BeachTest, ABoardRidesAtTheHeightWhereItFloats) {
    // The colliders, the picture and the top of this board lie about 2 below its origin. Height in
    // the water therefore can't be taken from the origin alone, and the ride must keep the height
    // at which the board came to rest.
    Open(R"({"use": "beach/Sea", "at": [0, 3], "order": 0},
            {"use": "beach/Surfboard", "at": [-6, 3], "BoxCollider2D": [{"offset": [0, -1.8]}, {"offset": [0, -2]}],
             "below": {"Pictures": {"at": [0, -2]}, "Top": {"at": [0, -1.6]}}},
            {"use": "people/Teenager", "name": "Surfer", "at": [6, 1]})");
    auto board = Take("Surfboard");
    CarryTo(Place("Sea") + Vector2(-2, 4));
    Drop();
    Wait(3);
    ASSERT_TRUE(IsThere("Sea/Surfboard"));
    EXPECT_GT(At<SpriteRenderer>("Sea")->SortingOrder(), board->SortingOrder()) << "its lower edge is under water";
    Put("Surfer", "Sea/Surfboard/Top");
    ASSERT_TRUE(IsThere("Sea/Surfboard/Top/Surfer"));
    float height = board->WorldPosition().y;
    // The collider's centre is used because the origin is far above the board; 1 to the left of it
    // keeps the finger off the surfer.
    Press(board->Physics()->DraggableCollider()->GetBounds().center - Vector2(1, 0));
    Frame::Advance(8);
    Move(Place("Sea") + Vector2(1, 1), 20);
    EXPECT_NEAR(board->WorldPosition().y, height, 0.2f);
    Release();
}

TEST_F(BeachTest, ABoatFollowsTheFingerAndStaysInReach) {
    Open("Pier", {"Sea bottom"});
    std::string boat = "Things/Sea/Boat";
    auto sea = At<Floating>("Things/Sea");
    Put("Things/Floor/Surfer", boat + "/Hull/Seat");
    ASSERT_TRUE(IsThere(boat + "/Hull/Seat/Surfer"));
    // Both ends are read once, before the first round, so the restart inside the loop doesn't
    // disturb them even though it replaces the sea.
    for (float end : {sea->RightEnd(), sea->LeftEnd()}) {
        float before = Place(boat).x;
        Press(Place(boat) + Vector2(-0.9f, -0.1f));
        // The finger goes right to the end of the sea. The boat must follow for more than 3, yet
        // stop at least 1 short of the end.
        Move({end, sea->SurfaceHeight()}, 40);
        Wait(2);
        EXPECT_GT(std::abs(Place(boat).x - before), 3) << "it follows";
        Release();
        Wait(3);
        EXPECT_LT(Place(boat).x, sea->RightEnd() - 1);
        EXPECT_GT(Place(boat).x, sea->LeftEnd() + 1);
        OpenAgain();
        // The pointer belongs to the room before the restart and must be replaced before the next
        // round uses it.
        sea = At<Floating>("Things/Sea");
        ASSERT_TRUE(IsThere(boat + "/Hull/Seat/Surfer"));
    }
}

TEST_F(BeachTest, TwoRacketsPlayWithEachOther) {
    Open("Beach", {"Beach bar"});
    // Counts the balls by name among the sorting groups of the whole scene, not under one racket,
    // so a second ball made by the partner would show up.
    auto balls = [] {
        int count = 0;
        for (auto* group : GameObject::FindAll<SortingGroup>()) count += group->gameObject->name == "RACKET_BALL";
        return count;
    };
    EXPECT_EQ(balls(), 0);
    Put("Things/Floor/Red racket", "Things/Floor/Lifeguard/Pictures/Left hand");
    EXPECT_EQ(balls(), 1) << "hops on the racket";
    Take("Things/Floor/Lifeguard");
    EXPECT_EQ(balls(), 0) << "who is picked up doesn't play";
    Drop();
    EXPECT_EQ(balls(), 1);
    Put("Things/Floor/Other racket", "Things/Floor/Treasure hunter/Pictures/Left hand");
    // With two players there is still one ball: it goes between them, and the second racket must
    // not add its own. The same holds after the restart.
    EXPECT_EQ(balls(), 1);
    OpenAgain();
    EXPECT_EQ(balls(), 1);
    GoTo("Beach bar", 0);
    Wait(1);
    // Nobody looks at the beach now, so its ball must not be there; it comes back with the room.
    EXPECT_EQ(balls(), 0);
    GoTo("Beach", 0);
    WaitUntil([&] { return balls() == 1; }, 1);  // they play on when somebody looks
    Put("Things/Floor/Treasure hunter/Pictures/Left hand/Other racket", OnFloor(3));
    Put("Things/Floor/Lifeguard/Pictures/Left hand/Red racket", OnFloor(1.6f));
    EXPECT_EQ(balls(), 0);
}

TEST_F(BeachTest, TheBlenderMakesJuice) {
    Open("Beach bar");
    std::string side = "Things/Side bar/", blender = side + "Juice blender/", shelf = "Things/Fruit shelf/Surface/";
    // The height of the juice is its vertical scale: 1 is a full jar, 0 an empty one.
    auto level = [&] { return At(blender + "Juice")->transform->LocalScale().y; };
    auto glass = [&] { return At<KTELiquidItem>(blender + "Cup place/Juice glass"); };
    Put(shelf + "Melon slice", blender + "Jar");
    Touch(side + "Juice blender");
    Wait(4);
    EXPECT_EQ(level(), 1);
    // The fruit is used up by the mixing, so the jar is free for the next one.
    EXPECT_EQ(At<KTSocket>(blender + "Jar")->Count(), 0);
    Touch(side + "Juice blender");
    Touch("Things/Bin with a lid");
    OpenAgain();  // while the blender pours, and before the lid shuts by itself
    EXPECT_EQ(PictureOf("Things/Bin with a lid/Open"), "");
    EXPECT_TRUE(glass()->IsFilled());
    // One glass takes a fifth of the jar, from 1 to 0.8. The restart came right after the tap, so
    // the pouring must be saved as done, both in the glass and in the jar.
    EXPECT_NEAR(level(), 0.8f, 0.01f);
    // The glass is still full, so this tap must not lower the level any further.
    Touch(side + "Juice blender");
    Wait(1);
    EXPECT_NEAR(level(), 0.8f, 0.01f) << "nothing runs over";
}

TEST_F(BeachTest, TheFanStartsWhenTheFingerLifts) {
    Open(R"({"use": "beach/Fan", "at": [0, 2]})");
    auto turns = [] { return At<KTEObjectAnimation>("Fan")->isPlaying; };
    // While the finger rests on it the fan must stay still. After the release there is no wait, so
    // it has to start at once.
    Press(Middle("Fan"));
    Wait(0.5f);
    EXPECT_FALSE(turns());
    Release();
    EXPECT_TRUE(turns());
}

TEST_F(BeachTest, TheSmoothieMakerTakesOneFruitAfterTheOther) {
    Open("Beach bar");
    std::string side = "Things/Side bar/", jug = side + "Smoothie maker/Holder/Smoothie jug",
                shelf = "Things/Fruit shelf/Surface/";
    Put(shelf + "Beach strawberry", jug + "/Inside");
    Touch(side + "Smoothie maker");
    EXPECT_TRUE(IsThere(side + "Smoothie maker/Busy lamp") && !IsThere(side + "Smoothie maker/Ready lamp"));
    // The fan is switched on before the restart. A later tap then stops it, which proves that it
    // was found running.
    Touch("Things/Fan");
    Wait(4);
    OpenAgain();
    EXPECT_EQ(At<SpriteRenderer>(side + "Smoothie maker/Splash")->GetColor().a, 0) << "no stain stays for ever";
    Touch("Things/Fan");
    EXPECT_FALSE(At<KTEObjectAnimation>("Things/Fan")->isPlaying) << "it still turned";
    EXPECT_TRUE(At<KTELiquidItem>(jug)->IsFilled());
    EXPECT_EQ(At<KTSocket>(jug + "/Inside")->Count(), 0);
    auto colour = [&] { return At(jug)->Within<KTEWaterSpriteController>()->GetColor(); };
    // The colour of the first drink is kept, because only the change to the next one is checked,
    // not a certain shade.
    auto red = colour();
    Put(shelf + "Beach orange", jug + "/Inside");
    Touch(side + "Smoothie maker");
    Wait(4);
    EXPECT_NE(colour(), red) << "the next fruit takes its place";
}

TEST_F(BeachTest, IceCreamIsScoopedOntoACone) {
    Open("Beach bar");
    std::string bar = "Things/Bar/";
    Take(bar + "Top/spoon_icecream");
    CarryTo(bar + "Sea ice");
    // The spoon is held over the ice and then over the cone without being let go; hovering long
    // enough is what fills and empties it.
    Wait(1);
    CarryTo(bar + "Cone stand/Holder/Cone/Top");
    Wait(2);
    Drop();
    EXPECT_TRUE(IsThere(bar + "Cone stand/Holder/Cone/Pictures/Scoops")) << "a scoop on the cone";
    std::string hand = "Things/Floor/Hula dancer/Pictures/Right hand";
    Put(bar + "Cone stand/Holder/Cone", hand);
    // the next one comes beside it
    WaitUntil([&] { return IsThere(bar + "Cone stand/Holder/Cone") && IsThere(hand + "/Cone"); }, 3);
}

TEST_F(BeachTest, TheFreezerIsNeverEmpty) {
    Open("Beach bar");
    Touch("Things/Freezer/Door");
    WaitUntilThere("Things/Freezer/Shelf 1/Board/Iced melon", 1);
    Put("Things/Freezer/Shelf 1/Board/Iced melon", OnFloor(-5));
    Touch("Things/Freezer/Door");
    Wait(1);
    EXPECT_FALSE(IsThere("Things/Freezer/Shelf 1"));
    EXPECT_TRUE(IsThere("Things/Floor/Iced melon"));
    At<KTDraggableObject>("Things/Floor/Iced melon")->DestroyMe();
    // The freezer is shut while the new melon is due, so it has to be restocked out of sight.
    Wait(31);
    Touch("Things/Freezer/Door");
    // the next one is in there, not before it
    WaitUntilThere("Things/Freezer/Shelf 1/Board/Iced melon", 1);
}

TEST_F(BeachTest, AShovelDigsAlsoWhereHeapsOnlyNoticeIt) {
    Open(R"({"use": "beach/Treasure", "at": [0, 1.4], "below": {"Spade stand/Spade": {
                "alsoFits": [{"socketTag": "Beach\\Sand", "onlyDetectHover": true}, "Beach\\Spade"]}}})");
    // A fresh heap shows the stages that follow the first: after one spadeful the child "2" is
    // there, after two the child "3".
    for (std::string stage : {"2", "3"}) {
        Put("Treasure/Spade stand/Spade", "Treasure/Left heap");
        Wait(2);
        EXPECT_TRUE(IsThere("Treasure/Left heap/" + stage));
        ASSERT_TRUE(IsThere("Treasure/Spade stand/Spade"));
    }
}

TEST_F(BeachTest, ACatchHangsAtAHookThatIsOnlyAPicture) {
    // The hook has a picture but no socket, and the catch has a place of its own beside the rig,
    // which is switched off at first. The rod has to bring the two together when it fishes.
    Open(R"({"use": "beach/FishingStand", "at": [0, 4], "below": {"Seat": {"children": [
        {"use": "people/Boy", "name": "Boy", "inRightHand": {
            "use": "Thing", "name": "fishing_rod", "picture": "beach/fishing_rod", "fits": ["Default\\CharRightHand"],
            "below": {"Pictures": {"children": [
                {"name": "Reel"}, {"name": "Grip"},
                {"name": "Rig", "active": false, "at": [-1.4, 1.7], "children": [
                    {"name": "Line"}, {"name": "Hook", "at": [0, 0.2], "picture": "beach/hook"}]},
                {"use": "Place", "name": "Catch", "takes": "Beach\\Hook", "BoxCollider2D": {"size": [0.5, 0.5]}}
            ]}}}}
    ]}}})");
    std::string rod = "Fishing stand/Seat/Boy/Pictures/Right hand/fishing_rod/Pictures/";
    auto place = At<KTSocket>(rod + "Catch");
    WaitUntil([&] { return place->Count() == 1; }, 8);
    Wait(1.2f);
    // The hook begins at 0.2 and is drawn 1.8 lower, to -1.6; the place of the catch must be
    // exactly where the hook is.
    EXPECT_NEAR(At(rod + "Rig/Hook")->transform->LocalPosition().y, 0.2f - 1.8f, 0.01f);
    EXPECT_NEAR(Distance(Place(rod + "Rig/Hook"), Place(rod + "Catch")), 0, 0.01f);
}

TEST_F(BeachTest, WhatSinksToAGroundWithoutWaterHoversAboveIt) {
    // The ground is just an edge with a collider and no water, so whatever makes things sink there
    // has to do without the size of a sea.
    Open(R"({"name": "Ground", "at": [0, 3], "layer": "L_SHELF", "KTIdentifier": {}, "SortingGroup": {},
             "EdgeCollider2D": {"points": [[-5, 0], [5, 0]]}, "KTPlacementCollider": {}, "KTCBeachBottomCollider": {}},
            {"use": "Cup", "name": "Cup", "at": [7, 1]})");
    Put("Cup", Place("Ground") + Vector2(0, 2));
    Wait(2);
    float height = Place("Ground/Cup").y - Place("Ground").y;
    EXPECT_GT(height, 0.4f);
    Wait(2);
    // The first height may be anything above 0.4, but after two more seconds it must be the same:
    // the cup hovers and neither sinks on nor bobs.
    EXPECT_NEAR(Place("Ground/Cup").y - Place("Ground").y, height, 0.01f);
    Put("Ground/Cup", OnFloor(7));
    EXPECT_LT(Place("Floor/Cup").y, Place("Ground").y);
}

TEST_F(BeachTest, ALineWithoutACatchComesUpAndStaysThere) {
    // With no items left nothing can bite, so the line must not wait for a catch before it comes
    // up.
    Open(
        R"({"use": "beach/FishingSpot", "at": [0, 4], "KTClickSpawner": {"itemsLeft": 0}, "below": {"Seat": {"children": [
        {"use": "people/Boy", "name": "Boy", "inRightHand": {"use": "beach/FishingRod"}}]}}})");
    auto hook = At("Fishing spot/Seat/Boy/Pictures/Right hand/fishing_rod/Pictures/Rig/Hook")->transform;
    Wait(8);
    // Five samples a second apart, with the wait in the loop's step, show that the hook stays at
    // -1 and isn't lowered again.
    for (int i = 0; i < 5; ++i, Wait(1)) EXPECT_NEAR(hook->LocalPosition().y, -1, 0.01f);
}

TEST_F(BeachTest, NewMachinesAreEmptyHoweverTheyAreDrawn) {
    // The content draws a full jar and a needle at 0 and switches off the fruit jar. The machines
    // must begin from their own empty state all the same: needle at 120, juice at 0.
    Open(
        R"({"use": "beach/Blender", "at": [-4, 2], "below": {"Juice": {"scale": 1}, "Jar": {"FruitJar": {"enabled": false}}}},
            {"use": "beach/GaugeBin", "at": [4, 2], "below": {
                "Needle": {"turn": 0}, "Opening": {"KTCBeachRecycleBin": {"keepsCount": false}}}},
            {"use": "Food", "name": "Strange apple", "at": [0, 1], "picture": "food/orange", "alsoFits": ["Diner\\Cup"]})");
    Wait(1);
    EXPECT_NEAR(At("Rubbish counter/Needle")->transform->LocalEuler().z, 120, 1);
    auto juice = At<SpriteRenderer>("Juice blender/Juice");
    EXPECT_EQ(juice->transform->LocalScale().y, 0);
    Put("Strange apple", "Juice blender/Jar");
    Touch("Juice blender");
    EXPECT_EQ(juice->transform->LocalScale().y, 1);
    // The apple is no known fruit and is drawn with an orange picture, so the juice must take its
    // colour from that: clearly more red than blue.
    EXPECT_GT(juice->GetColor().r, juice->GetColor().b + 0.3f) << "the colour of the picture";
}

TEST_F(BeachTest, WhatContentHasSwitchedOffWorksWhenItIsNeeded) {
    Open(R"({"use": "beach/GaugeBin", "at": [-8, 2], "below": {"Opening": {"BoxCollider2D": {"enabled": false}}}},
            {"use": "beach/Rubbish", "name": "Can", "at": [-4, 0.6], "picture": "beach/can"},
            {"name": "Diving point", "at": [2, -1], "children": [{"use": "beach/Submarine", "below": {
                "Seat": {"KTSocket": {"enabled": false}},
                "Glass/Open": {"BoxCollider2D": {"enabled": false, "size": [0.1, 0.1]}}}}]},
            {"use": "people/Boy", "at": [6, 0.6]})");
    auto needle = At("Rubbish counter/Needle")->transform;
    Put("Can", "Rubbish counter/Opening");
    Wait(1.5f);
    // An empty counter stands at 120 and one piece takes off 60, which leaves 60.
    EXPECT_NEAR(needle->LocalEuler().z, 60, 1);
    std::string submarine = "Diving point/Submarine/";
    Put("Boy", submarine + "Seat");
    // The seat takes the boy although its socket is switched off in the content, and the glass
    // gets back its collider once he sits in it.
    EXPECT_TRUE(IsThere(submarine + "Seat/Boy"));
    EXPECT_TRUE(At<BoxCollider2D>(submarine + "Glass/Open")->Enabled());
}

TEST_F(BeachTest, FishThatComeWhileTheirRoomIsShownSwimAtOnce) {
    Open(R"({"use": "people/Boy", "at": [6, 0.6]})");
    for (auto* school : {"beach/Fish", "spa/FishTank"}) {
        // The fish are made after the room was opened, so they miss whatever happens when a room
        // is shown and must start by themselves.
        auto* fish = Instantiate(Content::Template(school), At("Boy")->transform->Parent())->transform;
        // Where the template has a child named "Red", that single fish is watched and not the
        // parent, which may stay still while its fish swim.
        if (auto red = fish->FindChild("Red")) fish = red.get();
        Wait(0.2f);
        auto before = fish->Position();
        WaitUntil([&] { return fish->Position() != before; }, 2);
    }
}

TEST_F(BeachTest, ASharkThatWasTappedStaysBelowForAWhile) {
    // This has to be set before Open to have an effect on the content that is loaded.
    isSecondDay = false;
    Open(R"({"use": "beach/Shark", "at": [2, 1]})");
    // The shark comes up in its own time, so the tap waits until it can be touched. Nine seconds
    // after the tap it must still be out of reach.
    WaitUntil([] { return CanTouch("Shark"); }, 6);
    Touch("Shark");
    Wait(9);
    EXPECT_FALSE(CanTouch("Shark"));
}

TEST_F(BeachTest, ASharkWithoutAWayStaysWhereItIs) {
    Open(R"({"use": "beach/Shark", "at": [2, 1], "KTCBeachShark": {"thisLength": 0}})");
    Wait(1);
    // The comparison is exact, and would also fail if a length of zero turned the position into
    // something that isn't a number.
    EXPECT_EQ(At("Shark")->transform->LocalPosition().x, 2);
}

TEST_F(BeachTest, PeopleBreatheOutWhenTheyLandAtTheBottom) {
    Open("Sea bottom");
    auto diver = Take("Things/Floor/Pearl diver");
    CarryTo(diver->WorldPosition() + Vector2(0, 4));
    // Lifting the diver can cause bubbles of its own. They must be over before the release, or
    // else they would be taken for those of the landing.
    Wait(3);  // until the last bubbles are gone
    Release();
    Effect bubbles = At<KTEInstantiateParticleSystem>("Things/Back");
    EXPECT_TRUE(diver->IsFalling());
    EXPECT_FALSE(bubbles.IsPlaying());
    WaitUntil([&] { return bubbles.IsPlaying(); }, 3);
    // It is checked in the very moment the bubbles start, so they must belong to the landing and
    // not to the fall.
    EXPECT_FALSE(diver->IsFalling());
}

TEST_F(BeachTest, ABallWithAnAnimationOfItsOwnStaysAtTheRacket) {
    Open(R"({"use": "people/Boy", "at": [0, 0.6], "inRightHand": {
                "use": "beach/Racket", "KTCBeachRacket": {"throwsBall": false}}})");
    WaitUntil([] { return IsThere("Boy/Pictures/Right hand/RACKET_BALL"); }, 1);
    auto ball = At("Boy/Pictures/Right hand/RACKET_BALL")->transform;
    // The ball must stay at the very origin of its parent in five samples over a second; any throw
    // would move it.
    for (int i = 0; i < 5; ++i, Wait(0.2f)) EXPECT_EQ(ball->LocalPosition(), Vector3());
}

TEST_F(BeachTest, FourPiecesOfRubbishFillTheCounter) {
    Open("Beach", {"Kitchen"});  // with a gift to be won
    std::string bin = "Things/Rubbish counter/";
    auto angle = [&] { return At(bin + "Needle")->transform->LocalEuler().z; };
    float empty = angle();
    Put("Things/Floor/Red racket", bin + "Opening");
    Wait(3);
    EXPECT_FALSE(IsThere(bin + "Opening/Red racket")) << "that is none";
    // The racket is given back and not counted, so the needle must be where it was.
    EXPECT_NEAR(angle(), empty, 1);
    for (std::string piece : {"Floor/Empty can", "Floor/Banana peel", "Floor/Paper ball"}) {
        Put("Things/" + piece, bin + "Opening");
        Wait(1.5f);
    }
    // Three pieces have moved the needle, but the counter isn't full and must not have begun anew.
    EXPECT_GT(std::abs(DeltaAngle(angle(), empty)), 10);
    Put("Things/Rock pool/Water/Second can", bin + "Opening");
    OpenAgain();  // before the heart rises: the can is back, and the counter still waits for it
    Put("Things/Rock pool/Water/Second can", bin + "Opening");
    Wait(4);
    // The fourth piece completes the count and the needle returns to its start, so the angle is
    // that of the empty counter.
    EXPECT_NEAR(DeltaAngle(angle(), empty), 0, 1) << "it begins anew";
    OpenAgain();  // before anybody takes the heart
    // The heart wasn't taken, so the restart must not leave an empty counter: the needle is back
    // at a point where one more piece is enough.
    EXPECT_GT(std::abs(DeltaAngle(angle(), empty)), 10) << "the next piece brings it again";
}

TEST_F(BeachTest, WhoStandsBelowTheShowerSparklesAlsoWithoutWater) {
    Open(R"({"use": "beach/Shower", "at": [0, 2]}, {"use": "people/Boy", "at": [4, 0.6]})");
    Put("Boy", "Shower/Below the shower");
    std::string boy = "Shower/Below the shower/Boy";
    auto sparkles = [&] { return At<KTEPolygon>(boy)->cleanParticle.IsPlaying(); };
    // The shower isn't tapped, so no water runs; standing below it must be enough for the sparkles
    // within two seconds.
    WaitUntil(sparkles, 2);
}

TEST_F(BeachTest, ARacketIsFishedOutOfTheSeaBehindTheShower) {
    Open("Beach");
    auto racket = Take("Things/Floor/Red racket");
    // The drop points go across the shower from left to right, so that the racket falls behind
    // different parts of it.
    for (float x : {-0.6f, -0.2f, 0.2f, 0.6f}) {
        CarryTo(Place("Things/Shower") + Vector2(x, 1.9f));
        Drop();
        Wait(4);
        ASSERT_TRUE(racket->Above<Floating>()) << racket->Describe();
        // Each round ends with the racket in hand again, which the next CarryTo needs. It also
        // shows that a finger can still get at it where it came to rest.
        Take(racket->gameObject->Path());
    }
}

TEST_F(BeachTest, FallenThingsDriftBesideACraneOrHeap) {
    using Names = std::array<std::string, 3>;
    for (auto& [room, cover, thing] : {Names{"Pier", "Things/Crane", "Things/Floor/Swimming ring"},
                                       Names{"Beach", "Things/Treasure/Left heap/1", "Things/Floor/Paper ball"}}) {
        Open(room, {"Sea bottom"});
        // The middle of the cover is measured before anything is moved, and serves both as the
        // drop point and as the point to drift away from.
        Vector2 behind = Middle(cover);
        auto fallen = Take(thing);
        CarryTo(behind);
        Drop();
        Wait(4);
        ASSERT_TRUE(fallen->Above<Floating>()) << fallen->Describe();
        // Floating isn't enough: the thing must have moved more than 0.6 sideways, out from behind
        // what would hide it.
        EXPECT_GT(std::abs(fallen->WorldPosition().x - behind.x), 0.6f) << cover;
        Bounds seen = fallen->Physics()->DraggableCollider()->GetBounds();
        // Asks what a finger would meet at the lower edge of the thing: nothing, or a part of the
        // thing itself. The message uses met only when the check fails, and then it isn't null.
        auto* met = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition({seen.center.x, seen.Min().y}));
        EXPECT_TRUE(!met || met->transform->IsWithin(fallen->transform)) << "but not behind " << met->Describe();
    }
}

}  // namespace
