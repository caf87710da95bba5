#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "sibling.h"

// Every test begins in a town without objects and on a machine without files.
class EmptyTown : public testing::EmptyTestEventListener {
    std::filesystem::path files = std::filesystem::temp_directory_path() / "files";
    std::vector<std::filesystem::path> content = Content::Roots();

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
    // The files are in a folder that no other process has ever had. A process number isn't enough: a killed process
    // leaves its town behind, and the system uses its number again.
    std::string folder = std::filesystem::temp_directory_path() / "town_tests_XXXXXX";
    if (!mkdtemp(folder.data())) throw std::system_error(errno, std::generic_category(), folder);
    std::filesystem::permissions(folder, std::filesystem::perms(0755));  // a test reads the folder as another user
    setenv("TMPDIR", folder.c_str(), 1);
    testing::InitGoogleTest(&argc, argv);
    Sibling::Prepare();
    testing::UnitTest::GetInstance()->listeners().Append(new EmptyTown);
    int failed = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return failed;
}
