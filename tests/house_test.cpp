#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <regex>

#include "setting.h"

namespace fs = std::filesystem;

namespace {

// The floors of the house are folders of src. The code of a floor includes only files of the floors beside its name.
const std::pair<const char*, std::vector<std::string>> kFloors[] = {
    {"engine", {"engine"}},
    {"serialization", {"serialization", "engine"}},
    {"core", {"core", "serialization", "engine"}},
    {"shell", {"shell", "core", "serialization", "engine"}},
    {"ui", {"ui", "shell", "core", "serialization", "engine"}},
    {"behaviours", {"behaviours", "ui", "shell", "core", "serialization", "engine"}},
};

TEST(House, ArrowsPointDown) {
    fs::path sources = SourceFolder() / "src";
    int included = 0;
    for (auto& [floor, below] : kFloors) {
        for (auto& file : fs::recursive_directory_iterator(sources / floor)) {
            std::ifstream stream(file.path());
            std::string mark = "#include \"";
            for (std::string line; std::getline(stream, line);) {
                if (!line.starts_with(mark)) continue;
                ++included;
                auto folder = line.substr(mark.size(), line.find('/') - mark.size());
                EXPECT_TRUE(std::find(below.begin(), below.end(), folder) != below.end())
                    << file.path().filename() << " belongs to " << floor << ", which must not know of " << line
                    << "\nWhat core asks of those above it is in core/basics/surroundings.h";
            }
        }
    }
    EXPECT_GT(included, 500) << "the sources weren't found";
}

// A looping fade that was stopped half-way begins from there the next time: after some stops the light stays dark.
TEST(House, LightsThatComeAndGoBlink) {
    std::regex fade(R"(Tween::Fade(To|From)\([^;]*\)\s*\.(PingPong|Loop)\()");
    for (auto& file : fs::recursive_directory_iterator(SourceFolder() / "src")) {
        if (file.path().extension() != ".cpp") continue;
        std::ifstream stream(file.path());
        std::string text{std::istreambuf_iterator(stream), {}};
        EXPECT_FALSE(std::regex_search(text, fade)) << file.path().filename() << ": take animation/blink.h";
    }
}

// With this layout each thing has its own line, so two people who work on a room seldom change the same line.
TEST(House, ContentIsLaidOut) {
    auto tool = SourceFolder() / "tools/format-content";
    EXPECT_EQ(std::system(("python3 '" + tool.string() + "' --check").c_str()), 0);
}

}  // namespace
