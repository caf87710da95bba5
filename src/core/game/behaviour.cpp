/*
 * Helpers that the town's components share: they turn and place an object in its plane, switch its
 * colliders and start its sounds. PlaySound and PlaySoundHere start a clip at once and return null
 * without a sound manager or while isQuiet. KeepSound reserves a controller and wraps it in an
 * OwnSound. OwnSound's methods test for the controller or its source first, so an empty one can be
 * used without a check: commands do nothing, and questions yield false, 0 or null.
 */
#include "core/game/behaviour.h"

#include "core/basics/named_events.h"
#include "core/basics/touch_lock.h"
#include "core/game/rooms.h"
#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "engine/machine/state_machine.h"

EVENTS_OF_THE_TOWN()

DESCRIBE(KTBehaviour);
METHODS(KTBehaviour, DestroyMe, SetCollider);
// The registered form takes no filter, so it switches all colliders of the object.
METHOD_AS(KTBehaviour, SetColliders, [](KTBehaviour& owner, bool on) { owner.SetColliders(on); });
EVENTS(KTBehaviour, OnDestroyEvent);

bool KTBehaviour::IsRoomShown() const {
    auto room = Above<KTRoom>();
    return !room || room->IsInThisRoom();
}

void KTBehaviour::LockFor(float seconds) {
    auto lock = std::make_shared<TouchLock>();
    lock->Close(this);
    // The callback shares ownership of the lock, which keeps it alive after this method has
    // returned.
    After(seconds, [lock] { lock->Open(); });
}

void KTBehaviour::SetWorldPosition(Vector2 position) {
    // One NaN coordinate is enough to reject the whole position; an infinite one passes.
    if (std::isnan(position.x) || std::isnan(position.y)) return;
    transform->SetPosition({position, WorldPosition3().z});
}

void KTBehaviour::SetLocalRotation(float degrees) {
    Vector3 euler = transform->LocalEuler();
    // Only z is replaced, so the mirror angle about y survives.
    transform->SetLocalEuler({euler.x, euler.y, degrees});
}

void KTBehaviour::SetMirrorAngle(float degrees) {
    Vector3 euler = transform->LocalEuler();
    transform->SetLocalEuler({euler.x, degrees, euler.z});
}

void KTBehaviour::RotateAround(Vector2 pivot, float angle) {
    // The turn is the difference to the target: from a local rotation of 30 to an angle of 90, it
    // is 60 degrees.
    transform->RotateAround({pivot, WorldPosition3().z}, {0, 0, 1}, angle - LocalRotation());
}

void KTBehaviour::SetCollider(bool on) {
    if (auto collider = Get<Collider2D>()) collider->SetEnabled(on);
}

void KTBehaviour::SetColliders(bool on, const std::function<bool(Collider2D*)>& wanted) {
    for (auto* collider : gameObject->GetAll<Collider2D>())
        if (!wanted || wanted(collider)) collider->SetEnabled(on);
}

void KTBehaviour::TellMachine(const char* event) {
    if (auto machine = Get<StateMachineFSM>()) machine->SendEvent(event);
}

Ref<KTIdentifier> KTBehaviour::Identifier() const { return KTUtilities::GetIdentifier(this); }

int KTBehaviour::IdentifierID() const {
    // Looks for the component directly, because Identifier() would write to the log for an object
    // without one.
    auto identifier = Get<KTIdentifier>();
    return identifier ? identifier->ID : 0;
}

// ---- sounds

Ref<KTAudioController> KTBehaviour::PlaySound(const Ref<AudioClip>& clip, float volume) {
    auto& sounds = KTSoundManager::Instance();
    return sounds && !isQuiet ? sounds->Play(clip, volume) : nullptr;
}

Ref<KTAudioController> KTBehaviour::PlaySoundHere(const Ref<AudioClip>& clip, float volume) {
    auto& sounds = KTSoundManager::Instance();
    if (!sounds || isQuiet) return nullptr;
    return sounds->Play(clip, volume, {.source = transform});
}

// Doesn't ask for isQuiet, because nothing starts here; OwnSound::Play asks at each start.
OwnSound KTBehaviour::KeepSound(const Ref<AudioClip>& clip, float volume) {
    auto& sounds = KTSoundManager::Instance();
    auto controller = sounds ? sounds->AllocForCustomUse(clip, true, true, transform) : nullptr;
    if (controller) {
        controller->SetLockZToCamera(true);
        controller->SetVolume(volume);
    }
    return OwnSound(controller);
}

OwnSound KTBehaviour::LoopSound(const Ref<AudioClip>& clip, float volume) {
    OwnSound sound = KeepSound(clip, volume);
    // Must be set before the start: OwnSound::Play lets a loop begin even while isQuiet.
    if (sound) sound.Controller()->SetLoop(true);
    return sound;
}

OwnSound::operator bool() const { return controller; }
bool OwnSound::IsPlaying() const { return controller && controller->IsPlaying(); }
void OwnSound::Play(float delay) {
    // A short sound that is refused here is dropped, not postponed.
    if (controller && (controller->Loop() || !KTBehaviour::isQuiet)) controller->Play(delay);
}
void OwnSound::Stop() {
    if (controller) controller->Stop();
}
// The Ref ends with this line and only a plain pointer remains, so the methods below fetch it anew
// each time.
AudioSource* OwnSound::Source() const { return controller ? controller->Source().get() : nullptr; }
void OwnSound::Pause() {
    // Goes to the audio source, past the controller, so unlike Stop() it doesn't ask for a delayed
    // start or a fade to be cancelled.
    if (auto* source = Source()) source->Pause();
}
void OwnSound::Resume() {
    if (auto* source = Source()) source->UnPause();
}
float OwnSound::Position() const { return Source() ? Source()->Position() : 0; }
void OwnSound::SetPosition(float seconds) {
    if (auto* source = Source()) source->SetPosition(seconds);
}
Ref<AudioClip> OwnSound::Clip() const { return Source() ? Source()->clip : nullptr; }
void OwnSound::SetClip(const Ref<AudioClip>& clip) {
    if (auto* source = Source()) source->clip = clip;
}
void OwnSound::SetVolume(float volume) {
    if (controller) controller->SetVolume(volume);
}
void OwnSound::SetPitch(float pitch) {
    if (controller) controller->SetPitch(pitch);
}
void OwnSound::FadeIn(float seconds) {
    if (controller) controller->FadeIn(seconds);
}
void OwnSound::FadeOut(float seconds) {
    if (controller) controller->FadeOut(seconds);
}
