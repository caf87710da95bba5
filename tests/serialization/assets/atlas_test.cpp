/*
 * Checks how AtlassBuilder moves sprites onto shared textures: where each one lands, when another
 * texture is begun, and that the pixels can still be read at the new place. Add changes the given
 * sprite itself, so its texture and rect afterwards are the result, and OriginalOf leads back to
 * what it was before.
 */
#include "serialization/assets/runtime_atlas.h"

#include <gtest/gtest.h>

namespace {

Ref<Sprite> Picture(int width, int height, Color32 color) {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < width * height; ++i) pixels.insert(pixels.end(), {color.r, color.g, color.b, color.a});
    auto texture = Texture2D::FromPixels(width, height, pixels);
    return Sprite::Create(texture, {0, 0, float(width), float(height)});
}

TEST(Atlas, PutsPicturesSideBySide) {
    // Pictures lie 4 pixels apart and 2 from the edge: after a width of 100 at x = 2 the next one
    // starts at 2 + 100 + 4 = 106. So a width of 1020 just fits into 1024, and 1021 doesn't.
    struct {
        int width, height;
        Vector2 corner;
        // Counts the shared textures in the order they first appear; -1 is a sprite that keeps its
        // own.
        int atlas;
    } cases[] = {{100, 50, {2, 2}, 0},    {100, 50, {106, 2}, 0}, {1020, 900, {2, 56}, 0}, {800, 50, {210, 2}, 0},
                 {1020, 1020, {2, 2}, 1}, {8, 8, {1014, 2}, 0},   {1021, 8, {0, 0}, -1}};
    AtlassBuilder builder(1024, 1024);
    std::vector<Ref<Texture2D>> atlasses;
    std::vector<Ref<Sprite>> sprites;
    for (auto& [width, height, corner, atlas] : cases) {
        auto sprite = Picture(width, height, {});
        auto own = sprite->texture;
        builder.Add(*sprite, 5);
        sprites.push_back(sprite);
        SCOPED_TRACE(sprites.size());
        EXPECT_EQ(sprite->rect, Rect(corner.x, corner.y, float(width), float(height)));
        if (atlas == int(atlasses.size())) atlasses.push_back(sprite->texture);
        EXPECT_EQ(sprite->texture, atlas < 0 ? own : atlasses[atlas]);
        EXPECT_EQ(AtlassBuilder::OriginalOf(*sprite) != nullptr, atlas >= 0);
    }
    EXPECT_EQ(AtlassBuilder::OriginalOf(*sprites[1])->rect, Rect(0, 0, 100, 50));
}

TEST(Atlas, ShowsTheSamePixels) {
    auto red = Picture(3, 2, {255, 0, 0, 255});
    auto glass = Picture(2, 2, {0, 200, 100, 51});
    red->texture->SetPixel(2, 1, {0, 0, 255, 255});
    {
        AtlassBuilder builder(64, 32);
        builder.Add(*red, 1);
        builder.Add(*glass, 2);
    }
    auto at = [](const Sprite& sprite, int x, int y) {
        auto [r, g, b, a] = sprite.texture->PixelAt(int(sprite.rect.x) + x, int(sprite.rect.y) + y);
        return std::array<int, 4>{r, g, b, a};
    };
    using Pixel = std::array<int, 4>;
    EXPECT_EQ(at(*red, 0, 0), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(at(*red, 2, 1), (Pixel{0, 0, 255, 255}));
    EXPECT_EQ(at(*glass, 0, 0), (Pixel{0, 200, 100, 51}));
    // One pixel beyond each side of the 3 x 2 picture, where nothing may show.
    for (auto [x, y] : {std::pair(-1, 0), {3, 1}, {0, 2}, {0, -1}}) EXPECT_EQ(at(*red, x, y), (Pixel{}));
}

}  // namespace
