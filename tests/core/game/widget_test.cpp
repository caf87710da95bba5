/*
 * Taps and presses interface widgets at points on a simulated screen and checks the state they end
 * in. The fixture builds an object from a JSON text that names the component under test, and
 * simulated frames stand for the time a finger rests. The last test builds whole interfaces
 * instead, and hides and shows them through one shared list.
 */
#include "core/game/camera_effects.h"
#include "core/game/long_press_button.h"
#include "core/game/values_enumerator.h"
#include "engine/ui/widgets.h"

namespace {

struct GameWidgetTest : WidgetTest {
    Ref<KTBehaviour> Button(const char* component) {
        return Put<KTBehaviour>(
            std::string(R"({"name": "button", "Image": {}, "RectTransform": {"sizeDelta": [100, 20]}, ")") + component +
            R"(": {}})");
    }
};

TEST_F(GameWidgetTest, AnEnumeratorGoesRound) {
    Ref<KTValuesEnumerator> values = As<KTValuesEnumerator>(Button("KTValuesEnumerator"));
    Tap({145, 50});
    EXPECT_EQ(values->GetCurrentIndex(), 0) << "there is one value at first";
    values->SetLenght(3);
    // The right end steps forward and the left end back, both wrapping: 0, 1, 2, 0 and then back
    // to 2. The tap in the middle changes nothing, so the index stays 2.
    const std::pair<float, int> taps[] = {{145, 1}, {145, 2}, {145, 0}, {55, 2}, {100, 2}};
    for (auto [x, index] : taps) {
        Tap({x, 50});
        EXPECT_EQ(values->GetCurrentIndex(), index) << "after a tap at " << x;
    }
    // The index was 2, which no longer exists among two values, so it falls to the last one, 1.
    values->SetLenght(2);
    EXPECT_EQ(values->GetCurrentIndex(), 1);
}

struct Counter : Component {
    COMPONENT(Counter, Component)
    void Count() { ++count; }
    int count = 0;
};
DESCRIBE(Counter);

TEST_F(GameWidgetTest, ALongPressIsToldOnce) {
    Ref<LongPressButton> button = As<LongPressButton>(Button("LongPressButton"));
    auto* longs = button->gameObject->Add<Counter>();
    auto* ups = button->gameObject->Add<Counter>();
    longs->Listen(button->onLongPress, &Counter::Count);
    ups->Listen(button->onPointerUp, &Counter::Count);
    Press({100, 50});
    // Fifteen frames fill about half the progress, so the 60 frames further down are well past a
    // whole long press.
    Frame::Advance(15);
    EXPECT_NEAR(button->GetProgress(), 0.5f, 0.04f);
    Lift();
    EXPECT_EQ(longs->count, 0);
    Press({100, 50});
    Frame::Advance(60);
    EXPECT_EQ(longs->count, 1);
    Move({100, 90});
    Lift();
    EXPECT_EQ(ups->count, 2) << "sliding off was its end";
    Press({100, 50});
    button->gameObject->SetActive(false);
    Lift();
    Frame::Advance(60);
    button->gameObject->SetActive(true);
    Frame::Advance();
    EXPECT_EQ(longs->count, 1) << "it disappeared below the finger";
}

TEST_F(GameWidgetTest, WhatNeedsTheScreenHidesTheInterfaceAndGivesItBack) {
    auto* menu = Build(R"({"name": "menu", "Canvas": {}, "KTUserInterface": {}})");
    auto* hint = Build(R"({"name": "hint", "KTUserInterface": {}})");
    auto* off = Build(R"({"name": "off", "KTUserInterface": {}})");
    off->SetActive(false);
    List<Ref<KTUserInterface>> hidden;
    // The second call finds everything hidden already. One Show must still restore it all, but not
    // wake what was off before.
    for (int finger = 0; finger < 2; ++finger) KTUserInterface::HideOthers(hidden);
    EXPECT_FALSE(menu->Get<Canvas>()->Enabled());
    EXPECT_TRUE(menu->ActiveSelf()) << "a canvas goes on unseen";
    EXPECT_FALSE(hint->ActiveSelf());
    KTUserInterface::Show(hidden);
    EXPECT_TRUE(menu->Get<Canvas>()->Enabled());
    EXPECT_TRUE(hint->ActiveSelf());
    EXPECT_FALSE(off->ActiveSelf());
}

}  // namespace
