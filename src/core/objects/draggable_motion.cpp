/*
 * Animates scale, rotation and position of a draggable frame by frame, and records the socket that
 * takes it in. The routines watch the shared state and break off early: growing ends when isMoving
 * does, gliding when currentSocketParent is set. Both scaling routines refit the pointer collider
 * and tell their listeners at the end, even after breaking off. The socket methods store socket
 * and tag before they call listeners, who can therefore read both.
 */
#include "core/game/camera_bounds.h"
#include "core/game/sound_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"

// The small animations of a draggable, each a tenth of a second long, and the methods that sockets call.

static float Advance(float progress) { return std::min(progress + Time::Delta() * 10, 1.f); }

// Fits the pointer collider to the pictures at scale 1.
void KTDraggableObject::RefitPointerCollider() {
    if (!recalcCollider || !Physics()) return;
    Vector2 scale = Sprites()->Scale();
    // The collider is measured from the pictures, so the enlarged scale of a held thing must not
    // count. It is put back right after.
    Sprites()->SetScale({1, 1});
    Physics()->UpdateDragCollider();
    Sprites()->SetScale(scale);
}

Routine KTDraggableObject::YScaleAndRotate() {
    // draggableScale is in percent: 6 gives a size of 1.06.
    float from = Sprites()->LocalRotation(), size = 1 + draggableScale * 0.01f;
    for (float progress = 0; progress < 1 && isMoving;) {
        progress = Advance(progress);
        Sprites()->SetScale(Lerp(Vector2(1, 1), Vector2(size, size), progress));
        Sprites()->SetLocalRotation(LerpAngle(from, draggableRotation, progress));
        co_await NextFrame();
    }
    // A thing that was let go halfway keeps the scale and rotation it has reached.
    if (isMoving) {
        Sprites()->SetScale({size, size});
        Sprites()->SetLocalRotation(draggableRotation);
    }
    RefitPointerCollider();
    OnEndRotation(this);
}

Routine KTDraggableObject::YResetScaleAndRotation() {
    Vector2 scale = Sprites()->Scale();
    float from = Sprites()->LocalRotation();
    bool isSettled = HaveASocketParent();
    // A thing that already has a socket parent skips the animation. It also breaks off when
    // currentSocketParent is set while HaveASocketParent is still false. The lines below the loop
    // set the final values in each case.
    for (float progress = 0; !isSettled && progress < 1 && (!currentSocketParent || HaveASocketParent());) {
        progress = Advance(progress);
        Sprites()->SetScale(Lerp(scale, Vector2(1, 1), progress));
        Sprites()->SetLocalRotation(LerpAngle(from, defaultRotation, progress));
        co_await NextFrame();
    }
    Sprites()->SetScale({1, 1});
    Sprites()->SetLocalRotation(defaultRotation);
    RefitPointerCollider();
    OnEndResetRotation(this);
}

Routine KTDraggableObject::Glide(Vector2 from, Vector2 to, bool settles) {
    // Advance stops at exactly 1, so the last step lands on the target: frames of 0.04 seconds
    // give 0.4, 0.8 and 1.
    for (float progress = 0; progress < 1 && !currentSocketParent;) {
        progress = Advance(progress);
        SetWorldPosition(Lerp(from, to, progress));
        co_await NextFrame();
    }
    if (settles && !currentSocketParent) BeginDrop();
}

void KTDraggableObject::ResetTransScaleAndRotationToDefault() {
    // A routine that went on running would overwrite the default values in the next frame.
    scaleAndRotateCorutine.Stop();
    transform->SetLocalScale({1, 1, 1});
    if (auto pictures = Sprites()) {
        // When the pictures sit on the draggable's own object, this would switch on the whole
        // thing, so it is left alone.
        if (pictures->gameObject != gameObject) pictures->SetActive(true);  // a bed or a lid may have hidden it
        pictures->SetScale({1, 1});
        pictures->SetLocalRotation(defaultRotation);
    }
    OnEndResetRotation(this);
}

// ---------------------------------------------------------------------------------------------- in and out of sockets

void KTDraggableObject::PreReceivedBySocket(KTSocket* socket, const KTSocketTag* tagData) {
    currentSocketParent = socket;
    SetCurrentSocketTag(tagData ? tagData : ContainsSocketTag(socket->socketTag));
    OnBeforeSocketReceieve(this, socket);
    RefitPointerCollider();
}

void KTDraggableObject::ReceivedBySocket(KTSocket* socket, const KTSocketTag* tagData, bool playSound) {
    currentSocketParent = socket;
    SetCurrentSocketTag(tagData ? tagData : ContainsSocketTag(socket->socketTag));
    if (playSound && currentSocketTag) PlayReceiveSound(socket);
    OnOverSocketRecieve(this, socket);
}

void KTDraggableObject::PlayReceiveSound(KTSocket* socket) {
    auto& sounds = KTSoundManager::Instance();
    if (!sounds) return;
    // The socket's own clip goes first, then the one for the thing's dropSound.
    Ref<AudioClip> clip = socket->recieveClip;
    if (auto* data = clip ? nullptr : sounds->GetDropData(dropSound)) clip = data->clip;
    OwnSound sound = KeepSound(clip, socket->recieveVolume);
    if (!sound) return;
    sound.SetPitch(dropPitch);
    sound.Play();
    Destroy(sound.Controller()->gameObject, 2);
}

void KTDraggableObject::TriggerRemovedFromSocket(Object*, KTSocket* socket) { OnRemovedFromSocket(this, socket); }
