/*
 * Plays one clip across scene changes and measures the time since it began on the sound clock.
 */
#include "core/basics/jingle.h"

#include <optional>

#include "engine/audio/sound_clock.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

static std::optional<double> startTime;  // when the jingle began, in seconds of SoundClock
static const AtReset forgetJingle([] { startTime.reset(); });

void Jingle::Start(Ref<AudioClip> clip) {
    if (!clip) return;
    auto* object = GameObject::Create("Jingle");
    Scene::KeepAcrossScenes(object);
    auto* source = object->Add<AudioSource>();
    source->clip = clip;
    source->Play();
    // No scene change removes the object, so it gets its own end: a clip of 3 seconds goes after
    // 4.
    Destroy(object, clip->Length() + 1);
    startTime = SoundClock();
}

bool Jingle::HasStarted() { return startTime.has_value(); }

float Jingle::SecondsSinceStart() {
    if (!startTime) startTime = SoundClock();
    return float(SoundClock() - *startTime);
}
