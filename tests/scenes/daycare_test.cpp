/*
 * Plays through the daycare, its yard, slides, gardens, bus stop and hamster tank with taps, drags
 * and waits, and checks where people and toys end up. Movement is mostly judged by measuring how
 * far a part gets from its place, or by waiting for it to pass a limit. Restarts and pauses are
 * put into the middle of rides and turns, and the tests state for each toy whether it goes on,
 * arrives at once or returns to its start. Other tests build small scenes from text to leave out
 * parts that a toy might expect. A thing's path changes with its parent, so PathOf is used where a
 * step can leave it in different places.
 */
#include "behaviours/characters/character.h"
#include "behaviours/garden/seed_hole.h"
#include "core/basics/user_interface.h"
#include "engine/particles/particle_system.h"
#include "engine/ui/canvas.h"
#include "heard.h"
#include "ui/bottom_menu.h"
#include "visit.h"

namespace {

// The helpers are shared by the tests below and keep no state, but DistanceMoved lets time pass in
// the scene.
struct DaycareTest : Visit {
    // Looks at where the thing hangs, not at its height. Both layers of the floor count, and the
    // search works with or without a room's name in front: "Daycare/Things/Back/Girl" passes as
    // well.
    static bool IsOnTheFloor(const std::string& thing) {
        std::string path = PathOf(thing);
        return path.find("Things/Floor/") != std::string::npos || path.find("Things/Back/") != std::string::npos;
    }

    // Counts x from the floor's own place and stays 0.8 above it, so that a thing let go there
    // drops onto it. With the floor at (10, 0.5), Floor(-2) is (8, 1.3). A room must be given with
    // its slash, as it is put directly before the path.
    static Vector2 Floor(float x, const std::string& room = "") {
        return Place(room + "Things/Floor") + Vector2(x, 0.8f);
    }

    // How far a thing moves from its place within these seconds.
    static float DistanceMoved(const std::string& path, float seconds) {
        float farthest = 0;
        Vector2 home = Place(path);
        // Runs 30 frames for a second, so 3 seconds are 90 looks at the thing. Time goes on for
        // the whole scene meanwhile, and what follows the call sees the later state.
        for (int frame = 0; frame < int(seconds * 30); ++frame) {
            Frame::Advance();
            // Keeps the greatest distance and not the last one, because a swing may be passing its
            // starting point when the time is over.
            farthest = std::max(farthest, Distance(Place(path), home));
        }
        return farthest;
    }
};

// ---- the yard

TEST_F(DaycareTest, TheSwingGoesOnAfterARestartWithWhoeverSitsThere) {
    Open("Daycare yard");
    std::string swing = "Things/Swings/Left swing", seat = swing + "/Rest/Holder/Seat";
    // At rest the seat stays within 0.01, in motion it gets further than 0.8. The wide gap between
    // the limits keeps slow settling apart from real swinging.
    EXPECT_LT(DistanceMoved(seat, 1), 0.01f);
    EXPECT_GT(DistanceMoved("Things/Swings/Right swing/Rest/Holder/Seat", 3), 0.8f) << "somebody sits there";
    Touch(swing);
    EXPECT_GT(DistanceMoved(seat, 3), 0.8f);
    Take("Things/Floor/Swing queen");
    CarryTo(seat);
    Wait(1);  // the swing waits for her
    Drop();
    EXPECT_GT(DistanceMoved(seat, 3), 0.8f) << "it doesn't stop for her";
    OpenAgain();
    EXPECT_TRUE(IsThere(seat + "/Swing queen")) << PathOf("Swing queen");
    EXPECT_GT(DistanceMoved(seat, 3), 0.8f);
    // This touch stops the swing, and then the pause comes at once. Three seconds are left for it
    // to run out before it is measured, and the restart must not set it going again.
    Touch(swing);
    UseAnotherApp();
    GoTo("Daycare yard", Place(swing).x);
    Wait(3);
    EXPECT_LT(DistanceMoved(seat, 1), 0.01f) << "it was stopped before the pause";
    OpenAgain();
    EXPECT_LT(DistanceMoved(seat, 1), 0.01f) << "it was stopped before the restart";
    Put(seat + "/Swing queen", Floor(-2));
    Wait(3);
    EXPECT_LT(DistanceMoved(seat, 1), 0.01f);
    // The swing was off through the restart and the change of riders. If it still believed itself
    // to be on, this touch would only switch it off.
    Touch(swing);
    EXPECT_GT(DistanceMoved(seat, 3), 0.8f) << "the first tap counts";
}

TEST_F(DaycareTest, TheSnailRocksWithItsRider) {
    Open("Daycare yard");
    std::string snail = "Things/Spring snail/", saddle = snail + "Seats/Saddle";
    // The upright place is read before anybody sits down. The restart comes while the snail is
    // tilted; if it took that pose for its upright one, the last check would find it away from
    // here.
    Vector2 home = Place(saddle);
    Put("Things/Floor/Snail rider", saddle);
    ASSERT_TRUE(IsThere(saddle + "/Snail rider"));
    EXPECT_GT(DistanceMoved(saddle, 4), 0.1f);
    OpenAgain();
    EXPECT_GT(DistanceMoved(saddle, 4), 0.1f);
    Put(saddle + "/Snail rider", Floor(-2));
    Wait(2);
    EXPECT_LT(Distance(Place(saddle), home), 0.01f) << "upright again, also after a restart in the middle";
}

TEST_F(DaycareTest, AMissingPartStopsNothingElse) {
    // Each toy lacks something: the snail its list of sockets, the window and the fan the fields
    // that are not given here. The test asks that the rest of their work is still done.
    Open(R"({"use": "daycare/SpringSnail", "name": "Snail", "at": [0, 0.6],
             "KTCPreschoolSpringVehichle": {"sockets": null}},
            {"use": "Touch", "name": "Blind", "at": [4, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCDaycareCurtain": {"curtain": "Sheet"}, "children": [{"name": "Sheet"}]},
            {"use": "Touch", "name": "Fan", "at": [7, 5], "BoxCollider2D": {"size": [1, 1]},
             "KTCDaycareFann": {"go": "Blades"}, "children": [{"name": "Blades"}]},
            {"use": "people/Girl", "name": "Girl", "at": [-5, 0.6]})");
    Put("Girl", "Snail/Seats/Saddle");
    EXPECT_GT(DistanceMoved("Snail/Body", 2), 0.05f);
    Touch("Blind");
    Touch("Fan");
    Wait(1);
    // The sheet begins at the window's height of 3 and is lifted by 2.53, which makes 5.53.
    EXPECT_NEAR(Place("Blind/Sheet").y, 5.53f, 0.01f);
    Touch("Fan");
    Wait(0.5f);
    // Counts the angle in quarter turns, so a finished turn gives a whole number: 270 degrees are
    // 3. Blades that stopped at 100 degrees would give 1.11 and fail; the tolerance of 0.01 is 0.9
    // degrees.
    float quarters = At<Transform>("Fan/Blades")->LocalEuler().z / 90;
    EXPECT_NEAR(quarters, std::round(quarters), 0.01f) << "the blades finish their quarter turn";
}

TEST_F(DaycareTest, TheSeesawLeansAndRocks) {
    Open("Daycare yard");
    std::string beam = "Things/Seesaw/Beam/";
    Put("Things/Floor/Snail rider", beam + "Left seat");
    Wait(1);
    // With one rider the left side must hang at least 0.3 lower. The second rider then has to set
    // the beam moving again, also after a restart with the first one seated.
    EXPECT_LT(Place(beam + "Left seat").y, Place(beam + "Right seat").y - 0.3f);
    OpenAgain();
    Put("Things/Floor/Swing queen", beam + "Right seat");
    EXPECT_GT(DistanceMoved(beam + "Left seat", 3), 0.2f);
}

TEST_F(DaycareTest, ATrampolineIsCarriedAwayWithoutWhoJumpsThere) {
    Open("Daycare yard");
    std::string trampoline = "Things/Floor/Trampoline";
    // Tries a low and a higher drop. In the second round she already sits on the cloth, which is
    // why her path is asked for each time.
    for (float height : {1, 2}) {
        Put(PathOf("Swing queen"), Place(trampoline) + Vector2(0, height));
        EXPECT_TRUE(IsThere(trampoline + "/Cloth/Swing queen")) << height << ": " << PathOf("Swing queen");
    }
    Put(PathOf("Swing queen"), Floor(-2));
    Put("Things/Floor/Grass baby", trampoline + "/Cloth");
    ASSERT_TRUE(IsThere(trampoline + "/Cloth/Grass baby"));
    Put(trampoline, Floor(-4));
    // Asks the cloth itself whether the baby is still its child, directly after the trampoline was
    // carried away.
    EXPECT_FALSE(At(trampoline + "/Cloth")->transform->FindChild("Grass baby"));
    Vector2 minder = Place("Things/Floor/Daycare minder");
    // Sets a second person close to the minder, so that the falling trampoline passes one and has
    // another behind it. It must reach the minder's own height, within 0.1, and not stay hanging
    // on either of them.
    Put(PathOf("Swing queen"), minder + Vector2(1, 0.6f));
    Put(trampoline, minder + Vector2(0, 1.7f));
    ASSERT_TRUE(IsThere(trampoline)) << "it falls past her, and hangs nowhere by its cloth …";
    EXPECT_LT(Place(trampoline).y, minder.y + 0.1f) << "… nor on who stands behind";
    std::string swinger = "Things/Swings/Right swing/Rest/Holder/Seat/Sky swinger";
    // Lets the trampoline go at about ten heights above somebody who is swinging. Its path is
    // looked up each time, and it has to end below 2 in each case.
    for (float height = 0.5f; height < 1.5f; height += 0.1f) {
        Put(PathOf("Trampoline"), Place(swinger) + Vector2(0, height));
        EXPECT_LT(Place(PathOf("Trampoline")).y, 2) << "past who swings, from " << height;
    }
}

// ---- the slides

TEST_F(DaycareTest, EverySlideEndsOnTheFloor) {
    Open("Daycare slides");
    for (std::string slide : {"Tower/Big slide", "Tower/Tube", "Bee slide/Back", "Perch/Platform"}) {
        std::string top = "Things/" + slide, girl = "Tube explorer";
        // The same girl tries one slide after the other, and each round picks her up where the
        // last one left her.
        Take(PathOf(girl));
        CarryTo(top);
        Release();
        Wait(0.5f);
        // She must still be on the slide after half a second, or the restart would not fall into
        // her way down and the test would show nothing.
        ASSERT_TRUE(PathOf(girl).find(slide) != std::string::npos) << slide;
        Vector2 start = Place(top);
        OpenAgain();  // while she slides
        GoTo(Room(), start.x);
        Wait(6);
        ASSERT_TRUE(IsOnTheFloor(girl)) << slide << ": " << PathOf(girl);
        // Being on the floor is not enough: she must have come at least 1.4 to the side, so a drop
        // straight down from the top fails. Her scale has to be 1 again too, which rules out a
        // size or a mirrored pose left over from the slide.
        EXPECT_GT(std::abs(Place(PathOf(girl)).x - start.x), 1.4f) << slide;
        EXPECT_EQ(Vector2(At(PathOf(girl))->transform->LocalScale()), Vector2(1, 1)) << slide;
    }
}

TEST_F(DaycareTest, ASlideMayStandApartFromItsSeat) {
    // The slide finds its seat by a path beside it and takes its own place as the end. The seat is
    // at x 0 and the end at x 3.
    Open(R"({"use": "Place", "name": "Seat", "at": [0, 3], "takes": "Default\\CharSitArea",
             "BoxCollider2D": {"size": [2, 2]}},
            {"name": "Slide", "at": [3, 0.6], "KTCPreschoolSlideDown": {"socket": "../Seat", "endPos": "."}},
            {"use": "people/Girl", "name": "Girl", "at": [-5, 0.6]})");
    Put("Girl", "Seat");
    ASSERT_EQ(At<KTSocket>("Seat")->Count(), 1);
    Wait(4);
    EXPECT_NEAR(Place(PathOf("Girl")).x, 3, 0.1f);
    // She is at the end of the slide, but the seat still counts her as its guest. Taking her out
    // of view and back ends that, as a finger would.
    EXPECT_EQ(At<KTSocket>("Seat")->Count(), 1) << "until a finger takes her";
    auto girl = At<KTECharacterController>(PathOf("Girl"));
    SlideOutOfView(girl);
    SlideIntoView(girl);
    EXPECT_EQ(At<KTSocket>("Seat")->Count(), 0) << "or until she comes back from the menu strip";
}

TEST_F(DaycareTest, ACushionCanBeTakenWhenItIsFree) {
    // The content switches off both the cushion's collider and its dragging while the girl sits on
    // it. Once she is gone, both have to work, or the cushion would stay where it is.
    Open(R"({"use": "daycare/Cushion", "name": "Cushion", "at": [0, 0.6], "BoxCollider2D": {"enabled": false},
             "KTDraggableObject": {"enabled": false}, "below": {"Seat": {"children": [{"use": "people/Girl", "name": "Girl"}]}}})");
    Put("Cushion/Seat/Girl", OnFloor(-5));
    Put("Cushion", OnFloor(4));
    EXPECT_NEAR(Place(PathOf("Cushion")).x, 4, 0.5f);
}

TEST_F(DaycareTest, APieceSwitchesOnThePlaceBehindIt) {
    Open(R"({"use": "Place", "name": "Gap", "at": [0, 2], "takes": "Daycare\\Bridge piece",
             "BoxCollider2D": {"size": [2, 2]}, "KTCBridgeControler": {"socket2": "../Top"}},
            {"use": "Place", "name": "Top", "at": [4, 3], "takes": "Default\\CharSitArea",
             "BoxCollider2D": {"size": [2, 2]}, "KTSocket": {"enabled": false}},
            {"use": "daycare/BridgePiece", "name": "Ladder", "picture": "daycare/ladder", "at": [-3, 0.6]},
            {"use": "people/Girl", "name": "Girl", "at": [-5, 0.6]})");
    auto countOnTop = [] { return At<KTSocket>("Top")->Count(); };
    // The upper place is switched off, so the girl is dropped there in vain. With the ladder in
    // the gap the same drop must succeed, and the restart must keep both.
    Put("Girl", "Top");
    EXPECT_EQ(countOnTop(), 0);
    Put("Ladder", "Gap");
    Put("Girl", "Top");
    EXPECT_EQ(countOnTop(), 1);
    OpenAgain();
    EXPECT_EQ(countOnTop(), 1);
    // Taking the ladder away has to empty the place above it at once; no wait follows.
    Put("Gap/Ladder", OnFloor(-3));
    EXPECT_EQ(countOnTop(), 0);
}

TEST_F(DaycareTest, ASlideNeedsNoWayOfItsOwn) {
    for (std::string slide : {"KTCBigSlide", "KTCDaycareTubeSlide"}) {
        // The name of the slide's script is put into the text as a key, so both kinds are tried in
        // the same scene. Neither gets a path to follow, only the wish that the rider gets off at
        // the end.
        Open(R"({"use": "Place", "name": "Top", "at": [0, 4.5], "takes": "Default\\CharSitArea",
                 "BoxCollider2D": {"size": [2, 2]}, ")" +
             slide + R"(": {"getsOff": true}},
                {"use": "people/Girl", "name": "Girl", "at": [-5, 0.6]})");
        Put("Girl", "Top");
        ASSERT_EQ(At<KTSocket>("Top")->Count(), 1) << slide;
        Wait(5);
        EXPECT_EQ(At<KTSocket>("Top")->Count(), 0) << slide;
        EXPECT_EQ(Vector2(At(PathOf("Girl"))->transform->LocalScale()), Vector2(1, 1)) << slide;
    }
}

TEST_F(DaycareTest, ASlideWaitsForWhoeverIsOutOfSight) {
    Open(R"({"use": "Place", "name": "Top", "at": [0, 4.5], "takes": "Default\\CharSitArea",
             "BoxCollider2D": {"size": [2, 2]}, "KTCBigSlide": {"getsOff": true}},
            {"use": "people/Girl", "name": "Girl", "at": [-5, 0.6]})");
    // This pointer is used through the whole ride, which is possible because the test doesn't
    // restart.
    auto girl = Take("Girl")->Get<KTECharacterController>();
    CarryTo("Top");
    Release();
    // Each round takes two frames, one out of sight and one in sight. Sixty rounds are 120 frames,
    // four seconds at the 30 frames that DistanceMoved counts for a second. She must stay within 5
    // of the middle throughout and still arrive.
    for (int glance = 0; glance < 60; ++glance) {  // one of them falls on the end of each stretch
        SlideOutOfView(girl);
        Frame::Advance(1);
        SlideIntoView(girl);
        Frame::Advance(1);
        EXPECT_LT(std::abs(girl->WorldPosition().x), 5);
    }
    EXPECT_TRUE(IsOnTheFloor("Girl"));
}

TEST_F(DaycareTest, ThePerchNeedsALadderOrASlide) {
    Open("Daycare slides");
    std::string perch = "Things/Perch/";
    // With the gap empty the platform must refuse the climber. The ladder then opens it, and the
    // restart has to leave it open.
    Put(perch + "Gap/Green slide", Floor(-1));
    Put("Things/Floor/Ladder climber", Place(perch + "Platform"));
    EXPECT_EQ(At<KTSocket>(perch + "Platform")->Count(), 0);
    Put(PathOf("Ladder climber"), Floor(3));
    Put("Things/Floor/Ladder", perch + "Gap");
    OpenAgain();
    // The ladder leans by 43.2 degrees, since 360 - 316.8 is 43.2. It is read after the restart,
    // so the tilt has to be there again without the ladder being put in anew.
    EXPECT_NEAR(At<KTDraggableObject>(perch + "Gap/Ladder")->LocalRotation(), 316.8f, 0.1f);
    Put("Things/Floor/Tube explorer", perch + "Platform");
    // she has climbed down
    WaitUntil([&] { return Place(PathOf("Tube explorer")).x < Place(perch + "Platform").x - 2; }, 4);
    Put("Things/Floor/Log ladder", perch + "Gap");
    EXPECT_TRUE(IsThere(perch + "Gap/Log ladder")) << "in place of the other one";
    Wait(1);
    // The old ladder must fall at least 1 below the gap, or it would lie over the new one and be
    // touched in its place.
    EXPECT_LT(Place(PathOf("Ladder")).y, Place(perch + "Gap").y - 1) << "which lies before it, out of its way";
    // A swap both removes a piece and adds one. The departure of the old ladder must not shut the
    // platform, because the new one already stands in the gap.
    EXPECT_TRUE(At<KTSocket>(perch + "Platform")->Collider()->Enabled());
}

// ---- the rabbit garden

TEST_F(DaycareTest, ToysRestWhereTheirContentHasThem) {
    Open(R"({"name": "Bridge", "at": [0, 0.6], "KTIdentifier": {},
             "KTCPreschoolBridge": {"socket": "Walk", "bridgeR": ["1", "2", "3"]},
             "children": [{"name": "1", "at": [-1, 0.8], "KTIdentifier": {}},
                          {"name": "2", "at": [0, 0.9], "KTIdentifier": {}},
                          {"name": "3", "at": [1, 0.8], "KTIdentifier": {}},
                          {"use": "Place", "name": "Walk", "at": [0, 1], "takes": "Default\\CharStandArea",
                           "BoxCollider2D": {"size": [3, 2], "offset": [0, 1]}}]},
            {"use": "Touch", "name": "Pane", "at": [5, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCPreschoolBusWindow": {}},
            {"use": "Touch", "name": "Window", "at": [8, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCDaycareCurtain": {"curtain": "Blind", "down": "Area"},
             "children": [{"name": "Blind", "at": [0, 4]}, {"name": "Area", "BoxCollider2D": {}}]},
            {"use": "daycare/Bus", "name": "Route", "at": [-20, 0.6],
             "below": {"Bus": {"KTCPreschoolBusController": {"waitsAtZero": false}}}},
            {"use": "daycare/TrafficLight", "name": "Light", "at": [2, 0.6]},
            {"use": "people/Girl", "name": "Girl", "at": [-5, 0.6]})");
    std::map<std::string, Vector2> places{{"Bridge/1", {}}, {"Bridge/2", {}},     {"Bridge/3", {}},
                                          {"Pane", {}},     {"Window/Blind", {}}, {"Route/Bus", {}}};
    // Records where the content has the parts before anything moves. The last loop compares with
    // these places, so this must stay ahead of the first touch.
    for (auto& [part, place] : places) place = Place(part);
    // The planks were given 1 to the left and 1 to the right, so they must be 2 apart: the bridge
    // may not arrange them anew when it starts.
    EXPECT_NEAR(places["Bridge/3"].x - places["Bridge/1"].x, 2, 0.01f);
    Put("Girl", "Bridge/Walk");
    Touch("Pane");
    Touch("Window");
    Touch("Light");
    Wait(4);
    UseAnotherApp();
    Wait(1);
    // The toys are all away from their places now: the bus has come 16.2 along its route, the
    // blind is 2.53 up, the plank has sunk and the pane is down by 1. Without these checks the
    // final comparison could pass with toys that never moved.
    EXPECT_NEAR(Place("Route/Bus").x, places["Route/Bus"].x + 16.2f, 0.01f);
    EXPECT_NEAR(Place("Window/Blind").y, places["Window/Blind"].y + 2.53f, 0.01f);
    EXPECT_LT(Place("Bridge/2").y, places["Bridge/2"].y - 0.04f);
    EXPECT_NEAR(Place("Pane").y, places["Pane"].y - 1, 0.01f);
    // Restarts twice, because a toy that takes its moved place for its resting one would be off by
    // that distance afterwards, and might be further off each time.
    for (int day = 0; day < 2; ++day) OpenAgain();
    Put("Bridge/Walk/Girl", OnFloor(-5));
    Wait(5);
    for (auto& [part, place] : places) EXPECT_LT(Distance(Place(part), place), 0.01f) << part;
}

TEST_F(DaycareTest, TheBridgeSagsOnceItsPlankIsIn) {
    Open("Rabbit garden");
    std::string bridge = "Things/Bridge/", walk = bridge + "Walk/Place", builder = "/Bridge builder";
    // Without the plank the bridge takes nobody, so the builder falls through to somewhere else
    // and is fetched by PathOf.
    Put("Things/Floor/Bridge builder", Place(walk));
    EXPECT_EQ(At<KTSocket>(walk)->Count(), 0) << "there is a gap";
    Put(PathOf("Bridge builder"), Floor(-3));
    OpenAgain();
    Put("Things/Floor/Spare plank", bridge + "3/Gap");
    ASSERT_TRUE(IsThere(bridge + "3/Gap/Spare plank"));
    // Measured with the plank in and nobody on the bridge. The later limits count from here:
    // sagging means more than 0.1 lower, level means within 0.01.
    float level = Place(bridge + "3/Gap").y;
    Put(PathOf("Bridge builder"), walk);
    Wait(1);
    EXPECT_LT(Place(bridge + "3/Gap").y, level - 0.1f);
    UseAnotherApp();
    // Only 0.2 seconds after the pause it must still be low. A bridge that began again from its
    // level place would be caught on its way down.
    Wait(0.2f);
    EXPECT_LT(Place(bridge + "3/Gap").y, level - 0.1f) << "it doesn't sag anew";
    OpenAgain();
    Wait(1);
    EXPECT_LT(Place(bridge + "3/Gap").y, level - 0.1f);
    Put(walk + builder, Floor(-3));
    // When the builder leaves, the planks first swing about and then settle, so movement is
    // checked before the final height.
    EXPECT_GT(DistanceMoved(bridge + "2/Plank", 1), 0.02f) << "it wobbles";
    Wait(4);
    EXPECT_NEAR(Place(bridge + "3/Gap").y, level, 0.01f);
}

TEST_F(DaycareTest, TheRabbitPeepsOutAndComesForItsFood) {
    Open("Rabbit garden");
    std::string patch = "Things/Rabbit patch/", rabbit = patch + "Rabbit", dish = patch + "Dish";
    Touch(patch + "Grass");
    EXPECT_TRUE(PictureOf(rabbit).starts_with("daycare/rabbit"));
    Put("Things/Floor/Turnip", dish);  // while the rabbit is out
    std::set<std::string> seen;
    // Looks at the rabbit in each of 150 frames, about five seconds, because a picture of its meal
    // may be shown only briefly. A single look at the end would find it gone.
    for (int frame = 0; frame < 150; ++frame) {
        Frame::Advance();
        seen.insert(PictureOf(rabbit));
    }
    EXPECT_TRUE(seen.contains("daycare/rabbit_turnip_1"));
    EXPECT_EQ(At<KTSocket>(dish)->Count(), 0);
    EXPECT_EQ(PictureOf(rabbit), "");

    // The carrot is shown at half its size on the dish after three frames. The restart comes
    // before the rabbit has had it, and the meal has to take place all the same.
    Take("Things/Floor/Carrot");
    CarryTo(dish);
    Release();
    Frame::Advance(3);
    EXPECT_FLOAT_EQ(At(dish + "/Carrot")->transform->LocalScale().x, 0.5f) << "it can't wait";
    OpenAgain();  // before the rabbit could eat
    Wait(4);
    EXPECT_EQ(PictureOf(rabbit), "");
    EXPECT_EQ(At<KTSocket>(dish)->Count(), 0);
    // The carrot is dropped on the grass and not on the dish, and must still land in the dish's
    // place.
    Put("Things/Floor/Second carrot", patch + "Grass");
    EXPECT_EQ(At<KTSocket>(dish)->Count(), 1) << "it lies where the rabbit peeped out";
}

TEST_F(DaycareTest, TheRabbitOnlyComesForWhatItCanEat) {
    // The carrot lies in the dish from the start, so the rabbit has to come without anybody
    // putting food there.
    Open(R"({"use": "Place", "name": "Dish", "at": [0, 1], "takes": "Daycare\\Rabbit food",
             "children": [{"use": "Food", "name": "food_002", "picture": "food/carrot"}],
             "KTCPreschoolSpawnRabbit": {"rabbit": "../Rabbit", "animationSpeed": 0.1, "frames": [
                "toys/drum", "toys/drum", "toys/drum", "toys/drum", "toys/drum", "toys/drum", "toys/drum", "toys/ball"]}},
            {"name": "Rabbit", "KTIdentifier": {}, "picture": "toys/drum"},
            {"use": "Food", "name": "Apple", "at": [-4, 1], "picture": "food/apple"})");
    Wait(2);
    // An eaten carrot stays in the dish while it grows back. The rabbit must not take it for a new
    // one, or it would come again and again to a meal that isn't there.
    EXPECT_TRUE(At<KTDraggableObject>("Dish/food_002")->IsGrowingBack()) << "eaten";
    EXPECT_EQ(PictureOf("Rabbit"), "") << "not before the carrot is there again";
    // The dish does accept the apple, but the rabbit stays away and the apple remains.
    Put("Apple", "Dish");
    Wait(0.3f);
    EXPECT_EQ(PictureOf("Rabbit"), "");
    EXPECT_TRUE(IsThere("Dish/Apple"));
}

TEST_F(DaycareTest, TheSprinklerMakesFlowersGrow) {
    Open("Rabbit garden");
    std::string bed = "Things/Beds/Middle bed", wheel = "Things/Sprinkler/Wheel";
    // The soil is touched before the tulips are brought, and after three seconds the bed must
    // report a plant.
    Touch(bed + "/Soil");
    Put("Things/Floor/Tulips", bed);
    Wait(3);
    auto hole = At<KTESeedHole>(bed);
    ASSERT_TRUE(hole->hasPlant);
    Touch(wheel);
    Wait(0.5f);
    // Half a second of water is too little. This is the last use of the old pointer; after the
    // restart the bed is looked up again.
    EXPECT_FALSE(hole->isGrown);
    OpenAgain();
    Wait(8);
    EXPECT_TRUE(At<KTESeedHole>(bed)->isGrown) << "the water ran on";
}

// ---- the train

TEST_F(DaycareTest, TheTrainBringsItsPassengersBack) {
    Open("Train garden");
    std::string train = "Things/Toy train/Platform/Train", lever = "Things/Toy train";
    std::string girl = train + "/Pink wagon/Seat/First passenger";
    // The train must return to exactly this place, whether its trip ends by itself or by a
    // restart.
    Vector2 platform = Place(train);
    Put("Things/Floor/First passenger", train + "/Pink wagon/Seat");
    ASSERT_TRUE(IsThere(girl));
    Touch(lever);
    // Waits for a place and not for a time, so that the train is certainly moving when the test
    // reaches for a wagon. Taking it has to fail with an exception.
    WaitUntil([&] { return Place(train).x > platform.x + 5; }, 2);
    EXPECT_ANY_THROW(Take(train + "/Yellow wagon")) << "nothing can be taken out of a moving train";
    UseAnotherApp();
    WaitUntil([&] { return Place(train).y < platform.y - 2; }, 4);  // on the lower track
    // The restart comes on the lower track, more than 2 below the platform. The train must be back
    // at once, with its passenger still seated.
    OpenAgain();
    EXPECT_EQ(Place(train), platform);
    EXPECT_TRUE(IsThere(girl));

    Touch(lever);
    Wait(1);
    // A second touch in the middle of the trip neither stops the train nor turns it round; it
    // still ends at its platform.
    Touch(lever);  // the train goes on to the end of its trip
    Wait(15);
    EXPECT_EQ(Place(train), platform);
    EXPECT_TRUE(IsThere(girl));
    Put(girl, Floor(0));
    EXPECT_TRUE(IsThere("Things/Floor/First passenger"));

    // A wagon taken out leaves a gap, and the next one closes it. The pink one is then let go
    // slightly beside the yellow one and must be coupled again instead of falling.
    Put(train + "/Pink wagon", Floor(3));
    EXPECT_GT(Place(train + "/Yellow wagon").x, platform.x) << "it has moved up";
    Put("Things/Floor/Second passenger", train + "/Yellow wagon/Seat");
    Put("Things/Floor/Pink wagon", Place(train + "/Yellow wagon") + Vector2(0.2f, 0.3f));
    EXPECT_TRUE(IsThere(train + "/Pink wagon")) << "dropped onto another one";
    // Even when it is aimed at the shed, the locomotive goes back to the train. Only on the floor,
    // away from it, does it stay uncoupled, and then the lever does nothing.
    Put(train + "/train_1", "Things/Toy train/Shed place");
    EXPECT_TRUE(IsThere(train + "/train_1")) << "it couples itself to the train";
    Put(train + "/train_1", Floor(-3));
    Touch(lever);
    EXPECT_LT(DistanceMoved(train, 1), 0.01f) << "without a locomotive";
}

TEST_F(DaycareTest, ATrainNeedsNoTracksAndNoLever) {
    // The train gets neither tracks nor a switch, only two places. These count in the world and
    // not from the toy, which stands at 0.6: the yellow wagon must be at (-3, 3.7) and not 0.6
    // higher.
    Open(R"({"use": "daycare/Train", "at": [0, 0.6],
             "KTCTrain": {"tracks": null, "swich": null, "listOfPos": [[-1, 3.7], [-3, 3.7]]}})");
    std::string train = "Toy train/Platform/Train";
    Vector2 platform = Place(train);
    EXPECT_LT(Distance(Place(train + "/Yellow wagon"), {-3, 3.7f}), 0.01f) << "a place in the world";
    Touch("Toy train");
    WaitUntil([&] { return Place(train).x > platform.x + 5; }, 4);
    WaitUntil([&] { return Place(train).y < platform.y - 2; }, 1);
    Touch("Toy train");
    Wait(10);
    EXPECT_EQ(Place(train), platform);
}

TEST_F(DaycareTest, WhoeverIsCalledAwayFromTheTrainHasFreeHands) {
    Open("Train garden", {"Rabbit garden"});
    std::string girl = "First passenger";
    Put("Things/Floor/" + girl, "Things/Toy train/Platform/Train/Pink wagon/Seat");
    Touch("Things/Toy train");
    Wait(1);
    // Leaving the room during the ride sends the passenger to the menu, since she is on her way
    // when the player goes.
    GoTo("Rabbit garden", 0);
    Wait(2);
    // In the menu she can't be found by a path in a room, so she is searched by name in the list
    // of characters.
    auto person = std::ranges::find(KTECharacterController::characters, girl, &Object::GetName);
    ASSERT_TRUE(person != KTECharacterController::characters.end() && (*person)->IsInMenu());
    // Her group has to be chosen before the menu is shown, so that she is in the strip and can be
    // pressed.
    BottomMenu::Instance()->SetActiveMenuGroup((*person)->GetGroupString());
    BottomMenu::Instance()->ShowMenu();
    Wait(1);
    Press((*person)->WorldPosition() + Vector2(0, 1));
    // The finger rests for a few frames before it moves up by 5, so that she is lifted out of the
    // strip and not just brushed.
    Frame::Advance(8);
    Move(Finger() + Vector2(0, 5), 15);
    Release();
    Wait(2);
    ASSERT_TRUE(PathOf(girl).starts_with("Rabbit garden/")) << PathOf(girl);
    // A passenger's hands are shut while the train runs. Taken out of it in this way she has to
    // get them back, although the train itself has not arrived.
    EXPECT_FALSE((*person)->socketData.leftHand->Collider()->IsLocked()) << "the train goes on without her";
}

// ---- the bus stop

TEST_F(DaycareTest, TheBusComesAndGoes) {
    Open("Bus stop");
    std::string bus = "Things/Bus route/Bus", light = "Things/Traffic light", boy = bus + "/Middle seat/Bus spotter";
    EXPECT_EQ(PictureOf(light + "/Green"), "daycare/lamp_green") << "it waits with two passengers";
    EXPECT_EQ(ShownChild(bus + "/Door"), "Open");
    // The bus stands at the stop when the room opens, so the first touch sends it away and the
    // second calls it back.
    Touch(light);
    Wait(4);
    // Both ends of the route are read from the running bus, and the comparisons after the restarts
    // are exact.
    Vector2 away = Place(bus);
    Touch(light);
    EXPECT_EQ(PictureOf(light + "/Red"), "daycare/lamp_red");
    WaitUntil([&] { return PictureOf(light + "/Green") == "daycare/lamp_green"; }, 4);
    EXPECT_EQ(ShownChild(bus + "/Door"), "Open");
    Vector2 busStop = Place(bus);
    EXPECT_GT(busStop.x, away.x + 10);
    Put("Things/Floor/Bus spotter", bus + "/Middle seat");
    ASSERT_TRUE(IsThere(boy));
    OpenAgain();
    EXPECT_EQ(Place(bus), busStop);
    EXPECT_EQ(PictureOf(light + "/Green"), "daycare/lamp_green");
    // The restart falls 1.2 seconds into the departure. The bus must then be away already, with
    // its door shut, and the boy must still be in it when it returns.
    Touch(light);
    Wait(1.2f);
    OpenAgain();  // while the bus leaves
    EXPECT_EQ(Place(bus), away);
    EXPECT_EQ(ShownChild(bus + "/Door"), "Shut");
    Touch(light);
    WaitUntil([&] { return Place(bus) == busStop; }, 5);
    EXPECT_TRUE(IsThere(boy));
}

TEST_F(DaycareTest, WhoRidesInTheBusLooksOutOfItsWindow) {
    Open("Bus stop");
    std::string bus = "Things/Bus route/Bus";
    GoTo("Bus stop", Place("Bus stop").x + 4);
    Put("Things/Floor/Bus minder", bus + "/Middle seat");
    // Compares her mouth with a height of 3.6 above the bus, so that she is seated low enough to
    // look out and isn't hidden by the roof.
    EXPECT_LT(At<KTECharacterController>(bus + "/Middle seat/Bus minder")->socketData.mouth->WorldPosition().y,
              Place(bus).y + 3.6f)
        << "her face is at the window";
    Put(bus + "/Front seat/Little bus driver", OnFloor(2));
    std::string pane = bus + "/Front window/Pane";
    float shut = Place(pane).y;
    Touch(pane);
    // After 0.3 seconds the pane is still on its way, and the restart has to finish that: exactly
    // 1 lower, without a second touch. The next touch shuts it again.
    Wait(0.3f);
    OpenAgain();
    EXPECT_NEAR(Place(pane).y, shut - 1, 0.01f) << "it went on opening";
    Touch(pane);
    Wait(1);
    EXPECT_NEAR(Place(pane).y, shut, 0.01f);
}

TEST_F(DaycareTest, ThePinkCarFollowsTheFingerToTheEndOfItsTrack) {
    Open("Bus stop");
    std::string car = "Things/Car track/Pink car";
    Put("Things/Floor/Car racer", car + "/Seat");
    ASSERT_TRUE(IsThere(car + "/Seat/Car racer"));
    // The finger's moves are counted from this first point, not from where the car is at the time.
    Vector2 from = Middle(car);
    GoTo(Room(), from.x);
    Press(from);
    Move(from + Vector2(-4, 0), 20);
    Wait(1);
    EXPECT_LT(Place(car).x, from.x - 3);
    // Goes 6 to the right of the start, past the end of the track. The car follows only as far as
    // the right end and must wait there while the finger is still down.
    Move(from + Vector2(6, 0), 20);
    Wait(2);
    Release();
    EXPECT_NEAR(Place(car).x, Place("Things/Car track/Right end").x, 0.1f);
}

// ---- inside

TEST_F(DaycareTest, MatsAreRolledUpInTheirStore) {
    Open("Daycare");
    std::string store = "Things/Mat store/Mats/", mat = "Things/Floor/Blue mat";
    // A pillow lies flat on a mat and is soft anywhere else, so its picture has to change each
    // time it is put down.
    Put("Things/Floor/Starry pillow", mat + "/Pillow place");
    EXPECT_EQ(ShownChild(mat + "/Pillow place/Starry pillow/Pictures"), "Flat");
    Put(mat + "/Pillow place/Starry pillow", Floor(3));
    EXPECT_EQ(ShownChild(PathOf("Starry pillow") + "/Pictures"), "Soft");
    Put(PathOf("Starry pillow"), mat + "/Pillow place");
    Put(mat, Place(store + "Sunny mat") + Vector2(1, 0));
    std::string pillow = "/Pillow place/Starry pillow";
    ASSERT_TRUE(IsThere(store + "Blue mat" + pillow)) << "it is put away with its pillow";
    // A rolled mat holds its pillow inside, where no finger may reach it. This is asked again
    // after the restart, and the pillow must be free once the mat has been taken out.
    EXPECT_FALSE(CanTouch(store + "Blue mat" + pillow));
    EXPECT_EQ(ShownChild(store + "Blue mat/Pictures"), "Rolled");
    // When the striped mat leaves, the sunny one has to move up to exactly this place, and the
    // restart must not open the gap again.
    Vector2 firstPlace = Place(store + "Striped mat");
    Put(store + "Striped mat", Floor(-2));
    EXPECT_EQ(Place(store + "Sunny mat"), firstPlace);
    OpenAgain();
    EXPECT_EQ(Place(store + "Sunny mat"), firstPlace);
    EXPECT_EQ(ShownChild("Things/Floor/Striped mat/Pictures"), "Flat");
    EXPECT_FALSE(CanTouch(store + "Blue mat" + pillow));
    Put("Things/Floor/Mat sleeper", "Things/Floor/Striped mat/Sleeping place");
    Wait(1);
    EXPECT_FALSE(
        At<KTECharacterController>("Things/Floor/Striped mat/Sleeping place/Mat sleeper")->visualData.AreEyesOpen());
    Put(store + "Blue mat", Floor(3));
    EXPECT_TRUE(CanTouch(PathOf("Blue mat") + pillow)) << "it was rolled in";
}

TEST_F(DaycareTest, TheFanTurnsAfterARestart) {
    Open("Daycare");
    std::string fan = "Things/Ceiling fan";
    // Compares two angles 0.1 seconds apart, so asking lets time pass. The blades are looked up
    // each time, because the test restarts between the questions.
    auto turns = [&] {
        float before = At<Transform>(fan + "/Blades")->LocalEuler().z;
        Wait(0.1f);
        return At<Transform>(fan + "/Blades")->LocalEuler().z != before;
    };
    EXPECT_FALSE(turns());
    Touch(fan);
    // No time is left between the touch and the restart, so the switch itself must be remembered
    // and not only the movement.
    OpenAgain();
    EXPECT_TRUE(turns());
    EXPECT_TRUE(At(fan + "/Wind")->Within<ParticleSystem>()->IsPlaying());
    Touch(fan);
    OpenAgain();
    EXPECT_FALSE(turns());
}

TEST_F(DaycareTest, TheSeasonIsThatOfThePreschool) {
    Open("Daycare", {"Preschool", "Preschool garden", "Rabbit garden"});
    std::string box = "Daycare/Things/Season box/";
    // Five views in three of the rooms must show the same season. Each has one child for a season,
    // and the name of the visible one is compared.
    auto expect = [&](const std::string& season) {
        for (std::string view : {box + "Views", box + "Flags", std::string("Rabbit garden/Things/Apple tree"),
                                 std::string("Rabbit garden/Lawns"), std::string("Preschool/Things/Seasons/Stage")})
            EXPECT_EQ(ShownChild(view), season) << view;
    };
    expect("Spring");
    Touch(box + "Wheel");
    Wait(2);
    expect("Summer");
    EXPECT_EQ(ShownChild(box + "Shutters"), "Open");
    Touch(box + "Wheel");
    Wait(0.4f);
    // The wheel hasn't finished its turn, yet the restart must already show the next season
    // everywhere, with the shutters open.
    OpenAgain();  // while the wheel turns
    expect("Autumn");
    EXPECT_EQ(ShownChild(box + "Shutters"), "Open");
    // The dial in the other building sets a season directly. The next turn of the wheel has to go
    // on from there, from winter round to spring.
    Touch("Preschool/Things/Seasons/Dial/Winter");
    Wait(0.3f);
    UseAnotherApp();  // behind the closing door of the display
    Wait(2);
    expect("Winter");
    Touch(box + "Wheel");
    Wait(2);
    expect("Spring");
}

TEST_F(DaycareTest, ABoxMayHaveASeasonOfItsOwn) {
    // The left box is told not to change the town. Its one turn makes it summer there and leaves
    // the right one in spring; two turns on the right lead to autumn and leave the left one in
    // summer.
    Open(R"({"use": "daycare/SeasonBox", "name": "Left", "at": [-4, 0.6],
             "below": {"Wheel": {"KTCDaycareSeasonSelector": {"changesTown": false}}}},
            {"use": "daycare/SeasonBox", "name": "Right", "at": [4, 0.6]})");
    Touch("Left/Wheel");
    Wait(2);
    OpenAgain();
    EXPECT_EQ(ShownChild("Left/Views"), "Summer");
    EXPECT_EQ(ShownChild("Right/Views"), "Spring");
    for (int turn = 0; turn < 2; ++turn) {
        Touch("Right/Wheel");
        Wait(2);
    }
    EXPECT_EQ(ShownChild("Left/Views"), "Summer");
    EXPECT_EQ(ShownChild("Right/Views"), "Autumn");
}

TEST_F(DaycareTest, ATapPaintsAHand) {
    Open(R"({"use": "Machine", "name": "Hand", "at": [0, 2], "picture": "daycare/hand", "KTCDaycareHandColor": {}})");
    EXPECT_EQ(At<SpriteRenderer>("Hand")->GetColor(), kWhite);
    Touch("Hand");
    // The colour stands in parentheses because the commas between its braces would otherwise split
    // it into several arguments of the macro.
    EXPECT_EQ(At<SpriteRenderer>("Hand")->GetColor(), (Color{1, 0, 1, 1}));
}

TEST_F(DaycareTest, TheBlindComesDownBehindItsSill) {
    Open("Daycare");
    std::string window = "Things/Window with a blind", blind = window + "/Hung/Blind";
    float down = Place(blind).y;
    Touch(blind);
    WaitUntil([&] { return Place(blind).y > down + 2; }, 1);
    // The pillow is put on the sill while the blind is up. The blind must come down behind it, and
    // the pillow can then still be taken.
    Put("Things/Floor/Pillow of hearts", window + "/Sill");
    ASSERT_TRUE(IsThere(window + "/Sill/Pillow of hearts"));
    OpenAgain();
    EXPECT_GT(Place(blind).y, down + 2);
    Touch(window);
    Wait(1);
    EXPECT_NEAR(Place(blind).y, down, 0.01f);
    Put(window + "/Sill/Pillow of hearts", Floor(0));
    EXPECT_TRUE(IsThere("Things/Floor/Pillow of hearts"));
}

// ---- the tank

TEST_F(DaycareTest, TheHamsterEatsAndRuns) {
    Open("Daycare", {"HamsterTank"});
    // A part of the interface may be hidden in two ways: its object is switched off, or only its
    // canvas is. The name has to be in the list, because the result of the search is used
    // directly.
    auto isSeen = [](const char* piece) {
        auto interface = std::ranges::find(KTUserInterface::interfaces, std::string(piece), &Object::GetName);
        auto canvas = (*interface)->Get<Canvas>();
        return (*interface)->gameObject->ActiveInHierarchy() && (!canvas || canvas->Enabled());
    };
    Touch("Daycare/Into the tank");
    Wait(1);
    ASSERT_EQ(Room(), "HamsterTank");
    EXPECT_FALSE(isSeen("OverlayCanvas")) << "the buttons in the corners";
    EXPECT_TRUE(isSeen("Hearts bar") && isSeen("Day canvas"));
    std::string tank = "HamsterTank/Things/", hamster = tank + "Floor/Hungry hamster", wheel = tank + "Hamster wheel/";
    Take(tank + "Floor/Sunflower seed");
    CarryTo(hamster + "/Pictures/Mouth region");
    // The seed stays in the finger at the hamster's mouth. It stops moving with the finger when it
    // has been eaten, which must happen before the finger is lifted.
    ASSERT_TRUE(At<KTDraggableObject>(PathOf("Sunflower seed"))->IsMoving());
    // eaten out of the finger
    WaitUntil([&] { return !At<KTDraggableObject>(PathOf("Sunflower seed"))->IsMoving(); }, 1.5f);
    Drop();

    Put(hamster, wheel + "Inside");
    // Gives the wheel's present angle, and two readings 0.3 seconds apart tell whether it turns.
    // It must turn while the hamster is inside, also after a restart, and stand still when he has
    // left.
    auto angle = [&] { return At(wheel + "Wheel")->transform->LocalEuler().z; };
    float then = angle();
    Wait(0.3f);
    EXPECT_NE(angle(), then);
    OpenAgain();
    then = angle();
    Wait(0.3f);
    EXPECT_NE(angle(), then);
    EXPECT_TRUE(IsHeard("museum/rattle"));
    // Put on the rim of the tank, the hamster must not stay there but drop back to the floor.
    Put(wheel + "Inside/Hungry hamster", tank + "Rim/Edge");
    EXPECT_TRUE(IsOnTheFloor("Hungry hamster")) << "it has fallen in";
    then = angle();
    Wait(0.3f);
    EXPECT_EQ(angle(), then);
    Touch("HamsterTank/Out of the tank");
    Wait(1);
    EXPECT_EQ(Room(), "Daycare");
    EXPECT_TRUE(isSeen("OverlayCanvas"));
}

}  // namespace
