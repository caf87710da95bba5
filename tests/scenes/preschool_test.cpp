/*
 * Plays in the rooms of a preschool as a finger would: a test opens a scene, touches, drags and
 * waits, then checks where a thing hangs in the tree, which picture it shows or what is heard.
 * Things are found by paths with slashes, and a path changes when its thing is put elsewhere, so
 * the steps of a test depend on their order. Many tests call OpenAgain() in between to tell what
 * is kept from what begins anew. A few open a small scene written as JSON in place of a named
 * room, to try settings and arrangements of their own.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/wearables/head_items.h"
#include "core/game/audio_controller.h"
#include "engine/audio/audio.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"
#include "engine/ui/graphic.h"
#include "heard.h"
#include "ui/object_list.h"
#include "visit.h"

namespace {

// Both helpers are static and keep nothing, and gtest makes a new fixture for each test, so no
// state passes from one test to the next through this struct.
struct PreschoolTest : Visit {
    // The offset counts from the middle of the thing, so {0, 1.5f} asks for 1.5 upwards from
    // wherever it is now. The finger rests at its goal for a few frames before it lets go, so the
    // thing can still follow while it is held.
    static void Drag(const std::string& path, Vector2 offset) {
        Vector2 from = Middle(path);
        Press(from);
        Move(from + offset, 12);
        Frame::Advance(3);
        Release();
    }

    // The room is a prefix with its own slash, or empty where paths begin at "Things":
    // Floor("Lunch room/", -2.6f) is the point 2.6 to the left of "Lunch room/Things/Floor" and
    // 0.8 above it. It is a point to drop at, not a path.
    static Vector2 Floor(const std::string& room, float x) { return Place(room + "Things/Floor") + Vector2(x, 0.8f); }
};

TEST_F(PreschoolTest, ADayAtPreschool) {
    Open("Preschool garden", {"Preschool", "Nurse room", "Lunch room", "Cot room"});
    std::string boy = "Egg watcher", tray = "Lunch room/Things/Food machine/Oven/Second tray";
    // The child stays in the hand through both doors until the Drop() on the giraffe's step, so
    // nothing else may be taken on the way.
    Take("Things/Floor/" + boy);
    GoThrough("Into the preschool", "Preschool");
    GoThrough("Preschool/To the nurse", "Nurse room");
    CarryTo("Nurse room/Things/Giraffe/Step");
    Drop();
    Wait(1.2f);
    EXPECT_GT(Place("Nurse room/Things/Giraffe/Scale/Bird").y, Place("Nurse room/Things/Giraffe/Scale").y + 0.5f);
    // The next Take() looks for the child on the step, so this also checks that it is still
    // standing there after reopening.
    OpenAgain();

    Take("Nurse room/Things/Giraffe/Step/" + boy);
    GoThrough("Nurse room/To lunch", "Lunch room");
    CarryTo(Floor("Lunch room/", -2.6f));
    Drop();
    // The oven begins with its door open and takes no tray once it is shut, so the tray goes in
    // first. The first touch of the door shuts it for cooking, the second opens it so that the
    // peas can be reached.
    Put("Lunch room/Things/Floor/Second tray", "Lunch room/Things/Food machine/Oven");
    Touch("Lunch room/Things/Food machine/Door");
    Wait(0.5f);
    Touch("Lunch room/Things/Food machine/Peas");
    Wait(2);
    Touch("Lunch room/Things/Food machine/Door");
    Wait(0.5f);
    Take(tray + "/Dish/Peas");
    CarryTo(Middle("Lunch room/Things/Floor/" + boy + "/Pictures/Mouth"));
    // The peas are held at the mouth, not dropped there at once: eating needs the time before the
    // Drop(). Otherwise they would merely be let go next to the child.
    Wait(2);
    Drop();
    EXPECT_FALSE(IsThere(tray + "/Dish/Peas")) << "eaten";

    Take("Lunch room/Things/Floor/" + boy);
    GoThrough("Lunch room/To bed", "Cot room");
    CarryTo("Cot room/Things/Right cot/Mattress");
    Drop();
    OpenAgain();
    EXPECT_TRUE(IsThere("Cot room/Things/Right cot/Mattress/" + boy));
}

// ---- the classroom

TEST_F(PreschoolTest, TheSeasonIsTheSameInAllRooms) {
    Open("Preschool", {"Preschool garden", "Nurse room", "Lunch room", "Cot room"});
    std::string dial = "Preschool/Things/Seasons/Dial/", stage = "Preschool/Things/Seasons/Stage";
    // One choice on the dial has to show in seven places: the stage in the classroom and six views
    // in the garden and the other rooms. The path is added to the message because the loop would
    // otherwise not tell which view failed.
    auto expectEverywhere = [&](const std::string& season) {
        EXPECT_EQ(ShownChild(stage), season);
        for (std::string view :
             {"Preschool garden/Lawns", "Preschool garden/Air", "Preschool garden/Things/Left tree",
              "Nurse room/Garden window/View", "Lunch room/Garden window/View", "Cot room/Garden window/View"})
            EXPECT_EQ(ShownChild(view), season) << view;
    };
    expectEverywhere("Spring");
    // Spring is left out because the scene begins with it. Autumn comes last, and the check after
    // reopening counts on that.
    for (std::string season : {"Winter", "Summer", "Autumn"}) {
        Touch(dial + season);
        Wait(2);
        expectEverywhere(season);
    }
    OpenAgain();
    expectEverywhere("Autumn");

    Touch(dial + "Winter");
    // Other changes get a wait of 2. Here the scene is reopened after a tenth of that, so the
    // choice has to be kept before the change has run its course.
    Wait(0.2f);
    OpenAgain();  // behind the closing door of the display
    expectEverywhere("Winter");
    Touch("Preschool/Things/Seasons/On");
    Wait(2);
    // The names "1" and "2" are the sets within a season: "On" leads from the first to the second,
    // and "Back" returns to the first.
    EXPECT_EQ(ShownChild(stage + "/Winter"), "2");
    Touch("Preschool/Things/Seasons/Back");
    Wait(2);
    EXPECT_EQ(ShownChild(stage + "/Winter"), "1");
    Touch(dial + "Spring");
    Wait(2);
    expectEverywhere("Spring");
    EXPECT_TRUE(IsThere("Preschool/Things/Seasons/Door/Open"));
}

TEST_F(PreschoolTest, SeasonsMayWaitAboveTheirStage) {
    // Summer waits at height 15 while Spring stands on the stage at 3.583. The seasons and the
    // door are siblings of the dial, hence the "../" in its references, whereas the hand is its
    // own child.
    Open(R"({"name": "Door", "KTIdentifier": {}, "KTEClickObjectAnimation": {"objects": ["Shut", "Open"], "index": 1,
             "inverse": true}, "children": [{"name": "Shut", "active": false, "KTIdentifier": {}},
                                            {"name": "Open", "KTIdentifier": {}}]},
            {"name": "Spring", "at": [0, 3.583], "KTIdentifier": {}, "children": [{"name": "1"}]},
            {"name": "Summer", "at": [0, 15], "KTIdentifier": {}, "children": [{"name": "1"}, {"name": "2"}],
             "KTEScrollableObjectList": {"objectsParent": "../Fruit"}},
            {"name": "Fruit"},
            {"name": "Dial", "at": [0, 1], "KTIdentifier": {}, "KTCPreschoolSeasonSelector": {
                "arrow": "Hand", "seasons": ["../Spring", "../Summer"], "doorAnimScript": "../Door"},
             "children": [{"use": "Knob", "name": "1", "at": [-2, 0], "KTCPreschoolSeasonButton": {}},
                          {"use": "Knob", "name": "2", "at": [2, 0], "picture": "parts/button",
                           "KTCPreschoolSeasonButton": {"angleFromArrow": 40}},
                          {"name": "Hand", "KTIdentifier": {}}]})");
    Touch("Dial/2");
    WaitUntilThere("Summer", 2);
    // Summer has to come down from 15 to the 3.583 at which Spring was placed. Merely showing it
    // where the scene has it would fail here.
    EXPECT_NEAR(At("Summer")->transform->LocalPosition().y, 3.583f, 0.01f);
    EXPECT_FALSE(IsThere("Spring"));
    // When two children are shown, their names come run together: "1" and "RUNTIME LIST". Set "2"
    // is missing from the text, so it is hidden.
    EXPECT_EQ(ShownChild("Summer"), "1RUNTIME LIST") << "one of its sets, and its things to page through";
    // The 40 is the angleFromArrow of button "2", so the hand turns to the angle of the button
    // that was touched.
    EXPECT_NEAR(At("Dial/Hand")->transform->LocalEuler().z, 40, 0.1f);
    WaitUntilThere("Door/Open", 1);
}

TEST_F(PreschoolTest, EachSeasonBringsThingsToPageThrough) {
    Open("Preschool");
    std::string dial = "Things/Seasons/Dial/", spring = "Things/Seasons/Stage/Spring/1/Things of the season";
    // The list is looked up at each call and not kept as a pointer, so the answer belongs to
    // whatever hangs at that path after the seasons have changed.
    auto page = [&] { return At<KTEScrollableObjectList>(spring)->currentPage; };
    Touch(spring + "/On");
    EXPECT_EQ(page(), 1);
    Touch(dial + "Summer");
    Wait(2);
    Touch(dial + "Spring");
    Wait(2);
    EXPECT_EQ(page(), 0) << "it begins anew";
    // Spring is already on the stage, yet choosing it again shuts the door. The wait of 1 is half
    // of what a full change gets, so "On" is still covered and Touch() throws.
    Touch(dial + "Spring");
    Wait(1);
    EXPECT_ANY_THROW(Touch(spring + "/On")) << "behind the closed door";
}

TEST_F(PreschoolTest, TheDrawingOnTheBlackboardIsThereTomorrow) {
    Open("Preschool");
    std::string board = "Blackboard/", radio = "Things/Radio";
    // Reads a single pixel. The strokes below run from 1 left of the middle to 1 right of it, and
    // have to cross this pixel for the checks to mean anything.
    auto colour = [&] { return At<RawImage>(board + "Drawing/Canvas/Picture")->GetTexture()->PixelAt(150, 100); };
    // Red must exceed blue by more than 40. The empty board is black, with both at 0, and so
    // doesn't count as pink.
    auto isPink = [&] { return colour().r > colour().b + 40; };
    Vector2 middle = Middle(board + "Drawing");
    Vector2 ledge = Place(board + "Pink");
    Press(Middle(board + "Pink"));  // takes the chalk straight from its ledge
    Move(middle - Vector2(1, 0), 10);
    Move(middle + Vector2(1, 0), 10);
    Release();
    Wait(0.5f);
    EXPECT_TRUE(isPink());
    // The chalk was let go in the middle of the board, so it has to find its own way back to the
    // ledge.
    EXPECT_EQ(Place(board + "Pink"), ledge);
    Touch(radio);
    std::string station = PictureOf(radio);

    OpenAgain();
    EXPECT_TRUE(isPink());
    EXPECT_EQ(PictureOf(radio), station);
    // The sponge is chosen by a touch and then wipes in a second gesture, unlike the chalk, which
    // is dragged from its ledge in one. The wiping follows the line of the stroke so that it meets
    // the same pixel.
    Touch(board + "Sponge");
    Wait(0.5f);
    Press(middle - Vector2(1, 0));
    Move(middle + Vector2(1, 0), 10);
    Release();
    // Reopening before the check shows that the wiped board is kept too, and that the earlier
    // drawing doesn't come back.
    OpenAgain();
    EXPECT_EQ(colour(), Color32(kBlack));
}

TEST_F(PreschoolTest, NoCuckooStaysOutOfItsClock) {
    Open("Preschool");
    Touch("Things/Cuckoo clock");
    // The scene must be reopened while the bird is out, so the test waits for that very picture
    // and not for a fixed time. The picture afterwards shows that being out isn't kept.
    WaitUntil([] { return PictureOf("Things/Cuckoo clock") == "family/cuckoo_out"; }, 1.2f);
    OpenAgain();
    EXPECT_EQ(PictureOf("Things/Cuckoo clock"), "family/cuckoo");
}

TEST_F(PreschoolTest, CirclesSlideInTheirTracks) {
    Open("Preschool");
    std::string board = "Things/Circles/";
    // Both places are noted before anything moves, since a refused drag has to bring a circle back
    // to exactly where it was.
    auto home = Place(board + "12");
    auto below = Place(board + "13");
    Drag(board + "13", {0, 2});
    EXPECT_EQ(Place(board + "13"), below) << "two others are in its way";
    Drag(board + "12", {0.9f, 0});
    EXPECT_EQ(Place(board + "12"), home) << "there is no way to the side";
    // The finger asks for 1.5 and the circle gets 1: a drag that is too long is cut off at the end
    // of the track and not refused altogether.
    Drag(board + "12", {0, 1.5f});
    EXPECT_NEAR(Place(board + "12").y, home.y + 1, 0.01f) << "the track ends there";
    // The same move to the side was refused one step lower. It works from here, so the way depends
    // on where the circle lies and not on the circle itself.
    Drag(board + "12", {1.1f, 0});
    EXPECT_GT(Place(board + "12").x, home.x + 0.9f);
    auto moved = Place(board + "12");
    OpenAgain();
    EXPECT_EQ(Place(board + "12"), moved);
    Drag(board + "32", {0, 1.5f});
    EXPECT_NE(Place(board + "32"), moved) << "it is taken";
}

TEST_F(PreschoolTest, BlocksFindTheirPlaces) {
    Open("Preschool");
    std::string shelf = "Things/Block shelf/";
    // Both blocks are let go at the same point, yet yellow lands in "2" and blue in "3": the place
    // isn't decided by the drop point alone. The red block is never touched here and has to be in
    // "1" from the beginning.
    Put("Things/Floor/Yellow block", shelf + "Top");
    EXPECT_TRUE(IsThere(shelf + "2/Yellow block"));
    Put("Things/Floor/Blue block", shelf + "Top");
    EXPECT_TRUE(IsThere(shelf + "3/Blue block"));
    OpenAgain();
    EXPECT_TRUE(IsThere(shelf + "1/Red block") && IsThere(shelf + "2/Yellow block") && IsThere(shelf + "3/Blue block"));
}

TEST_F(PreschoolTest, ThingsToShowStandSideBySide) {
    Open("Preschool");
    std::string board = "Things/Show shelf/Board/", left = board + "Left";
    Put("Things/Floor/duck", Place(left));
    ASSERT_TRUE(IsThere(board + "Left/duck"));
    // Let go exactly where the duck stands, the block moves on to "Middle" and neither pushes the
    // duck away nor falls to the floor.
    Put("Things/Floor/Blue block", Place(left));
    EXPECT_TRUE(IsThere(board + "Middle/Blue block")) << "the nearest place is taken";
    OpenAgain();
    EXPECT_TRUE(IsThere(board + "Left/duck") && IsThere(board + "Middle/Blue block"));
    Put(board + "Left/duck", Floor("", 1));
    EXPECT_TRUE(IsThere("Things/Floor/duck"));
}

// ---- the nurse

TEST_F(PreschoolTest, AChildIsExaminedAndCured) {
    Open("Nurse room");
    std::string machine = "Things/Doctor machine/", boy = "Things/Floor/Sneezing boy";
    // Holds the scanner to the child and gives the name of the picture on the small screen, which
    // ends in "ill_" and a digit. The picture is read before the scanner is released. The wait
    // afterwards gives the machine time to settle, because the next call looks for the scanner
    // anew.
    auto examine = [&] {
        auto scanner = Middle(machine + "Scanner");
        // The finger presses the middle of the scanner, which needn't be its origin. If the middle
        // lies 0.3 above the origin, the finger goes 0.3 above the child's middle, and the origin
        // comes to lie right on the child.
        auto grip = scanner - Place(machine + "Scanner");
        Press(scanner);
        Move(Middle(boy) + grip, 12);
        Wait(2.6f);
        auto result = PictureOf(machine + "Small screen");
        Release();
        Wait(1);
        return result;
    };
    std::string shelf = "Things/Medicine shelf/Top/";
    auto isHappy = [&] { return PictureOf(boy + "/Pictures/Head/Face/Mouth/Mouth").ends_with("grin"); };
    // Whether and how the child is ill depends on chance. A fixed seed lets a failure be repeated.
    Random::Seed(3);
    std::string condition = examine();
    for (int tries = 0; tries < 8 && condition.ends_with("ill_0"); ++tries) {
        Wait(21);  // a healthy child may fall ill meanwhile
        condition = examine();
    }
    // Nothing below makes sense for a healthy child, so the test ends here. This also keeps
    // condition.back() from being called on an empty string, which is undefined.
    ASSERT_FALSE(condition.ends_with("ill_0") || condition.empty()) << condition;
    // However many examinations it took to find an illness, exactly one card may lie in the tray.
    EXPECT_EQ(At<KTSocket>(machine + "Printer/Tray")->Count(), 1) << "a card tells it";
    EXPECT_EQ(examine(), condition) << "it doesn't go away by itself";

    // The index is the digit of the illness, and 0 stands for healthy, hence the empty first
    // entry. The parts of the body in give() follow the same order, so both lists must be changed
    // together: "ill_3" needs the ice pack, put on "Hat".
    std::vector<std::string> cures{"", "Syrup", "Plaster", "Ice pack", "Warm bottle"};
    auto right = size_t(condition.back() - '0');
    auto give = [&](size_t number) {
        const std::string part[] = {"", "Mouth", "Left hand", "Hat", "Right hand"};
        Put(shelf + cures[number], Middle(boy + "/Pictures/" + part[number]));
    };
    // Picks a cure that is certainly wrong: the syrup, or the warm bottle if the syrup would be
    // right.
    give(right == 1 ? 4 : 1);
    EXPECT_EQ(examine(), condition) << "that is for something else";
    give(right);
    EXPECT_TRUE(isHappy());
    EXPECT_TRUE(examine().ends_with("ill_0"));
    // The cured child is already smiling. Without a sad face first, the check after the next gift
    // would pass even if that gift did nothing.
    At<KTECharacterController>(boy)->Face()->UpdateFace(KTEEmotions::Sad);
    // Takes a cure that hasn't left the shelf yet. For illness 2, numbers 1 and 2 have been given,
    // so 3 follows; for 1, 3 or 4, number 2 is still unused.
    give(right == 2 ? 3 : 2);
    EXPECT_TRUE(isHappy()) << "who has nothing is comforted by anything";

    // The resting picture has to be read before the card is taken, because that sets the printer
    // to work. The scene is then reopened in the middle of it, and the printer must not be stuck
    // in its working picture.
    auto printer = machine + "Printer", resting = PictureOf(printer);
    Take(printer + "/Tray/" + At<KTSocket>(printer + "/Tray")->FirstChild()->GetName());
    WaitUntil([&] { return PictureOf(printer) != resting; }, 1);  // it works
    OpenAgain();
    EXPECT_EQ(PictureOf(printer), resting);
}

TEST_F(PreschoolTest, ChildrenAreMeasured) {
    Open("Nurse room");
    std::string giraffe = "Things/Giraffe/", bird = giraffe + "Scale/Bird";
    float lowest = Place(bird).y;
    Put("Things/Floor/Sneezing boy", giraffe + "Step");
    Wait(1.2f);
    float child = Place(bird).y;
    EXPECT_GT(child, lowest + 0.5f);
    OpenAgain();
    // There is no wait after reopening, unlike after the other steps: the bird has to be at the
    // child's height at once and not climb there again.
    EXPECT_NEAR(Place(bird).y, child, 0.02f);
    Put(giraffe + "Step/Sneezing boy", Floor("", 5));
    Wait(1.2f);
    EXPECT_NEAR(Place(bird).y, lowest, 0.02f);
    // The step was cleared first and the bird went back down, so the greater height is the nurse's
    // own and nothing is left over from the child.
    Put("Things/Floor/School nurse", giraffe + "Step");
    Wait(1.2f);
    EXPECT_GT(Place(bird).y, child + 0.3f);
}

TEST_F(PreschoolTest, ARulerRestsWhereItsContentHasIt) {
    // The slider lies at 1.5, which is not the height of the step. With nobody on the step it has
    // to return to this height from the scene, within 0.02.
    Open(R"({"use": "Place", "name": "Step", "at": [0, 1], "takes": "Default\\CharStandArea",
             "BoxCollider2D": {"size": [2, 2], "offset": [0, 1]}, "KTCPreschoolMeasurer": {"rRuler": "../Slider"}},
            {"name": "Slider", "at": [2, 1.5], "KTIdentifier": {}},
            {"use": "people/Man", "name": "Man", "at": [-4, 0.6]})");
    float rest = Place("Slider").y;
    Put("Man", "Step");
    Wait(1.2f);
    float man = Place("Slider").y;
    EXPECT_GT(man, rest + 0.5f);
    OpenAgain();
    Wait(1.2f);
    EXPECT_NEAR(Place("Slider").y, man, 0.02f);
    Put("Step/Man", OnFloor(-4));
    Wait(1.2f);
    EXPECT_NEAR(Place("Slider").y, rest, 0.02f);
}

// ---- lunch

TEST_F(PreschoolTest, ADishMayWaitOutOfSight) {
    // The order names the oven as its socket, but the food has to end up two levels deeper, on the
    // plate of the tray within it. The apple comes from a store that is inactive, so it must be
    // found although it isn't shown.
    Open(R"({"name": "Machine", "KTIdentifier": {}, "KTCPreschoolFoodMachineState": {"dishSocket": "../Oven"}},
            {"use": "Place", "name": "Oven", "at": [0, 1], "takes": "Preschool\\Tray", "children": [
                {"use": "Thing", "name": "Tray", "picture": "toys/drum", "fits": ["Preschool\\Tray"], "children": [
                    {"use": "Place", "name": "Plate", "takes": "Consumables\\Plate"}]}]},
            {"use": "Knob", "name": "Order", "at": [4, 3], "picture": "parts/button", "KTCPreschoolDishButton": {
                "rFoodStateMachine": "../Machine", "rPool": "../Store", "rDishSocket": "../Oven"}},
            {"name": "Store", "active": false, "KTIdentifier": {}, "children": [{"use": "Food", "name": "Apple"}]})");
    Touch("Order");
    WaitUntilThere("Oven/Tray/Plate/Apple", 2);
}

TEST_F(PreschoolTest, ThereIsAlwaysAnotherLunch) {
    Open("Lunch room");
    std::string machine = "Things/Food machine/", tray = machine + "Oven/Second tray/";
    Put("Things/Floor/Second tray", machine + "Oven");
    // Each round begins and ends with an open door: shut, cook, open. The served peas are left
    // lying at -4, -3, -2, -1 and 0, so every further round must bring another portion while the
    // earlier ones still exist.
    for (int lunch = 0; lunch < 5; ++lunch) {
        Touch(machine + "Door");
        Wait(1);
        Touch(machine + "Peas");
        Wait(2);
        Touch(machine + "Door");
        Wait(1);
        ASSERT_TRUE(IsThere(tray + "Dish/Peas")) << lunch;
        Put(tray + "Dish/Peas", Floor("", -4.f + float(lunch)));
    }
}

TEST_F(PreschoolTest, LunchIsCookedForATray) {
    Open("Lunch room");
    std::string machine = "Things/Food machine/", tray = machine + "Oven/Second tray/";
    // There is no tray in the oven yet. This order must not turn up later, which the count of 0
    // below checks together with the order at an open door.
    Touch(machine + "Noodles");
    Wait(2);
    Put("Things/Floor/Second tray", machine + "Oven");
    ASSERT_TRUE(IsThere(tray + "Dish"));
    Touch(machine + "Noodles");
    Wait(2);
    EXPECT_EQ(At<KTSocket>(tray + "Dish")->Count(), 0) << "the door is open";
    Touch(machine + "Door");
    Wait(1);
    Touch(machine + "Noodles");
    Wait(0.3f);
    EXPECT_TRUE(IsThere(machine + "Cooking"));
    // Only 0.3 of the cooking has passed. The noodles have to be on the dish right after
    // reopening, without a wait, so the order is finished and not lost.
    OpenAgain();  // while the noodles cook
    EXPECT_TRUE(IsThere(tray + "Dish/Noodles"));
    // The dish still holds the noodles. A new order takes their place and is neither refused nor
    // put beside them.
    Touch(machine + "Peas");
    Wait(2);
    EXPECT_TRUE(IsThere(tray + "Dish/Peas"));
    EXPECT_FALSE(IsThere(tray + "Dish/Noodles"));
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(IsThere(machine + "Done"));
    Touch(machine + "Door");
    Wait(1);
    // Taking the tray out changes the machine from "Done" to "Ready", and the peas travel along as
    // part of the tray.
    Put(machine + "Oven/Second tray", Floor("", 1));
    EXPECT_TRUE(IsThere(machine + "Ready"));
    EXPECT_TRUE(IsThere("Things/Floor/Second tray/Dish/Peas"));
    Touch(machine + "Door");
    Wait(1);
    Put("Things/Floor/Second tray", machine + "Oven");
    EXPECT_EQ(At<KTSocket>(machine + "Oven")->Count(), 0) << "the door is shut";
}

TEST_F(PreschoolTest, TheHighChairIsForBabiesAndTheCupboardForCrockery) {
    Open("Lunch room");
    std::string chair = "Things/High chair/Seat/";
    // The chair is emptied first. Otherwise the lady might be turned away merely because the baby
    // sits there.
    Put(chair + "Lunch baby", Floor("", 1.8f));
    Put("Things/Floor/Lunch lady", "Things/High chair/Seat");
    EXPECT_EQ(At<KTSocket>("Things/High chair/Seat")->Count(), 0);
    // Turned away from the chair, the lady stands under "Things/Back" and no longer under
    // "Things/Floor", so she has to be fetched from there.
    Put("Things/Back/Lunch lady", Floor("", 5));
    Put("Things/Floor/Lunch baby", "Things/High chair/Seat");
    EXPECT_TRUE(IsThere(chair + "Lunch baby"));

    std::string boards = "Things/Cupboard/Boards/";
    auto place = Place(boards + "Milk cup");
    Put(boards + "Milk cup", Floor("", 1.8f));
    // The cup is let go over the boards as a whole, not at its old place, and still returns to
    // exactly where it stood.
    Put("Things/Floor/Milk cup", "Things/Cupboard/Boards");
    EXPECT_EQ(Place(boards + "Milk cup"), place);
}

TEST_F(PreschoolTest, JuiceRunsIntoACupAndFruitComesBehindAClosedDoor) {
    Open("Lunch room");
    auto juice = At<ParticleSystem>("Things/Juice machine/Juice");
    EXPECT_ANY_THROW(Touch("Things/Juice machine/Orange")) << "there is no cup";
    Put("Things/Sweet counter/Top/Spare cup", "Things/Juice machine/Cup place");
    Touch("Things/Juice machine/Orange");
    EXPECT_TRUE(juice->IsPlaying());

    std::string box = "Things/Fruit box/";
    // Counts what lies in the three compartments together, so a full box gives 3 and one taken
    // fruit leaves 2.
    auto fruits = [&] {
        return At(box + "1")->transform->ChildCount() + At(box + "2")->transform->ChildCount() +
               At(box + "3")->transform->ChildCount();
    };
    Wait(1);
    EXPECT_EQ(fruits(), 3);
    Touch(box + "Door");
    Wait(0.5f);
    // The name is read from the tree because the test doesn't depend on which fruit lies there. It
    // must be read before the fruit moves, as it forms part of the path.
    auto fruit = At(box + "2")->transform->Child(0)->GetName();
    Put(box + "2/" + fruit, Floor("", 3));
    Wait(4);
    EXPECT_EQ(fruits(), 2) << "the door is open";
    // The open door is kept as well: even after reopening and another wait of 4, nothing is
    // refilled until the door is touched.
    OpenAgain();
    Wait(4);
    EXPECT_EQ(fruits(), 2);
    Touch(box + "Door");
    WaitUntil([&] { return fruits() == 3; }, 4);
}

// ---- the nap

TEST_F(PreschoolTest, TwoMayLieInOneBed) {
    // A maxAcceptedItems of -1 lets both lie in the same socket. The boy's left hand begins
    // switched off, so the hand that he can use after getting up shows that leaving the bed
    // switches it on.
    Open(R"({"use": "Place", "name": "Bed", "at": [0, 2], "takes": "Default\\CharSitArea",
             "BoxCollider2D": {"size": [6, 2]}, "KTSocket": {"maxAcceptedItems": -1, "MoveAnimation": false},
             "KTCPreschoolBedFixer": {}, "KTCPreschoolEmptyHandsInSocket": {}},
            {"use": "people/Girl", "name": "Girl", "at": [-6, 0.6]}, {"use": "people/Boy", "name": "Boy", "at": [6, 0.6],
             "below": {"Pictures/Left hand": {"KTSocket": {"enabled": false}}}})");
    // Looks the person up by name at each call, because the path changes between the floor and the
    // bed, and reopening builds the scene anew.
    auto person = [](const char* name) { return FindThing(name)->Get<KTECharacterController>(); };
    // A hand may be closed in two ways, by a disabled socket or by a locked collider, and either
    // is enough to make it useless.
    auto canHold = [&](const char* name) {
        auto& hand = person(name)->socketData.leftHand;
        return hand->Enabled() && !hand->Collider()->IsLocked();
    };
    // The bed is 6 wide and so reaches 3 to each side: at -1.5 and 1.5 both are well within it
    // without lying on each other.
    Put("Girl", Place("Bed") + Vector2(-1.5f, 0));
    Put("Boy", Place("Bed") + Vector2(1.5f, 0));
    EXPECT_FALSE(canHold("Girl") || canHold("Boy"));
    OpenAgain();
    Wait(0.5f);
    EXPECT_FALSE(person("Girl")->visualData.AreEyesOpen() || person("Boy")->visualData.AreEyesOpen());
    SlideOutOfView(person("Girl"));
    EXPECT_TRUE(canHold("Girl")) << "in the menu strip";
    EXPECT_FALSE(canHold("Boy"));
    SlideIntoView(person("Girl"));
    EXPECT_FALSE(canHold("Girl"));
    // The hands belong to each sleeper alone: getting up frees the boy's and leaves the girl's
    // closed.
    Put("Bed/Boy", OnFloor(6));
    EXPECT_TRUE(canHold("Boy"));
    EXPECT_FALSE(canHold("Girl"));
}

TEST_F(PreschoolTest, ANapWithAnAlarmClockAndARadio) {
    Open("Cot room");
    std::string cot = "Things/Right cot/Mattress/";
    auto eyesOpen = [](const std::string& who) { return At<KTECharacterController>(who)->visualData.AreEyesOpen(); };
    // The doll makes room in the cradle, so that the bear is not turned away for lack of space.
    Put("Things/Doll cradle/Cushion/Rag doll", Floor("", -1));
    Put("Things/Floor/Not tired/Pictures/Right hand/Wide-awake bear", "Things/Doll cradle/Cushion");
    EXPECT_TRUE(IsThere("Things/Doll cradle/Cushion/Wide-awake bear")) << "bears are tired, too";
    Put("Things/Floor/Sleepy cap", Middle("Things/Floor/Not tired/Pictures/Hat"));
    EXPECT_TRUE(At("Things/Floor/Not tired")->Within<KTEHat>());
    Put("Things/Floor/Not tired", "Things/Right cot/Mattress");
    Wait(1);
    EXPECT_FALSE(eyesOpen(cot + "Not tired"));
    EXPECT_FALSE(At(cot + "Not tired")->Within<KTEHat>()) << "nobody sleeps with a hat on";
    OpenAgain();
    Wait(1);
    EXPECT_FALSE(eyesOpen(cot + "Not tired"));

    // Fetched after the scene was reopened. A pointer from before would belong to the old scene.
    auto cradle = At<KTClickableObject>("Things/Doll cradle");
    Press(cradle->WorldPosition() + Vector2(0, 0.25f));
    EXPECT_TRUE(cradle->Within<AudioSource>()->IsPlaying());
    Move(Finger() + Vector2(0.5f, 0), 5);
    // DeltaAngle measures the shorter way round from 0, so a rotation of 350 counts as -10. With
    // the plain angle, a small swing to one side would look like a huge one, and the rest position
    // could read as nearly 360.
    EXPECT_GT(std::abs(DeltaAngle(0, cradle->LocalRotation())), 5) << "it rocks with the finger";
    Release();
    Wait(0.5f);
    EXPECT_NEAR(DeltaAngle(0, cradle->LocalRotation()), 0, 0.01f);

    std::string napper = "Things/Left cot/Mattress/Napping boy";
    Touch("Things/Alarm clock");
    Wait(1.3f);
    EXPECT_TRUE(eyesOpen(napper));
    EXPECT_FALSE(eyesOpen(cot + "Not tired")) << "it isn't her clock";
    // The alarm wakes the boy for a while only. After 1.3 and 7.5 more he has to be asleep again,
    // without another touch.
    Wait(7.5f);
    EXPECT_FALSE(eyesOpen(napper));

    Touch("Things/Wake-up radio");
    EXPECT_TRUE(eyesOpen(napper) && eyesOpen(cot + "Not tired"));
    // The first touch has the radio wake both children. Two more bring it to silence, which puts
    // them back to sleep.
    Touch("Things/Wake-up radio");
    Touch("Things/Wake-up radio");
    EXPECT_FALSE(eyesOpen(napper) || eyesOpen(cot + "Not tired")) << "silence";
    Put(cot + "Not tired", Floor("", -5));
    EXPECT_TRUE(eyesOpen("Things/Floor/Not tired"));
}

TEST_F(PreschoolTest, RadiosBeginAsTheirContentSays) {
    Open(R"({"use": "Machine", "name": "Endless", "at": [-4, 1], "picture": "toys/drum",
             "KTCPreschoolRadio": {"songs": ["dance/disco", "dance/waltz"], "currentSprite": 2}},
            {"use": "Machine", "name": "Silent", "at": [4, 1], "picture": "toys/drum",
             "KTCPreschoolClickRadio": {"audios": ["dance/samba"], "currentSound": -1}})");
    // The index 2 picks "dance/waltz", the second song, so counting here doesn't start at 0 as in
    // a plain array. The other radio begins at -1, which is silence, and its first touch starts
    // the first sound.
    EXPECT_TRUE(IsHeard("dance/waltz")) << "it has no pictures, and so no other song";
    EXPECT_FALSE(IsHeard("dance/samba"));
    Touch("Silent");
    EXPECT_TRUE(IsHeard("dance/samba"));
}

TEST_F(PreschoolTest, TheSmallBathroomKnowsWhatGoesWhere) {
    Open("Cot room");
    std::string toilet = "Things/Small toilet/";
    Take("Things/Floor/Toiletbrush small");
    CarryTo(Place(toilet + "Seat"));
    // Although still held, the brush is found under the toilet and lined up with the seat, not
    // just at the finger. Carried away again, it can be dropped on the floor.
    EXPECT_NEAR(Place(toilet + "Toiletbrush small").x, Place(toilet + "Seat").x, 0.01f) << "it scrubs the bowl";
    CarryTo(Floor("", 7.9f));
    Drop();
    EXPECT_TRUE(IsThere("Things/Floor/Toiletbrush small"));

    Put("Things/Floor/Sleepy cap", toilet + "Bowl");
    EXPECT_EQ(At<KTSocket>(toilet + "Bowl")->Count(), 0);
    // Noted beforehand, because the piece put into the bowl has to reappear exactly here. A piece
    // that had only been refused would pass this check as well.
    auto home = Place("Things/Floor/Paper piece");
    Put("Things/Floor/Paper piece", toilet + "Bowl");
    EXPECT_EQ(Place("Things/Floor/Paper piece"), home) << "it is flushed, and there will be another one";

    auto makesNoise = [] { return IsHeard("machines/toot") || IsHeard("giggle") || IsHeard("school/hum"); };
    Put("Things/Floor/Not tired", toilet + "Seat");
    WaitUntil(makesNoise, 3);
    UseAnotherApp();
    // Fifty steps of 0.1 make 5, longer than the 3 within which the first noise came. Looking at
    // every step also catches a short sound that would be over by the end.
    for (int i = 0; i < 50; ++i) {
        Wait(0.1f);
        ASSERT_FALSE(makesNoise()) << "the child is done";
    }
}

TEST_F(PreschoolTest, WaterRunsOnlyWhileTheTapIsOpen) {
    Open("Cot room", {"Lunch room"});
    std::string tap = "Cot room/Things/Small sink/Tap", basin = "Cot room/Things/Small sink/Basin";
    // The sound may sit on the tap or anywhere below it, so one playing controller is enough to
    // say that the water runs.
    auto runs = [&] {
        for (auto* sound : At(tap)->AllWithin<KTAudioController>())
            if (sound->IsPlaying()) return true;
        return false;
    };
    Touch(tap);
    EXPECT_EQ(PictureOf(tap), "preschool/tap_on");
    EXPECT_TRUE(runs());
    Take("Lunch room/Things/Cupboard/Boards/Blue plate");
    GoTo("Cot room", Place(basin).x);
    CarryTo(basin);
    Drop();
    ASSERT_TRUE(IsThere(basin + "/Blue plate"));
    Touch(tap);
    EXPECT_EQ(PictureOf(tap), "preschool/tap_off");
    EXPECT_FALSE(runs()) << "also with a plate below it";
    // Touches are counted from here: this third one turns the tap while the plate lies below, and
    // nothing is heard. The fourth, with the plate gone, shuts it, and only the fifth lets the
    // water run again.
    Touch(tap);
    EXPECT_FALSE(runs());
    Put(basin + "/Blue plate", Floor("Cot room/", 5));
    Touch(tap);
    EXPECT_FALSE(runs()) << "it is shut now";
    Touch(tap);
    EXPECT_TRUE(runs());
}

// ---- the garden

TEST_F(PreschoolTest, TheFourthChickMakesTheFlowersOpen) {
    Open("Preschool garden");
    Wait(1.5f);
    std::string nest = "Things/Nest/";
    for (std::string egg : {"1", "2", "3", "4"}) {
        // Checked before each egg is touched. In the last round three chicks are already out, so
        // three are not enough to open the flowers.
        EXPECT_TRUE(PictureOf(nest + "Flowers/1").ends_with("bloom_0"));
        Touch(nest + "Eggs/" + egg);
        WaitUntil([&] { return PictureOf(nest + "Eggs/" + egg).ends_with("egg_chick"); }, 1.5f);
    }
    Wait(2.5f);
    for (std::string flower : {"1", "2", "3", "4"})
        EXPECT_TRUE(PictureOf(nest + "Flowers/" + flower).ends_with("bloom_2"));
    WaitUntil([&] { return PictureOf(nest + "Flowers/1").ends_with("bloom_0"); }, 14);
    // The slash makes the whole last name count: it must be the plain "egg" and not some longer
    // name ending in it.
    EXPECT_TRUE(PictureOf(nest + "Eggs/1").ends_with("/egg")) << "there are new ones";
    Touch(nest + "Eggs/2");
    Wait(1.5f);
    // A single hatched chick isn't kept: after reopening, egg 2 has to be whole again.
    OpenAgain();
    Wait(1.5f);
    EXPECT_TRUE(PictureOf(nest + "Eggs/2").ends_with("/egg"));
}

TEST_F(PreschoolTest, TheMotherCountsNoEggFromBeforeAPause) {
    Open("Preschool garden");
    Wait(1.5f);
    std::string nest = "Things/Nest/";
    Touch(nest + "Eggs/1");
    Wait(1.5f);
    UseAnotherApp();
    Wait(1.5f);
    // With the egg from before the pause this makes four hatchings, but egg 4 was never touched.
    // If the old one still counted, the flowers would open too early.
    for (std::string egg : {"1", "2", "3"}) Touch(nest + "Eggs/" + egg);
    Wait(2.5f);
    EXPECT_TRUE(PictureOf(nest + "Flowers/1").ends_with("bloom_0")) << "one egg is still whole";
}

TEST_F(PreschoolTest, NoFlowerStaysOpenWhenTheNestBeginsAnew) {
    Open("Preschool garden");
    Wait(1.5f);
    std::string nest = "Things/Nest/";
    for (std::string egg : {"1", "2", "3", "4"}) Touch(nest + "Eggs/" + egg);
    Wait(2.5f);
    // Makes sure that the flowers had begun to open. Otherwise the closed ones after reopening
    // would prove nothing.
    EXPECT_FALSE(PictureOf(nest + "Flowers/1").ends_with("bloom_0"));
    OpenAgain();  // while the mother sings
    EXPECT_EQ(PictureOf(nest + "Mother"), "preschool/hen");
    for (std::string flower : {"1", "2", "3", "4"})
        EXPECT_TRUE(PictureOf(nest + "Flowers/" + flower).ends_with("bloom_0"));
}

TEST_F(PreschoolTest, AHandTakesItsToyBackFromWhereItHeldIt) {
    Open("Nurse room");
    std::string rabbit = "Things/Floor/Brave girl/Pictures/Right hand/Brave rabbit";
    Vector2 place = Place(rabbit);
    Take(rabbit);
    // The rabbit is first carried well away, so its return is a real one and not a drop without
    // any movement.
    CarryTo(place + Vector2(0, 2));
    CarryTo(place);
    Drop();
    EXPECT_TRUE(IsThere(rabbit));
    // One step to the left is far enough: the hand takes its toy back near the old place, but
    // doesn't fetch it from anywhere.
    Put(rabbit, place + Vector2(-1, 0));
    EXPECT_FALSE(IsThere(rabbit)) << "it was put down";
}

}  // namespace
