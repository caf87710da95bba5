/*
 * Loads the Workshop scene, saves a picture of it from a hidden screen, then presses its buttons
 * by simulated touch and compares objects and components before and after. The steps share one
 * running scene, so their order counts: each tap leaves the state in which the next lookup is
 * made. The log is captured from before the load until the last line, so an entry from loading,
 * drawing or a tap fails the test.
 */
#include <gtest/gtest.h>

#include "engine/audio/audio.h"
#include "engine/device/touch.h"
#include "engine/draw/screen.h"
#include "engine/scene/scene.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_rect.h"

// The scene that shows every ability of the engine runs without an error in the log, and its buttons do what they say.
// The test saves a picture of it.
TEST(Workshop, ShowsWhatTheEngineCanDo) {
    LogCapture log;
    Scene::Load("Workshop");
    Frame::Advance(150);
    ASSERT_TRUE(Screen::OpenHidden({1920, 1080}));
    Frame::Advance(3);
    auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "pictures";
    std::filesystem::create_directories(folder);
    EXPECT_TRUE(Screen::Save(folder / "workshop.png"));

    // Touches the spot on the screen where the button is drawn rather than calling the button, so
    // the camera and the input take part. A failed ASSERT_TRUE returns from this lambda only, and
    // the test goes on.
    auto tap = [](const char* path) {
        auto button = GameObject::Find(path);
        ASSERT_TRUE(button) << path;
        Input::Press(0, Camera::Main()->WorldToScreen(button->transform->Position()));
        Input::Release(0);
        Frame::Advance(3);
    };
    EXPECT_TRUE(GameObject::Find("State machines/Switched/Light"));
    tap("State machines/Canvas/Button");
    EXPECT_FALSE(GameObject::Find("State machines/Switched/Light"));
    for (int i = 0; i < 8; ++i) tap("Counting/Canvas/Button");
    EXPECT_TRUE(GameObject::Find("Counting/Lamp/Light"));
    auto music = GameObject::Find("Sound/Radio")->Get<AudioSource>();
    EXPECT_TRUE(music->IsPlaying());
    tap("Sound/Canvas/Stop");
    EXPECT_FALSE(music->IsPlaying());
    auto photo = GameObject::Find("Photographs/Photo")->Get<SpriteRenderer>();
    auto firstPicture = photo->GetSprite();
    EXPECT_TRUE(firstPicture);
    tap("Photographs/Canvas/Button");
    EXPECT_NE(photo->GetSprite(), firstPicture);
    tap("Widgets/Canvas/Left/Toggle");
    EXPECT_FALSE(GameObject::Find("Widgets/Canvas/Star"));
    auto list = GameObject::Find("Scrolling/Canvas/ScrollView")->Get<ScrollRect>();
    tap("Scrolling/Canvas/To seven");
    Frame::Advance(30);
    EXPECT_EQ(list->NormalizedPosition().y, 0) << "it is the last";
    tap("Scrolling/Canvas/To four");
    Frame::Advance(30);
    EXPECT_NEAR(list->NormalizedPosition().y, 0.5f, 0.01f);
    EXPECT_EQ(log.All(), "");
}
