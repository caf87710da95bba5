/*
 * Plays through a wedding in four linked rooms by touching, dragging and waiting as a player
 * would, then checks what the scene shows. The fixtures add shortcuts on top of Visit: one opens
 * the rooms, others aim at a hand, look into a socket or cut a cake. Most tests name objects by
 * their path in the scene, so an object that changes parent has to be looked up under its new
 * path. OpenAgain is often called in the middle of a movement, and the checks after it show what a
 * restart must keep, finish or reset. Some tests build a small scene of their own from JSON
 * instead.
 */
#include "behaviours/characters/character.h"
#include "behaviours/food/sliced_cake.h"
#include "behaviours/machines/elevator.h"
#include "engine/device/device.h"
#include "engine/draw/text_mesh.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

struct WeddingTest : Visit {
    void Begin(const std::string& room) {
        OpenFirst(room, {"Wedding garden", "Wedding hall", "Gift room", "Party floor"});
    }

    // The offset x counts from the room's own position, so Watch(room, 3) looks 3 units to the
    // right of it.
    static void Watch(const std::string& room, float x = 0) { GoTo(room, Place(room).x + x); }
    // Gives the middle of the left hand's collider, a point to drop something on so that it ends
    // up in that hand.
    static Vector2 HandOf(const std::string& person) {
        return At<KTECharacterController>(person)->socketData.leftHand->Collider()->GetBounds().center;
    }

    // Gives the first child of the socket, or an empty Ref if nothing lies in it, which callers
    // use as a test for emptiness.
    static Ref<KTDraggableObject> In(const std::string& place) { return At<KTSocket>(place)->FirstChild(); }
    // Rests a finger on the cake, and carries the slice that this gives to a place.
    static Ref<KTDraggableObject> Cut(const std::string& cake, Vector2 to) {
        Press(Middle(cake + "/Pictures/Slices"));
        Frame::Advance(20);
        // The slice is fetched while the finger is still down, since the following Move has to
        // drag this very piece.
        Ref<KTDraggableObject> slice = At<KTClickSpawner>(cake + "/Pictures/Slices")->SpawnedDraggable();
        Move(to, 12);
        Release();
        WaitUntilStill(slice);
        return slice;
    }
};

// kLift has no room in front because both elevators are built alike: kHall + kLift is the cabin
// floor in the hall, kParty + kLift the one upstairs.
const std::string kBell = "Wedding garden/Things/Flower arch/Bell", kHall = "Wedding hall/Things/",
                  kGifts = "Gift room/Things/", kParty = "Party floor/Things/", kLift = "Elevator/Here/Cabin/Floor";

// The chapters of a wedding.
struct WeddingDay : WeddingTest {
    void RingTheBell();
    void RideUpToTheParty();
    void CutTheCake();
    void Dance();
};

// The chapters share one running scene and must stay in this order: the couple has to be upstairs
// before the party, and each chapter starts from what the last one left behind.
TEST_F(WeddingDay, BrideAndGroomMarryRideUpCutTheCakeAndDance) {
    Begin("Wedding garden");
    Put("Things/Floor/Wedding ring", HandOf("Things/Floor/Bride"));
    std::string ring = "Wedding garden/Things/Floor/Bride/Pictures/Left hand/Wedding ring";
    EXPECT_TRUE(IsThere(ring));
    RingTheBell();
    // Looks the same as the check before, but RingTheBell has restarted the scene in between, so
    // this one shows that the ring stays on the hand.
    EXPECT_TRUE(IsThere(ring));
    RideUpToTheParty();
    CutTheCake();
    Dance();
}

void WeddingDay::RingTheBell() {
    Touch(kBell);
    Wait(0.5f);
    // Half a second after the touch the rope must hang more than 0.3 below its rest height of 0,
    // and the bell must be tilted.
    EXPECT_LT(At<Transform>(kBell + "/Rope")->LocalPosition().y, -0.3f);
    EXPECT_NE(At<Transform>(kBell + "/Swing")->LocalEuler().z, 0);
    OpenAgain();  // while the bell rings
    EXPECT_EQ(At<Transform>(kBell + "/Rope")->LocalPosition().y, 0);
}

void WeddingDay::RideUpToTheParty() {
    for (const std::string person : {"Bride", "Groom"}) {
        Watch("Wedding garden", 4);
        Take("Wedding garden/Things/Floor/" + person);
        CarryTo("Wedding garden/Into the wedding hall");
        // The person is still held by the first finger while the room changes; the drop comes only
        // in the cabin.
        Wait(1.2f);
        ASSERT_EQ(Room(), "Wedding hall");
        // The doors shut by themselves after a while, so they may be open or shut when the groom
        // follows the bride. A tap on open doors would shut them, hence the check.
        if (!At<Elevator>(kHall + "Elevator")->IsOpen()) {
            // Finger 1 opens the door because the first finger is busy holding the person.
            Press(Middle(kHall + "Elevator/Door"), 1);
            Frame::Advance(2);
            Release(1);
            Wait(1);
        }
        CarryTo(kHall + kLift);
        Drop();
        EXPECT_TRUE(IsThere(kHall + kLift + "/" + person));
    }
    // With shut doors the button only opens them and nobody rides. This makes sure that they are
    // open, so that the next touch is the one that starts the ride.
    if (!At<Elevator>(kHall + "Elevator")->IsOpen()) {
        Touch(kHall + "Elevator/Button");
        Wait(1);
    }
    Touch(kHall + "Elevator/Button");
    Wait(4);
    EXPECT_EQ(Room(), "Party floor");
    EXPECT_TRUE(At<Elevator>(kParty + "Elevator")->IsOpen());
    // Both must now be children of the upper cabin's floor, so the passengers have changed rooms
    // along with the view.
    for (const std::string person : {"Bride", "Groom"}) EXPECT_TRUE(IsThere(kParty + kLift + "/" + person));
}

void WeddingDay::CutTheCake() {
    Watch("Gift room", 3);
    Touch(kGifts + "Cake lift/Send");
    Wait(0.2f);
    OpenAgain();  // while the cake is on its way
    // Stops here if the table is empty, because the cake's name is read from this object just
    // below.
    ASSERT_TRUE(In(kParty + "Party table/Cake"));
    Watch("Party floor", 3);
    // The name is taken from whatever cake has arrived, so the test doesn't rely on a fixed one.
    std::string cake = kParty + "Party table/Cake/" + In(kParty + "Party table/Cake")->GetName();
    auto slice = Cut(cake, Place("Party floor") + Vector2(7.4f, 0.6f));
    EXPECT_TRUE(slice && slice->Active());
    EXPECT_TRUE(IsThere(cake + "/Pictures/Looks/4"));
}

void WeddingDay::Dance() {
    Put(kParty + "Floor/Yellow disc", kParty + "Disco/Desk/Player");
    EXPECT_TRUE(IsThere(kParty + "Disco/Glow"));
    EXPECT_TRUE(At<KTRoom>("Party floor")->Mute());
    // Gives the furthest playing position among all sources with a wedding song, or 0 if there is
    // none. A song that started over would show up as a smaller value than before.
    auto sung = [] {  // seconds
        float longest = 0;
        for (auto* source : GameObject::FindAll<AudioSource>())
            if (source->clip && source->clip->name.starts_with("wedding/song"))
                longest = std::max(longest, source->Position());
        return longest;
    };
    Wait(1);
    float before = sung();
    EXPECT_GT(before, 0.5f);
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_GE(sung(), before) << "the song doesn't begin anew";
    OpenAgain();
    Watch("Party floor");
    int flashes = 0;
    // Adds 1 for each frame in which the beams are there. Of 60 frames, 16 to 44 must count, so
    // beams that stay on (60) or off (0) both fail.
    for (int frame = 0; frame < 60; ++frame) {
        Frame::Advance();
        flashes += IsThere(kParty + "Disco/Beams");
    }
    EXPECT_GT(flashes, 15);
    EXPECT_LT(flashes, 45);
    Put(kParty + "Disco/Desk/Player/Yellow disc", Place("Party floor") + Vector2(-1, 0.5f));
    // The || makes this one check for two things: it passes only if glow and beams are both gone.
    EXPECT_FALSE(IsThere(kParty + "Disco/Glow") || IsThere(kParty + "Disco/Beams"));
    EXPECT_FALSE(At<KTRoom>("Party floor")->Mute());
}

TEST_F(WeddingTest, TheSongDoesNotDependOnTheColourOfTheDisc) {
    Begin("Party floor");
    // The alias gets another name before the disc is played; the song must still be the one for
    // the best man, who stands in the singer's place.
    At<Alias>("Things/Floor/Yellow disc")->name = "125_others_disk_yellow";
    Put("Things/Floor/Best man", "Things/Small stage/Singer");
    Put("Things/Floor/Yellow disc", "Things/Disco/Desk/Player");
    EXPECT_TRUE(IsHeard("wedding/song_3_man"));
}

TEST_F(WeddingTest, TheElevatorShutsByItselfAndLetsOutWhoIsInIt) {
    Begin("Wedding hall");
    Touch("Things/Elevator/Door");
    Wait(1);
    Put("Things/Floor/Registrar", "Things/" + kLift);
    // Together with the second above, the doors have had at least 8 seconds since the touch,
    // enough to shut without help.
    Wait(7);
    EXPECT_FALSE(At<Elevator>("Things/Elevator")->IsOpen());
    // The first touch on the button with shut doors opens them and leaves the registrar in the
    // hall, so he can be lifted out.
    Touch("Things/Elevator/Button");
    Wait(1);
    EXPECT_EQ(Room(), "Wedding hall") << "it only opens";
    Put("Things/" + kLift + "/Registrar", Place("Wedding hall") + Vector2(3, 0.6f));
    EXPECT_TRUE(IsThere("Things/Floor/Registrar"));
    Touch(Middle("Things/Elevator/Door"));
    EXPECT_FALSE(At<Elevator>("Things/Elevator")->IsOpen()) << "a tap shuts it";
    Wait(1);
    // Two touches are needed after the doors were shut: the first opens them, the second sets the
    // lift moving. The restart comes 0.3 seconds into that ride.
    Touch("Things/Elevator/Button");
    Wait(1);
    Touch("Things/Elevator/Button");
    Wait(0.3f);
    OpenAgain();  // while the lift moves
    GoTo("Party floor", Place("Party floor").x - 4);
    Touch(kParty + "Elevator/Door");
    EXPECT_TRUE(At<Elevator>(kParty + "Elevator")->IsOpen()) << "nothing is in the way";
}

TEST_F(WeddingTest, AnElevatorMayStandAlone) {
    // Each round puts one of these snippets into the elevator's settings: the first names the
    // cabin as its colliders, the second leaves it without a right door. Both must work with no
    // other floor to go to.
    for (std::string cabin : {R"({"elevatorColliders": "Here/Cabin"})", R"({"rightDoor": null})"}) {
        Open(R"({"use": "wedding/Elevator", "at": [0, 2.2], "KTCWeddingElevator": )" + cabin +
             R"(, "below": {"Here": {"children": [{"name": "Cabin", "KTIdentifier": {}}]}}})");
        // Without another floor the button just opens and shuts in turn. IsOpen is read right
        // after the touch, so it must change at once and not when the doors have finished moving.
        for (bool open : {true, false, true}) {
            Touch("Elevator/Button");
            EXPECT_EQ(At<Elevator>("Elevator")->IsOpen(), open) << cabin;
            Wait(1);
        }
    }
}

TEST_F(WeddingTest, NobodyHangsInTheElevatorAfterARestart) {
    Begin("Wedding hall");
    std::string cabin = "Things/" + kLift;
    Touch("Things/Elevator/Door");
    Wait(1);
    Take("Things/Floor/Registrar");
    CarryTo(Place(cabin) + Vector2(0, 5));
    Release();
    // Only five frames pass between letting go 5 units above the cabin and the restart, so he is
    // caught on his way down. Afterwards he must stand within 0.2 of the cabin's height.
    Frame::Advance(5);
    OpenAgain();
    EXPECT_NEAR(Place(cabin + "/Registrar").y, Place(cabin).y, 0.2f);
}

TEST_F(WeddingTest, PresentsAreWrappedAndOpenedAgain) {
    Begin("Gift room");
    std::string knob = "/Knob", inside = "/Inside/";
    EXPECT_TRUE(IsThere("Things/Floor/First giftbox/Inside/Wrapped dinosaur"));
    Touch("Things/Floor/First giftbox" + knob);
    WaitUntilThere("Things/Floor/Wrapped dinosaur", 2);

    std::string machine = "Things/Gift machine/", box = machine + "Wrapped/giftBox 1";
    EXPECT_TRUE(At<KTSocket>(machine + "Here")->Refuses(FindThing("Ring bearer's rose"), {})) << "a present already";
    Put("Things/Floor/Wrapped dinosaur", machine + "Here");
    ASSERT_TRUE(IsThere(box + inside + "Wrapped dinosaur"));
    // The finished box still stands in the machine, so a second toy must not be accepted until
    // that box is taken away.
    Put("Things/Chest of drawers/Top/Music box bear", machine + "Here");
    EXPECT_FALSE(In(machine + "Here")) << "the last one is still there";
    // Restarts once with the box in the machine and once with it on the floor; the dinosaur must
    // stay inside both times.
    OpenAgain();
    Put(box, Place("Gift room") + Vector2(-8, 0.6f));
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Floor/giftBox 1/Inside/Wrapped dinosaur"));
    Touch("Things/Floor/giftBox 1" + knob);
    WaitUntilThere("Things/Floor/Wrapped dinosaur", 2);
    auto toy = At<KTDraggableObject>("Things/Floor/Wrapped dinosaur");
    // Back outside the box the toy must have its full size again, and the box must no longer hold
    // it.
    EXPECT_EQ(toy->Sprites()->Scale().x, 1);
    EXPECT_FALSE(IsThere("Things/Floor/giftBox 1/Inside/Wrapped dinosaur"));
    for (int presents = 0; presents < 6; ++presents) {  // more presents than there are boxes
        Put("Things/Floor/Wrapped dinosaur", machine + "Here");
        auto* wrapped = At(machine + "Wrapped")->transform;
        ASSERT_EQ(wrapped->ChildCount(), 1) << presents;
        // The machine chooses the box, so its name is read from the single child of Wrapped. The
        // check above makes sure that this child exists.
        std::string next = wrapped->Child(0)->gameObject->name;
        // Sets the boxes down side by side, 0.6 apart: the first at -9 from the room's position,
        // the sixth at -6.
        Put(machine + "Wrapped/" + next, Place("Gift room") + Vector2(0.6f * float(presents) - 9, 0.9f));
        Touch("Things/Floor/" + next + knob);
        Wait(2);
        ASSERT_TRUE(IsThere("Things/Floor/Wrapped dinosaur")) << presents;
    }
    std::string second = "Things/Floor/Second giftbox", robot = "Things/Floor/Wrapped robot";
    At<KTDraggableObject>(second)->DestroyMe();
    // Leaves time for the destroyed box to come back; it and the robot must then be more than 0.8
    // apart.
    Wait(33);
    EXPECT_GT(std::abs(Place(robot).x - Place(second).x), 0.8f) << "neither hides the other";
}

TEST_F(WeddingTest, AnythingWithASocketCanBeAGiftBox) {
    // Table is the wrapper, Boxes hands out the Hatbox from its pool, and Wrapped receives it. The
    // raw string keeps both backslashes in Home\\Plate, which JSON then reads as one.
    Open(R"({"use": "Place", "name": "Table", "at": [-3, 3], "takes": "Home\\Plate",
             "BoxCollider2D": {"size": [2, 2]}, "KTCWeddingGiftWrapper": {"spawner": "../Boxes"}},
            {"name": "Boxes", "KTIdentifier": {},
             "KTClickSpawner": {"TimeBetweenSpawnsEnd": 0, "spawnTarget": "../Wrapped"}, "children": [
                {"name": "Pool", "children": [{"use": "Thing", "name": "Hatbox", "picture": "toys/drum", "children": [
                    {"use": "Place", "name": "Inside", "takes": "Home\\Plate"}]}]}]},
            {"name": "Wrapped", "at": [3, 3], "KTIdentifier": {}},
            {"use": "Toy", "name": "Duck", "picture": "toys/duck", "at": [0, 0.6]})");
    Put("Duck", "Table");
    ASSERT_TRUE(IsThere("Wrapped/Hatbox/Inside/Duck"));
    // A wrapped thing stays a child of the box but is kept far above the scene, so a height over
    // 50 means that it is hidden.
    EXPECT_GT(Place("Wrapped/Hatbox/Inside/Duck").y, 50) << "out of sight";
}

TEST_F(WeddingTest, WhatRisesLikeABalloonRisesAgainAfterARestart) {
    // The 99 seconds between spawns keep further lanterns from appearing while the test runs.
    Open(R"({"name": "Cart", "at": [0, 2], "KTIdentifier": {}, "KTCWeddingBalloonSpawner": {},
             "KTConstantSpawner": {"spawnTargets": ["Nozzle"], "poolTransform": "Pool", "TimeBetweenSpawnsStart": 99,
                                   "TimeBetweenSpawnsEnd": 99}, "children": [
                {"name": "Nozzle", "KTIdentifier": {}},
                {"name": "Pool", "children": [{"use": "Toy", "name": "Lantern", "picture": "toys/drum"}]}]})");
    Wait(1);
    OpenAgain();
    Wait(1);
    // Searches from the cart's parent, so a lantern is found whether it is still under the cart or
    // already beside it. It must be above the cart's height of 2.
    for (auto* lantern : At("Cart")->transform->Parent()->gameObject->AllWithin<KTDraggableObject>())
        EXPECT_GT(lantern->WorldPosition().y, 2);
}

TEST_F(WeddingTest, ThereIsAlwaysAWholeCakeAndNobodyLosesASlice) {
    Begin("Gift room");
    std::string store = "Things/Cake lift/Store";
    // Looks into the store anew at each call, because sending a cake away puts another in its
    // place. An empty store counts as not whole.
    auto isWhole = [&] {
        auto cake = In(store);
        return cake && SlicedCake::IsWhole(SlicedCake::SlicesOf(cake));
    };
    Wait(1);
    ASSERT_TRUE(isWhole());
    // The slice goes to the floor of the room, so it must outlast the cake it was cut from when
    // that is sent off.
    auto slice = Cut(store + "/" + In(store)->GetName(), Place("Gift room") + Vector2(6, 0.5f));
    Touch("Things/Cake lift/Send");
    Wait(4);
    EXPECT_TRUE(isWhole());
    EXPECT_TRUE(slice && slice->Active()) << "it lies where it was put";
    OpenAgain();
    Wait(1);
    EXPECT_TRUE(isWhole());
    for (int cakes = 0; cakes < 3; ++cakes) {
        Touch("Things/Cake lift/Send");
        Wait(6);
        EXPECT_TRUE(isWhole()) << cakes;
    }
}

TEST_F(WeddingTest, FireworksAreThereAgain) {
    Begin("Wedding garden");
    auto flies = [] { return Place("Things/Fireworks/Rockets/1").y > Place("Things/Fireworks").y + 2; };
    // Ready means both that the rocket is back and that the collider is on, so that a touch can
    // fire it again.
    auto isReady = [] {
        return IsThere("Things/Fireworks/Rockets/1") && At<Collider2D>("Things/Fireworks")->Enabled();
    };
    Touch("Things/Fireworks");
    Wait(0.2f);
    EXPECT_TRUE(flies());
    WaitUntilGone("Things/Fireworks/Rockets/1", 0.8f);
    OpenAgain();
    EXPECT_TRUE(isReady());
    EXPECT_FALSE(flies());
    // The first launch was reset by a restart; this one has to recover by itself within 32
    // seconds.
    Touch("Things/Fireworks");
    Wait(32);
    EXPECT_TRUE(isReady());
    // Capturing starts here, so only warnings from the burning sparkler are counted.
    LogCapture log;
    Touch("Left sparkler/Stick");
    WaitUntilGone("Left sparkler/Stick", 6);
    EXPECT_EQ(log.Count(LogLevel::Warning), 0) << log.All();
    OpenAgain();
    Wait(22);
    EXPECT_TRUE(IsThere("Left sparkler/Stick"));
}

// An update has taken away the cart on which it began.
TEST_F(WeddingTest, ABalloonThatFlewAwayComesBackWithoutItsCart) {
    Open(R"({"use": "hospital/Balloon", "name": "Balloon", "at": [3, 4]})");
    Put("Balloon", Vector2(0, 5));
    // Keeps hold of the balloon itself, since it has to be followed while it flies off and grows
    // back.
    auto balloon = FindThing("Balloon");
    WaitUntil([&] { return balloon->IsGrowingBack(); }, 30);
    Wait(32);
    EXPECT_FALSE(balloon->IsGrowingBack());
    // It was let go at x = 0, so an x near 3 shows that it came back to where it first stood.
    EXPECT_NEAR(balloon->WorldPosition().x, 3, 0.1f);
    EXPECT_LT(balloon->WorldPosition().y, 3);
}

TEST_F(WeddingTest, BalloonsRiseOneAfterTheOther) {
    isSecondDay = false;  // so no balloon is on its way yet
    Begin("Wedding garden");
    // Counts only direct children of the room's SaveHierarchy with "balloon" in their names, which
    // is how a balloon that has left its cart is told from others.
    auto inTheAir = [] {
        auto things = At<KTRoom>("Wedding garden")->SaveHierarchy->transform->Children();
        return std::ranges::count_if(things, [](auto* thing) { return NameContains(thing->gameObject, "balloon"); });
    };
    Wait(3);
    EXPECT_EQ(inTheAir(), 1);
    WaitUntil([&] { return inTheAir() == 2; }, 20);
    Wait(1);  // until the second one has left its place
    OpenAgain();
    Wait(1);
    std::vector<float> heights;
    for (auto* balloon : At("Wedding garden/Things")->AllWithin<KTDraggableObject>())
        if (NameContains(balloon, "balloon")) heights.push_back(balloon->WorldPosition().y);
    // Sorted from low to high, the first two are the lowest balloons, the newest pair and so the
    // likeliest to overlap after a restart.
    std::ranges::sort(heights);
    ASSERT_GT(heights.size(), 1u);
    EXPECT_GT(heights[1] - heights[0], 1.5f) << "none covers another, also when one has just left";
}

struct PianoTest : WeddingTest {
    static inline const std::string game = "Piano game/";
    // std::stoi throws if the display doesn't begin with a number, so the panel must be showing
    // when this is called.
    static int Number(const std::string& display) { return std::stoi(TextOf(game + display)); }
    static bool IsOver() { return IsThere(game + "End"); }

    // If no tile is above y = 1 with its collider on, nothing is tapped, but the 0.3 seconds still
    // pass, so repeated calls let the tiles move on.
    static void PlayNote() {  // taps the lowest black tile that a finger can touch
        Transform* lowest = nullptr;
        for (auto* tile : At<Transform>(game + "Black")->Children()) {
            bool canBeTouched = tile->Position().y > 1 && tile->Get<Collider2D>()->Enabled();
            if (canBeTouched && (!lowest || tile->Position().y < lowest->Position().y)) lowest = tile;
        }
        if (lowest) Tap(lowest->Position());
        Wait(0.3f);
    }

    static void PlayWrongNote() {
        auto* wrong = At<Transform>(game + "White")->Child(0);
        for (auto* tile : At<Transform>(game + "White")->Children()) {
            // Accepts a white tile only if the camera finds that very tile at its middle, so that
            // the tap can't land on something in front. If none qualifies, the first one is used.
            if (KTCameraManager::Instance()->GetObjectAtPosition(tile->Position()) == tile->Get<IInput>().get())
                wrong = tile;
        }
        Tap(wrong->Position());
    }

    std::map<std::string, int> best;  // scores by the names of the tunes
    void ExpectBestScore() {          // the panel shows only the scores of the tune that was played
        for (auto* tune : {"jingleBells", "lullabyTtls", "weddingMarch"}) {
            int kept = Preferences::GetInt(tune);
            // best[tune] adds a tune with 0 when it is first asked for. After one round with 12
            // points in weddingMarch, the map holds 12 for it and 0 for the other two. A score
            // that didn't beat the old one leaves the stored value as it was and is skipped.
            if (kept == best[tune]) continue;
            EXPECT_EQ(kept, Number("End/Now"));
            EXPECT_EQ(kept, Number("End/Best"));
            best[tune] = kept;
        }
    }
};

TEST_F(PianoTest, ATuneIsPlayedToItsEndAndKeepsItsBestScore) {
    Begin("Wedding hall");
    Touch("Things/Grand piano");
    Wait(1);
    EXPECT_TRUE(At<KTRoom>("Wedding hall")->Mute());
    auto isLeft = [](auto& tune) { return tune.second == 0; };  // chance chooses the next tune
    // Goes on until no tune is left at 0, which means that each has been played, or until 30
    // rounds are over. The test for an empty map lets the first round start.
    for (int round = 0; round < 30 && (best.empty() || std::ranges::any_of(best, isLeft)); ++round) {
        for (int notes = 0; !IsOver() && notes < 40; ++notes) PlayNote();
        ASSERT_TRUE(IsOver());
        EXPECT_GE(Number("End/Now"), 11);
        ExpectBestScore();
        Tap(Middle(game + "End/Again"));
        Wait(0.2f);
        // The new round must start from 0 and not carry on the old score.
        EXPECT_EQ(Number("Score/Text"), 0);
    }
    EXPECT_EQ(best.size(), 3u);
    for (auto& [tune, score] : best) EXPECT_GT(score, 0) << tune;

    PlayNote();
    // One right note and then a wrong one: the game must end between 0.5 and 1.5 seconds later
    // with 1 point, while the best score stays at 11 or more.
    PlayWrongNote();
    Wait(0.5f);
    EXPECT_FALSE(IsOver());
    Wait(1);
    ASSERT_TRUE(IsOver());
    EXPECT_EQ(Number("End/Now"), 1);
    EXPECT_GE(Number("End/Best"), 11);
    Tap(Middle(game + "Leave"));
    Wait(1);
    EXPECT_FALSE(IsThere("Piano game"));
    EXPECT_FALSE(At<KTRoom>("Wedding hall")->Mute());

    // With the sheet on its stand the piano plays by itself, so the room stays mute after the
    // restart even though the game is gone. Taking the sheet away ends that.
    Put("Things/Floor/Sheet of music", "Things/Grand piano/Music stand");
    Touch("Things/Grand piano");
    Wait(1);
    OpenAgain();  // in the middle of the game
    EXPECT_FALSE(IsThere("Piano game"));
    EXPECT_TRUE(At<KTRoom>("Wedding hall")->Mute()) << "it plays by itself";
    // A game broken off by the restart must leave the stored best scores alone.
    for (auto& [tune, score] : best) EXPECT_EQ(Preferences::GetInt(tune), score);
    Put("Things/Grand piano/Music stand/Sheet of music", Place("Wedding hall") + Vector2(-8, 0.5f));
    EXPECT_FALSE(At<KTRoom>("Wedding hall")->Mute());
}

TEST_F(WeddingTest, CandlesBurnAndChocolateFlowsAfterARestart) {
    Begin("Wedding hall");
    auto runs = [](const std::string& what) { return At(what)->Within<ParticleSystem>()->IsPlaying(); };
    std::string flames = kHall + "Candles/Flames", chocolate = kGifts + "Chocolate fountain/Chocolate";
    Touch("Things/Candles");
    Watch("Gift room", 6);
    Touch(kGifts + "Chocolate fountain");
    // Restarts with both running, then again after the fountain alone was turned off, so both
    // states have to be kept.
    OpenAgain();
    EXPECT_TRUE(runs(flames) && runs(chocolate));
    Touch(kGifts + "Chocolate fountain");
    OpenAgain();
    EXPECT_FALSE(runs(chocolate)) << "one tap ends it";
}

TEST_F(WeddingTest, CabinetAndDrawerKeepWhatIsInThem) {
    Begin("Gift room");
    std::string drum = "Things/Glass cabinet/Inside/Floor/Wedding drum", drawer = "Things/Chest of drawers/Drawer";
    const auto* cabinet = At("Things/Glass cabinet")->transform;
    auto queen = At<KTDraggableObject>("Things/Floor/Queen of ribbons");
    Vector2 stood = Place("Things/Glass cabinet/Inside/Shelf/Table bell");
    // Drops the queen right in front of the shut cabinet; she must not become part of it, nor push
    // the bell on the shelf.
    Put("Things/Floor/Queen of ribbons", Vector2(cabinet->Position()) + Vector2(0, 2.2f));
    EXPECT_FALSE(queen->transform->IsWithin(cabinet)) << "behind the shut glass";
    EXPECT_EQ(Place("Things/Glass cabinet/Inside/Shelf/Table bell"), stood);
    Put(queen->gameObject->Path(), Place("Gift room") + Vector2(-5.4f, 0.5f));
    Touch(Middle("Things/Glass cabinet/Doors"));
    Wait(1);
    Put(drum, Place("Gift room") + Vector2(-8, 0.5f));
    Touch(drawer);
    Wait(1);
    Put("Things/Floor/Wedding drum", drawer + "/Inside");
    OpenAgain();
    // A height below 5 tells an open drawer's content from things kept out of sight far above.
    EXPECT_LT(Place(drawer + "/Inside/Wedding drum").y, 5) << "it is still open, and the drum within reach";
    Touch(Middle(drawer));
    Wait(1);
    OpenAgain();
    auto bell = At<KTDraggableObject>("Things/Glass cabinet/Inside/Shelf/Table bell");
    EXPECT_FALSE(bell->Physics()->DraggableCollider()->IsLocked()) << "the doors still stand open";
    Put(bell->gameObject->Path(), Place("Gift room") + Vector2(-5.4f, 0.5f));
    Touch(Middle("Things/Glass cabinet/Doors") + Vector2(-0.9f, 1.3f));
    Wait(1);
    // The bell was taken out and the doors shut before it is destroyed, so it grows back on its
    // shelf behind closed glass and has to be locked there.
    bell->DestroyMe();
    Wait(32);
    EXPECT_TRUE(bell->Physics()->DraggableCollider()->IsLocked()) << "it grew back behind the glass";
    Touch(drawer);
    Wait(1);
    // The drum went through a restart with the drawer open and another with it shut, and must
    // still come out.
    Put(drawer + "/Inside/Wedding drum", Place("Gift room") + Vector2(-8, 0.5f));
    EXPECT_TRUE(IsThere("Things/Floor/Wedding drum"));
}

TEST_F(WeddingTest, WhatFallsOutOfTheShuttingCabinetCanBeTaken) {
    Open(R"({"use": "wedding/Cabinet", "name": "Cabinet", "at": [0, 2]},
            {"use": "Toy", "name": "Drum", "picture": "toys/drum", "at": [4, 1]})");
    Touch(Middle("Cabinet/Doors"));
    Wait(1);
    auto toy = Take("Drum");
    CarryTo(Place("Cabinet/Inside/Shelf") + Vector2(0, 0.9f));
    constexpr int kOtherFinger = 1;
    // The first finger still holds the drum over the shelf while the second shuts the doors, so
    // the drum is let go just as they close.
    Press(Middle("Cabinet/Doors") + Vector2(-0.9f, -1.2f), kOtherFinger);
    Release(kOtherFinger);
    Drop();
    Wait(1);
    EXPECT_TRUE(TouchPlaceOf(toy));
}

TEST_F(WeddingTest, ContentMaySwitchThingsOffUntilTheyAreNeeded) {
    // Content turns off the colliders of the drum, its top and the elevator door, and the whole
    // group of black tiles. Opening the cabinet, touching the door and starting the game must each
    // turn on what they need.
    Open(R"({"use": "wedding/Cabinet", "name": "Cabinet", "at": [-6, 0.6], "below": {"Inside/Floor": {"children": [
                {"use": "Thing", "name": "Drum", "picture": "toys/drum", "BoxCollider2D": {"enabled": false},
                 "children": [{"use": "Place", "name": "Top", "BoxCollider2D": {"size": [1, 1], "enabled": false}}]}]}}},
            {"use": "wedding/Elevator", "name": "Elevator", "at": [0, 0.6],
             "KTCWeddingElevator": {"elevatorColliders": "Here/Cabin"},
             "below": {"Door": {"BoxCollider2D": {"enabled": false}},
                       "Here": {"children": [{"name": "Cabin", "KTIdentifier": {}}]}}},
            {"use": "Knob", "name": "Piano", "at": [6, 3], "picture": "parts/button",
             "KTCWeddingPianoMiniGameStarter": {"miniGame": "../Game"}},
            {"use": "wedding/PianoGame", "name": "Game", "at": [0, 5], "below": {"Black": {"active": false}}})");
    Touch(Middle("Cabinet/Doors"));
    Wait(1);
    EXPECT_TRUE(At<Collider2D>("Cabinet/Inside/Floor/Drum/Top")->Enabled());
    // Dragging the drum out shows that its own collider works again, not just the one of its top.
    Put("Cabinet/Inside/Floor/Drum", OnFloor(-3));
    EXPECT_FALSE(IsThere("Cabinet/Inside/Floor/Drum"));
    Touch("Elevator/Door");
    Wait(1);
    EXPECT_TRUE(At<Elevator>("Elevator")->IsOpen());
    Touch("Piano");
    Wait(1);
    EXPECT_TRUE(IsThere("Game/Black/1"));
}

}  // namespace
