/*
 * Plays through a garage of four rooms (showroom, street, workshop and wash) with simulated
 * fingers, and then reads the state of the cars and machines. A test opens either the finished
 * rooms or a small scene written as JSON on the spot, acts by touching, carrying and waiting, and
 * checks components or object paths. Cars are looked up by colour or name in the open scene, so a
 * scene has to be open before a helper asks for one. Many tests reopen the scene halfway, often
 * while something is still moving, to check that the state outlives a restart. The last two tests
 * build cars from bare components and check that the machines cope with those too.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/garden/seed_hole.h"
#include "engine/draw/text_mesh.h"
#include "heard.h"
#include "locations/garage/entrance.h"
#include "locations/garage/wash.h"
#include "locations/garage/wheel.h"
#include "ui/gifts.h"
#include "visit.h"

namespace {

// The helpers that find cars are static, so that lambdas without a capture can call them inside
// WaitUntil.
struct GarageTest : Visit {
    static inline const std::string kCar = "Car street/Things/Floor/Orange car";

    // The list names all four rooms, the first one included, because cars move between rooms and
    // the tests look into rooms that aren't on the screen.
    void OpenGarage(const std::string& first) {
        OpenFirst(first, {"Car showroom", "Car street", "Car workshop", "Car wash"});
    }

    // Goes back to the showroom first, because the choice before may have taken the camera to the
    // street. The wait leaves time for the chosen car to get there.
    static void ChooseCar() {
        Show("Car showroom");
        Touch("Car showroom/Things/Console/Choose");
        Wait(3);
    }

    // The part is a path below the car, such as "Tests/OilTestCol". The result of FindChild isn't
    // checked, so the car must have that part.
    static Vector2 PartOf(const KTCGarageCarTire& car, const char* part) {
        return car.transform->FindChild(part)->Position();
    }

    // The car must stand in the workshop, with that room on the screen. A failed ASSERT leaves
    // only this helper and the calling test goes on, so callers check the oil again themselves.
    static void TestAndFillOil(const std::string& color) {
        std::string top = "Car workshop/Things/Counter/Top";
        Take(top + "/Tester");
        CarryTo(PartOf(Car(color), "Tests/OilTestCol") - Vector2(0, 0.7f));
        Wait(0.2f);
        // Read while the tester is still in the hand, before it goes back to the counter.
        EXPECT_TRUE(Car(color).Get<KTCGarageCarRepairTool>()->oilFunel->GetSprite()) << "it leaves a hint";
        CarryTo(top);
        Drop();
        // The funnel has to stand in the car before the can is poured; the can is then held above
        // it for six seconds.
        Put(top + "/Oil funnel", PartOf(Car(color), "Oil"));
        ASSERT_TRUE(Car(color).oil->Socket()->Count()) << "the funnel stands in the car";
        Take(top + "/Oil can");
        CarryTo(PartOf(Car(color), "Oil") + Vector2(0, 0.5f));
        Wait(6);
        Drop();
        EXPECT_TRUE(Car(color).oil->oil);
    }

    // Inactive cars count, because tests also ask for cars that must not be on the street. It
    // throws instead of returning null, so the reference can be used at once. Tests call it again
    // after OpenAgain instead of keeping a reference from before.
    static KTCGarageCarTire& Car(const std::string& color = "Orange") {
        for (auto* car : GameObject::FindAll<KTCGarageCarTire>(Inactive::Include))
            if (car->GetName() == color + " car") return *car;
        throw std::runtime_error("there is no such car");
    }

    // Pulls the car along the lane by its bonnet.
    static void Drive(KTCGarageCarTire& car, float to, float height = 0.5f, float gripAt = -1.9f) {
        // Both the target and X are measured from the middle of the street. The grip is added to
        // the target as well, so that the car and not the finger ends at "to": with to = 4, a grip
        // of -1.9 and scale 1, the finger stops at 2.1 and the car at 4.
        Vector2 middle = At("Car street")->transform->Position();
        // Scaled by the car's width, so that the finger meets the same part of a larger, smaller
        // or mirrored car.
        Vector2 grip(gripAt * car.Scale().x, 0.75f);
        Press(car.WorldPosition() + grip);
        Move(middle + Vector2(to, height) + grip, 30);
        Wait(1.5f);
        Release();
        Wait(0.2f);
    }

    // Waits for the camera, because the callers go on to touch things in that room.
    static void Show(const std::string& room) {
        KTCameraManager::Instance()->GoToRoom(room, 0.5f);
        Wait(1.5f);
    }

    // Expects the garage to be open with the orange car on the street. The order matters: the wash
    // is emptied first, then the muddy car is pulled aside to -3 and higher up the lane, and only
    // then does the orange car take the place at the wash door, at 7.3.
    static void DriveIntoTheWash() {
        Show("Car wash");
        Touch("Car wash/Things/Out");  // a car is still in the wash
        Wait(2);
        Drive(Car("Muddy"), -3, 1.2f);
        Drive(Car(), 7.3f);
        Touch("Car street/Things/Wash door/Go");
        Wait(2.5f);
    }

    // Relative to the middle of the street, so the numbers in the tests don't depend on where the
    // room lies in the world. It is the same scale as the target of Drive.
    static float X(const KTCGarageCarTire& car) {
        return car.WorldPosition().x - At("Car street")->transform->Position().x;
    }
};

TEST_F(GarageTest, AChosenCarWaitsOnTheStreet) {
    OpenGarage("Car showroom");
    // One step up brings yellow onto the podium. Once yellow is sold, red takes its place, and the
    // next step up brings sky.
    Touch("Things/Console/Up");
    Wait(2);
    Touch("Things/Console/Choose");
    WaitUntil([] { return Room() == "Car street"; }, 3);
    EXPECT_TRUE(Car("Yellow").Active());
    OpenAgain();
    EXPECT_TRUE(Car("Yellow").Active());
    // Red is the next car on offer. It mustn't be on the street just because the podium has moved
    // on to it.
    EXPECT_FALSE(Car("Red").Active());
    Show("Car showroom");
    EXPECT_TRUE(IsThere("Car showroom/Things/Podium/Cars/Red"));
    EXPECT_FALSE(IsThere("Car showroom/Things/Podium/Cars/Yellow"));
    Touch("Car showroom/Things/Console/Up");
    Wait(2);
    // Nothing was bought after this step, so the position of the podium has to be saved by itself.
    OpenAgain();
    EXPECT_TRUE(IsThere("Car showroom/Things/Podium/Cars/Sky")) << "still on the podium";
}

// The fourth choice fetches a car out of the wash that was chosen before.
TEST_F(GarageTest, TheShopNeverRunsOutOfCars) {
    OpenGarage("Car showroom");
    // Starting from yellow, the three choices that follow take yellow, red and sky, the first two
    // with a restart between them.
    Touch("Things/Console/Up");
    Wait(2);
    ChooseCar();
    OpenAgain();
    ChooseCar();
    ChooseCar();
    EXPECT_TRUE(Car("Red").Active() && Car("Sky").Active());
    std::set<int> places;
    // Sorts the cars into places two units wide. Cars at -2.2 and -1.8 both give -1, so the set
    // would hold fewer than four numbers.
    for (auto* color : {"Yellow", "Red", "Sky", "Orange"}) places.insert(int(std::round(X(Car(color)) / 2)));
    EXPECT_EQ(places.size(), 4) << "none stands on another";
    Show("Car wash");
    // Sends out the car that stands in the wash from the start, so that red can have the place.
    Touch("Car wash/Things/Out");
    Wait(2);
    // StandAt moves the car and gives it a parent; SetPlace tells it which room it is in. Both are
    // needed for a car that didn't drive in by itself.
    Car("Red").StandAt(At("Car wash/Things/Car place")->transform->Position(),
                       At("Car wash/Things/Car place")->transform);
    Car("Red").SetPlace(KTCGarageCarTire::CarWash);
    OpenAgain();
    EXPECT_TRUE(IsThere("Car showroom/Things/Podium/Cars/Red/Model"));
    ChooseCar();
    EXPECT_EQ(Room(), "Car street");
    EXPECT_FALSE(Car("Red").inCarWash);
    // The wash door is at the right end of the street. Red has to stand clear of it, or the door
    // wouldn't show that it is free.
    EXPECT_LT(X(Car("Red")), 7.1f);
    EXPECT_TRUE(IsThere("Car street/Things/Wash door/Free"));

    std::string platform = "Car workshop/Things/Lift/Platform";
    // Measured before the lift moves, since the end of the test expects exactly this height again.
    float low = Place(platform).y;
    Car("Sky").StandAt(Place(platform + "/Place"), At(platform + "/Place")->transform);
    Car("Sky").SetPlace(KTCGarageCarTire::Garage);
    Show("Car workshop");
    Touch("Car workshop/Things/Lift/Lever");
    WaitUntil([&] { return Place(platform).y > low; }, 1);
    // After red it is sky's turn, and sky now stands on the raised lift.
    ChooseCar();
    EXPECT_FALSE(Car("Sky").inGarage);
    EXPECT_EQ(Place(platform).y, low) << "it comes down when its car was fetched";
}

TEST_F(GarageTest, ANewCarLeavesItsHolder) {
    // Runs once with a complete car and once with a bare object that has nothing but an
    // identifier, so the shop mustn't rely on the parts of a real car.
    for (std::string car : {R"("use": "garage/Car")", R"("KTIdentifier": {})"}) {
        Open(R"({"name": "Holder", "at": [-35, -8.7], "active": false, "KTIdentifier": {},
             "children": [{)" +
                 car + R"(, "name": "New car"}]},
            {"use": "garage/SlidingDoor", "name": "Door", "at": [7, 2]}, {"name": "Way out", "at": [5, 2]},
            {"use": "Button", "name": "Up", "at": [-4, 4]}, {"use": "Button", "name": "Down", "at": [-2, 4]},
            {"use": "Button", "name": "Choose", "at": [0, 4]}, {"name": "Screen"},
            {"name": "Offer", "at": [3, 2], "KTIdentifier": {}, "children": [{"name": "Model", "KTIdentifier": {}}],
             "KTCGarageCarInShop": {
                "realCar": "../Holder/New car", "carPreview": "Model", "carOnScreen": "../Screen"}},
            {"name": "Console",
             "KTCGarageCarScroller": {
                "scrollableCarList": ["../Offer"], "SalonDoor": {"target": "../Door"}, "parentTransform": "../Way out",
                "upButton": "../Up", "downButton": "../Down", "selectButton": "../Choose", "refills": true}})",
             {"Car street", "Car workshop", "Car wash", "Car showroom"});
        Touch("Choose");
        Wait(3);
        // The holder is inactive, so the car can only be seen once it has been taken out of it.
        ASSERT_TRUE(IsThere("New car"));
        // Neither the -35 of the holder nor the 5 of the way out: the car ends in the middle.
        EXPECT_NEAR(Place("New car").x, 0, 0.01f);
        // The list has a single offer and "refills" is set, so the model returns after it was
        // sold.
        EXPECT_TRUE(IsThere("Offer/Model")) << "the last car is on offer again";
    }
}

// The car isn't a child of the platform, it merely stands in the same place. The lift knows it
// through its "car" field alone and has to raise it by 0.7.
TEST_F(GarageTest, ALiftLiftsTheCarThatItNames) {
    Open(R"({"use": "garage/Car", "name": "New car", "at": [0, 2], "KTIdentifier": {}},
            {"use": "garage/Lift", "name": "Lift", "at": [0, 2], "KTIdentifier": {},
             "KTCGaragePullUpMachine": {"machine": "Platform", "rlewer": {"target": "Lever"}, "car": "../New car"}})",
         {"Car street", "Car workshop", "Car wash", "Car showroom"});
    float low = Car("New").WorldPosition().y;
    Touch("Lift/Lever");
    Wait(1);
    EXPECT_NEAR(Car("New").WorldPosition().y, low + 0.7f, 0.01f);
}

TEST_F(GarageTest, ACanGoesToTheMouthOfItsFunnel) {
    Open(R"({"use": "Place", "name": "Fuel", "at": [2, 1], "takes": "Garage\\FuelFunnel",
             "children": [{"use": "garage/Funnel", "name": "Fuel funnel"}]},
            {"use": "garage/FuelCan", "name": "Can", "at": [-2, 1], "KTCGarageGasContainer": {"staysInHand": false}})");
    std::string mouth = "Fuel/Fuel funnel/Mouth";
    Take("Can");
    // The finger stops 0.4 to the right and then 0.4 to the left of the mouth. The can must be
    // within 0.05 of it both times, so it is drawn there and doesn't just follow the finger.
    for (float aside : {0.4f, -0.4f}) {
        CarryTo(Middle(mouth) + Vector2(aside, 0));
        Wait(0.3f);
        EXPECT_NEAR(Place("Can").x, Place(mouth).x, 0.05f);
    }
    // Two units away is out of reach of the mouth, so the can has to let go of it.
    CarryTo(Middle(mouth) + Vector2(-2, 0));
    EXPECT_LT(Place("Can").x, Place(mouth).x - 1) << "it follows the finger again";
    Drop();
}

TEST_F(GarageTest, ACarIsDrivenByItsDoorWhichATapOpens) {
    OpenGarage("Car street");
    // Grips the car near its middle, where the door is, instead of at the bonnet. Pulling there
    // has to move the car and leave the door shut; only a tap opens it.
    constexpr float kDoor = 0.02f;
    Drive(Car(), 4, 0.5f, kDoor);
    EXPECT_NEAR(X(Car()), 4, 0.3f);
    std::string door = kCar + "/Door", open = door + "/Open";
    EXPECT_FALSE(IsThere(open));
    Touch(door);
    WaitUntilThere(open, 0.5f);
    OpenAgain();
    EXPECT_TRUE(IsThere(open));
}

// Content may begin with a broken car whose collider is switched off.
TEST_F(GarageTest, ABrokenCarCanBeDrivenOnceItIsMended) {
    OpenGarage("Car street");
    auto wheel = Car().wheelSocket1->Within<KTCGarageCarWheel>();
    wheel->Deflate();
    // Switched off by hand while the wheel is flat. It must still be off after the wait, and come
    // back by itself once the wheel is inflated, or Drive couldn't grip the car.
    Car().Get<Collider2D>()->SetEnabled(false);
    Wait(0.2f);
    EXPECT_FALSE(Car().Get<Collider2D>()->Enabled());
    wheel->Inflate();
    Wait(0.2f);
    Drive(Car(), 4);
    EXPECT_NEAR(X(Car()), 4, 0.3f);
}

TEST_F(GarageTest, AnArrowThatIsSwitchedOffWaitsForTheNextCar) {
    OpenGarage("Car street");
    std::string door = "Things/Garage door/Go", arrow = door + "/Arrow";
    Drive(Car(), 2.4f);
    ASSERT_TRUE(IsThere(arrow));
    // The car still stands at the door, so the arrow has to stay away although there is a car to
    // let in. Driving off to 6 and back to 2.4 counts as a new arrival.
    At(door)->Get<KTCGarageEntranceButton>()->TurnButtonOff();
    Wait(0.5f);
    EXPECT_FALSE(IsThere(arrow));
    Drive(Car(), 6);
    Drive(Car(), 2.4f);
    EXPECT_TRUE(IsThere(arrow));
}

TEST_F(GarageTest, ASpongeCleansACarWithPeopleInIt) {
    OpenGarage("Car wash");
    std::string things = "Car wash/Things/";
    // The mud fades by its alpha: 1 is muddy, 0 is clean.
    auto mud = [] { return Car("Muddy").transform->FindChild("Mud")->Get<SpriteRenderer>()->GetColor().a; };
    ASSERT_EQ(mud(), 1);
    Take(things + "Floor/Foam captain/Pictures/Right hand/Captain's sponge");
    // The strokes go back and forth between -0.5 and -0.2, right over the person in the car, who
    // mustn't get in the way of the sponge.
    for (int stroke = 0; stroke < 40; ++stroke)  // over the driver's place
        CarryTo(Car("Muddy").WorldPosition() + Vector2(stroke % 2 ? -0.5f : -0.2f, 0.9f));
    std::string driver = things + "Car place/Muddy car/Front seat/Puddle driver/Pictures/";
    // Let go just below the hand behind the door. The sponge would be lost to the player if that
    // hand took it.
    CarryTo(Middle(driver + "Left hand") - Vector2(0, 0.3f));
    Drop();
    EXPECT_FALSE(IsThere(driver + "Left hand/Captain's sponge")) << "behind the door nobody finds it";
    Wait(3);
    EXPECT_EQ(mud(), 0);
    OpenAgain();
    EXPECT_EQ(mud(), 0);
    std::string hand = driver + "Right hand";
    // The other hand does take things, so the rule for the left one mustn't shut out presents
    // altogether.
    Put(things + "Floor/Bubble fan/Pictures/Right hand/Bubble duck", hand);
    EXPECT_TRUE(IsThere(hand + "/Bubble duck")) << "she gets a present";
}

TEST_F(GarageTest, ToysDriveAgainAfterARestart) {
    OpenGarage("Car showroom");
    std::string toys = "Things/Toy cars/";
    bool wasClosed = false;
    // Yellow comes twice because its first drive is cut short by a restart. After that it has to
    // stand at home again and be able to start once more.
    for (std::string seen : {"Yellow toy", "Yellow toy", "Blue toy", "Red toy"}) {
        // The toy sits in a holder that bears the same name, hence the name twice in the path.
        std::string toy = toys + "List/RUNTIME LIST/" + seen + "/" + seen;
        Vector2 home = Place(toy);
        ASSERT_LT(Distance(home, Place(toys + "List")), 1) << seen;
        Touch(toys + "Go");
        Wait(1);
        EXPECT_GT(Distance(Place(toy), home), 1) << seen;
        if (!wasClosed) {
            wasClosed = true;
            OpenAgain();  // while the toy moves
            continue;
        }
        WaitUntil([] { return Room() == "Car street"; }, 2);  // it drove out there
        Show("Car showroom");
        Touch(toys + "Next");
        Wait(1);
    }
}

TEST_F(GarageTest, ACarThatBreaksDownIsTowedLiftedAndMended) {
    OpenGarage("Car street");
    auto lift = std::string("Car workshop/Things/Lift/");
    // Leaves the first obstacle on and switches the other two off, so that the hole alone can have
    // done the damage.
    for (int i : {0, 1, 2}) At("Things/Obstacles")->transform->Child(i)->gameObject->SetActive(i == 0);
    // Aims at -6, far beyond the hole. The car breaks down on the way and no longer follows the
    // finger, which is why it is still to the right of -3.
    Drive(Car(), -6);
    EXPECT_FALSE(Car().IsWhole()) << "it went over the hole";
    EXPECT_FALSE(Car().charge->charged);
    EXPECT_GT(X(Car()), -3) << "it stays where that happened";
    OpenAgain();
    EXPECT_FALSE(Car().IsWhole());
    Touch("Car street/Things/Breakdown lamp");
    Wait(3);
    // Leaving the app in the middle of the tow must not end it.
    UseAnotherApp();
    Wait(0.2f);
    EXPECT_TRUE(Car().IsTowed());
    OpenAgain();  // while the tow truck pulls the car
    // The restart completes the tow: the car is on the lift, neither back on the street nor lost
    // between the rooms.
    ASSERT_TRUE(Car().inGarage);
    EXPECT_TRUE(KTCGarageCarTire::FindAt(At(lift + "Platform/Place")));

    Show("Car workshop");
    float low = Car().WorldPosition().y;
    Touch(lift + "Lever");
    WaitUntil([&] { return Car().WorldPosition().y > low + 0.5f; }, 1);
    EXPECT_FALSE(IsThere(lift + "Go/Arrow")) << "not while it is up";
    // Either wheel may have met the hole, so the test looks for the flat one before it takes the
    // pump.
    auto* flat = &Car().wheelSocket1->Within<KTCGarageCarWheel>()->isDeflated;
    auto place = *flat ? Car().wheelSocket1 : Car().wheelSocket2;
    Take("Car workshop/Things/Floor/Pump");
    CarryTo(place->WorldPosition() - Vector2(0, 0.4f));
    Wait(6);
    Drop();
    EXPECT_TRUE(Car().IsWhole());
    // The lift has to come down before the car can leave, because the way out is closed while it
    // is up.
    Press(Middle(lift + "Lever"));
    Move(Finger() + Vector2(0, 0.8f), 10);  // pushes the lever up
    Release();
    Wait(1);
    Touch(lift + "Go");
    Wait(1.5f);
    EXPECT_EQ(Room(), "Car street");
    EXPECT_FALSE(Car().inGarage);
    float before = X(Car());
    Drive(Car(), before + 2);
    // Drive aims two units further; one is enough to show that the car follows the finger again.
    EXPECT_GT(X(Car()), before + 1) << "as good as new";
}

TEST_F(GarageTest, ACarKeepsColourStickerMudAndFuelInEveryRoom) {
    OpenGarage("Car street");
    Car().Get<KTCGarageCarRepairTool>()->MakeMudy();
    float fuel = Car().gas->gasLvl;
    Drive(Car(), 2.4f);
    EXPECT_LT(Car().gas->gasLvl, fuel);
    // Driving uses fuel, so the level is read again after the last drive. This is the value that
    // the restarts below have to keep.
    fuel = Car().gas->gasLvl;
    Touch("Things/Garage door/Go");
    Wait(2.5f);
    ASSERT_TRUE(Car().inGarage);
    EXPECT_EQ(Room(), "Car workshop");
    EXPECT_TRUE(IsThere("Car street/Things/Garage door/Taken"));
    EXPECT_TRUE(IsThere("Car workshop/Things/Second gate/Open"));
    Touch("Car workshop/Things/More colours/Right");
    // Colours are compared exactly. The expected one is therefore worked out from bytes, 0xff /
    // 255 being 1, and not written as rounded decimals.
    EXPECT_EQ(Car().Get<KTCGarageCarColor>()->color, Color(0xff / 255.f, 0xc9 / 255.f, 0x3c / 255.f, 1));
    OpenAgain();
    // The same button again, but after a restart. If the place in the row of colours were
    // forgotten, this would give the first colour once more.
    Touch("Car workshop/Things/More colours/Right");
    auto color = Car().Get<KTCGarageCarColor>()->color;
    EXPECT_EQ(color, Color(0x7c / 255.f, 0xc2 / 255.f, 0x4f / 255.f, 1)) << "the next one, also after a restart";
    EXPECT_EQ(At<SpriteRenderer>("Car street/Things/Garage door/Preview")->GetColor(), color);
    Take("Car workshop/Things/Sticker shelf/Window/Strip/Red star");
    CarryTo(Car().WorldPosition() + Vector2(0, 0.4f));
    Drop();
    auto sticker = [] { return Car().transform->FindChild("Door/Shut/Sticker")->Get<SpriteRenderer>()->GetSprite(); };
    ASSERT_TRUE(sticker());
    // Checks the same things twice: first with the car in the workshop, then on the street after
    // it left by the new lift. The empty way ends the loop before it touches anything.
    for (std::string way : {"New lift/Go", ""}) {
        OpenAgain();
        EXPECT_EQ(Car().Get<KTCGarageCarColor>()->color, color);
        EXPECT_TRUE(sticker());
        EXPECT_EQ(Car().carMud->mudy, 1);
        EXPECT_NEAR(Car().gas->gasLvl, fuel, 0.1f);
        EXPECT_TRUE(Car().IsWhole());
        if (way.empty()) break;
        Show("Car workshop");
        Touch("Car workshop/Things/" + way);
        Wait(2);
        EXPECT_FALSE(Car().inGarage);
    }
}

TEST_F(GarageTest, NoPassOfTheWashKeepsACar) {
    OpenGarage("Car street");
    Car().Get<KTCGarageCarRepairTool>()->MakeMudy();
    DriveIntoTheWash();
    ASSERT_EQ(Room(), "Car wash");
    std::string things = "Car wash/Things/", panel = things + "Panel/";
    // The arrow at the way out stands for an idle machine: while it is there, the car can leave.
    auto isFree = [&] { return IsThere(things + "Out/Arrow"); };
    EXPECT_TRUE(isFree());
    for (std::string module : {"Soap", "Wash", "Scrub", "Dryer"}) {  // each module interrupts the one before
        Touch(panel + module);
        Wait(3);
        EXPECT_FALSE(isFree());
    }
    // Only the last module still has to finish, since the others were interrupted.
    Wait(16);
    EXPECT_TRUE(isFree());
    Touch(panel + "Rinse");
    Wait(14);
    EXPECT_EQ(Car().carMud->mudy, 0);
    EXPECT_TRUE(isFree());
    Touch(panel + "Scrub");
    Wait(4);
    // Ends the module early; the way out has to be free again without waiting for its full time.
    Touch(panel + "End");
    Wait(5);
    EXPECT_TRUE(isFree());
    Touch(panel + "Rinse");
    Wait(4);
    UseAnotherApp();
    Wait(0.2f);
    // After a mere switch of apps the wash goes on, with its lid open and the way out closed. The
    // restart below is different: it ends the pass, shuts the lid and frees the car.
    EXPECT_TRUE(IsThere(things + "Lid/Open"));
    EXPECT_FALSE(isFree());
    OpenAgain();  // while the water runs
    Show("Car wash");
    EXPECT_TRUE(IsThere(things + "Lid/Shut"));
    ASSERT_TRUE(isFree());
    Touch(panel + "Soap");
    Wait(3);
    EXPECT_FALSE(isFree()) << "it works as before";
    Wait(14);
    Touch(things + "Out");
    Wait(2);
    EXPECT_FALSE(Car().inCarWash);
    EXPECT_EQ(Room(), "Car street");
}

TEST_F(GarageTest, ADriedCarShinesOnTheStreet) {
    OpenGarage("Car street");
    DriveIntoTheWash();
    // Looks the car up anew on each call and asks whether the particles of that child are playing
    // now.
    auto has = [](const char* effect) {
        return Effect(Car().transform->FindChild(effect)->Get<KTEInstantiateParticleSystem>()).IsPlaying();
    };
    auto shines = [&] { return has("Spark"); };
    Touch("Car wash/Things/Panel/Soap");
    WaitUntil([&] { return has("Bubble"); }, 5);
    WaitUntil([&] { return !has("Bubble"); }, 31);  // foam dries
    // Water comes first and last with soap between. The last module starts about 26 seconds after
    // the first and is checked at about 39, so a timer left over from the first water would have
    // dried the car too early.
    for (std::string module : {"Wash", "Soap", "Rinse"}) {
        Touch("Car wash/Things/Panel/" + module);
        Wait(13);
    }
    EXPECT_TRUE(has("Wet")) << "the first water's time isn't the second one's";
    Touch("Car wash/Things/Panel/Dryer");
    Wait(13);
    Touch("Car wash/Things/Out");
    Wait(2);
    ASSERT_EQ(Room(), "Car street");
    EXPECT_TRUE(shines());
    // The shine has to wear off by itself.
    Wait(25);
    EXPECT_FALSE(shines());
}

TEST_F(GarageTest, ThePumpsWaterIsForTheFlowersInTheWindow) {
    Open("Car street", {"Car showroom", "Car workshop", "Car wash"});
    // The pump and the window must be on the screen before a finger can reach them.
    GoTo("Car street", Place("Things/Petrol pump").x);
    Wait(0.3f);
    std::string window = "Things/Flower window", pump = "Things/Petrol pump/";
    Put("Things/Floor/Window seeds", window);
    Wait(4);
    ASSERT_TRUE(At<KTESeedHole>(window)->hasPlant);
    // Sets the pump to water before the nozzle is taken off its hook.
    Touch(pump + "Water");
    auto nozzle = Take(pump + "Hook/Nozzle");
    // Moves the finger by the distance that the nozzle still has to go, so that the nozzle arrives
    // and not the finger. With the finger at 2, the nozzle at 1.5 and the target at 5, the finger
    // goes to 5.5.
    Move(Finger() + Place(window) + Vector2(0.9f, 0) - nozzle->WorldPosition(), 20);
    WaitUntil([&] { return At<KTESeedHole>(window)->isGrown; }, 6);
    Drop();
}

TEST_F(GarageTest, ACustomersCarGetsOilPowerAndPetrol) {
    OpenGarage("Car street");
    Touch("Things/Customer bell");
    Wait(2.5f);
    auto& car = Car("Blue");
    ASSERT_TRUE(car.Active());
    EXPECT_EQ(car.gas->gasLvl, 0);
    // Grips a little closer to the middle than usual, at -1.6, so that the finger doesn't catch
    // the neighbour.
    Drive(car, 2.4f, 0.5f, -1.6f);  // another car stands close to it
    Touch("Things/Garage door/Go");
    Wait(2.5f);
    ASSERT_TRUE(Car("Blue").inGarage);
    TestAndFillOil("Blue");
    Put("Car workshop/Things/Counter/Shelf/Red clip", PartOf(Car("Blue"), "Red pole"));
    Wait(1);
    // The clip has been on for just a second. The restart has to finish the charging, not undo it.
    OpenAgain();  // while it charges
    EXPECT_TRUE(Car("Blue").charge->charged);
    EXPECT_TRUE(Car("Blue").oil->oil);

    Show("Car workshop");
    Touch("Car workshop/Things/New lift/Go");
    Wait(2);
    ASSERT_EQ(Room(), "Car street");
    Drive(Car(), 7);                  // this car stands in front of the blue one
    // Pulled along higher than usual, at 1.2 instead of 0.5, which leads it around the hole;
    // otherwise it would break down before it reached the pump.
    Drive(Car("Blue"), -5.2f, 1.2f);  // past the hole
    ASSERT_LT(X(Car("Blue")), -4);
    auto nozzle = Take("Car street/Things/Petrol pump/Hook/Nozzle");
    Move(Finger() + PartOf(Car("Blue"), "Tank") - nozzle->WorldPosition(), 20);
    Wait(0.2f);
    EXPECT_NE(nozzle->LocalRotation(), 0) << "it tilts into the tank";
    Drop();
    EXPECT_NE(nozzle->LocalRotation(), 0);
    // The tank counts as full at once, while the price takes some seconds more to run up.
    EXPECT_EQ(Car("Blue").gas->gasLvl, KTCGarageGasFillUp::kFull);
    EXPECT_FALSE(Car("Blue").gas->anim->Enabled()) << "the cap doesn't shut on the nozzle";
    auto hundreds = [] { return At<TextMesh>("Car street/Things/Petrol pump/Price/3")->GetText(); };
    Wait(4);
    EXPECT_EQ(hundreds(), "5");
    OpenAgain();
    // The tank is still full and the nozzle was in it, but reopening the scene mustn't charge the
    // customer a second time.
    EXPECT_EQ(hundreds(), "5") << "it isn't counted again";
}

TEST_F(GarageTest, AScooterStopsRollingAtTheSideOfTheStreet) {
    OpenGarage("Car street");
    Take("Things/Floor/Kick scooter");
    CarryTo(OnFloor(-7, 2.6f));
    // Let go near the side, so the scooter has little room left to roll. The sound tells whether
    // it moves: it has to be there at first and be gone three seconds later.
    Release();
    Wait(0.3f);
    EXPECT_TRUE(IsHeard("park/rolling"));
    Wait(3);
    EXPECT_FALSE(IsHeard("park/rolling"));
}

TEST_F(GarageTest, CustomersComeAndGoAsOftenAsTheBellRings) {
    OpenGarage("Car street");
    // One bell calls customers and sends them home. The wait covers the drive in either direction.
    auto ring = [] {
        Touch("Car street/Things/Customer bell");
        Wait(2.5f);
    };
    auto isHere = [](const char* color) { return Car(color).Active(); };
    ring();
    ASSERT_TRUE(isHere("Blue"));
    Put("Things/Floor/Kick scooter/Seat/Scooter fan", Car("Blue").WorldPosition() + Vector2(0.75f, 1));
    auto driver = Car("Blue").Within<KTECharacterController>();
    ASSERT_TRUE(driver);
    // The hand of the driver is hidden by the door, so the can must not end up in it.
    Put("Things/Floor/Fuel can", driver->gameObject->Path() + "/Pictures/Right hand");
    EXPECT_EQ(driver->socketData.rightHand->Count(), 0) << "behind the door nobody finds it";
    ring();
    EXPECT_FALSE(isHere("Blue"));
    // The car left, but its passenger is one of the player's figures and has to stay behind on the
    // street.
    EXPECT_TRUE(IsThere("Things/Floor/Scooter fan")) << "he was taken away";
    ring();
    Take("Things/Floor/Scooter fan");
    CarryTo(Car("Blue").WorldPosition() + Vector2(0.75f, 1));
    // A second finger rings while the first still holds the figure over the car. The figure is
    // then dropped into a car that is already leaving, and mustn't disappear with it.
    Press(Middle("Car street/Things/Customer bell"), 1);
    Release(1);
    Wait(0.2f);
    Drop();
    Wait(2.5f);
    EXPECT_TRUE(IsThere("Things/Floor/Scooter fan")) << "he got in as it left";
    ring();
    // Only the room that the car reports is changed, which is enough for the bell to pass it over
    // and call the green one.
    Car("Blue").SetPlace(KTCGarageCarTire::Garage);  // the blue car is being mended
    ring();
    ASSERT_TRUE(isHere("Green"));
    Car("Green").SetPlace(KTCGarageCarTire::CarWash);
    ring();
    // With one customer in the workshop and the other in the wash, the bell has nobody to call or
    // to send home.
    EXPECT_TRUE(IsThere("Things/Customer bell/None left"));
    Car("Blue").SetPlace(KTCGarageCarTire::Road);
    Car("Green").SetPlace(KTCGarageCarTire::Road);
    WaitUntilGone("Things/Customer bell/None left", 0.1f);  // they are back on the road
    ring();
    // Both stand on the road here, so one ring takes away exactly one of them, whichever it is.
    // The next ring brings it back.
    EXPECT_NE(isHere("Blue"), isHere("Green")) << "one goes home";
    ring();
    EXPECT_TRUE(isHere("Blue") && isHere("Green"));
}

TEST_F(GarageTest, ATowedCarWaitsForAFreeLift) {
    OpenGarage("Car street");
    auto wheel = [](const std::string& color) { return Car(color).wheelSocket1->Within<KTCGarageCarWheel>(); };
    // Breaks a wheel, calls the truck and waits until the tow is over. It ends on the street,
    // where the next bell or lamp is touched, because the camera may have gone along to the
    // workshop.
    auto tow = [&](const std::string& color) {
        wheel(color)->Deflate();
        Wait(0.2f);
        Touch("Car street/Things/Breakdown lamp");
        Wait(9);
        Show("Car street");
    };
    tow("Orange");
    ASSERT_TRUE(Car().inGarage);
    Touch("Things/Customer bell");
    Wait(2.5f);
    tow("Blue");
    // The orange car still occupies the lift, so the blue one has to stay outside, also after the
    // restart.
    EXPECT_FALSE(Car("Blue").inGarage);
    OpenAgain();
    EXPECT_FALSE(Car("Blue").inGarage);
    // Mended and sent out, the orange car makes room for the blue one.
    wheel("Orange")->Inflate();
    Show("Car workshop");
    Touch("Car workshop/Things/Lift/Go");
    Wait(2);
    Touch("Car street/Things/Breakdown lamp");
    Wait(1);
    // The truck must keep to the car that it set out for, even though that one is whole by now and
    // another one needs help.
    wheel("Blue")->Inflate();  // on the way, and another car breaks down
    wheel("Orange")->Deflate();
    Wait(8);
    EXPECT_TRUE(Car("Blue").inGarage);
    EXPECT_FALSE(Car().inGarage);
}

TEST_F(GarageTest, ALiftCarriesThePlaceBesideIt) {
    // The spot with the car lies beside the lift in the tree, not under its platform, so the lift
    // has to move it through "carSpawner". The platform is set off to the side to show that the
    // lift leaves its x alone.
    Open(R"({"use": "garage/Lift", "name": "Lift", "at": [0, 1.95], "KTIdentifier": {},
             "KTCGaragePullUpMachineNew": {
                "clickableGameObject": "Lever", "carSpawner": "../Spot", "rPlatform": "Platform", "button": "Go",
                "way": 0.8},
             "below": {"Platform": {"at": [0.5, 0.3]}}},
            {"name": "Spot", "at": [0, 2.2], "KTIdentifier": {}, "children": [{"use": "garage/Car", "name": "Guest car"}]})",
         {"Car street", "Car workshop", "Car wash", "Car showroom"});
    auto car = [] { return Car("Guest").WorldPosition().y; };
    float ground = car();
    EXPECT_FLOAT_EQ(At("Lift/Platform")->transform->LocalPosition().x, 0.5f);
    Touch("Lift/Lever");
    WaitUntil([&] { return car() > ground + 0.7f; }, 2);
    // Reopened after more than 0.7 of the way. The car then has to be at the full 0.8, not where
    // it was or on the ground.
    OpenAgain();
    EXPECT_NEAR(car(), ground + 0.8f, 0.01f);
    Touch("Lift/Lever");
    WaitUntil([&] { return car() < ground + 0.01f; }, 2);
}

TEST_F(GarageTest, ASecondCarLeavesTheLift) {
    // Both cars begin in the same spot and name it as their garage. The first one keeps it, and
    // the second is sent to the road that it names as its exterior.
    Open(R"({"name": "Road", "KTIdentifier": {}},
            {"name": "Spot", "at": [0, 2], "KTIdentifier": {}, "children": [
                {"use": "garage/Car", "name": "Guest car",
                 "KTCGarageParking": {"garage": "..", "exterior": "../../Road"}},
                {"use": "garage/Car", "name": "Late car",
                 "KTCGarageParking": {"garage": "..", "exterior": "../../Road"}}
            ]})",
         {"Car street", "Car workshop", "Car wash", "Car showroom"});
    EXPECT_TRUE(IsThere("Spot/Guest car"));
    EXPECT_TRUE(IsThere("Road/Late car"));
}

TEST_F(GarageTest, ACarIsDamagedByTheObstaclesThatItNames) {
    // Everything but the bump is set to null, the front wheel socket too. The damage can therefore
    // only come from the obstacle that the car itself names, and the car has to find its own
    // wheel.
    Open(R"({"name": "Bump", "at": [0, 0.5], "KTIdentifier": {}},
            {"use": "garage/Car", "name": "Guest car", "at": [-5, 0.5],
             "KTCGarageCarTire": {"wheelSocket1": null, "potHole": "../Bump", "nails": null, "mudSplash": null},
             "KTCGarageObsticleDetection": {"potHole": null, "nails": null, "mud": null}})",
         {"Car street", "Car workshop", "Car wash", "Car showroom"});
    ASSERT_TRUE(Car("Guest").IsWhole());
    EXPECT_FALSE(Car("Guest").nails.IsAssigned());
    // Fifty steps of 0.2 take the car from -5 to 5, across the bump at 0. Small steps with a frame
    // after each let it touch the bump instead of jumping over it.
    for (int frame = 0; frame < 50; ++frame) {
        Car("Guest").SetWorldPositionX(Car("Guest").WorldPosition().x + 0.2f);
        Frame::Advance(1);
    }
    auto front = Car("Guest").wheelSocket1;
    ASSERT_TRUE(front);
    EXPECT_TRUE(front->Within<KTCGarageCarWheel>()->isDeflated);
}

TEST_F(GarageTest, AWashingMachineMayComeOutOfTheFloor) {
    OpenGarage("Car wash");
    std::string machine = "Things/Water machine";
    float home = Place(machine).y;
    // A positive second value makes the machine rise by 2 from where it stands. It must return to
    // exactly the same height when the rinse is over.
    At<WashStation>(machine)->way = {-6, 2};
    Touch("Things/Panel/Rinse");
    Wait(2.5f);
    EXPECT_NEAR(Place(machine).y, home + 2, 0.01f);
    WaitUntil([&] { return Place(machine).y == home; }, 12);
}

TEST_F(GarageTest, AWarningLightBlinksUntilTheBatteryIsFull) {
    Open(R"({"use": "garage/Car", "name": "Guest car", "KTCGarageCarTire": {"blinker": "Warning"},
             "children": [{"name": "Warning", "active": false}]})",
         {"Car street", "Car workshop", "Car wash", "Car showroom"});
    auto isLit = [] { return Car("Guest").blinker->ActiveSelf(); };
    EXPECT_FALSE(isLit());
    Car("Guest").SetCarForRepair();
    EXPECT_TRUE(isLit());
    OpenAgain();
    // One look can't tell a blinking light from a steady one, so the test waits to see it off and
    // then on again. This is after a restart, so the warning was saved.
    WaitUntil([&] { return !isLit(); }, 2);
    WaitUntil(isLit, 2);
    // Charge and oil are both set, since the light may warn of either.
    Car("Guest").charge->charged = Car("Guest").oil->oil = true;
    Wait(3);
    EXPECT_FALSE(isLit());
}

TEST_F(GarageTest, HandToolsWashWaxAndPaint) {
    OpenGarage("Car street");
    Car().Get<KTCGarageCarRepairTool>()->MakeMudy();
    Car().Get<KTCGarageCarRepairTool>()->MakeScratch();
    // Set by hand, so that the wax surely has something to remove.
    Car().Within<KTCGarageScrech>()->scrached = true;
    DriveIntoTheWash();
    std::string things = "Car wash/Things/";
    auto side = [](float x) { return Car().WorldPosition() + Vector2(x, 0.4f); };

    Take(things + "Floor/Pressure washer");
    CarryTo(side(0.5f));
    Wait(0.5f);
    Drop();
    EXPECT_EQ(Car().carMud->mudy, 0);

    Take(things + "Wax shelf/Holder/Wax");
    // Wax works by rubbing, hence the strokes to and fro across the side of the car.
    for (int stroke = 0; stroke < 30; ++stroke) CarryTo(side(stroke % 2 ? 0.2f : -0.2f));
    // Carried clear of the car before it is dropped, as is the paint further down.
    CarryTo(Place(things + "Floor") + Vector2(-3, 1.2f));
    Drop();
    EXPECT_FALSE(Car().Within<KTCGarageScrech>()->scrached);
    EXPECT_EQ(Car().Within<KTCGarageScrech>()->scrach1->GetColor().a, 0);

    Take(things + "Counter/Top/Green paint");
    CarryTo(side(0.5f));
    Wait(4);
    CarryTo(Place(things + "Floor") + Vector2(6, 1.2f));
    Drop();
    OpenAgain();
    auto color = Car().Get<KTCGarageCarColor>()->color;
    // The exact shade isn't fixed here. It is enough that green clearly outweighs red, and that it
    // does so after a restart.
    EXPECT_GT(color.g, color.r + 0.1f) << "it is green now";
}

TEST_F(GarageTest, ANewHubcapAndANewSoapPushOffTheOldOnes) {
    Open(R"({"use": "garage/Wheel", "at": [-5, 0.6]}, {"use": "garage/Rim", "name": "Heart cap", "at": [5, 0.6]})");
    // The wheel comes with a hubcap of its own, which has to give way to the new one.
    Put("Heart cap", "Wheel/Hub");
    ASSERT_TRUE(IsThere("Wheel/Hub/Heart cap"));
    EXPECT_FALSE(IsThere("Wheel/Hub/Hubcap"));
    Open("Car wash", {"Car street", "Car workshop", "Car showroom"});
    // Moved near the soap box and dropped there, the soap falls to the floor. That is why it has
    // another path when it is picked up below.
    auto soap = At<KTDraggableObject>("Things/Counter/Shelf/Teal soap");
    soap->SetWorldPosition(Place("Things/Soap box") + Vector2(3, -1.2f));  // where a finger reaches it
    soap->BeginDrop();
    GoTo("Car wash", Place("Things/Soap box").x);
    Wait(1);
    Put("Things/Floor/Teal soap", "Things/Soap box/Bottle");
    EXPECT_TRUE(IsThere("Things/Soap box/Teal"));
    EXPECT_FALSE(IsThere("Things/Soap box/Pink"));
}

TEST_F(GarageTest, ACarWearsWhatWasPutOnItLast) {
    OpenGarage("Car wash");
    std::string floor = "Things/Floor/", top = "Things/Car place/Muddy car/Top";
    // The roof has room for one thing: the crown has to push the duck off, not be refused.
    Put(floor + "Roof duck", top);
    ASSERT_TRUE(IsThere(top + "/Roof duck"));
    Put(floor + "Car crown", top);
    EXPECT_TRUE(IsThere(top + "/Car crown"));
    EXPECT_FALSE(IsThere(top + "/Roof duck"));
    std::string hand = floor + "Foam captain/Pictures/Left hand";
    Put(floor + "Rabbit ears", hand);
    EXPECT_TRUE(IsThere(hand + "/Rabbit ears")) << "people may hold it, too";
}

TEST_F(GarageTest, AStickerThatWasScrolledAwayGrowsBackUnseen) {
    OpenGarage("Car workshop");
    Show("Car workshop");
    std::string shelf = "Car workshop/Things/Sticker shelf", heart = shelf + "/Window/Strip/Red heart";
    auto sticker = At<KTDraggableObject>(heart);
    sticker->DestroyMe();
    Touch(shelf + "/On");
    // Follows the shelf for 960 frames and looks at each one, because a sticker that shows up
    // beside the shelf for a moment would be missed by a single check at the end.
    for (int frame = 0; frame < 32 * 30; ++frame) {
        Frame::Advance();
        ASSERT_FALSE(sticker->IsVisibleByCamera()) << "beside the shelf";
    }
}

TEST_F(GarageTest, AWonStickerHangsOnTheShelf) {
    OpenGarage("Car workshop");
    std::string strip = "Car workshop/Things/Sticker shelf/Window/Strip", bolt = strip + "/Yellow bolt";
    EXPECT_FALSE(IsThere(bolt));
    // Found through its parent, because the sticker is still inactive and IsThere doesn't report
    // it.
    auto* gift = At(strip)->transform->FindChild("Yellow bolt")->gameObject;
    gift->SetActive(true);  // as on the screen that shows what was won
    Wait(0.2f);
    Vector2 shelf = Place("Car workshop/Things/Sticker shelf");
    // Starts three units to the left of the shelf, so that its flight has a direction in which it
    // could overshoot. Each frame is checked, as the end position alone wouldn't show that.
    gift->transform->SetPosition(shelf - Vector2(3, 0));
    gift->Get<KTGiftItem>()->AllocateGift(0, At(strip)->transform);
    for (int frames = 0; frames < 120; ++frames) {
        Frame::Advance();
        ASSERT_LT(gift->transform->Position().x, shelf.x + 2.5f) << "it flies past the shelf";
    }
    // The window reaches about 2.5 to either side of the middle of the shelf; a sticker further
    // out couldn't be taken.
    auto isInWindow = [&] { return std::abs(Place(bolt).x - Place("Car workshop/Things/Sticker shelf").x) < 2.5f; };
    EXPECT_TRUE(isInWindow());
    OpenAgain();
    EXPECT_TRUE(isInWindow());
    Show("Car workshop");
    Take(bolt);
    CarryTo(Place("Car workshop/Things/Floor") + Vector2(-3, 1));
    Drop();
}

TEST_F(GarageTest, ACarIsCleanAfterAWashWithoutSoap) {
    Open(R"({"name": "Car", "at": [0, 1], "KTCGarageCarMud": {"mudSprites": ["Mud"], "mudy": 1},
             "KTEPolygonCar": {"cleanTime": 1, "polyDefault": [[-1, -1], [1, -1], [1, 1], [-1, 1]]},
             "children": [{"name": "Mud", "picture": "toys/ball"}]})");
    auto body = At<KTEPolygon>("Car");
    // Rubs one place for twenty frames, gives the mud three seconds to fade and returns what is
    // left of it.
    auto rub = [&](Vector2 place) {
        for (int frame = 0; frame < 20; ++frame, Frame::Advance()) body->MoveWashParticle(place);
        Wait(3);
        return At<SpriteRenderer>("Car/Mud")->GetColor().a;
    };
    // The body reaches one unit to each side of its middle, so two units to the right is outside
    // and must leave the mud as it was.
    EXPECT_EQ(rub(Place("Car") + Vector2(2, 0)), 1) << "beside the car";
    EXPECT_EQ(rub(Place("Car")), 0);
}

// ---- cars and machines without the extra parts of ours

std::string PlainCar(const std::string& name, const std::string& place, const std::string& settings) {
    // Writes a socket that accepts wheels and already holds one. The x comes as text because it
    // goes straight into the JSON.
    auto wheel = [](const std::string& socket, const std::string& x) {
        return R"({"use": "Place", "name": ")" + socket + R"(", "at": [)" + x +
               R"(, 0.3], "takes": "Garage\\Wheel", "children": [{"use": "garage/Wheel"}]})";
    };
    // Gives a single object without a comma at the end, so that callers can join several. Place
    // and settings must be JSON already, while the name is put in quotes here and gets " car"
    // added, which is how Car finds it.
    return R"({"name": ")" + name + R"( car", "at": )" + place + R"(, "KTIdentifier": {}, "KTClickableObject": {},
               "KTCGarageCarTire": )" +
           settings + R"(, "children": [
                {"name": "Parts", "children": [)" +
           wheel("Front", "-1.2") + "," + wheel("Back", "1.2") + R"(]},
                {"name": "1"}, {"name": "2"}, {"name": "3"}, {"name": "Water", "effect": "template:effects/Water"}]})";
}

TEST_F(GarageTest, APlainCarWaitsForTheLift) {
    // The settings name no wheel sockets, so the car has to find them among its children before a
    // wheel can be let down.
    std::string lamp = R"({"callTruck": "../Lamp"})";
    Open(PlainCar("Old", "[-4, 0.5]", lamp) + "," + PlainCar("Other", "[-9, 0.5]", lamp) + R"(,
        {"name": "Truck", "at": [9, 1], "KTIdentifier": {}, "KTCGarageTowTruck": {"craneUp": "Up", "craneDown": "Down"},
         "children": [{"name": "Up"}, {"name": "Down"}]},
        {"use": "Button", "name": "Lamp", "at": [2, 5], "KTCGarageCallTruck": {"garage": "../Lift", "truck": "../Truck"}},
        {"name": "Lift", "at": [7, 1], "KTIdentifier": {}}, {"name": "Street", "at": [-1, 0.5], "KTIdentifier": {}},
        {"use": "Button", "name": "Out", "at": [7, 4],
         "KTCGarageEntranceButton": {"roomSpawner": "../Lift", "targetSpawner": "../Street"}})");
    // The first car gets the only lift. The second is called for as well, but has to wait while
    // the lift is taken.
    for (std::string broken : {"Old", "Other"}) {
        Car(broken).wheelSocket1->Within<KTCGarageCarWheel>()->Deflate();
        Wait(0.2f);
        Touch("Lamp");
        Wait(9);
    }
    EXPECT_TRUE(Car("Old").inGarage);
    EXPECT_FALSE(Car("Other").inGarage);
    // Nobody touches the lamp again: as soon as the first car has left, the waiting one has to
    // move up by itself.
    Touch("Out");
    Wait(1);
    EXPECT_FALSE(Car("Old").inGarage);
    EXPECT_TRUE(Car("Other").inGarage);
}

TEST_F(GarageTest, APlainWashNeedsOnlyOneMachine) {
    // The car is a child of the bay from the start, without having driven in. It still has to know
    // that it is in the wash and show its board.
    Open(R"({"name": "Bay", "at": [4, 1], "KTIdentifier": {}, "children": [)" +
         PlainCar("Old", "[0, 0]", R"({"previewCarWash": "../../Board"})") + R"(]},
        {"name": "Board", "active": false, "KTIdentifier": {}}, {"name": "Street", "at": [-5, 0.5], "KTIdentifier": {}},
        {"use": "Button", "name": "Out", "at": [1, 4], "KTCGarageEntranceButton": {
            "selectedRoom": 1, "roomSpawner": "../Bay", "targetSpawner": "../Street", "ButtonOff": "Cap"}},
        {"name": "Panel", "KTIdentifier": {},
         "KTCGarageControlPanel": {"carWasher": ".", "rEntranceButton": {"target": "../Out"}},
         "KTCGarageCarWasher": {"entranceButtonGameObject": "../Out", "wash": "Wash", "washerScript": "../Water"},
         "children": [{"use": "Button", "name": "Wash", "at": [-8, 8]}]},
        {"name": "Water", "at": [3, 11], "KTIdentifier": {}, "KTCGarageCarWasherWater": {}})");
    EXPECT_TRUE(Car("Old").inCarWash && IsThere("Board")) << "it began there";
    Touch("Panel/Wash");
    Wait(4);
    // The cap covers the way out while the machine runs. Thirteen seconds after the start the pass
    // is over and the button works.
    EXPECT_TRUE(IsThere("Out/Cap")) << "not while the machine works";
    EXPECT_TRUE(Effect(Car("Old").transform->FindChild("Water")->Get<KTEInstantiateParticleSystem>()).IsPlaying());
    Wait(9);
    Touch("Out");
    Wait(1);
    // Fails if either the car still counts as washed in or its board is still showing.
    EXPECT_FALSE(Car("Old").inCarWash || IsThere("Board"));
}

}  // namespace
