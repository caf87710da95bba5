/*
 * Checks where widgets end up and how they are drawn on a canvas of 200 by 100 units. The tests
 * build widgets from JSON, change them through engine calls, let frames pass where layouts or
 * tweens need them, and compare either rectangles that Tell turns into text or the colors of
 * single drawn pixels. Positions in the JSON count from the parent's anchor, while DrawnPixel and
 * FrontGraphicAt take screen pixels from the lower left, so the middle of the canvas is pixel
 * (100, 50).
 */
#include "engine/animate/tween.h"
#include "engine/device/device.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/text.h"
#include "widgets.h"

namespace {

struct CanvasTest : WidgetTest {};

// Rounding keeps small float errors out of the comparison. A space follows each number, the last
// one included, so expected strings must end with a space as well.
std::string Tell(Rect rect) {
    std::string told;
    for (float number : {rect.x, rect.y, rect.width, rect.height}) told += std::to_string(std::lround(number)) + " ";
    return told;
}

TEST_F(CanvasTest, RectanglesHangOnTheirParents) {
    auto parent = Put(R"({"name": "panel", "at": [10, 0], "RectTransform": {"sizeDelta": [60, 40]}})");
    struct Row {
        const char *fields, *area;  // the area around the middle of a parent of 60 x 40, and of 80 x 60 units
        const char* larger;
    };
    // A named anchor sets the pivot too: UpperRight puts the child's own upper right corner at
    // (30, 20), so 10 x 20 units start at (20, 0). Stretch adds sizeDelta to the parent's size, 60
    // - 10 = 50. In the last row the anchors span the left half of the upper edge, which makes the
    // width 30 and then 40.
    for (auto& [fields, area, larger] :
         {Row{R"({"sizeDelta": [10, 20]})", "-5 -10 10 20 ", "-5 -10 10 20 "},
          Row{R"({"sizeDelta": [10, 20], "anchor": "UpperRight"})", "20 0 10 20 ", "30 10 10 20 "},
          Row{R"({"sizeDelta": [10, 20], "anchor": "LowerLeft"})", "-30 -20 10 20 ", "-40 -30 10 20 "},
          Row{R"({"sizeDelta": [-10, 0], "anchor": "Stretch"})", "-25 -20 50 40 ", "-35 -30 70 60 "},
          Row{R"({"sizeDelta": [0, 10], "anchorMin": [0, 1], "anchorMax": [0.5, 1], "pivot": [0, 0]})", "-30 20 30 10 ",
              "-40 30 40 10 "}}) {
        // The row before left the parent at 80 x 60.
        parent->SetSizeDelta({60, 40});
        auto child =
            Build(R"({"name": "child", "RectTransform": )" + std::string(fields) + "}", parent)->Get<RectTransform>();
        // GetRect is relative to the child's pivot and LocalPosition to the parent's, which is its
        // middle here, so their sum is the lower left corner as seen from the middle of the
        // parent.
        auto place = [&] {
            Vector2 lower = child->GetRect().Min() + Vector2(child->LocalPosition());
            return Tell({lower.x, lower.y, child->Size().x, child->Size().y});
        };
        EXPECT_EQ(place(), area) << fields;
        parent->SetSizeDelta({80, 60});
        EXPECT_EQ(place(), larger) << fields;
        // The copy is made while the parent has its larger size, so it must take over the anchors
        // and offsets without applying the growth a second time.
        auto* copy = Instantiate(child.get(), parent);
        EXPECT_EQ(copy->WorldRect(), child->WorldRect()) << fields;
    }

    // After a move by its place in the world or in its parent, a widget keeps its new distance from its anchors.
    auto child = Build(R"({"name": "child", "at": [-5, -5], "RectTransform": {"anchor": "UpperRight"}})", parent)
                     ->Get<RectTransform>();
    // The loop left the parent at 80 x 60, so its upper right corner is at (40, 30), and "at"
    // counts from there.
    EXPECT_EQ(child->LocalPosition(), Vector3(35, 25));
    // Local makes the target a position in the parent, here its middle, which is (-40, -30) from
    // the anchor. Five frames are enough for the tween to end.
    Tween::MoveTo(child, {0, 0}, 0.1f).Local();
    Frame::Advance(5);
    EXPECT_EQ(child->AnchoredPosition(), Vector2(-40, -30));
    parent->SetSizeDelta({60, 40});
    // The corner is now at (30, 20), and the kept distance of (-40, -30) leads to (-10, -10).
    EXPECT_EQ(child->LocalPosition(), Vector3(-10, -10));
    child->SetParent(canvas->transform);
    // The panel is at x = 10 and the child at -10 within it, so it is at 0 on the canvas, whose
    // right edge, the new anchor, is at 100.
    EXPECT_NEAR(child->AnchoredPosition().x, 10 - 10 - 100, 0.01f) << "it stays where it was";

    auto* plain = GameObject::Create("plain", parent);
    auto* below = GameObject::Create("below", plain->transform);
    // An object that gets its RectTransform late must keep its position and its children. The
    // checks read plain->transform anew after Add, so they don't depend on the earlier transform
    // still being the current one.
    plain->transform->SetLocalPosition({3, 4});
    plain->Add<RectTransform>();
    EXPECT_EQ(plain->transform->LocalPosition(), Vector3(3, 4));
    EXPECT_EQ(below->transform->Parent(), plain->transform);
}

TEST_F(CanvasTest, CoversWhatItsCameraSees) {
    auto image = Put<Image>(R"({"name": "corner", "RectTransform": {"anchor": "UpperRight", "sizeDelta": [20, 20]},
                                "Image": {"color": "#ff0000"}})");
    // The image covers x from 180 to 200 and y from 80 to 100, so the first pixel is inside and
    // the second is on the background.
    EXPECT_EQ(DrawnPixel({195, 95}), "#ff0000");
    EXPECT_EQ(DrawnPixel({175, 95}), "#000000");
    camera->transform->SetPosition({100, 3});
    camera->orthographicSize = 10;
    EXPECT_EQ(DrawnPixel({195, 95}), "#ff0000") << "wherever that looks";
    // The canvas keeps its height of 100 units and takes its width from the shape of the screen,
    // so a square screen makes it 100 wide.
    Device::SetScreenSize({100, 100});
    Frame::Advance();
    EXPECT_EQ(static_cast<RectTransform*>(canvas->transform)->Size(), Vector2(100, 100));
    // The least width wins over the set height: 150 units across a square screen need 150 units of
    // height as well.
    canvas->leastWidth = 150;
    Frame::Advance();
    EXPECT_EQ(static_cast<RectTransform*>(canvas->transform)->Size(), Vector2(150, 150));
    canvas->leastWidth = 0;

    // Brings back the screen of 200 x 100 pixels, without which pixel (195, 95) would lie outside.
    Screen::OpenHidden({200, 100});
    // This switches off the component and not its object, so the image stays active in the
    // hierarchy and yet isn't drawn.
    canvas->SetEnabled(false);
    EXPECT_EQ(DrawnPixel({195, 95}), "#000000");
    EXPECT_TRUE(image->gameObject->ActiveInHierarchy());
    canvas->SetEnabled(true);
    EXPECT_EQ(DrawnPixel({195, 95}), "#ff0000");
    Tween::FadeTo(canvas, 0, 0.1f);
    Frame::Advance(5);
    EXPECT_EQ(DrawnPixel({195, 95}), "#000000");
}

TEST_F(CanvasTest, OneOnTheScreenIsInFrontAndInNoPhotograph) {
    // The base class is named because WidgetTest::Put hides its Put. The sprite's high sorting
    // order shows that the overlay doesn't compete with sprites by order.
    DrawTest::Put(kBlue32)->SetSortingOrder(30000);
    Build(R"({"name": "overlay", "Canvas": {"mode": "Screen", "height": 100}, "children": [
        {"name": "one", "RectTransform": {"sizeDelta": [10, 10]}, "Image": {"color": "#ff0000"}},
        {"name": "other", "at": [5, 0], "RectTransform": {"sizeDelta": [10, 10]}, "Image": {"color": "#00ff00"}}]})");
    // "one" covers x from 95 to 105 and "other" from 100 to 110, so 97 meets the first alone, 102
    // meets both, and 92 shows the sprite behind them.
    EXPECT_EQ(DrawnPixel({97, 50}), "#ff0000");
    EXPECT_EQ(DrawnPixel({102, 50}), "#00ff00") << "later siblings lie over earlier ones";
    EXPECT_EQ(DrawnPixel({92, 50}), "#0000ff");
    EXPECT_EQ(ColorName(camera->Photograph(200, 100)->PixelAt(97, 50)), "#0000ff");
    EXPECT_EQ(Canvas::FrontGraphicAt({102, 50})->gameObject->name, "other");
    auto* other = GameObject::Find("overlay/other")->transform;
    other->SetLocalScale({0, 0, 1});
    EXPECT_EQ(Canvas::FrontGraphicAt({102, 50})->gameObject->name, "one") << "what is shrunk to nothing is nowhere";
    EXPECT_EQ(Canvas::FrontGraphicAt({10, 50}), nullptr);
    other->SetLocalScale({1, 1, 1});
    auto* copy = Instantiate(GameObject::Find("overlay"));
    // The copy lies over the original, so half blue over red leaves about 127 of red, which is 7f
    // in hex. Drawn twice, it would leave about 64, and the name would not begin with 7.
    copy->transform->FindChild("one")->gameObject->Get<Image>()->SetColor({0, 0, 1, 0.5f});
    EXPECT_EQ(DrawnPixel({97, 50}).substr(0, 2), "#7") << "half red, half blue: each is drawn once";
}

TEST_F(CanvasTest, ImagesAreFilledAndStretched) {
    struct Row {
        const char* fields;
        std::string seen;  // nine points from the upper left to the lower right
    };
    std::vector<uint8_t> pixels;  // a red frame, 10 wide, around white
    for (int i = 0; i < 900; ++i) {
        // Integer division finds the third that a pixel is in: i = 435 has column 15 and row 14,
        // both in the middle third, so it is white.
        bool inner = i % 30 / 10 == 1 && i / 300 == 1;
        pixels.insert(pixels.end(), {255, uint8_t(inner ? 255 : 0), uint8_t(inner ? 255 : 0), 255});
    }
    auto frame =
        Sprite::Create(Texture2D::FromPixels(30, 30, pixels), {0, 0, 30, 30}, {0.5f, 0.5f}, 100, {10, 10, 10, 10});
    // The image covers x from 70 to 130 and y from 20 to 80. A horizontal fill of 0.6 reaches x =
    // 106, past the samples at 78 and 101 but not 124. Radial360 with origin 2 runs clockwise from
    // the top, and 0.45 of it is 162 degrees: the lower right sample at 135 degrees is in, the
    // lower middle one at about 178 is out.
    for (auto& [fields, seen] :
         {Row{R"({"type": "Simple"})", "rrr rwr rrr"}, Row{R"({"type": "Sliced"})", "rrr rwr rrr"},
          Row{R"({"type": "Sliced", "fillCenter": false})", "rrr r.r rrr"},
          Row{R"({"type": "Filled", "fillMethod": "Horizontal", "fillAmount": 0.6})", "rr. rw. rr."},
          Row{R"({"type": "Filled", "fillMethod": "Vertical", "fillOrigin": 1, "fillAmount": 0.3})", "rrr ... ..."},
          Row{R"({"type": "Filled", "fillMethod": "Radial360", "fillOrigin": 2, "fillAmount": 0.45})", ".rr .wr ..r"},
          Row{R"({"type": "Filled", "fillMethod": "Radial180", "fillAmount": 0.45})", "r.. r.. r.."},
          Row{R"({"type": "Filled", "fillMethod": "Radial90", "fillAmount": 0.45})", "rr. r.. ..."}}) {
        auto image = Put<Image>(R"({"name": "image", "RectTransform": {"sizeDelta": [60, 60]}, "Image": )" +
                                std::string(fields) + "}");
        image->SetSprite(frame);
        std::string told;
        for (int i = 0; i < 9; ++i) {
            // Samples lie at x = 78, 101, 124 and y = 72, 49, 26. The middle ones are one pixel
            // off the center, so that none falls on the line where a radial fill begins or ends.
            auto color = DrawnPixel({78.f + i % 3 * 23, 72.f - i / 3 * 23});
            told += std::string(i && i % 3 == 0 ? " " : "") + (color == "#ff0000"   ? 'r'
                                                               : color == "#ffffff" ? 'w'
                                                                                    : '.');
        }
        EXPECT_EQ(told, seen) << fields;
        // The next image takes the same place, and this one would show through its unfilled parts.
        DestroyNow(image->gameObject);
    }
}

TEST_F(CanvasTest, ARawImageShowsAPartOfATexture) {
    auto image = Put<RawImage>(R"({"name": "video", "RectTransform": {"anchor": "Stretch", "sizeDelta": [0, 0]},
                                   "RawImage": {"uvRect": [0.5, 0, 0.5, 1]}})");
    // The texture is one red pixel beside one green one. The uvRect starts at 0.5 and is 0.5 wide,
    // so it shows the green half alone.
    image->SetTexture(Texture2D::FromPixels(2, 1, {255, 0, 0, 255, 0, 255, 0, 255}));
    EXPECT_EQ(DrawnPixel({150, 50}), "#00ff00");
    EXPECT_EQ(image->GetRectTransform().Size(), Vector2(200, 100));
}

TEST_F(CanvasTest, TextKeepsWithinItsRectangle) {
    auto text = Put<Text>(R"({"name": "text", "RectTransform": {"sizeDelta": [80, 40]},
        "Text": {"text": "one two three four five six seven eight", "fontData": {"fontSize": 16}}})");
    EXPECT_LE(text->Layout().Size().x, 80);
    EXPECT_LE(text->Layout().Size().y, 40) << "lines without room are left out";
    // The preferred size counts the lines that were left out too, so it can exceed the rectangle.
    EXPECT_GT(text->PreferredSize().y, 60);
    auto data = text->GetFontData();
    data.verticalOverflow = FontData::VerticalWrap::Overflow;
    text->SetFontData(data);
    EXPECT_GT(text->Layout().Size().y, 60);
    // Best fit picks a font size between minSize and maxSize instead of the fixed 16: smaller for
    // the eight words, larger for the single one. A new text or a new rectangle must lead to a new
    // choice.
    data.bestFit = true;
    data.minSize = 1;
    data.maxSize = 100;
    text->SetFontData(data);
    EXPECT_LE(text->Layout().Size().y, 40);
    text->SetText("one");
    EXPECT_GT(text->Layout().Size().y, 30) << "a short one grows";
    text->GetRectTransform().SetSizeDelta({80, 20});
    EXPECT_LE(text->Layout().Size().y, 20);
}

TEST_F(CanvasTest, LayoutsPutWidgetsInOrder) {
    auto list = Put(R"({"name": "list", "RectTransform": {"sizeDelta": [50, 0]},
                        "VerticalLayoutGroup": {"spacing": 2, "fitHeight": true, "padding": {"top": 3, "left": 4}},
                        "children": [{"name": "a", "RectTransform": {"sizeDelta": [10, 10]}},
                         {"name": "grid", "RectTransform": {"sizeDelta": [32, 1]},
                          "GridLayoutGroup": {"cellSize": [10, 5], "spacing": [1, 1], "fitHeight": true},
                          "children": [{"name": "1", "RectTransform": {}}, {"name": "2", "RectTransform": {}},
                           {"name": "3", "RectTransform": {}}, {"name": "4", "RectTransform": {}}]},
                           {"name": "b", "RectTransform": {"sizeDelta": [10, 10]},
                            "LayoutElement": {"preferredHeight": 20}}]})");
    // Tells a widget's place from the list's upper left corner with y counted downwards, the way a
    // layout fills it. WorldCorners()[1] is the upper left corner.
    auto below = [&](const char* path) {
        auto rect = As<RectTransform>(list->FindChild(path));
        Vector3 corner = list->InverseTransformPoint(rect->WorldCorners()[1]);
        return Tell({corner.x - list->GetRect().x, list->GetRect().YMax() - corner.y, rect->Size().x, rect->Size().y});
    };
    Frame::Advance();
    // The padding puts "a" at 3, the grid follows at 3 + 10 + 2 = 15. Three cells fill its width
    // exactly, 10 + 1 + 10 + 1 + 10 = 32, so the fourth wraps and the height becomes 5 + 1 + 5 =
    // 11. Then "b" starts at 15 + 11 + 2 = 28, and its preferred height of 20 replaces its own 10,
    // which makes the list 48 high.
    EXPECT_EQ(below("a"), "4 3 10 10 ");
    EXPECT_EQ(below("grid"), "4 15 32 11 ");
    EXPECT_EQ(below("grid/2"), "15 15 10 5 ");
    EXPECT_EQ(below("grid/4"), "4 21 10 5 ");
    EXPECT_EQ(below("b"), "4 28 10 20 ");
    EXPECT_EQ(list->Size().y, 48);
    list->FindChild("a")->gameObject->SetActive(false);
    // A width of -1 states no preference, so "b" stays 10 wide. Without "a" the grid moves up to
    // 3, and "b" follows at 3 + 11 + 2 = 16.
    list->FindChild("b")->gameObject->Get<LayoutElement>()->SetPreferredSize(-1, 30);
    Frame::Advance();
    EXPECT_EQ(below("b"), "4 16 10 30 ");
    list->FindChild("b")->SetSiblingIndex(0);
    Frame::Advance();
    EXPECT_EQ(below("b"), "4 3 10 30 ");
}

}  // namespace
