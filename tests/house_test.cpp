#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

#include "engine/device/device.h"
#include "setting.h"

namespace fs = std::filesystem;

namespace {

// The floors of the house are folders of src, from the lowest to the highest. A file includes only files of its own
// floor and of lower ones. Files above these floors may include anything.
const std::vector<std::string> kFloors = {
    "engine/math",    "engine/object",    "engine/files",   "engine/scene",   "engine/device",
    "engine/audio",   "engine/draw",      "engine/physics", "engine/animate", "engine/particles",
    "engine/machine", "engine/ui",        "serialization",  "core/basics",    "core/game",
    "core/objects",   "core/persistence", "core",           "shell",          "ui",
    "behaviours"};

size_t FloorOf(const std::string& path) {
    auto isIn = [&](auto& floor) { return path.starts_with(floor + "/"); };
    return std::ranges::find_if(kFloors, isIn) - kFloors.begin();
}

TEST(House, ArrowsPointDown) {
    fs::path sources = SourceFolder() / "src";
    int included = 0;
    for (auto& file : fs::recursive_directory_iterator(sources)) {
        std::string path = file.path().lexically_relative(sources).generic_string();
        size_t floor = FloorOf(path);
        if (floor == kFloors.size()) continue;
        std::ifstream stream(file.path());
        std::string mark = "#include \"";
        for (std::string line; std::getline(stream, line);) {
            if (!line.starts_with(mark)) continue;
            ++included;
            EXPECT_LE(FloorOf(line.substr(mark.size())), floor)
                << path << " belongs to " << kFloors[floor] << ", which must not know of " << line
                << "\ndocs/engine.md tells how a folder asks those above it";
        }
    }
    EXPECT_GT(included, 500) << "the sources weren't found";
}

// Some headers say that they are only for the files of their folder.
TEST(House, InnerHeadersStayInTheirFolder) {
    fs::path sources = SourceFolder() / "src";
    std::map<std::string, std::string> files;
    for (auto& file : fs::recursive_directory_iterator(sources))
        if (file.is_regular_file())
            files[file.path().lexically_relative(sources).generic_string()] = ReadFile(file.path());
    int inner = 0;
    for (auto& [header, text] : files) {
        if (text.find("or the files of this folder.") == text.npos) continue;
        ++inner;
        for (auto& [path, user] : files)
            if (fs::path(path).parent_path() != fs::path(header).parent_path())
                EXPECT_EQ(user.find("#include \"" + header), user.npos) << path << " includes " << header;
    }
    EXPECT_GT(inner, 5);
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

// Calls visit with each word of a text: letters, digits and underscores.
template <class F>
void EachWord(std::string_view text, F&& visit) {
    auto isInWord = [](unsigned char letter) { return std::isalnum(letter) || letter == '_'; };
    for (auto end = text.begin(); end != text.end();) {
        auto start = std::find_if(end, text.end(), isInWord);
        end = std::find_if_not(start, text.end(), isInWord);
        if (start != end) visit(std::string(start, end));
    }
}

// Each name must stand in a file that also speaks of its class.
TEST(House, PartnersFindTheNamesThatTheyKnow) {
    std::vector<std::set<std::string>> files;  // their words
    for (auto& file : fs::recursive_directory_iterator(SourceFolder() / "src"))
        if (file.is_regular_file())
            EachWord(ReadFile(file.path()), [words = &files.emplace_back()](auto word) { words->insert(word); });
    std::ifstream list(SourceFolder() / "docs/partner_names.txt");
    std::string owner;
    int known = 0;
    for (std::string line; std::getline(list, line);) {
        if (line.starts_with("#")) continue;
        if (!line.starts_with(" ")) owner = line.substr(0, line.find(':'));
        EachWord(line, [&](auto name) {
            auto hasBoth = [&](auto& words) { return words.contains(owner) && words.contains(name); };
            EXPECT_TRUE(std::ranges::any_of(files, hasBoth)) << owner << " no longer has " << name;
        });
        ++known;
    }
    EXPECT_GT(known, 1000) << "the list wasn't found";
}

// The table "Where is it decided?" names functions and their files.
TEST(House, DecisionsAreMadeWhereTheTableSays) {
    std::string docs = ReadFile(SourceFolder() / "docs/engine.md");
    std::regex row(R"(\n\|[^|\n]+\| [^|`\n]*`([^`]+)`[^|\n]*\| `([^`]+\.(?:h|cpp))` \|)");
    int rows = 0;
    for (std::sregex_iterator match(docs.begin(), docs.end(), row); match != std::sregex_iterator(); ++match, ++rows) {
        std::string name = (*match)[1], file = (*match)[2];
        EXPECT_TRUE(ReadFile(SourceFolder() / "src" / file).find(name) != std::string::npos)
            << file << " no longer has " << name;
    }
    EXPECT_GT(rows, 20) << "the table wasn't found";
}

// With this layout each thing has its own line, so two people who work on a room seldom change the same line.
TEST(House, ContentIsLaidOut) {
    auto tool = SourceFolder() / "tools/format-content";
    EXPECT_EQ(std::system(("python3 '" + tool.string() + "' --check").c_str()), 0);
}

}  // namespace
