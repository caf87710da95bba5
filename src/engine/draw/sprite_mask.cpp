#include "engine/draw/sprite_mask.h"

#include "engine/draw/painter.h"

DESCRIBE(SpriteMask, alphaCutoff, isCustomRangeActive, frontSortingLayerID, frontSortingOrder, backSortingLayerID,
         backSortingOrder, sprite);

void SpriteMask::SetSprite(Ref<Sprite> to) {
    sprite = to;
    Changed();
}

Bounds SpriteMask::GetBounds() const { return BoundsOf(sprite ? sprite->LocalRect() : Rect()); }

void SpriteMask::DrawShape(Painter& painter) const {
    if (!sprite || !sprite->texture) return;
    // The shader for masks takes the alpha as the least opacity of the shape.
    painter.AddSprite(*sprite, sprite->LocalRect(), transform->ToWorld(), Color32(kWhite.WithAlpha(alphaCutoff)));
}
