#include "../visit.h"

namespace {

struct Gadgets : Visit {
    void SetUp() override { Open("Gadgets"); }
};

TEST_F(Gadgets, Look) {
    Wait(3);
    TakePicture("Gadgets now", kPhone);
    GoTo("Gadgets", 10);
    TakePicture("Gadgets right", kPhone);
}

}  // namespace
TEST(GadgetsTemp, Others) { }
struct OtherRooms : Visit {};
TEST_F(OtherRooms, Look) {
    Open("Studio", {"Playroom"});
    for (auto* room : {"Studio", "Playroom"}) for (float x : {-10, 10}) {
        GoTo(room, Place(room).x + x);
        Wait(0.5f);
        TakePicture(std::string(room) + (x < 0 ? " left" : " right"), kPhone);
    }
}
