/*
 * Checks the curves and gradients of a scene, first as values built in code and then as fields
 * read from JSON. The second half goes through Read, which wraps the given fields in an object
 * with one Curved component, so the short forms of writing a curve are tested together with the
 * component's description.
 */
#include "engine/scene/curve.h"

#include <gtest/gtest.h>

#include "engine/scene/content.h"

namespace {

class Curved : public Component {
    COMPONENT(Curved, Component)
    AnimationCurve curve;
    Gradient gradient;
};
DESCRIBE(Curved, curve, gradient);

Ref<Curved> Read(std::string fields) {
    return Content::Build(R"({"name": "c", "Curved": {)" + fields + "}}")->Get<Curved>();
}

TEST(CurveTest, FollowsItsKeys) {
    auto line = AnimationCurve::Linear(1, 10, 3, 20);
    auto ease = AnimationCurve::EaseInOut();
    EXPECT_FLOAT_EQ(line.Evaluate(2), 15);
    EXPECT_FLOAT_EQ(line.Evaluate(0), 10);
    EXPECT_FLOAT_EQ(line.Evaluate(9), 20);
    // The ease is 3t² - 2t³: at 0.25 that gives 0.1875 - 0.03125 = 0.15625.
    EXPECT_FLOAT_EQ(ease.Evaluate(0.25f), 0.15625f);
    EXPECT_FLOAT_EQ(AnimationCurve().Evaluate(1), 0);

    line.postWrapMode = WrapMode::Loop;
    line.preWrapMode = WrapMode::PingPong;
    // The keys span 1 to 3. Looping takes 3.5 back to 1.5, and the ping-pong mirrors 0.5 at 1 to
    // 1.5 as well, so both give 12.5. A loop in front would give 17.5.
    EXPECT_FLOAT_EQ(line.Evaluate(3.5f), 12.5f);
    EXPECT_FLOAT_EQ(line.Evaluate(0.5f), 12.5f);

    AnimationCurve steps{{{0, 1}, {1, 2}}};
    steps.keys[0].outTangent = INFINITY;
    EXPECT_FLOAT_EQ(steps.Evaluate(0.99f), 1);

    // A key without weights behaves like one with weights of one third.
    auto weighted = ease;
    weighted.keys[0].weightedMode = WeightedMode::Both;
    EXPECT_NEAR(weighted.Evaluate(0.25f), 0.15625f, 1e-5f);
    weighted.keys[0].outWeight = 0.9f;
    EXPECT_LT(weighted.Evaluate(0.25f), 0.05f);

    ease.AddKey({0.5f, 7});
    // There is a key at 1 already, so this one takes its place and the count stays at 3.
    ease.AddKey({1, 3});
    ASSERT_EQ(ease.keys.size(), 3u);
    EXPECT_EQ(ease.Evaluate(1), 3);

    AnimationCurve damaged{{{0, 1}, {NAN, 2}}};
    EXPECT_EQ(damaged.Evaluate(0.5f), 2);
}

TEST(CurveTest, StandsShortlyInContent) {
    EXPECT_EQ(Read(R"("curve": 2.5)")->curve.Evaluate(7), 2.5f);
    auto line = Read(R"("curve": [[0, 1], [1, 3], [2, 3, 0]])")->curve;
    EXPECT_FLOAT_EQ(line.Evaluate(0.25f), 1.5f);
    EXPECT_FLOAT_EQ(Read(R"("curve": {"keys": [{"time": 1, "value": 4}], "postWrapMode": "Loop"})")->curve.Evaluate(0),
                    4);
    EXPECT_EQ(Read(R"("gradient": "#ff0000")")->gradient.Evaluate(0.5f), Color(1, 0, 0, 1));
    EXPECT_EQ(Read(R"("gradient": [[0, "#00000000"], [0.5, "#ffffffff"]])")->gradient.Evaluate(0.25f),
              Color(0.5f, 0.5f, 0.5f, 0.5f));
    EXPECT_EQ(Read(R"("gradient": ["#000000", "#ffffff", "#000000"])")->gradient.Evaluate(0.5f), kWhite);
    LogCapture log;
    // The times of the keys run backwards, so the curve is refused.
    Read(R"("curve": [[1, 0], [0, 1]])");
    EXPECT_TRUE(log.Has("wants a value of type AnimationCurve")) << log.All();
}

}  // namespace
