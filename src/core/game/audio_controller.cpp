/*
 * Controls one AudioSource for code and content: starting, stopping, fading and the sound's
 * properties. Nearly everything goes through Source, which finds the component when it is first
 * needed, and without one the setters leave the sound alone. Fades are routines that change the
 * volume each frame; volumeAfterFade remembers the volume to return to, and EndFade puts it back.
 */
#include "core/game/audio_controller.h"

#include "core/game/sound_manager.h"

DESCRIBE(KTAudioController, DestroyWhenFinished).NotSaved().NotInContent("code makes it");
METHODS(KTAudioController, Play, Stop, FadeIn, FadeOut, SetVolume, SetPitch, SetLoop, SetIs3D, SetRolloff, SetDistance,
        SetMaxDistance, SetSpread, SetParent, SetLockZToCamera, SetCanBeUsed);
// Without an argument, content gets a fully spatial sound.
METHOD_AS(KTAudioController, Set3D,
          [](KTAudioController& sound, std::optional<float> blend) { sound.Set3D(blend.value_or(1)); });
// The method is a routine, so a call from content has to start it as well.
METHOD_AS(KTAudioController, FadeOutWithDelay,
          [](KTAudioController& sound, float delay) { sound.StartRoutine(sound.FadeOutWithDelay(delay)); });

namespace {
constexpr float kFar = 500;
// Shared by all controllers, so that a later Play has a higher number, whichever sound it starts.
int lastPlay = std::numeric_limits<int>::min() + 1;
}  // namespace

void KTAudioController::Awake() { gameObject->hideFlags |= GameObject::DontSave; }

void KTAudioController::OnDestroy() {
    // Takes the sound off the manager's list before it is gone. When the app ends, the manager may
    // have gone first.
    if (KTSoundManager::Instance()) SetLockZToCamera(false);
}

// Call this before using the field source, which is empty until then. Switching playOnAwake off
// leaves the start to Play.
Ref<AudioSource> KTAudioController::Source() const {
    if (!source && (source = Get<AudioSource>())) source->playOnAwake = false;
    return source;
}

bool KTAudioController::IsPlaying() const { return Source() && source->IsPlaying(); }

// ---- starting, ending

void KTAudioController::Play(float delay) {
    SetActive(true);
    // A fade that is cut off would leave the sound too quiet, so its final volume is set first.
    EndFade();
    playID = ++lastPlay;
    if (delay != 0)
        start = StartRoutine(YPlay(delay));
    else if (gameObject->ActiveInHierarchy())
        Begin();
}

Routine KTAudioController::YPlay(float delay) {
    co_await Seconds(delay);
    Begin();
}

void KTAudioController::Begin() {
    if (!Source()) return;
    source->Play();
    // The time runs from the real start, so a delay given to Play doesn't shorten the sound.
    if (DestroyWhenFinished && source->clip) Destroy(gameObject, source->clip->Length());
}

void KTAudioController::Stop() {
    // Also ends a delayed start or a delayed fade that still waits.
    StopAllRoutines();
    if (IsPlaying()) source->Stop();
    // Comes after the source has stopped, so that the restored volume isn't heard.
    EndFade();
}

// Content that calls a fade without an argument gives a duration of 0.
static float Usual(float duration) { return duration > 0 ? duration : 1; }
void KTAudioController::FadeIn(float duration) { Fade(YFadeIn(Usual(duration))); }
void KTAudioController::FadeOut(float duration) { Fade(YFadeOut(Usual(duration))); }

void KTAudioController::Fade(Routine how) {
    // Not EndFade: a new fade goes on from the volume reached so far, and volumeAfterFade is kept.
    fade.Stop();
    // Has to come before the new routine starts, because Play ends any fade.
    if (!IsPlaying()) Play();
    fade = StartRoutine(std::move(how));
}

Routine KTAudioController::YFadeIn(float duration) {
    volumeAfterFade = 1;
    // The duration is that of a whole fade from 0 to 1. From 0.5 with a duration of 2, it takes
    // one second.
    while (volume < 1) {
        SetVolume(volume + Time::Delta() / duration);
        co_await NextFrame();
    }
    EndFade();
}

Routine KTAudioController::YFadeOut(float duration) {
    // Set only when no earlier fade has left a value. A sound at 0.8 fades to 0, and Stop then
    // sets 0.8 again for the next Play.
    if (!volumeAfterFade) volumeAfterFade = volume;
    while (volume > 0) {
        SetVolume(volume - Time::Delta() / duration);
        co_await NextFrame();
    }
    Stop();
}

void KTAudioController::EndFade() {
    fade.Stop();
    if (volumeAfterFade) SetVolume(*volumeAfterFade);
    volumeAfterFade.reset();
}

Routine KTAudioController::FadeOutWithDelay(float delay, float duration) {
    if (!IsPlaying()) Play();
    co_await Seconds(delay);
    FadeOut(duration);
}

// ---- properties

bool KTAudioController::Loop() const { return Source() && source->loop; }
void KTAudioController::SetLoop(bool loop) {
    if (Source()) source->loop = loop;
}

void KTAudioController::SetVolume(float value) {
    // Remembered even without a source; the fades count with this value.
    volume = Clamp01(value);
    if (Source()) source->volume = volume;
}

float KTAudioController::Pitch() const { return Source() ? source->pitch : 0; }
void KTAudioController::SetPitch(float pitch) {
    if (Source()) source->pitch = pitch;
}

bool KTAudioController::is3D() const { return Source() && source->spatialBlend > 0; }
void KTAudioController::Set3D(float blend) {
    if (Source()) source->spatialBlend = blend;
}

// Numbers for content: 0 is Custom, or no source, 1 is Logarithmic and 2 is Linear.
int KTAudioController::Rolloff() const {
    if (!Source() || source->rolloffMode == AudioRolloffMode::Custom) return 0;
    return source->rolloffMode == AudioRolloffMode::Logarithmic ? 1 : 2;
}
void KTAudioController::SetRolloff(int rolloff) {
    if (!Source()) return;
    constexpr AudioRolloffMode kModes[] = {AudioRolloffMode::Custom, AudioRolloffMode::Logarithmic,
                                           AudioRolloffMode::Linear};
    // Any other number becomes Custom, which also keeps the index within the table.
    source->rolloffMode = rolloff == 1 || rolloff == 2 ? kModes[rolloff] : AudioRolloffMode::Custom;
}

float KTAudioController::Distance() const { return Source() ? source->minDistance : 0; }
void KTAudioController::SetDistance(float distance) {
    // Values outside the range fall back to a default and aren't clamped: 600 gives 1 here, but
    // 500 in SetMaxDistance.
    if (Source()) source->minDistance = distance > 0 && distance < kFar ? distance : 1;
}

float KTAudioController::MaxDistance() const { return Source() ? source->maxDistance : 0; }
void KTAudioController::SetMaxDistance(float distance) {
    if (Source()) source->maxDistance = distance > 0 && distance < kFar ? distance : kFar;
}

float KTAudioController::Spread() const { return Source() ? source->spread : 0; }
void KTAudioController::SetSpread(float partOfCircle) {
    // 0.25 becomes 90 degrees. Anything not above 0, or above 1, gives 0.
    if (Source()) source->spread = partOfCircle > 0 && partOfCircle <= 1 ? partOfCircle * 360 : 0;
}

void KTAudioController::SetParent(Transform* parent) {
    // Null is ignored, so this can't detach the sound. Otherwise it moves to the middle of its new
    // parent.
    if (!parent) return;
    transform->SetParent(parent);
    transform->SetLocalPosition({});
}

bool KTAudioController::LockZToCamera() const {
    auto& locked = KTSoundManager::Instance()->lockZToCamera;
    return std::find(locked.begin(), locked.end(), this) != locked.end();
}
void KTAudioController::SetLockZToCamera(bool on) {
    auto& locked = KTSoundManager::Instance()->lockZToCamera;
    // Removed first in either case, so that it is never in the list twice.
    std::erase(locked, this);
    if (on) locked.push_back(this);
}

bool KTAudioController::CanBeUsed() {
    // Asking can change the answer: once it is found looping or playing, it stays unusable after
    // the sound ends, until canBeUsed is set again.
    if (Loop() || IsPlaying()) canBeUsed = false;
    return canBeUsed;
}
