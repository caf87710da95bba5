/*
 * Plays small scenes with people of several ages and checks that they eat, hold, wear, sit and
 * sleep as a child would expect. Things are taken, carried and let go through the helpers of
 * Visit, and then sockets, pictures and character states are read. BodiesTest lays out people,
 * lollies and clothes; its Pick stores the name that HoldTo and the later checks work on, so it
 * has to come first. Other tests open their own scene from JSON text. A person's path changes when
 * they sit down, so paths are read again before the next move.
 */
#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "visit.h"

namespace {

// People of all ages, and what a child gives them.
struct BodiesTest : Visit {
    // The clothes, and the place on the floor where each lies. Clothes that are worn over others come first.
    static constexpr std::pair<const char*, float> kClothes[] = {
        {"Glasses", 6}, {"SunHat", 7.6f}, {"Scarf", 9.2f}, {"Badge", 10.6f}};
    // Builds the scene as one list of JSON objects. People stand at height 0.9 and each lolly
    // starts at the same x as its eater, at height 7, so the name of the age links the two.
    void SetUp() override {
        std::string things;
        const std::pair<const char*, float> people[] = {{"Man", -9}, {"Teenager", -5}, {"Girl", -1}, {"Baby", 3}};
        for (auto& [age, x] : people) {
            std::string name = age;
            std::string place = std::to_string(x);
            things += R"({"use": "people/)" + name + R"(", "at": [)" + place + ", 0.9]},";
            things += R"({"use": "stores/Lolly", "name": "Lolly for )" + name + R"(", "at": [)" + place + ", 7]},";
        }
        for (auto& [name, x] : kClothes) {
            std::string wear = name;
            // Both copies come from the same template, so the names "First" and "Other" are what
            // tells them apart. The first copies get a place each, the others share one spot at
            // -11.2.
            things += R"({"use": "wear/)" + wear + R"(", "name": "First )" + wear + R"(", "at": [)" +
                      std::to_string(x) + ", 0.9]},";
            things += R"({"use": "wear/)" + wear + R"(", "name": "Other )" + wear + R"(", "at": [-11.2, 0.9]},)";
        }
        // This piece has to stay last: the pieces before it end in a comma, and this one closes
        // the list without one.
        things += R"({"use": "wear/Hoodie", "at": [-7, 0.5]}, {"use": "wear/BlueSneakers", "at": [-3, 0.5]})";
        Open(things);
    }

    // Returns a reference into the living character, not a copy, so the sockets read through it
    // are those the person has now. The character must be in the open scene.
    static KTECharacterController::CharacterSocketData& Body(const std::string& name) {
        return At<KTECharacterController>(name)->socketData;
    }

    // Names other than Scarf, Badge and SunHat end at the glasses, so a new kind of clothes needs
    // a line of its own here.
    static Ref<KTSocket> PlaceFor(const std::string& name, const std::string& wear) {
        auto& body = Body(name);
        if (wear == "Scarf") return body.neck;
        if (wear == "Badge") return body.accesory;
        return wear == "SunHat" ? body.hat : body.glasses;
    }

    // Holds the carried thing to a place as a child does, with its middle over the place's middle.
    static void HoldTo(const Component* place, Vector2 miss) {
        // CarryTo moves the thing's own position, which may differ from its middle, so the gap
        // between the two is added. With the thing at (2, 1), its middle at (2, 1.5) and the aim
        // at (5, 3), it is carried to (5, 2.5), and its middle lands on the aim.
        Vector2 aim = Vector2(place->Get<Collider2D>()->GetBounds().center) + miss;
        Vector2 middle = Visit::Middle(carried);
        CarryTo(Visit::Place(carried) + aim - middle);
    }

    // The name is stored before Take runs and stays after Drop, so checks can still ask about the
    // thing once it is let go.
    static void Pick(const std::string& thing) { Take(carried = thing); }
    static inline std::string carried;
};

// On small bodies the hands are close to everything. And a child aims at the whole face, not at a point.
TEST_F(BodiesTest, TheHandsLeaveFaceAndClothesAlone) {
    for (std::string name : {"Man", "Teenager", "Girl", "Baby"}) {
        Pick("Lolly for " + name);
        // The miss of 0.12 to the right and 0.08 down stands for a child's rough aim. The lolly
        // isn't dropped here: it is eaten while the finger holds it.
        HoldTo(Body(name).mouth, {0.12f, -0.08f});
        // The lambda needs no capture because carried is static. The wait ends as soon as the
        // lolly leaves state 1, or when the limit of 2 runs out; the picture below then tells
        // whether it was bitten.
        WaitUntil([] { return At<KTEFoodItem>(carried)->currentState != 1; }, 2);
        EXPECT_EQ(PictureOf(carried + "/Pictures"), "stores/lolly_2") << name << " doesn't eat";
        // The same lolly is still carried, so this goes straight from the mouth to the hand, and
        // only now is it let go.
        HoldTo(Body(name).leftHand, {0.1f, 0});
        Drop();
        EXPECT_TRUE(Body(name).leftHand->Contains(At<KTDraggableObject>(carried))) << name << " doesn't hold a lolly";
        // The glasses go on last, over the rest of what is worn. The lolly is still in the left
        // hand meanwhile, so the hand has the chance to get in the way.
        for (std::string wear : {"Scarf", "Badge", "SunHat", "Glasses"}) {
            Pick("First " + wear);
            HoldTo(PlaceFor(name, wear), {-0.12f, 0});
            Drop();
            EXPECT_TRUE(PlaceFor(name, wear)->Contains(At<KTDraggableObject>(carried)))
                << name << " can't wear: " << wear;
        }
        // Goes through kClothes from the front, so the glasses come off first. The next person
        // needs the same first copies back on the floor.
        for (auto& [wear, x] : kClothes) Put(std::string("First ") + wear, Vector2(x, 0.9f));
    }
}

// New clothes push off the old ones. These must lie in front of the person's feet, where a finger can take them.
TEST_F(BodiesTest, WhatIsPushedOffLiesInFront) {
    for (std::string name : {"Man", "Girl"}) {
        auto feet = At<KTDraggableObject>(name)->Physics();
        auto& body = Body(name);
        // Outfit and shoes are not filled by the test: people must come with something on, or the
        // check for worn clothes below stops the test. The other three places get their first
        // clothes in the loop.
        std::vector<std::pair<Ref<KTSocket>, std::string>> changes{{body.outfit, "Hoodie"},
                                                                   {body.shoes, "BlueSneakers"}};
        for (std::string wear : {"Scarf", "SunHat", "Glasses"}) {
            PlaceFor(name, wear)->Receive(At<KTDraggableObject>("First " + wear));
            changes.emplace_back(PlaceFor(name, wear), "Other " + wear);
        }
        Wait(1);
        for (auto& [place, newThing] : changes) {
            // Has to be read before the new thing is received, since afterwards the first child is
            // no longer the old one.
            auto worn = place->FirstChild();
            ASSERT_TRUE(worn) << newThing;
            place->Receive(At<KTDraggableObject>(newThing));
            Wait(2);
            // A lower bottom edge means nearer to the viewer. With feet at 0.5, the old clothes
            // may lie at up to 0.55.
            EXPECT_LE(worn->Physics()->SupportBottom(), feet->SupportBottom() + 0.05f)
                << worn->Describe() << " lies behind " << name;
            EXPECT_TRUE(TouchPlaceOf(worn)) << worn->Describe() << " can't be taken";
            worn->SetWorldPosition({11, 0.5f});  // away from the place where the next one falls
        }
    }
}

struct ChairTest : Visit {};

TEST_F(ChairTest, WhoIsLetGoAtItSitsDownWhoeverStandsBeforeIt) {
    Open(R"({"name": "Chair", "at": [0, 2.2], "children": [{"use": "Seat", "at": [0, 1]}]},
            {"use": "people/Boy", "at": [0, 1.7]}, {"use": "people/Girl", "at": [5, 0.5]})");
    // Kept as a reference because her path changes from "Girl" to "Chair/Seat/Girl" when she sits;
    // the path is asked for anew at each move.
    auto girl = At<KTDraggableObject>("Girl");
    // The boy stands at the chair's x, but lower, so he is in front of it. The feet are tried from
    // just above the chair's own height of 2.2 up to 3.9, and she has to end in the seat each
    // time.
    for (float feet : {2.3f, 3.f, 3.9f}) {
        Put(girl->gameObject->Path(), Vector2(0, feet));
        EXPECT_TRUE(IsThere("Chair/Seat/Girl")) << "feet at " << feet;
        Put(girl->gameObject->Path(), Vector2(5, 0.5f));
    }
}

TEST_F(Visit, BabiesAndGiantsLookOverACounterAtOneHeight) {
    Open(R"({"use": "Place", "name": "Counter", "at": [0, 1.5], "EyeLevel": {"height": 2},
             "KTSocket": {"socketTag": "Default\\CharStandArea"}},
            {"use": "people/Man", "at": [-3, 0.5]}, {"use": "people/Baby", "at": [3, 0.5]})");
    for (std::string who : {"Man", "Baby"}) {
        Put(who, "Counter");
        std::string there = "Counter/" + who;
        // The counter is at 1.5 and its eye level at 2, so open eyes belong at 3.5, whatever the
        // size of the body.
        EXPECT_NEAR(Place(there + "/Pictures/Head/Face/Eyes/Open").y, 3.5f, 0.02f) << who;
        // Frees the counter, so that the next one meets it empty.
        Put(there, Vector2(who == "Man" ? -3 : 3, 0.5f));
    }
}

// A child sees where the finger points, but not where the feet will be. So the finger must decide.
TEST_F(Visit, PeopleSitDownOnWhatIsSeenOfAChair) {
    Open(R"({"use": "Chair", "at": [0, 2.2]}, {"use": "people/Woman", "name": "Woman", "at": [4, 1.2]})");
    auto woman = At<KTDraggableObject>("Woman");
    auto sits = [&] { return At<KTSocket>("Chair/Seat")->Contains(woman); };
    // She starts with her feet 1 below the chair. The first case takes the head at 2.3 and moves
    // the finger to 1.3 from the chair, which leaves the feet where they were: a mere lift must
    // not seat her.
    Put("Woman", Place("Chair") - Vector2(0, 1));
    constexpr Vector2 kHead(0, 2.3f), kChest(0, 1.6f), kBelly(0, 1.1f);
    struct Case {
        const char* name;
        Vector2 grip, finger;  // grip: measured from the feet; finger: from the chair
        bool sits;
    };
    // The feet end at finger minus grip. By the head that is 0.65 - 2.3 = -1.65, and she sits; by
    // the chest it is 0.3 - 1.6 = -1.3, nearer to the chair, and she doesn't. The finger's height
    // of 0.3 is right for the belly grip but not for the chest, so the grip counts too.
    for (auto& [name, grip, finger, isMeant] :
         std::initializer_list<Case>{{"only lifted", kHead, kHead - Vector2(0, 1), false},
                                     {"by the head", kHead, {0.2f, 0.65f}, true},
                                     {"by the belly", kBelly, {0.39f, 0.3f}, true},
                                     {"put on the floor before it", kChest, {0.2f, 0.3f}, false},
                                     {"beside it", kBelly, {0.9f, 0.65f}, false}}) {
        // Cases follow one another without a reset, so she may be in the seat or on the floor
        // here, and her path is read anew.
        Take(woman->gameObject->Path(), grip);
        Move(Place("Chair") + finger, 10);
        Drop();
        EXPECT_EQ(sits(), isMeant) << name;
    }
}

TEST_F(BodiesTest, WhoeverIsHiddenOnTheWayOntoASeatSitsThere) {
    Open(R"({"use": "Seat", "at": [0, 2]}, {"use": "people/Man", "name": "Guest", "at": [-4, 1]})");
    // Hides the guest at six different moments, 1 to 6 frames after the seat has taken him, so
    // that the change of pose is interrupted at various stages.
    for (int frames = 1; frames < 7; ++frames) {
        Take(PathOf("Guest"));
        CarryTo(Place("Seat") + Vector2(0, 2.5f));
        Release();
        WaitUntil([] { return At<KTSocket>("Seat")->Count() == 1; }, 2);
        auto guest = FindThing("Guest")->Get<KTECharacterController>();
        Frame::Advance(frames);
        SlideOutOfView(guest);
        Wait(0.5f);
        SlideIntoView(guest);
        Wait(0.5f);
        EXPECT_EQ(guest->charState(), CharState::Sitting) << "hidden after " << frames;
    }
}

TEST_F(BodiesTest, WhoeverSlipsFromACartOntoASeatAfterARestartSitsThere) {
    isSecondDay = false;
    Open(R"({"use": "Place", "at": [0, 3], "children": [{"use": "Thing", "name": "Cart", "picture": "family/wagon",
                "children": [{"use": "Surface", "at": [0, 1.5], "BoxCollider2D": {"size": [3, 0.2]}}]}]},
            {"use": "Seat", "at": [2.2, 2]}, {"use": "people/Man", "name": "Passenger", "at": [-4, 1]},
            {"use": "Seat", "name": "Taken seat", "at": [6, 2], "children": [{"use": "people/Man", "name": "Guest",
                "below": {"Pictures/Body": {"picture": "outfits/bare/standing"}}}]})");
    // Looks the person up by name at every call, so it still works after the scene has been opened
    // again.
    auto pose = [](const char* person) { return FindThing(person)->Get<KTECharacterController>()->charState(); };
    EXPECT_EQ(pose("Guest"), CharState::Sitting) << "whatever picture the content gives the body";
    Put("Passenger", Place("Place/Cart/Surface") + Vector2(0.8f, 0.5f));
    OpenAgain();
    EXPECT_EQ(pose("Guest"), CharState::Sitting);
    while (IsThere("Place/Cart/Surface/Passenger")) {
        auto body = FindThing("Passenger")->Physics();
        // Only the sideways speed is set, again in each frame, and the vertical one is kept so
        // that falling goes on as usual. The loop ends when the passenger is no longer a child of
        // the cart's surface, and the seat at 2.2 lies on that side.
        body->SetVelocity({1.7f, body->Velocity().y});
        Frame::Advance();
    }
    WaitUntilThere("Seat/Passenger", 2);
    Wait(0.5f);
    EXPECT_EQ(pose("Passenger"), CharState::Sitting);
}

// A finger gives it to the sleeper in the menu strip, where people stand.
TEST_F(BodiesTest, ASleeperDropsWhatTheyGotElsewhere) {
    Open(R"({"use": "hotel/SingleBed", "at": [0, 2]}, {"use": "people/Man", "name": "Sleeper", "at": [-6, 1]},
            {"use": "Ball", "at": [6, 1]})");
    Put("Sleeper", "Single bed/Mattress");
    auto sleeper = FindThing("Sleeper")->Get<KTECharacterController>();
    // The ball has to arrive while the sleeper is out of view. Coming back onto the mattress is
    // the moment when the hand must be emptied.
    SlideOutOfView(sleeper);
    sleeper->socketData.leftHand->Receive(FindThing("Ball"));
    SlideIntoView(sleeper);
    EXPECT_EQ(sleeper->socketData.leftHand->Count(), 0);
}

// A baby looks the same standing and sitting.
TEST_F(BodiesTest, ABabyStillSitsAfterARestart) {
    Open(R"({"use": "Seat", "at": [0, 2]}, {"use": "people/Baby", "at": [-4, 1]})");
    Put("Baby", "Seat");
    OpenAgain();
    // The state is asked for, since the picture couldn't show the difference.
    EXPECT_EQ(FindThing("Baby")->Get<KTECharacterController>()->charState(), CharState::Sitting);
}

}  // namespace
