/*
 * Checks in which order things are drawn and how little is drawn for it. Colours tell which of
 * several overlapping squares is on top, while the difference between two readings of
 * Painter::DrawCalls tells how much work a frame took. Frame::Advance may skip or limit the
 * drawing when little has changed, whereas Camera::Render draws the whole picture, which serves as
 * the measure for the partial one.
 */
#include <random>

#include "drawing.h"
#include "engine/device/touch.h"
#include "engine/draw/painter.h"

namespace {

using OrderTest = DrawTest;

TEST_F(OrderTest, LayerThenOrderThenDepthThenHierarchy) {
    auto* first = Put(kRed32);
    auto* second = Put(kGreen32);
    EXPECT_EQ(DrawnColor(), "#00ff00") << "later in the hierarchy";
    // An index beyond the last sibling puts it at the end.
    first->transform->SetSiblingIndex(5);
    EXPECT_EQ(DrawnColor(), "#ff0000");
    second->transform->SetLocalPosition({0, 0, -1});
    EXPECT_EQ(DrawnColor(), "#00ff00") << "nearer";
    first->SetSortingOrder(32767);
    EXPECT_EQ(DrawnColor(), "#ff0000") << "a higher order";
    // It counts as 32767, the same as the first square's order. The tie falls to depth, where this
    // square is nearer with z = -1.
    second->SetSortingOrder(2147483647);
    EXPECT_EQ(DrawnColor(), "#00ff00") << "orders beyond the last count as it";
    first->SetSortingLayer("S_INTERACTIVE");
    EXPECT_EQ(DrawnColor(), "#ff0000") << "a later layer";
    second->SetSortingLayer("S_DRAGGABLE");
    EXPECT_EQ(DrawnColor(), "#00ff00");
    second->SetSortingLayer("no such layer");
    // An unknown name falls back to layer 0.
    EXPECT_EQ(second->SortingLayer(), 0);
}

TEST_F(OrderTest, AGroupIsDrawnAsOne) {
    auto* low = GameObject::Create("low")->Add<SortingGroup>();
    auto* high = GameObject::Create("high")->Add<SortingGroup>();
    high->SetSortingOrder(1);
    auto* inLow = Put(kRed32, {}, low->transform);
    // This order counts only within its group. Outside, the groups are compared, 0 against 1, so
    // green wins over 1000.
    inLow->SetSortingOrder(1000);
    Put(kGreen32, {}, high->transform);
    EXPECT_EQ(DrawnColor(), "#00ff00");

    auto* inner = GameObject::Create("inner", high->transform)->Add<SortingGroup>();
    inner->SetSortingOrder(-1);
    // The inner group stands at -1 among the members of the outer one, below the green square at
    // 0, however high its own members are.
    Put(kBlue32, {}, inner->transform)->SetSortingOrder(1000);
    EXPECT_EQ(DrawnColor(), "#00ff00") << "a group within a group stands at its own place there";
    // Red and blue now share the inner group with order 1000 each, and the group itself is above
    // green.
    inLow->transform->SetParent(inner->transform);
    inner->SetSortingOrder(1);
    EXPECT_EQ(DrawnColor(), "#ff0000") << "equal orders: the later sibling";
    inLow->SetSortingOrder(999);
    EXPECT_EQ(DrawnColor(), "#0000ff");
    inner->SetEnabled(false);
    // Without the inner group, 1001, 1000 and 0 are compared directly in the outer one.
    inLow->SetSortingOrder(1001);
    EXPECT_EQ(DrawnColor(), "#ff0000") << "what was in it sorts among the outer group's";
    high->gameObject->SetActive(false);
    EXPECT_EQ(DrawnColor(), "#000000");
    high->gameObject->SetActive(true);
    EXPECT_EQ(DrawnColor(), "#ff0000");
    Destroy(high->gameObject);
    // A destroyed object is still drawn in the next frame and gone in the one after.
    EXPECT_EQ(DrawnColor(), "#ff0000");
    EXPECT_EQ(DrawnColor(), "#000000");
}

TEST_F(OrderTest, WhatRestsIsNotDrawnAgain) {
    auto* square = Put(kRed32);
    // The view ends at x = 5, so this square is far outside.
    auto* unseen = Put(kGreen32, {50, 0});
    EXPECT_EQ(DrawnColor(), "#ff0000");
    EXPECT_TRUE(square->IsVisible());
    EXPECT_FALSE(unseen->IsVisible());
    int calls = Painter::DrawCalls();
    Frame::Advance(3);
    EXPECT_EQ(Painter::DrawCalls(), calls);
    unseen->transform->SetPosition({60, 0});
    EXPECT_EQ(DrawnColor(), "#ff0000");
    EXPECT_EQ(Painter::DrawCalls(), calls) << "nobody sees it move";
    unseen->transform->SetPosition({1, 0});
    EXPECT_EQ(DrawnColor({1, 0}), "#00ff00");
    camera->transform->SetPosition({1, 0});
    Frame::Advance();
    EXPECT_EQ(ColorName(Screen::PixelAt({100, 50})), "#00ff00");
}

TEST_F(OrderTest, OnlyPartsAreDrawnAgainAndNothingLeavesATrace) {
    // The default seed gives the same sequence in each run, so a failure can be repeated.
    std::minstd_rand random;
    // Gives values from -size to just below size, in 1000 steps.
    auto any = [&](float size) { return size * (float(random() % 1000) / 500 - 1); };
    std::vector<SpriteRenderer*> squares;
    for (int i = 0; i < 40; ++i)
        squares.push_back(Put(i % 2 ? Color32{200, uint8_t(i * 6), 0, 120} : kBlue32, {any(5), any(2.5f)}));
    Frame::Advance(2);
    for (int frame = 0; frame < 100; ++frame) {
        auto* square = squares[random() % squares.size()];
        switch (random() % 6) {
            case 0: square->SetColor(Color(random() % 2, 1, 1, 0.7f)); break;
            case 4: square->SetValue("_Color", Color(1, 1, 1, float(random() % 2))); break;
            case 1: square->transform->SetLocalEuler({0, 0, any(180)}); break;
            case 2: square->gameObject->SetActive(!square->gameObject->ActiveSelf()); break;
            case 3: square->SetSortingOrder(int(random() % 5)); break;
            // Reaches beyond the view's 5 by 2.5 units, so squares also cross its edge and leave
            // it.
            default: square->transform->SetPosition({any(6), any(3)});
        }
        Frame::Advance();
    }
    auto present = Screen::Picture()->Pixels();
    // The picture so far was patched together over many frames. Half of the squares are
    // translucent, so a part drawn twice or not erased would differ from this full drawing.
    camera->Render();  // draws the whole picture anew
    EXPECT_TRUE(present == Screen::Picture()->Pixels());

    Frame::Advance();
    int calls = Painter::DrawCalls();
    auto* moving = squares.back()->transform;
    // The random steps may have left it inactive.
    moving->gameObject->SetActive(true);
    moving->SetPosition({});
    Frame::Advance();
    EXPECT_GT(Painter::DrawCalls(), calls);
    calls = Painter::DrawCalls();
    // 0.005 units are 0.1 pixels at 20 pixels per unit. The 0.02 below are 0.4 pixels from the
    // place last drawn, which is enough.
    moving->SetPosition({0.005f, 0});
    Frame::Advance();
    EXPECT_EQ(Painter::DrawCalls(), calls) << "a tenth of a pixel is no movement";
    moving->SetPosition({0.02f, 0});
    Frame::Advance();
    EXPECT_GT(Painter::DrawCalls(), calls) << "but some of them are";
}

TEST_F(OrderTest, DrawsEverySecondFrameWhileIdle) {
    auto* square = Put(kRed32);
    auto picturesOfTen = [&] {
        int drawn = 0;
        for (int i = 1; i <= 10; ++i) {
            int before = Painter::DrawCalls();
            // Each step is 0.3 units or 6 pixels, so every frame has a reason to draw. Frames
            // without a picture are skipped ones.
            square->transform->SetPosition({i * 0.3f, 0});
            Frame::Advance();
            drawn += Painter::DrawCalls() > before;
        }
        return drawn;
    };
    EXPECT_EQ(picturesOfTen(), 10);
    // Long enough without a touch to count as idle. The press further down brings back the full
    // rate at once.
    Frame::Advance(300);
    EXPECT_EQ(picturesOfTen(), 5);
    EXPECT_EQ(DrawnColor({3, 0}), "#ff0000");
    Input::Press(0, {1, 1});
    EXPECT_EQ(picturesOfTen(), 10);
}

TEST_F(OrderTest, WhatIsHiddenByACoverIsNotDrawn) {
    auto calls = [](SpriteRenderer* changed, Color color) {
        int before = Painter::DrawCalls();
        changed->SetColor(color);
        Frame::Advance();
        return Painter::DrawCalls() - before;
    };
    for (auto color : {kBlue32, Color32{255, 255, 255, 255}, kRed32}) Put(color);
    auto* cover = Put(kGreen32);
    cover->transform->SetLocalScale({100, 100, 1});
    Frame::Advance();  // now the cover is known to be opaque
    // The tint lowers only blue, which the green square lacks. That causes a new drawing but
    // leaves the colour as it is, and the single call is the cover's alone.
    EXPECT_EQ(calls(cover, {1, 1, 0.9f, 1}), 1);
    EXPECT_EQ(DrawnColor(), "#00ff00");
    // A fully clear cover isn't drawn either: the one call holds the three squares below, whose
    // three textures fit together.
    EXPECT_EQ(calls(cover, kWhite.WithAlpha(0)), 1);
    EXPECT_EQ(DrawnColor(), "#ff0000") << "through a clear one";
    // Now all four are seen, and four textures need two calls.
    EXPECT_EQ(calls(cover, kWhite.WithAlpha(0.5f)), 2);
    cover->SetColor(kWhite);
    // The cover is 100 units wide, so its left edge is now at x = 1.
    cover->transform->SetPosition({51, 0});
    EXPECT_EQ(DrawnColor(), "#ff0000") << "beside it";
}

TEST_F(OrderTest, DrawsThreeTexturesTogether) {
    std::vector<Ref<Sprite>> squares;
    for (auto color : {kRed32, kGreen32, kBlue32, Color32{255, 255, 255, 255}}) squares.push_back(Square(color));
    // The square's own sprite is replaced, so that squares of one colour share a texture.
    auto put = [&](int which, Vector2 place) { Put(kBlue32, place)->SetSprite(squares[which]); };
    auto calls = [&] {
        int before = Painter::DrawCalls();
        camera->Render();
        return Painter::DrawCalls() - before;
    };
    for (float y : {0.f, 2.f})
        for (int i = 0; i < 4; ++i) put(i, {i * 1.5f - 4, y});
    Frame::Advance();
    // Taken strictly in order, three textures at a time, these eight squares would need three
    // calls. Two are enough because none overlaps another and equal textures can be gathered.
    EXPECT_EQ(calls(), 2);
    // Gathering must stop where squares overlap. Blue covers y from 0 to 1 and green from 0.5 to
    // 1.5, so white, blue and green each show in a strip of their own, at the price of one more
    // call.
    put(2, {0.5f, 0.5f});  // over a white square
    put(1, {0.5f, 1});     // over the one before
    EXPECT_EQ(DrawnColor({0.5f, -0.2f}), "#ffffff");
    EXPECT_EQ(DrawnColor({0.5f, 0.3f}), "#0000ff");
    EXPECT_EQ(DrawnColor({0.5f, 0.8f}), "#00ff00");
    EXPECT_EQ(calls(), 3);
}

}  // namespace
