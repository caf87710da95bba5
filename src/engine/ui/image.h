#pragma once
#include "engine/draw/painter.h"
#include "engine/ui/graphic.h"

// Shows a sprite on a canvas, multiplied by this graphic's colour. 100 canvas units are one unit of the sprite.
class Image : public MaskableGraphic {
    COMPONENT(Image, MaskableGraphic)
    enum class ImageType { Simple, Sliced, Tiled, Filled };  // Filled: only a part of it, as on a progress bar
    enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

    Ref<Sprite> GetSprite() const { return sprite; }
    void SetSprite(Ref<Sprite> sprite);
    void SetOverrideSprite(Ref<Sprite> sprite);  // shown instead, until it is null again
    void SetFillAmount(float part);              // 0 to 1
    void Draw(Painter& painter) const override;

  private:
    const Sprite* ShownSprite() const { return overrideSprite ? overrideSprite : sprite; }
    List<Vector2> FilledPart() const;
    void DrawPart(Painter& painter, Rect area, const List<Vector2>& points) const;
    void DrawBordered(Painter& painter, Rect area) const;

    Ref<Sprite> sprite, overrideSprite;
    ImageType type = ImageType::Simple;
    bool preserveAspect = false, fillCenter = true, fillClockwise = true;
    FillMethod fillMethod = FillMethod::Radial360;
    float fillAmount = 1;
    int fillOrigin = 0;          // the side or corner where the filling starts; 0: left or bottom; others: see FanFor
    bool useSpriteMesh = false;  // only kept for saved rooms: it makes no visible difference
};
