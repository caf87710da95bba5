/*
 * Shows one sprite with a tint, mirroring and a size that can differ from the sprite's own.
 * LocalRect joins size, pivot and flips into one rectangle. The bounds, the hit test and the
 * drawing all start from it, so they agree on where the picture is.
 */
#include "engine/draw/sprite_renderer.h"

#include "engine/draw/draw_list.h"
#include "engine/draw/painter.h"
#include "engine/draw/picture_shape.h"

DESCRIBE(SpriteRenderer, sprite, color, flipX, flipY, drawMode, maskInteraction, size);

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
    flipX = x;
    flipY = y;
    Changed();
}

void SpriteRenderer::SetSize(Vector2 to) {
    if (to == size) return;
    size = to;
    Changed();
}

void SpriteRenderer::SetDrawMode(SpriteDrawMode mode) {
    if (mode == drawMode) return;
    // Outside simple mode Size reads the field, so a size that is still unset takes the sprite's
    // own here. This must happen before drawMode changes.
    if (drawMode == SpriteDrawMode::Simple && size == Vector2() && sprite) size = sprite->Size();
    drawMode = mode;
    DrawList::RedrawAll();
    Changed();
}

void SpriteRenderer::SetMaskInteraction(SpriteMaskInteraction interaction) {
    maskInteraction = interaction;
    DrawList::RedrawAll();
    Changed();
}

Vector2 SpriteRenderer::Size() const {
    if (drawMode != SpriteDrawMode::Simple) return size;
    return sprite ? sprite->Size() : Vector2();
}

// The area that it covers, relative to its object. Flipping mirrors it at the pivot.
Rect SpriteRenderer::LocalRect() const {
    if (!sprite) return {};
    Vector2 size = Size();
    Vector2 pivot = sprite->pivot;
    // With a width of 10, a pivot of 0.2 covers -2 to 8. Flipped it becomes 0.8 and covers -8 to
    // 2.
    if (flipX) pivot.x = 1 - pivot.x;
    if (flipY) pivot.y = 1 - pivot.y;
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

Bounds SpriteRenderer::GetBounds() const { return BoundsOf(LocalRect()); }

bool SpriteRenderer::IsSolidAt(Vector2 place) const {
    Bounds bounds = GetBounds();
    if (!Enabled() || !sprite || !sprite->texture) return false;
    if (!Rect::MinMax(bounds.Min(), bounds.Max()).Contains(place)) return false;
    Rect area = LocalRect();
    Vector2 local = transform->InverseTransformPoint(place);
    if (!area.Contains(local)) return false;    // in the bounds of a turned sprite, but beside it
    if (Size() != sprite->Size()) return true;  // sliced or tiled, like a fence: solid everywhere
    Vector2 part((local.x - area.x) / area.width, (local.y - area.y) / area.height);  // 0 to 1
    // The area is mirrored already, but the pixels aren't: a place at 0.1 of a flipped sprite is
    // 0.9 in the picture.
    if (flipX) part.x = 1 - part.x;
    if (flipY) part.y = 1 - part.y;
    return PictureShape::Of(*sprite->texture, sprite->rect).IsSolid(part.x, part.y);
}

void SpriteRenderer::Draw(Painter& painter) const {
    if (!sprite || color.a <= 0) return;
    Rect area = LocalRect();
    // Starting at the right edge with a negative width covers the same area, but swaps the sides
    // of the picture.
    if (flipX) area = {area.XMax(), area.y, -area.width, area.height};
    if (flipY) area = {area.x, area.YMax(), area.width, -area.height};
    painter.SetMasking(maskInteraction);
    painter.AddSprite(*sprite, area, transform->ToWorld(), Color32(color), drawMode);
}
