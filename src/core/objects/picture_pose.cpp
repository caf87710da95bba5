/*
 * Two opposite coroutines ease a thing's pictures into the pose they have in a finger, and back to
 * their normal one. Starting either stops the other first, so that the two don't write scale and
 * rotation in turns. Both end by refitting the pointer collider to the pictures, and raise their
 * event after that.
 */
#include "core/objects/picture_pose.h"

#include "core/objects/draggable.h"
#include "engine/scene/frame.h"

// The cap makes the last step land on exactly 1, which ends the loops below: 0.9 with a frame of
// 0.03 s gives 1, not 1.2.
float NextProgress(float progress) { return std::min(progress + Time::Delta() * 10, 1.f); }

void PicturePose::ChangeToHeld() {
    resetScaleAndRotateCorutine.Stop();
    if (!scaleAndRotateCorutine) scaleAndRotateCorutine = thing.StartRoutine(YScaleAndRotate());
}

void PicturePose::ChangeToNormal() {
    scaleAndRotateCorutine.Stop();
    if (!resetScaleAndRotateCorutine) resetScaleAndRotateCorutine = thing.StartRoutine(YResetScaleAndRotation());
}

Routine PicturePose::YScaleAndRotate() {
    auto pictures = thing.Sprites();
    float startRotation = pictures->LocalRotation();
    // draggableScale is in percent: 20 gives a size of 1.2.
    float size = 1 + thing.draggableScale * 0.01f;
    for (float progress = 0; progress < 1 && thing.IsMoving();) {
        progress = NextProgress(progress);
        pictures->SetScale(Lerp(Vector2(1, 1), Vector2(size, size), progress));
        pictures->SetLocalRotation(LerpAngle(startRotation, thing.draggableRotation, progress));
        co_await NextFrame();
    }
    // If the thing stopped moving midway, the pictures keep the pose they had reached.
    if (thing.IsMoving()) {
        pictures->SetScale({size, size});
        pictures->SetLocalRotation(thing.draggableRotation);
    }
    thing.RefitPointerCollider();
    thing.OnEndRotation(&thing);
}

// A thing that is in a socket already changes at once.
Routine PicturePose::YResetScaleAndRotation() {
    auto pictures = thing.Sprites();
    Vector2 startScale = pictures->Scale();
    float startRotation = pictures->LocalRotation();
    auto isHeldOverSocket = [&] { return thing.CurrentSocketParent() && !thing.Holder(); };
    float startProgress = thing.Holder() ? 1 : 0;
    for (float progress = startProgress; progress < 1 && !isHeldOverSocket();) {
        progress = NextProgress(progress);
        pictures->SetScale(Lerp(startScale, Vector2(1, 1), progress));
        pictures->SetLocalRotation(LerpAngle(startRotation, thing.defaultRotation, progress));
        co_await NextFrame();
    }
    thing.ResetPictures();
    thing.RefitPointerCollider();
    thing.OnEndResetRotation(&thing);
}
