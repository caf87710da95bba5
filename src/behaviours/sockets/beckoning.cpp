#include "behaviours/toolkit/beckon.h"
#include "core/script.h"

namespace {

// A place that needs two things. While a finger holds one of them there, the missing one beckons.
class Beckoning : public KTResponse {
    COMPONENT(Beckoning, KTResponse)
    RGameObject missing;
    Ref<AudioClip> sound;

    void OnDraggableEnterOverMe(KTDraggableObject* thing, Vector2) override {
        auto needed = missing.Target();
        if (!needed || needed == thing->gameObject) return;
        PlaySoundHere(sound);
        Beckon(needed);
    }
};
DESCRIBE(Beckoning, missing, sound).NotSaved();

}  // namespace
