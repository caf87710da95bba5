/*
 * Checks text in two ways: a TextMesh is drawn and looked at by colour, and TextLayout is measured
 * without a scene. Full block characters fill their cells, so a colour at a point tells which
 * character, if any, stands there.
 */
#include "drawing.h"
#include "engine/draw/text_mesh.h"
#include "engine/scene/content.h"

namespace {

using TextTest = DrawTest;

TEST_F(TextTest, StandsAtItsAnchorInItsColours) {
    auto text = Content::Build(R"({"name": "sign", "TextMesh": {"text": "██", "fontSize": 64, "color": "#00ff00"}})")
                    ->Get<TextMesh>();
    EXPECT_NEAR(text->GetBounds().Size().y, 1, 1e-5f) << "a line of size 64 is one unit high";
    EXPECT_EQ(text->GetBounds().center, Vector3());
    // Two blocks are centred on the origin, so x = 0.3 lies in the right one and x = -0.3 in the
    // left.
    EXPECT_EQ(DrawnColor({0.3f, 0}), "#00ff00");
    text->SetText("█<color=#ff0000>█</color>");
    EXPECT_EQ(DrawnColor({-0.3f, 0}), "#00ff00");
    EXPECT_EQ(DrawnColor({0.3f, 0}), "#ff0000");
    text->SetText("█<color=red>█</color>");
    // A colour name stands for a softer shade than the pure #ff0000 written in digits.
    EXPECT_EQ(DrawnColor({0.3f, 0}), "#c03030");
    text->SetText("█\n");
    // The line break opens an empty second line, and the pair is centred: the block moves up half
    // a line.
    EXPECT_EQ(DrawnColor({0, 0.5f}), "#00ff00");
    EXPECT_EQ(DrawnColor({0, -0.5f}), "#000000");
    text->SetText("");
    EXPECT_EQ(DrawnColor(), "#000000");
}

TEST(Text, IsBrokenIntoLines) {
    // Gives the width and the number of lines, which is the height divided by the height of one
    // line.
    auto measure = [](std::string_view text, float width, bool rich = true) {
        TextStyle style;
        style.width = width;
        style.richText = rich;
        auto size = TextLayout(text, style).Size();
        return std::pair(size.x, int(std::lround(size.y / Font::BuiltIn()->LineHeight())));
    };
    struct {
        const char* text;
        float width;
        int lines;
    } rows[] = {{"", 0, 1},           {"one two", 0, 1},     {"one two", 3, 2},
                {"one\ntwo\n", 0, 3}, {"endlessword", 3, 3}, {"a b c d e f", 2, 3},
                {"\xff\xc3", 0, 1}};
    for (auto& row : rows) EXPECT_EQ(measure(row.text, row.width).second, row.lines) << row.text;
    EXPECT_EQ(measure("<b>bold</b>", 0).first, measure("<b>bold</b><i></i>", 0).first);
    EXPECT_GT(measure("<b>bold</b>", 0).first, measure("bold", 0).first);
    // With rich text off, the tags are shown too: 11 characters instead of 4.
    EXPECT_GT(measure("<b>bold</b>", 0, false).first, measure("<b>bold</b>", 0).first * 1.5f);
    EXPECT_GT(measure("1 < 2 </b>", 0).first, measure("1 < 2", 0).first) << "what is no tag is text";
}

}  // namespace
