/*
 * Declares the renderer for a single sprite, which is drawn whole, sliced or tiled. What is asked
 * about it from outside, such as its bounds or whether a place is solid, follows the size, pivot
 * and flips in use.
 */
#pragma once
#include "engine/draw/colored.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"

enum class SpriteDrawMode { Simple, Sliced, Tiled };

class SpriteRenderer : public Renderer, public IColored {
    COMPONENT(SpriteRenderer, Renderer)

    Ref<Sprite> GetSprite() const { return sprite; }
    void SetSprite(Ref<Sprite> sprite);
    Color GetColor() const override { return color; }
    void SetColor(Color color) override;
    // Goes through SetColor, so an equal alpha changes nothing.
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }
    bool FlipX() const { return flipX; }
    bool FlipY() const { return flipY; }
    void SetFlip(bool x, bool y);
    Vector2 Size() const;  // in units; the sprite's own in simple mode
    void SetSize(Vector2 size);
    void SetDrawMode(SpriteDrawMode mode);
    void SetMaskInteraction(SpriteMaskInteraction interaction);
    Bounds GetBounds() const override;
    bool IsSolidAt(Vector2 place) const;  // the picture is at least half opaque there, so no mere shadow
    void Draw(Painter& painter) const override;

  private:
    Rect LocalRect() const;

    Ref<Sprite> sprite;
    Color color = kWhite;
    bool flipX = false, flipY = false;
    SpriteDrawMode drawMode = SpriteDrawMode::Simple;
    SpriteMaskInteraction maskInteraction = SpriteMaskInteraction::None;
    // Counts only outside simple mode. SetSize may fill it earlier, and it is then kept for the
    // switch.
    Vector2 size;
};
