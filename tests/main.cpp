#include <gtest/gtest.h>

#include "engine/scene/frame.h"

// Every test begins in a town without objects.
class EmptyTown : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { Frame::Reset(); }
    void OnTestEnd(const testing::TestInfo&) override { Frame::Reset(); }
};

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new EmptyTown);
    return RUN_ALL_TESTS();
}
