#include <gtest/gtest-spi.h>

#include "../visit.h"
#include "behaviours/play/instruments.h"
#include "behaviours/town/heart.h"
#include "core/game/game_manager.h"
#include "core/persistence/save_manager.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/ui/canvas.h"
#include "failing_disk.h"
#include "map/map_car.h"
#include "ui/daily_reward.h"
#include "ui/hearts_bar.h"

namespace {

// Plays with the interface around the rooms by finger alone: hearts, presents, cars and the way home.
struct TourOfInterface : Visit {
    void SetUp() override {
        isSecondDay = false;
        OpenTown();
    }

    void OpenTown() { OpenRooms(rooms); }

    static void Carry(KTDraggableObject* thing, Vector2 to) {
        Press(*Reach(thing));
        for (int i = 0; i < 2; ++i)
            Move(Finger() + to - Vector2(thing->Physics()->DraggableCollider()->GetBounds().center), 6);
        Frame::Advance(3);
        Release();
        Settle(thing);
    }

    void OpenAgain(bool isKilled = false) {
        if (!isKilled) Device::ReportPause(true);
        Frame::Reset();
        OpenTown();
    }

    std::vector<std::string> rooms{"Start", "Home", "Playroom"};
    static int Hearts() { return KTSaveManager::Instance()->commonData.Hearts(); }
    static size_t GiftsLeft() { return KTGiftsManager::Instance()->GetRandomGifts(100, 1).size(); }
};

TEST_F(TourOfInterface, HeartsBuyAGiftThatStays) {
    KTSaveManager::Instance()->commonData.SetHearts(KTHeartsUI::heartsRequiredForGift - 1);
    KTSaveManager::Instance()->Save();
    KTEHeart::GenereateHearts();
    for (auto* heart : GameObject::FindAll<KTEHeart>()) {
        if (!heart->Get<SpriteRenderer>()->Enabled()) continue;
        Show(heart);
        Tap(heart->WorldPosition());
        break;
    }
    Frame::Advance(90);
    ASSERT_EQ(Hearts(), KTHeartsUI::heartsRequiredForGift);

    auto choose = [] {
        Tap(At("Camera/Hearts bar/Button")->transform->Position());
        Frame::Advance(20);
        for (int i = 0; i < 2; ++i) TapWidget("Gift canvas/Shade/Bubble(Clone)");  // to see it, to take it
    };
    size_t gifts = GiftsLeft();
    choose();
    EXPECT_EQ(Hearts(), 0);
    OpenAgain(true);
    EXPECT_EQ(GiftsLeft(), gifts);
    EXPECT_EQ(Hearts(), KTHeartsUI::heartsRequiredForGift) << "what was lost with the app mustn't cost anything";

    GoTo("Home", 30);
    choose();
    EXPECT_EQ(GiftsLeft(), gifts - 1);
    Frame::Advance(200);
    Check("a gift has come home");
    OpenAgain();
    EXPECT_EQ(GiftsLeft(), gifts - 1);
    EXPECT_EQ(Hearts(), 0);

    GoTo("Home", 30);
    KTSaveManager::Instance()->commonData.SetHearts(KTHeartsUI::heartsRequiredForGift);
    choose();
    {
        LogCapture quiet;
        FailingDisk full(KTGameManager::SharedFolder(), 1, 1);
        Device::ReportPause(true);
        Device::ReportPause(false);
        Frame::Advance(5);
        testing::TestPartResultArray refusals;  // errors about the full disk, which are expected
        testing::ScopedFakeTestPartResultReporter listening(&refusals);
        CheckLog("a full disk");
    }
    EXPECT_EQ(GiftsLeft(), gifts - 2);
    EXPECT_EQ(Hearts(), 0) << "on a full disk, too";
    OpenAgain(true);
    EXPECT_EQ(GiftsLeft(), gifts - 1);
    EXPECT_EQ(Hearts(), KTHeartsUI::heartsRequiredForGift) << "the town was never saved with it";
}

TEST_F(TourOfInterface, AllGiftsAreWonOneAfterTheOther) {
    rooms = {"Home", "HamsterTank", "Playroom", "Kitchen", "Aquarium"};
    const std::string bubble = "Gift canvas/Shade/Bubble(Clone)";
    OpenAgain(true);
    for (size_t left = GiftsLeft(); left > 0; --left) {
        GoTo("Home", 30);
        KTSaveManager::Instance()->commonData.SetHearts(KTHeartsUI::heartsRequiredForGift);
        Wait(1);
        Tap(At("Camera/Hearts bar/Button")->transform->Position());
        Wait(1);
        TapWidget(bubble);
        Wait(2);
        auto gifts = GameObject::FindAll<KTGiftItem>();
        ASSERT_EQ(gifts.size(), 1u);
        auto gift = gifts[0]->Get<KTDraggableObject>();
        EXPECT_LT(Distance(gift->WorldPosition(), At(bubble)->transform->Position()), 0.7f)
            << gift->GetName() << " stays in its bubble";
        TapWidget(bubble);
        ASSERT_EQ(GiftsLeft(), left - 1);
        Wait(2);  // some presents fly to their place first
        EXPECT_TRUE(Reach(gift.get())) << gift->GetName();
        EXPECT_EQ(At("OverlayCanvas")->Get<Canvas>()->Enabled(), Room() != "HamsterTank" && Room() != "Aquarium");
    }
}

TEST_F(TourOfInterface, EveryDayBringsAPresent) {
    rooms = {"Home", "Playroom", "HamsterTank", "Screening hall"};
    KTSaveManager::Instance()->dailyGifts = {.currentWeekDay = 1};
    KTSaveManager::Instance()->Save();
    OpenAgain(true);  // the first day is over, because its present comes only after two minutes
    struct {
        const char *room, *present;
    } days[] = {{"Home", nullptr},  {"Playroom", "unicorn"}, {"HamsterTank", "Hamster's friend"},
                {"Home", "guitar"}, {"Playroom", "robot"},   {"Screening hall", "Golden rocket"}};
    auto* guests = GameObject::Create("Toy of the same number", At("Home/Things/Floor")->transform);
    guests->hideFlags |= GameObject::DontSave;
    guests->Add<KTIdentifier>()->ID = GameObject::FindAny<KTDayReward>(Inactive::Include)->gifts.at(2).item.ID();
    auto& progress = KTSaveManager::Instance()->dailyGifts;
    auto expectSeen = [](const std::string& room, const std::string& present) {
        auto* thing = GameObject::Find(room + "/Things/Floor/" + present);
        ASSERT_TRUE(thing) << present;
        EXPECT_TRUE(Reach(thing->Get<KTDraggableObject>())) << present;
    };
    for (int day = 1; auto& [room, present] : days) {
        GoTo("Home", 30);
        progress = {.currentWeekDay = day, .lastYearDay = 1};
        GoTo("Playroom", 0);
        if (day == 1) {
            auto* monkey = At("Playroom/Things/Floor/Monkey")->Get<KTDraggableObject>().get();
            Show(monkey);
            Press(*Reach(monkey));
            Move(Finger() + Vector2(0, 1), 6);
            Wait(3);
            EXPECT_TRUE(monkey->IsMoving()) << "a present waits for a free finger";
            Release();
        }
        Wait(2);
        KTSaveManager::Instance()->commonData.SetHearts(KTHeartsUI::heartsRequiredForGift);
        Tap(At("Camera/Hearts bar/Button")->transform->Position());  // mustn't open the gifts over the present
        TapWidget("Day canvas/Days of presents/Collect");
        Wait(present ? 2 : 5);
        EXPECT_EQ(progress.currentWeekDay, ++day);
        if (!present) continue;  // this day brings hearts instead
        EXPECT_EQ(Room(), room);
        expectSeen(room, present);
    }
    GoTo("Home", 30);
    Wait(2);
    EXPECT_EQ(progress.currentWeekDay, 7) << "one a day";
    Check("a week of presents");
    for (bool isKilled : {true, false}) {  // the days are over, so all their presents must be there
        OpenAgain(isKilled);
        for (auto& [room, present] : days) {
            if (!present) continue;
            Show(At(std::string(room) + "/Things/Floor/" + present)->transform);
            expectSeen(room, present);
        }
    }
}

TEST_F(TourOfInterface, TheWayHomeAndBackLosesNobody) {
    auto* boy = At("Home/Things/Floor/Grandson")->Get<KTDraggableObject>().get();
    Show(boy);
    Press(*Reach(boy));
    Move(Finger() + Vector2(2, 1), 6);
    auto* button = static_cast<RectTransform*>(At("OverlayCanvas/Home")->transform);
    const Vector2 place = Canvas::Of(button)->Eye()->WorldToScreen(button->WorldRect().Center());
    Input::Press(1, place);
    Frame::Advance(2);
    Input::Release(1);
    Frame::Advance(15);
    EXPECT_EQ(Room(), "Start");
    EXPECT_FALSE(boy->IsMoving());
    Release();
    const Vector2 fell = boy->WorldPosition();

    Frame::Advance(60);  // until the play button is there
    Tap(At("Start/Ground/Play")->transform->Position());
    Frame::Advance(30);
    EXPECT_EQ(Room(), "Home");
    EXPECT_LT(Distance(boy->WorldPosition(), fell), 0.1f);
    EXPECT_TRUE(boy->transform->IsBelow(At("Home/Things")->transform));
    Check("the way home");
}

TEST_F(TourOfInterface, PeopleRideInCars) {
    rooms = {"Street", "Studio", "GPS"};  // cars arrive in the first room
    OpenAgain(true);
    GoTo("Street", At("Street")->transform->Position().x - 20);
    Frame::Advance(30);
    auto* father = At("Street/Things/Floor/Father")->Get<KTDraggableObject>().get();
    Ref<GPSMapCar> car = At("GPS/Things/Convertible")->Get<GPSMapCar>();
    auto guitar = At("Studio/Things/Floor/Guitar")->Get<KTEInstrument>();
    father->Get<KTECharacterController>()->socketData.accesory->Receive(guitar->Draggable());
    EXPECT_TRUE(guitar->isPlaying);
    Carry(father, At("GPS/Things/Convertible/Seat")->Get<Collider2D>()->GetBounds().center);
    EXPECT_TRUE(father->transform->IsBelow(car->transform));
    EXPECT_FALSE(guitar->isPlaying) << "instruments are silent in cars";
    Device::ReportPause(true);
    Device::ReportPause(false);
    GoTo("Street", At("Street")->transform->Position().x - 20);
    Frame::Advance(30);  // the map's room is read again, in case another app has changed it
    car = At("GPS/Things/Convertible")->Get<GPSMapCar>();
    EXPECT_TRUE(father->transform->IsBelow(car->transform)) << "the app was put aside for a moment";

    auto call = [](int seconds) {
        TapWidget("OverlayCanvas/Cars/Row/Car(Clone)");
        Frame::Advance(seconds * 30);
    };
    TapWidget("OverlayCanvas/Cars");
    Frame::Advance(30);
    call(8);
    EXPECT_FALSE(car->IsVisible());
    EXPECT_FALSE(father->transform->IsBelow(car->transform)) << "out of sight he waits in the strip";
    Check("the car has left");
    call(8);
    EXPECT_TRUE(car->IsVisible());
    EXPECT_TRUE(father->transform->IsBelow(car->transform));
    Check("the car is back");
    EXPECT_FALSE(guitar->isPlaying);
    Carry(father, Vector2(-2, 1) + Vector2(At("Street")->transform->Position()));
    EXPECT_TRUE(guitar->isPlaying);
    Carry(father, At("GPS/Things/Convertible/Seat")->Get<Collider2D>()->GetBounds().center);
    OpenAgain();
    EXPECT_TRUE(GameObject::Find("GPS/Things/Convertible/Seat/Father"));
    Check("a restart");

    auto callInStreet = [&](int seconds) {
        GoTo("Street", At("Street")->transform->Position().x - 20);
        Frame::Advance(30);
        TapWidget("OverlayCanvas/Cars");
        Frame::Advance(30);
        call(seconds);
    };
    callInStreet(1);
    OpenAgain();
    EXPECT_FALSE(At("GPS/Things/Convertible")->Get<GPSMapCar>()->IsVisible()) << "it was on its way out";
    callInStreet(8);
    EXPECT_TRUE(GameObject::Find("GPS/Things/Convertible/Seat/Father"));
    Check("a restart on the way");
}

}  // namespace
