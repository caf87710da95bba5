#include <fstream>

#include "../visit.h"
#include "engine/device/device.h"
#include "engine/device/services.h"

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
}

}  // namespace
