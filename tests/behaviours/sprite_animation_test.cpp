#include "behaviours/animation/sprite_animation.h"

#include <gtest/gtest.h>

#include "engine/scene/content.h"

namespace {

// A listener for the end may start the animation again, which mustn't make it faster.
TEST(SpriteAnimation, RunsOnceOrAgainAtItsOwnPace) {
    struct {
        const char *fields, *pictures;
        int runs;
    } rows[] = {{"", "31233333333", 1},
                {R"(, "circularPlay": true)", "11211111111", 1},
                {R"(, "loop": true)", "-1233211233", 1},
                {R"(, "circularPlay": true)", "11231231231", 9}};
    for (auto& row : rows) {
        SCOPED_TRACE(row.fields);
        auto* sign =
            Content::Build(R"({"name": "Sign", "SpriteRenderer": {}, "KTESpriteAnimation": {"spriteRenderer": ".",
            "sprites": ["gadgets/lights_1", "gadgets/lights_2", "gadgets/lights_3"], "frameSpeed": 0.033)" +
                           std::string(row.fields) + "}}");
        Frame::Advance();
        auto animation = sign->Get<KTESpriteAnimation>();
        int runs = row.runs;
        animation->onEndAnim.Add(animation, std::function([&](Object*) {
                                     if (--runs) animation->PlayAnimation();
                                 }));
        sign->SendMessage("GoNext");  // does nothing, because the animation doesn't run
        animation->PlayAnimation();
        animation->PlayAnimation();
        animation->BeforeSave();  // shows the end of the animation for a moment
        std::string pictures;
        for (size_t i = 0; i < strlen(row.pictures); ++i, Frame::Advance()) {
            auto picture = sign->Get<SpriteRenderer>()->GetSprite();
            pictures += picture ? picture->GetName().back() : '-';
        }
        EXPECT_EQ(pictures, row.pictures);
        DestroyNow(sign);
    }
}

}  // namespace
