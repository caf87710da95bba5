/*
 * Holds the look that graphics share and asks the nearest canvas for a redraw when it changes.
 * Fades run as a routine that changes the tint frame by frame, and RawImage draws its texture as
 * one quad.
 */
#include "engine/ui/graphic.h"

#include "engine/draw/painter.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"

DESCRIBE(Graphic, material, color, raycastTarget).SavedPrefix("m_").Private({"color", "raycastTarget"});
DESCRIBE(MaskableGraphic, onCullStateChanged).SavedPrefix("m_").Private({"onCullStateChanged"});
DESCRIBE(RawImage, texture, uvRect).SavedPrefix("m_").Needs<RectTransform>();

void Graphic::Changed() {
    if (auto* canvas = Canvas::Of(this)) canvas->Redraw();
}

void Graphic::SetColor(Color to) {
    if (to == color) return;
    color = to;
    Changed();
}

void Graphic::SetMaterial(Ref<Material> to) {
    material = to;
    Changed();
}

void Graphic::SetCulled(bool culled) {
    if (culled == isCulled) return;
    isCulled = culled;
    OnCulled(culled);
}

void Graphic::FadeTint(Color to, float seconds) {
    // The old fade must stop first, or both would write the tint. The new one starts from the tint
    // reached so far.
    fading.Stop();
    if (seconds > 0) fading = StartRoutine(YFadeTint(tint, to, seconds));
    if (fading) return;
    tint = to;
    Changed();
}

Routine Graphic::YFadeTint(Color from, Color to, float seconds) {
    // Starts one frame in, so a fade of three frames shows 1/3, 2/3 and the full tint.
    for (float time = Time::kFrame; tint != to; time += Time::kFrame) {
        tint = Lerp(from, to, time / seconds);
        Changed();
        co_await NextFrame();
    }
}

void RawImage::SetTexture(Ref<Texture2D> to) {
    texture = to;
    Changed();
}

void RawImage::Draw(Painter& painter) const {
    Rect rect = GetRectTransform().GetRect();
    auto* corner = painter.AddQuads(texture, 1);
    // The corners run (0,0), (1,0), (0,1), (1,1), as parts of both rectangles.
    for (int i = 0; i < 4; ++i) {
        Vector2 part(i % 2, i / 2);
        *corner++ = {transform->TransformPoint(rect.Min() + rect.Size() * part), uvRect.Min() + uvRect.Size() * part,
                     TintedColor()};
    }
}
