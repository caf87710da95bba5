/*
 * Checks how a camera maps places between screen and world, and what it draws, in which order and
 * where to. The fixture's camera shows 10 by 5 units on 200 by 100 pixels, so one unit is 20
 * pixels and the world's origin lies at pixel 100, 50. Tests change the scene, let a frame pass
 * through DrawnColor or Frame::Advance, and read single pixels of the result.
 */
#include "drawing.h"
#include "engine/draw/painter.h"

namespace {

using CameraTest = DrawTest;

TEST_F(CameraTest, TurnsScreenPointsIntoTheWorldAndBack) {
    camera->transform->SetPosition({3, 1, -10});
    EXPECT_EQ(camera->Aspect(), 2);
    // The view reaches 5 units to each side of x = 3 and 2.5 above and below y = 1. Thus x = 8 is
    // (8 + 2) * 20 = pixel 200.
    EXPECT_EQ(camera->View(), (Rect{-2, -1.5f, 10, 5}));
    EXPECT_EQ(camera->ScreenToWorld({0, 0}), Vector3(-2, -1.5f, -10));
    EXPECT_EQ(camera->WorldToScreen({8, 3.5f}), Vector2(200, 100));
    EXPECT_EQ(camera->ViewportToWorld({0.5f, 1}), Vector3(3, 3.5f, -10));
    // The right half of the screen is 100 by 100 pixels, and its middle, 150, 50, shows the
    // camera's own position.
    camera->viewport = {0.5f, 0, 0.5f, 1};
    EXPECT_EQ(camera->Aspect(), 1);
    EXPECT_EQ(camera->ScreenToWorld({150, 50}), Vector3(3, 1, -10));
    EXPECT_EQ(camera->WorldToScreen({3, 1}), Vector2(150, 50));
}

TEST_F(CameraTest, DrawsItsLayersIntoItsPart) {
    Put(kRed32)->gameObject->SetLayer(3);
    auto* over = GameObject::Create("Over")->Add<Camera>();
    over->orthographicSize = 2.5f;
    over->depth = 1;
    // Keeps the colours that the first camera drew, so the blue square stays beside the red one.
    over->clear = CameraClear::Depth;
    over->cullingMask = {1 << 3};
    camera->cullingMask = {~(1 << 3)};
    Put(kBlue32, {1, 0});
    EXPECT_EQ(DrawnColor(), "#ff0000");
    EXPECT_EQ(DrawnColor({1, 0}), "#0000ff");
    // In the left half the middle of this camera's view moves to pixel 50, 50, and the red square
    // moves with it.
    over->viewport = {0, 0, 0.5f, 1};
    EXPECT_EQ(DrawnColor(), "#000000");
    EXPECT_EQ(ColorName(Screen::PixelAt({50, 50})), "#ff0000");
    over->depth = -1;
    EXPECT_EQ(DrawnColor({-2.5f, 0}), "#000000") << "the later camera clears all";
}

// A child would see a room without its people, for as long as its pictures are read.
TEST_F(CameraTest, ShowsANewPlaceWithWhoeverComesDuringTheFirstFrame) {
    Put(kRed32);
    EXPECT_EQ(DrawnColor(), "#ff0000");
    camera->transform->SetPosition({100, 0, -10});
    Frame::Advance();
    // Reads the pixel directly because DrawnColor would advance another frame, and the old picture
    // stays for one frame only.
    EXPECT_EQ(ColorName(Screen::PixelAt({100, 50})), "#ff0000") << "still the old place";
    Put(kBlue32, {100, 0});
    Frame::Advance();
    EXPECT_EQ(ColorName(Screen::PixelAt({100, 50})), "#0000ff");
}

TEST_F(CameraTest, PhotographsWhatItSees) {
    auto* square = Put(kRed32);
    camera->backgroundColor = kClear;
    auto photo = camera->Photograph(60, 60);
    // The photo shows 5 by 5 units on 60 pixels, so at 12 pixels per unit it has the size of the
    // scene. Its red square covers pixels 24 to 36, and around it the photo is clear.
    square->SetSprite(Sprite::Create(photo, {0, 0, 60, 60}, {0.5f, 0.5f}, 12));
    EXPECT_EQ(photo->PixelAt(30, 30), kRed32);
    EXPECT_EQ(photo->PixelAt(5, 30).a, 0);
    camera->backgroundColor = kBlack;
    EXPECT_EQ(DrawnColor({0.3f, 0.3f}), "#ff0000") << "in the same frame, at its old size";
    EXPECT_EQ(DrawnColor({0.7f, 0}), "#000000");
    // Taking a square photo must not leave the camera with the photo's shape.
    EXPECT_EQ(camera->Aspect(), 2);
}

// Draws into the picture while the camera draws.
class Artist : public Component {
    COMPONENT(Artist, Component)
    int before = 0;
    void Before() {
        ++before;
        // Needed because the test's camera clears nothing itself.
        Screen::Picture()->Clear(kBlack);
    }

    void After() {
        std::vector<Vertex> quad = {
            {{0, 0}, {}, kGreen32}, {{0.5f, 0}, {}, kGreen32}, {{0, 1}, {}, kGreen32}, {{0.5f, 1}, {}, kGreen32}};
        Screen::Picture()->Draw(quad, *Material::Create());
    }
};
DESCRIBE(Artist);

TEST_F(CameraTest, ShowsWhatWasPaintedWhileThePictureWasRead) {
    auto* picture = Put(kRed32)->GetSprite()->texture.get();
    // Starts reading the texture, which is then painted over. The pixels read must not replace the
    // painted ones when they arrive.
    camera->ReadVisiblePictures();
    for (int i = 0; i < 100; ++i) picture->SetPixel(i % 10, i / 10, kGreen32);
    picture->Apply();
    EXPECT_EQ(DrawnColor(), "#00ff00");
}

TEST_F(CameraTest, LetsOthersDrawBeforeAndAfter) {
    Put(kRed32, {1, 0});
    Put(kRed32, {-1, 0});
    auto* artist = camera->gameObject->Add<Artist>();
    camera->clear = CameraClear::Nothing;
    artist->Listen(camera->onPreRender, &Artist::Before);
    artist->Listen(camera->onPostRender, &Artist::After);
    EXPECT_EQ(DrawnColor({1, 0}), "#ff0000");
    // The red square at x = -1 covers this pixel, but the green quad is drawn after it over the
    // left half.
    EXPECT_EQ(ColorName(Screen::PixelAt({80, 50})), "#00ff00");
    Frame::Advance();
    EXPECT_EQ(artist->before, 2);
}

TEST_F(CameraTest, DrawsIntoAPictureThatOthersShow) {
    auto* painter = GameObject::Create("Painter")->Add<Camera>();
    painter->target = RenderTexture::Create(50, 50);
    painter->backgroundColor = {0, 1, 0, 1};
    painter->depth = -1;
    // Far from the main camera's view, so that it sees just its own background and not the square
    // that shows its picture.
    painter->transform->SetPosition({100, 0});
    auto* screen = Put(kRed32);
    screen->SetSprite(Sprite::Create(painter->target, {0, 0, 50, 50}, {0.5f, 0.5f}, 50));
    EXPECT_EQ(DrawnColor(), "#00ff00");
    painter->backgroundColor = {0, 0, 1, 1};
    painter->depth = 1;
    EXPECT_EQ(DrawnColor(), "#0000ff") << "pictures are drawn before the screen, whatever their camera's depth";
    painter->SetEnabled(false);
    painter->backgroundColor = {0, 1, 0, 1};
    // A disabled camera leaves its last picture in the target, so the new background doesn't show
    // until Render is called.
    EXPECT_EQ(DrawnColor(), "#0000ff");
    painter->Render();
    EXPECT_EQ(DrawnColor(), "#00ff00") << "drawn when asked";

    auto copy = RenderTexture::Create(10, 10);
    copy->Clear({1, 0, 0, 1});
    // The last argument is the part of the target to fill, here the left half: pixel 2 of 10 turns
    // green and pixel 7 stays red.
    copy->Blit(painter->target, nullptr, {0, 0, 0.5f, 1});
    EXPECT_EQ(copy->PixelAt(2, 5), kGreen32);
    EXPECT_EQ(copy->PixelAt(7, 5), kRed32);
    auto half = Material::Create();
    half->SetColor({1, 1, 1, 0.5f});
    copy->Blit(painter->target, half);
    EXPECT_EQ(copy->PixelAt(7, 5), Color32(127, 128, 0, 255)) << "through a material it is blended";
}

}  // namespace
