/*
 * Throws a drum from its tray into a bin and checks who holds the tray while the drum is away,
 * once it has grown back and after the town is opened again.
 */
#include "core/objects/socket.h"
#include "visit.h"

// What was thrown away or eaten grows back half a minute later. Until then it is nowhere.

namespace {

struct PoolTest : Visit {
    // One second more than the half minute, so that the drum is surely back.
    static constexpr float kGrowing = 31;
    static std::string Drum(const std::string& name, const std::string& more) {
        return R"({"use": "Thing", "name": ")" + name +
               R"(", "picture": "toys/drum", "KTDraggableObject": {"socketTags+": ["Attic\\Coin"]}, )" + more + "}";
    }
    void SetUp() override {
        Open(R"({"use": "Bin", "at": [6, 1]},
                {"use": "Place", "name": "Tray", "at": [0, 3], "KTSocket": {"socketTag": "Attic\\Coin"}, "children": [)" +
             Drum("Drum", R"("at": [0, 0])") + "]}, " + Drum("Other drum", R"("at": [-4, 1])"));
    }
};

TEST_F(PoolTest, ItsPlaceIsFreeUntilItIsBack) {
    auto tray = At<KTSocket>("Tray");
    Put("Tray/Drum", Middle("Bin"));
    EXPECT_EQ(tray->Count(), 0) << "no machine works with what isn't seen";
    Wait(kGrowing);
    EXPECT_EQ(tray->Count(), 1);
    Put("Tray/Drum", Middle("Bin"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Tray/Drum")) << "the next day begins with it";

    // The other drum takes the tray while its owner is away. The owner's return must not push it
    // out.
    Put("Tray/Drum", Middle("Bin"));
    Put("Other drum", "Tray");
    Wait(kGrowing);
    EXPECT_TRUE(IsThere("Tray/Other drum")) << "it keeps the place that it got";
}

}  // namespace
