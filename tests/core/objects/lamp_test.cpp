#include "visit.h"

namespace {

struct LampTest : Visit {};

// It is built on furniture that only wobbles, from which a finger would take the small things beside it.
TEST_F(LampTest, TakesATapAtItsEdge) {
    Open("Home");
    Touch(Place("Things/Lamp") + Vector2(0.58f, 3.3f));
    EXPECT_TRUE(IsThere("Things/Lamp/On")) << "the window is beside it";
}

}  // namespace
