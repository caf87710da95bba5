/*
 * Checks a hanging tube by itself and then as part of an oxygen tank whose mask can be worn in
 * bed. The first test calls Hang again and again, as the links move towards their rest over
 * several calls. The second compares places of the mask: at the holder, on a patient, after a
 * restart and after the patient has left.
 */
#include "behaviours/motion/tube.h"

#include "behaviours/tools/oxygen_mask.h"
#include "visit.h"

namespace {

TEST(TubeTest, HangsBetweenItsEndsAndLiesOnTheFloor) {
    Tube tube;
    tube.length = 4;
    tube.floor = -1;
    // A tube of 4 between ends only 2 apart would sag by more than 1.5, so the floor at -1 is what
    // stops it.
    tube.Hang({0, 0}, {2, 0});
    auto& links = tube.Links();
    EXPECT_EQ(links.front(), Vector2(0, 0));
    EXPECT_EQ(links.back(), Vector2(2, 0));
    auto lowest = std::ranges::min(links, {}, &Vector2::y).y;
    EXPECT_NEAR(lowest, -1, 1e-3);
    // The end moves from 2 to 5 in steps of 0.1, which is more than the tube's length of 4. The
    // further 90 calls let it settle, and the wide tolerance allows for some sag.
    for (int i = 1; i <= 30; ++i) tube.Hang({0, 0}, {2 + float(i) * 0.1f, 0});  // pulls the tube nearly straight
    for (int i = 0; i < 90; ++i) tube.Hang({0, 0}, {5, 0});
    EXPECT_NEAR(std::ranges::min(links, {}, &Vector2::y).y, 0, 0.6f);
}

struct OxygenTest : Visit {};

TEST_F(OxygenTest, AMaskIsPutOnAndStaysOn) {
    Open(R"({"use": "Bed", "at": [-3, 2.4], "children": [{"name": "Pillow", "at": [-1.5, 2.3], "KTIdentifier": {}}]},
            {"use": "tools/OxygenTank", "at": [-6.4, 2.4], "below": {"Tube": {"KTCHospitalMask": {
                "bed": {"target": "../../Bed/Mattress"}, "bedPos": {"target": "../../Bed/Pillow"}}}}},
            {"use": "people/Boy", "name": "Boy", "at": [5, 1]})");
    // Taken before anything moves, as both returns of the mask are measured against it.
    auto home = Place("Oxygen/Holder/Mask");
    Put("Oxygen/Holder/Mask", Place("Bed/Pillow"));
    Wait(1);
    EXPECT_LT(Distance(Place("Oxygen/Holder/Mask"), home), 0.1f) << "nobody lies there";

    Put("Boy", "Bed/Mattress");
    Put("Oxygen/Holder/Mask", Place("Bed/Pillow"));
    Wait(1);
    EXPECT_TRUE(At<KTCHospitalMask>("Oxygen/Tube")->isEquiped);
    // The worn place is noted before the restart, so that the loaded mask can be compared with it
    // and not just with the flag.
    auto worn = Place("Oxygen/Holder/Mask");
    OpenAgain();
    EXPECT_TRUE(At<KTCHospitalMask>("Oxygen/Tube")->isEquiped);
    EXPECT_LT(Distance(Place("Oxygen/Holder/Mask"), worn), 0.2f);
    Put("Bed/Mattress/Boy", Vector2(5, 1));
    Wait(1);
    EXPECT_LT(Distance(Place("Oxygen/Holder/Mask"), home), 0.1f) << "it stays with the bed";
}

}  // namespace
