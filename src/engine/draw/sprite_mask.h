#pragma once
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"

// An invisible shape, taken from a sprite. Renderers and materials with a mask interaction are seen only inside it, or
// only outside. It works on all that is drawn in its sorting group, or on a range of that: from the back order to the
// front order, both included. Where masks overlap, "inside" means inside any of them.
class SpriteMask : public Renderer {
    COMPONENT(SpriteMask, Renderer)

    void SetSprite(Ref<Sprite> to);
    Bounds GetBounds() const override;
    void Draw(Painter&) const override {}
    void DrawShape(Painter& painter) const;

  private:
    friend class DrawList;
    Ref<Sprite> sprite;
    float alphaCutoff = 0.2f;  // what is less opaque isn't part of the shape
    bool isCustomRangeActive = false;
    SortingLayerId frontSortingLayerID{}, backSortingLayerID{};
    int frontSortingOrder = 0, backSortingOrder = 0;
};
