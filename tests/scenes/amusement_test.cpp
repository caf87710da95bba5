/*
 * Plays the games and machines of the amusement rooms by touch and checks their points, tickets,
 * prizes and sounds. Most of the earlier tests open finished rooms by name, while the last ones
 * build a small scene from a description that holds little more than the components in question.
 * Many follow the same path: start a game, act, read the display, then call OpenAgain and read it
 * once more to see what was kept. The fixture's helpers read displays and sockets, throw balls and
 * hit moles. Waits are part of the checks, since games end, tickets slide and figures jump in
 * their own time.
 */
#include "behaviours/sounds/object_sound.h"
#include "core/objects/camera_manager.h"
#include "engine/device/device.h"
#include "engine/draw/text_mesh.h"
#include "engine/machine/state_machine.h"
#include "engine/physics/rigidbody.h"
#include "heard.h"
#include "locations/amusement/score_game.h"
#include "ui/daily_reward.h"
#include "ui/hearts_bar.h"
#include "visit.h"

namespace {

struct AmusementTest : Visit {
    // An empty display counts as 0. std::stoi stops at the first character that is no digit, so
    // "12p" gives 12, but it throws when the text does not begin with a number.
    static int Number(const std::string& display) {
        auto text = TextOf(display);
        return text.empty() ? 0 : std::stoi(text);
    }

    // Throws a ball of the hoops with a flick.
    static void Flick(const std::string& ball, float wait = 2) {
        Vector2 place = Middle("Things/Hoops/Rack/" + ball);
        Press(place);
        Move(place + Vector2(0, 0.9f), 4);
        Release();
        // The default leaves time for the whole flight. A caller that passes 0 or 0.1 can act
        // while the ball is still in the air.
        Wait(wait);
    }

    // Counts whatever the socket holds, so it serves for the prize tray as well as for tickets.
    static int TicketsIn(const std::string& place) { return At<KTSocket>(place)->Count(); }

    // Hits all six moles again and again, like a quick child.
    static void HitMoles(float seconds) {
        // Only the pauses of 0.2 are counted, not the frames spent on hitting. HitMoles(12)
        // therefore makes about 60 rounds and lasts longer than 12 seconds when moles are hit.
        for (float time = 0; time < seconds; time += 0.2f) {
            for (int hole = 1; hole <= 6; ++hole) {
                auto path = "Things/Moles/Hole " + std::to_string(hole);
                // A mole this deep in its hole is passed over. One that just looks out, at about
                // -0.12, is still hit.
                if (At<Transform>(path + "/Mole")->LocalPosition().y < -0.2f) continue;
                Press(Place(path) + Vector2(0, 0.6f));
                Frame::Advance(2);
                Release();
            }
            Wait(0.2f);
        }
    }
};

TEST_F(AmusementTest, MolesWinTicketsThatBuyAToy) {
    std::string moles = "Things/Moles/", machine = "Prize hall/Things/Prize machine/";
    Open("Games street", {"Prize hall"});
    Wait(2);
    Touch(moles + "Panel/Tickets");
    Wait(0.5f);
    EXPECT_EQ(TicketsIn(moles + "Panel/Mouth"), 0) << "nothing was won yet";
    Touch(Place(moles + "Hole 2") + Vector2(0, 0.3f));
    Wait(0.5f);
    // This height lies above the -0.2 below which HitMoles skips a mole.
    EXPECT_NEAR(At<Transform>(moles + "Hole 2/Mole")->LocalPosition().y, -0.12f, 0.01f) << "it looks out";
    Wait(3);
    Touch(moles + "Panel/Play");
    HitMoles(12);
    EXPECT_GE(Number(moles + "Board/Points"), 5);
    // StopGame is never reached by hand here: the game is still open when the room is reopened,
    // and its points must turn up as the best.
    OpenAgain();
    int best = Number(moles + "Board/Best");
    EXPECT_GE(best, 5) << "a game that was cut off by the end of the day counts";
    Wait(2);
    Touch(moles + "Panel/Tickets");
    Wait(1);
    ASSERT_EQ(TicketsIn(moles + "Panel/Mouth"), 1);
    // The ticket goes from the mouth into the slot of the other room, which was opened along with
    // this one. The slot must then be empty and the machine's number must have grown.
    Put(moles + "Panel/Mouth/Ticket", machine + "Slot");
    Wait(2);
    int tickets = Number(machine + "Tickets");
    EXPECT_GE(tickets, 1);
    EXPECT_EQ(TicketsIn(machine + "Slot"), 0) << "it is swallowed";
    OpenAgain();
    EXPECT_EQ(Number(machine + "Tickets"), tickets);
    Wait(2);
    Touch(machine + "1/Price");
    Wait(1);
    EXPECT_EQ(Number(machine + "Tickets"), tickets - 1);
    // Remembers how the flap looks with a prize in the tray. It must look the same after a
    // reopening and different once the chick is taken out.
    std::string open = PictureOf(machine + "Flap");
    OpenAgain();
    Wait(1);
    EXPECT_EQ(PictureOf(machine + "Flap"), open);
    Put(machine + "Tray/Chick", Vector2(1, 0.8f));
    Wait(1);
    EXPECT_NE(PictureOf(machine + "Flap"), open) << "the tray is empty";
    OpenAgain();
    EXPECT_TRUE(IsThere("Prize hall/Things/Floor/Chick"));
}

TEST_F(AmusementTest, ThereIsAlwaysAnotherTicket) {
    Open("Games street", {"Prize hall"});
    std::string panel = "Things/Moles/Panel";
    // Set once, straight in the panel's data, so that no game has to be played. It is not used up:
    // each of the ten touches must give a ticket worth 2.
    At<KTEDataHolder>(panel)->ints = 2;
    for (int tickets = 0; tickets < 10; ++tickets) {  // more than the machine has
        Wait(2);
        Touch(panel + "/Tickets");
        auto ticket = At<KTSocket>(panel + "/Mouth")->FirstChild();
        ASSERT_TRUE(ticket) << tickets;
        EXPECT_EQ(KTCVimble1GameTicket::GetTicketValue(ticket), 2);
        // Clears the mouth for the next ticket and keeps the old ones in the room, side by side
        // from x = -9 to x = 0.
        Put(ticket->gameObject->Path(), Vector2(float(tickets) - 9, 0.4f));
    }
}

TEST_F(AmusementTest, ThePrizeMachineKeepsNoMoreThanItNeeds) {
    Open("Prize hall", {"Games street"});
    Wait(2);
    std::string machine = "Things/Prize machine/";
    Touch(machine + "1/Price");
    Wait(0.5f);
    EXPECT_EQ(TicketsIn(machine + "Tray"), 0) << "without tickets there is nothing";
    // Gives a ticket from the hoops' roll the wanted value and hands it to the slot directly,
    // without a finger. It is taken off the roll before the slot receives it, and the wait lets
    // the machine swallow it.
    auto pay = [&](int value) {
        auto roll = At<KTSocket>("Games street/Things/Hoops/Panel/Roll");
        auto ticket = roll->FirstChild();
        ASSERT_TRUE(KTCVimble1GameTicket::TrySetTicketValue(ticket, value));
        roll->ForceRemove(ticket);
        At<KTSocket>(machine + "Slot")->Receive(ticket);
        Wait(3);
    };
    pay(3);
    EXPECT_EQ(Number(machine + "Tickets"), 3);
    pay(3);
    EXPECT_EQ(Number(machine + "Tickets"), 4) << "as much as its dearest prize";
    // Two payments of 3 make 6, but the machine keeps 4. The other 2 must exist as a ticket of
    // that value which lies in no socket, so tickets still on a roll do not count.
    auto change = GameObject::FindAll<KTCVimble1GameTicket>();
    EXPECT_TRUE(std::ranges::any_of(change, [](auto* ticket) {
        auto thing = ticket->template Get<KTDraggableObject>();
        return KTCVimble1GameTicket::GetTicketValue(thing) == 2 && !ticket->template Above<KTSocket>();
    })) << "the rest comes back";
    // The first touch spends all 4 tickets, so the second finds nothing to pay with. One prize and
    // a number of 0 show that it neither gives a second toy nor goes below zero.
    Touch(machine + "4/Price");
    Touch(machine + "4/Price");
    Wait(1);
    EXPECT_EQ(TicketsIn(machine + "Tray"), 1);
    EXPECT_EQ(Number(machine + "Tickets"), 0);
}

TEST_F(AmusementTest, TheClawCatchesOnlyWhatIsBelow) {
    Open("Prize hall");
    std::string claw = "Things/Octopus/";
    auto toys = [&] { return At(claw + "Tray")->AllWithin<KTDraggableObject>().size(); };
    // Holds the stick to one side for 3 seconds, -1 for left and 1 for right, and lets go only
    // then.
    auto steer = [&](float direction) {
        Press(Middle(claw + "Stick"));
        Move(Middle(claw + "Stick") + Vector2(direction, 0), 3);
        Wait(3);
        Release();
    };
    steer(-1);
    Touch(claw + "Take");
    Wait(6);
    EXPECT_EQ(toys(), 0u) << "nothing lies at the left end";
    EXPECT_NEAR(Place(claw + "Carriage").x, Place(claw + "Left end").x, 0.1f) << "it waits there for another try";
    // Joins the pictures of the five toys into one text, so that a single comparison notices a
    // change in any of them.
    auto heap = [&] {
        std::string looks;
        for (auto* number : {"1", "2", "3", "4", "5"}) looks += PictureOf(claw + "Heap/" + number) + " ";
        return looks;
    };
    std::string wanted = heap();
    UseAnotherApp();
    Wait(1);
    EXPECT_EQ(heap(), wanted) << "a pause changes no toy";
    // The first round reopens the room before any toy has reached the tray, the second while the
    // toy is still falling into it. Both must end with exactly one toy lying in its place.
    for (bool isFalling : {false, true}) {
        steer(1);
        Touch(claw + "Take");
        for (int frames = 0; frames < (isFalling ? 300 : 60) && !toys(); ++frames) Frame::Advance();
        // While the tray is empty, toys() is 0 and the && stops there, so the place of a toy that
        // does not exist is never asked for.
        EXPECT_EQ(isFalling, toys() && Place(claw + "Tray/Soft toy").y > Place(claw + "Tray").y + 1);
        OpenAgain();
        ASSERT_EQ(toys(), 1u) << "what was caught is won, also when the game ends on the way";
        EXPECT_EQ(Place(claw + "Tray/Soft toy"), Place(claw + "Tray"));
        // Empties the tray, since the next round counts the toys in it from zero.
        Put(claw + "Tray/Soft toy", Vector2(3, 0.7f));
        EXPECT_TRUE(IsThere("Things/Floor/Soft toy"));
    }
}

TEST_F(AmusementTest, TheHammerRingsTheBellWhenTheArrowIsUp) {
    Open("Games street");
    std::string tower = "Things/Tower/";
    auto strike = [&](float from, float to) {  // strikes when the arrow is between these heights
        auto hammer = Take(tower + "Hook/Hammer");
        CarryTo(Place(tower + "Pad") + Vector2(0.2f, 2.2f));
        // The arrow moves by itself, so this looks at it frame by frame. After 200 frames the
        // strike goes on at whatever height the arrow has.
        for (int frames = 0; frames < 200; ++frames) {
            float height = Place(tower + "Arrow").y - Place(tower + "Lowest").y;
            if (height >= from && height <= to) break;
            Frame::Advance(1);
        }
        // Holding the hammer low over the pad raises it but does not strike yet. The strike comes
        // with the Release below, so the bar must still be flat here.
        CarryTo(Place(tower + "Pad") + Vector2(0, 0.3f));
        Wait(0.6f);
        EXPECT_NEAR(DeltaAngle(0, hammer->Sprites()->LocalRotation()), -45, 1) << "it is raised";
        EXPECT_FALSE(At<Transform>(tower + "Bar")->LocalScale().y > 0) << "it waits for the arrow";
        Release();
        Wait(1.2f);
        // The pause comes before the bar is read, so the strength has to outlast it.
        UseAnotherApp();
        Wait(0.1f);
        float strength = At<Transform>(tower + "Bar")->LocalScale().y;
        // Leaves the hammer time to return to its hook, where the next strike takes it from.
        Wait(5);
        return strength;
    };
    float weak = strike(0, 0.4f), strong = strike(3, 3.6f);
    EXPECT_GT(weak, 0);
    EXPECT_GT(strong, 0);
    EXPECT_NE(weak, strong);
    EXPECT_TRUE(IsThere(tower + "Hook/Hammer")) << "it goes home by itself";
    auto hammer = Take(tower + "Hook/Hammer");
    CarryTo(Place(tower + "Pad") + Vector2(0.2f, 2.2f));
    // The finger is 0.2 to the right of the pad and 2.2 above it, so this brings it to 0.3
    // straight above, the same spot as in strike. This time it lets go at once, without the 0.6
    // seconds for raising the hammer.
    Move(Finger() - Vector2(0.2f, 1.9f), 3);
    Release();
    Wait(0.2f);
    EXPECT_LT(Distance(hammer->WorldPosition(), Place(tower + "Pad")), 1) << "it strikes, although it was let go";
    WaitUntilThere(tower + "Hook/Hammer", 1);
}

TEST_F(AmusementTest, TheBucketFollowsTheFingerAndCatchesFruit) {
    Open("Fruit tent");
    std::string orchard = "Things/Orchard/";
    Touch(orchard + "Panel/Play");
    Press(Place(orchard + "Screen"));
    for (int frames = 0; frames < 20 * 30; ++frames) {
        // The start height of 100 stands for "no fruit yet". If only bombs are falling it stays at
        // 100, and the finger keeps its place.
        Vector2 lowest(0, 100);
        for (auto* fruit : At(orchard + "Screen/Falling")->transform->Children())
            if (fruit->Position().y < lowest.y && !NameContains(fruit->gameObject, "Bomb")) lowest = fruit->Position();
        // Only x follows the fruit, while the height stays that of the screen. The finger is down
        // from the Press before the loop to the Release after it, so the bucket is dragged the
        // whole time.
        if (lowest.y < 100) Move({lowest.x, Place(orchard + "Screen").y}, 1);
        Frame::Advance(1);
    }
    Release();
    EXPECT_GE(Number(orchard + "Board/Points"), 5);
    OpenAgain();
    EXPECT_EQ(At(orchard + "Screen/Falling")->transform->ChildCount(), 0);
    EXPECT_GE(Number(orchard + "Board/Best"), 5);
}

TEST_F(AmusementTest, TheArrowPaysByWhereItIsStopped) {
    Open("Fruit tent");
    std::string lucky = "Things/Lucky arrow/";
    auto play = [&](float from, float to) {  // stops the arrow between these degrees
        Touch(lucky + "Panel/Play");
        for (int frames = 0; frames < 200; ++frames) {
            // DeltaAngle brings the turn into the range around 0 and abs drops the side: 350
            // degrees become -10 and then 10, so left and right of the middle count alike.
            float turn = std::abs(DeltaAngle(0, At<Transform>(lucky + "Pointer")->LocalEuler().z));
            if (turn >= from && turn <= to) break;
            Frame::Advance(1);
        }
        // The button that started the arrow also stops it. It is pressed in the very frame in
        // which the angle fits, because the arrow would move on during any wait.
        Press(Middle(lucky + "Panel/Play"));
        Wait(1);
        Release();
        return Number(lucky + "Points");
    };
    EXPECT_EQ(play(50, 70), 0);
    EXPECT_GE(play(0, 6), 2);
    Wait(2);
    Touch(lucky + "Panel/Tickets");
    Wait(0.5f);
    EXPECT_EQ(TicketsIn(lucky + "Panel/Mouth"), 1);
    Touch(lucky + "Panel/Play");
    WaitUntilThere(lucky + "Panel/Over", 22);  // it ends by itself when nobody stops it
}

TEST_F(AmusementTest, AGameStaysInViewWhenTheWindowIsTurned) {
    Open("Fruit tent");
    auto usual = Device::ScreenSize();
    Touch("Things/Lucky arrow/Panel/Play");
    Wait(1);
    for (Vector2Int size : {Vector2Int(500, 900), usual, Vector2Int(500, 900)}) {  // there, back and there again
        Device::SetScreenSize(size);
        Frame::Advance(2);
    }
    // Taken while the window is still 500 wide and 900 high. The usual size is set back before the
    // check, but the view compared is that of the narrow window.
    auto view = KTCameraManager::Instance()->GameCamera()->View();
    Device::SetScreenSize(usual);
    EXPECT_TRUE(view.Contains(Middle("Things/Lucky arrow/Panel/Play")));
}

TEST_F(AmusementTest, ThePopcornMachineFillsTheNextBoxAfterARestartInItsLastStep) {
    Open("Fruit tent");
    std::string machine = "Things/Popcorn machine";
    auto fills = [&](const char* state) { return At<StateMachineFSM>(machine)->ActiveStateName() == state; };
    Touch(machine);
    // Waits for level 5 within "Pop", the last step before the box is full. Reopened at this
    // moment, the machine must still find its way to "Ready" and start again at a touch.
    WaitUntil([&] { return fills("Pop") && At<StateMachineFSM>(machine)->Get<FsmInt>("level") == 5; }, 4);
    OpenAgain();
    WaitUntil([&] { return fills("Ready"); }, 4);
    Touch(machine);
    EXPECT_TRUE(fills("Pop"));
}

TEST_F(AmusementTest, LanternsPutTheButtonsAwayAndBringThemBack) {
    Open("Fruit tent", {"Prize hall"});
    auto isThere = [] { return KTHeartsUI::Instance->gameObject->ActiveInHierarchy(); };
    // Asks the reward's own condition instead of waiting for it to appear. Inactive objects are
    // included, so it is found even while it is switched off.
    auto mayCome = [] { return !GameObject::FindAny<KTDayReward>(Inactive::Include)->shouldNotShow.Invoke(); };
    EXPECT_FALSE(isThere()) << "nothing is in the way of the bucket";
    EXPECT_FALSE(mayCome()) << "nor is today's present";
    Touch("Things/Lantern that wakes");
    EXPECT_TRUE(isThere());
    Touch("Things/Lantern that sleeps");
    EXPECT_FALSE(isThere());
    // The sleeping lantern was touched last, so the buttons are away at this point. Leaving the
    // tent must bring them back without another lantern.
    Touch("To the prize hall");
    Wait(1);
    EXPECT_TRUE(isThere() && mayCome());
}

TEST_F(AmusementTest, TwoGamesAtOnceKeepTheButtonsAwayUntilBothAreOver) {
    Open("Games street");
    auto isThere = [] { return KTHeartsUI::Instance->gameObject->ActiveInHierarchy(); };
    Touch("Things/Hoops/Panel/Play");
    // The hoops start 10 seconds before the moles. After 22 more their clock shows 0 while the
    // moles still play, so the buttons stay away; 10 seconds later both are over and the buttons
    // are back.
    Wait(10);
    Touch("Things/Moles/Panel/Play");
    Wait(22);
    EXPECT_EQ(Number("Things/Hoops/Board/Time"), 0);
    EXPECT_FALSE(isThere());
    Wait(10);
    EXPECT_TRUE(isThere());
    EXPECT_FALSE(KTCameraManager::Instance()->CurrentRoom()->DisableSliderInThisRoom);
}

TEST_F(AmusementTest, TheFrogSwallowsBalls) {
    Open("Prize hall");
    std::string frog = "Things/Frog/";
    float empty = Place(frog + "Lamp").y;
    // Let go 1.4 above the mouth, so the ball falls in by itself.
    Put("Things/Floor/Soft ball", Place(frog + "Mouth") + Vector2(0, 1.4f));
    Wait(2);
    EXPECT_EQ(At<KTSocket>(frog + "Belly/1")->Count(), 1);
    EXPECT_GT(Place(frog + "Lamp").y, empty);
}

TEST_F(AmusementTest, SomebodyElseJumpsOutOfTheBoxEveryTime) {
    Open("Prize hall");
    std::string box = "Things/Surprise box/";
    std::set<std::string> seen;
    for (int turn = 0; turn < 3; ++turn) {
        Touch(box + "Crank");
        EXPECT_TRUE(At<KTCMallSoundManager>(box + "Boing")->IsPlaying());
        Wait(0.6f);
        for (auto* figure : {"Clown", "Cat", "Ghost"})
            if (IsThere(box + "Figure/Who/" + figure)) seen.insert(figure);
        // The figure must be gone before the crank is turned again, so that each turn shows one
        // new figure.
        WaitUntilGone(box + "Figure/Who", 3);
    }
    EXPECT_EQ(seen.size(), 3u) << "somebody else every time";
    // Two answers tell three figures apart: (true, false) is the clown, (false, true) the cat, and
    // (false, false) the ghost.
    auto jumping = [&] { return std::pair(IsThere(box + "Figure/Who/Clown"), IsThere(box + "Figure/Who/Cat")); };
    Touch(box + "Crank");
    Wait(0.5f);
    auto jumped = jumping();
    // Touched while the figure is out, which calls the same one up a second time. The touch
    // further down leaves the button lit, and reopening must put that light out.
    Touch(box + "Again");
    Wait(2);
    EXPECT_TRUE(IsThere(box + "Figure/Who")) << "a second time";
    EXPECT_EQ(jumping(), jumped) << "the same one";
    Touch(box + "Again");
    EXPECT_EQ(PictureOf(box + "Again"), "amusement/again_on");
    OpenAgain();
    EXPECT_EQ(PictureOf(box + "Again"), "amusement/again") << "nobody waits for it any more";
}

TEST_F(AmusementTest, HoopsCountOnlyDuringAGame) {
    Open("Games street");
    std::string hoops = "Things/Hoops/";
    // Either light is enough, so the answer does not depend on which side is lit at the moment.
    auto blinks = [&] { return IsThere(hoops + "Board/Lights/Left") || IsThere(hoops + "Board/Lights/Right"); };
    Flick("Blue ball");
    EXPECT_EQ(Number(hoops + "Board/Points"), 0);
    EXPECT_TRUE(blinks());
    Touch(hoops + "Panel/Play");
    EXPECT_FALSE(blinks()) << "only between the games";
    // Six throws of 2 seconds each fit into one game. The rack has four balls, so blue and yellow
    // are thrown a second time after they have come back.
    for (auto* ball : {"Blue ball", "Yellow ball", "Pink ball", "Orange ball", "Blue ball", "Yellow ball"}) Flick(ball);
    int points = Number(hoops + "Board/Points");
    EXPECT_GT(points, 2);
    Wait(30);
    EXPECT_EQ(Number(hoops + "Board/Best"), points);
    EXPECT_EQ(Number(hoops + "Board/Time"), 0) << "it is over";
    EXPECT_TRUE(IsThere(hoops + "Panel/Over/1"));
    EXPECT_FALSE(IsThere(hoops + "Panel/Ready"));
    EXPECT_TRUE(blinks());
}

TEST_F(AmusementTest, EachBallHasAPlaceOfItsOwnAfterACallInItsFlight) {
    Open("Games street");
    std::string hoops = "Things/Hoops/";
    // The key is the ball's x in hundredths, so 0.5 becomes 50. Two balls on the same spot share a
    // key and one replaces the other, which makes the map smaller than 4.
    auto row = [&] {  // the balls from left to right
        std::map<int, std::string> balls;
        for (auto* ball : At(hoops + "Rack")->transform->Children())
            balls[int(std::lround(100 * ball->LocalPosition().x))] = ball->gameObject->name;
        return balls;
    };
    Touch(hoops + "Panel/Play");
    // With no wait, the pink ball is thrown right after the orange one, so both are under way when
    // the pause comes.
    Flick("Orange ball", 0);
    Flick("Pink ball", 0.1f);
    EXPECT_GT(Place(hoops + "Rack/Pink ball").y, Place(hoops + "Rack").y + 0.5f) << "although it still rolled up";
    Wait(0.2f);
    Device::ReportPause(true);  // a phone call interrupts the ball's flight
    Frame::Advance();
    Device::ReportPause(false);
    Wait(1);
    auto balls = row();
    EXPECT_EQ(balls.size(), 4u) << "each has a place of its own";
    OpenAgain();
    EXPECT_EQ(row(), balls) << "they lie as they lay";
}

TEST_F(AmusementTest, AClockThatABallHitsGivesTime) {
    Open("Games street");
    std::string hoops = "Things/Hoops/";
    Touch(hoops + "Panel/Play");
    Wait(6);
    int time = Number(hoops + "Board/Time");
    // Puts the ball right on the clock, so the test does not depend on a well-aimed throw.
    At<Transform>(hoops + "Rack/Blue ball")->SetPosition(At<Transform>(hoops + "Clock")->Position());
    Wait(2);
    // Two more seconds have passed since the first reading, so the clock must have given more than
    // those two for the number to be higher.
    EXPECT_GT(Number(hoops + "Board/Time"), time);
}

TEST_F(AmusementTest, ATimerTellsOnceThatItsTimeIsOver) {
    Open("Games street", {"Prize hall"});
    auto timer = At<KTCVimble1Timer>("Things/Hoops/Board/Time");
    int ends = 0;
    timer->onTimerFinish.Add(timer.get(), [&](Object*) { ++ends; });
    Touch("Things/Hoops/Panel/Play");
    Wait(1);
    // Leaving after one second ends the first game and must report it once. The second game runs
    // out by itself during the 32 seconds, so a total of 2 also shows that coming back reported
    // nothing extra.
    GoTo("Prize hall", 0);
    EXPECT_EQ(ends, 1) << "the player has left the game";
    GoTo("Games street", 0);
    Touch("Things/Hoops/Panel/Play");
    Wait(32);
    EXPECT_EQ(ends, 2);
}

// Content with only what it needs, and with gaps in its lists.

TEST_F(AmusementTest, AFlickedBallFallsThroughANet) {
    // The lists begin with null, so the game has to step over the gaps to reach the button and the
    // net. The two balls differ in their colliders: that of "Ball" is a trigger, that of "Solid
    // ball" is not, and both must score.
    Open(R"({"name": "Court", "at": [0, 1.5],
             "KTCVimble1BasketballGame": {
                "playButtons": [null, "Play"], "animations": [null], "nets": [null, "Net"], "points": "Points",
                "highScore": "Best"},
             "children": [
                {"use": "amusement/Press", "name": "Play", "at": [-4, 0]},
                {"name": "Points", "TextMesh": {}, "KTCVimble1Points": {"textField": ".", "game": ".."}},
                {"name": "Best", "TextMesh": {}, "KTCVimble1HighScore": {"textField": "."}},
                {"name": "Net", "at": [0, 2], "BoxCollider2D": {"isTrigger": true, "size": [6, 0.2]},
                 "KTCVimble1BasketballNet": {"limitLeft": [-0.1, 2, 0], "limitRight": [0.1, 2, 0]}}
             ]},
            {"name": "Ball", "at": [0, 1.5], "picture": "amusement/ball", "layer": "L_INTERACTIVE", "SortingGroup": {},
             "CircleCollider2D": {"isTrigger": true}, "KTCVimble1Basketball": {"forceMultiplier": 60},
             "children": [{"name": "Trigger", "CircleCollider2D": {"isTrigger": true, "radius": 0.1},
                           "KTCVimble1BasketballTrigger": {}}]},
            {"name": "Solid ball", "at": [2, 2.6], "picture": "amusement/ball", "CircleCollider2D": {},
             "KTCVimble1Basketball": {"forceMultiplier": 60},
             "children": [{"name": "Trigger", "CircleCollider2D": {"isTrigger": true, "radius": 0.1},
                           "KTCVimble1BasketballTrigger": {}}]})");
    // Tells whether the ball has left its place one second after the flick.
    auto flick = [](const std::string& name) {
        Vector2 ball = Place(name);
        Press(ball);
        Move(ball + Vector2(0, 2), 3);
        Release();
        Wait(1);
        return Place(name) != ball;
    };
    EXPECT_FALSE(flick("Ball")) << "nobody plays";
    Touch("Court/Play");
    EXPECT_TRUE(flick("Ball"));
    // Compares only the first character, so the unit behind the number does not matter. Each ball
    // that falls through adds one point: '1' here, '2' after the solid ball.
    EXPECT_EQ(TextOf("Court/Points").front(), '1') << TextOf("Court/Points");
    EXPECT_TRUE(flick("Solid ball"));
    EXPECT_EQ(TextOf("Court/Points").front(), '2') << TextOf("Court/Points");
}

TEST_F(AmusementTest, AGameOnOneObjectKeepsItsBestApartFromItsTickets) {
    // The game, its best and its prize all sit on one object and share one data holder, as the "."
    // paths say. A prize stored over the best, or the other way round, would show in the texts
    // below.
    Open(R"({"name": "Game", "at": [0, 1.5], "KTIdentifier": {}, "KTEDataHolder": {}, "TextMesh": {},
             "KTCVimble1Game": {"points": ".", "highScore": ".", "prize": "."},
             "KTCVimble1Points": {"textField": "Points"}, "KTCVimble1HighScore": {"textField": ".", "rDataHolder": "."},
             "KTCVimble1GamePrize": {"scoreLevels": [5, 10]}, "children": [{"name": "Points", "TextMesh": {}}]})");
    // The second game makes only 7, so the best stays at 12, and the third lifts it to 13. All
    // three reach at least the first score level, so a prize is at stake each time.
    for (auto& [points, best] : {std::pair(12, "12"), std::pair(7, "12"), std::pair(13, "13")}) {
        At("Game")->SendMessage("StartGame");
        At("Game")->SendMessage("AddPoint", points);
        EXPECT_EQ(TextOf("Game/Points"), std::to_string(points) + "p");
        At("Game")->SendMessage("StopGame");
        EXPECT_EQ(TextOf("Game"), best);
    }
}

TEST_F(AmusementTest, AnEffectGoesWithItsLastParticle) {
    Open(R"({"name": "Chimney", "at": [0, 1.5], "children": [
                {"name": "Smoke", "active": false, "KTCVimble1DestroyDeadPS": {}, "ParticleSystem": {
                    "sprite": "effects/sparkle", "loop": false, "duration": 0.5, "rate": 8, "startLifetime": 0.5}}]})");
    // The smoke starts only here. It emits for 0.5 seconds and a particle lives for 0.5, so the
    // last one is gone after 1 second: the check at 0.4 still finds the object, the one at 1.6
    // must not.
    At("Chimney")->transform->Children()[0]->gameObject->SetActive(true);
    Wait(0.4f);
    EXPECT_TRUE(IsThere("Chimney/Smoke"));
    Wait(1.2f);
    EXPECT_FALSE(IsThere("Chimney/Smoke"));
}

TEST_F(AmusementTest, DrinksMachinesClickAlsoWithoutAVessel) {
    using Names = std::array<std::string, 4>;
    for (auto& [machine, button, place, click] :
         {Names{"rides/Slush", "Tap", "Tray", "tap"}, Names{"kitchen/Dispenser", "Red", "Tray", "tap"},
          Names{"tools/Pump", "Handle", "Below", "squeak"}}) {
        Open(R"({"name": "Machine", "at": [0, 2.2], "use": ")" + machine + "\"}");
        // Takes away whatever stands under the tap or spout, so the click cannot depend on a
        // vessel.
        At<KTSocket>("Machine/" + place)->DiscardAll();
        Wait(2);
        // Makes sure that the sound is not already playing, so what is heard afterwards comes from
        // the press.
        ASSERT_FALSE(IsHeard(click));
        Press(Middle("Machine/" + button));
        Release();
        WaitUntil([&] { return IsHeard(click); }, 0.2f);
    }
}

TEST_F(AmusementTest, AMoleNeedsNoMoreThanACollider) {
    Open(R"({"name": "Game", "at": [0, 1.5], "KTCVimble1WhacAMole": {"points": "Points"}, "children": [
                {"name": "Points", "TextMesh": {}, "KTCVimble1Points": {"textField": "."}},
                {"name": "Mole", "picture": "amusement/mole", "BoxCollider2D": {}, "KTCVimble1Mole": {}}]})");
    // A touch before StartGame must not count. The display shows "1p" at the end, so only the
    // later hit has scored.
    Touch(Place("Game/Mole"));
    EXPECT_EQ(PictureOf("Game/Mole"), "") << "nobody plays";
    At("Game")->SendMessage("StartGame");
    Wait(1.8f);
    Press(Place("Game/Mole"));
    Release();
    Wait(0.1f);
    EXPECT_EQ(TextOf("Game/Points"), "1p");
}

TEST_F(AmusementTest, AClawMachineEmptiesUntilAPrizeComesBack) {
    // The limits are crossed: leftLimit names the child at x = 1 and rightLimit the one at x = -1.
    // The claw must still start at -1 and move right with the stick. The toy has no gravity, so it
    // stays up until the test lets it fall, and the pool holds a single prize.
    Open(R"({"use": "Furniture", "name": "Machine", "at": [0, 2], "picture": "amusement/octopus",
             "KTCVimble1ClawMachine": {
                "joystick": {"clickable": "Stick"}, "takeButton": {"clickable": "Take"},
                "claw": {"claw": "Claw", "leftLimit": "Right", "rightLimit": "Left", "scaleTarget": "Claw/Cable",
                         "scaleTo": [1, 3, 1], "speed": 6, "pullDelay": 0.2},
                "output": {"place": "Chute", "rSpawner": "Prizes", "prizeRoom": "Small room"},
                "itemSprites": ["amusement/toy_star"]},
             "children": [
                {"name": "Left", "at": [-1, 4]}, {"name": "Right", "at": [1, 4]},
                {"name": "Claw", "children": [{"name": "Cable"}]},
                {"name": "Toy", "at": [0, 3], "picture": "amusement/toy_whale", "KTCVimble1ClawMachineItem": {},
                 "BoxCollider2D": {}, "Rigidbody2D": {"gravityScale": 0}},
                {"name": "Chute", "at": [0, 0.4], "BoxCollider2D": {"size": [2, 0.1]}, "KTPlacementCollider": {}},
                {"name": "Prizes", "KTIdentifier": {}, "KTClickSpawner": {"spawnTarget": "../Tray", "runsOut": true},
                 "children": [{"name": "Pool", "children": [
                    {"use": "amusement/Plush", "name": "Prize", "picture": "amusement/toy_bunny"}]}]},
                {"name": "Tray", "at": [0, 0.6], "KTIdentifier": {}, "SortingGroup": {}},
                {"use": "Knob", "name": "Stick", "at": [-2, 1.6], "groupOrder": 12, "picture": "amusement/stick_base",
                 "BoxCollider2D": {"size": [1, 1]}},
                {"use": "amusement/Press", "name": "Take", "at": [2, 1.6]}
             ]})",
         {"Start"});
    std::string machine = "Machine/";
    EXPECT_EQ(Place(machine + "Claw").x, Place(machine + "Left").x);
    Press(Middle(machine + "Stick"));
    Move(Finger() + Vector2(0.5f, 0), 3);
    Wait(1);
    Release();
    EXPECT_GT(Place(machine + "Claw").x, Place(machine + "Left").x + 0.5f);
    Touch(machine + "Take");
    Wait(0.2f);
    // The cable stretches from 1 towards 3 on the way down, so any height above 1 shows that the
    // claw is at work.
    EXPECT_GT(At<Transform>(machine + "Claw/Cable")->LocalScale().y, 1);
    Wait(3);
    EXPECT_EQ(At<Transform>(machine + "Claw/Cable")->LocalScale().y, 1)
        << "it comes up again, though it touched nothing";

    // The toy was described with the picture of a whale. The machine has replaced it with the only
    // entry of its itemSprites.
    EXPECT_EQ(PictureOf(machine + "Toy"), "amusement/toy_star");
    // Gravity takes the place of a catch here: the toy drops from y = 3 onto the chute and is won.
    At<Rigidbody2D>(machine + "Toy")->SetGravityScale(1);
    Wait(2);
    EXPECT_EQ(PictureOf(machine + "Toy"), "") << "it is won";
    ASSERT_TRUE(IsThere(machine + "Tray/Prize"));
    // The only prize is out, so the machine stays empty until this one is destroyed and goes back
    // to the spawner. Then a toy can be shown again.
    At<KTDraggableObject>(machine + "Tray/Prize")->DestroyMe();
    Wait(0.1f);
    EXPECT_EQ(PictureOf(machine + "Toy"), "amusement/toy_star");

    // The toy still has its gravity, so it falls into the chute a second time while the player is
    // in another room. That win must not move the player.
    GoTo("Start", 0);
    Wait(2);
    EXPECT_EQ(PictureOf(machine + "Toy"), "") << "it has fallen again";
    EXPECT_EQ(Room(), "Start") << "a prize calls nobody from another room";
}

TEST_F(AmusementTest, WhatSlidesOutOfAMachineCanBeTaken) {
    Open(R"({"use": "Place", "name": "Mouth", "at": [0, 3], "takes": "Amusement\\Ball",
             "KTCVimble1ReceiveMove": {"moveDuration": 0.2}},
            {"use": "Thing", "name": "Prize", "at": [3, 1], "picture": "toys/ball"})");
    auto prize = At<KTDraggableObject>("Prize");
    auto touched = prize->Physics()->DraggableCollider();
    // A socket that only moved the prize would leave this collider off, and no finger could take
    // hold of it.
    touched->SetEnabled(false);  // as it waits inside
    // Made from the socket's own tag, so that the mouth accepts the prize.
    KTSocketTag tag{At<KTSocket>("Mouth")->socketTag};
    ASSERT_TRUE(At<KTSocket>("Mouth")->Receive(prize, &tag));
    Wait(1);
    EXPECT_TRUE(touched->Enabled());
}

TEST_F(AmusementTest, EachThrowBringsTheNextBallOfTheRack) {
    Open(R"({"name": "Court", "at": [0, 4], "KTCVimble1BasketballGame": {}, "children": [
                {"name": "Spot"},
                {"name": "Rack", "KTCVimble1BasketballStack": {"basketballResetParent": "../Spot"}, "children": [
                    {"name": "First", "picture": "amusement/ball", "CircleCollider2D": {}, "KTCVimble1Basketball": {}},
                    {"name": "Second", "at": [3, 0], "picture": "amusement/ball", "CircleCollider2D": {},
                     "KTCVimble1Basketball": {}}]}]})");
    At("Court")->SendMessage("StartGame");
    Press(Place("Court/Rack/First"));
    Move(Finger() + Vector2(0, 2), 3);
    Release();
    Wait(0.2f);
    // The path shows that the second ball has changed its parent from the rack to the spot. It
    // must also lie exactly there, although it began 3 to the right.
    ASSERT_TRUE(IsThere("Court/Spot/Second"));
    EXPECT_EQ(Place("Court/Spot/Second"), Place("Court/Spot"));
}

TEST_F(AmusementTest, ABucketThatStandsStillCatchesButNotWithItsRim) {
    // The apple falls at x = 0 into "Inside", the pear at x = 2 onto "Disable". The pear is worth
    // 10, so a rim that caught it would show in the points at once: 11 instead of 1.
    Open(R"({"name": "Game", "at": [0, 4], "KTCVimble1FruitGame": {"points": "Points"}, "children": [
                {"name": "Points", "TextMesh": {}, "KTCVimble1Points": {"textField": "."}},
                {"name": "Bucket", "KTCVimble1FruitGameBucket": {}, "children": [
                    {"name": "Inside", "BoxCollider2D": {"isTrigger": true, "size": [1, 0.4]}},
                    {"name": "Disable", "at": [2, 0], "BoxCollider2D": {"isTrigger": true, "size": [1, 0.4]}}]},
                {"name": "Fruit", "active": false, "children": [
                    {"at": [0, 2], "picture": "amusement/apple", "BoxCollider2D": {}, "Rigidbody2D": {},
                     "KTCVimble1FruitGameItem": {}},
                    {"at": [2, 2], "picture": "amusement/pear", "BoxCollider2D": {}, "Rigidbody2D": {},
                     "KTCVimble1FruitGameItem": {"pointPrize": 10}}]}]})");
    At("Game")->SendMessage("StartGame");
    // Index 2 is "Fruit", the third child in the description, so the order there matters. It is
    // switched on after StartGame, so that nothing falls before the game runs.
    At("Game")->transform->Children()[2]->gameObject->SetActive(true);
    Wait(1.5f);
    EXPECT_EQ(TextOf("Game/Points"), "1p");
}

}  // namespace
