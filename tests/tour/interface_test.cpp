// Does the interface around the rooms keep its promises: hearts, presents, cars and the way home? Each gift must be
// seen in its room, also after a restart, and nobody may be lost on the way.

#include <gtest/gtest-spi.h>

#include "behaviours/play/instruments.h"
#include "behaviours/town/heart.h"
#include "core/game/game_manager.h"
#include "core/game/save_manager.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/ui/canvas.h"
#include "failing_disk.h"
#include "red_car.h"
#include "ui/button_list_popup.h"
#include "ui/daily_reward.h"
#include "ui/hearts_bar.h"
#include "visit.h"

namespace {

// Hearts and gifts are asked from the managers at every call and never kept in the fixture, so
// these helpers also work after a restart. The tests look their objects up again after OpenAgain
// or CrashAndOpen.
struct TourOfInterface : Visit {
    void SetUp() override {
        isSecondDay = false;
        OpenTown();
    }

    void OpenTown() { OpenRooms(rooms); }

    // The target is a world position for the middle of the thing's collider, not for the finger.
    // The thing must be within a finger's reach at the start, because its touch place is used
    // without a check.
    static void Carry(KTDraggableObject* thing, Vector2 to) {
        Press(*TouchPlaceOf(thing));
        // Each pass moves the finger by what the collider still lacks. With the target at x = 5,
        // the middle at 1 and the finger at 0, the finger goes to 4. If the middle then stands at
        // 4.5, the second pass adds the last 0.5.
        for (int i = 0; i < 2; ++i)
            Move(Finger() + to - Vector2(thing->Physics()->DraggableCollider()->GetBounds().center), 6);
        Frame::Advance(3);
        Release();
        WaitUntilStill(thing);
    }

    void OpenAgain() {
        CloseApp();
        OpenTown();
    }

    void CrashAndOpen() {  // what wasn't saved is lost
        Frame::Reset();
        OpenTown();
    }

    // SetUp has opened these before the body of a test runs, so a test that needs other rooms
    // assigns a new list and then calls CrashAndOpen. A derived fixture can set the list in its
    // constructor, which runs before SetUp.
    std::vector<std::string> rooms{"Start", "Home", "Playroom"};
    static int Hearts() { return KTSaveManager::Instance()->commonData.Hearts(); }
    static void FillHearts() { KTSaveManager::Instance()->commonData.SetHearts(KTHeartsUI::heartsRequiredForGift); }
    static size_t GiftsLeft() { return KTGiftsManager::Instance()->GetRandomGifts(100, 1).size(); }

    static void TapHearts() { Tap(At("Camera/Hearts bar/Button")->transform->Position()); }
    // Sets exactly the price of one gift, then taps the bar, so that the bubbles which TapBubble
    // looks for are there afterwards.
    static void OpenGifts() {
        FillHearts();
        Wait(1);
        TapHearts();
        Wait(1);
    }
    // A gift takes two of these taps: the first brings it out into the bubble, where it stays, and
    // the second sends it off and takes it from the gifts that are left.
    static void TapBubble() { TapWidget("Gift canvas/Shade/Bubble(Clone)"); }
};

// Hearts begin two below the price, so the two catches lead to price - 1 and then to the price
// itself. The first purchase is lost in a crash and must give back both gift and hearts; the
// second is closed properly and must keep both.
TEST_F(TourOfInterface, HeartsBuyAGiftThatStays) {
    KTSaveManager::Instance()->commonData.SetHearts(KTHeartsUI::heartsRequiredForGift - 2);
    KTSaveManager::Instance()->Save();
    auto catchHeart = [] {
        KTEHeart::GenereateHearts();
        for (auto* heart : GameObject::FindAll<KTEHeart>()) {
            // Hearts that aren't drawn can't be tapped, so they are passed over. The loop ends
            // after the first visible one, because the counts below expect exactly one more heart
            // for each call.
            if (!heart->Get<SpriteRenderer>()->Enabled()) continue;
            Show(heart);
            Tap(heart->WorldPosition());
            break;
        }
    };
    catchHeart();
    OpenAgain();  // while it flies
    // The heart counts from the catch on, even though the app was closed before its flight ended.
    ASSERT_EQ(Hearts(), KTHeartsUI::heartsRequiredForGift - 1);
    catchHeart();
    Frame::Advance(90);
    ASSERT_EQ(Hearts(), KTHeartsUI::heartsRequiredForGift);

    size_t gifts = GiftsLeft();
    BuyGift();
    EXPECT_EQ(Hearts(), 0);
    CrashAndOpen();
    EXPECT_EQ(GiftsLeft(), gifts);
    EXPECT_EQ(Hearts(), KTHeartsUI::heartsRequiredForGift) << "what was lost with the app mustn't cost anything";

    GoTo("Home", 30);
    BuyGift();
    EXPECT_EQ(GiftsLeft(), gifts - 1);
    // The gift gets time to fly to its place before the town is checked and closed.
    Frame::Advance(200);
    Check("a gift has come home");
    OpenAgain();
    EXPECT_EQ(GiftsLeft(), gifts - 1);
    EXPECT_EQ(Hearts(), 0);
}

TEST_F(TourOfInterface, AGiftThatAFullDiskDoesNotKeepCostsNothing) {
    size_t gifts = GiftsLeft();
    GoTo("Home", 30);
    FillHearts();
    BuyGift();
    {
        LogCapture quiet;
        // The disk fails only until the end of this block, so the restart below reads the files
        // normally. Putting the app aside is what makes it try to save here.
        FailingDisk full(KTGameManager::SharedFolder(), 1, 1);
        UseAnotherApp();
        Frame::Advance(5);
        testing::TestPartResultArray refusals;  // errors about the full disk, which are expected
        // CheckLog would report the logged errors as failures of this test. While this reporter
        // lives, they are collected in the array instead. It must be declared after the array, so
        // that it goes first, and both end with the block, so that the expectations below count
        // again.
        testing::ScopedFakeTestPartResultReporter listening(&refusals);
        CheckLog("a full disk");
    }
    EXPECT_EQ(GiftsLeft(), gifts - 1);
    EXPECT_EQ(Hearts(), 0) << "on a full disk, too";
    // Until here the gift was won in memory. The crash leaves what the disk holds, and there the
    // gift and its hearts must still belong together: neither a gift for nothing nor hearts paid
    // for nothing.
    CrashAndOpen();
    EXPECT_EQ(GiftsLeft(), gifts);
    EXPECT_EQ(Hearts(), KTHeartsUI::heartsRequiredForGift) << "the town was never saved with it";
}

TEST_F(TourOfInterface, AGiftFliesHomeFromItsBubbleAlsoWhenTheRoomHasChanged) {
    GoTo("Home", 30);
    OpenGifts();
    TapBubble();
    // The gift can be found only between the two taps, when it is out of its bubble's wrapping but
    // not yet sent home.
    auto gift = GameObject::FindAny<KTGiftItem>()->Get<KTDraggableObject>();
    GoTo("Playroom", 0);  // as when a car arrives
    TapBubble();
    Wait(2);
    EXPECT_TRUE(TouchPlaceOf(gift.get())) << gift->GetName() << " is still on its way through the town";
}

TEST_F(TourOfInterface, TwoFingersAtOnceWinACostumeToo) {
    rooms = {"Bear shop"};
    CrashAndOpen();
    OpenGifts();
    auto* bubble = static_cast<RectTransform*>(At("Gift canvas/Shade/Bubble(Clone)")->transform);
    // Both fingers land on the middle of the same bubble before a frame passes, so the game meets
    // two presses at once. Input takes screen positions, therefore the world position goes through
    // the camera that shows the canvas.
    for (int finger : {0, 1})
        Input::Press(finger, Canvas::Of(bubble)->ShowingCamera()->WorldToScreen(bubble->WorldRect().Center()));
    Frame::Advance(2);
    for (int finger : {0, 1}) Input::Release(finger);
    Wait(6);  // the machine has shown it, and has it from now on
    for (auto* thing : GameObject::FindAll<KTDraggableObject>())
        EXPECT_FALSE(thing->GetName().ends_with("'s costume")) << thing->GetName() << " never came to the machine";
}

struct TourOfPresents : TourOfInterface {
    static void ExpectPresentWaitsForAFreeFinger();
    static void ExpectSeen(const std::string& room, const std::string& present);
};

TEST_F(TourOfInterface, AllGiftsAreWonOneAfterTheOther) {
    rooms = {"Home", "HamsterTank", "Playroom", "Kitchen", "Aquarium"};
    CrashAndOpen();
    // The number is read once and then counted down beside the real one. If 12 gifts are left, 11
    // must remain after the first round; the assertion below stops the test as soon as the two
    // differ.
    for (size_t left = GiftsLeft(); left > 0; --left) {
        // The last gift may have led the camera to its own room, so each round starts from Home
        // again.
        GoTo("Home", 30);
        OpenGifts();
        TapBubble();
        Wait(2);
        auto gifts = GameObject::FindAll<KTGiftItem>();
        // One active gift item means that those of earlier rounds have ceased to be gifts and that
        // no second one came out.
        ASSERT_EQ(gifts.size(), 1u);
        auto gift = gifts[0]->Get<KTDraggableObject>();
        EXPECT_LT(Distance(gift->WorldPosition(), Place("Gift canvas/Shade/Bubble(Clone)")), 0.7f)
            << gift->GetName() << " stays in its bubble";
        TapBubble();
        ASSERT_EQ(GiftsLeft(), left - 1);
        Wait(2);  // some presents fly to their place first
        EXPECT_TRUE(TouchPlaceOf(gift.get())) << gift->GetName();
        EXPECT_EQ(At("OverlayCanvas")->Get<Canvas>()->Enabled(), Room() != "HamsterTank" && Room() != "Aquarium");
    }
}

// The present of this day is due, but a finger holds a toy.
void TourOfPresents::ExpectPresentWaitsForAFreeFinger() {
    auto* monkey = At("Playroom/Things/Floor/Monkey")->Get<KTDraggableObject>().get();
    Show(monkey);
    Press(*TouchPlaceOf(monkey));
    // The finger stays down for the three seconds that follow. If the present came up in that
    // time, the monkey would be dropped and no longer be moving. After the release, the caller
    // waits for the present itself.
    Move(Finger() + Vector2(0, 1), 6);
    Wait(3);
    EXPECT_TRUE(monkey->IsMoving()) << "a present waits for a free finger";
    Release();
}

void TourOfPresents::ExpectSeen(const std::string& room, const std::string& present) {
    auto thing = GameObject::Find(room + "/Things/Floor/" + present);
    // A failed assertion leaves only this helper, not the test that called it, so the other
    // presents are still looked at.
    ASSERT_TRUE(thing) << present;
    EXPECT_TRUE(TouchPlaceOf(thing->Get<KTDraggableObject>())) << present;
}

TEST_F(TourOfPresents, EveryDayBringsOne) {
    rooms = {"Home", "Playroom", "HamsterTank", "Screening hall"};
    KTSaveManager::Instance()->dailyGifts = {.currentWeekDay = 1};
    KTSaveManager::Instance()->Save();
    CrashAndOpen();  // the first day is over, because its present comes only after two minutes
    // The first row belongs to day 1, so day 2 brings the unicorn in the Playroom and day 6 the
    // rocket. A null present stands for a day of hearts.
    struct {
        const char *room, *present;
    } days[] = {{"Home", nullptr},  {"Playroom", "unicorn"}, {"HamsterTank", "Hamster's friend"},
                {"Home", "guitar"}, {"Playroom", "robot"},   {"Screening hall", "Golden rocket"}};
    auto* guests = GameObject::Create("Toy of the same number", At("Home/Things/Floor")->transform);
    guests->hideFlags |= GameObject::DontSave;
    // The card at index 2 is that of day 2, the unicorn's. Now a thing in Home bears the same
    // number, so a search by number alone could show the wrong one. It isn't saved, so that it
    // doesn't stay in the town.
    guests->Add<KTIdentifier>()->ID = GameObject::FindAny<KTDayReward>(Inactive::Include)->gifts.at(2).item.ID();
    auto& progress = KTSaveManager::Instance()->dailyGifts;
    for (int day = 1; auto& [room, present] : days) {
        GoTo("Home", 30);
        // The old date makes the present of this day due. It is set before the room changes, and
        // nothing here starts the present by hand: it has to come by itself.
        progress = {.currentWeekDay = day, .lastYearDay = 1};
        GoTo("Playroom", 0);
        if (day == 1) ExpectPresentWaitsForAFreeFinger();
        Wait(2);
        FillHearts();
        TapHearts();  // mustn't open the gifts over the present
        TapWidget("Day canvas/Days of presents/Collect");
        Wait(present ? 2 : 5);
        // Collecting moves the week on by one: in the first round day is 1, becomes 2 here, and
        // the saved progress must be 2 as well.
        EXPECT_EQ(progress.currentWeekDay, ++day);
        if (!present) continue;  // this day brings hearts instead
        EXPECT_EQ(Room(), room);
        ExpectSeen(room, present);
    }
    GoTo("Home", 30);
    Wait(2);
    // This time the date wasn't set back after the sixth present, so a change of room must bring
    // nothing and the progress stays where it was.
    EXPECT_EQ(progress.currentWeekDay, 7) << "one a day";
    Check("a week of presents");
    auto expectAllSeen = [&] {
        for (auto& [room, present] : days) {
            // Must come before the path is put together, because a null pointer can't be added to
            // a string.
            if (!present) continue;
            Show(At(std::string(room) + "/Things/Floor/" + present)->transform);
            ExpectSeen(room, present);
        }
    };
    // The crash comes first: it shows that the presents were saved without a proper close. The
    // second restart then goes through the usual way of closing.
    CrashAndOpen();
    expectAllSeen();
    OpenAgain();
    expectAllSeen();
}

TEST_F(TourOfPresents, AnyThingCanBeOne) {
    constexpr int kDay = 2, kNumber = 4711;
    // Created asleep, so that the number is in place before any component wakes. Then it is
    // switched off, as collecting must be what makes it appear.
    auto* globe = GameObject::CreateAsleep("Globe", At("Home/Things/Floor")->transform);
    globe->hideFlags |= GameObject::DontSave;
    globe->Add<KTIdentifier>()->ID = kNumber;
    globe->WakeUp();
    globe->SetActive(false);
    auto days = GameObject::FindAny<KTDayReward>(Inactive::Include);
    auto& card = days->gifts.at(kDay);
    card.item.ObjectID = kNumber;
    // The cards must also open and pay out without these pictures and without the text.
    card.coverObject = card.prize = nullptr;  // a plain card
    card.currentDayText = nullptr;
    KTSaveManager::Instance()->dailyGifts = {.currentWeekDay = kDay, .lastYearDay = 1};
    GoTo("Home", 30);
    days->BeginDailyGift();
    Wait(3);
    TapWidget("Day canvas/Days of presents/Collect");
    Wait(1);
    EXPECT_TRUE(globe->ActiveSelf());
    EXPECT_EQ(KTSaveManager::Instance()->dailyGifts.currentWeekDay, kDay + 1);
}

TEST_F(TourOfPresents, TheListOfCarsDoesNotCoverThem) {
    KTSaveManager::Instance()->dailyGifts = {.currentWeekDay = 2, .lastYearDay = 1};
    GoTo("Home", 1);
    GameObject::FindAny<KTDayReward>(Inactive::Include)->BeginDailyGift();
    auto list = At("OverlayCanvas/Cars")->Within<KTButtonListPopup>();
    TapWidget("OverlayCanvas/Cars");
    // The list must first be open for the later check to mean anything. Nobody taps it again, so
    // it has to close by itself because of the present.
    Wait(0.4f);
    ASSERT_TRUE(list->IsVisible());
    Wait(2);
    EXPECT_FALSE(list->IsVisible());
}

TEST_F(TourOfInterface, AllButtonsFitAnUprightWindow) {
    Device::SetScreenSize({500, 900});
    GoTo("Home", 1);
    TapWidget("OverlayCanvas/People");
    Wait(4);
    auto* bin = static_cast<RectTransform*>(At("OverlayCanvas/People/Row/Bin")->transform);
    float hearts = At("Camera/Hearts bar/Button")->Get<SpriteRenderer>()->GetBounds().Min().x;
    EXPECT_LT(bin->WorldRect().Max().x, hearts) << "the last button of the longest row";
}

TEST_F(TourOfInterface, TheHeartsGoWithTheLastGift) {
    GoTo("Home", 30);
    for (auto* gift : GameObject::FindAll<KTGiftItem>(Inactive::Include)) gift->RoomTag = {};  // it leads nowhere
    while (GiftsLeft() > 0) {
        FillHearts();
        Wait(1);
        BuyGift();
    }
    auto view = KTCameraManager::Instance()->GameCamera()->View();
    // The bar must be gone in two ways: its button lies outside the camera's view, and its scale
    // is zero.
    EXPECT_FALSE(view.Contains(Place("Camera/Hearts bar/Button")));
    EXPECT_EQ(At("Camera/Hearts bar")->transform->LocalScale().x, 0) << "content can tell by this that they are gone";
}

TEST_F(TourOfInterface, AllGiftsFitAnUprightWindow) {
    rooms = {"Home", "Playroom", "Kitchen"};
    CrashAndOpen();
    Device::SetScreenSize({500, 900});
    GoTo("Home", 1);
    FillHearts();
    TapHearts();
    Wait(1);
    auto* shade = static_cast<RectTransform*>(At("Gift canvas/Shade")->transform);
    ASSERT_EQ(shade->ChildCount(), 3);
    for (auto* bubble : shade->Children()) {
        auto place = static_cast<RectTransform*>(bubble)->WorldRect();
        // Both rectangles are upright, so a bubble whose lowest and highest corners lie inside the
        // shade lies inside it entirely.
        EXPECT_TRUE(shade->WorldRect().Contains(place.Min()) && shade->WorldRect().Contains(place.Max()));
    }
}

TEST_F(TourOfInterface, SmallGamesCanBeLeftInAnyWindow) {
    rooms = {"Dentist", "Market street", "Control room", "Sky", "Wedding hall"};
    CrashAndOpen();
    // Room, distance of the camera from the room's place, what starts the game, and what ends it.
    // With 12 the camera stands to the right, with -12 in the control room to the left.
    const std::tuple<std::string, float, std::string, std::string> games[] = {
        {"Dentist", 12, "Dentist game/Patient", "Dentist game/Game/Leave"},
        {"Market street", 12, "Pipe Game/Machine", "Pipe Game/Game/Leave"},
        {"Control room", -12, "Things/Radar", "Landing game/Exit"},
        {"Sky", 12, "Flying game/Paper plane", "Flying game/Board/Exit"},
        {"Wedding hall", 12, "Things/Grand piano", "Piano game/Leave"}};
    for (auto& [room, end, start, exit] : games) {
        for (Vector2Int window : {Vector2Int(500, 900), kPhone}) {
            GoTo(room, Place(room).x + end);  // the game begins while the camera is at an end of the room
            Tap(Middle(room + "/" + start));
            Wait(1);
            // Every game sees the upright window first. In the second round the window then turns
            // back to the phone's size, so the exit has to follow a change in either direction.
            // Its place is read only after the last change.
            Device::SetScreenSize({500, 900});
            Frame::Advance(2);
            Device::SetScreenSize(window);
            Frame::Advance(2);
            Vector2 wayOut = Middle(room + "/" + exit);
            EXPECT_TRUE(KTCameraManager::Instance()->GameCamera()->View().Contains(wayOut))
                << room << " in a window that is " << window.x << " wide";
            Tap(wayOut);
            Wait(1);
            EXPECT_FALSE(IsThere(room + "/" + exit));
            // The next game must begin in the phone's window again, whatever size this round ended
            // with.
            Device::SetScreenSize(kPhone);
        }
    }
}

TEST_F(TourOfInterface, TheWayHomeAndBackLosesNobody) {
    auto* boy = At("Home/Things/Floor/Grandson")->Get<KTDraggableObject>().get();
    Show(boy);
    Press(*TouchPlaceOf(boy));
    Move(Finger() + Vector2(2, 1), 6);
    auto* button = static_cast<RectTransform*>(At("OverlayCanvas/Home")->transform);
    Vector2 place = Canvas::Of(button)->ShowingCamera()->WorldToScreen(button->WorldRect().Center());
    // Finger 0 still holds the boy, so a second finger has to press the button.
    Input::Press(1, place);
    Frame::Advance(2);
    Input::Release(1);
    Frame::Advance(15);
    EXPECT_EQ(Room(), "Start");
    // Leaving the room must end the drag although the first finger is still down. Its late release
    // below must not move him or take him along to the start room.
    EXPECT_FALSE(boy->IsMoving());
    Release();
    Vector2 fell = boy->WorldPosition();

    Frame::Advance(60);  // until the play button is there
    Tap(At("Start/Ground/Play")->transform->Position());
    Frame::Advance(30);
    EXPECT_EQ(Room(), "Home");
    EXPECT_LT(Distance(boy->WorldPosition(), fell), 0.1f);
    EXPECT_TRUE(boy->transform->IsWithin(At("Home/Things")->transform));
    Check("the way home");
}

struct TourOfCars : TourOfInterface {
    TourOfCars() { rooms = {"Street", "Studio", "GPS"}; }  // cars arrive in the first room
    void SetUp() override {
        TourOfInterface::SetUp();
        GoToCars();
    }

    static void GoToCars() {
        GoTo("Street", Place("Street").x - 20);
        Frame::Advance(30);
    }

    // Finds him only while he is on the floor of the street. In the car his path is another one,
    // so a test that moves him keeps the pointer from before.
    static Ref<KTDraggableObject> Father() { return At("Street/Things/Floor/Father")->Get<KTDraggableObject>(); }
    static Ref<GPSMapCar> Car() { return At("GPS/Things/Convertible")->Get<GPSMapCar>(); }
    // The car belongs to the map's room even while it is seen in the street, so its seat is looked
    // up there.
    static void CarryIntoCar(KTDraggableObject* thing) { Carry(thing, Middle("GPS/Things/Convertible/Seat")); }

    static void OpenCars() {
        TapWidget("OverlayCanvas/Cars");
        Frame::Advance(30);
    }

    static void SendOrCall(float seconds) {  // the same button sends the car away and calls it back
        TapWidget("OverlayCanvas/Cars/Row/Car(Clone)");
        Wait(seconds);
    }
};

TEST_F(TourOfCars, TheFirstTapOnOneLetsItCome) {
    GoTo("Studio", Place("Studio").x);
    OpenCars();
    SendOrCall(8);
    EXPECT_EQ(Room(), "Street");
    EXPECT_TRUE(KTGameManager::Instance()->gameCamera->View().Contains(Car()->WorldPosition()));
    EXPECT_TRUE(IsThere("Street/To the map"));
}

TEST_F(TourOfCars, PeopleRideInThem) {
    CallRedCar();
    auto* father = Father().get();
    Ref<GPSMapCar> car = Car();
    auto guitar = At("Studio/Things/Floor/Guitar")->Get<KTEInstrument>();
    father->Get<KTECharacterController>()->socketData.accesory->Receive(guitar->Draggable());
    EXPECT_TRUE(guitar->isPlaying);
    CarryIntoCar(father);
    EXPECT_TRUE(father->transform->IsWithin(car->transform));
    EXPECT_FALSE(guitar->isPlaying) << "instruments are silent in cars";
    UseAnotherApp();
    GoToCars();
    car = Car();  // a new one: the map's room is read again, in case another app has changed it
    // He is the same object as before, but the car isn't, so he must have been put into the new
    // one.
    EXPECT_TRUE(father->transform->IsWithin(car->transform)) << "the app was put aside for a moment";

    OpenCars();
    SendOrCall(8);
    EXPECT_FALSE(car->IsVisible());
    EXPECT_FALSE(father->transform->IsWithin(car->transform)) << "out of sight he waits in the strip";
    Check("the car has left");
    SendOrCall(8);
    EXPECT_TRUE(car->IsVisible());
    EXPECT_TRUE(father->transform->IsWithin(car->transform));
    Check("the car is back");
    EXPECT_FALSE(guitar->isPlaying);
    // Takes him out of the car and onto the street, where the guitar that he still holds must
    // sound again by itself.
    Carry(father, Vector2(-2, 1) + Place("Street"));
    EXPECT_TRUE(guitar->isPlaying);
}

TEST_F(TourOfCars, TheyKeepTheirPeopleWhenTheAppIsClosed) {
    CallRedCar();
    // The whole path is used, so that finding him also proves that he sits in the seat of this
    // car.
    std::string passenger = "GPS/Things/Convertible/Seat/Father";
    CarryIntoCar(Father().get());
    OpenAgain();
    EXPECT_TRUE(GameObject::Find(passenger));
    Check("a restart");

    GoToCars();
    OpenCars();
    // One second is too short for the way out, which gets eight elsewhere, so the app closes while
    // the car is still driving. After the restart the car must count as gone, and the next call
    // must bring it back with its passenger.
    SendOrCall(1);
    OpenAgain();
    EXPECT_FALSE(Car()->IsVisible()) << "it was on its way out";
    GoToCars();
    OpenCars();
    SendOrCall(8);
    EXPECT_TRUE(GameObject::Find(passenger));
    Check("a restart on the way");
}

}  // namespace
