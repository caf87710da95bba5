#include <gtest/gtest.h>

#include <set>

#include "engine/device/device.h"
#include "engine/draw/sprite.h"
#include "setting.h"

namespace fs = std::filesystem;

namespace {

// The program itself, as somebody starts it.
class Program : public testing::Test {
  protected:
    void SetUp() override { fs::create_directories(folder); }
    void TearDown() override { fs::remove_all(folder); }

    int Play(const std::string& arguments) {  // answers how it ended; what it said is in errors
        auto program = fs::read_symlink("/proc/self/exe").parent_path() / "play";
        auto command = program.string() + " " + arguments + " 2>" + (folder / "errors").string();
        int ended = system(command.c_str());
        errors = ReadFile(folder / "errors");
        return WEXITSTATUS(ended);
    }
    size_t ColoursOf(const std::string& room) {
        const fs::path file = folder / "seen.png";
        fs::remove(file);
        EXPECT_EQ(Play("--data=" + folder.string() + " --size=640x360 --picture=" + file.string() + " " + room), 0);
        EXPECT_EQ(errors, "");
        auto png = ReadFile(file);
        auto picture = Texture2D::Decode({reinterpret_cast<uint8_t*>(png.data()), png.size()});
        if (!picture || picture->width != 640) return 0;
        std::set<uint32_t> colours;
        for (int x = 0; x < picture->width; ++x)
            for (int y = 0; y < picture->height; ++y) colours.insert(std::bit_cast<uint32_t>(picture->PixelAt(x, y)));
        return colours.size();
    }

    const fs::path folder = fs::temp_directory_path() / ("program_" + std::to_string(getpid()));
    std::string errors;
};

TEST_F(Program, ShowsTheTownAndARoomOfIt) {
    EXPECT_GT(ColoursOf(""), 1000);
    EXPECT_GT(ColoursOf("Kitchen"), 1000);
}

TEST_F(Program, SaysWhatItDoesNotUnderstand) {
    EXPECT_EQ(Play("--sise=640x360"), 2);
    EXPECT_NE(errors.find("--sise=640x360"), errors.npos) << errors;
}

}  // namespace
