/*
 * Draws sprites made from small known pictures and checks the colour that appears at chosen points
 * of the world. The picture tests share Quarters, whose four colours show at once whether a sprite
 * is moved, mirrored, turned, stretched or repeated. Further tests write picture files into the
 * temporary folder, load them by path or through Content and Assets, and remove them at the end.
 * The last two work on bare pixels without a scene: one halves pictures row by row, the other
 * encodes and decodes them.
 */
#include <fstream>
#include <random>
#include <thread>

#include "drawing.h"
#include "engine/draw/gpu_texture.h"
#include "engine/draw/picture_rows.h"
#include "engine/scene/content.h"

namespace {

using SpriteTest = DrawTest;

// Four colours: red and green below, blue and white above.
Ref<Texture2D> Quarters() {
    std::vector<uint8_t> pixels;
    for (int y = 0; y < 40; ++y) {
        for (int x = 0; x < 40; ++x) {
            // Red is full where both coordinates lie in the same half, green on the right, blue in
            // the upper half. So (30, 8) gives 0, 255, 0, 255, which is green, and (30, 30) gives
            // white. Row 0 is the bottom row.
            for (int byte : {(x < 20) == (y < 20) ? 255 : 0, x < 20 ? 0 : 255, y < 20 ? 0 : 255, 255})
                pixels.push_back(uint8_t(byte));
        }
    }
    return Texture2D::FromPixels(40, 40, pixels);
}

TEST_F(SpriteTest, IsPlacedTintedAndFlipped) {
    auto* renderer = GameObject::Create("picture")->Add<SpriteRenderer>();
    // 40 pixels at 20 per unit make a square of 2 units with its lower left corner at the origin,
    // so each colour fills one unit.
    renderer->SetSprite(Sprite::Create(Quarters(), {0, 0, 40, 40}, {0, 0}, 20));
    EXPECT_EQ(DrawnColor({0.5f, 0.5f}), "#ff0000");
    EXPECT_EQ(DrawnColor({1.5f, 0.5f}), "#00ff00");
    EXPECT_EQ(DrawnColor({0.5f, 1.5f}), "#0000ff");
    renderer->SetFlip(true, false);
    EXPECT_EQ(DrawnColor({-0.5f, 0.5f}), "#ff0000") << "mirrored about the pivot";
    renderer->SetFlip(false, false);
    // A z scale of 0 leaves a matrix that can't be inverted, and the flat picture must still be
    // drawn.
    renderer->transform->SetLocalScale({1, 1, 0});
    renderer->transform->SetLocalEuler({0, 0, 90});
    // A quarter turn takes (x, y) to (-y, x), so the red point (0.5, 0.5) comes to (-0.5, 0.5) and
    // the green one (1.5, 0.5) to (-0.5, 1.5).
    EXPECT_EQ(DrawnColor({-0.5f, 0.5f}), "#ff0000");
    EXPECT_EQ(DrawnColor({-0.5f, 1.5f}), "#00ff00");
    renderer->SetColor({0.5f, 1, 1, 255});
    EXPECT_EQ(DrawnColor({-0.5f, 0.5f}), "#800000") << "an alpha above 1 counts as 1";
    // Over the black background, half alpha leaves half the red, the same #800000 that the tint
    // gave above.
    renderer->SetColor({1, 1, 1, 0.5f});
    EXPECT_EQ(DrawnColor({-0.5f, 0.5f}), "#800000");
    renderer->transform->SetPosition({0, 0, -90000});
    EXPECT_EQ(DrawnColor({-0.5f, 0.5f}), "#800000") << "however near or far";
}

TEST_F(SpriteTest, IsSlicedAndTiled) {
    auto* renderer = GameObject::Create("picture")->Add<SpriteRenderer>();
    // With borders of half the picture, the corners stay the same. Only the middle line between them is stretched.
    renderer->SetSprite(Sprite::Create(Quarters(), {0, 0, 40, 40}, {0, 0}, 40, {18, 18, 18, 18}));
    // Before any size is set, the sliced sprite has the picture's own size: 40 pixels at 40 per
    // unit are 1 unit.
    renderer->SetDrawMode(SpriteDrawMode::Sliced);
    EXPECT_EQ(renderer->Size(), Vector2(1, 1));
    renderer->SetSize({4, 2});
    EXPECT_EQ(DrawnColor({0.4f, 0.4f}), "#ff0000");
    // The border takes 18 / 40 = 0.45 units on each side, and the 4 middle pixels stretch over the
    // 3.1 units between. x = 1 falls on pixel 18 + 0.55 / 3.1 * 4 = 18.7, still left of the change
    // of colour at 20.
    EXPECT_EQ(DrawnColor({1, 0.4f}), "#ff0000");
    EXPECT_EQ(DrawnColor({3.6f, 0.4f}), "#00ff00");
    EXPECT_EQ(renderer->GetBounds().Max(), Vector3(4, 2));

    renderer->SetSprite(Sprite::Create(Quarters(), {0, 0, 40, 40}, {0, 0}, 40));
    renderer->SetDrawMode(SpriteDrawMode::Tiled);
    // Tiles keep their width of 1 unit, so 2.25 units hold two whole ones and a quarter of a
    // third. That last piece is cut and not squeezed: it shows red at 2.2, and beyond 2.25 the
    // background begins.
    renderer->SetSize({2.25f, 1});
    for (float x : {0.25f, 1.25f, 2.2f}) EXPECT_EQ(DrawnColor({x, 0.25f}), "#ff0000") << x;
    for (float x : {0.75f, 1.75f}) EXPECT_EQ(DrawnColor({x, 0.25f}), "#00ff00") << x;
    EXPECT_EQ(DrawnColor({2.3f, 0.25f}), "#000000");
}

TEST_F(SpriteTest, ComesFromContentByName) {
    auto folder = std::filesystem::temp_directory_path() / "town_draw_test";
    std::filesystem::create_directories(folder / "art/kitchen");
    // The "@2x" belongs to the file name alone. The sprite is loaded as "kitchen/cup", and its
    // settings lie in cup.json.
    for (auto* name : {"kitchen/cup@2x", "door", "kitchen/pan", "kitchen/lid"})
        PictureHeader::Write(folder / "art" / name += ".pixels", Quarters()->Pixels().data(), 40, 40);
    std::ofstream(folder / "art/broken.pixels") << "no picture";
    // Settings beside a folder hold for the pictures in it. The pan takes its pivot from here, the
    // lid is named under "middle" and gets the centre, and the cup's own file goes before the
    // folder's.
    std::ofstream(folder / "art/kitchen.json") << R"({"pivot": [0.5, 1], "middle": ["lid"]})";
    std::ofstream(folder / "art/kitchen/cup.json") << R"({"pivot": [0, 0], "border": [1, 1, 1, 1]})";
    Content::AddRoot(folder);

    auto cup = Assets::Load<Sprite>("kitchen/cup");
    // 40 pixels at double density are 0.2 units, where a plain picture would have 0.4. The border
    // of 1 in the settings becomes 2 below for the same reason.
    EXPECT_EQ(cup->Size(), Vector2(0.2f, 0.2f));
    EXPECT_EQ(cup->pivot, Vector2(0, 0));
    EXPECT_EQ(Assets::Load<Sprite>("kitchen/pan")->pivot, Vector2(0.5f, 1)) << "as all of its folder";
    EXPECT_EQ(Assets::Load<Sprite>("kitchen/lid")->pivot, Vector2(0.5f, 0.5f));
    EXPECT_EQ(cup->border, (Vector4{2, 2, 2, 2})) << "in the picture's own pixels";
    auto* renderer = GameObject::Create("cup")->Add<SpriteRenderer>();
    renderer->SetSprite(cup);
    renderer->transform->SetLocalScale({10, 10, 1});
    EXPECT_EQ(DrawnColor({0.5f, 0.5f}), "#ff0000");
    // A second load gives the very same sprite, not an equal copy.
    EXPECT_EQ(Assets::Load<Sprite>("kitchen/cup"), cup);

    auto* unseen = GameObject::Create("next door")->Add<SpriteRenderer>();
    unseen->transform->SetPosition({8, 0});
    unseen->SetSprite(Assets::Load<Sprite>("door"));
    auto isOnCard = [&] { return GpuTexture::Of(*unseen->GetSprite()->texture).Number() != 0; };
    // The wait needs real time as well as frames, so each round also sleeps. It ends as soon as
    // the texture has a number on the card, and gives up after 1000 rounds.
    for (int i = 0; i < 1000 && !isOnCard(); ++i) {
        Frame::Advance();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(isOnCard()) << "read before the camera gets there";

    LogCapture log;
    auto missing = Assets::Load<Sprite>("kitchen/cap");
    EXPECT_EQ(missing->Size(), Vector2(1, 1));
    // Loading the absent name twice must give one error. The count below is taken before the
    // broken picture is loaded, so that one can't disturb it.
    Assets::Load<Sprite>("kitchen/cap");
    EXPECT_TRUE(log.Has("there is no picture kitchen/cap; did you mean kitchen/cup?")) << log.All();
    EXPECT_EQ(log.Count(LogLevel::Error), 1);
    EXPECT_EQ(Assets::Load<Sprite>("broken")->Size(), Vector2(1, 1));
    std::filesystem::remove_all(folder);
}

// A build may write the content anew while the town runs, so damage is reported then, too.
TEST_F(SpriteTest, IsToldOfWhenDamagedAndLeavesTheOthersAlone) {
    auto folder = std::filesystem::temp_directory_path() / "town_draw_test";
    std::filesystem::create_directories(folder);
    // Writes a sound file, shows it one unit wide at x and returns its path. The callers do their
    // damage afterwards, when the texture has already been made from the file but nothing has been
    // drawn.
    auto put = [&](const std::string& name, float x) {
        auto file = folder / (name + ".pixels");
        PictureHeader::Write(file, Quarters()->Pixels().data(), 40, 40);
        auto* renderer = GameObject::Create(name)->Add<SpriteRenderer>();
        renderer->SetSprite(Sprite::Create(Texture2D::FromFile(file), {0, 0, 40, 40}, {0, 0}, 40));
        renderer->transform->SetPosition({x, 0});
        return file;
    };
    put("left", -1);
    put("right", 3);
    std::filesystem::remove(put("gone", 0));
    // The header stays whole, but only 20 bytes follow it, which is 5 of the 1600 pixels.
    std::filesystem::resize_file(put("cut", 1), sizeof(PictureHeader) + 20);
    // This file is sound in itself, but its 80 x 80 pixels no longer fit the 40 x 40 that the
    // texture was made with.
    PictureHeader::Write(put("larger", 2), std::vector<uint8_t>(80 * 80 * 4, 255).data(), 80, 80);

    LogCapture log;
    for (float x : {-1, 3}) {
        EXPECT_EQ(DrawnColor({x + 0.25f, 0.25f}), "#ff0000");
        EXPECT_EQ(DrawnColor({x + 0.75f, 0.75f}), "#ffffff");
    }
    for (float x : {0, 1, 2}) EXPECT_EQ(DrawnColor({x + 0.25f, 0.25f}), "#000000") << x;
    for (auto* name : {"gone", "cut", "larger"}) EXPECT_TRUE(log.Has(name + std::string(".pixels can't be read")));
    // One error for each damaged picture, although several colours have been looked up by now.
    EXPECT_EQ(log.Count(LogLevel::Error), 3) << log.All();
    std::filesystem::remove_all(folder);
}

TEST_F(SpriteTest, IsSharpAtOnceWhereTheCameraJumpsTo) {
    constexpr int kSide = 64, kStripe = 8;
    std::vector<uint8_t> stripes;
    for (int i = 0; i < kSide * kSide; ++i) {
        // 64 is a multiple of two stripes, so every row begins with white and the stripes stand
        // upright. At 16 pixels per unit, each one is half a unit wide.
        uint8_t shade = i / kStripe % 2 ? 0 : 255;
        stripes.insert(stripes.end(), {shade, shade, shade, 255});
    }
    auto file = std::filesystem::temp_directory_path() / "stripes.pixels";
    PictureHeader::Write(file, stripes.data(), kSide, kSide);
    auto sprite = Sprite::Create(Texture2D::FromFile(file), {0, 0, kSide, kSide}, {0, 0}, 16);
    // Both objects share one sprite. The one at the origin is only 0.2 units wide and needs little
    // detail, while the one at x = 100 needs the full picture.
    for (auto [x, scale] : {std::pair(0.f, 0.05f), {100.f, 1.f}}) {
        auto* renderer = GameObject::Create("stripes")->Add<SpriteRenderer>();
        renderer->SetSprite(sprite);
        renderer->transform->SetPosition({x, 0});
        renderer->transform->SetLocalScale({scale, scale, 1});
    }
    auto* buttons = GameObject::Create("Buttons")->Add<Camera>();  // like buttons over the town, always in one place
    buttons->depth = 100;
    buttons->clear = CameraClear::Nothing;
    buttons->transform->SetPosition({0, -1000});
    // Draws the tiny copy first, so that the texture is already in use at a small size when the
    // camera jumps.
    Frame::Advance();
    camera->transform->SetPosition({100, 0});
    Frame::Advance();  // the next frame is the first to draw the new place
    // 0.25 lies in the first, white stripe and 0.75 in the second, black one. A picture that is
    // still coarse would blend both towards grey.
    EXPECT_EQ(DrawnColor({100.25f, 1}), "#ffffff");
    EXPECT_EQ(ColorName(Screen::PixelAt(camera->WorldToScreen({100.75f, 1}))), "#000000");
    std::filesystem::remove(file);
}

// Some graphics cards hold nothing wider than 4096 pixels, but walls are 4800 wide. This picture is too wide for most
// cards.
TEST_F(SpriteTest, IsSeenHoweverWide) {
    constexpr int kWide = 40000, kHigh = 8;
    auto file = std::filesystem::temp_directory_path() / "wide.pixels";
    PictureHeader::Write(file, std::vector<uint8_t>(kWide * kHigh * 4, 255).data(), kWide, kHigh);
    // With the pivot in the middle and 8 pixels per unit, the sprite reaches 2500 units to either
    // side of the origin, so the point looked at is deep inside the picture.
    GameObject::Create("wide")->Add<SpriteRenderer>()->SetSprite(
        Sprite::Create(Texture2D::FromFile(file), {0, 0, kWide, kHigh}, {0.5f, 0.5f}, 8));
    EXPECT_EQ(DrawnColor(), "#ffffff");
    std::filesystem::remove(file);
}

TEST_F(SpriteTest, KnowsItsOutline) {
    std::vector<uint8_t> pixels(20 * 10 * 4);
    // Only the alpha of pixels 5 to 14 in row 4 is set; the rest stays transparent.
    for (int x = 5; x < 15; ++x) pixels[(4 * 20 + x) * 4 + 3] = 255;  // a line
    auto sprite = Make<Sprite>();
    sprite->texture = Texture2D::FromPixels(20, 10, pixels);
    sprite->rect = {0, 0, 20, 10};
    sprite->pixelsPerUnit = 10;
    // Measured from the centre (10, 5) at 10 pixels per unit, the line runs from (5 - 10) / 10 =
    // -0.5 to 0.5 across and from (4 - 5) / 10 = -0.1 to 0 upwards. The corners may come in any
    // order.
    std::vector<Vector2> line = {{0.5f, -0.1f}, {0.5f, 0}, {-0.5f, 0}, {-0.5f, -0.1f}};
    EXPECT_EQ(sprite->Outline().size(), 4u);
    for (auto corner : line)
        EXPECT_TRUE(std::ranges::any_of(sprite->Outline(), [&](auto p) { return Distance(p, corner) < 1e-5f; }))
            << corner.x << " " << corner.y;
}

TEST(Texture, IsHalvedToThePlainAverage) {
    // Left at its default seed, the generator gives the same pixels in every run.
    std::mt19937 random;
    for (auto [width, height] : {Vector2Int{1, 1}, {1, 7}, {6, 1}, {7, 5}, {4, 9}, {10, 6}}) {
        std::vector<uint8_t> pixels(size_t(width) * height * 4);
        std::ranges::generate(pixels, [&] { return uint8_t(random()); });
        auto half = PictureRows::Halved(PictureRows::Of(pixels.data(), width, height));
        ASSERT_EQ(Vector2Int(half->width, half->height), Vector2Int(std::max(width / 2, 1), std::max(height / 2, 1)));
        // With an odd size the halved pixels cut through the old ones. From 7 to 3, each covers
        // 2.33 pixels, and the middle one covers 2.33 to 4.67: pixel 2 counts 0.29, pixel 3 counts
        // 0.43 and pixel 4 counts 0.29, together 1.
        auto part = [](int pixel, int of, int all, int halved) {  // this pixel's share of the half picture's pixel
            float scale = float(all) / float(halved), begin = float(of) * scale;
            return std::max(std::min(begin + scale, pixel + 1.f) - std::max(begin, float(pixel)), 0.f) / scale;
        };
        std::vector<uint8_t> row(size_t(half->width) * 4);
        for (int y = 0; y < half->height; ++y) {
            // Rows can only be taken in order, so y must run upwards from 0 with one call for each
            // row.
            half->Next(row.data());
            for (int i = 0; i < half->width * 4; ++i) {
                float average = 0;
                for (int k = 0; k < width * height; ++k)
                    average += part(k % width, i / 4, width, half->width) * part(k / width, y, height, half->height) *
                               float(pixels[size_t(k) * 4 + i % 4]);
                // Each channel is averaged by itself, without weighing colour by alpha. The
                // tolerance leaves room for rounding by one step.
                EXPECT_NEAR(row[i], average, 1.01f) << width << " x " << height << ", " << i << ", " << y;
            }
        }
    }
}

TEST(Texture, SurvivesItsEncodings) {
    auto picture = Quarters();
    // A mostly transparent pixel shows that PNG keeps colour and alpha exactly; multiplying one by
    // the other would lose some of it.
    picture->SetPixel(1, 1, {10, 20, 30, 40});
    auto png = Texture2D::Decode(picture->EncodePng());
    ASSERT_TRUE(png);
    EXPECT_EQ(png->Pixels(), picture->Pixels());
    auto jpeg = Texture2D::Decode(picture->EncodeJpeg());
    ASSERT_TRUE(jpeg);
    EXPECT_EQ(jpeg->width, 40);
    // JPEG changes colours a little, hence the limits. The point is in the green quarter, and in a
    // picture turned upside down it would be white, with full red.
    EXPECT_GT(jpeg->PixelAt(30, 8).g, 240);
    EXPECT_LT(jpeg->PixelAt(30, 8).r, 15);
    LogCapture log;
    EXPECT_FALSE(Texture2D::Decode({}));
    EXPECT_FALSE(Texture2D::Decode(std::vector<uint8_t>{1, 2, 3, 4}));
    EXPECT_EQ(log.Count(LogLevel::Error), 2);
}

}  // namespace
