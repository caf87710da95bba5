#include "behaviours/generic/blink.h"

#include <gtest/gtest.h>

#include "engine/draw/renderer.h"
#include "engine/scene/frame.h"

// However often it was stopped half-way.
TEST(Blink, ALightComesBackAtFullStrength) {
    auto* lamp = GameObject::Create("Lamp")->Add<SpriteRenderer>();
    auto drawn = [&] { return lamp->Values()->Find("_Color")->number.w; };
    for (int flight = 0; flight < 8; ++flight) {
        Blink(lamp, true);
        Frame::Advance(2);
        EXPECT_GT(drawn(), 0.9f) << "on flight " << flight;
        Frame::Advance(18);
        EXPECT_LT(drawn(), 0.5f);
        EXPECT_EQ(lamp->GetColor().a, 1) << "a save would keep it dim";
        Blink(lamp, false);
        EXPECT_EQ(drawn(), 1);
    }
}
