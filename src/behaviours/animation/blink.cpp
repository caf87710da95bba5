/*
 * Blinks a light by running a tween on the _Color alpha of the sprites within it, after putting
 * them back to full strength.
 */
#include "behaviours/animation/blink.h"

#include "engine/draw/sprite_renderer.h"

static void Dim(SpriteRenderer* picture, float strength) { picture->SetValue("_Color", kWhite.WithAlpha(strength)); }

void SetBlinking(Tween::Target light, bool blinks, float seconds, float delay) {
    if (!light.object) return;
    // The name must match the one given below; otherwise a second call would leave the older tween
    // running beside the new one.
    Tween::Stop(light, "Blink");
    for (auto* picture : light.object->AllWithin<SpriteRenderer>(Inactive::Include)) {
        picture->SetAlpha(1);
        Dim(picture, 1);
    }
    if (!blinks) return;
    Ref<GameObject> lamp = light.object;
    Tween::Value(light, 1, 0, seconds,
                 [lamp](float strength) {
                     for (auto* picture : lamp->AllWithin<SpriteRenderer>())
                         if (picture->IsVisible()) Dim(picture, strength);
                 })
        .Delay(delay)
        .Ease(Ease::Linear)
        .PingPong()
        .Named("Blink");
}
