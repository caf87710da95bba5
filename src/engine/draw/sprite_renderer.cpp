#include "engine/draw/painter.h"

DESCRIBE(SpriteRenderer, sprite, color, flipX, flipY, drawMode, maskInteraction, size);

namespace {

// A stretch of a picture along one axis: where it lies, and which of the texture it shows.
struct Span {
    float from, to, uvFrom, uvTo;
};

// Cuts one axis of a sliced or tiled sprite: its borders keep their size, what is between is stretched or repeated.
// low and high are the borders, length the picture's; all in units of the world, but for the texture's from and to.
std::vector<Span> Cut(float start, float size, float low, float high, float length, float uvFrom, float uvTo,
                      bool tiled) {
    constexpr int kMost = 500;  // tiles
    float shrink = low + high > size ? size / (low + high) : 1;
    float perUnit = (uvTo - uvFrom) / length;
    float inner = start + low * shrink, innerEnd = start + size - high * shrink;
    float uvInner = uvFrom + low * perUnit, uvInnerEnd = uvTo - high * perUnit;
    std::vector<Span> spans;
    if (low > 0) spans.push_back({start, inner, uvFrom, uvInner});
    if (float tile = tiled ? length - low - high : innerEnd - inner; tile > 0 && innerEnd > inner) {
        tile = std::max(tile, (innerEnd - inner) / kMost);
        int count = int(std::ceil((innerEnd - inner) / tile - 0.001f));
        for (int i = 0; i < count; ++i) {
            float from = inner + i * tile, to = i + 1 == count ? innerEnd : from + tile;
            spans.push_back({from, to, uvInner, Lerp(uvInner, uvInnerEnd, (to - from) / tile)});
        }
    }
    if (high > 0) spans.push_back({innerEnd, start + size, uvInnerEnd, uvTo});
    return spans;
}

}  // namespace

void SpriteRenderer::SetSprite(Ref<Sprite> to) {
    if (to == sprite) return;
    sprite = to;
    Changed();
}

void SpriteRenderer::SetColor(Color to) {
    if (to == color) return;
    color = to;
    Changed();
}

void SpriteRenderer::SetFlip(bool x, bool y) {
    if (x == flipX && y == flipY) return;
    flipX = x, flipY = y;
    Changed();
}

void SpriteRenderer::SetSize(Vector2 to) {
    if (to == size) return;
    size = to;
    Changed();
}

void SpriteRenderer::SetDrawMode(SpriteDrawMode mode) {
    if (mode == drawMode) return;
    if (drawMode == SpriteDrawMode::Simple && size == Vector2() && sprite) size = sprite->Size();
    drawMode = mode;
    Changed();
}

void SpriteRenderer::SetMaskInteraction(SpriteMaskInteraction interaction) {
    maskInteraction = interaction;
    Changed();
}

Vector2 SpriteRenderer::Size() const {
    if (drawMode != SpriteDrawMode::Simple) return size;
    return sprite ? sprite->Size() : Vector2();
}

// What it covers around its object, flipped about the pivot.
Rect SpriteRenderer::Local() const {
    if (!sprite) return {};
    Vector2 size = Size();
    return {-(flipX ? 1 - sprite->pivot.x : sprite->pivot.x) * size.x,
            -(flipY ? 1 - sprite->pivot.y : sprite->pivot.y) * size.y, size.x, size.y};
}

Bounds SpriteRenderer::GetBounds() const { return BoundsOf(Local()); }

void SpriteRenderer::Draw(Painter& painter) const {
    if (!sprite || !sprite->texture || color.a <= 0) return;
    painter.SetMasking(maskInteraction);
    auto* texture = sprite->texture.get();
    auto& world = transform->ToWorld();
    Rect local = Local(), in = sprite->rect;
    float u0 = in.x / texture->width, u1 = in.XMax() / texture->width, v0 = in.y / texture->height,
          v1 = in.YMax() / texture->height;
    Color32 tint(color);
    auto corner = [&](float x, float y, float u, float v) { return Vertex{world.Point({x, y}), {u, v}, tint}; };

    if (drawMode == SpriteDrawMode::Simple) {
        if (flipX) std::swap(u0, u1);
        if (flipY) std::swap(v0, v1);
        auto* room = painter.Quads(texture, 1);
        room[0] = corner(local.x, local.y, u0, v0), room[1] = corner(local.XMax(), local.y, u1, v0);
        room[2] = corner(local.x, local.YMax(), u0, v1), room[3] = corner(local.XMax(), local.YMax(), u1, v1);
        return;
    }

    bool tiled = drawMode == SpriteDrawMode::Tiled;
    Vector2 whole = sprite->Size();
    auto [left, bottom, right, top] = sprite->border;
    float unit = 1 / sprite->pixelsPerUnit;
    auto columns = Cut(local.x, local.width, left * unit, right * unit, whole.x, u0, u1, tiled);
    auto rows = Cut(local.y, local.height, bottom * unit, top * unit, whole.y, v0, v1, tiled);
    auto mirror = [](std::vector<Span>& spans, float sum) {
        for (auto& span : spans) span.from = sum - span.from, span.to = sum - span.to;
    };
    if (flipX) mirror(columns, local.x + local.XMax());
    if (flipY) mirror(rows, local.y + local.YMax());
    auto* room = painter.Quads(texture, columns.size() * rows.size());
    for (auto& row : rows)
        for (auto& column : columns) {
            *room++ = corner(column.from, row.from, column.uvFrom, row.uvFrom);
            *room++ = corner(column.to, row.from, column.uvTo, row.uvFrom);
            *room++ = corner(column.from, row.to, column.uvFrom, row.uvTo);
            *room++ = corner(column.to, row.to, column.uvTo, row.uvTo);
        }
}
