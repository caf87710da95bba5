/*
 * Plays through the mall's rooms with the finger helpers of Visit: the claw machine, photo booth,
 * escalator, hoop, bear shop, tills and rides are used as a child might use them, at times
 * impatiently. Many tests start a machine, cut it off with OpenAgain or UseAnotherApp, and then
 * ask by path whether what was won, worn or carried is still in its place. Timing is part of such
 * a test: the wait before a restart decides which phase of the machine it falls into. A changed
 * wait may leave a test passing without reaching the moment it is meant for.
 */
#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "behaviours/sounds/object_sound.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "engine/audio/audio.h"
#include "engine/device/device.h"
#include "engine/draw/sorting.h"
#include "engine/draw/text_mesh.h"
#include "engine/scene/content.h"
#include "ui/gifts.h"
#include "visit.h"

namespace {

struct MallTest : Visit {
    static void PutOnFloor(const std::string& path, float x) { Put(path, OnFloor(x, 0.5f)); }
    // Counts whatever can be dragged below the place, ball or not, so a loose toy in the tray
    // would count as well.
    static int BallsIn(const std::string& place) { return int(At(place)->AllWithin<KTDraggableObject>().size()); }
    // The number of the bear's costume that is in view; 0 without a costume.
    static int Costume(const std::string& bear) {
        auto* looks = At(bear + "/Pictures")->transform;
        // Child 0 is passed over, as it is no costume, and the number is the child's index: with 1
        // and 3 hidden and 2 in view the answer is 2. If several were in view, the lowest would be
        // given.
        for (int i = 1; i < looks->ChildCount(); ++i)
            if (looks->Child(i)->gameObject->ActiveSelf()) return i;
        return 0;
    }
};

TEST_F(MallTest, EveryPressOfTheClawWins) {
    Open("Arcade");
    std::string machine = "Things/Claw machine/";
    Wait(2);
    for (int turn = 0; turn < 12; ++turn) {  // more often than there are balls
        Touch(machine + "Push");
        Wait(0.6f);
        // This push comes while the claw is under way. It may neither spoil the run nor win a
        // second ball, so exactly one must lie in the tray 7 seconds later.
        Touch(machine + "Push");  // an impatient child
        Wait(7);
        ASSERT_EQ(BallsIn(machine + "Tray"), 1) << "turn " << turn;
        auto ball = At(machine + "Tray")->Within<KTDraggableObject>();
        EXPECT_TRUE(ball->Physics()->DraggableCollider()->Enabled());
        // The ball is taken out by code, which empties the tray, so the one found there in the
        // next turn has to be newly won.
        ball->SetWorldPosition(OnFloor(3, 0.5f));
        ball->BeginDrop();
        Wait(1.5f);
    }
    Touch(machine + "Push");
    // The tray was emptied in the last turn, so the ball that lies in it after the restart can
    // only be the one from this run. The push after that finds the tray full and may not add a
    // second.
    Wait(2.6f);  // until the claw has a ball
    OpenAgain();
    EXPECT_EQ(BallsIn(machine + "Tray"), 1) << "what was caught is won";
    Touch(machine + "Push");
    Wait(7);
    EXPECT_EQ(BallsIn(machine + "Tray"), 1);
    Touch(Middle(machine + "Tray/Surprise ball"));
    EXPECT_TRUE(IsThere(machine + "Tray/Surprise ball/Pictures/Toy"));
    OpenAgain();
    EXPECT_EQ(BallsIn(machine + "Tray"), 0) << "a save makes room in the tray";
}

TEST_F(MallTest, ThePoufSqueaksAndPetsSitDownThere) {
    Open("Upper floor");
    std::string cushion = "Things/Pouf/Cushion";
    Take("Things/Floor/Show cat");
    CarryTo(Place(cushion) + Vector2(0, 0.4f));
    Release();
    // The squeak is polled for from the moment the finger lifts, since a fixed wait could miss a
    // short sound.
    WaitUntil([&] { return At<KTCMallSoundManager>(cushion)->IsPlaying(); }, 1);
    Wait(1);
    EXPECT_EQ(At<KTEPetController>(cushion + "/Show cat")->charState(), CharState::Sitting);
    OpenAgain();
    // With so little time after the restart, the cat must be seated almost from the beginning and
    // has no long while to settle down again.
    Wait(0.2f);
    EXPECT_EQ(At<KTEPetController>(cushion + "/Show cat")->charState(), CharState::Sitting);
}

TEST_F(MallTest, PhotosStay) {
    Open("Mall");
    std::string booth = "Things/Photo booth/", photo = booth + "Shelf/Mall photo";
    // Each touch switches the curtain between shut and open. The first shuts an empty booth, the
    // second opens it for the fan, and the third shuts her in for the photo.
    Touch(booth + "Curtain");
    Wait(3);
    EXPECT_FALSE(IsThere(photo)) << "nobody is in it";
    Touch(booth + "Curtain");
    Wait(1);
    Put("Things/Floor/Photo fan", booth + "Seat");
    Touch(booth + "Curtain");
    WaitUntilThere(photo, 4);
    // Both lambdas look the picture up by its path on every call, so they go on working after a
    // restart and for the second photo.
    auto view = [&] { return PictureOf(photo + "/Pictures/View"); };
    auto size = [&] { return At<SpriteRenderer>(photo + "/Pictures/View")->GetSprite()->Size(); };
    std::string blank = "studio/view";
    Vector2 usual = size();
    EXPECT_NE(view(), blank);
    OpenAgain();
    ASSERT_TRUE(IsThere(photo));
    EXPECT_NE(view(), blank) << "it shows her still";
    EXPECT_EQ(size(), usual);
    // The booth has to make another photo after the first is destroyed. The three touches open,
    // shut and open the curtain, and the new picture must have the size that was noted for the
    // first.
    At<KTDraggableObject>(photo)->DestroyMe();
    OpenAgain();
    Touch(booth + "Curtain");
    Wait(1);
    Touch(booth + "Curtain");
    Wait(1.5f);
    Touch(booth + "Curtain");  // while the photo slides out
    WaitUntilThere(photo, 4);
    EXPECT_EQ(size(), usual) << "also on paper that was used before";
}

TEST_F(MallTest, ThePhotoBoothWorksWheneverItsCurtainIsShut) {
    Open("Mall");
    std::string booth = "Things/Photo booth/";
    Put("Things/Floor/Photo fan", booth + "Seat");
    Touch(booth + "Curtain");
    Wait(4);
    Touch(Place(booth + "Curtain") + Vector2(1.4f, 1.5f));
    WaitUntilThere(booth + "Curtain/0", 1);  // it opens in its middle, too, though she sits behind
    // Photos are counted by name among all draggable things, so it doesn't matter whether one lies
    // on the shelf or has been moved.
    auto photos = [] {
        auto things = GameObject::FindAll<KTDraggableObject>();
        return std::ranges::count_if(things, [](auto* thing) { return thing->GetName() == "Mall photo"; });
    };
    Touch(booth + "Curtain");
    Wait(4);
    Touch(booth + "Curtain");
    OpenAgain();  // while the curtain opens
    // The loop doesn't rely on the state in which the restart left the curtain. Curtain/2 is the
    // shut one, and the bool adds 0 or 1: with 2 photos before, a touch that shuts the curtain
    // must lead to 3, and one that opens it must leave 2.
    for (int i = 0; i < 2; ++i) {
        auto before = photos();
        Touch(booth + "Curtain");
        Wait(4);
        EXPECT_EQ(photos(), before + IsThere(booth + "Curtain/2"));
    }
    // An open curtain is needed here, so that the next touch shuts it and starts the shot that the
    // restart cuts off.
    if (IsThere(booth + "Curtain/2")) Touch(booth + "Curtain");
    Wait(1);
    Touch(booth + "Curtain");
    OpenAgain();  // before the flash
    // Counted only after the restart, so whatever became of the interrupted shot is already in the
    // number, and the next touch must account for exactly one more.
    auto before = photos();
    Touch(booth + "Curtain");
    Wait(4);
    EXPECT_EQ(photos(), before + 1);
}

TEST_F(MallTest, NobodyIsLostBehindTheEscalator) {
    Open("Upper floor", {"Promenade"});
    std::string board = "Things/Floor/Skateboard";
    FindThing("Skateboard")->SetWorldPosition(OnFloor(2));
    FindThing("Skateboard")->BeginDrop();
    Put("Things/Floor/Duck rider", board + "/Seat");
    for (float seconds : {5, 1}) {  // the board stands at the end of the room, or still rolls
        Take(board);
        for (float x : {1, 3}) CarryTo(OnFloor(x));  // to the right, where it then rolls
        Release();
        Wait(seconds);
        OpenAgain();
        // The rider is looked for in the board's seat, so the restart must keep the two together
        // as well as within reach.
        auto rider = At<KTDraggableObject>(board + "/Seat/Duck rider");
        Show(rider);
        EXPECT_TRUE(TouchPlaceOf(rider)) << seconds;
    }
}

TEST_F(MallTest, ASkaterStopsWhereAFingerReachesHim) {
    Open("Upper floor", {"Promenade"});
    std::string skater = "Things/Floor/Duck rider";
    auto* skates = Content::Build(R"({"use": "wear/Skates"})");
    At<KTSocket>(skater + "/Pictures/Shoes")->Receive(skates->Get<KTDraggableObject>());
    auto usual = Device::ScreenSize();
    // A tall and narrow screen shows less of the room's width, and the skater has to stop by the
    // view and not by the room.
    Device::SetScreenSize({500, 900});
    Take(skater);
    for (float x : {4, 6}) CarryTo(OnFloor(x));
    Release();
    Wait(3);  // he rolls to the end of the view, behind the escalator
    // EXPECT goes on after a failure where ASSERT would leave the test, so the usual screen size
    // is set back in either case and doesn't stay narrow for the tests that follow.
    EXPECT_TRUE(TouchPlaceOf(At<KTDraggableObject>(skater)));
    Device::SetScreenSize(usual);
}

TEST_F(MallTest, WhatIsHeldBeforeTheEscalatorDuringAPauseIsNotLostBehindIt) {
    Open("Upper floor", {"Promenade"});
    Content::Build(R"({"use": "Toy", "name": "Ball", "at": [4, 0.5], "picture": "toys/ball"})",
                   At("Things/Floor")->transform);
    auto toy = Take("Things/Floor/Ball");
    CarryTo(OnFloor(8, 1.9f));
    // The app is left with the finger still down, and the finger lifts only afterwards. The toy
    // must be within reach although its drop comes after the pause.
    UseAnotherApp();
    Release();
    Wait(1);
    Show(toy);
    EXPECT_TRUE(TouchPlaceOf(toy));
}

TEST_F(MallTest, WhoeverHoldsSomethingLargeComesOutFromBehindTheEscalator) {
    Open("Upper floor", {"Promenade"});
    // The bear is drawn at twice its size, so it may stick out where its holder is hidden. That is
    // why the rider's own touch place is asked for in the end.
    auto* bear = Content::Build(R"({"use": "Toy", "name": "Bear", "picture": "toys/teddy", "scale": 2})");
    At<KTSocket>("Things/Floor/Duck rider/Pictures/Left hand")->Receive(bear->Get<KTDraggableObject>());
    auto rider = Take("Things/Floor/Duck rider");
    CarryTo(OnFloor(9.5f, 0.1f));
    Drop();
    EXPECT_TRUE(TouchPlaceOf(rider)) << "only the bear is seen, and somebody may take it away";
}

TEST_F(MallTest, TheEscalatorCarriesPeopleUpAndDown) {
    Open("Mall", {"Upper floor"});
    std::string girl = "Photo fan";
    GoTo("Mall", Place("Things/Escalator").x);
    Wait(0.3f);
    // Two riders on neighbouring steps arrive one after the other at the same end. The second must
    // find a free spot, more than 1 away from the first.
    Put("Things/Floor/" + girl, "Things/Escalator/Steps/1");
    Put("Things/Floor/Escalator fan", "Things/Escalator/Steps/2");
    Wait(9);
    EXPECT_EQ(Room(), "Upper floor");
    EXPECT_TRUE(IsThere("Upper floor/Things/Floor/Escalator fan")) << "one after the other";
    ASSERT_TRUE(IsThere("Upper floor/Things/Floor/" + girl));
    EXPECT_GT(Distance(Place("Upper floor/Things/Floor/" + girl), Place("Upper floor/Things/Floor/Escalator fan")), 1)
        << "beside her";
    // With the escalator at x 10, both would have to stand left of 7.
    for (std::string who : {girl, std::string("Escalator fan")})
        EXPECT_LT(Place("Upper floor/Things/Floor/" + who).x, Place("Upper floor/Things/Escalator").x - 3)
            << who << " isn't hidden by the rail";
    Put("Upper floor/Things/Floor/" + girl, "Upper floor/Things/Escalator/Steps/1");
    // One second into the way down she is on the steps, between two rooms. After the pause and the
    // restart she must be upstairs again and be found once: a save from that moment could
    // otherwise hold her in both rooms or in neither.
    Wait(1);
    UseAnotherApp();  // while the escalator carries her
    EXPECT_TRUE(IsThere("Upper floor/Things/Floor/" + girl));
    OpenAgain();
    auto people = GameObject::FindAll<KTECharacterController>();
    EXPECT_EQ(std::ranges::count_if(people, [&](auto* person) { return person->GetName() == girl; }), 1);
    ASSERT_TRUE(IsThere("Upper floor/Things/Floor/" + girl)) << "she stepped off before";
}

TEST_F(MallTest, WhoRidesTheEscalatorUnseenArrivesWhenSomebodyLooks) {
    Open("Mall", {"Upper floor"});
    std::string girl = "Photo fan";
    GoTo("Mall", Place("Things/Escalator").x);
    Wait(0.3f);
    Put("Things/Floor/" + girl, "Things/Escalator/Steps/1");
    GoTo("Upper floor", 0);
    // Check runs after each of the eight seconds, so a wrong state in the middle of the ride shows
    // as well, and not just one at its end.
    for (int i = 0; i < 8; ++i) {
        Wait(1);
        Check("a ride that nobody sees");
    }
    GoTo("Upper floor", Place("Upper floor/Things/Escalator").x);
    Wait(8);
    EXPECT_TRUE(IsThere("Upper floor/Things/Floor/" + girl));
    Check("a ride with a rest");
}

TEST_F(MallTest, OneEscalatorServesBothFloors) {
    isSecondDay = false;  // it stands in Things here, whose file keeps no places of other rooms
    // A single step serves as the whole escalator, and each end names a room, a start and a
    // teleport place. Foot lies at (-2, 0) in a parent at (0, 2), so the step has to wait at (-2,
    // 2) in the room to begin with.
    Open(R"({"name": "Both ends", "at": [0, 2],
             "KTCMallEscalator": {
                "sockets": ["Step"], "moveAwayX": -3, "speed": 0.05,
                "bottom": {"room": "Small room", "start": "Foot", "teleport": "Head", "rNavigator": "../Up"},
                "top": {
                    "room": "Bedroom", "start": "/Bedroom/Things/Window sill",
                    "teleport": "/Bedroom/Into the wardrobe"}},
             "children": [{"name": "Foot", "at": [-2, 0]}, {"name": "Head", "at": [2, 2]},
                          {"use": "mall/Step", "name": "Step"}]},
            {"use": "Arrow", "name": "Up", "at": [8, 2], "to": "Bedroom"},
            {"use": "people/Woman", "name": "Rider", "at": [5, 0.5]})",
         {"Bedroom"});
    std::string step = "Both ends/Step";
    // A rider has arrived when her path begins with the room's name and no socket holds her any
    // more. The room alone would not do, as she could still be standing on the step.
    auto stepsOffIn = [](const std::string& room) {
        WaitUntil([&] { return PathOf("Rider").starts_with(room) && !FindThing("Rider")->HaveASocketParent(); }, 5);
        Wait(1);
    };
    EXPECT_LT(Distance(Place(step), Place("Both ends/Foot")), 0.01f);
    Put("Rider", step);
    stepsOffIn("Bedroom");
    EXPECT_EQ(Room(), "Bedroom");
    EXPECT_LT(Distance(Place(step), Place("Bedroom/Things/Window sill")), 0.01f) << "waits where the player is";
    Put(PathOf("Rider"), step);
    Wait(1);
    // The player goes ahead while she is still riding, and she must get off in the Small room all
    // the same.
    GoTo("Small room", 0);
    stepsOffIn("Small room");
}

TEST_F(MallTest, BallsFlyIntoTheNetAndCountInAGame) {
    Open("Arcade", {"Upper floor"});
    std::string hoop = "Things/Hoop/", ball = "Basketball";
    GoTo("Arcade", Place("Things/Hoop").x);
    Wait(0.3f);
    Put(hoop + "Trough/" + ball, hoop + "Before the net");
    Wait(3);
    EXPECT_TRUE(IsThere(hoop + "Basket/Kept/" + ball)) << "it waits for a game";
    // The collider is off when the game starts. The next throw needs a ball that a finger can pick
    // up, so the hoop has to switch it on when it gives the ball back.
    At<Collider2D>(hoop + "Basket/Kept/" + ball)->SetEnabled(false);  // as content may ship it
    Touch(hoop + "Push");
    Wait(4);
    EXPECT_TRUE(IsThere(hoop + "Trough/" + ball)) << "it can be had again";
    EXPECT_EQ(TextOf(hoop + "Score/Text"), "0");
    Put(hoop + "Trough/" + ball, hoop + "Before the net");
    WaitUntil([&] { return TextOf(hoop + "Score/Text") == "1"; }, 2);
    Press(Middle(hoop + "Trough/Pink ball"));
    // The finger moves 0.4 to the left and 2 up in just 5 steps and lets go without being led to
    // the net, so the speed of the ball has to do the rest.
    Move(Middle(hoop + "Trough/Pink ball") + Vector2(-0.4f, 2), 5);
    Release();
    WaitUntil([&] { return TextOf(hoop + "Score/Text") == "2"; }, 1.5f);  // a flick will do
    auto left = TextOf(hoop + "Time/Text");
    GoTo("Upper floor", 0);
    Wait(3);
    EXPECT_NE(TextOf(hoop + "Time/Text"), left);
    EXPECT_NE(TextOf(hoop + "Time/Text"), "") << "the game goes on, also unseen";
    GoTo("Arcade", Place("Things/Hoop").x);
    // The restart ends a running game, and both balls must lie in the trough again, wherever the
    // game had them.
    OpenAgain();
    EXPECT_EQ(TextOf(hoop + "Time/Text"), "");
    EXPECT_TRUE(IsThere(hoop + "Trough/" + ball));
    EXPECT_TRUE(IsThere(hoop + "Trough/Pink ball"));
    // Now the restart comes with the ball on the floor, away from the hoop. A throw after it must
    // be kept in the basket just like the first one was.
    PutOnFloor(hoop + "Trough/" + ball, 2);
    OpenAgain();
    GoTo("Arcade", Place("Things/Hoop").x);
    Wait(0.3f);
    Put("Things/Floor/" + ball, hoop + "Before the net");
    Wait(3);
    EXPECT_TRUE(IsThere(hoop + "Basket/Kept/" + ball)) << "it is no stranger";
}

TEST_F(MallTest, BallsCanBeThrownTooLow) {
    Open(R"({"use": "mall/Hoop", "name": "Hoop", "KTCMallBasketHoop": {"reachesNet": false}})");
    std::string ball = "Hoop/Trough/Basketball";
    auto net = Place("Hoop/Before the net");
    Touch("Hoop/Push");
    Wait(1);
    for (bool isHigh : {false, true}) {
        // The first throw is let go 0.8 below the net's place and the second right at it. Both
        // belong to one game, so the score reads 0 and then 1. The ball has to come back to the
        // trough in between, as its path there is where the next throw picks it up.
        Put(ball, net - Vector2(0, isHigh ? 0 : 0.8f));
        WaitUntilThere(ball, 5);
        EXPECT_EQ(TextOf("Hoop/Score/Text"), isHigh ? "1" : "0");
    }
}

TEST_F(MallTest, PhotosMayStayWhereTheyComeOut) {
    Open(R"({"use": "mall/PhotoBooth", "name": "Booth",
             "KTCMallPhotoBooth": {"photosFall": false, "moveTo": [1.26, 2.5]},
             "below": {"Seat": {"children": [{"use": "people/Woman", "name": "Guest"}]}}})");
    Touch("Booth/Curtain");
    Wait(5);
    auto photo = At("Booth/Paper")->Within<KTDraggableObject>();
    ASSERT_TRUE(photo);
    // The height is the 2.5 from moveTo, measured from the booth. A photo that fell to the floor
    // would miss it.
    EXPECT_NEAR(photo->WorldPosition().y, Place("Booth").y + 2.5f, 0.01f);
}

TEST_F(MallTest, CostumesAreWonForGood) {
    Open("Bear shop");
    std::string stage = "Things/Costume stage/", bear = stage + "Stage/Teddy";
    Put("Things/Floor/Teddy", stage + "Stage");
    std::vector<int> seen;
    // Three costumes can be chosen at first, and 0, the bare bear, is part of the round, so five
    // touches give 1, 2, 3, 0 and 1 again.
    for (int i = 0; i < 5; ++i) {
        Touch(stage + "Right");
        seen.push_back(Costume(bear));
    }
    EXPECT_EQ(seen, (std::vector{1, 2, 3, 0, 1})) << "the others are still to be won";

    auto* gift = At("Things/Floor")->transform->FindChild("King's costume")->gameObject;
    gift->SetActive(true);  // as on the screen that shows what was won
    Wait(0.2f);
    gift->Get<KTGiftItem>()->AllocateGift(0, gift->transform->Parent());
    Wait(1);
    OpenAgain();  // while the costume is shown
    EXPECT_FALSE(IsThere("Things/Floor/King's costume"));
    // The bear wears number 1, so two steps to the left lead to 0 and then round to the highest
    // one that is owned. That is 4 now, and would be 3 without the gift.
    Touch(stage + "Left");
    Touch(stage + "Left");
    EXPECT_EQ(Costume(bear), 4);
    OpenAgain();
    EXPECT_EQ(Costume(bear), 4);
    // Going to 3 and back shows that the new costume is still part of the round, and isn't just
    // left on the bear.
    Touch(stage + "Left");
    Touch(stage + "Right");
    EXPECT_EQ(Costume(bear), 4) << "it was locked again";
}

TEST_F(MallTest, TheTailorDressesABear) {
    Open("Bear shop");
    std::string table = "Things/Tailor's table/", bear = table + "Place/Teddy";
    GoTo("Bear shop", Place("Things/Tailor's table").x);
    Wait(0.3f);
    Put("Things/Floor/Teddy", table + "Place");
    // Right only tries the scarf on. It must outlast a restart and a pause while the bear is on
    // the table, but come off when the bear is taken away before Yes is touched.
    Touch(table + "Right");
    OpenAgain();
    EXPECT_TRUE(IsThere(bear + "/Pictures/Scarf"));
    EXPECT_TRUE(IsThere(table + "Shown/1"));
    UseAnotherApp();
    EXPECT_TRUE(IsThere(bear + "/Pictures/Scarf"));
    GoTo("Bear shop", Place("Things/Tailor's table").x);
    Wait(0.3f);
    PutOnFloor(bear, 0);
    EXPECT_FALSE(IsThere("Things/Floor/Teddy/Pictures/Scarf")) << "nobody said yes";
    Put("Things/Floor/Teddy", table + "Place");
    Touch(table + "Right");
    Touch(table + "Yes");
    PutOnFloor(bear, 0);
    EXPECT_TRUE(IsThere("Things/Floor/Teddy/Pictures/Scarf"));
}

TEST_F(MallTest, TheStageShowsWhereAnyBearBelongs) {
    Open("Bear shop");
    std::string outline = "Things/Costume stage/Outline";
    // One bear stands on the floor, one is in a friend's hand and one sits in the bath. The
    // outline must be hidden before each is taken and in view while it is held, so it can't depend
    // on where a bear comes from.
    for (std::string bear :
         {"Floor/Teddy", "Floor/Bear friend/Pictures/Right hand/Bear for a hug", "Bear bath/Water/Bathing bear"}) {
        EXPECT_FALSE(IsThere(outline));
        GoTo("Bear shop", Place("Things/" + bear).x);
        Wait(0.3f);
        Take("Things/" + bear);
        EXPECT_TRUE(IsThere(outline)) << bear;
        CarryTo(OnFloor(2, 0.5f));
        Drop();
    }
    for (int bear = 1; bear < 7; ++bear) {
        Press(Middle("Things/Floor/Bear box/Box"));
        Wait(0.2f);
        EXPECT_TRUE(IsThere(outline)) << "from the box, number " << bear;
        // Bear 1 goes to x -2 and bear 6 to x 3, so each is set down beside the one before and not
        // on top of it.
        Move(OnFloor(float(bear) - 3, 0.5f), 12);
        Release();
        Wait(1);
    }
}

// A room is as shipped again when its save is lost. The bear that was carried elsewhere is then there twice, until the
// shipped one is destroyed.
TEST_F(MallTest, TheFoamStaysWhenItsBearIsElsewhere) {
    Open("Bear shop");
    std::string bath = "Things/Bear bath/";
    auto bear = At<KTDraggableObject>(bath + "Water/Bathing bear");
    // The bear leaves its socket before it is destroyed. The foam must then stay in the bath
    // without it, and be worn by the next bear that gets in.
    At<KTSocket>(bath + "Water")->ForceRemove(bear.get());
    DestroyNow(bear->gameObject);
    EXPECT_TRUE(IsThere(bath + "Foam"));
    Put("Things/Floor/Teddy", bath + "Water");
    EXPECT_TRUE(IsThere(bath + "Water/Teddy/Pictures/Foam"));
}

TEST_F(MallTest, ABearSitsInItsBath) {
    Open("Bear shop");
    std::string bath = "Things/Bear bath/", teddy = bath + "Water/Teddy";
    GoTo("Bear shop", Place(bath + "Water").x);
    Wait(0.3f);
    PutOnFloor(bath + "Water/Bathing bear", 4);
    EXPECT_TRUE(IsThere("Things/Bear bath/Foam")) << "it stays on the water";
    Put("Things/Floor/Teddy", bath + "Water");
    // The first pass looks at the bear as it was put in, the second at the bath as it was loaded.
    for (int start = 0; start < 2; ++start) {
        ASSERT_TRUE(IsThere(teddy));
        EXPECT_TRUE(IsThere(teddy + "/Pictures/Foam"));
        auto* front = At<SpriteRenderer>(bath + "Front").get();
        // Each sprite of the bear is compared by itself, since a single paw drawn over the rim
        // would be enough to make the bear seem to stand before the bath.
        for (auto* part : At(teddy)->AllWithin<SpriteRenderer>())
            EXPECT_TRUE(KTUtilities::IsAInFront(front, part)) << part->Describe() << " is seen before the bath";
        OpenAgain();
    }
}

TEST_F(MallTest, MoneyComesFromTheMachineAndBuysALolly) {
    Open("Mall");
    std::string machine = "Things/Cash machine/";
    // Four touches come before the app is left and the fifth after it, with a touch on the screen
    // between them. The coin must come as if the five had followed each other.
    for (int i = 0; i < 4; ++i) Touch(machine + "Keys");
    UseAnotherApp();
    Touch(machine + "Screen");
    Touch(machine + "Keys");
    WaitUntilThere(machine + "Coins/Slot/Coin", 4);
    for (int i = 0; i < 5; ++i) Touch(machine + "Keys");
    Wait(4);
    ASSERT_EQ(At<KTSocket>(machine + "Coins/Slot")->Count(), 1) << "the second one has pushed it out";
    // The slot is emptied first, so the coin that lies there after the restart must be the one
    // that was still on its way.
    PutOnFloor(machine + "Coins/Slot/Coin", 0);
    for (int i = 0; i < 5; ++i) Touch(machine + "Keys");
    OpenAgain();  // before the coin comes
    EXPECT_TRUE(IsThere(machine + "Coins/Slot/Coin"));
}

TEST_F(MallTest, WhatBurstDancesOrNodsIsAsBeforeAfterARestart) {
    Open(R"({"use": "mall/Pinata", "at": [0, 4]}, {"use": "mall/Equalizer", "at": [-6, 4]},
            {"use": "mall/WavingBear", "at": [5, 4]})");
    for (int i = 0; i < 3; ++i) Touch("Pinata");
    EXPECT_EQ(PictureOf("Pinata"), "");
    // The lights are counted by the sprites that AllWithin gives. The number before the touch
    // stands for all lit, and a smaller one shows that the dance has begun, so the restart falls
    // in the middle of it.
    auto lit = [] { return At("Dancing lights")->AllWithin<SpriteRenderer>().size(); };
    size_t allLit = lit();
    Touch("Dancing lights");
    WaitUntil([&] { return lit() < allLit; }, 3);
    Touch("Nodding bear");
    OpenAgain();
    EXPECT_EQ(At("Nodding bear/Bear")->transform->LocalEuler().z, 0);
    EXPECT_EQ(lit(), allLit);
    EXPECT_EQ(PictureOf("Pinata"), "mall/pinata");
    EXPECT_TRUE(CanTouch("Pinata"));
}

TEST_F(MallTest, ACoinBuysALolly) {
    Open(R"({"use": "Counter", "at": [0, 2.2], "below": {"Top": {"children": [{"use": "mall/Till", "at": [-0.7, 0]}]}}},
            {"use": "mall/Coin", "at": [-4, 0.6]}, {"use": "mall/Coin", "name": "2", "at": [-5, 0.6]},
            {"use": "mall/Coin", "name": "3", "at": [-6, 0.6]}, {"use": "mall/Coin", "name": "4", "at": [-7, 0.6]},
            {"use": "mall/Coin", "name": "5", "at": [-8, 0.6]}, {"use": "Cup", "at": [5, 0.6]})");
    std::string till = "Counter/Top/Till/";
    Put("Coin", till + "Drawer/Money");
    Wait(1);
    EXPECT_TRUE(At<KTClickSpawner>(till + "Lollies")->SpawnedDraggable());
    EXPECT_TRUE(IsThere(till + "Drawer/Money/Coin"));
    // One coin is in the drawer already, so four more make five, and the drawer has to hold them
    // all at once.
    for (std::string coin : {"2", "3", "4", "5"}) Put(coin, till + "Drawer/Money");
    EXPECT_EQ(At<KTSocket>(till + "Drawer/Money")->Count(), 5);
    // The till stands at -0.7 on the counter and the cup at -1.3, so they are 0.6 apart. The cup's
    // x is compared exactly after the restart, as even a small push would be wrong.
    Put("Cup", Place("Counter/Top") + Vector2(-1.3f, 0.3f));
    float place = Place("Counter/Top/Cup").x;
    OpenAgain();
    Wait(1.5f);
    EXPECT_EQ(Place("Counter/Top/Cup").x, place) << "only a drawer that springs open pushes things aside";
}

TEST_F(MallTest, ATillPushesOnlyWhatStandsUnderItsDrawer) {
    Open(R"({"use": "Counter", "at": [0, 2.2], "below": {"Top": {"children": [
                {"use": "mall/Till", "at": [-1.4, 0.8], "KTCMallCashRegister": {"pushesAll": false}}]}}},
            {"use": "Cup", "name": "Near", "at": [-5, 0.6]}, {"use": "Cup", "name": "Far", "at": [-6, 0.6]})");
    std::string top = "Counter/Top/";
    // The till is at -1.4, so Near stands 1 and Far 2.2 to its right. With pushesAll off, the
    // drawer must move Near by more than 0.09 and leave Far exactly where it was.
    Put("Near", Place("Counter/Top") + Vector2(-0.4f, 0.3f));
    Put("Far", Place("Counter/Top") + Vector2(0.8f, 0.3f));
    Wait(1);
    OpenAgain();
    float near = Place(top + "Near").x, far = Place(top + "Far").x;
    for (int tap = 0; tap < 3; ++tap) Touch(top + "Till");
    Wait(1.5f);
    EXPECT_GT(Place(top + "Near").x, near + 0.09f);
    EXPECT_EQ(Place(top + "Far").x, far);
}

TEST_F(MallTest, ToysStandAtTheirPlacesOnTheShelf) {
    Open(R"({"use": "mall/Cubbies", "at": [0, 4]})");
    // The checks are repeated on the shelf as it was loaded, where a toy placed twice or lost
    // would change the count.
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(At<KTSocket>("Toy shelf/Inside")->Count(), 2);
        EXPECT_TRUE(IsThere("Toy shelf/Inside/Gold/Show duck"));
        OpenAgain();
    }
}

TEST_F(MallTest, WhoSitsAtTheDrumsPlays) {
    Open("Upper floor");
    Put("Things/Floor/Rock star", "Things/Drums/Seat");
    EXPECT_TRUE(IsThere("Things/Drums/Left stick"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Drums/Left stick")) << "goes on playing";
    auto loud = [] {
        // Without a sound source the answer is -1, so drums that have gone silent fail the check
        // for more than 0 and don't pass as merely quiet.
        auto sound = At("Things/Drums")->Within<AudioSource>();
        return sound ? sound->volume : -1;
    };
    float before = loud();
    EXPECT_GT(before, 0);
    // This second source hangs on the drummer, who sits below the drums in the tree. Headphones
    // that turned down everything under the drums would change it, too, and it has to stay at 1.
    auto* skates = At("Things/Drums/Seat/Rock star")->Add<AudioSource>();
    Touch("Things/Headphones");
    EXPECT_LT(loud(), before / 2);
    EXPECT_EQ(skates->volume, 1) << "what the drummer wears sounds as ever";
    Touch("Things/Headphones");
    EXPECT_FLOAT_EQ(loud(), before);
    PutOnFloor("Things/Drums/Seat/Rock star", -6);
    EXPECT_FALSE(IsThere("Things/Drums/Left stick"));
}

TEST_F(MallTest, WhoSitsOnTheDuckFlies) {
    Open("Upper floor");
    std::string ride = "Things/Duck ride/";
    // The duck's place is noted before anybody sits on it. The restart comes when it has moved
    // more than 0.3 away, and it must then be within 0.01 of its place again, with the seat still
    // shown as taken.
    Vector2 home = Place(ride + "Duck");
    Put("Things/Floor/Duck rider", ride + "Duck/Seat");
    EXPECT_EQ(At<SortingGroup>(ride + "Duck/Seat")->SortingOrder(), 3);
    WaitUntil([&] { return (Place(ride + "Duck") - home).Length() > 0.3f; }, 2.5f);
    OpenAgain();  // while the duck moves
    EXPECT_LT((Place(ride + "Duck") - home).Length(), 0.01f);
    EXPECT_TRUE(IsThere(ride + "Taken"));
    PutOnFloor(ride + "Duck/Seat/Duck rider", 3);
    Put(PathOf("Show cat"), ride + "Duck/Seat");
    UseAnotherApp();
    Wait(0.2f);
    EXPECT_FALSE(IsThere(ride + "Taken")) << "the ride is for people";
}

TEST_F(MallTest, TheSurpriseDoorOpensForWhoeverComes) {
    Open("Arcade");
    std::string door = "Things/Surprise door/", shut = door + "Leaves/0", open = door + "Leaves/2";
    GoTo("Arcade", Place("Things/Surprise door").x);
    Wait(0.3f);
    Take("Things/Floor/Arcade keeper");
    // Leaves/0 is the shut door and Leaves/2 the open one. The keeper is held by the finger all
    // the while, so the door must notice somebody who is only carried past and not set down.
    CarryTo(door + "Before it");
    WaitUntilThere(open, 1.5f);
    CarryTo(OnFloor(2.5f, 0.5f));
    WaitUntilThere(shut, 1.5f);
    Drop();
    Touch("Things/Surprise door");
    WaitUntilThere(open, 1);
    // A pause and a restart differ here: after the pause the door must still be open 5 seconds
    // later, but after the restart it has to shut within 5.
    UseAnotherApp();
    Wait(5);
    EXPECT_TRUE(IsThere(open));
    OpenAgain();
    WaitUntilThere(shut, 5);  // by itself
}

TEST_F(MallTest, PetsHaveAPlaceOfTheirOwn) {
    Open("Upper floor");
    std::string podium = "Things/Pet podium/";
    GoTo("Upper floor", Place("Things/Pet podium").x);
    Wait(0.3f);
    Put("Things/Floor/Show cat", podium + "Pink cushion");
    EXPECT_TRUE(IsThere(podium + "Pink cushion/Show cat"));
    EXPECT_EQ(PictureOf(podium + "Left sign"), "mall/logo_cat");
    // The judge is put down in the same way as the cat, but the cushion must refuse a person.
    Put("Things/Floor/Pet judge", podium + "Teal cushion");
    EXPECT_FALSE(IsThere(podium + "Teal cushion/Pet judge"));
}

TEST_F(MallTest, TheOldestThingComesBackWhenThePoolIsEmpty) {
    for (std::string script : {"KTCMallCyclicSpawner", "KTCPetStoreDroppingsManager"}) {
        // The script's name is spliced into the JSON, so both spawners are tried on the same Box
        // with the same pool of three toys. Open has to clear the scene each time, or toys from
        // the first script would spoil the counts of the second.
        Open(R"({"use": "Button", "name": "Box", "at": [0, 4], "KTClickSpawner": {"poolTransform": "Pool"}, ")" +
             script +
             R"(": {}, "children": [{"name": "Pool", "active": false, "children": [
                {"use": "Toy", "name": "First", "picture": "toys/ball"}, {"use": "Toy", "name": "Second", "picture": "toys/drum"},
                {"use": "Toy", "name": "Third", "picture": "toys/duck"}]}]})");
        // Toys in the inactive pool are not counted, as the 1 after the first touch shows. From
        // the third touch on the number must stay at 2, so for each toy that comes out another has
        // to go.
        for (size_t expected : {1, 2, 2, 2, 2}) {
            Touch("Box");
            Wait(1.2f);
            EXPECT_EQ(GameObject::FindAll<KTDraggableObject>().size(), expected) << script;
        }
    }
}

}  // namespace
