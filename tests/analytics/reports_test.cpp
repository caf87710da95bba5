/*
 * Plays in rooms as a child would and then reads events.log, to check which reports were written
 * and which were not. A test allows the analytics, opens a room, touches or moves things, and
 * counts the lines that contain a piece of text. The log grows while a test runs, so an expected
 * number includes what the earlier steps of the same test wrote. Tests of single things come as
 * rows of a table and share one body; the others are written out.
 */
#include <fstream>

#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/files/files.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/content.h"
#include "shell/analytics.h"
#include "visit.h"

namespace {

struct ReportsTest : Visit {
    // How often the log of events contains this line.
    static int Count(const std::string& line) {
        // When there is no log yet, nothing is read and the count is 0. A 0 therefore doesn't tell
        // an empty log from none at all.
        std::ifstream file(Folders::Data() / "events.log");
        int count = 0;
        // A line counts once, even if the text occurs in it twice.
        for (std::string each; std::getline(file, each);) count += each.find(line) != each.npos;
        return count;
    }

    void TearDown() override {
        // The permission is static and would outlast the test. NothingIsToldUnasked needs it to be
        // off, whatever ran before.
        AnalyticsService::Allow(false);
        Visit::TearDown();
    }
};

// kSat is matched as a raw piece of a line, with its quotes, so the key and the value must stand
// side by side in the log.
const std::string kChair = "Things/Hairdresser's chair/Seat", kSat = R"("Salon":"hair_salon")";

TEST_F(ReportsTest, NothingIsToldUnasked) {
    Open("Salon", {"Bathroom"});
    Put("Things/Floor/Mother", kChair);
    GoTo("Bathroom", 0);
    // Asks for the file itself, because Count would give 0 for an empty log, too.
    EXPECT_FALSE(std::filesystem::exists(Folders::Data() / "events.log"));
}

TEST_F(ReportsTest, TellWhatIsPlayedAndForHowLong) {
    AnalyticsService::Allow(true);
    Open("Salon", {"Bathroom"});
    Put("Things/Floor/Mother", kChair);
    EXPECT_EQ(Count(kSat), 1);
    OpenAgain();
    EXPECT_EQ(Count(kSat), 1) << "that she still sits there is no news";
    // She has to leave the chair first: the second report comes from sitting down anew, not from
    // staying there.
    Put(kChair + "/Mother", Vector2(0, 0.3f));
    Put("Things/Floor/Mother", kChair);
    EXPECT_EQ(Count(kSat), 2);

    GoTo("Bathroom", 0);
    // The 62 seconds are told as 1_0, a minute and no seconds: the two beyond the minute are
    // dropped. In APauseEndsAVisit, 32 seconds become 0_30 in the same way.
    Wait(62);
    GoTo("Salon", 0);
    EXPECT_EQ(Count(R"("event":"room_sessions","Bathroom":"1_0")"), 1);
    EXPECT_GE(Count(R"("event":"room","Bathroom":"_inside")"), 1);
    EXPECT_EQ(Count(R"("event":"room_session_bathroom","timespent":"1_0")"), 1);
}

TEST_F(ReportsTest, TellThatTheTownBeginsAnew) {
    AnalyticsService::Allow(true);
    Open("Start");
    TapWidget("OverlayCanvas/Settings");
    AnswerGrownUps();
    TapWidget("App canvas/Settings/Panel/Board/Anew");
    // The first tap on Anew opens a message with a button of the same name. The report must wait
    // for that second button.
    EXPECT_EQ(Count(R"("event":"hud","MainScreen":"reset")"), 0) << "it is only a question";
    TapWidget("App canvas/Settings/Anew?/Message/Anew");
    EXPECT_EQ(Count(R"("event":"hud","MainScreen":"reset")"), 1);
}

TEST_F(ReportsTest, TellWhoIsMovedButNoNameFromAChild) {
    AnalyticsService::Allow(true);
    Open("Sweet store", {"Arcade"});
    std::string floor = "Things/Floor/", made = "Amelia";
    // The variable made holds "Amelia", a name as a child might give it. The text "made" in quotes
    // further down is what the log says in its place.
    Instantiate(Content::Template("pets/Cat"), At("Things/Floor")->transform)->name = made;
    Wait(0.5f);
    At(floor + made)->transform->SetPosition(At(floor + "Fizzorin")->transform->Position() + Vector3(3, 0, 0));
    Touch(floor + "Fizzorin");
    EXPECT_EQ(Count("lv_num_fizzoran_interactions"), 1);
    // The count goes on after the room is opened again: one touch before and one after make 2.
    OpenAgain();
    Touch(floor + "Fizzorin");
    EXPECT_EQ(Count("lv_num_fizzoran_interactions"), 2);
    Put(floor + "Candy seller", Place(floor + "Candy seller") + Vector2(1, 0.3f));
    EXPECT_EQ(Count(R"("event":"characters","AdultMales":"Candy_seller")"), 1);
    Put(floor + made, Place(floor + made) + Vector2(0.5f, 0.3f));
    EXPECT_EQ(Count("PET_made"), 1);
    EXPECT_EQ(Count(R"("event":"pets","Pets":"made")"), 1);
    // Here the variable is meant: no line of the log may contain "Amelia", whatever the event.
    EXPECT_EQ(Count(made), 0);
    GoTo("Arcade", 0);
    EXPECT_EQ(Count("lv_num_fizzoran_impressions"), 1);
}

TEST_F(ReportsTest, TellWhatIsWorn) {
    AnalyticsService::Allow(true);
    Open(R"({"use": "people/Teenager", "at": [-3, 1], "name": "Boy"}, {"use": "pets/Dog", "at": [3, 1], "name": "Dog"},
            {"use": "wear/Hoodie", "at": [-1, 0.7]}, {"use": "pets/wear/Sweater", "at": [1, 0.7]})");
    Put("Hoodie", "Boy/Pictures/Outfit");
    Put("Sweater", "Dog/Pictures/Outfit");
    // The first pass looks right after dressing, the second after the room was opened again. The
    // counts stay at 1, so clothes that are put back on from the saved room are not reported as
    // news.
    for (int times : {1, 2}) {
        if (times == 2) OpenAgain();
        EXPECT_EQ(Count(R"("event":"wearables","Cloth":"Hoodie")"), 1);
        EXPECT_EQ(Count(R"("event":"pets","Outfits":"Sweater")"), 1);
    }
}

// A thing is put somewhere, or only touched.
struct Step {
    // An empty where means that the thing is touched and not moved.
    std::string thing, where;
};

// One row for each kind of rule in the tables of reports.
struct PlayedWith {
    const char *room, *reported;
    Step step;
    // Rows that need no preparation leave this out. Its strings are then empty, and the test skips
    // it.
    Step before;  // what must be done first
};

struct ReportsOfThings : ReportsTest, testing::WithParamInterface<PlayedWith> {
    static void Do(const Step& step) { step.where.empty() ? Touch(step.thing) : Put(step.thing, step.where); }
};

TEST_P(ReportsOfThings, TellWhatIsPlayedWith) {
    auto& [room, reported, step, before] = GetParam();
    // The value is matched with its quotes, so that one report isn't taken for another: "food"
    // must not be found in a line that says "food_lift".
    std::string report = std::string("\":\"") + reported + '"';
    AnalyticsService::Allow(true);
    Open(room);
    if (!before.thing.empty()) Do(before);
    // The preparation alone must not be reported. In the row "drinks", putting the glass on the
    // tray counts for nothing until the button is touched.
    EXPECT_EQ(Count(report), 0);
    Do(step);
    EXPECT_EQ(Count(report), 1);
}

const PlayedWith kPlayedWith[] = {
    {"Sauna", "foot_massage", {"Things/Floor/Ticklish baby", "Things/Foot massage/Seat"}},
    {"Sauna", "sauna", {"Things/Floor/196_others_saunaSpoon", "Things/Sauna cabin/Stove/Stones"}},
    {"Sauna",
     "manicure",
     {"Things/Floor/Ticklish baby", "Things/Nail octopus/Guest"},
     {"Things/Nail octopus/Table/Pink polish", "Things/Nail octopus/Polish place"}},
    {"Family bedroom", "swing", {"Things/Floor/Mum", "Things/Hanging chair/Basket/Seat"}},
    {"Stage door", "record_player", {"Things/Floor/Party record", "Things/Record player/Turntable"}},
    {"Bathroom", "instruments", {"Things/Floor/Thermometer", "Things/Floor/Schoolgirl/Pictures/Mouth"}},
    {"Fire gym",
     "drinks",
     {"Things/Drinks/Juice machine/Red"},
     {"Things/Floor/Glass", "Things/Drinks/Juice machine/Tray"}},
    {"Robot kitchen", "food_lift", {"Things/Left lift/Send"}},
    {"Diner", "food", {"Things/Hen"}},
    {"Bone room", "plaster", {"Things/Plaster/Arms"}},
    {"Pet store", "surprise_gift", {"Things/Surprise cat"}},
    {"Police yard", "police_carousel", {"Things/Carousel/Button"}},
    {"Police office", "hidden_closet", {"Things/Secret closet/Hand"}},
    {"Birth room",
     "birth",
     {"Things/Birth bed/Curtain"},
     {"Things/Floor/Expecting mother", "Things/Birth bed/Mattress"}},
};
// The reported value becomes the name of the test. GoogleTest wants such names to be unique and
// without spaces or hyphens, so a new row needs a value of its own made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(All, ReportsOfThings, testing::ValuesIn(kPlayedWith),
                         [](auto& test) { return test.param.reported; });

TEST_F(ReportsTest, TellOnlyWhatIsOfUse) {
    AnalyticsService::Allow(true);
    Open("Bone room");
    std::string head = "Things/X-ray/Carriage/Head", lamp = "Things/Light box/Switch plate/Switch";
    // Scrolls to the head of the machine, drags it one unit to the right and returns the count so
    // far. The result is a total, not the number of new reports, so an examination that isn't
    // reported returns the same number as the one before.
    auto examine = [&] {
        GoTo("Bone room", Place(head).x);
        auto grip = Middle(head);
        Press(grip);
        Move(grip + Vector2(1, 0), 10);
        Release();
        return Count("xray_machine");
    };
    EXPECT_EQ(examine(), 1);
    // Takes the patient off the table, so that the next examination is the same but for the empty
    // mattress.
    Put("Things/X-ray/Table/Mattress/Leg patient", OnFloor(1, 0.9f));
    EXPECT_EQ(examine(), 1) << "nobody lies there";

    Touch(lamp);
    EXPECT_EQ(Count("xray_reading"), 0) << "it was lit, and is dark now";
    Wait(1);
    Touch(lamp);
    EXPECT_EQ(Count("xray_reading"), 1);
}

// Content with a component for each report, and not a table of Reports.
TEST_F(ReportsTest, SingleReportsDependOnMachinesAndPlaces) {
    AnalyticsService::Allow(true);
    // Several reports share the same parts: the button Scan serves the MRI and the hair machine,
    // the place Bed serves the MRI and the scale. The hair machine is given no place for a guest.
    Open(R"({"use": "Button", "name": "Scan", "at": [0, 3], "picture": "parts/button", "KTIdentifier": {},
             "StateMachineFSM": {"fsmTemplate": null, "fsm": {
                "variables": {"boolVariables": [["isOn", false]]}, "states": [{"name": "Rests"}]}}},
            {"use": "Place", "name": "Bed", "at": [3, 2], "takes": "Kitchen\\CupGlassHolder"},
            {"use": "Cup", "name": "Cup", "at": [-3, 1]},
            {"use": "playground/CupboardBed", "name": "Folded bed", "at": [-6, 2]},
            {"name": "Triggers",
             "FB_RoomsOwnersBed": {"bedReference": "../Folded bed", "parameterValue": "bed"},
             "FB_RoomsMRI": {"mriButtonReference": "../Scan", "mriBedSocketReference": "../Bed", "eventName": "room",
                             "parameterName": "Ward", "parameterValue": "a new mri"},
             "FB_RoomsHairMachine": {"clickableReference": "../Scan", "parameterValue": "hair"},
             "FB_RoomsScale": {"scaleSocketReference": "../Bed", "parameterName": "Ward", "parameterValue": "scale"}})");
    // The content says "a new mri"; in the log the spaces have become underscores.
    std::string scan = R"("event":"room","Ward":"a_new_mri")";
    Touch("Scan");
    EXPECT_EQ(Count(scan), 0) << "nobody lies there";
    // One cup does two things here. It is reported by the scale at once, and it fills the bed that
    // the scan asks for.
    Put("Cup", "Bed");
    EXPECT_EQ(Count(R"("event":"room","Ward":"scale")"), 1);
    Touch("Scan");
    EXPECT_EQ(Count(scan), 1);
    // Sets by hand the variable that tells a running machine, since the state machine in this
    // content has a single state and doesn't change it.
    At<StateMachineFSM>("Scan")->Set<FsmBool>("isOn", true);
    Touch("Scan");
    EXPECT_EQ(Count(scan), 1) << "it runs already";
    EXPECT_EQ(Count("hair"), 0) << "there is no place for anybody";
    // The first touch unfolds the bed and is counted, the second folds it up again. The total must
    // be 1 after both.
    for (int i = 0; i < 2; ++i) {
        Touch("Folded bed");
        EXPECT_EQ(Count(R"(":"bed")"), 1) << "only the touch that unfolds it counts";
        Wait(2);
    }
}

TEST_F(ReportsTest, TellOfAFewUnderNamesOfTheirOwn) {
    AnalyticsService::Allow(true);
    Open("Dance school");
    // Both reports of this room carry the event dance_school and differ in the key: pianist for
    // who is taken from the stool, costumes for what is put on.
    Put("Things/Piano/Stool/Seat/Ballet pianist", Vector2(3, 0.3f));
    EXPECT_EQ(Count(R"("event":"dance_school","pianist":"Ballet_pianist")"), 1);
    Put("Things/Costume hooks/1/Spare tutu", "Things/Floor/Ballet pianist/Pictures/Outfit");
    EXPECT_EQ(Count(R"("event":"dance_school","costumes":"Spare_tutu")"), 1);
}

TEST_F(ReportsTest, APauseEndsAVisit) {
    AnalyticsService::Allow(true);
    Open("Salon");
    Wait(32);
    UseAnotherApp();
    Wait(1);
    EXPECT_EQ(Count(R"("event":"room_sessions","Salon":"0_30")"), 1);
    // Of the two reports on time spent, the pause lets only room_sessions through. The one with
    // the room in its name is for visits that were not broken off.
    EXPECT_EQ(Count("room_session_salon"), 0) << "it was interrupted";
}

TEST_F(ReportsTest, TypedEventsWaitInOrder) {
    using State = FBManager::AnalyticsLoadState;
    AnalyticsService::Allow(true);
    Open("Salon");
    auto events = AnalyticsEventsManager::Instance();
    // Sends two events while the analytics are still loading, checks that the log stays silent,
    // and then lets the loading end in the given state. Both rounds below start from Initializing
    // again.
    auto tell = [&](State state) {
        FBManager::analyticsLoadState = State::Initializing;
        events->InvokeCustomEvent("first one", {{"n", int64_t(7)}, {"x", 0.5}, {"t", "text"}});
        events->InvokeSimpleEvent("second");
        Wait(0.2f);
        EXPECT_EQ(Count("second"), 0);
        FBManager::analyticsLoadState = state;
        Wait(0.2f);
    };
    tell(State::ErrorToInitialize);
    EXPECT_EQ(Count("second"), 0) << "it can't be told";
    tell(State::Initialized);
    auto log = ReadFile(Folders::Data() / "events.log");
    // The whole line is compared, so each value must keep its type and its place: 7 without a
    // decimal point, 0.5 as a number, the text in quotes.
    auto first = log.find(R"({"event":"first one","n":7,"x":0.5,"t":"text"})");
    EXPECT_LT(first, log.find(R"({"event":"second"})")) << log;
    EXPECT_NE(first, log.npos);

    // The default of -1 lies outside of the range from 0 to 1, so a group that was not stored
    // fails the next check.
    float group = Preferences::GetFloat("UserGroup", -1);
    EXPECT_TRUE(group >= 0 && group <= 1);
    OpenAgain();
    EXPECT_EQ(Preferences::GetFloat("UserGroup", -1), group);
}

TEST_F(ReportsTest, TellWhenASmallGameIsOver) {
    AnalyticsService::Allow(true);
    Open("Market street", {"Flat"});
    std::string game = R"("event":"room_PipeMinigame")", room = R"("event":"room_Market_street")";
    GoTo("Market street", Place("Pipe Game").x);
    // Opening the room and scrolling in it may have been reported already, so the later checks
    // compare with this number and not with a fixed one.
    int before = Count(room);
    Tap(Middle("Pipe Game/Machine"));
    EXPECT_EQ(Count(game), 1);
    EXPECT_EQ(Count(room), before);
    Tap(Middle("Pipe Game/Game/Leave"));
    EXPECT_EQ(Count(room), before + 1);
    Tap(Middle("Pipe Game/Machine"));
    // Leaves the room while the game is still open. Its end is then no return to the street, so
    // the street isn't reported once more.
    GoTo("Flat", 0);
    EXPECT_EQ(Count(room), before + 1) << "it was left for another one";
}

}  // namespace
