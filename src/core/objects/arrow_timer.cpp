/*
 * Counts how long a held thing stays over one room arrow and then changes the room. The count
 * starts again at a different arrow, and isArrowLocked stops a second change until the finger is
 * over no arrow.
 */
#include "core/objects/arrow_timer.h"

#include "core/game/camera_bounds.h"
#include "core/objects/draggable.h"
#include "core/objects/room_navigator.h"
#include "engine/scene/frame.h"

void ArrowTimer::Update(KTDraggableObject& thing, Vector2 finger, Vector2 target) {
    auto* input = As<Component>(thing.Physics()->IsOverIInput(finger, KTPhysics::SweepType::RaycastFromMouse));
    Ref<KTRoomNavigator> navigator = GetFrom<KTRoomNavigator>(input);
    if (!navigator) isArrowLocked = false;
    if (navigator != lastNavigator) {
        timeOverNavigator = 0;
        lastNavigator = navigator;
        return;
    }
    if (!navigator || isArrowLocked) return;
    timeOverNavigator += Time::Delta();
    if (timeOverNavigator <= KTDraggableObject::ChangeRoomTime) return;
    timeOverNavigator = 0;
    if (navigator->ignoreAutomaticRoomChange || thing.roomIgnoreInterogations.Invoke(&navigator->goToRoom)) return;
    auto& camera = KTCameraBounds::Instance();
    float cameraXBefore = camera->WorldPosition().x;
    isArrowLocked = true;
    navigator->ChangeRoom(false, true);
    // If the camera goes from x 5 to x 25, a target at x 8 becomes 28, so the thing keeps its
    // place on the screen.
    if (thing.IsMoving()) thing.SetWorldPosition(target + Vector2(camera->WorldPosition().x - cameraXBefore, 0));
}
