/*
 * Plays an airport the way a child would: the tests tap, drag and wait in a running scene, then
 * check which objects, pictures and positions result. Objects are addressed by path, and a path
 * changes as soon as a thing lies somewhere else, so many steps depend on where the step before
 * left it. Several tests close the town or switch to another app in the middle of a movement,
 * which pins down what has to be finished, resumed or put back. Some tests open the airport's
 * rooms together, others build a small room from JSON that overrides a few fields.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/containers/suitcase.h"
#include "core/objects/camera_manager.h"
#include "core/objects/spawners.h"
#include "engine/draw/text_mesh.h"
#include "heard.h"
#include "visit.h"

namespace {

// The fixture adds no state of its own, just helpers and one constant path, so whatever a test
// changes lives in the scene.
struct Airport : Visit {
    // The tests write paths into the room given here without its name, as in
    // "Things/Floor/Suitcase", and put the room's name in front for the others. Changing the first
    // room of a test therefore means changing its short paths too.
    void OpenAll(const std::string& first) {
        OpenFirst(first, {"Airport", "Baggage", "Security", "Airport shops", "Gate", "Runway"});
    }

    // Succeeds once something stands at kBelt, whose last part is the name "Suitcase". A piece of
    // luggage with another name, such as "Blue suitcase", would arrive unnoticed and let the wait
    // run out.
    static void CheckIn(const std::string& suitcase) {
        Put(suitcase, "Airport/Things/Check-in desk/Scale");
        WaitUntilThere(kBelt, 2.5f);
    }

    // The belt carries the suitcase through the X-ray. Returns the picture of the beacon that judges the suitcase.
    static std::string BeaconAfterXray() {
        // The suitcase must already lie on the belt. The picture has to be read at this moment: 4
        // seconds later the beacon has moved on to yellow, as ASuitcaseGoesTheWayOfAllLuggage
        // shows.
        Touch("Baggage/Things/Lever/Right");
        Wait(3.5f);
        return PictureOf("Baggage/Things/Conveyor/Beacon/Dome");
    }

    // Two equal legs bring the plane back to where it started. The engine is switched on once,
    // before the first leg.
    static void FlyThereAndBack() {
        Touch("Cockpit/Console/Engine");
        for (int leg = 0; leg < 2; ++leg) {
            Touch("Cockpit/Console/Speed lever");
            Wait(5.5f);
        }
    }

    // Whether the thing lies loose anywhere in the room.
    static bool IsIn(const std::string& room, const std::string& name) {
        // Things in a socket are passed over, so a toy inside a suitcase or in a hand doesn't
        // count until it has been let out. The name must match exactly.
        for (auto* thing : At(room)->AllWithin<KTDraggableObject>())
            if (thing->GetName() == name && !thing->HaveASocketParent()) return true;
        return false;
    }

    // Measures the scale of the pictures, not of the ticket itself: 1 is full size, 0.8 is the
    // size in the machine's tray.
    static float Height(const std::string& ticket) { return At(ticket + "/Pictures")->transform->LocalScale().y; }
    static inline const std::string kBelt = "Baggage/Things/Conveyor/Belt/Suitcase";
};

// A child weighs the suitcase, looks through it, drives it out and loads it, and is called away twice.
TEST_F(Airport, WhatWasPackedAtHomeFliesAlongAndComesBack) {
    OpenRooms({"Airport", "Attic", "Baggage", "Runway", "Apron", "Cockpit"});
    // The car's path starts with a slash because it is joined to two room names: the same car is
    // found under "Baggage" before the drive and under "Runway" after it.
    std::string packed = "Attic/Things/Floor/Suitcase", car = "/Things/Luggage car/", hold = "Apron/Things/Hold/",
                beltCar = "Apron/Conveyor car/";
    Touch(packed);
    Put("Attic/Things/locker_green/Middle/Duck", packed + "/Inside");
    CheckIn(packed);
    // The duck makes the difference here: the sign shows sign_empty for a suitcase without
    // contents and sign_bad for one with a snake.
    EXPECT_EQ(PictureOf(kBelt + "/Sign"), "airport_parts/sign_good");
    EXPECT_EQ(BeaconAfterXray(), "airport_parts/beacon_green");
    OpenAgain();

    // After the restart the suitcase must still be on the belt, or there would be nothing to load
    // onto the car.
    Put(kBelt, "Baggage" + car + "Platform");
    Put("Baggage/Things/Floor/Car driver", "Baggage" + car + "Seat");
    Touch("Baggage/Things/Gate");
    // Opening the gate with a driver in the seat sets the car off. The steps below need the
    // Runway, so the test stops here if the ride didn't end there.
    Wait(6);
    ASSERT_EQ(Room(), "Runway");
    Touch("Apron/Chooser/Go");
    Wait(4);
    Put("Runway" + car + "Platform/Suitcase", beltCar + "Belt");
    Touch(beltCar + "Up");
    WaitUntilThere(hold + "Luggage/Suitcase", 4);
    OpenAgain();

    FlyThereAndBack();
    Touch(beltCar + "Down");
    // The suitcase counts once it lies loose in the Apron, out of the hold and off the belt. How
    // long that takes isn't pinned down, hence the generous limit of 30 seconds.
    WaitUntil([] { return IsIn("Apron", "Suitcase"); }, 30);
    Touch(beltCar + "Down");
    std::string arrived = "Apron/Things/Back/Suitcase";
    for (int tap = 0; tap < 2; ++tap) {
        Touch(arrived);
        Wait(1);
    }
    // The duck was packed into the suitcase's socket, and IsIn ignores what is in a socket. This
    // holds only if the taps have let the duck out, so it proves that it flew along.
    EXPECT_TRUE(IsIn("Apron", "Duck"));
}

// The suitcase is checked in, and looked through on its way out again into the hall. The town closes in the middle of
// the suitcase's ride.
TEST_F(Airport, ASuitcaseGoesTheWayOfAllLuggage) {
    OpenAll("Airport");
    Put("Things/Floor/Suitcase", "Things/Check-in desk/Scale");
    Wait(0.5f);
    // Makes sure that the restart below really catches the suitcase on its way. Had it arrived
    // already, the test would say nothing about saving in between.
    EXPECT_FALSE(IsThere(kBelt));
    OpenAgain();
    ASSERT_TRUE(IsThere(kBelt)) << "it has arrived at the latest when the town is saved";
    EXPECT_EQ(PictureOf(kBelt + "/Sign"), "airport_parts/sign_empty");

    EXPECT_EQ(BeaconAfterXray(), "airport_parts/beacon_green");
    Wait(4);
    EXPECT_EQ(PictureOf("Baggage/Things/Conveyor/Beacon/Dome"), "airport_parts/beacon_yellow");
    // The end of the belt is measured, not written down as a number. Standing still must give
    // exactly the same x, while a position that has been saved and loaded may differ by up to
    // 0.01.
    float end = Place(kBelt).x;
    Wait(1);
    EXPECT_EQ(Place(kBelt).x, end) << "it stays at the end";
    OpenAgain();
    EXPECT_NEAR(Place(kBelt).x, end, 0.01f);

    Touch("Baggage/Things/Lever/Left");
    Wait(9);
    EXPECT_TRUE(IsIn("Airport", "Suitcase"));
    // The same check before and after the restart: the suitcase must not fall back onto the belt
    // when the town is loaded.
    OpenAgain();
    EXPECT_TRUE(IsIn("Airport", "Suitcase"));
}

// The switch comes 1.7 seconds after the release, while the suitcase is still under way. With 1
// second left it must continue from where it was; a trip begun anew would take too long, as the
// same stretch of 1.7 seconds hasn't brought it there before.
TEST_F(Airport, ASuitcaseRidesOnWhileAChildLooksAtAnotherApp) {
    OpenAll("Airport");
    Take("Things/Floor/Suitcase");
    CarryTo("Things/Check-in desk/Scale");
    Release();
    Wait(1.7f);
    UseAnotherApp();
    WaitUntilThere(kBelt, 1);
}

// Three suitcases from three rooms go over the same scale one after another. Each must have left
// before the next is released, which is why the loop pauses again after its checks.
TEST_F(Airport, SuitcasesQueueAtTheEndOfTheBelt) {
    OpenAll("Airport");
    std::string scale = "Airport/Things/Check-in desk/Scale";
    for (auto* suitcase :
         {"Airport/Things/Floor/Suitcase", "Baggage/Things/Floor/Blue suitcase", "Security/Things/Floor/Suitcase"}) {
        Take(suitcase);
        CarryTo(scale);
        Release();
        Wait(1.7f);
        // At 1.7 seconds the suitcase still belongs to the scale although the hatch has already
        // shut behind it. Both hold at the same time, so neither can stand for the other.
        EXPECT_EQ(At<KTSocket>(scale)->Count(), 1);
        EXPECT_TRUE(IsThere("Airport/Things/Check-in desk/Hatch/Shut")) << "behind it";
        Wait(1);
    }
    Touch("Baggage/Things/Lever/Right");
    Wait(9);
    auto& suitcases = At<KTSocket>("Baggage/Things/Conveyor/Belt")->DraggablesList();
    // Guards the loop below, which would pass without a single comparison if the belt were empty.
    ASSERT_EQ(suitcases.size(), 3u);
    // Compares each suitcase with the next and the last with the first. For three that covers all
    // pairs: 0 with 1, 1 with 2 and 2 with 0. With four, pairs such as 0 and 2 would be left out.
    for (size_t i = 0; i < suitcases.size(); ++i)
        EXPECT_GT(std::abs(suitcases[i]->WorldPosition().x - suitcases[(i + 1) % suitcases.size()]->WorldPosition().x),
                  1);
}

TEST_F(Airport, TheScaleWantsLuggageAlone) {
    OpenAll("Airport");
    std::string desk = "Things/Check-in desk/", floor = "Things/Floor/";
    // The teddy is tried while it is in the child's hand, so its path leads through the child, who
    // is tried afterwards.
    for (std::string no : {"Backpack", "Holiday child/Pictures/Right hand/Teddy", "Holiday child"}) {
        Put(floor + no, Middle(desk + "Scale"));
        EXPECT_EQ(PictureOf(desk + "Monitor/Show"), "airport_parts/show_no") << no;
        // The monitor must be blank before the next thing is tried, or the old show_no would pass
        // for the answer to the new one.
        WaitUntil([&] { return PictureOf(desk + "Monitor/Show") == ""; }, 2.5f);
    }
}

TEST_F(Airport, HandsBehindTheDeskTakeNothingUnseen) {
    OpenAll("Airport");
    std::string desk = "Things/Check-in desk/Behind the counter", clerk = "Check-in clerk";
    auto hand = At<KTECharacterController>(desk + "/" + clerk)->socketData.leftHand;
    auto teddy = At<KTDraggableObject>("Things/Floor/Holiday child/Pictures/Right hand/Teddy");
    // The hand's place and the teddy's path are looked up on every call, because both the clerk
    // and the teddy move between calls. The teddy is dropped on a point, and its socket parent
    // then tells whether the hand took it.
    auto give = [&] {
        Put(teddy->gameObject->Path(), Vector2(hand->Collider()->GetBounds().center));
        return teddy->CurrentSocketParent() == hand;
    };
    // The hand refuses while the clerk stands behind the counter and accepts once the clerk stands
    // on the floor. Going back behind the counter must not empty it.
    EXPECT_FALSE(give());
    Put(desk + "/" + clerk, OnFloor(8));
    EXPECT_TRUE(give());
    Put("Things/Floor/" + clerk, desk);
    EXPECT_TRUE(IsThere(desk + "/" + clerk));
    EXPECT_EQ(teddy->CurrentSocketParent(), hand) << "what they hold comes along";
}

TEST_F(Airport, ATrolleyTakesItsSuitcaseBack) {
    OpenAll("Airport");
    std::string deck = "Things/Floor/Trolley/Deck";
    // The suitcase comes back in two ways: put there by hand, and by itself after it was
    // destroyed. The assertion in between makes sure that it had really left the deck.
    Put(deck + "/Green suitcase", OnFloor(-0.5f, 0.4f));
    ASSERT_FALSE(IsThere(deck + "/Green suitcase"));
    Put("Things/Floor/Green suitcase", deck);
    EXPECT_TRUE(IsThere(deck + "/Green suitcase"));
    At<KTDraggableObject>(deck + "/Green suitcase")->DestroyMe();
    Wait(30);
    EXPECT_TRUE(IsThere(deck + "/Green suitcase")) << "what was thrown away is back at home";
}

// The counterpart to the packed duck: one snake turns the sign to sign_bad and the beacon to red.
// The suitcase is tapped before the snake goes in, and the assertion makes sure that the snake is
// inside before the suitcase is weighed.
TEST_F(Airport, TheCheckFindsASnake) {
    OpenAll("Security");
    Touch("Airport/Things/Floor/Suitcase");
    Wait(0.5f);
    Put("Things/Floor/Snake", "Airport/Things/Floor/Suitcase/Inside");
    ASSERT_TRUE(IsThere("Airport/Things/Floor/Suitcase/Inside/Snake"));
    CheckIn("Airport/Things/Floor/Suitcase");
    EXPECT_EQ(PictureOf(kBelt + "/Sign"), "airport_parts/sign_bad");
    EXPECT_EQ(BeaconAfterXray(), "airport_parts/beacon_red");
}

TEST_F(Airport, SecurityLooksIntoHandsAndToys) {
    OpenAll("Security");
    std::string frame = "Things/People scanner/", boy = "Things/Floor/Young traveller";
    Put("Things/Floor/Slingshot", boy + "/Pictures/Left hand");
    Put(boy, frame + "Inside");
    WaitUntilThere(frame + "Red", 2);
    UseAnotherApp();
    Wait(0.1f);
    // Both parts must still be visible just after the return from the other app, so the switch may
    // neither end the scan nor hide its result.
    EXPECT_TRUE(IsThere(frame + "Red") && IsThere(frame + "Bar")) << "the scan goes on";
    // The child is in the scanner now, so the path to the slingshot leads through it. Once the
    // slingshot is gone, both the red light and the bar must vanish without the child stepping
    // out.
    Put(frame + "Inside/Young traveller/Pictures/Left hand/Slingshot", "Things/Forbidden things/Inside");
    Wait(5);
    EXPECT_FALSE(IsThere(frame + "Red"));
    EXPECT_FALSE(IsThere(frame + "Bar"));

    // One thing for each verdict. The picture has to appear and go blank again before the next
    // thing goes onto the belt, and afterwards the thing must lie loose in the room, not stay in
    // the scanner's socket.
    const std::pair<std::string, std::string> finds[] = {{"Scissors", "xray_bad"}, {"Suitcase", "xray_good"}};
    for (auto& [thing, find] : finds) {
        Put("Things/Floor/" + thing, "Things/Scanner/Monitor/Belt");
        WaitUntil([&] { return PictureOf("Things/Scanner/Monitor") == "airport_parts/" + find; }, 2.2f);
        WaitUntil([] { return PictureOf("Things/Scanner/Monitor") == ""; }, 4);
        EXPECT_TRUE(IsIn("Security", thing));
    }
}

// The component is given its two pictures but no reference to a monitor or belt. Both sit one
// level deeper, below "Frame", so a search among direct children would miss them.
TEST_F(Airport, AScannerFindsItsMonitorAndBeltBelowIt) {
    Open(R"({"name": "Machine", "at": [-3, 1.5],
             "KTCAirportMiniScanner": {"goodSprite": "airport_parts/xray_good", "badSprite": "airport_parts/xray_bad"},
             "children": [{"name": "Frame", "children": [
                {"name": "Monitor", "at": [0, 4], "SpriteRenderer": {}},
                {"use": "Place", "name": "Belt", "takes": "Airport\\Belt", "BoxCollider2D": {"size": [3, 2]},
                 "KTSocket": {"MoveAnimation": false}}
             ]}]},
            {"use": "attic/Suitcase", "at": [4, 0.5]})");
    Put("Suitcase", "Machine/Frame/Belt");
    // 270 degrees is a quarter turn to the right, the same as -90.
    EXPECT_NEAR(At("Machine/Frame/Belt/Suitcase")->transform->Euler().z, 270, 1) << "it lies on its side";
    WaitUntil([] { return PictureOf("Machine/Frame/Monitor") == "airport_parts/xray_good"; }, 2.2f);
    // The path without a parent shows that the suitcase has left the belt and lies in the room
    // again.
    WaitUntilThere("Suitcase", 4);
}

TEST_F(Airport, AGlobeTurnsWhileItsNamedRoomIsShown) {
    Open(R"({"use": "machines/Globe", "name": "Globe", "at": [0, 2],
             "KTCAirportGlobeMover": {"room": {"RoomName": "Attic"}}})",
         {"Attic"});
    // Any change of the map's x within 0.2 seconds counts as turning, so the result doesn't depend
    // on speed or direction.
    auto turns = [] {
        auto* map = At("Globe/Ball/Map")->transform;
        float before = map->LocalPosition().x;
        Wait(0.2f);
        return map->LocalPosition().x != before;
    };
    // A tap alone must not turn the globe: it needs the room named in the JSON to be shown, and it
    // stops when that room is left.
    Touch("Globe");
    EXPECT_FALSE(turns());
    KTCameraManager::Instance()->GoToRoom("Attic");
    EXPECT_TRUE(turns());
    KTCameraManager::Instance()->GoToRoom("Small room");
    EXPECT_FALSE(turns());
}

TEST_F(Airport, NothingIsLostBehindTheScanner) {
    OpenAll("Security");
    Put("Things/Floor/Young traveller", Place("Things/Scanner/End") + Vector2(0, -2.2f));  // in front of the scanner
    // References are kept because a thing's path may be different once it has been through the
    // scanner. Each is touched at its own place at the end, which fails if something else covers
    // it.
    std::vector<Ref<KTDraggableObject>> things;
    for (auto* thing : {"Scissors", "Slingshot", "Suitcase"}) {
        things.push_back(At<KTDraggableObject>(std::string("Things/Floor/") + thing));
        Put(std::string("Things/Floor/") + thing, "Things/Scanner/Monitor/Belt");
        Wait(6);
    }
    for (auto& thing : things)
        EXPECT_TRUE(TouchPlaceOf(thing)) << thing->Describe() << " at " << DescribePlace(thing->WorldPosition());
}

TEST_F(Airport, WhatLooksTheSameGoesIntoTheSameRack) {
    Open(R"({"use": "airport/Stall", "at": [-4, 0.5]}, {"use": "airport/Oversize", "at": [4, 0.5]},
            {"use": "Toy", "name": "Atlas", "picture": "toys/book", "at": [0, 1]},
            {"use": "tools/Umbrella", "name": "Jumper's umbrella", "at": [1.5, 1]})");
    // The book is taken out first to make room. The atlas shares its picture but not its name, so
    // the rack must not go by names; the renamed umbrella checks the same for the other rack.
    Put("Souvenirs/Magazines/Rack/book", Vector2(7, 1));
    Put("Atlas", "Souvenirs/Magazines/Rack");
    EXPECT_TRUE(IsThere("Souvenirs/Magazines/Rack/Atlas"));
    Put("Jumper's umbrella", "Oversize luggage/Rack");
    EXPECT_TRUE(IsThere("Oversize luggage/Rack/Jumper's umbrella"));
}

TEST_F(Airport, FlippersComeOffInTheSeat) {
    Open("Gate");
    // The seat must be empty before the child can take it.
    Put("Things/Seats/Left/Captain", OnFloor(2, 0.4f));
    Put("Things/Floor/Waiting child", "Things/Seats/Left");
    auto child = At<KTECharacterController>("Things/Seats/Left/Waiting child");
    EXPECT_EQ(child->socketData.shoes->Count(), 0);
}

TEST_F(Airport, ATicketOpensTheWorld) {
    OpenAll("Airport");
    std::string machine = "Things/Ticket machine/", gate = "Gate/Things/Ticket gate/";
    Touch(machine + "Right");
    Touch(machine + "Print");
    Touch(machine + "Print");
    Wait(1);
    // Print was tapped twice, but the second ticket must not be laid on top of the first.
    EXPECT_EQ(At<KTSocket>(machine + "Tray")->Count(), 1) << "the next one waits until the tray is empty";
    Put(machine + "Tray/Ticket", OnFloor(-5));
    EXPECT_EQ(Height("Things/Floor/Ticket"), 1) << "only the machine shows it smaller";
    // The restart follows the tap at once. Loading must finish the printing, so the ticket is in
    // the tray at its full tray size of 0.8, with the picture chosen earlier by "Right".
    Touch(machine + "Print");
    OpenAgain();  // the ticket is half out
    EXPECT_FLOAT_EQ(Height(machine + "Tray/Ticket"), 0.8f);
    EXPECT_EQ(PictureOf(machine + "Tray/Ticket/Pictures"), "airport/ticket_second");
    EXPECT_FALSE(IsThere(gate + "Monitor"));
    Put(machine + "Tray/Ticket", gate + "Slot");
    OpenAgain();  // the ticket is half in
    // In the slot the ticket must not keep the tray's smaller size. The monitor is already there,
    // so the restart has also finished the check.
    EXPECT_GT(Height(gate + "Slot/Ticket"), 0.8f);
    EXPECT_TRUE(IsThere(gate + "Monitor"));
    // Taking the ticket out and putting it back starts a new check, this time interrupted by a
    // switch to another app. Unlike a restart, that must not finish the check at once.
    Put(gate + "Slot/Ticket", Place("Gate/Things") + Vector2(-2, 0.6f));
    Put("Gate/Things/Floor/Ticket", gate + "Slot");
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_FALSE(IsThere(gate + "Monitor")) << "it is still checked";
    WaitUntilThere(gate + "Monitor", 5);
    // The goal is noted to prove that a restart brings back the same destination and doesn't
    // choose a new one.
    std::string goal = ShownChild(gate + "Monitor");
    OpenAgain();
    EXPECT_TRUE(IsThere(gate + "Monitor")) << "nobody has to wait for it again";
    EXPECT_EQ(ShownChild(gate + "Monitor"), goal);
    Put(gate + "Slot/Ticket", Place("Gate/Things") + Vector2(2, 0.6f));
    Wait(1);
    EXPECT_FALSE(IsThere(gate + "Monitor"));
    Touch(machine + "Print");
    Wait(1);
    EXPECT_TRUE(IsThere(machine + "Tray/Ticket"));
}

TEST_F(Airport, MoneyBuysAPhone) {
    OpenAll("Airport shops");
    std::string machine = "Things/Money exchange/", note = machine + "Tray/Money";
    // One full payment: fetch a note from the tray and feed it to the slot. The tray must be empty
    // beforehand, or the wait would be met by an old note.
    auto pay = [&] {
        Touch(machine + "Give");
        WaitUntilThere(note, 2);
        Take(note);
        CarryTo(machine + "Slot");
        Release();
        Wait(1);
    };
    // A shelf counts as unlocked when the collider of its glass is enabled, since that is what
    // lets a tap reach it.
    auto canOpen = [&](const char* shelf) { return At<Collider2D>(machine + shelf + "/Glass")->Enabled(); };
    pay();
    EXPECT_TRUE(canOpen("One"));
    pay();
    // Each note moves the choice up by one shelf and locks the one before: after one note "One" is
    // open, after two just "Two", after three "Three". The fourth has no shelf left and returns to
    // the tray.
    EXPECT_TRUE(canOpen("Two") && !canOpen("One"));
    pay();
    EXPECT_TRUE(canOpen("Three"));
    pay();
    Wait(1);
    EXPECT_TRUE(IsThere(note)) << "one too many comes back";
    EXPECT_TRUE(canOpen("Three"));
    Touch(machine + "Three/Glass");
    Wait(1.5f);
    // Taking a phone uses up the payment, so the shelf locks again.
    PutNext(machine + "Three/Phones", OnFloor(-8.6f, 0.8f));
    Wait(1);
    EXPECT_TRUE(IsIn("Airport shops", "Phone"));
    EXPECT_FALSE(canOpen("Three"));
    // The returned note has to leave the tray first; otherwise the last check would find it and
    // not the new one.
    Put(note, OnFloor(-8));
    Touch(machine + "Give");
    OpenAgain();
    EXPECT_TRUE(IsThere(note)) << "it was on its way";
}

TEST_F(Airport, ASecondNoteIsNotEatenInTheHand) {
    Open(R"({"use": "airport/Exchange", "name": "Exchange", "at": [0, 2.3]})");
    // Fills the tray before anything is taken, so that there are notes left over while one is
    // held.
    for (int note = 0; note < 5; ++note) {
        Touch("Exchange/Give");
        Wait(2);
    }
    for (auto* money : At("Exchange/Tray")->AllWithin<KTDraggableObject>()) {
        // Notes can share a name and so a path, hence the press goes by the object itself. At
        // "Out" the note must still follow the finger, which means that it hasn't been swallowed.
        Press(Tour::Middle(money));
        Wait(1);
        Move(Place("Exchange/Out"), 8);
        EXPECT_TRUE(money->IsMoving());
        Release();
    }
    // A note must be left in the tray after the loop. At the mouth it stops moving although the
    // finger is still down, so being eaten ends the drag before the release.
    auto note = At("Exchange/Tray")->Within<KTDraggableObject>();
    Press(Tour::Middle(note));
    Wait(0.5f);
    Move(Place("Exchange/Mouth") - Vector2(0, 0.1f), 10);
    WaitUntil([&] { return !note->IsMoving(); }, 1);  // that is where it is eaten
    Release();
}

TEST_F(Airport, AShutTelevisionIsNotSwitchedOn) {
    Open(R"({"use": "airport/Television", "at": [0, 4]})");
    Touch("Television/Door");
    WaitUntilThere("Television/Lamp", 1.5f);
    EXPECT_FALSE(CanTouch("Television/Door")) << "it would cover the screen";
    Touch("Television/Screen");
    Wait(1.5f);
    // The second tap goes to the spot and not to the object, because the shut television may have
    // something else in front of its screen. The lamp must stay off.
    Touch(Place("Television/Screen"));
    EXPECT_FALSE(IsThere("Television/Lamp"));
}

// Null in the JSON clears a reference, so each machine has to work with a part absent. A piece
// without a name of its own in the JSON keeps its built-in one: airport/Exchange is found as
// "Money exchange".
TEST_F(Airport, MachinesGoOnWithoutSomeOfTheirParts) {
    Open(R"({"use": "airport/Exchange", "at": [-4, 2],
             "KTCAirportMoneyExchange": {"eu": null, "number1": null, "glass1": null, "animator": null}},
            {"use": "airport/ScaleSign", "at": [2, 3], "KTCAirportWeighingMachineIcon": {"arrow": null}},
            {"use": "airport/TicketGate", "at": [5, 2], "below": {"Slot": {
                "KTCAirportWaitingRoomTicketScanner": {"arrows": [null], "RscanLaser": null}}}},
            {"use": "airport/Ticket", "at": [1, 0.5]})");
    Touch("Money exchange/Give");
    WaitUntilThere("Money exchange/Tray/Money", 2);
    float rest = Place("Scale sign/Bag").y;
    Touch("Scale sign");
    WaitUntil([=] { return Place("Scale sign/Bag").y < rest; }, 1);
    OpenAgain();
    // The bag was caught below its rest position. The restart must bring it back up, not take the
    // lower place as its new rest.
    EXPECT_FLOAT_EQ(Place("Scale sign/Bag").y, rest);
    Take("Ticket");
    CarryTo("Ticket gate/Slot");
    Release();
    Wait(0.3f);
    // The ticket leaves 0.3 seconds after it was let go, and the long wait gives a check that
    // wasn't called off the time to light the monitor.
    Put("Ticket gate/Slot/Ticket", OnFloor(1));  // before it is under the laser
    Wait(5);
    EXPECT_FALSE(IsThere("Ticket gate/Monitor"));
}

TEST_F(Airport, ADoorIsNearlyOpenAtOnce) {
    Open(R"({"name": "Entrance", "at": [0, 3], "KTCAirportDoorOpener": {
                "leftDoor": "Left", "rightDoor": "Right", "clickableL": "Left", "myOpenedXPos": 2},
             "children": [{"use": "Button", "name": "Left", "at": [-1, 0]}, {"name": "Right", "at": [1, 0]}]})");
    Touch("Entrance/Left");
    // The right door starts at x = 1, so passing 2.7 means that it has covered over 1.7 right
    // after the tap. Read as a distance, myOpenedXPos = 2 puts the end at 3, of which 1.7 is 85
    // percent.
    EXPECT_GT(Place("Entrance/Right").x, 2.7f);
}

// The red ball is bound to a home that holds one thing and is taken by the blue ball. The shelf
// accepts the same tag, yet the red ball must not stay there and falls below y = 2. Once the blue
// ball is gone, it goes home even when let go away from it.
TEST_F(Airport, AThingFallsWhenItsHomeIsFull) {
    Open(R"({"use": "Place", "name": "Home", "at": [0, 3],
             "KTSocket": {"socketTag": "Home\\Plate", "maxAcceptedItems": 1},
             "KTCAirportBindToSocket": {"bindedItem": "../Red ball"},
             "children": [{"use": "Thing", "name": "Blue ball", "picture": "toys/ball"}]},
            {"use": "Place", "name": "Shelf", "at": [-4, 3], "KTSocket": {"socketTag": "Home\\Plate"}},
            {"use": "Thing", "name": "Red ball", "picture": "toys/ball", "at": [-2, 1]})");
    Put("Red ball", "Shelf");
    Wait(2);
    EXPECT_LT(Place("Red ball").y, 2);
    Put("Home/Blue ball", OnFloor(4));
    Put("Red ball", Vector2(-3, 4));
    EXPECT_TRUE(IsThere("Home/Red ball"));
}

TEST_F(Airport, ABoardWithAnEmptyRowStillTurns) {
    // The board's collider starts disabled, so that the board can be touched at the end shows that
    // its code got past the empty first row.
    Open(R"({"use": "airport/Board", "at": [0, 2], "BoxCollider2D": {"enabled": false},
             "KTCAirportDepartureBoard": {"objectsToRoll": [null, "1"]}})");
    Wait(1);
    EXPECT_TRUE(CanTouch("Departures"));
}

// The things that the machines give out lie everywhere, also on the next day.
TEST_F(Airport, ItsMachinesNeverEnd) {
    OpenAll("Airport");
    std::string machine = "Things/Ticket machine/";
    for (int ticket = 0; ticket < 6; ++ticket) {
        Touch(machine + "Print");
        Wait(0.7f);
        ASSERT_TRUE(IsThere(machine + "Tray/Ticket")) << ticket;
        // Each ticket gets its own spot, from x = -6.5 for the first to -1.5 for the sixth. The
        // restart after the fourth checks that saved tickets don't use up the machine's supply.
        Put(machine + "Tray/Ticket", OnFloor(-6.5f + float(ticket), 0.3f));
        if (ticket == 3) OpenAgain();
    }
    for (int snack = 0; snack < 6; ++snack) {
        Touch("Things/Snacks/Press");
        Wait(1);
    }
    // Nothing is taken out between the six taps, so the tray must hold one snack and not a pile.
    EXPECT_EQ(At<KTSocket>("Things/Snacks/Tray")->Count(), 1);
}

TEST_F(Airport, PaperIsPrintedAndThrownAway) {
    OpenAll("Security");
    std::string tray = "Things/Console/Top/Printer/Tray", pack = "Things/Floor/Paper pack";
    PutNext(pack, Middle(tray));
    Wait(3);
    ASSERT_TRUE(IsThere(tray + "/Blank_Paper"));
    EXPECT_EQ(PictureOf(tray + "/Blank_Paper/Pictures"), "airport/paper_printed");
    // The pack's picture follows its supply: one sheet taken turns "New" into "Full", none left
    // shows "Empty", and a single sheet shows "Half".
    EXPECT_TRUE(IsThere(pack + "/Full"));
    EXPECT_FALSE(IsThere(pack + "/New"));
    Touch("Gate/Things/Litter bin/Lid");
    Wait(1);
    std::string bin = "Gate/Things/Litter bin/Inside";
    Take(tray + "/Blank_Paper");
    CarryTo(bin);
    Release();
    EXPECT_EQ(At<KTSocket>(bin)->Count(), 1);
    // The litter bin stands in the Gate, so the view goes back before the pack is used again.
    GoTo("Security", Place("Security").x);
    // Draws sheets until the pack has none left, each one unit further right so that they don't
    // land on each other. The loop ends only because every sheet drawn lowers the count.
    for (float x = -6; At<KTClickSpawner>(pack)->AvailItemsCount(); ++x)
        PutNext(pack, Place("Security/Things/Floor") + Vector2(x, 0.2f));
    EXPECT_TRUE(IsThere(pack + "/Empty"));
    // Throwing a sheet away gives one back to the pack, so the count rises from 0 to 1. The socket
    // for forbidden things serves as a bin here.
    Put("Things/Floor/Blank_Paper", "Things/Forbidden things/Inside");
    Wait(1);
    EXPECT_EQ(At<KTClickSpawner>(pack)->AvailItemsCount(), 1) << "a bin is at hand";
    EXPECT_TRUE(IsThere(pack + "/Half"));
}

TEST_F(Airport, TheLuggageCarDrivesThroughTheGateAndStaysThere) {
    OpenAll("Baggage");
    Put("Things/Floor/Car driver", "Things/Luggage car/Seat");
    EXPECT_TRUE(IsThere("Things/Luggage car/Seat/Car driver"));
    // A driver in the seat isn't enough: the car waits until the gate is open.
    Wait(1);
    EXPECT_EQ(Room(), "Baggage") << "the gate is closed";
    Touch("Things/Gate");
    WaitUntilThere("Runway/Things/Luggage car/Seat/Car driver", 6);
    EXPECT_EQ(Room(), "Runway");
    OpenAgain();
    ASSERT_TRUE(IsThere("Runway/Things/Luggage car/Seat/Car driver"));
    // The first tap shuts the gate and the second opens it again. The restart then interrupts the
    // opening, and the car must still set off by itself.
    Touch("Runway/Things/Gate");
    Wait(1);
    Touch("Runway/Things/Gate");
    OpenAgain();  // while the gate opens
    // The arrow is hidden while the car drives, so its absence marks the moment for the second
    // restart. Loading must put the car at the end of its drive, with the driver still in the
    // seat.
    WaitUntilGone("Baggage/To check-in", 2);
    OpenAgain();  // while the car drives
    EXPECT_TRUE(IsThere("Baggage/Things/Luggage car/Seat/Car driver"));
}

TEST_F(Airport, TheGatesMoveTogetherAlsoWhenTheyArentTwins) {
    OpenAll("Baggage");
    std::vector<Ref<KTEClickObjectAnimation>> gates;
    for (std::string gate : {"Baggage/Things/Gate", "Runway/Things/Gate"}) {
        gates.push_back(At<KTEClickObjectAnimation>(gate));
        // With the lists of twins emptied, the gates can't move each other that way. One tap must
        // still bring both to their end.
        gates.back()->twins.clear();
    }
    Touch("Things/Gate");
    Wait(1);
    for (auto& gate : gates) EXPECT_TRUE(gate->IsAtEnd()) << gate->Describe();
}

TEST_F(Airport, ALockerKeepsABagBehindItsDoor) {
    OpenAll("Airport");
    std::string locker = "Things/Locker/Upper/";
    // The locker's inside accepts nothing while the door is shut, because its collider is disabled
    // until then.
    EXPECT_FALSE(At<Collider2D>(locker + "Inside")->Enabled());
    Touch(locker + "Door");
    Wait(0.5f);
    Put("Things/Floor/Suitcase", locker + "Inside");
    ASSERT_TRUE(IsThere(locker + "Inside/Suitcase"));
    OpenAgain();
    ASSERT_TRUE(IsThere(locker + "Inside/Suitcase"));
    Put(locker + "Inside/Suitcase", OnFloor(0.5f));
    // Whatever scale the suitcase had in the locker, it must be back at exactly 1 outside, also
    // when it was loaded there after a restart.
    EXPECT_EQ(At("Things/Floor/Suitcase")->transform->LocalScale(), Vector3(1, 1, 1));
}

TEST_F(Airport, TheToiletTellsThatItIsTaken) {
    OpenAll("Gate");
    std::string toilet = "Things/Toilet/";
    // The sign is white while the toilet is free, and any other colour counts as taken.
    auto isTaken = [&] { return At<SpriteRenderer>(toilet + "Sign/Taken")->GetColor() != kWhite; };
    auto plane = At<KTDraggableObject>("Things/Floor/Little plane");
    Put("Things/Floor/Little plane", Place("Things/Toilet") + Vector2(0, 2));
    EXPECT_TRUE(TouchPlaceOf(plane)) << "it isn't behind the shut door";
    Put(plane->gameObject->Path(), OnFloor(5, 0.5f));
    // The door's child is named after the state it shows: touching "Shut" opens the door and
    // touching "Open" shuts it.
    Touch(toilet + "Door/Shut");
    Wait(0.5f);
    Put("Things/Floor/Waiting child", toilet + "Toilet/Seat");
    ASSERT_TRUE(IsThere(toilet + "Toilet/Seat/Waiting child"));
    // Sitting there isn't enough: the sign changes when the seat is occupied and the door is shut,
    // and it turns white again as soon as the door is tapped open.
    EXPECT_FALSE(isTaken());
    Touch(toilet + "Door/Open");
    Wait(0.5f);
    EXPECT_TRUE(isTaken());
    EXPECT_EQ(At<SpriteRenderer>(toilet + "Sign/Taken")->GetColor().a, 1);
    OpenAgain();
    EXPECT_TRUE(isTaken());
    Touch(toilet + "Door/Shut");
    EXPECT_FALSE(isTaken());
    Wait(0.5f);
    Put(toilet + "Toilet/Seat/Waiting child", OnFloor(5, 0.5f));
    Put("Things/Seats/Left/Captain", toilet + "Toilet/Seat");
    ASSERT_TRUE(IsThere(toilet + "Toilet/Seat/Captain"));
    Touch(toilet + "Door/Open");
    Wait(0.5f);
    // The captain is checked sprite by sprite against the top edge of the shut door, so a hat
    // counts as much as the body.
    float door = At<SpriteRenderer>(toilet + "Door/Shut")->GetBounds().Max().y;
    for (auto& part : At(toilet + "Toilet/Seat/Captain")->AllWithin<SpriteRenderer>())
        EXPECT_LE(part->GetBounds().Max().y, door) << part->gameObject->Path() << " looks out above the door";
}

TEST_F(Airport, ItIsLaterInTheMountains) {
    OpenAll("Airport");
    auto hour = [](const std::string& place) {
        return At("Clock of the " + place + "/Hour")->transform->LocalEuler().z;
    };
    // An hour hand turns 30 degrees per hour, and clockwise lowers z, so 150 degrees mean five
    // hours later in the mountains. The remainder folds the difference into -180 to 180: with the
    // town at 60 and the mountains at 270, -210 becomes 150.
    EXPECT_NEAR(std::remainder(hour("town") - hour("mountains"), 360), 150, 1);
}

TEST_F(Airport, NobodyScrubsAToiletWithItsLidDown) {
    OpenAll("Gate");
    std::string toilet = "Things/Toilet/";
    Touch(toilet + "Door/Shut");
    Wait(0.5f);
    // Looks while the brush is still held over the bowl, then lays it on the floor, so that each
    // call starts from the same place.
    auto isInBowl = [&] {
        Take("Things/Floor/toiletbrush");
        CarryTo(toilet + "Toilet/Bowl");
        bool isThere = IsThere(toilet + "Toilet/toiletbrush");
        CarryTo(OnFloor(-5));
        Drop();
        return isThere;
    };
    EXPECT_TRUE(isInBowl());
    Take("Things/Floor/toiletbrush");
    CarryTo(toilet + "Toilet/Bowl");
    EXPECT_TRUE(IsHeard("scrub"));
    // Finger 1 taps the lid while the first finger keeps holding the brush. The scrubbing must
    // stop without the brush being moved.
    Press(Middle(toilet + "Toilet/Lid"), 1);
    Release(1);
    WaitUntil([] { return !IsHeard("scrub"); }, 0.5f);  // another finger has closed it
    CarryTo(OnFloor(-5));
    Drop();
    // The second finger left the lid shut, so this tap opens it and the next one shuts it again.
    Touch(toilet + "Toilet/Lid");
    EXPECT_TRUE(isInBowl());
    Touch(toilet + "Toilet/Lid");
    Wait(0.3f);
    EXPECT_TRUE(IsThere(toilet + "Toilet/Cover/Down"));
    EXPECT_FALSE(isInBowl());
}

// The town closes while the signs turn, swing or sink.
TEST_F(Airport, SignsAreAtRestAfterARestart) {
    OpenAll("Airport");
    const std::pair<std::string, std::string> signs[] = {{"Airport/Departures", "/1"},
                                                         {"Airport/Scale sign", "/Bag"},
                                                         {"Airport shops/Shop sign", "/Bag"},
                                                         {"Security/Fire button", "/Button"}};
    auto positions = [&] {
        std::vector<Vector3> values;
        for (auto& [sign, part] : signs) {
            // Takes both position and scale, since the signs move in different ways. The values
            // are compared exactly, so they have to come back unchanged after the restart.
            for (auto* moved = At(sign + part)->transform; auto& value : {moved->LocalPosition(), moved->LocalScale()})
                values.push_back(value);
        }
        return values;
    };
    auto before = positions();
    std::string corner = "Airport shops/Things/Photo corner/";
    for (auto& [sign, part] : signs) Touch(sign);
    Wait(0.2f);
    // Proves that at least one sign was moving when the town closed; without that the comparison
    // below would mean nothing.
    EXPECT_NE(positions(), before);
    Touch(corner + "Switch");
    OpenAgain();
    EXPECT_EQ(positions(), before);
    EXPECT_TRUE(IsThere(corner + "Left/Light") && IsThere(corner + "Right/Light")) << "they had begun to flicker";
}

TEST_F(Airport, AFireButtonDoesntSinkWithEveryRestart) {
    Open(R"({"use": "airport/FireButton", "at": [0, 3]})");
    auto height = [] { return At("Fire button/Button")->transform->LocalPosition().y; };
    // The restart comes while the button is pressed down. If the sunken height were taken for the
    // rest position, each restart would lower it further.
    float before = height();
    Touch("Fire button");
    EXPECT_LT(height(), before);
    OpenAgain();
    EXPECT_FLOAT_EQ(height(), before);
}

// A child taps the toilet's door as fast as possible.
TEST_F(Airport, TheToiletKnowsItsDoor) {
    OpenAll("Gate");
    std::string toilet = "Things/Toilet/";
    // The place is read before the first tap, because "Shut" may be gone by the second. That
    // second tap must be ignored while the door opens, and the sign must still know afterwards
    // which way the door stands.
    Vector2 door = Middle(toilet + "Door/Shut");
    GoTo("Gate", door.x);
    for (int tap = 0; tap < 2; ++tap) Tap(door);
    Wait(0.5f);
    ASSERT_TRUE(IsThere(toilet + "Door/Open")) << "it was still opening";
    Put("Things/Floor/Waiting child", toilet + "Toilet/Seat");
    Touch(toilet + "Door/Open");
    EXPECT_NE(At<SpriteRenderer>(toilet + "Sign/Taken")->GetColor(), kWhite);
}

// The player looks at the hatch only for a moment, and then moves on.
TEST_F(Airport, TheHatchShutsBehindASuitcaseThatIsFollowed) {
    OpenAll("Airport");
    Take("Things/Floor/Suitcase");
    CarryTo("Things/Check-in desk/Scale");
    Release();
    // Stops at the first sign that the scale has the suitcase, so that the player leaves before
    // the hatch has had time to shut. It must then shut in a room that is no longer shown.
    WaitUntil([] { return IsThere(kBelt) || At<KTSocket>("Things/Check-in desk/Scale")->Count(); }, 10);
    Wait(0.2f);
    Touch("To the luggage");
    ASSERT_TRUE(IsThere(kBelt));
    Wait(1);
    EXPECT_TRUE(IsThere("Airport/Things/Check-in desk/Hatch/Shut"));
}

TEST_F(Airport, BothCarsHaveAPlaceInside) {
    OpenAll("Runway");
    // The bus arrives in the Baggage room, where the luggage car already stands. The car's seat
    // must still be within reach beside it.
    Put("Things/Floor/Bus driver", "Things/Airport bus/Seat");
    Touch("Things/Gate");
    WaitUntilThere("Baggage/Things/Airport bus/Seat/Bus driver", 6);
    Put("Baggage/Things/Floor/Car driver", "Baggage/Things/Luggage car/Seat");
    EXPECT_TRUE(IsThere("Baggage/Things/Luggage car/Seat/Car driver"));
}

TEST_F(Airport, WhatFallsOverACarThatDrivesOffLands) {
    OpenAll("Runway");
    Put("Things/Floor/Bus driver", "Things/Airport bus/Seat");
    Take("Things/Floor/Little plane");
    CarryTo(Place("Things/Airport bus/Back seat") + Vector2(0, 2.5f));
    // One finger holds the plane above the back seat while the other opens the gate, so the plane
    // is let go just as the bus sets off. It must land on the Runway's floor and not travel along
    // or hang in the air.
    Press(Middle("Things/Gate"), 1);
    Release(1);
    Wait(0.5f);  // the gate is nearly open
    Release();
    WaitUntilThere("Baggage/Things/Airport bus", 6);
    EXPECT_TRUE(IsThere("Runway/Things/Floor/Little plane"));
}

TEST_F(Airport, ACarTakesNobodyAlongWhoHasLeft) {
    OpenAll("Baggage");
    Put("Things/Floor/Car driver", "Things/Luggage car/Seat");
    Touch("Things/Gate");
    // The hidden arrow shows that the drive has begun. The room is changed directly, and the
    // arriving car must not pull the view after it, but the arrow has to come back.
    WaitUntilGone("Baggage/To check-in", 2);
    KTCameraManager::Instance()->GoToRoom("Airport");
    ASSERT_EQ(Room(), "Airport");
    Wait(5);
    EXPECT_EQ(Room(), "Airport");
    EXPECT_TRUE(IsThere("Baggage/To check-in"));
}

// Other content has a car that doesn't wait for its gate, whose gate is a part of the wall, and no gate outside.
TEST_F(Airport, ACarFindsItsWayWithoutAGateOutside) {
    // Just the inner gate and the car's door are given, with no gate for the outside. Paths with
    // ".." start from the car, while the one with a leading slash reaches into the other room.
    Open(R"({"name": "Wall", "children": [{"use": "airport/Gate", "at": [6, 2]}]},
            {"use": "Arrow", "name": "Out", "at": [9, 3], "to": "Attic", "KTIdentifier": {}},
            {"use": "Standing", "name": "Car", "at": [0, 2], "KTIdentifier": {},
             "KTCAirportCar": {
                "rGateInsideAnim": "../Wall/Gate", "doorInsideAnim": "Door", "driverSeat": "Seat",
                "goOutsidePos": [3, 2], "outsidePos": [0, 2], "goToOutsideClickable": "../Out",
                "goToInsideClickable": "/Attic/To the guests"},
             "children": [{"use": "Seat", "at": [1.3, 0.8]}, {"use": "airport/CarDoor", "name": "Door"}]},
            {"use": "people/Man", "name": "Driver", "at": [-5, 1]})",
         {"Attic"});
    Put("Driver", "Car/Seat");
    Touch("Wall/Gate");
    WaitUntilThere("Attic/Things/Car/Seat/Driver", 4);
    EXPECT_EQ(Room(), "Attic");
    OpenAgain();
    EXPECT_TRUE(IsThere("Attic/Things/Car/Seat/Driver"));
}

}  // namespace
