#include "engine/draw/gpu_texture.h"
#include "engine/draw/painter.h"

namespace {

// A piece of a picture along one axis: where it lies, and which part of the texture it shows.
struct Span {
    float from, to, uvFrom, uvTo;
};

// One axis of a sprite that fills an area. Lengths are in units of the world.
struct Axis {
    float areaStart, areaSize;  // a negative size runs the other way
    float spriteSize;
    float lowBorder, highBorder;
    float uvFrom, uvTo;  // the sprite's part of its texture
};

// Cuts one axis of a sprite. Its borders keep their size; what is between them is stretched or repeated.
std::vector<Span> CutUp(const Axis& axis, SpriteDrawMode mode) {
    auto [start, size, spriteSize, low, high, uvFrom, uvTo] = axis;
    if (mode == SpriteDrawMode::Simple || spriteSize <= 0) return {{start, start + size, uvFrom, uvTo}};
    constexpr int kMostTiles = 500;
    float direction = size < 0 ? -1.f : 1.f;
    float length = std::abs(size);
    float uvPerUnit = (uvTo - uvFrom) / spriteSize;
    float uvInner = uvFrom + low * uvPerUnit, uvInnerEnd = uvTo - high * uvPerUnit;
    float shrink = low + high > length ? length / (low + high) : 1;
    float inner = low * shrink, innerEnd = length - high * shrink, between = innerEnd - inner;

    std::vector<Span> spans;
    auto add = [&](float from, float to, float uv0, float uv1) {
        if (to > from) spans.push_back({start + from * direction, start + to * direction, uv0, uv1});
    };
    add(0, inner, uvFrom, uvInner);
    float tile = mode == SpriteDrawMode::Tiled ? spriteSize - low - high : between;
    if (tile > 0) {
        tile = std::max(tile, between / kMostTiles);
        int count = int(std::ceil(between / tile - 0.001f));
        for (int i = 0; i < count; ++i) {
            float from = inner + i * tile, to = i + 1 == count ? innerEnd : from + tile;
            add(from, to, uvInner, Lerp(uvInner, uvInnerEnd, (to - from) / tile));
        }
    }
    add(innerEnd, length, uvInnerEnd, uvTo);
    return spans;
}

// How often a sprite's picture may be halved before it is drawn. The card would show the smaller copy whose pixels are
// nearest in size to the screen's, so it needs no larger one.
int HalvingsOf(const Sprite& sprite, Vector2 size, const Matrix& toWorld, SpriteDrawMode mode, float screenPixel) {
    Vector2 pixel(1 / sprite.pixelsPerUnit, 1 / sprite.pixelsPerUnit);  // of the picture, in units
    if (mode == SpriteDrawMode::Simple)                                 // in other modes the borders keep their size
        pixel = {std::abs(size.x) / sprite.rect.width, std::abs(size.y) / sprite.rect.height};
    float inWorld = std::min(pixel.x * toWorld.x.Length(), pixel.y * toWorld.y.Length());
    if (!(inWorld > 0)) return 0;     // it is invisible, or its size is no number
    constexpr float kSharper = 0.3f;  // shader.cpp takes sharper copies by the same value
    float halvings = std::log2(screenPixel / inWorld) + 0.5f - kSharper;
    return int(Clamp(halvings, 0, GpuTexture::kMostHalvings));
}

}  // namespace

void Painter::AddSprite(const Sprite& sprite, Rect area, const Matrix& toWorld, Color32 tint, SpriteDrawMode mode) {
    auto* texture = sprite.texture.get();
    if (!texture) return;
    if (HidesAll(*texture, area, toWorld, tint)) Clear();
    Vector2 size = sprite.Size();
    Vector2 pixels(texture->width, texture->height);
    auto [left, bottom, right, top] = sprite.border;
    float unit = 1 / sprite.pixelsPerUnit;
    Vector2 uvMin(sprite.rect.x / pixels.x, sprite.rect.y / pixels.y);
    Vector2 uvMax(sprite.rect.XMax() / pixels.x, sprite.rect.YMax() / pixels.y);
    auto columns = CutUp({area.x, area.width, size.x, left * unit, right * unit, uvMin.x, uvMax.x}, mode);
    auto rows = CutUp({area.y, area.height, size.y, bottom * unit, top * unit, uvMin.y, uvMax.y}, mode);
    int halvings = HalvingsOf(sprite, area.Size(), toWorld, mode, pixelSize);
    auto* vertex = AddQuads(texture, columns.size() * rows.size(), halvings);
    for (auto& row : rows) {
        for (auto& column : columns) {
            *vertex++ = {toWorld.Point({column.from, row.from}), {column.uvFrom, row.uvFrom}, tint};
            *vertex++ = {toWorld.Point({column.to, row.from}), {column.uvTo, row.uvFrom}, tint};
            *vertex++ = {toWorld.Point({column.from, row.to}), {column.uvFrom, row.uvTo}, tint};
            *vertex++ = {toWorld.Point({column.to, row.to}), {column.uvTo, row.uvTo}, tint};
        }
    }
}
