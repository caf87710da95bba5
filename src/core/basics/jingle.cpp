#include "core/basics/jingle.h"

#include <optional>

#include "engine/audio/sound_clock.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

static std::optional<double> began;  // when the jingle began, in seconds of SoundClock
static const AtReset forgetJingle([] { began.reset(); });

void Jingle::Begin(Ref<AudioClip> clip) {
    if (!clip) return;
    auto* object = GameObject::Create("Jingle");
    Scene::Keep(object);
    auto* source = object->Add<AudioSource>();
    source->clip = clip;
    source->Play();
    Destroy(object, clip->Length() + 1);
    began = SoundClock();
}

bool Jingle::HasBegun() { return began.has_value(); }

float Jingle::Heard() {
    if (!began) began = SoundClock();
    return float(SoundClock() - *began);
}
