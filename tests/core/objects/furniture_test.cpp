#include "visit.h"

namespace {

struct FurnitureTest : Visit {};

// A lamp is built on furniture that only wobbles, from which a finger takes the small things beside it.
TEST_F(FurnitureTest, ALampTakesATapAtItsEdge) {
    Open("Home");
    Touch(Place("Things/Lamp") + Vector2(0.58f, 3.3f));
    EXPECT_TRUE(IsThere("Things/Lamp/On")) << "the window is beside it";
}

// A banana that is let go within the board of the wagon rests there for a moment, and then slips down.
TEST_F(FurnitureTest, WhatSlipsDownBehindAWagonComesInFront) {
    Open("Play garden");
    Put(PathOf("Half-time banana"), Place("Things/Wagon") + Vector2(1.2f, 0.6f));
    EXPECT_TRUE(TouchPlaceOf(FindThing("Half-time banana")));
}

}  // namespace
