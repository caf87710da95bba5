#include <fstream>

#include "../visit.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/scene/content.h"
#include "shell/analytics.h"

namespace {

struct ReportsTest : Visit {
    // How often such a line has been written.
    static int Count(const std::string& line) {
        std::ifstream file(Folders::Data() / "events.log");
        int count = 0;
        for (std::string each; std::getline(file, each);) count += each.find(line) != each.npos;
        return count;
    }
    void TearDown() override {
        AnalyticsService::Allow(false);
        Visit::TearDown();
    }
};

const std::string kChair = "Things/Hairdresser's chair/Seat", kSat = R"("Salon":"hair_salon")";

TEST_F(ReportsTest, NothingIsToldUnasked) {
    Open("Salon", {"Bathroom"});
    Put("Things/Floor/Mother", kChair);
    GoTo("Bathroom", 0);
    EXPECT_FALSE(std::filesystem::exists(Folders::Data() / "events.log"));
}

TEST_F(ReportsTest, TellWhatIsPlayedAndForHowLong) {
    AnalyticsService::Allow(true);
    Open("Salon", {"Bathroom"});
    Put("Things/Floor/Mother", kChair);
    EXPECT_EQ(Count(kSat), 1);
    OpenAgain();
    EXPECT_EQ(Count(kSat), 1) << "that she still sits there is no news";
    Put(kChair + "/Mother", Vector2(0, 0.3f));
    Put("Things/Floor/Mother", kChair);
    EXPECT_EQ(Count(kSat), 2);

    GoTo("Bathroom", 0);
    Wait(62);
    GoTo("Salon", 0);
    EXPECT_EQ(Count(R"("event":"room_sessions","Bathroom":"1_0")"), 1);
    EXPECT_GE(Count(R"("event":"room","Bathroom":"_inside")"), 1);
    EXPECT_EQ(Count(R"("event":"room_session_bathroom","timespent":"1_0")"), 1);
}

TEST_F(ReportsTest, TellWhoIsMovedButNoNameFromAChild) {
    AnalyticsService::Allow(true);
    Open("Sweet store", {"Arcade"});
    const std::string floor = "Things/Floor/", made = "Amelia";
    Instantiate(Content::Template("pets/Cat"), At("Things/Floor")->transform)->name = made;
    Wait(0.5f);
    At(floor + made)->transform->SetPosition(At(floor + "Fizzorin")->transform->Position() + Vector3(3, 0, 0));
    Touch(floor + "Fizzorin");
    EXPECT_EQ(Count("lv_num_fizzoran_interactions"), 1);
    OpenAgain();
    Touch(floor + "Fizzorin");
    EXPECT_EQ(Count("lv_num_fizzoran_interactions"), 2);
    Put(floor + "Candy seller", Place(floor + "Candy seller") + Vector2(1, 0.3f));
    EXPECT_EQ(Count(R"("event":"characters","AdultMales":"Candy_seller")"), 1);
    Put(floor + made, Place(floor + made) + Vector2(0.5f, 0.3f));
    EXPECT_EQ(Count("PET_made"), 1);
    EXPECT_EQ(Count(R"("event":"pets","Pets":"made")"), 1);
    EXPECT_EQ(Count(made), 0);
    GoTo("Arcade", 0);
    EXPECT_EQ(Count("lv_num_fizzoran_impressions"), 1);
}

// A story for each kind of row: what is put where.
TEST_F(ReportsTest, TellWhatIsPlayedWith) {
    struct {
        const char *room, *thing, *where, *value;
    } const cases[] = {
        {"Sauna", "Things/Floor/Lady in a towel", "Things/Foot massage/Seat", "foot_massage"},
        {"Sauna", "Things/Floor/196_others_saunaSpoon", "Things/Sauna cabin/Stove/Stones", "sauna"},
        {"Family bedroom", "Things/Floor/Mum", "Things/Hanging chair/Basket/Seat", "swing"},
        {"Stage door", "Things/Floor/Party record", "Things/Record player/Turntable", "record_player"},
        {"Diner", "Things/Hen", nullptr, "food"},
        {"Bone room", "Things/Plaster/Arms", nullptr, "plaster"},
        {"Pet store", "Things/Surprise cat", nullptr, "surprise_gift"},
        {"Police yard", "Things/Carousel/Button", nullptr, "police_carousel"},
    };
    AnalyticsService::Allow(true);
    for (auto& c : cases) {
        SCOPED_TRACE(c.value);
        Open(c.room);
        EXPECT_EQ(Count(std::string("\":\"") + c.value), 0);
        if (c.where)
            Put(c.thing, std::string(c.where));
        else
            Touch(c.thing);
        EXPECT_EQ(Count(std::string("\":\"") + c.value), 1);
        Frame::Reset();
    }
}

TEST_F(ReportsTest, TypedEventsWaitInOrder) {
    using State = FBManager::AnalyticsLoadState;
    AnalyticsService::Allow(true);
    Open("Salon");
    auto events = AnalyticsEventsManager::Instance();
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
    auto first = log.find(R"({"event":"first one","n":7,"x":0.5,"t":"text"})");
    EXPECT_LT(first, log.find(R"({"event":"second"})")) << log;
    EXPECT_NE(first, log.npos);

    float group = Preferences::GetFloat("UserGroup", -1);
    EXPECT_TRUE(group >= 0 && group <= 1);
    OpenAgain();
    EXPECT_EQ(Preferences::GetFloat("UserGroup", -1), group);
}

}  // namespace
