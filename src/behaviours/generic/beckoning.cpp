#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// A place that does nothing for a thing alone: while one is held there, what is missing beckons.
class Beckoning : public KTResponse {
    COMPONENT(Beckoning, KTResponse)
    RGameObject missing;
    Ref<AudioClip> sound;

    void OnDraggableEnterOverMe(Object*, KTDraggableObject* thing, Vector2) override {
        auto needed = missing.Target();
        if (!needed || needed == thing->gameObject) return;
        PlaySoundHere(sound);
        Tween::PunchScale(needed, {0.3f, 0.3f, 0}, 0.8f);
    }
};
DESCRIBE(Beckoning, missing, sound)
.NotSaved();

}  // namespace
