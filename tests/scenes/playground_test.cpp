/*
 * Plays through the playground, its neighbouring rooms and small scenes written as JSON, using
 * touches, drags and waits, and then checks where things are and how they look. Many tests break
 * off a movement with OpenAgain, GoTo or UseAnotherApp and expect the props to have settled in a
 * definite state afterwards. A path changes whenever a thing gets another parent, so tests either
 * keep a pointer from before the move or look the thing up anew. The fixture opens no room itself:
 * each test has to call Open before anything else.
 */
#include "behaviours/characters/character.h"
#include "behaviours/food/vessels.h"
#include "core/objects/camera_manager.h"
#include "visit.h"

namespace {

struct PlaygroundTest : Visit {
    static int CountSweets() {  // those that lie about in the room
        int count = 0;
        // Unlike the two searches below, this one doesn't ask for inactive things. Each name that
        // contains "Sweet" adds 1, as the bool turns into a number.
        for (auto* thing : GameObject::FindAll<KTDraggableObject>()) count += NameContains(thing, "Sweet");
        return count;
    }

    static int Held(const std::string& place) { return At<KTSocket>(place)->Count(); }

    // Inactive objects are searched too, because tests also ask for the remote control while it is
    // hidden. It throws rather than returning null, so callers can use the result at once.
    static GameObject* RemoteControl() {
        for (auto* script : GameObject::FindAll<KTBehaviour>(Inactive::Include))
            if (script->GetType().name == "KTCRoamingHelicopterRemote") return script->gameObject;
        throw std::runtime_error("there is no remote control");
    }

    // Holds one button down for the given time, which decides how far the helicopter goes. If no
    // button has that name, nothing is pressed and the time just passes.
    static void PressRemote(const char* name, float seconds) {
        for (auto* button : RemoteControl()->AllWithin<KTClickableObject>())
            if (button->GetName() == name) Press(button->WorldPosition());
        Wait(seconds);
        Release();
    }

    // Searches anew at each call, so the result holds wherever the rocket has been put since.
    static Ref<KTDraggableObject> Rocket() {  // also while it is in a box
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
            if (thing->GetName() == "Little rocket") return thing;
        throw std::runtime_error("there is no rocket");
    }

    // Goes up two parents, from the present to its place in the box and on to the box. It makes
    // sense only for a wrapped thing: from Things/Floor/Little rocket the same two steps would
    // lead to Things.
    static GameObject* BoxOf(const Ref<KTDraggableObject>& present) {
        return present->transform->Parent()->Parent()->gameObject;
    }

    // Needs a rocket that is in a box, as BoxOf relies on it. The wait lets the box open and give
    // the rocket back, after which no socket may be above it.
    static void UnwrapRocket() {
        Touch(BoxOf(Rocket())->Path() + "/Knob");
        Wait(3);
        EXPECT_FALSE(Rocket()->Above<KTSocket>()) << "unwrapped";
    }
};

TEST_F(PlaygroundTest, PeopleSlideDownTheTrunkOneAfterTheOther) {
    Open("Playground", {"Juice bar"});
    std::string hat = "Things/Elephant/Hat";
    Put("Things/Floor/Slide racer", hat);
    Wait(2);
    // He is still a child of the hat after sliding, though he stands more than 3.5 below it. That
    // is why he is also taken from this path afterwards.
    auto racer = At<KTECharacterController>(hat + "/Slide racer");
    EXPECT_LT(racer->WorldPosition().y, Place(hat).y - 3.5f);
    Take(hat + "/Slide racer");
    CarryTo(hat);
    Release();
    GoTo("Juice bar", 0);  // he waits in the menu strip meanwhile
    Wait(3);
    GoTo("Playground", 0);
    // No Wait follows the return, so he must be down as soon as the room is shown, not slide on
    // from where he was.
    EXPECT_LT(racer->WorldPosition().y, Place(hat).y - 3.5f);
    Put("Things/Floor/Pinata hitter", hat);
    OpenAgain();  // while he slides
    // Opening again has moved both out of the hat: they are found under Back now, the second one
    // without having finished his slide.
    Vector2 apart = Place("Things/Back/Pinata hitter") - Place("Things/Back/Slide racer");
    EXPECT_GT(std::abs(apart.x), 1) << "one would hide the other";
}

TEST_F(PlaygroundTest, WhoeverIsDownWhenTheRoomIsSeenAgainHidesNobody) {
    std::string hat = "Things/Elephant/Hat", racer = "Slide racer", keeper = "Playground keeper";  // a tall one
    // Two rounds with the parts exchanged, so that each of them is once the one who slides and
    // once the one who already stands below. Open at the start of each round puts everyone back.
    for (auto& [rider, watcher] : std::map<std::string, std::string>{{racer, keeper}, {keeper, racer}}) {
        Open("Playground", {"Juice bar"});
        Put("Things/Floor/" + watcher, Place(hat) + Vector2(2.5f, -3.7f));  // at the trunk's end
        Take("Things/Floor/" + rider);
        CarryTo(hat);
        Release();
        GoTo("Juice bar", 0);
        Wait(3);
        GoTo("Playground", 0);
        Wait(1);
        // PathOf finds both by name, because the test doesn't settle which parent they have by
        // now. Either may have moved aside, to the left or to the right, so only the distance
        // counts.
        EXPECT_GT(std::abs(Place(PathOf(rider)).x - Place(PathOf(watcher)).x), 1) << rider;
    }
}

TEST_F(PlaygroundTest, ADogSlidesDownTheTrunkToTheGround) {
    Open(R"({"use": "playground/ElephantSlide", "at": [0, 2.1]}, {"use": "pets/Dog", "at": [5, 0.8]})");
    auto dog = At<KTDraggableObject>("Dog");
    Put("Dog", "Elephant/Hat");
    EXPECT_LT(dog->WorldPosition().y, Place("Elephant").y) << "it would hang in the air";
}

// A pause brings them back at once. The timers from before must not bring them back too early the next time.
TEST_F(PlaygroundTest, PinatasAreAwayForTheirWholeTimeAfterAPause) {
    Open("Playground");
    std::string star = "Things/Pinata arch/Star/", fish = "Things/Pinata arch/Fish/";
    // Bursts both pinatas: the star needs four taps, the fish goes at one touch of its string.
    // This takes about 4 * 0.5 = 2 seconds.
    auto burst = [&] {
        for (int tap = 0; tap < 4; ++tap) {
            Touch(Middle(star + "Body"));
            Wait(0.5f);
        }
        Touch(fish + "Body/String");
        EXPECT_FALSE(IsThere(star + "Body"));
        EXPECT_FALSE(IsThere(fish + "Body"));
    };
    burst();
    Wait(8);
    UseAnotherApp();
    Wait(1);
    burst();
    Wait(7);
    // About 8 + 1 + 2 + 7 = 18 seconds have passed since the first burst, but only some 7 since
    // the second. A timer left over from the first would have had time to show itself here.
    EXPECT_FALSE(IsThere(star + "Body"));
    EXPECT_FALSE(IsThere(fish + "Body"));
}

TEST_F(PlaygroundTest, APinataBurstsAndHangsThereAgain) {
    Open("Playground");
    std::string star = "Things/Pinata arch/Star/";
    for (int tap = 0; tap < 3; ++tap) {
        Touch(Middle(star + "Body"));
        Wait(0.5f);
    }
    EXPECT_TRUE(IsThere(star + "Body")) << "it hangs by a thread";
    EXPECT_EQ(CountSweets(), 0);
    Touch(Middle(star + "Body"));
    EXPECT_FALSE(IsThere(star + "Body"));
    int sweets = CountSweets();
    EXPECT_GE(sweets, 4);
    Wait(3);
    // Only 3 seconds after the burst, opening again brings the star back without the rest of its
    // waiting time, and adds no sweets.
    OpenAgain();
    EXPECT_TRUE(IsThere(star + "Body"));
    EXPECT_EQ(CountSweets(), sweets) << "nobody has eaten any";

    Take("Things/Floor/Bat");
    // Each swing leads the bat from 0.4 left of the star's middle to 0.4 right of it. Three swings
    // are enough, where a finger needs four taps.
    for (int swing = 0; swing < 3; ++swing) {
        CarryTo(Place(star + "Around") + Vector2(-0.4f, -0.6f));
        CarryTo(Place(star + "Around") + Vector2(0.4f, -0.6f));
        Wait(1);
    }
    EXPECT_FALSE(IsThere(star + "Body"));
    CarryTo(OnFloor(-1));
    Drop();
    WaitUntilThere(star + "Body", 15);
}

TEST_F(PlaygroundTest, APinataWithoutSweetsBurstsToo) {
    // The settings name a socket and something to touch but no sweets, so bursting must not depend
    // on having any to throw.
    Open(R"({"name": "Pinata", "at": [0, 5],
             "KTCBakeryPinatav2": {"pinataSockets": "Around", "pinataClickable": "Body"},
             "children": [
                {"use": "Touch", "name": "Body", "picture": "playground/pinata", "Rigidbody2D": {"gravityScale": 0},
                 "BoxCollider2D": {"size": [1.7, 1.8], "offset": [0, -1.45]}},
                {"use": "Place", "name": "Around", "takes": "Playground\\Pinata", "BoxCollider2D": {"size": [2, 2]}}]})");
    for (int tap = 0; tap < 4; ++tap) Touch(Middle("Pinata/Body"));
    EXPECT_FALSE(IsThere("Pinata/Body"));
}

TEST_F(PlaygroundTest, TheFishGivesASweetForEachTapAndTheRestAtOnce) {
    Open("Playground");
    std::string fish = "Things/Pinata arch/Fish/";
    // Everything below is counted from this number, so sweets that lie in the room from the start
    // don't matter.
    int sweets = CountSweets();
    Touch("Things/Pinata arch/Fish");
    EXPECT_EQ(CountSweets(), sweets + 1);
    Touch(fish + "Body/String");
    EXPECT_FALSE(IsThere(fish + "Body"));
    // One came from the tap and the string gives the other four: 1 + 4 = 5.
    EXPECT_EQ(CountSweets(), sweets + 5);
    OpenAgain();
    EXPECT_TRUE(IsThere(fish + "Body"));
    EXPECT_EQ(CountSweets(), sweets + 5);

    // These are 3 * 8 = 24 taps on top of the 5 sweets already given. The count may still end no
    // more than 12 above the start, so sweets can't just pile up from day to day.
    for (int day = 0; day < 3; ++day) {
        for (int tap = 0; tap < 8; ++tap) Touch("Things/Pinata arch/Fish");
        OpenAgain();
    }
    EXPECT_LE(CountSweets(), sweets + 12) << "it takes some back";
}

TEST_F(PlaygroundTest, TheHelicopterFliesUntilItIsCaught) {
    Open("Playground");
    std::string helicopter = "Things/Helicopter";
    auto home = Place(helicopter);
    Wait(14);
    EXPECT_EQ(Place(helicopter), home) << "it rests";
    // Having rested for 14 seconds, it must be on its way left within 18 more, so 32 seconds after
    // opening at the latest. The next test waits that long before it touches the helicopter.
    WaitUntil([&] { return Place(helicopter).x < home.x - 1; }, 18);
    Touch(helicopter);
    auto caught = Place(helicopter);
    Wait(30);
    EXPECT_EQ(Place(helicopter), caught) << "no flight of its own begins now";
    ASSERT_TRUE(RemoteControl()->ActiveInHierarchy());
    UseAnotherApp();
    Frame::Advance(3);
    EXPECT_EQ(Place(helicopter), caught);
}

TEST_F(PlaygroundTest, TheHelicopterObeysItsRemoteControl) {
    Open("Playground");
    std::string helicopter = "Things/Helicopter";
    auto home = Place(helicopter);
    Wait(32);  // until it flies
    Touch(helicopter);
    auto caught = Place(helicopter);
    PressRemote("Right", 1);
    // One second on the button means about 4 units. The tolerance leaves room for the frames at
    // its start and end.
    EXPECT_NEAR(Place(helicopter).x, caught.x + 4, 0.5f);
    // Held far longer than the way down should need, so that the limit of 0.6 above the floor
    // stops the helicopter and not the release of the button.
    PressRemote("Down", 9);
    EXPECT_NEAR(Place(helicopter).y, Place("Things/Floor").y + 0.6f, 0.2f) << "no lower";
    // A touch on a caught helicopter lets it go: the remote control vanishes and it climbs by
    // itself.
    Touch(helicopter);
    EXPECT_FALSE(RemoteControl()->ActiveInHierarchy());
    WaitUntil([&] { return Place(helicopter).y > Place("Things/Floor").y + 1; }, 3);
    Touch(helicopter);
    caught = Place(helicopter);
    // It was caught when the room closed, so it keeps its place and doesn't start on its own, even
    // though the remote control is hidden. One more touch sends it off.
    OpenAgain();
    EXPECT_FALSE(RemoteControl()->ActiveInHierarchy());
    Wait(30);
    EXPECT_EQ(Place(helicopter), caught) << "it waits where it was left";
    Touch(helicopter);
    Wait(1);
    EXPECT_NE(Place(helicopter), caught);
    OpenAgain();
    // This time it was flying when the room closed, and then it begins at home instead of staying
    // where it was.
    EXPECT_EQ(Place(helicopter), home);
}

TEST_F(PlaygroundTest, TheFrogOpensItsMouthForRubbish) {
    Open("Playground");
    auto isOpen = [] { return At<SpriteRenderer>("Things/Frog bin/Open")->Enabled(); };
    Touch("Things/Frog bin");
    EXPECT_TRUE(isOpen());
    Wait(1.2f);
    EXPECT_FALSE(isOpen());
    Take("Things/Floor/Bat");
    CarryTo("Things/Frog bin/Mouth");
    // After a mere touch the mouth is shut within 1.2 seconds. With something held over it, it has
    // to stay open for longer than that.
    Wait(2);
    EXPECT_TRUE(isOpen());
    Drop();
    Wait(1);
    EXPECT_FALSE(isOpen());
    EXPECT_FALSE(At("Things/Frog bin/Mouth")->Within<KTDraggableObject>());
}

TEST_F(PlaygroundTest, BalloonsPopAndGrowBack) {
    Open("Playground");
    Touch("Coral balloon");
    // Popping switches the picture off and leaves the object in place, so the same path finds the
    // balloon before, during and after.
    WaitUntil([] { return !At<SpriteRenderer>("Coral balloon")->Enabled(); }, 0.5f);
    WaitUntil([] { return At<SpriteRenderer>("Coral balloon")->Enabled(); }, 26);
}

TEST_F(PlaygroundTest, ALongBalloonStaysInTheHandAsItIs) {
    Open("Balloon yard");
    std::string hand = "Things/Floor/Lady with the balloons/Pictures/Left hand";
    Wait(4);
    auto balloon = Take("Things/Balloon cart/Tray/1/Long balloon");
    CarryTo(hand);
    Drop();
    // The hand has become its parent, so the new path is made of the hand's path and the balloon's
    // own name.
    std::string held = hand + "/" + balloon->gameObject->name;
    Vector2 place = Place(held);
    OpenAgain();
    EXPECT_NEAR(Place(held).y, place.y, 0.05f);
    EXPECT_NEAR(Place(held).x, place.x, 0.05f);
}

TEST_F(PlaygroundTest, TheBalloonYardAnswers) {
    Open("Balloon yard");
    auto colour = [] { return At<SpriteRenderer>("Middle balloon")->GetColor(); };
    auto before = colour();
    Touch("Middle balloon");
    Wait(0.5f);
    // The colour doesn't change at once: it is the old one after 0.5 seconds and another after
    // 1.5.
    EXPECT_EQ(colour(), before);
    Wait(1);
    EXPECT_NE(colour(), before);

    std::string corner = "Things/Photo corner/";
    // One photo more than may lie about, so the seventh has to cost an older one its place.
    for (int photo = 0; photo < 7; ++photo) {
        Touch(corner + "Camera");
        Wait(1);
    }
    int photos = 0;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) photos += NameContains(thing, "Photo ");
    EXPECT_EQ(photos, 6) << "the oldest ones are paper again";

    // Adds up the living particles of all systems at or below the thing, since it may have several
    // and one that flies is enough.
    auto flies = [](const std::string& from) {
        size_t count = 0;
        for (auto* system : At(from)->AllWithin<ParticleSystem>()) count += system->Particles().size();
        return count > 0;
    };
    // Nobody touches the drums: sitting down on their seat must be enough to set them going.
    Put("Things/Floor/Drummer girl", "Things/Drums/Seat");
    Touch("Things/Bubble whale");
    Wait(1);
    EXPECT_TRUE(flies("Things/Drums"));
    EXPECT_TRUE(flies("Things/Bubble whale"));
}

TEST_F(PlaygroundTest, EveryMachineOfTheBarFillsAGlass) {
    Open("Juice bar");
    std::string orange = "Things/Orange/", press = "Things/Press counter/Top/Strawberry press/";
    // Finds the glass by the machine it stands under, because the same glass moves from the orange
    // to the press later on.
    auto glass = [](const std::string& at) { return At<KTECup>(at + "Below/Tall glass"); };
    Touch(orange + "Kiwi juice");
    Put("Things/Floor/Tall glass", orange + "Below");  // this presses the first button
    auto level = [&] { return At(orange + "Gauge")->transform->LocalScale().y; };
    Touch(orange + "Kiwi juice");
    Wait(1);
    EXPECT_GT(glass(orange)->scale, 0.3f);
    // The jet and the juice in the glass must show the same colour, whichever button is running.
    EXPECT_EQ(At(orange + "Spout")->Within<ParticleSystem>()->startColor.max, glass(orange)->color);
    EXPECT_LT(level(), 0.95f);
    Touch(orange + "Kiwi juice");
    float half = glass(orange)->scale;
    Wait(1);
    // Compared exactly, as not one more frame of juice may flow after the second press of the same
    // button.
    EXPECT_EQ(glass(orange)->scale, half) << "the second press ends it";
    Touch(orange + "Orange juice");
    Wait(4);
    EXPECT_TRUE(glass(orange)->IsFilled());
    // Empties the glass directly, so that the next filling starts from nothing.
    glass(orange)->SetLevel(0);
    Touch(orange + "Kiwi juice");
    OpenAgain();  // while the juice flows
    // Nothing has waited for the juice, so opening again must complete the filling that was under
    // way.
    EXPECT_TRUE(glass(orange)->IsFilled());

    glass(orange)->SetLevel(0);
    Put(orange + "Below/Tall glass", press + "Below");
    Touch("Things/Press counter/Top/Strawberry press");
    EXPECT_TRUE(IsThere(press + "On"));
    OpenAgain();  // while the press pours
    EXPECT_FALSE(IsThere(press + "On"));
    EXPECT_TRUE(glass(press)->IsFilled());
    glass(press)->SetLevel(0);
    Touch("Things/Press counter/Top/Strawberry press");
    // The same pouring without a break: the press has to switch itself off and leave a full glass.
    WaitUntilGone(press + "On", 5);
    EXPECT_TRUE(glass(press)->IsFilled());

    glass(press)->SetLevel(0);
    Touch("Things/Sink/Tap");
    Wait(1);
    Take(press + "Below/Tall glass");
    CarryTo(Place("Things/Sink/Below"));
    Wait(5);
    // The glass hangs on the finger now and no longer has its path below the press, so it is
    // fetched from the objects being held. It must fill under the running tap without being put
    // down.
    auto* held = KTCameraManager::Instance()->GetCurrentObjects().at(0);
    EXPECT_TRUE(dynamic_cast<KTDraggableObject*>(held)->Get<KTECup>()->IsFilled());
    CarryTo(OnFloor(-4));
    Drop();
    EXPECT_NEAR(Place("Things/Floor/Tall glass").x, OnFloor(-4).x, 0.1f) << "the water holds it";
}

TEST_F(PlaygroundTest, SmallThingsOfTheBarAnswer) {
    Open("Juice bar");
    std::string till = "Things/Pay counter/Top/Till", pane = "Window pane/";
    for (int tap = 0; tap < 3; ++tap) Touch(till);
    // Only one coin comes, however often the till is tapped in these three touches.
    EXPECT_EQ(Held(till + "/Drawer/Coins"), 1);
    Touch("Things/Sink/Tap");
    Wait(1);
    auto isRunning = [] { return At<SpriteRenderer>("Things/Sink/Tap/Jet")->GetColor().a > 0; };
    OpenAgain();
    EXPECT_TRUE(IsThere(till + "/Drawer/Coins"));
    EXPECT_TRUE(isRunning());
    // Reverses both: the till shuts and the tap is turned off. Opening again after 0.2 seconds
    // must settle on the new state, not return to the running water.
    Touch(till);
    Touch("Things/Sink/Tap");
    Wait(0.2f);
    OpenAgain();  // while the handle turns
    EXPECT_FALSE(IsThere(till + "/Drawer/Coins")) << "its drawer is shut";
    EXPECT_FALSE(isRunning());

    auto isSeen = [&](const char* part) { return At<SpriteRenderer>("Things/" + pane + part)->Enabled(); };
    Touch("Things/Window pane");
    EXPECT_TRUE(isSeen("Cracked"));
    Touch("Things/Window pane");
    // The first touch cracks the pane and the second leaves neither picture, until opening the
    // room again makes it whole.
    EXPECT_FALSE(isSeen("Cracked") || isSeen("Whole"));
    OpenAgain();
    EXPECT_TRUE(isSeen("Whole"));

    Put("Things/Floor/Tall glass", "Things/Pay counter/Top/Returns/Tray");
    Wait(32);
    EXPECT_TRUE(IsThere("Things/Floor/Tall glass")) << "washed and back";
}

TEST_F(PlaygroundTest, TheRobotLiftsFoodIntoItsHeadAndDownAgain) {
    Open("Robot kitchen");
    std::string robot = "Things/Robot/", belly = robot + "Belly/", head = robot + "Head/", muffin = "Robot's muffin";
    Touch(belly + "Door");
    Wait(0.5f);
    Put("Things/Floor/" + muffin, belly + "Inside");
    Touch(belly + "Up");
    WaitUntilThere(head + "Inside/" + muffin, 2);
    // Sending the food up shuts the door as well, so it has to be touched again before anything
    // can be taken out of the belly.
    EXPECT_TRUE(IsThere(belly + "Door/Shut"));
    Touch(head + "Down");
    // The muffin has only just set off, and it must arrive in the belly rather than return to the
    // head or get lost.
    OpenAgain();  // while the muffin is on its way
    ASSERT_TRUE(IsThere(belly + "Inside/" + muffin));
    Touch(belly + "Door");
    Wait(0.5f);
    Put(belly + "Inside/" + muffin, OnFloor(-1));
    EXPECT_TRUE(IsThere("Things/Floor/" + muffin));

    std::string wire = belly + "Fuses/Wire";
    // The wire tears by itself at some time, so the limit is wide and the wait ends as soon as it
    // happens.
    WaitUntilThere(wire + "/Torn", 600);
    EXPECT_TRUE(IsThere(wire + "/Sparks"));
    Put("Things/Floor/" + muffin, belly + "Inside");
    Touch(belly + "Up");
    Wait(2);
    // Two seconds were enough for the lift above, so a muffin that is still in the belly shows
    // that it never set off. A touch on the wire mends it, and the same button works again.
    EXPECT_EQ(Held(belly + "Inside"), 1) << "it has no power";
    EXPECT_TRUE(IsThere(belly + "Fuses/Hatch/Open"));
    Touch(wire);
    Touch(belly + "Up");
    WaitUntil([&] { return Held(head + "Inside") == 1; }, 2);
}

TEST_F(PlaygroundTest, TheRobotsBellyIsTooLowForPiledCakes) {
    // The two cakes differ in "accepted": the mint one has a cake on top and is too tall for the
    // belly, the strawberry one stands alone and fits.
    Open(R"({"use": "playground/Robot", "at": [-3, 2.1]}, {"use": "bakery/StrawberryBigCake", "at": [2, 2]},
            {"use": "bakery/MintBigCake", "at": [5, 2], "KTCBakeryCakeHandlerv2": {"accepted": 1}},
            {"use": "playground/Wrapper", "at": [8.3, 2.2]})");
    std::string belly = "Robot/Belly/";
    Touch(belly + "Door");
    Wait(0.5f);
    Put("MintBigCake", belly + "Inside");
    EXPECT_EQ(Held(belly + "Inside"), 0);
    Put("StrawberryBigCake", belly + "Inside");
    EXPECT_EQ(Held(belly + "Inside"), 1);

    Put("MintBigCake", "Wrapping table/Place");
    Touch("Wrapping table");
    Wait(3);
    // An empty place means that the table has packed the cake, so the height that counts in the
    // belly is no obstacle here.
    EXPECT_EQ(Held("Wrapping table/Place"), 0) << "but it may be a present";
}

// Doors ignore taps while they move. So the things behind a door must ignore them, too.
TEST_F(PlaygroundTest, AHastyFingerConfusesNoDoor) {
    // Both taps come without a pause, the second while the first is still moving something. The
    // wait at the end lets everything come to rest before the checks.
    auto tapTwice = [](const std::string& what) {
        for (int tap = 0; tap < 2; ++tap) {
            Press(Middle(what));
            Release();
        }
        Wait(1);
    };
    Open("Juice bar");
    std::string cupboard = "Things/Cupboard/";
    tapTwice("Things/Cupboard");
    ASSERT_TRUE(IsThere(cupboard + "Open"));
    Put(cupboard + "1/First glass", OnFloor(-1));
    EXPECT_TRUE(IsThere("Things/Floor/First glass"));
    Touch("Things/Cupboard");
    OpenAgain();  // while the doors of the cupboard move
    Wait(1);
    Put("Things/Floor/First glass", cupboard + "1");
    // Compares a count with a bool: 1 glass if the doors ended open, 0 if they ended shut. Either
    // end is fine as long as the shelf agrees with the doors.
    EXPECT_EQ(Held(cupboard + "1"), IsThere(cupboard + "Open"));

    Open("Nap room");
    std::string toilet = "Things/Toilet/";
    tapTwice(toilet + "Lid");
    // The same rule for the toilet: the seat takes somebody exactly when the lid is up.
    EXPECT_EQ(At<KTSocket>(toilet + "Seat")->Collider()->Enabled(), IsThere(toilet + "Lid/Up"));
}

TEST_F(PlaygroundTest, ThereIsAnotherBoxOnceAPresentWasOpened) {
    Open("Robot kitchen");
    std::string table = "Things/Wrapping table", place = table + "/Place", rocket = "Things/Floor/Little rocket";
    auto wrap = [&](const std::string& thing) {
        Put(thing, place);
        Touch(table);
        Wait(3);
        EXPECT_EQ(Held(place), 0) << thing;
    };
    auto firstPresent = At<KTDraggableObject>(rocket);
    float x = 2;
    // Three things use up all three boxes. Each pointer is fetched before wrapping, since the path
    // in the list no longer leads to the thing afterwards, and the boxes go to x = 2, 3 and 4 so
    // that none covers another.
    for (auto& thing :
         {rocket, std::string("Things/Floor/Robot's muffin"),
          std::string("Things/Floor/Present wrapper/Pictures/Left hand/Wrapper's cookie")}) {  // one for each box
        auto present = At<KTDraggableObject>(thing);
        wrap(thing);
        Put(BoxOf(present)->Path(), OnFloor(x++, 0.4f));
    }
    Touch(BoxOf(firstPresent)->Path() + "/Knob");
    Wait(3);
    // Opening the first present has put the rocket back on the floor and freed a box, without
    // which this fourth wrapping would have nothing to use.
    wrap(rocket);
}

TEST_F(PlaygroundTest, SnacksGoFromLiftToLift) {
    Open("Robot kitchen");
    std::string left = "Things/Left lift/", right = "Things/Right lift/";
    // Leaves the left lift empty for now. The first Send must therefore bring nothing, even if the
    // sandwich grows back during the 32 seconds, and only the second takes it across.
    At<KTDraggableObject>(left + "Inside/Sandwich to go")->DestroyMe();
    Touch(left + "Send");
    Wait(32);
    EXPECT_EQ(Held(right + "Inside"), 0) << "nobody saw anything in there";
    Touch(left + "Send");
    Wait(4);
    EXPECT_EQ(Held(right + "Inside"), 1);
    UseAnotherApp();
    Wait(1);
    // The lift's picture "1" stays on while what it sent lies on the other side, and goes off once
    // somebody takes that out.
    EXPECT_TRUE(At<SpriteRenderer>(left + "1")->Enabled());
    Touch(right + "Shutter");
    Wait(0.5f);
    Put(right + "Inside/Sandwich to go", OnFloor(3.4f));
    EXPECT_FALSE(At<SpriteRenderer>(left + "1")->Enabled());

    std::string muffin = "Robot's muffin";
    Touch(left + "Shutter");
    Wait(0.5f);
    Put("Things/Floor/Sandwich to go", left + "Inside");
    Touch(left + "Send");
    // The muffin takes the right lift while the sandwich is on its way. The sandwich has to turn
    // round, so each side ends with one thing and the left picture is off.
    Put("Things/Floor/" + muffin, right + "Inside");
    Wait(4);
    EXPECT_EQ(Held(right + "Inside"), 1) << "it came too late";
    EXPECT_EQ(Held(left + "Inside"), 1);
    EXPECT_FALSE(At<SpriteRenderer>(left + "1")->Enabled());
    // The left lift is now empty, but its sandwich is due to grow back. The muffin must get the
    // place all the same.
    At<KTDraggableObject>(left + "Inside/Sandwich to go")->DestroyMe();
    Touch(right + "Send");
    Wait(4);
    EXPECT_TRUE(IsThere(left + "Inside/" + muffin)) << "what still grows back makes room";
    EXPECT_TRUE(At<SpriteRenderer>(right + "1")->Enabled());
    Touch(left + "Send");
    OpenAgain();
    EXPECT_TRUE(IsThere(right + "Inside/" + muffin)) << "it was on its way";
}

TEST_F(PlaygroundTest, APresentIsWrappedAndUnwrappedAgainAndAgain) {
    Open("Robot kitchen");
    std::string table = "Things/Wrapping table";
    Put("Things/Floor/Little rocket", table + "/Place");
    Touch(table);
    Wait(3);
    EXPECT_EQ(Held(table + "/Place"), 0);
    EXPECT_TRUE(NameContains(BoxOf(Rocket()), "giftBox"));
    OpenAgain();
    ASSERT_TRUE(NameContains(BoxOf(Rocket()), "giftBox"));
    UnwrapRocket();
    // With the first wrapping and the last one below, these rounds make 1 + 3 + 1 = 5 wrappings
    // for three boxes, so opened boxes have to be used again.
    for (int again = 0; again < 3; ++again) {
        Put(Rocket()->gameObject->Path(), table + "/Place");
        Touch(table);
        Wait(3);
        // Asserted and not just expected, because UnwrapRocket goes up through the parents of a
        // wrapped rocket.
        ASSERT_TRUE(Rocket()->Above<KTSocket>()) << "there are three boxes, and all lie about";
        UnwrapRocket();
    }
    Put(Rocket()->gameObject->Path(), table + "/Place");
    Touch(table);
    OpenAgain();  // before the rocket is in its box
    // Opening again must finish the packing, including the shrinking: a rocket of full size would
    // stick out of its box.
    EXPECT_LT(Rocket()->Sprites()->Scale().x, 0.2f) << "nobody sees it below the lid";
    UnwrapRocket();
}

TEST_F(PlaygroundTest, ABedComesOutOfTheCupboard) {
    Open("Nap room");
    std::string bed = "Things/Cupboard bed/", boy = "Yawning boy";
    Touch("Things/Cupboard bed");
    // Leaves while the bed has only begun to move. A second after the return it must be wholly
    // down, with the doors out of the way.
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(IsThere(bed + "Bed/Down"));
    EXPECT_FALSE(IsThere(bed + "Left door"));
    Put("Things/Floor/" + boy, bed + "Mattress");
    EXPECT_TRUE(IsThere(bed + "Cover"));
    // With the boy on the mattress this touch has no effect, and it works again only after he has
    // been moved to the floor.
    Touch("Things/Cupboard bed");
    Wait(1);
    EXPECT_TRUE(IsThere(bed + "Bed/Down")) << "nobody is folded up";
    OpenAgain();
    EXPECT_TRUE(IsThere(bed + "Mattress/" + boy));
    EXPECT_TRUE(IsThere(bed + "Cover"));
    EXPECT_FALSE(IsThere(bed + "Left door"));
    Put(bed + "Mattress/" + boy, OnFloor(-2));
    Touch("Things/Cupboard bed");
    OpenAgain();  // while the bed is half-way up
    // Half-way up counts as up, so the doors are shut and the shelf with its toys is back.
    EXPECT_TRUE(IsThere(bed + "Bed/Up"));
    EXPECT_TRUE(IsThere(bed + "Left door/Shut"));
    EXPECT_TRUE(IsThere(bed + "Shelf/1/Sleepy duck"));

    std::string den = "Things/Bear's den";
    // Measures the gap between the middles of the two doors, which is still 1.4 when they touch,
    // not 0.
    auto apart = [&] { return Place(den + "/Right").x - Place(den + "/Left").x; };
    float open = apart();
    Touch(Place(den) + Vector2(0, 1));
    Wait(1);
    EXPECT_NEAR(apart(), 1.4f, 0.05f) << "its doors meet";
    OpenAgain();
    EXPECT_NEAR(apart(), open, 0.01f) << "wide open";
}

TEST_F(PlaygroundTest, AShutCupboardTakesNothing) {
    Open("Nap room");
    std::string bed = "Things/Cupboard bed";
    auto book = At<KTDraggableObject>("Things/Floor/Bedtime book");
    // Asking also moves the book: each call drops it at the shelf again. Its path is therefore
    // read anew every time, as it may hang on the shelf or lie on the floor.
    auto isTaken = [&] {
        Put(book->gameObject->Path(), Place(bed + "/Shelf/2") + Vector2(0, 0.1f));
        return book->HaveASocketParent();
    };
    EXPECT_FALSE(isTaken());
    Touch(bed + "/Right door");
    Wait(1);
    EXPECT_TRUE(isTaken());
    Put(book->gameObject->Path(), OnFloor(6.5f));
    // The first touch folds the bed out and the second folds it away, which also shuts the door
    // that was opened by hand above. The book was moved out beforehand so that the last check
    // starts without it.
    for (int fold = 0; fold < 2; ++fold) {
        Touch(bed);
        Wait(1);
    }
    EXPECT_TRUE(IsThere(bed + "/Right door/Shut"));
    EXPECT_FALSE(isTaken());
}

TEST_F(PlaygroundTest, SeatsKeepHandsFreeOnlyAsLongAsSomebodySitsThere) {
    Open("Nap room", {"Robot kitchen"});
    std::string keeper = "Bear keeper", toilet = "Things/Toilet/";
    Put("Things/Floor/Bedtime book", "Things/Floor/" + keeper);
    auto person = [](const std::string& at) { return At<KTECharacterController>(at)->socketData; };
    // Each round takes the keeper from the floor and leaves her there again, so the second seat
    // starts like the first.
    for (std::string seat : {toilet + "Seat", std::string("Things/Massage chair/Seat")}) {
        Put("Things/Floor/" + keeper, seat);
        auto hands = person(seat + "/" + keeper);
        EXPECT_FALSE(hands.leftHand->Collider()->Enabled() || hands.rightHand->Collider()->Enabled()) << seat;
        OpenAgain();
        Put(seat + "/" + keeper, OnFloor(4.6f));
        GoTo("Robot kitchen", 0);  // she waits in the menu strip meanwhile
        Wait(1);
        GoTo("Nap room", 0);
        Wait(1);
        // Her hands are looked up again after the stay in the other room. Both must take things
        // once more, though they were switched off while she sat.
        auto free = person("Things/Floor/" + keeper);
        EXPECT_TRUE(free.leftHand->Collider()->Enabled() && free.rightHand->Collider()->Enabled()) << seat;
    }
    Touch(toilet + "Lid");
    // With nobody sitting there, shutting the lid must switch the seat off as well.
    WaitUntil([&] { return !At<KTSocket>(toilet + "Seat")->Collider()->Enabled(); }, 0.5f);
}

// Content that says nothing about the last visit: each prop begins as its settings say.
TEST_F(PlaygroundTest, PropsBeginAsContentSays) {
    // Some parts contradict their prop: the second fan turns without being on, the tap's handle is
    // turned though no water runs, and the shut till shows coins. The props have to put their
    // parts right when the scene opens.
    Open(R"({"use": "playground/Fan", "name": "On", "at": [-9, 2],
             "KTCBakeryFloorFan": {"staysAsLeft": false, "isOn": true}},
            {"use": "playground/Fan", "name": "Off", "at": [-6, 2], "KTCBakeryFloorFan": {"staysAsLeft": false},
             "below": {"Turning": {"active": true}}},
            {"use": "playground/Sink", "at": [-2, 2], "below": {
                "Tap": {"KTCBakeryFaucet": {"staysAsLeft": false}}, "Tap/Handle": {"turn": 90}}},
            {"use": "playground/Till", "at": [3, 2], "KTCBakeryCashRegister": {"drawer": null, "isOpen": false},
             "below": {"Drawer/Coins": {"active": true}}})");
    EXPECT_TRUE(IsThere("On/Turning"));
    EXPECT_FALSE(IsThere("Off/Turning"));
    EXPECT_EQ(At("Sink/Tap/Handle")->transform->LocalEuler().z, 0);
    for (int tap = 0; tap < 3; ++tap) Touch("Till");
    EXPECT_EQ(Held("Till/Drawer/Coins"), 1) << "it was shut";
    // This till has no drawer to shut, so the coins stay, unlike those in the juice bar that
    // vanish with the drawer.
    Touch("Till");
    EXPECT_TRUE(IsThere("Till/Drawer/Coins")) << "what it gave stays";
}

TEST_F(PlaygroundTest, APlainBoxTakesAPresentToo) {
    Open(R"({"use": "Ball", "name": "Ball", "at": [-5, 0.6]},
            {"use": "playground/Wrapper", "at": [2, 2.2], "below": {"Boxes/Pool": {"children": [
                {"use": "Thing", "name": "Parcel", "picture": "toys/drum"}]}}})");
    std::string table = "Wrapping table";
    // Takes the three gift boxes out of the pool, so that the parcel added above is the only thing
    // left to wrap with.
    for (std::string number : {"1", "2", "3"})
        DestroyNow(At(table)->transform->FindChild("Boxes/Pool/giftBox " + number)->gameObject);
    Put("Ball", table + "/Place");
    Touch(table);
    Wait(1);
    EXPECT_EQ(Held(table + "/Place"), 0);
    // The ball needs no socket here: it is enough that something above its parent can be dragged,
    // so that it moves along with the parcel.
    EXPECT_TRUE(FindThing("Ball")->transform->Parent()->Above<KTDraggableObject>()) << "it goes with the parcel";
}

TEST_F(PlaygroundTest, ASlowBedUnfoldsAfterTheDoorsAndToItsEnd) {
    Open(R"({"use": "playground/CupboardBed", "at": [0, 2.2],
             "below": {"Bed": {"KTEClickObjectAnimation": {"frameSpeed": 0.4}}}})");
    Touch("Cupboard bed");
    EXPECT_TRUE(IsThere("Cupboard bed/Left door"));
    Wait(0.7f);
    EXPECT_FALSE(IsThere("Cupboard bed/Left door"));
    // After 0.7 seconds the doors are gone and the slowed bed is just half-way. It must get to its
    // end by 0.7 + 0.6 = 1.3 seconds and not stop when a bed of usual speed would be done.
    EXPECT_TRUE(IsThere("Cupboard bed/Bed/Half"));
    Wait(0.6f);
    EXPECT_TRUE(IsThere("Cupboard bed/Bed/Down"));
}

// Content may have other sizes and places, an open bin, or a frame around a pane.
TEST_F(PlaygroundTest, PropsStayAsContentHasThem) {
    Open(R"({"use": "playground/PictureFrame", "at": [-8, 4], "scale": 0.8},
            {"use": "playground/FrogBin", "at": [-4, 2.2], "KTCBakeryTrashOwner": {"isOpened": true}},
            {"use": "playground/Pane", "at": [0, 3], "children": [
                {"name": "Frame", "picture": "playground/pane_frame"}]},
            {"use": "playground/CupboardBed", "at": [5, 2.2], "below": {"Shelf": {"at": [0, -0.2]}}})");
    auto isDrawn = [&](const char* picture) { return At(picture)->Get<SpriteRenderer>()->Enabled(); };
    // Opening again must not replace what the content has set by the props' usual sizes, places or
    // pictures.
    OpenAgain();
    EXPECT_FLOAT_EQ(At("Memories")->transform->LocalScale().x, 0.8f);
    EXPECT_TRUE(isDrawn("Frog bin/Open"));
    EXPECT_TRUE(isDrawn("Window pane/Frame"));
    EXPECT_FLOAT_EQ(At("Cupboard bed/Shelf")->transform->LocalPosition().y, -0.2f);
    Touch("Frog bin");
    // The first touch shuts the bin and the second opens it. What a finger has opened is shut
    // after the next opening, while the bin that the content left open stayed so above.
    Touch("Frog bin");
    OpenAgain();
    EXPECT_FALSE(isDrawn("Frog bin/Open")) << "a finger had opened it";
}

// Content may have a place switched off that opens only later, and a helicopter that stands beside its way.
TEST_F(PlaygroundTest, PropsOfOtherContentWork) {
    // The shelf's collider starts switched off, so the ball can be put there only after a touch on
    // the board has switched it on.
    Open(R"({"name": "Board", "at": [-5, 2.5], "layer": "L_INTERACTIVE",
             "BoxCollider2D": {"isTrigger": true, "size": [1, 0.6]}, "KTClickableObject": {},
             "KTCBakeryShelves": {"socketList": ["Shelf"]}, "children": [
                {"use": "Place", "name": "Shelf", "at": [0, 1], "takes": "Home\\Plate",
                 "BoxCollider2D": {"enabled": false}}]},
            {"use": "Ball", "name": "Ball", "at": [-2, 0.6]},
            {"use": "playground/Computer", "at": [1, 2.1], "below": {
                "Computer/Pictures": {"children": [{"name": "Frame"}]}}},
            {"use": "playground/Helicopter", "at": [6, 5], "KTCRoamingHelicopter": {
                "remote": "../Remote", "staysAsLeft": false, "randomStartInterval": false, "roamFrom": [4, 5],
                "roamTo": [-4, 6]}},
            {"use": "playground/Remote", "KTCRoamingHelicopterRemote": {"rHelicopter": "../Helicopter"}})");
    // It stands at x = 6, outside its way from 4 to -4, and its start isn't random, so it must
    // have left this place within a second.
    Vector2 flies = Place("Helicopter");
    Wait(1);
    EXPECT_NE(Place("Helicopter"), flies);
    Touch("Helicopter");
    Wait(0.1f);
    EXPECT_TRUE(RemoteControl()->ActiveInHierarchy()) << "also when it was saved";
    // Lets the helicopter go again before the test turns to the other props.
    Touch("Helicopter");
    Touch("Board");
    Put("Ball", "Board/Shelf");
    EXPECT_EQ(Held("Board/Shelf"), 1);
    for (int tap = 0; tap < 3; ++tap) Touch("Computer desk/Keys");
    EXPECT_TRUE(IsThere("Computer desk/Computer/Pictures/Heart"));
    // The frame was added among the computer's pictures, and changing from one screen to the next
    // must not switch it off.
    EXPECT_TRUE(IsThere("Computer desk/Computer/Pictures/Frame")) << "it is no screen";
}

}  // namespace
