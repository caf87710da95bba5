/*
 * Plays with a hotel pool through simulated touches and checks where people, animals and toys end
 * up. A test opens either a small room described in JSON or the "Hotel pool" room, moves things
 * with Take, CarryTo and Drop or Release (or Put in one step), lets time pass and then reads
 * heights, x positions or paths. A thing that enters the pool is looked up under the part that
 * holds it, so a path such as "Pool/Deep/Girl" is itself the check. Several tests reopen the room
 * or switch apps halfway to see that the state survives.
 */
#include "behaviours/characters/character.h"
#include "heard.h"
#include "visit.h"

namespace {

struct HotelPool : Visit {};

TEST_F(HotelPool, ChildrenAndRingsFloatInThePool) {
    Open(R"({"use": "hotel/Pool", "at": [0, 2]}, {"use": "people/Man", "name": "Man", "at": [-8, 0.6]},
            {"use": "people/Girl", "name": "Girl", "at": [-10, 0.6]}, {"use": "hotel/SwimRing", "at": [8, 0.6]})");
    // Returns how high the thing's underside rests above the pool's origin, once two seconds have
    // let it settle. The x offsets of -1.8, 0 and 1.8 keep the three drops apart.
    auto drop = [](const std::string& who, float x) {
        auto thing = Take(who);
        CarryTo(Middle("Pool/Deep") + Vector2(x, 0));
        Drop();
        Wait(2);
        return thing->Physics()->SupportBottom() - Place("Pool").y;
    };
    EXPECT_NEAR(drop("Man", -1.8f), 0.7f, 0.1f) << "he stands";
    EXPECT_NEAR(drop("Girl", 0), 1.45f - 0.75f, 0.1f);
    EXPECT_NEAR(drop("Swim ring", 1.8f), 1.2f, 0.1f) << "most of it is seen";
    // The ring lands on the girl's own spot, so the two overlap and their sorting order decides
    // which is seen.
    Put("Pool/Deep/Swim ring", Place("Pool/Deep/Girl") + Vector2(0, 1.5f));
    Wait(2);
    EXPECT_LT(FindThing("Swim ring")->SortingOrder(), FindThing("Girl")->SortingOrder()) << "it would hide her face";
    Put("Pool/Deep/Man", Place("Pool") + Vector2(-1.09f, 5));  // onto the step between both parts
    // Either part may take the man, so only the sum counts: man, girl and ring. Had he ended up in
    // neither, it would be 2.
    EXPECT_EQ(At<KTSocket>("Pool/Shallow")->Count() + At<KTSocket>("Pool/Deep")->Count(), 3);
}

TEST_F(HotelPool, FallenToysFloatBesideEachOther) {
    Open(R"({"use": "hotel/Pool", "at": [0, 2]}, {"use": "Ball", "name": "1", "at": [-8, 0.6]},
            {"use": "Ball", "name": "2", "at": [-9, 0.6]}, {"use": "Ball", "name": "3", "at": [-10, 0.6]})");
    std::set<float> places;
    for (std::string ball : {"1", "2", "3"}) {
        auto thing = Take(ball);
        // All three balls are let go at the same point, so any distance between them comes from
        // the pool.
        CarryTo(Place("Pool") + Vector2(-1.2f, 1.8f));  // where the deep part begins
        Drop();
        Wait(2);
        EXPECT_NEAR(thing->Physics()->SupportBottom() - Place("Pool").y, 1.2f, 0.1f);
        // Rounds to half units: x = -1.2 gives -2 and x = -0.6 gives -1. Balls in the same half
        // unit share one entry, and the set stays below 3.
        places.insert(std::round(thing->WorldPosition().x * 2));
    }
    EXPECT_EQ(places.size(), 3u);
}

TEST_F(HotelPool, WhoeverJumpsOrSlidesIsInTheWater) {
    Open("Hotel pool", {"Hotel lobby", "Hotel bedroom"});
    std::string pool = "Things/Pool/", boy = "Brave diver", teacher = "Swimming teacher";
    Put("Things/Floor/" + boy, "Things/Diving board/End/Top");
    Wait(3);
    EXPECT_TRUE(IsThere(pool + "Deep/" + boy));
    Put("Things/Floor/" + teacher, "Things/Water slide/Start/Top");
    WaitUntilThere(pool + "Shallow/" + teacher, 3);
    // Must be read before he is taken again, as this is his resting height, which he should have
    // after reopening although he was let go 0.8 higher.
    float height = Place(pool + "Deep/" + boy).y;
    Take(pool + "Deep/" + boy);
    CarryTo(Middle(pool + "Deep") + Vector2(0, 0.8f));
    Release();
    Frame::Advance(4);
    OpenAgain();  // before the boy floats
    EXPECT_NEAR(Place(pool + "Deep/" + boy).y, height, 0.05f);
}

TEST_F(HotelPool, WhoeverSlidesStandsBesideTheOthers) {
    Open("Hotel pool", {"Hotel lobby", "Hotel bedroom"});
    const std::string people[] = {"Brave diver", "Guest in a bathrobe", "Swimming teacher"};
    for (auto& person : people) {
        Put("Things/Floor/" + person, "Things/Water slide/Start/Top");
        Wait(3);
    }
    // The first pass checks the places as people landed, the second those restored after
    // reopening.
    for (bool again : {false, true}) {
        if (again) OpenAgain();
        std::set<float> places;
        for (auto& person : people) places.insert(Place(person).x);
        // The set is sorted by x, so comparing neighbours is enough. The loop ends at the last
        // entry, which has no next one.
        for (auto place = places.begin(); std::next(place) != places.end(); ++place)
            EXPECT_GT(*std::next(place) - *place, 0.9f) << "a face is hidden";
    }
}

TEST_F(HotelPool, TheBoardThrowsAnythingIntoTheWater) {
    Open(R"({"use": "hotel/Pool", "at": [0, 2]}, {"use": "hotel/DivingBoard", "at": [6.6, 1.95]},
            {"use": "Ball", "name": "Ball", "at": [-8, 0.6]}, {"use": "pets/Dog", "name": "Dog", "at": [8, 0.6]},
            {"use": "hotel/WaterPistol", "at": [10, 0.6]})");
    for (const std::string thing : {"Ball", "Dog", "Water pistol"}) {
        Take(thing);
        CarryTo(Place("Diving board") + Vector2(-1.5f, 2.8f));
        Release();
        bool isHeard = false;
        // Listens in every frame and remembers a hit, since the splash may be over by the time the
        // 90 frames have passed.
        for (int i = 0; i < 90; ++i, Frame::Advance()) isHeard |= IsHeard("splash");
        EXPECT_TRUE(IsThere("Pool/Deep/" + thing)) << thing;
        EXPECT_TRUE(isHeard) << thing;
    }
}

TEST_F(HotelPool, AJumperStaysWhileAnotherAppIsUsed) {
    Open("Hotel pool", {"Hotel lobby", "Hotel bedroom"});
    std::string boy = "Brave diver", ground = "Things/Floor/", pool = "Things/Pool/Deep/";
    // Lets go, leaves the app after the given time and comes back, then waits for the jump to
    // finish.
    auto interrupt = [](float seconds) {
        Release();
        Wait(seconds);
        UseAnotherApp();
        Wait(2);
        GoTo("Hotel pool", Place("Hotel pool").x);
        Wait(3);
    };
    for (float seconds : {0.1f, 0.5f, 0.9f}) {  // the board bends, and throws the boy off
        Take(ground + boy);
        CarryTo("Things/Diving board/End/Top");
        interrupt(seconds);
        // Stops the test on failure, because the next line needs him at this path.
        ASSERT_TRUE(IsThere(pool + boy)) << "after " << seconds;
        // Back to the floor, where the next round takes him from.
        Put(pool + boy, Place("Hotel pool") + Vector2(-1, 0.5f));
    }
    Take(ground + boy);
    CarryTo(Place("Hotel pool") + Vector2(1, 5));
    interrupt(0.1f);
    EXPECT_TRUE(IsThere(pool + boy)) << "let go high above it";

    Put(pool + boy, Place("Hotel pool") + Vector2(-1, 0.5f));
    Take(ground + boy);
    CarryTo("Things/Diving board/End/Top");
    Release();
    Wait(0.5f);
    OpenAgain();
    Wait(2);
    // Found by name alone, since after reopening in mid-jump he may be anywhere. He only has to be
    // in this room and at a place that can be touched.
    auto diver = At<KTECharacterController>(boy);
    EXPECT_EQ(RoomOf(diver), "Hotel pool");
    EXPECT_TRUE(TouchPlaceOf(diver->DraggableObject())) << diver->gameObject->Path();
}

TEST_F(HotelPool, TheCannonTurnsFromWhereItWasLeft) {
    Open(R"({"use": "hotel/Cannon", "at": [0, 2], "KTCCannon": {"targets": null}})");
    // Gives a signed angle, so a barrel at 348 degrees reads as -12.
    auto angle = [] { return DeltaAngle(0, At("Water cannon/Barrel")->transform->LocalEuler().z); };
    // The same drag is made twice and adds -12 each time. If reopening reset the barrel, the
    // second round would read -12 instead of -24.
    for (float aim : {-12.f, -24.f}) {
        Vector2 knob = Middle("Water cannon/Knob");
        Press(knob);
        Move(knob + Vector2(0.3f, 0), 5);
        Release();
        EXPECT_NEAR(angle(), aim, 1);
        OpenAgain();
    }
}

TEST_F(HotelPool, SwimmersStayInTheRowWhereTheyAreLetGo) {
    // Shared by both rows, with a trailing comma so that another child can follow. In the raw
    // string the double backslash reaches the JSON parser as it stands and becomes a single one.
    std::string row = R"("takes": "Default\\CharStandArea", "BoxCollider2D": {"size": [8, 1.6], "offset": [0, 0.6]},
                         "KTSocket": {"maxAcceptedItems": -1, "GoToAnchorX": false, "MoveAnimation": false}},)";
    // The pool's lists go by index: the first entry of each belongs to the near row, the second to
    // the far row.
    Open(R"({"use": "people/Man", "name": "1", "at": [-8, 0.6]}, {"use": "people/Man", "name": "2", "at": [-9, 0.6]},
            {"use": "people/Man", "name": "3", "at": [8, 0.6]},
            {"name": "Pool", "at": [0, 1], "KTIdentifier": {}, "KTCSwimmingpool": {
                "colliders": ["Near ground", "Far ground"], "socket": ["Near", "Far"], "waterLevel": [1, 3],
                "speed1": 2, "speed2": 2},
             "children": [
                {"use": "Place", "name": "Near", "at": [0, 0.2], )" +
         row + R"({"use": "Place", "name": "Far", "at": [0, 2.2], )" + row +
         R"({"use": "Surface", "name": "Near ground", "BoxCollider2D": {"size": [8, 0.2]}},
                {"use": "Surface", "name": "Far ground", "at": [0, 2], "BoxCollider2D": {"size": [8, 0.2]}}]})");
    Put("1", "Pool/Far");
    // The far swimmer's x is the reference: one put into the near row should get the same x, as
    // someone in another row takes up no room there.
    float x = Place("Pool/Far/1").x;
    Put("2", "Pool/Near");
    EXPECT_NEAR(Place("Pool/Near/2").x, x, 0.1f) << "nobody is in the way here";
    // Now the near row is occupied at that spot, and the newcomer must still stay in it rather
    // than move to the far row.
    Put("3", "Pool/Near");
    EXPECT_TRUE(IsThere("Pool/Near/3")) << "beside the other one";
}

}  // namespace
