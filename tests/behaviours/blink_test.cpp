#include "behaviours/animation/blink.h"

#include "engine/draw/drawing.h"

// The light must come back, however often it was stopped half-way.
using Blinking = DrawTest;
TEST_F(Blinking, ALightComesBackAtFullStrength) {
    auto* lamp = Put(kRed32);  // in view, because a hidden light rests
    auto drawn = [&] { return lamp->Values()->Find("_Color")->number.w; };
    for (int flight = 0; flight < 8; ++flight) {
        SetBlinking(lamp, true);
        Frame::Advance(2);
        EXPECT_GT(drawn(), 0.9f) << "on flight " << flight;
        Frame::Advance(18);
        EXPECT_LT(drawn(), 0.5f);
        EXPECT_EQ(lamp->GetColor().a, 1) << "a save would keep it dim";
        SetBlinking(lamp, false);
        EXPECT_EQ(drawn(), 1);
    }
}
