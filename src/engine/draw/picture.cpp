#include "engine/draw/gl.h"
#include "engine/draw/painter.h"

namespace {

// A piece of a picture along one axis: where it lies, and which part of the texture it shows.
struct Span {
    float from, to, uvFrom, uvTo;
};

// Cuts one axis of a sprite. Its borders keep their size; what is between them is stretched or repeated. Lengths are in
// units of the world; a negative size runs the other way.
std::vector<Span> CutUp(float start, float size, float low, float high, float picture, float uvFrom, float uvTo,
                        SpriteDrawMode mode) {
    if (mode == SpriteDrawMode::Simple || picture <= 0) return {{start, start + size, uvFrom, uvTo}};
    constexpr int kMostTiles = 500;
    float way = size < 0 ? -1.f : 1.f;
    float length = std::abs(size);
    float uvPerUnit = (uvTo - uvFrom) / picture;
    float uvInner = uvFrom + low * uvPerUnit, uvInnerEnd = uvTo - high * uvPerUnit;
    float shrink = low + high > length ? length / (low + high) : 1;
    float inner = low * shrink, innerEnd = length - high * shrink, between = innerEnd - inner;

    std::vector<Span> spans;
    auto add = [&](float from, float to, float uv0, float uv1) {
        if (to > from) spans.push_back({start + from * way, start + to * way, uv0, uv1});
    };
    add(0, inner, uvFrom, uvInner);
    float tile = mode == SpriteDrawMode::Tiled ? picture - low - high : between;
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

}  // namespace

void Painter::Picture(const Sprite& sprite, Rect area, const Matrix& toWorld, Color32 tint, SpriteDrawMode mode) {
    auto* texture = sprite.texture.get();
    if (!texture) return;
    if (Hides(*texture, area, toWorld, tint)) {
        batches.clear();
        vertices.clear();
        corners.clear();
    }
    Vector2 whole = sprite.Size();
    Vector2 pixels(texture->width, texture->height);
    auto [left, bottom, right, top] = sprite.border;
    float unit = 1 / sprite.pixelsPerUnit;
    auto columns = CutUp(area.x, area.width, left * unit, right * unit, whole.x, sprite.rect.x / pixels.x,
                         sprite.rect.XMax() / pixels.x, mode);
    auto rows = CutUp(area.y, area.height, bottom * unit, top * unit, whole.y, sprite.rect.y / pixels.y,
                      sprite.rect.YMax() / pixels.y, mode);
    // The card would show the smaller copy whose pixels are nearest in size to the screen's, so it needs no larger one.
    bool isWhole = mode == SpriteDrawMode::Simple;  // otherwise the borders keep their size
    float wide = isWhole ? std::abs(area.width) / sprite.rect.width : unit;
    float high = isWhole ? std::abs(area.height) / sprite.rect.height : unit;
    float texel = std::min(wide * toWorld.x.Length(), high * toWorld.y.Length());
    constexpr float kSharper = 0.3f;  // shader.cpp takes sharper copies by the same value
    float times = texel > 0 ? std::log2(pixel / texel) + 0.5f - kSharper : 0;
    auto* room = Quads(texture, columns.size() * rows.size(), int(Clamp(times, 0, gl::kMostHalvings)));
    for (auto& row : rows) {
        for (auto& column : columns) {
            *room++ = {toWorld.Point({column.from, row.from}), {column.uvFrom, row.uvFrom}, tint};
            *room++ = {toWorld.Point({column.to, row.from}), {column.uvTo, row.uvFrom}, tint};
            *room++ = {toWorld.Point({column.from, row.to}), {column.uvFrom, row.uvTo}, tint};
            *room++ = {toWorld.Point({column.to, row.to}), {column.uvTo, row.uvTo}, tint};
        }
    }
}
