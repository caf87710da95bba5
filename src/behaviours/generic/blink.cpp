/*
 * Fades a light through the _Color value it is drawn with, while the alpha of its pictures stays
 * at 1.
 */
#include "behaviours/generic/blink.h"

#include "engine/draw/renderer.h"

static void Dim(GameObject* light, float strength) {
    for (auto* picture : light->AllBelow<SpriteRenderer>(Inactive::Include)) {
        picture->SetValue("_Color", kWhite.WithAlpha(strength));
        picture->OnMoved();  // it is drawn anew
    }
}

void Blink(Tween::Target light, bool on, float seconds, float delay) {
    if (!light.object) return;
    // Comes before the light is set to full strength, or a tween still running could dim it again.
    Tween::Stop(light, "Blink");
    for (auto* picture : light.object->AllBelow<SpriteRenderer>(Inactive::Include)) picture->SetAlpha(1);
    Dim(light.object, 1);
    if (!on) return;
    Ref<GameObject> lamp = light.object;
    Tween::Value(light, 1, 0, seconds, [lamp](float strength) { Dim(lamp, strength); })
        .Delay(delay)
        .Ease(Ease::Linear)
        .PingPong()
        .Named("Blink");
}
