/*
 * Checks that Slerp turns the direction and blends the length: halfway from length 1 to 3 is
 * length 2 at 45 degrees.
 */
#include "engine/math/vector.h"

#include <gtest/gtest.h>

namespace {

TEST(VectorTest, SlerpTurnsAndGrows) {
    EXPECT_LT(Distance(Slerp(Vector3(1, 0), Vector3(0, 3), 0.5f), Vector3(std::sqrt(2), std::sqrt(2))), 1e-5f);
    // A step beyond 1 stops at the end.
    EXPECT_LT(Distance(Slerp(Vector3(0, 0, 2), Vector3(4, 0, 0), 2), Vector3(4, 0, 0)), 1e-5f);
    EXPECT_NEAR(Slerp(Vector3(2, 0), Vector3(-2, 0), 0.5f).Length(), 2, 1e-5f) << "half a turn, either way";
    // Zero has no direction, so only the length grows.
    EXPECT_EQ(Slerp(Vector3(), Vector3(2, 0), 0.5f), Vector3(1, 0));
    // Against a Vector2, z doesn't count.
    EXPECT_EQ(Distance(Vector3(3, 4, 100), Vector2()), 5);
}

}  // namespace
