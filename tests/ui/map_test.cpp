/*
 * Plays with the map and the cars of the street as a finger does, and checks what outlasts
 * leaving, saving and reading again. The fixture opens the street, calls the red car and shows the
 * map, so tests about the street begin by leaving the map. A path names a thing together with its
 * holders, which is why finding a path also proves who sits where. OpenAgain and the Load of
 * KTSharing put the saved state to the test, the latter in the midst of play.
 */
#include "core/persistence/sharing.h"
#include "engine/device/device.h"
#include "engine/draw/text_mesh.h"
#include "engine/files/files.h"
#include "engine/ui/canvas.h"
#include "heard.h"
#include "map/car_fittings.h"
#include "map/map_button.h"
#include "red_car.h"
#include "shell/map_data.h"
#include "visit.h"

// Children play with the map while other things happen.

namespace {

struct MapTest : Visit {
    void SetUp() override {
        // An executable script that does nothing takes the place of the farm's app. It is there
        // before the street opens, so that the map can find it from the start.
        auto farm = Folders::Shared() / "apps/toy.farm";
        std::filesystem::create_directories(farm.parent_path());
        ReplaceFile(farm, "#!/bin/sh\n");
        std::filesystem::permissions(farm, std::filesystem::perms::owner_all);
        Open("Street", {"GPS"});
        CallRedCar();
        ShowMap();
    }

    // Needs an active car, because the button to the map is gone without one.
    static void ShowMap() {
        Touch("To the map");
        Wait(1);
    }

    static void DrawWayToFarm() {
        Tap(Visit::Middle("GPS/Things/Map/Toy farm"));
        WaitUntilThere("GPS/Things/Go", 30);
        EXPECT_TRUE(IsThere("GPS/Things/Map/Dashes(Clone)"));
    }

    // Checks on the way out that the street and its buttons are back, so a test that leaves the
    // map checks this too.
    static void Leave() {
        Tap(Visit::Middle("GPS/Things/Exit"));
        Wait(1);
        EXPECT_EQ(Room(), "Street");
        EXPECT_TRUE(At("OverlayCanvas")->Get<Canvas>()->Enabled()) << "the buttons are back";
    }
};

TEST_F(MapTest, ADriveEndsWithTheRoom) {
    DrawWayToFarm();
    auto* car = At("GPS/Things/Map/Car")->transform;
    // An unusual size shows whether the drive overwrites it. The check below takes the absolute
    // value, so a mirrored car passes too.
    car->SetLocalScale({0.5f, 0.5f, 1});
    Tap(Visit::Middle("GPS/Things/Go"));
    Wait(0.3f);
    EXPECT_EQ(std::abs(car->LocalScale().y), 0.5f) << "it keeps its size";
    Leave();
    ShowMap();
    EXPECT_FALSE(IsThere("GPS/Things/Map/Dashes(Clone)"));
    EXPECT_EQ(Place("GPS/Things/Map/Car"), Place("GPS/Things/Map/Town")) << "back where it began";
}

TEST_F(MapTest, TheListOfTownsLeadsThereToo) {
    Tap(Visit::Middle("GPS/Things/Towns"));
    Wait(0.5f);
    Tap(Visit::Middle("GPS/Things/Towns/Page/Entries/farm"));
    WaitUntilThere("GPS/Things/Go", 30);
}

TEST_F(MapTest, ATapOnOrBesideTheCastleLeadsThere) {
    Leave();
    std::filesystem::copy(Folders::Shared() / "apps/toy.farm", Folders::Shared() / "apps/toy.castle");
    Vector2 middle = Place("GPS/Things/Scroller");
    for (float beside : {0.f, -1.f}) {
        ShowMap();
        Press(middle + Vector2(6, 0));
        Move(middle - Vector2(6, 0), 20);
        Release();  // at the map's other end
        Wait(2);
        Tap(Place("Whole") + Vector2(0, beside));
        Wait(1);
        EXPECT_TRUE(IsThere("GPS/Things/Map/Dashes(Clone)")) << beside;
        // Leaving drops the way, so the dashes of the second round can only come from the second
        // tap.
        Leave();
    }
}

TEST_F(MapTest, AWayIsNotSaved) {
    DrawWayToFarm();
    OpenAgain();
    ShowMap();
    EXPECT_FALSE(IsThere("GPS/Things/Map/Dashes(Clone)"));
}

TEST_F(MapTest, TheButtonsComeBackWhenTheMapIsReadAgain) {
    OpenAgain();
    ShowMap();
    MapDataManager::Instance = nullptr;  // now no store offers the beach
    KTSharing::Instance()->Load();
    Wait(1);
    EXPECT_FALSE(At("OverlayCanvas")->Get<Canvas>()->Enabled());
    EXPECT_FALSE(At("GPS/Things/Map/Toy beach")->Within<TextMesh>()->Enabled());
    // The buttons were still off after the reading, because the map stayed open. Leave checks that
    // they can come back nevertheless.
    Leave();
}

// The map is also read when nobody has saved. That happens when another app was started but didn't open, or when the
// disk refused the first save.
TEST_F(MapTest, PassengersDoNotGoWithIt) {
    Leave();
    auto father = Take("Things/Floor/Father");
    Vector2 seat = At("GPS/Things/Convertible/Seat")->Get<Collider2D>()->GetBounds().center;
    // Aims so that Father's middle, not his own position, comes onto the seat. If his middle is
    // 1.5 above his position and the seat is at height 2, he is carried to 0.5.
    CarryTo(seat - Tour::Middle(father) + father->WorldPosition());
    Drop();
    OpenAgain();
    ShowMap();
    KTSharing::Instance()->Load();
    UseAnotherApp();  // before Father sits again
    Wait(1);
    Leave();
    EXPECT_TRUE(IsThere("GPS/Things/Convertible/Seat/Father"));
}

TEST_F(MapTest, WhoIsTakenBeforeHeSitsAgainStaysInTheHand) {
    Leave();
    Put("Things/Floor/Boy", "GPS/Things/Convertible/Seat");
    OpenAgain();
    auto boy = At<KTDraggableObject>("GPS/Things/Convertible/Seat/Boy");
    Show(boy.get());
    // Taken before the load, so that the finger comes down where the boy was seen. The press then
    // follows the load with no wait between them.
    Vector2 head = *TouchPlaceOf(boy.get());
    KTSharing::Instance()->Load();  // the load comes late, because a sibling app was busy
    Press(head);
    EXPECT_TRUE(boy->IsMoving());
    Move(head + Vector2(3, 1), 12);
    Release();
    Wait(1);
    Check("taking somebody out of a car that was just read again");
}

TEST_F(MapTest, ABabyStaysInTheArmsOfWhoRides) {
    Open("Street", {"GPS", "Bathroom"});
    // This path leads to the baby only while Father sits in the car and holds the baby in his left
    // hand.
    std::string baby = "GPS/Things/Convertible/Seat/Father/Pictures/Left hand/Baby";
    Put("Bathroom/Things/Changing table/Surface/Baby", "Things/Floor/Father/Pictures/Left hand");
    CallRedCar();
    Put("Things/Floor/Father", "GPS/Things/Convertible/Seat");
    EXPECT_GT(Place(baby).y, 100) << "unseen in the car";
    for (std::string room : {"Bathroom", "Street"}) {
        GoTo(room, Place(room).x);
        Wait(3);
    }
    Check("a look at another room");
    Put("GPS/Things/Convertible/Seat/Father", Place("Things/Floor/Boy") + Vector2(2, 0));
    Wait(1);
    EXPECT_LT(Distance(Place("Things/Floor/Father/Pictures/Left hand/Baby"), Place("Things/Floor/Father")), 2);
}

TEST_F(MapTest, WhoSharesABenchSitsThereAgain) {
    Leave();
    float family = Place("Things/Floor/Father").x;
    auto bus = At<GPSMapCar>("GPS/Things/Bus");
    GoTo("Street", Place("Street").x);  // where the bus will stop
    bus->HideOtherVisibleCars();
    bus->ShowCar();
    Wait(8);
    Touch("GPS/Things/Bus/Door");
    Wait(2);
    for (std::string who : {"Father", "Boy"}) {
        GoTo("Street", family);  // people out of view wait in the strip
        Wait(0.5f);
        Put("Things/Floor/" + who, "GPS/Things/Bus/Bench");
    }
    // The first round checks the seating itself, the second what was saved. Without the first,
    // somebody who missed the bench would look like a loss in saving.
    for (bool isAgain : {false, true}) {
        if (isAgain) OpenAgain();
        for (std::string who : {"Father", "Boy"}) EXPECT_TRUE(IsThere("GPS/Things/Bus/Bench/" + who)) << who << isAgain;
    }
    auto door = At<GPSMapCarSlidingDoor>("GPS/Things/Bus/Door");
    // Both sides must agree. A door that stands open but counts as shut would need two taps to
    // close.
    EXPECT_EQ(door->isOpen, door->LocalPosition() == door->openedPosition) << "one tap moves it";
}

TEST_F(MapTest, NoCarSendsHomeWhoWasPutIntoTheMenuStrip) {
    Leave();
    Show(FindThing("Father"));
    auto carryFather = [](float y) {
        for (auto* button : {"OverlayCanvas/People", "OverlayCanvas/People/Row/Men"}) {
            TapWidget(button);
            Wait(1);
        }
        Press(*TouchPlaceOf(FindThing("Father")));
        // Keeps the finger's x and changes only the height: -1.5 lies within the strip, 4 in the
        // street above it.
        Move({Finger().x, y}, 10);
        Release();
    };
    carryFather(-1.5f);
    for (int day = 0; day < 2; ++day) {
        OpenAgain();
        Wait(2);
        EXPECT_EQ(RoomOf(FindThing("Father")), "") << "he stands in the street again";
    }
    carryFather(4);
    EXPECT_EQ(RoomOf(FindThing("Father")), "Street");
}

TEST_F(MapTest, EverybodyLooksOutOfTheWindow) {
    constexpr float kSill = 1.8f, kForehead = 2.8f;  // heights above the road
    Leave();
    float family = Place("Things/Floor/Father").x;
    for (std::string name : {"GPS/Things/Bus", "GPS/Things/Fire engine"}) {
        auto car = At<GPSMapCar>(name);
        GoTo("Street", Place("Street").x);
        car->HideOtherVisibleCars();
        car->ShowCar();
        Wait(8);
        for (std::string who : {"Father", "Boy"}) {
            GoTo("Street", family);
            Wait(0.5f);
            Put("Things/Floor/" + who, name + "/Seat");
            std::string face = name + "/Seat/" + who + "/Pictures/Head/Face/";
            // Height of a part's middle above the car's own position. A mouth at 2 and eyes at 2.5
            // pass, while a mouth at 1.5 would be below the sill.
            auto height = [&](const std::string& part) {
                return At<SpriteRenderer>(face + part)->GetBounds().center.y - Place(name).y;
            };
            EXPECT_GT(height("Mouth/Mouth"), kSill) << who << " in " << name;
            EXPECT_LT(height("Eyes/Open"), kForehead) << who << " in " << name;
            // The next car looks for him on the street's floor again, so he has to leave this one.
            Put(name + "/Seat/" + who, Vector2(family, 0.8f));
        }
    }
}

TEST_F(MapTest, TheFireEngineKeepsItsHelmetAndItsSiren) {
    Leave();
    std::string engine = "GPS/Things/Fire engine/", locker = engine + "Locker", helmet = locker + "/Shelf/fire_helmet";
    At<GPSMapCar>("GPS/Things/Fire engine")->ShowCar();
    Wait(1);
    EXPECT_TRUE(IsHeard("car_drives")) << "it is still on its way";
    Wait(5);
    EXPECT_FALSE(IsHeard("car_drives"));
    EXPECT_FALSE(TouchPlaceOf(At<KTDraggableObject>(helmet))) << "behind the shut door";
    Touch(locker);
    Wait(1);
    // A reference, because the path changes with the holder. The way back into the locker starts
    // from the new path.
    Ref<GameObject> taken = At(helmet);
    Put(helmet, Place("GPS/Things/Fire engine") + Vector2(4, 0.5f));
    ASSERT_FALSE(GameObject::Find(helmet));
    At("Things/Floor/Boy")->SetActive(false);  // because his head is in the way
    Put(taken->Path(), locker + "/Shelf");
    EXPECT_TRUE(IsThere(helmet));
    Touch(engine + "Siren");
    Wait(1);
    EXPECT_TRUE(IsThere(engine + "Siren/Blue") || IsThere(engine + "Siren/Orange"));
    At<GPSMapCar>("GPS/Things/Fire engine")->HideCar();
    Wait(10);
    EXPECT_FALSE(IsThere(engine + "Siren/Blue") || IsThere(engine + "Siren/Orange")) << "nobody could end it";
}

TEST_F(MapTest, AnOpenLockerClosesForTheDrive) {
    Leave();
    std::string engine = "GPS/Things/Fire engine", locker = engine + "/Locker";
    At<GPSMapCar>(engine)->ShowCar();
    Wait(8);
    Touch(locker);
    Wait(1);
    // The open door has to outlast saving and reading, and the shelf must then be within reach
    // without another tap.
    OpenAgain();
    Wait(1);
    EXPECT_TRUE(IsThere(locker + "/Open"));
    EXPECT_TRUE(At<Rigidbody2D>(locker + "/Shelf")->Simulated()) << "a finger reaches the helmet";
    At<GPSMapCar>(engine)->HideCar();
    Wait(2);
    EXPECT_TRUE(IsThere(locker + "/Closed"));
}

// As a button or an animation does it.
TEST_F(MapTest, CarsCanBeCalledAndSentAwayByName) {
    Leave();
    ASSERT_TRUE(IsThere("To the map"));
    GameObject::FindAny<GPSLayout>()->SendMessage("HideActiveCar");
    Wait(1);
    EXPECT_FALSE(IsThere("To the map")) << "no car drives there";
    auto engine = At<GPSMapCar>("GPS/Things/Fire engine");
    engine->SendMessage("ShowCar");
    Wait(1);
    EXPECT_TRUE(engine->IsVisible());
    engine->SendMessage("HideInstantly");
    // As long as other tests give a car to arrive, so a drive that secretly went on would have
    // shown by now.
    Wait(8);
    EXPECT_FALSE(engine->IsVisible() || IsThere("To the map"));
    EXPECT_FALSE(IsHeard("car_drives"));
}

TEST_F(MapTest, ASecondFingerDoesNotThrowIt) {
    auto* map = At("GPS/Things/Map")->transform;
    Vector2 middle = At("GPS")->transform->Position() + Vector3(0, 5);
    Vector2 before = map->Position();
    // Neither finger moves, so the map must not either. If it followed the mean of the fingers,
    // 0.5 for -3 and 4, lifting the second would move it by 3.5 units.
    Press(middle + Vector2(-3, 0), 0);
    Press(middle + Vector2(4, 0), 1);
    for (int i = 0; i < 5; ++i) Frame::Advance();
    Release(1);
    Frame::Advance(3);
    Release(0);
    Wait(1);
    EXPECT_EQ(Vector2(map->Position()), before);
}

}  // namespace
