#pragma once
#include "engine/draw/renderer.h"

// The shape of a sprite, itself unseen. Renderers and materials that look for masks are seen only inside it, or only
// outside. It works on all that is drawn in its sorting group, or on a range of that: from the back order to the front
// one, both included. Where several lie over each other, each counts.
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
