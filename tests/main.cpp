#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "sibling.h"

// Every test begins in a town without objects and on a machine without files.
class EmptyTown : public testing::EmptyTestEventListener {
    const std::filesystem::path files =
        std::filesystem::temp_directory_path() / ("town_files_" + std::to_string(getpid()));
    const std::vector<std::filesystem::path> content = Content::Roots();

    void OnTestStart(const testing::TestInfo&) override {
        Frame::Reset();
        Folders::SetBase(files);
    }
    void OnTestEnd(const testing::TestInfo&) override {
        Frame::Reset();
        Content::Roots() = content;
        std::filesystem::remove_all(files);
    }
};

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    Sibling::Prepare();
    testing::UnitTest::GetInstance()->listeners().Append(new EmptyTown);
    return RUN_ALL_TESTS();
}
