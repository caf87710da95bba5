#include "visit.h"

namespace {

struct FurnitureTest : Visit {};

// A lamp is built on furniture that only wobbles, from which a finger takes the small things beside it.
TEST_F(FurnitureTest, ALampTakesATapAtItsEdge) {
    Open("Home");
    Touch(Place("Things/Lamp") + Vector2(0.58f, 3.3f));
    EXPECT_TRUE(IsThere("Things/Lamp/On")) << "the window is beside it";
}

}  // namespace
