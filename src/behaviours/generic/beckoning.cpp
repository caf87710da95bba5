#include "behaviours/generic/beckon.h"
#include "core/script.h"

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
        Beckon(needed);
    }
};
DESCRIBE(Beckoning, missing, sound)
.NotSaved();

}  // namespace
