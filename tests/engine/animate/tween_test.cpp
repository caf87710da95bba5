#include "engine/animate/tween.h"

#include <gtest/gtest.h>

#include "engine/scene/frame.h"

namespace {

class Mover : public Component, public IColored {
    COMPONENT(Mover, Component)
    std::string story;
    Color color = kWhite;
    Color GetColor() const override { return color; }
    void SetColor(Color to) override { color = to; }

    void Landed() { story += "landed "; }
    void Carry(Mover* mover) { story += mover ? "carry " + mover->gameObject->name + " " : "carry nobody "; }
    void Count(int number) { story += std::to_string(number) + " "; }
    void Point(Vector3 target) { story += "at " + std::to_string(int(target.x)) + " "; }
    Routine YRest(int frames) {
        while (frames--) co_await NextFrame();
        story += "rested ";
    }

    Routine YWait() {
        co_await Tween::MoveTo(this, {1, 0}, 0.1f);
        story += "waited ";
    }
};
DESCRIBE(Mover);
METHODS(Mover, Count, YRest);

struct TweenTest : testing::Test {
    Mover* mover = GameObject::Create("mover")->Add<Mover>();
    Transform* place = mover->transform;
    std::string Tell() { return std::exchange(mover->story, ""); }
    float X() { return place->Position().x; }
};

TEST_F(TweenTest, RunsItsTimeAndLandsExactly) {
    place->SetPosition({1, 5, 7});
    auto tween = Tween::MoveTo(mover, {2, 8}, 0.1f).Ease(Ease::Linear).Then(mover, &Mover::Landed);
    EXPECT_EQ(X(), 1) << "it begins after the frame's updates";
    place->SetPosition({0, 5, 7});
    Frame::Advance();
    EXPECT_FLOAT_EQ(X(), 2 / 3.f);
    Frame::Advance();
    EXPECT_EQ(Tell(), "");
    EXPECT_TRUE(tween);
    Frame::Advance();
    EXPECT_EQ(place->Position(), Vector3(2, 8, 7));
    EXPECT_EQ(Tell(), "landed ");
    EXPECT_FALSE(tween);

    // A tween without duration, or with a speed but no way to go, ends at once.
    Tween::MoveTo(mover, OnlyX(9), 0).Then(mover, &Mover::Landed);
    Frame::Advance();
    EXPECT_EQ(place->Position(), Vector3(9, 8, 7));
    Tween::MoveTo(mover, OnlyX(9)).Speed(2).AtStart(mover, "Count", 1).Then(mover, "Count", 2);
    Frame::Advance();
    EXPECT_EQ(Tell(), "landed 1 2 ");
    Tween::MoveTo(mover, OnlyX(10)).Speed(10).Ease(Ease::Linear);
    Frame::Advance();
    EXPECT_FLOAT_EQ(X(), 9 + 1 / 3.f);
}

TEST_F(TweenTest, ANewOneTakesOverWhenItsDelayIsOver) {
    Tween::MoveTo(mover, {10, 0}, 1).Ease(Ease::Linear).Then(mover, "Count", 1);
    Tween::ScaleTo(mover, {2, 2}, 0.3f).Then(mover, "Count", 2);
    Tween::MoveTo(mover, {0, 0}, 0.1f)
        .Ease(Ease::Linear)
        .Delay(0.5f)
        .AtStart(mover, "Count", 3)
        .Then(mover, "Count", 4);
    Frame::Advance(15);
    EXPECT_FLOAT_EQ(X(), 5);
    EXPECT_EQ(Tell(), "2 ") << "another kind runs beside it";
    Frame::Advance(3);
    EXPECT_EQ(X(), 0);
    Frame::Advance(30);
    EXPECT_EQ(Tell(), "3 4 ") << "the replaced one never tells its end";
    EXPECT_EQ(X(), 0);
}

TEST_F(TweenTest, TheSameRequestAgainChangesNothing) {
    for (int frame = 0; frame < 30; ++frame) {
        Tween::RotateBy(mover, 0.25f, 0.1f).Ease(Ease::Linear);
        Frame::Advance();
    }
    EXPECT_NEAR(Repeat(place->LocalEuler().z, 360), 180, 0.01f) << "ten steady quarter turns";
    auto askInEachFrame = [&](auto... end) {
        place->SetPosition({});
        for (int frame = 0; frame < 6; ++frame) {
            Tween::MoveTo(mover, {6, 0}).Speed(30).Ease(Ease::Linear).Then(mover, end...);
            Frame::Advance();
        }
        return Tell();
    };
    EXPECT_EQ(askInEachFrame(&Mover::Landed), "landed ");
    EXPECT_EQ(askInEachFrame(&Mover::Carry, mover), "carry mover ");
    EXPECT_EQ(askInEachFrame("Count", 3), "3 ");

    // A request with another end, or with another argument for the end, replaces the running tween.
    auto begin = [&](auto... end) {
        Tween::MoveTo(mover, {9, 0}, 0.2f).Then(mover, end...);
        Frame::Advance(2);
    };
    begin(&Mover::Landed);
    begin(&Mover::Count, 1);
    begin(&Mover::Count, 2);
    begin("Count", 3);
    begin("Count", 4);
    begin(&Mover::Point, Vector3(5, 0));
    begin(&Mover::Point, Vector3(6, 0));
    Frame::Advance(9);
    EXPECT_EQ(Tell(), "at 6 ");
    begin([&] { mover->story += "a "; });
    begin([&] { mover->story += "b "; });
    Frame::Advance(9);
    EXPECT_EQ(Tell(), "b ");
    float firstValue = 0, secondValue = 0;
    Tween::Value(mover, 0, 1, 0.1f, [&](float v) { firstValue = v; });
    Frame::Advance();
    Tween::Value(mover, 0, 1, 0.1f, [&](float v) { secondValue = v; });
    Frame::Advance(4);
    EXPECT_LT(firstValue, 1);
    EXPECT_EQ(secondValue, 1);
}

TEST_F(TweenTest, TurnsTheShortWayUnlessToldOtherwise) {
    place->SetEuler({0, 0, 350});
    Tween::RotateTo(mover, 20, 0.1f).Ease(Ease::Linear);
    Frame::Advance();
    EXPECT_NEAR(place->Euler().z, 0, 0.01f);
    Frame::Advance(2);
    EXPECT_EQ(place->Euler().z, 20);
    Tween::RotateTo(mover, 335, 0.1f);
    Frame::Advance(3);
    EXPECT_EQ(place->Euler().z, 335);

    place->SetEuler({});
    Tween::RotateTo(mover, -3240).Speed(180).Ease(Ease::Linear).FullWay();
    Frame::Advance(15);
    EXPECT_NEAR(place->Euler().z, 270, 0.01f);
    Frame::Advance(18 * 30 - 16);
    EXPECT_NEAR(place->Euler().z, 6, 0.01f);
    Frame::Advance();
    EXPECT_EQ(place->Euler().z, 0);
}

TEST_F(TweenTest, LoopsUntilStopped) {
    auto swing =
        Tween::MoveTo(mover, {1, 0}, 0.1f).Ease(Ease::Linear).PingPong().Named("swing").Then(mover, &Mover::Landed);
    Frame::Advance(3);
    EXPECT_EQ(X(), 1);
    Frame::Advance(3);
    EXPECT_EQ(X(), 0);
    EXPECT_EQ(Tell(), "landed landed ") << "every swing counts";
    Tween::Stop(mover, "wheel");
    Tween::Stop(mover, TweenKind::Rotate);
    EXPECT_TRUE(swing);
    Frame::Advance(2);
    Tween::StopNamed("swing");
    Frame::Advance(9);
    EXPECT_FLOAT_EQ(X(), 2 / 3.f);
    EXPECT_EQ(Tell(), "");

    Tween::MoveFrom(mover, OnlyX(5), 0.1f).Ease(Ease::Linear).Loop();
    Frame::Advance(3);
    EXPECT_FLOAT_EQ(X(), 2 / 3.f);
    Frame::Advance();
    EXPECT_GT(X(), 3);
}

TEST_F(TweenTest, RestsWhileItsObjectIsOff) {
    Tween::MoveTo(mover, {1, 0}, 0.2f).Ease(Ease::Linear).Then(mover, &Mover::Landed);
    Frame::Advance(3);
    mover->gameObject->SetActive(false);
    Frame::Advance(30);
    EXPECT_FLOAT_EQ(X(), 0.5f);
    mover->gameObject->SetActive(true);
    Tween::Pause(mover);
    Frame::Advance(30);
    EXPECT_EQ(Tell(), "");
    Tween::Resume(mover);
    Frame::Advance(3);
    EXPECT_EQ(Tell(), "landed ");
}

TEST_F(TweenTest, HaltsWithTheClock) {
    Tween::MoveTo(mover, {1, 0}, 0.2f).Ease(Ease::Linear);
    Tween::ScaleTo(mover, {2, 2}, 0.2f).Unscaled();
    mover->After(0.2f, &Mover::Landed);
    mover->StartRoutine(mover->YRest(4));
    Frame::Advance();
    double now = Time::Now();
    Time::SetStopped(true);
    Frame::Advance(9);
    EXPECT_FLOAT_EQ(X(), 1 / 6.f);
    EXPECT_EQ(place->LocalScale().x, 2);
    EXPECT_EQ(Time::Now(), now);
    EXPECT_EQ(Tell(), "rested ") << "frames go on";
    Time::SetStopped(false);
    Frame::Advance(5);
    EXPECT_EQ(X(), 1);
    EXPECT_EQ(Tell(), "landed ");
}

TEST_F(TweenTest, CallsWhoeverIsStillThere) {
    auto* passenger = GameObject::Create("passenger")->Add<Mover>();
    auto* helper = GameObject::Create("helper")->Add<Mover>();
    Tween::MoveTo(mover, {1, 0}, 0.1f).AtStart(mover, &Mover::Carry, passenger).Then(mover, &Mover::Carry, passenger);
    Tween::ScaleTo(mover, {1, 2}, 0.1f).Then(helper, &Mover::Landed);
    Tween::RotateTo(mover, 1, 0.1f).Then(mover, &Mover::YRest, 2);
    Frame::Advance();
    EXPECT_EQ(Tell(), "carry passenger ");
    DestroyNow(passenger->gameObject);
    DestroyNow(helper->gameObject);
    Frame::Advance(2);
    EXPECT_EQ(Tell(), "carry nobody ");
    Frame::Advance(2);
    EXPECT_EQ(Tell(), "rested ");

    mover->StartRoutine(mover->YWait());
    Frame::Advance(3);
    EXPECT_EQ(Tell(), "");
    Frame::Advance();
    EXPECT_EQ(Tell(), "waited ");

    // At its end, a tween may begin the same tween again.
    int laps = 0;
    std::function<void()> lap = [&] {
        if (++laps < 4) Tween::MoveBy(mover, OnlyX(1), 0.1f).Then(lap);
    };
    lap();
    Frame::Advance(9);
    EXPECT_EQ(laps, 4);
    EXPECT_FLOAT_EQ(X(), 4);
}

// The mover's place as it is drawn in the frame.
struct Seen {
    Vector3 place, euler, scale;
} seen;
Ref<Transform> watched;
const AtFrame watch(Frame::DrawPicture, [] {
    if (watched) seen = {watched->Position(), watched->LocalEuler(), watched->LocalScale()};
});

TEST_F(TweenTest, PunchesAndShakesAreForTheEyeAlone) {
    watched = place;
    place->SetLocalScale({1.1f, 1.3f, 1});
    for (int tap = 0; tap < 5; ++tap) {
        Tween::PunchScale(mover, {0.4f + tap * 0.1f, 0.4f, 0}, 0.3f);
        Frame::Advance(2);
        EXPECT_GT(seen.scale.x, 1.2f);
        EXPECT_EQ(place->LocalScale(), Vector3(1.1f, 1.3f, 1));
    }
    Tween::ShakeRotation(mover, {0, 0, 8}, 0.3f).Loop();
    Frame::Advance(20);
    EXPECT_EQ(seen.scale, Vector3(1.1f, 1.3f, 1));
    EXPECT_NE(seen.euler.z, 0);
    EXPECT_EQ(place->LocalEuler().z, 0);
    Tween::Stop(mover);
    Frame::Advance();
    EXPECT_EQ(seen.euler.z, 0);

    // A shaking thing shakes around its new place when somebody sets it there, or another tween moves it there.
    Tween::ShakePosition(mover, {1, 1, 0}).Loop();
    Frame::Advance();
    place->SetPosition({50, 0, 0});
    Frame::Advance();
    EXPECT_NE(seen.place, place->Position());
    EXPECT_LT(Distance(seen.place, Vector3(50, 0, 0)), 2);
    Tween::MoveTo(mover, {3, 4}, 0.2f);
    Frame::Advance(20);
    EXPECT_EQ(place->Position(), Vector3(3, 4, 0));
}

TEST_F(TweenTest, FadesWhatIsBelowAndRunsValues) {
    auto* child = GameObject::Create("child", place)->Add<Mover>();
    mover->color = {1, 0, 0, 1};
    child->color = {0, 1, 0, 0.5f};
    Tween::FadeTo(mover, 0, 0.1f).Ease(Ease::Linear);
    Frame::Advance();
    EXPECT_FLOAT_EQ(child->color.a, 1 / 3.f);
    Frame::Advance(2);
    EXPECT_EQ(mover->color, Color(1, 0, 0, 0));
    EXPECT_EQ(child->color, Color(0, 1, 0, 0));
    float value = 0;
    Tween::Value(mover, 10, 20, 0.1f, [&](float v) { value = v; }).Ease(Ease::Linear);
    Frame::Advance();
    EXPECT_FLOAT_EQ(value, 10 + 10 / 3.f);
    Frame::Advance(2);
    EXPECT_EQ(value, 20);
}

TEST(EaseTest, EveryKindJoinsItsEnds) {
    for (auto& [name, number] : EnumNames<Ease>::All()) {
        auto ease = Ease(number);
        EXPECT_EQ(Eased(ease, 0), 0) << name;
        EXPECT_EQ(Eased(ease, 1), 1) << name;
        EXPECT_NEAR(Eased(ease, 0.001f), 0, 0.05f) << name;
        EXPECT_NEAR(Eased(ease, 0.999f), 1, 0.05f) << name;
        EXPECT_TRUE(!name.starts_with("InOut") || std::abs(Eased(ease, 0.4f) + Eased(ease, 0.6f) - 1) < 1e-5f) << name;
    }
    EXPECT_FLOAT_EQ(Eased(Ease::OutQuad, 0.5f), 0.75f);
    EXPECT_NEAR(Eased(Ease::OutExpo, 0.5f), 0.96875f, 1e-5f);
    EXPECT_GT(Eased(Ease::OutBack, 0.7f), 1);
}

}  // namespace
