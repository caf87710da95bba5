/*
 * Covers the airport's tower and sky: painting the aircraft, take-off and landing, the radar's
 * landing game, parachute jumps and the hidden flying game. Several rooms are open together,
 * because one aircraft is shown in many of them and a choice made in one must reach the others.
 * Some tests build a small scene from JSON to try a single component without the rest of the
 * airport. Moving things are compared with a position noted earlier in the test, so the order of
 * noting, acting and waiting matters. Restarts in mid-flight check what is kept and what is put
 * back.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "engine/device/device.h"
#include "engine/draw/line.h"
#include "engine/draw/text_mesh.h"
#include "heard.h"
#include "locations/airport/aircraft/flight.h"
#include "locations/airport/sky/customising.h"
#include "locations/airport/sky/routes.h"
#include "visit.h"

namespace {

struct Sky : Visit {
    // Takes the colour from the child named Body. Aircraft that are built differently, such as the
    // one on the apron, have to be read directly.
    static Color Paint(const std::string& plane) { return At<SpriteRenderer>(plane + "/Body")->GetColor(); }
    // The gun must be in its holder. number: which paint or sticker of the screen.
    static void Choose(const std::string& screen, int number) {
        for (int i = 0; i < number; ++i) Touch(screen + "/Right");
        Touch(screen + "/Green");
        Wait(4.5f);
    }

    static void WaitForOtherAircraft() {  // until one takes off or lands before the tower
        // Watches for the first change in x and returns then. It gives up after 60 steps of 0.3
        // seconds, 18 in all, so a call can also end without any movement.
        float rest = Place("Tower window/Others").x;
        for (int i = 0; i < 60 && Place("Tower window/Others").x == rest; ++i) Wait(0.3f);
    }

    std::string machine = "Paint machine", gun = "Things/Gun holder/Place/Paint gun", outside = "Tower window/Plane";
    std::string game = "Landing game";
};

TEST_F(Sky, TheAircraftIsPaintedInEveryRoomAndStaysSo) {
    Open("Control room", {"Sky", "Apron", "Cabin", "Cockpit"});
    auto white = Paint(outside);
    Touch(machine + "/Sticker button");
    Choose(machine + "/Stickers", 2);
    EXPECT_TRUE(IsThere(outside + "/Body/Heart"));
    Touch(machine + "/Paint button");
    Choose(machine + "/Paint", 1);
    // Choosing a paint only fills the gun; the aircraft keeps its colour until it is sprayed. The
    // sticker above needed no such step.
    EXPECT_EQ(Paint(outside), white) << "it must be sprayed first";
    // Moves the screen on by one, so that the preview shows another paint than the one in the gun.
    // This tells apart what is tried on and what is really painted.
    Touch(machine + "/Paint/Right");
    Take(gun);
    CarryTo(Place(outside) + Vector2(0.6f, -0.4f));
    Wait(2.5f);
    auto red = Paint(outside);
    EXPECT_NE(red, white);
    EXPECT_EQ(Paint("Sky/Aircraft"), red);
    EXPECT_NE(Paint(machine + "/Preview"), red) << "it tries on the next one";
    // Lays the gun down beside the radar, away from the aircraft, before the restart.
    CarryTo(Vector2(Place("Things/Radar").x + 2, 0.8f));
    Drop();
    OpenAgain();
    EXPECT_EQ(Paint(outside), red);
    EXPECT_EQ(Paint("Sky/Aircraft"), red);
    EXPECT_EQ(At<SpriteRenderer>("Apron/Paint")->GetColor(), red);
    EXPECT_TRUE(IsThere("Sky/Aircraft/Body/Heart"));
}

TEST_F(Sky, AnAircraftThatDoesntFollowTheTownKeepsTheLookThatItHas) {
    // The look in the scene has no link to this aircraft, which starts with a red paint of its own
    // and two of its three stickers. The saver must neither change these at the start nor replace
    // what is set on the aircraft later.
    Open(R"({"name": "Look", "KTCAirportPlaneSkinSaver": {}},
            {"name": "Plane", "at": [0, 3], "KTIdentifier": {}, "picture": "sky/plane_body", "color": "#ff0000",
             "KTCAirportForwardPlanePimps": {"rPaintablePlane": "."},
             "children": [
                {"name": "Star", "picture": "sky/sticker_star"},
                {"name": "Heart", "picture": "sky/sticker_heart"},
                {"name": "Moon", "active": false, "picture": "sky/sticker_moon"}
             ]})");
    auto paint = [] { return At<SpriteRenderer>("Plane")->GetColor(); };
    EXPECT_EQ(paint(), Color(1, 0, 0, 1));
    EXPECT_TRUE(IsThere("Plane/Star") && IsThere("Plane/Heart") && !IsThere("Plane/Moon"));
    At<SpriteRenderer>("Plane")->SetColor({0, 0, 1, 1});
    auto* stickers = At("Plane")->transform;
    stickers->FindChild("Star")->gameObject->SetActive(false);
    stickers->FindChild("Moon")->gameObject->SetActive(true);
    // Going to another app and back comes first, because the blue paint must survive this as well
    // as the restart.
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_EQ(paint(), Color(0, 0, 1, 1));
    OpenAgain();
    EXPECT_EQ(paint(), Color(0, 0, 1, 1));
    EXPECT_TRUE(!IsThere("Plane/Star") && IsThere("Plane/Heart") && IsThere("Plane/Moon"));
}

TEST_F(Sky, ALookThatIsSwitchedOffStandsForWhitePaint) {
    // The colour indices are 1 and 0, so the first choice is the red look and the arrow leads to
    // the one named None. That one is green but inactive, and being switched off must outweigh its
    // colour: the small plane has to turn white.
    Open(R"({"name": "Screen", "at": [0, 3],
             "KTCAirportPaintSelector": {
                "leftArrow": "Left", "rightArrow": "Right", "greenButton": "Green", "rUnlockables": "Looks",
                "colorIndices": [1, 0], "colorPoses": ["Left", "Right"], "miniPlane": "Plane"},
             "children": [
                {"use": "Button", "name": "Left", "at": [-3, 0]}, {"use": "Button", "name": "Right", "at": [3, 0]},
                {"use": "Button", "name": "Green"},
                {"name": "Plane", "at": [0, 2], "picture": "sky/plane_body"},
                {"name": "Looks", "KTIdentifier": {}, "children": [
                    {"name": "None", "active": false, "picture": "sky/paint", "color": "#00ff00"},
                    {"name": "Red", "picture": "sky/paint", "color": "#ff0000"}
                ]}
             ]})");
    auto paint = [] { return At<SpriteRenderer>("Screen/Plane")->GetColor(); };
    EXPECT_EQ(paint(), Color(1, 0, 0, 1));
    Touch("Screen/Right");
    EXPECT_EQ(paint(), kWhite);
}

TEST_F(Sky, TheFirstStickerIsNeverOnTheAircraft) {
    // Entry 0 stands for no sticker, so its object must stay hidden although it is active in the
    // scene. Number 1 then brings out the star.
    Open(R"({"name": "Look", "KTCAirportPlaneSkinSaver": {}},
            {"name": "Screen", "KTCAirportStickerChanger": {"rStickersOnBigPlane": "../Stickers"}},
            {"name": "Stickers", "KTIdentifier": {}, "children": [{"name": "None"}, {"name": "Star"}]})");
    auto look = At<KTCAirportPlaneSkinSaver>("Look");
    EXPECT_EQ(ShownChild("Stickers"), "");
    look->SetSticker(1);
    EXPECT_EQ(ShownChild("Stickers"), "Star");
}

TEST_F(Sky, FivePaintsFollowEachOtherForEver) {
    Open("Control room", {"Sky"});
    // Two paints have to be won first. With numbers 3 and 4 unlocked there are five, and five taps
    // lead from 0 over 1, 2, 3 and 4 back to 0.
    for (int paint : {3, 4}) At<UnlockableSaver>(machine + "/Paints won")->Unlock(paint);
    Touch(machine + "/Paint button");
    for (int i = 0; i < 5; ++i) Touch(machine + "/Paint/Right");
    EXPECT_EQ(At<LookSelector>(machine + "/Paint")->Selected(), 0);
}

TEST_F(Sky, TheTowerSendsVehiclesToTheAircraft) {
    Open("Control room", {"Sky", "Apron"});
    std::string truck = "Tower window/Runway/Fuel truck";
    float away = Place(truck).x;
    EXPECT_FALSE(IsThere(machine + "/Preview"));
    // The green button both calls and dismisses the truck. The arrow is tapped only in the first
    // round, since the screen then stays at this vehicle.
    for (bool comes : {true, false}) {
        if (comes) Touch(machine + "/Vehicles/Right");
        Touch(machine + "/Vehicles/Green");
        Wait(4);
        EXPECT_EQ(Place(truck).x > away + 3, comes);
    }
    // Calls the truck and changes the screen while it is on its way. The drive must go on
    // regardless and its end must be kept over the restart.
    Touch(machine + "/Vehicles/Green");
    Wait(1);
    Touch(machine + "/Paint button");  // while the truck drives
    EXPECT_TRUE(IsThere(machine + "/Preview"));
    Wait(3);
    OpenAgain();
    EXPECT_GT(Place(truck).x, away + 3);
    // After the restart another screen or vehicle may be selected, so both are brought back only
    // if they are not shown. A needless tap on the arrow would lead away from the fuel truck.
    if (!IsThere(machine + "/Vehicles")) Touch(machine + "/Vehicle button");
    if (!IsThere(machine + "/Vehicles/Fuel")) Touch(machine + "/Vehicles/Right");
    Touch(machine + "/Vehicles/Green");
    Wait(4);
    EXPECT_NEAR(Place(truck).x, away, 0.1f);
}

TEST_F(Sky, TheAircraftTakesOffAndLandsWithItsCockpit) {
    Open("Control room", {"Sky", "Apron", "Cabin", "Cockpit"});
    float ground = Place(outside).y;
    float truck = Place("Tower window/Runway/Fuel truck").x;
    Touch("Things/Console/Land");
    Wait(1);
    // The height must not change at all here, so it is compared exactly; after a real landing a
    // small tolerance is allowed.
    EXPECT_EQ(Place(outside).y, ground) << "it has landed already";
    Touch("Things/Console/Take off");
    EXPECT_TRUE(IsThere("Tower window/Fly light"));
    Wait(6);
    EXPECT_GT(Place(outside).y, ground + 0.4f);
    EXPECT_FALSE(IsThere("Tower window/Fly light"));
    EXPECT_TRUE(KTCAirportSpeedLever::FindInTown()->inAir);
    Touch("Things/Console/Land");
    Wait(6);
    EXPECT_NEAR(Place(outside).y, ground, 0.01f);
    EXPECT_FALSE(KTCAirportSpeedLever::FindInTown()->inAir);
    EXPECT_NEAR(Place("Tower window/Runway/Fuel truck").x, truck, 0.01f) << "the ground is where it was";

    // The engine is started before the lever is moved. This time the flight begins in the cockpit,
    // and the tower is left and entered again so that its window has to take over the new state.
    KTCAirportEngineButton::GlobalEngineTakeAction();
    KTCAirportSpeedLever::FindInTown()->TakeAction();
    Wait(8);
    KTCameraManager::Instance()->GoToRoom("Sky");
    Wait(1);
    KTCameraManager::Instance()->GoToRoom("Control room");
    Wait(1);
    EXPECT_GT(Place(outside).y, ground + 0.4f) << "its cockpit took it up";
}

TEST_F(Sky, AnAircraftRaisesItsNoseAlsoIfItTakesOffToTheLeft) {
    // The way leads from x 4 on the ground over 2 to -4 high up, so the climb goes to the left. No
    // waiting time is set, which fits two flights into the 4 seconds of the loop.
    Open(R"({"name": "Plane", "KTCAirportBgAirplane": {
                "landingPos": [4, 1], "flyingPos": [2, 1], "flyingPos2": [-4, 4], "minWait": 0, "maxWait": 0,
                "animationTime": 1, "animationTime2": 1}})");
    auto* plane = At("Plane")->transform;
    float steepest = 0;
    for (int i = 0; i < 20; ++i) {  // two flights
        Wait(0.2f);
        // The product keeps its sign when the picture is mirrored. An aircraft that climbs to the
        // left with its left end raised has a right vector pointing down, so the steepest value
        // must be negative.
        float slope = plane->Right().y * plane->LocalScale().x;  // it is mirrored when it lands
        if (std::abs(slope) > std::abs(steepest)) steepest = slope;
    }
    EXPECT_LT(steepest, -0.1f);
}

TEST_F(Sky, TheTowerShowsCloudsOnlyInFlight) {
    Open(R"({"name": "Window", "at": [0, 3],
             "KTCAirportControlRoomPlaneManager": {
                "otherPlanes": "Other", "clouds": "Clouds", "airplane": "Plane", "landLight": "Land", "flyLight": "Fly",
                "topScreenBG": "Still", "topScreenDynamic": "Ground", "landSpr": "sky/plate", "skySpr": "sky/frame",
                "miniplane": "Model", "cloudPosA": 5, "cloudPosB": -5,
                "landingPos1": [-2, 0], "flyPos2": [2, 2], "animationTime": 0.5, "animationTime2": 0.5},
             "children": [
                {"name": "Other", "KTCAirportBgAirplane": {"bigPlane": "..", "minWait": 99, "maxWait": 99}},
                {"name": "Clouds"}, {"name": "Plane"}, {"name": "Model"}, {"name": "Land"}, {"name": "Fly"}, {"name": "Ground"},
                {"name": "Still", "picture": "sky/frame"}
             ]},
            {"use": "Button", "name": "Lever", "at": [5, 2], "KTCAirportControlRoomPlaneLever": {}},
            {"name": "Cockpit", "KTClickableObject": {}, "BoxCollider2D": {"enabled": false},
             "KTCAirportSpeedLever": {"engine": true},
             "children": [{"name": "Lever", "children": [{"name": "Light"}]}, {"name": "Lands"}, {"name": "Takes off"}]})");
    Ref<Sprite> ground = At<SpriteRenderer>("Window/Still")->GetSprite();
    for (bool flies : {true, false}) {
        Touch("Lever");
        auto isLevel = [] { return std::abs(At("Window/Model")->transform->Right().y) < 0.01f; };
        // Waits first for the tilt and only then for the level position. Asking for level alone
        // would succeed at once, before the manoeuvre has begun.
        WaitUntil([=] { return !isLevel(); }, 1);
        WaitUntil(isLevel, 2);
        Wait(0.3f);
        float clouds = Place("Window/Clouds").x;
        Wait(0.1f);
        // Clouds drift to the left in flight, so their x must shrink within 0.1 seconds; on the
        // ground it must not.
        EXPECT_EQ(Place("Window/Clouds").x < clouds, flies);
        EXPECT_EQ(IsThere("Window/Ground"), flies) << "it only passes during a flight";
        EXPECT_EQ(At<SpriteRenderer>("Window/Still")->GetSprite() != ground, flies);
        EXPECT_FALSE(At<KTCAirportSpeedLever>("Cockpit")->inAir) << "the lever moves only the picture";
    }
}

TEST_F(Sky, AButtonWaitsForTheOtherAircraftButNotForEver) {
    Open("Control room", {"Sky"});
    float ground = Place(outside).y;
    WaitForOtherAircraft();
    Touch("Things/Console/Take off");
    // The other aircraft is still moving, so the button must hold its own one back for now.
    Wait(0.3f);
    EXPECT_EQ(Place(outside).y, ground);
    // The tower is left while the take-off is pending. On return the aircraft has to be up, so a
    // wait that nobody watches must not block it for good.
    KTCameraManager::Instance()->GoToRoom("Sky");
    Wait(8);
    KTCameraManager::Instance()->GoToRoom("Control room");
    Wait(1);
    EXPECT_GT(Place(outside).y, ground + 0.4f);
    Touch("Things/Console/Land");
    Wait(6);
    EXPECT_NEAR(Place(outside).y, ground, 0.01f);
}

TEST_F(Sky, TheLeverWaitsForNobodyAndTheCockpitFollows) {
    Open("Control room", {"Sky", "Apron", "Cabin", "Cockpit"});
    std::string console = "Things/Console/";
    float ground = Place(outside).y;
    WaitForOtherAircraft();
    Touch(console + "Take off");
    // The take-off is still held up by the other aircraft when the lever is pulled. The lever must
    // start it at once, and the button's request must not bring about a second manoeuvre later.
    Touch(console + "Lever");
    Wait(6);
    EXPECT_GT(Place(outside).y, ground + 0.4f);
    Touch(console + "Land");
    Wait(6);
    EXPECT_NEAR(Place(outside).y, ground, 0.01f) << "the others are away, nobody waits for them";
    Wait(1);
    // Two pulls one second apart cancel each other: the aircraft ends on the ground, and the
    // cockpit's own state has to agree with the picture.
    Touch(console + "Lever");
    Wait(1);
    Touch(console + "Lever");
    Wait(12);
    EXPECT_NEAR(Place(outside).y, ground, 0.01f);
    EXPECT_FALSE(KTCAirportSpeedLever::FindInTown()->inAir);
}

// Adds the steps of the radar's landing game to the airport's fixture. OpenGame has to come first,
// because it fills the pointer to the list of planes that the other helpers read. WaitForPlanes
// then makes sure that there is something to lead or to let collide.
struct LandingGame : Sky {
    Transform* planes = nullptr;

    void OpenGame() {
        Touch("Things/Radar");
        ASSERT_TRUE(IsThere(game));
        planes = At(game + "/Aircraft")->transform;
    }

    void WaitForPlanes(int count) {
        WaitUntil([&] { return planes->ChildCount() >= count; }, 30);
        // The extra 4 seconds let the newest plane fly in before it is touched.
        Wait(4);
    }

    Vector2 ZoneOf(const Ref<Transform>& plane) {  // where it has to land
        return Place(game + (NameContains(plane, "helicopter") ? "/Helipad" : "/Runway"));
    }

    // A finger draws the way to the edge of its zone. The other aircraft are kept out of its way.
    void LandFirstPlane() {
        // Held as a reference that turns false once the plane is gone, which is how the loop below
        // learns of the landing.
        Ref<Transform> plane = planes->Child(0);
        Vector2 zone = ZoneOf(plane);
        // The runway may lie at a slant, so the approach follows its own direction. It is turned
        // round for a plane that comes from the right. With a zone at 0 and a level runway, a
        // plane from the left is led over -4 to -2.2, a helicopter to -0.95.
        Vector2 along = At(game + "/Runway")->transform->Right();
        if (plane->Position().x > zone.x) along = along * -1;
        Press(plane->Position());
        Move(zone - along * 4, 15);
        Move(zone - along * (NameContains(plane, "helicopter") ? 0.95f : 2.2f), 15);
        Release();
        for (int i = 0; i < 200 && plane; ++i) {
            // The others keep flying, so they are set back in every step, above the board at
            // heights 23, 26 and so on. The gaps of 3 keep them from meeting each other there.
            for (int number = 1; number < planes->ChildCount(); ++number)
                planes->Child(number)->SetPosition(Place(game) + Vector2(0, 20 + 3 * number));
            Wait(0.1f);
        }
    }

    void LetAllPlanesMeet() {
        // Puts all planes on one point in each frame, since they would fly apart in between. It
        // ends with the final screen or after 300 frames.
        for (int i = 0; i < 300 && !IsThere(game + "/Final"); ++i) {
            for (auto* plane : planes->Children()) plane->SetPosition(Place(game));
            Frame::Advance();
        }
    }
};

TEST_F(LandingGame, IsWonLostAndBegunAgain) {
    // Without a stored best score, the single point won below is a record and earns the medal.
    Preferences::Delete("topScore");
    Open("Control room", {"Sky"});
    OpenGame();
    WaitForPlanes(1);
    LandFirstPlane();
    EXPECT_EQ(TextOf(game + "/Score/Text"), "1");

    WaitForPlanes(2);
    LetAllPlanesMeet();
    ASSERT_TRUE(IsThere(game + "/Final")) << "they have met";
    EXPECT_TRUE(IsThere(game + "/Final/Medal")) << "nobody was ever better";
    EXPECT_EQ(planes->ChildCount(), 0);
    Tap(Middle(game + "/Final/Again"));
    EXPECT_FALSE(IsThere(game + "/Final"));
    EXPECT_EQ(TextOf(game + "/Score/Text"), "0");
    WaitForPlanes(1);
    // The plane is put right on its landing zone but has no route drawn for it. That must not
    // count as a landing, or planes crossing the zone by chance would score.
    Ref<Transform> plane = planes->Child(0);
    plane->SetPosition(ZoneOf(plane));
    plane->SetEuler({0, 0, At(game + "/Runway")->transform->LocalEuler().z - 90});
    Wait(0.2f);
    EXPECT_EQ(TextOf(game + "/Score/Text"), "0") << "nobody led it there";
    OpenAgain();
    EXPECT_EQ(Preferences::GetInt("topScore"), 1);
}

TEST_F(LandingGame, OneFingerDrawsAtATime) {
    Open("Control room", {"Sky"});
    OpenGame();
    WaitForPlanes(2);
    auto hasRoute = [&](int number) { return !planes->Child(number)->Within<LineRenderer>()->Positions().empty(); };
    // Both fingers are pressed before either moves, finger 0 first. In the loop after this one
    // finger 1 moves first and still draws nothing, so it is the order of pressing that decides.
    for (int finger : {0, 1}) {
        planes->Child(finger)->SetPosition(Place(game) + Vector2(0, finger ? 2 : -2));
        Press(planes->Child(finger)->Position(), finger);
    }
    for (int finger : {1, 0}) Move(Place(game) + Vector2(4, finger ? 2 : -2), 10, finger);
    EXPECT_TRUE(hasRoute(0) && !hasRoute(1));
    for (int finger : {0, 1}) Release(finger);
    // With both fingers up, the second plane can be led too; its refusal before was not lasting.
    Press(planes->Child(1)->Position());
    Move(Place(game) + Vector2(4, 2), 10);
    EXPECT_TRUE(hasRoute(1));
    Release();
}

TEST_F(LandingGame, IsLeftByItsDoorAndByARestart) {
    Open("Control room", {"Sky"});
    OpenGame();
    Tap(Middle(game + "/Exit"));
    Wait(1);
    EXPECT_FALSE(IsThere(game));
    // The game stops the view from being slid while it runs, and its door must undo that.
    EXPECT_FALSE(KTCameraManager::Instance()->CurrentRoom()->DisableSliderInThisRoom);

    Touch("Things/Radar");
    // Restarts with the game open. It must be closed afterwards, and the radar must be able to
    // open it again.
    OpenAgain();
    EXPECT_FALSE(IsThere(game));
    Touch("Things/Radar");
    EXPECT_TRUE(IsThere(game));
}

TEST_F(Sky, WaysAreSmoothAndKeepTheirEnds) {
    auto way = SmoothRoute({{0, 0}, {1, 0}, {1, 1}}, 3);
    ASSERT_EQ(way.size(), 10u);
    EXPECT_EQ(way.front(), Vector2(0, 0));
    EXPECT_EQ(way.back(), Vector2(1, 1));
    // The point (3, 1) is nearest to (2, 0) on the first stretch, about 1.41 away, and to (2, 1)
    // on the second, 1 away. So the second wins, which has index 1.
    auto nearest = NearestOnRoute({{0, 0}, {2, 0}, {2, 2}}, {3, 1});
    EXPECT_EQ(nearest.segment, 1);
    EXPECT_EQ(nearest.point, Vector2(2, 1));
}

TEST_F(Sky, WhoIsPutIntoTheHarnessComesDownByParachute) {
    Open("Sky", {"Control room"});
    std::string seat = "Things/Harness/Seat", person = "Things/Floor/Skydiver";
    // Counts the parachutes left on the stand. There are three; one is lent for a jump and must
    // come back after it, however the jump ends.
    auto spares = [] { return At<KTSocket>("Sky/Things/Parachute stand/Hook")->Count(); };
    Take(person);
    CarryTo(Middle(seat));
    Drop();
    ASSERT_TRUE(IsThere(seat + "/Skydiver"));
    EXPECT_EQ(spares(), 2);
    Wait(3);
    float cloud = Place("Rushing clouds/1").y;
    Wait(0.2f);
    EXPECT_NE(Place("Rushing clouds/1").y, cloud);
    Wait(13);
    EXPECT_TRUE(IsThere(person));
    EXPECT_GT(Place("Rushing clouds/1").y, Place("Things").y + 11) << "out of sight";
    EXPECT_EQ(spares(), 3) << "it was lent";
    // A second jump is broken off by leaving the sky for 4 seconds. The diver must be back on the
    // floor and the parachute on its hook.
    Put(person, Middle(seat));
    KTCameraManager::Instance()->GoToRoom("Control room");
    Wait(4);
    KTCameraManager::Instance()->GoToRoom("Sky");
    Wait(1);
    EXPECT_TRUE(IsThere(person)) << "nobody hangs in the air when the sky is left";
    EXPECT_EQ(spares(), 3);
    Put(person, Middle(seat));
    // Leaves and returns without any time in between, then jumps once more. The count of 2 shows
    // that the broken jump gave its parachute back before the new one took one.
    KTCameraManager::Instance()->GoToRoom("Control room");
    KTCameraManager::Instance()->GoToRoom("Sky");
    Put(person, Middle(seat));
    Wait(3);
    EXPECT_EQ(spares(), 2) << "nobody loses it in the air";
    OpenAgain();
    EXPECT_TRUE(IsThere(person));
    EXPECT_FALSE(IsThere(seat + "/Skydiver"));
    EXPECT_EQ(spares(), 3);
}

TEST_F(Sky, AJumpCanGoThroughASkyOutsideOfAllRooms) {
    // The camera's place for the jump lies at x 5000, far from both rooms, and the entrance into
    // the lower room is given by an object and an arrow. The scene has no lever, hence the switch
    // that makes one unnecessary.
    Open(R"({"use": "Place", "name": "Jump", "at": [0, 3], "takes": "Default\\CharStandArea",
             "BoxCollider2D": {"size": [2, 3]}, "KTSocket": {"MoveAnimation": false},
             "KTCAirportParachuteSky": {
                "camPos": [5000, 6], "topOfEntrance": "../Top", "roomArrow": "../Home", "parachutePool": "../Spares",
                "needsNoLever": true}},
            {"name": "Top"},
            {"use": "Arrow", "name": "Home", "at": [8, 3], "to": "Attic"},
            {"use": "Place", "name": "Spares", "at": [-6, 3], "takes": "Sky\\Parachute",
             "children": [{"use": "park/Parachute"}]},
            {"use": "people/Boy", "name": "Diver", "at": [-3, 0.6]})",
         {"Attic"});
    At("Top")->transform->SetPosition(Place("Attic") + Vector2(2, 8));
    Vector2 sky(5000, 6);
    // A precondition of the test: if a room lay at this place, the jump would not prove anything
    // about a sky outside of them.
    ASSERT_FALSE(KTGeneralGameManager::Instance()->RoomAt(sky.x));
    Put("Diver", "Jump");
    Wait(2);
    EXPECT_NEAR(FindThing("Diver")->WorldPosition().x, sky.x, 2);
    EXPECT_NEAR(KTCameraManager::Instance()->CameraTransform()->Position().x, sky.x, 1);
    Wait(14);
    EXPECT_NEAR(FindThing("Diver")->WorldPosition().x, Place("Top").x, 8) << "the arrow leads there";
    EXPECT_LT(FindThing("Diver")->WorldPosition().y, 2);
}

TEST_F(Sky, WhoMeetsABirdCriesOut) {
    Open("Sky", {"Control room"});
    std::string seat = "Things/Harness/Seat";
    Put("Things/Floor/Skydiver", Middle(seat));
    // Kept as a pointer because the diver's path changes as soon as the jump moves him out of the
    // seat.
    auto* diver = At<KTECharacterController>(seat + "/Skydiver").get();
    Vector2 chest(0, 1.5f);
    bool isHeard = false;
    // Birds fly on, so those still in their normal state are brought to the diver's chest in each
    // frame. The loop stops at the first cry, as the sound is looked for in the frame where it
    // begins.
    for (int i = 0; i < 240 && !isHeard; ++i) {
        for (auto* bird : At("Birds")->transform->Children())
            if (IsThere("Birds/" + bird->GetName() + "/Normal")) bird->SetPosition(diver->WorldPosition() + chest);
        Frame::Advance();
        isHeard = IsHeard("people/surprised");
    }
    EXPECT_TRUE(isHeard);
    EXPECT_EQ(diver->Face()->CurrentMood(), KTEEmotions::Surprise);
    Wait(3.5f);
    EXPECT_EQ(diver->Face()->CurrentMood(), KTEEmotions::Normal);
}

TEST_F(Sky, GiftsBringNewLooksThatAreKept) {
    Open("Sky", {"Control room"});
    // Paints and stickers are added together, since a gift may bring either.
    auto looks = [&] {
        return At<UnlockableSaver>("Control room/Paint machine/Paints won")->unlockedIndices.size() +
               At<UnlockableSaver>("Control room/Paint machine/Stickers won")->unlockedIndices.size();
    };
    auto before = looks();
    // A gift may hold something else, so up to 20 are opened. The loop ends at the first new look,
    // and the check for exactly one more catches a prize that unlocks twice.
    for (int i = 0; i < 20 && looks() == before; ++i) {
        Wait(11);
        Touch("Gift");
        Wait(1.5f);
        for (auto* prize : At("Prizes")->transform->Children())
            if (prize->gameObject->ActiveSelf()) Touch(prize->Position());
    }
    EXPECT_EQ(looks(), before + 1);
    OpenAgain();
    EXPECT_EQ(looks(), before + 1);
}

TEST_F(Sky, APaintThatWasWonLosesItsLockForEver) {
    // Red is the second look but is not yet among the unlocked ones, which hold only index 0. Its
    // lock is shown and its drop of paint hidden until the prize is touched; then the two change
    // places for good.
    Open(R"({"use": "sky/Screen", "name": "Paints", "at": [-4, 1],
             "KTCAirportPaintSelector": {
                "leftArrow": "Left", "rightArrow": "Right", "greenButton": "Green", "unlockables": "Looks",
                "colorPoses": ["1", "2", "3", "4", "5"]},
             "below": {"Looks": {"children": [
                {"name": "White"},
                {"name": "Red", "children": [{"name": "Lock"}, {"name": "Drop", "active": false}]}
             ]}}},
            {"name": "Won", "KTCAirportPaintUnlockableSaver": {"unlockedIndices": [0], "rPaint": "../Paints"}},
            {"use": "Button", "name": "Prize", "at": [4, 2],
             "KTCAirportGiftFromParachute": {"stuffToUnlock": "../Paints/Looks/Red", "paintSaver": "../Won"}})");
    EXPECT_EQ(ShownChild("Paints/Looks/Red"), "Lock");
    Touch("Prize");
    EXPECT_EQ(ShownChild("Paints/Looks/Red"), "Drop");
    OpenAgain();
    EXPECT_EQ(ShownChild("Paints/Looks/Red"), "Drop");
}

TEST_F(Sky, TheHiddenGameCanBeLeftAndLost) {
    Open("Sky", {"Control room"});
    std::string board = "Flying game/Board";
    auto sky = At<KTRoom>("Sky");
    Touch("Flying game/Paper plane");
    ASSERT_TRUE(IsThere(board));
    EXPECT_TRUE(sky->Mute()) << "the game has its own tune";
    Wait(1);
    Tap(Middle(board + "/Exit"));
    EXPECT_FALSE(IsThere(board));
    EXPECT_FALSE(sky->Mute());
    Touch("Flying game/Paper plane");
    // The room is left with the game still open. Its tune must end with it, or the sky would stay
    // mute on return.
    KTCameraManager::Instance()->GoToRoom("Control room");
    Wait(1);
    EXPECT_FALSE(sky->Mute()) << "who comes back hears it";
    KTCameraManager::Instance()->GoToRoom("Sky");
    Wait(1);
    Touch("Flying game/Paper plane");
    Tap(Place(board) + Vector2(2, -4));
    // One tap starts the flight and no other follows, so no ring is reached. The board still has
    // to stay until the last ring has gone by, and closes within 8 seconds after that.
    Wait(45);
    EXPECT_TRUE(IsThere(board));
    EXPECT_EQ(TextOf(board + "/Score/Text"), "0") << "nobody flies it through";
    WaitUntilGone(board, 8);  // all rings have passed
}

TEST_F(Sky, AFlyingGameWithoutABoardLeavesTheRoomAsItIs) {
    // This game names no board, so it must not lock the view, and leaving the room doesn't end it
    // as it does above. Only the restart brings back the sign that it has hidden.
    Open(R"({"name": "Game",
             "KTCAirportPlaneEasterEgg": {"plane": "Plane", "clickable": "../Begin", "gosToDisable": ["Sign"]},
             "children": [{"name": "Plane", "Rigidbody2D": {}}, {"name": "Sign"}]},
            {"use": "Button", "name": "Begin", "at": [4, 2]})",
         {"Attic"});
    Touch("Begin");
    EXPECT_FALSE(KTCameraManager::Instance()->CurrentRoom()->DisableSliderInThisRoom);
    KTCameraManager::Instance()->GoToRoom("Attic");
    Wait(1);
    EXPECT_FALSE(IsThere("Game/Sign")) << "the game goes on";
    OpenAgain();
    EXPECT_TRUE(IsThere("Game/Sign"));
}

TEST_F(Sky, TheHiddenGameIsWonByWhoeverFliesThroughAllRings) {
    Open("Sky", {"Control room"});
    std::string board = "Flying game/Board";
    Touch("Flying game/Paper plane");
    // Flies up whenever the next ring is higher.
    for (int i = 0; i < 1600 && IsThere(board + "/Aircraft"); ++i) {
        float goal = Place(board).y;
        float nearest = 99;
        for (auto* ring : At(board + "/Rings")->transform->Children()) {
            float ahead = ring->Position().x - Place(board + "/Aircraft").x;
            // A ring stays the goal until the aircraft is 0.3 past it, so that it does not turn to
            // the next one while still inside. Rings that are already inactive are left out.
            if (ring->gameObject->ActiveSelf() && ahead > -0.3f && ahead < nearest) {
                nearest = ahead;
                goal = ring->Position().y;
            }
        }
        // A tap lifts the aircraft and it sinks by itself, so only being too low is answered. At
        // 0.4 below the goal it taps, at 0.2 below it waits.
        if (Place(board + "/Aircraft").y < goal - 0.3f) Tap(Place(board) + Vector2(2, -4));
        Frame::Advance(1);
    }
    EXPECT_EQ(TextOf(board + "/Score/Text"), " ") << "it has been won";
    Wait(2.1f);
    for (int i = 1; i <= 5; ++i) {
        std::string rocket = board + "/Firework " + std::to_string(i);
        Vector2 seen = Place(rocket) - Place(board);
        // The five rockets stand 2 apart round the middle of the board, at x -4, -2, 0, 2 and 4.
        EXPECT_NEAR(seen.x, 2 * float(i) - 6, 0.1f) << "side by side";
        EXPECT_TRUE(std::abs(seen.y) < 4) << DescribePlace(seen);
    }
    WaitUntilGone(board, 3);  // after the fireworks
}

}  // namespace
