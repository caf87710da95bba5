/*
 * Runs the built content tool on a tiny folder of its own and judges it by the pixels, files and
 * error text it leaves. Each test writes its sources with Write, runs the tool through Make, and
 * then reads the drawn pictures back through MiddleRow. The folder also holds the tool's output,
 * cache and errors, so several runs within one test build on each other, and nothing remains for
 * the next test.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "engine/draw/picture_rows.h"
#include "engine/draw/sprite.h"
#include "engine/files/files.h"
#include "setting.h"

namespace fs = std::filesystem;

namespace {

// Draws a small content folder with the tool of the build.
class MakeContent : public testing::Test {
  protected:
    void SetUp() override {
        fs::create_directories(folder / "content/art");
        fs::create_directories(folder / "content/sounds");
        fs::copy(SourceFolder() / "content/art/palette.svg", folder / "content/art");
        Write("box.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 60 40">
            <rect class="red" x="10" y="10" width="40" height="20"/></svg>)");
    }

    // Without this the next SetUp would fail, because fs::copy throws when palette.svg is already
    // there.
    void TearDown() override { fs::remove_all(folder); }

    // Replaces the whole file. The temporary stream closes at the end of the statement, so the
    // tool finds the complete text.
    void Write(const std::string& file, const std::string& text) {
        std::ofstream(folder / "content/art" / file) << text;
    }

    std::string Make() {  // returns the tool's error messages
        // The tool is looked for beside the running test program. The paths go to the shell
        // unquoted, so none may contain a space.
        auto command = "TOWN_JOBS=1 XDG_CACHE_HOME=" + (folder / "cache").string() + " " +
                       (fs::read_symlink("/proc/self/exe").parent_path() / "make_content").string() + " " +
                       (folder / "content").string() + " " + (folder / "made").string() + " 2>" +
                       (folder / "errors").string();
        bool isWell = system(command.c_str()) == 0;
        std::string errors = ReadFile(folder / "errors");
        // The tool must fail exactly when it prints something: a silent failure is wrong, and so
        // is a message with success.
        EXPECT_EQ(isWell, errors.empty());
        return errors;
    }

    // The colours of the picture's middle row, from left to right. Two pixels are one pixel of the SVG.
    std::vector<Color32> MiddleRow(const std::string& name) {
        auto picture = Texture2D::FromFile(folder / "made/art" / (name + "@2x.pixels"));
        if (!picture) throw std::runtime_error("there is no " + name);
        std::vector<Color32> row;
        for (int x = 0; x < picture->width; ++x) row.push_back(picture->PixelAt(x, picture->height / 2));
        return row;
    }

    // Counts dark, mostly opaque pixels in the left half alone, so the right edge isn't added. A
    // red or green filling is left out because one of these two channels is bright.
    static int OutlineWidth(const std::vector<Color32>& row) {
        return int(std::count_if(row.begin(), row.begin() + row.size() / 2,
                                 [](auto& c) { return c.a > 128 && c.r < 100 && c.g < 100; }));
    }

    fs::path folder = fs::temp_directory_path() / "content";
};

TEST_F(MakeContent, RecipesChangeColourAndSizeButNotTheOutline) {
    // Recipes build on each other: half is .5 of box and big is 6 times half, so big is 3 times
    // box.
    Write("boxes.recipes",
          "# of all kinds\nhalf box red=green scale=.5\nbig half scale=6\nwith_lid box + box 30,0 red=blue turn=90\n");
    ASSERT_EQ(Make(), "");
    auto box = MiddleRow("box");
    auto big = MiddleRow("big");
    // The 8 pixels don't grow with the scale: a box row of 88 would need a big row of 3 * 80 + 8 =
    // 248.
    EXPECT_EQ(big.size() - 8, 3 * (box.size() - 8)) << "but for the room of the outline";
    EXPECT_EQ(OutlineWidth(box), 10) << "5 pixels";
    EXPECT_EQ(OutlineWidth(big), OutlineWidth(box));
    auto red = box[box.size() / 2];
    auto green = big[big.size() / 2];
    EXPECT_TRUE(red.r > red.g && green.g > green.r);
    EXPECT_EQ(MiddleRow("with_lid").size(), box.size()) << "it grows upwards alone";

    // Pictures that content doesn't need any more are deleted. Pictures that were drawn before come from the cache.
    Write("boxes.recipes", "half box red=green scale=.5\nother half scale=6\n");
    auto drawn = [&] { return std::distance(fs::directory_iterator(folder / "cache/toy-town"), {}); };
    auto before = drawn();
    ASSERT_EQ(Make(), "");
    EXPECT_EQ(drawn(), before);
    EXPECT_TRUE(MiddleRow("other") == big);
    EXPECT_FALSE(fs::exists(folder / "made/art/big@2x.pixels"));
}

TEST_F(MakeContent, ABuildThatWasStoppedLeavesNoOldPicture) {
    ASSERT_EQ(Make(), "");
    auto red = MiddleRow("box");
    auto svg = ReadFile(folder / "content/art/box.svg");
    Write("box.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 60 40">
        <circle class="green" cx="30" cy="20" r="9"/></svg>)");
    // The shell that runs this line kills its parent, the tool, in the middle of the build. The
    // echo comes first, so that Make finds a message beside the failure.
    Write("../sounds/pop.sox", "synth 1; echo stopped >&2; kill -9 $PPID");
    EXPECT_TRUE(Make().starts_with("stopped"));
    EXPECT_FALSE(MiddleRow("box") == red) << "it was drawn before the end";
    // The source is again what the first run drew, while the output folder still holds the green
    // picture. The tool must notice that and replace it.
    Write("box.svg", svg);
    fs::remove(folder / "content/sounds/pop.sox");
    ASSERT_EQ(Make(), "");
    EXPECT_TRUE(MiddleRow("box") == red);
    auto size = PictureHeader::Read(folder / "made/art/box@2x.pixels")->pngSize;
    EXPECT_EQ(ReadFile(folder / "made/art.sizes"), std::to_string(size) + " art/box@2x.pixels\n");
}

TEST_F(MakeContent, AMistakeIsNamedWithItsPlace) {
    for (auto [line, complaint] : {std::pair("a bok", "there is no picture bok"),
                                   {"a box blue=red", "nothing in it is blue"},
                                   {"a box + box", "box needs its place"},
                                   {"a a", "a is made of itself"},
                                   {"a box red=blu", "the palette has no colour blu"},
                                   {"a box + #stra yellow 9,9", "there is no shape #stra"},
                                   {"a box scale=x", "is no number"}}) {
        Write("boxes.recipes", line);
        auto errors = Make();
        // The message must repeat the whole faulty line after the file name, as in "boxes.recipes:
        // a bok: ".
        EXPECT_NE(errors.find("boxes.recipes: " + std::string(line) + ": "), errors.npos) << errors;
        EXPECT_NE(errors.find(complaint), errors.npos) << errors;
        EXPECT_FALSE(MiddleRow("box").empty()) << "the rest is made";
    }
}

}  // namespace
