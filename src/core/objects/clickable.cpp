/*
 * Turns finger events into presses with sounds, events and messages to the state machine. A plain
 * clickable presses and releases at once. One that acts as background waits until lastTime, and
 * then PointerHold decides from the distance moved whether the finger rests, which presses, or
 * slides, which leaves it to the camera. PointerUp settles a finger that lifts before that: a tap
 * gets its press and release together, a swipe gets neither.
 */
#include "core/objects/clickable.h"

#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/draw/camera.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/frame.h"

DESCRIBE(KTClickableObject, pointerDownSound, pointerDownSoundvolume, pointerUpSound, pointerUpSoundvolume,
         pointerHoldSound, pointerHoldSoundvolume, actAsBackground);
METHOD_AS(KTClickableObject, SimulatePointerDown,
          [](KTClickableObject& clickable) { clickable.SimulatePointerDown(clickable.WorldPosition()); });
METHOD_AS(KTClickableObject, SimulatePointerUp,
          [](KTClickableObject& clickable) { clickable.SimulatePointerUp(clickable.WorldPosition()); });

namespace {
constexpr float kStill = 0.01f;  // world units; a finger that moved less is at rest
constexpr float kTap = 1;        // world units; a quick finger that moved farther has swiped
Vector2 CameraPosition() {
    auto camera = Camera::Main();
    return camera ? Vector2(camera->transform->Position()) : Vector2();
}
}  // namespace

Ref<Collider2D> KTClickableObject::EventCollider() { return Get<Collider2D>(); }
Ref<Rigidbody2D> KTClickableObject::RigidbodyClickable() { return Get<Rigidbody2D>(); }

Ref<KTAudioController> KTClickableObject::PointerHoldController() {
    if (!holdSound) holdSound = LoopSound(pointerHoldSound);
    return holdSound.Controller();
}

// One sound doesn't start again while it can still be heard.
void KTClickableObject::PlayOnce(const Ref<AudioClip>& clip, float volume, int& playID) {
    auto& sounds = KTSoundManager::Instance();
    if (!clip || !sounds) return;
    // playID names the playback that this clickable started last, so the same clip played by
    // another thing doesn't block it.
    if (sounds->IsControllerWithIDPlaying(clip, playID)) return;
    auto controller = sounds->GetAt(WorldPosition(), clip, volume);
    controller->Play();
    playID = controller->PlayID();
}

void KTClickableObject::Press(Vector2 position) {
    started = true;
    pointerPosition = position;
    PlayOnce(pointerDownSound, pointerDownSoundvolume, pDownID);
    // The hold loop may still run from another finger's press, and then it goes on without a
    // restart.
    if (auto controller = PointerHoldController(); controller && !controller->IsPlaying()) {
        controller->Play();
        controller->SetVolume(1);
    }
    SimulatePointerDown(position);
}

void KTClickableObject::Release(Vector2 position) {
    started = false;
    pointerPosition = position;
    PlayOnce(pointerUpSound, pointerUpSoundvolume, pUpID);
    if (holdSound.IsPlaying()) holdSound.Stop();
    SimulatePointerUp(position);
}

void KTClickableObject::OnDisable() {
    started = false;
    // An undecided touch makes the next finger start afresh. With an old Slides or Rests,
    // PointerDown would press at once.
    touch = Touch::Undecided;
    holdSound.Stop();
}

void KTClickableObject::SimulatePointerDown(Vector2 position) {
    OnPointerDown(this, position);
    TellMachine("OnPointerDown");
}

void KTClickableObject::SimulatePointerUp(Vector2 position) {
    OnPointerUp(this, position);
    TellMachine("OnPointerUp");
}

void KTClickableObject::PointerDown(Vector2 position) {
    // Once a first finger rests or slides, a further finger has nothing left to decide and presses
    // immediately.
    if (!actAsBackground || touch != Touch::Undecided) {
        Press(position);
        return;
    }
    pressPosition = position;
    cameraPositionAtPress = CameraPosition();
    lastTime = Time::Now() + kLongestTap;
}

bool KTClickableObject::PointerHold(Vector2 position, int) {
    if (actAsBackground) {
        if (Time::Now() < lastTime) return true;
        // Decided once, from where the finger is when the wait ends. Later movement doesn't turn a
        // resting finger into a sliding one.
        if (touch == Touch::Undecided)
            touch = Distance(pressPosition, position) > kStill ? Touch::Slides : Touch::Rests;
        if (touch == Touch::Slides) return false;
        if (!started) {
            Press(position);
            return true;
        }
    }
    if (auto controller = PointerHoldController()) {
        float moved = Distance(pointerPosition, position);
        // With a pointerHoldSoundvolume of 0.8, a movement of 0.05 since the last call gives 0.4,
        // and 0.1 or more gives the full 0.8. A finger at rest silences the loop but doesn't stop
        // it.
        controller->SetVolume(moved > 0.001f ? pointerHoldSoundvolume * Clamp01(moved * 10) : 0);
    }
    pointerPosition = position;
    OnPointerHold(this, position);
    return true;
}

void KTClickableObject::PointerDrag(Vector2 position, Vector2 movement) {
    if (actAsBackground && (Time::Now() < lastTime || movement.Length() > kStill)) return;
    OnPointerDrag(this, position);
    TellMachine("OnPointerDrag");
}

// Positions are taken relative to the camera. If the camera and the finger's world position both
// move by 3, the finger has stayed at one place on the screen, and the result is zero.
Vector2 KTClickableObject::Swipe(Vector2 position) const {
    if (!actAsBackground || started || touch != Touch::Undecided) return {};
    // The camera may still be moving.
    Vector2 swipe = (position - CameraPosition()) - (pressPosition - cameraPositionAtPress);
    return swipe.Length() > kTap ? swipe : Vector2();
}

void KTClickableObject::PointerUp(Vector2 position) {
    if (!actAsBackground) {
        Release(position);
        return;
    }
    bool isSliding = touch == Touch::Slides || Swipe(position) != Vector2();
    if (isSliding && !started) {
        touch = Touch::Undecided;
        return;
    }
    // A palm that rests on it still holds it, and must not press it again. The palm may have moved a little.
    auto held = KTCameraManager::Instance()->GetCurrentObjects();
    // The finger that lifts is counted too, so only a count above 1 shows another finger.
    bool isUnderPalm = started && !isSliding && std::count(held.begin(), held.end(), this) > 1;
    if (!isSliding) touch = isUnderPalm ? Touch::Rests : Touch::Undecided;
    // A quick tap lifts before PointerHold could press, so the press is made up here, at the place
    // where the finger came down.
    if (!started) Press(pressPosition);
    Release(position);
    // Release has just cleared it. Under a palm it must be true again, or the palm's next hold
    // would press once more.
    started = isUnderPalm;
}
