/*
 * Moves the camera sideways within the current room, either by a finger on free space (Slide) or
 * by a thing carried to the screen's edge (Scroll). Both write cameraXPosition, the x that Slide
 * glides towards, and the room's navigator, which is the x passed to MoveTo.
 */
#include "core/objects/camera_manager.h"

#include "core/basics/named_events.h"
#include "core/objects/draggable.h"
#include "engine/device/device.h"

DESCRIBE(KTCameraManager, interactiveLayer, sensitiveLayer, slideSpeed, scrollSpeed);
EVENTS(KTCameraManager, onPointerDown, onPointerUp, onPointerStay, onPointerDownUnderMenu, onUnderMoved);

void KTCameraManager::HandleAwake() {
    ManagerSingleton::HandleAwake();
    inputsWithObjects.clear();
    inputsWithoutObjects.clear();
    LerpDelta = 0;
}

// ---- fingers move the camera

void KTCameraManager::Slide(Vector2 positionDelta, float speedMul) {
    if (slideFrame == Time::FrameCount()) return;
    slideFrame = Time::FrameCount();
    auto room = CurrentRoom();
    if (!room) return;
    if (room->DisableSliderInThisRoom) {  // once it is unlocked, the camera goes on from where it is then
        LerpDelta = 0;
        cameraXPosition = CameraTransform()->Position().x;
        return;
    }
    // The difference of two converted points cancels the camera's own position and leaves a pure
    // distance.
    float distance = ScreenToWorld(positionDelta).x - ScreenToWorld({}).x;
    cameraXPosition = ClampToRoom(*room, cameraXPosition + distance);
    room->navigator = Lerp(CameraTransform()->Position().x, cameraXPosition, speedMul * 60 * Time::Delta());
    MoveTo(room->navigator);
}

// On a screen 1000 pixels wide, x = 25 gives -0.75, x = 500 gives 0 and x = 950 gives 0.5.
float KTCameraManager::DepthAtEdge(float x) {
    constexpr float kBand = 100;  // pixels
    float right = Device::ScreenSize().x - kBand;
    return x < kBand ? (x - kBand) / kBand : std::max((x - right) / kBand, 0.f);
}

bool KTCameraManager::Scroll(Vector2 screenPosition) {
    auto room = CurrentRoom();
    if (!room || room->DisableSliderInThisRoom) return false;
    float depth = DepthAtEdge(screenPosition.x);
    if (depth == 0 || ScreenToWorld(screenPosition).y < 0) return false;
    if (scrollFrame == Time::FrameCount()) return false;
    scrollFrame = Time::FrameCount();
    float x = CameraTransform()->Position().x;
    // Multiplying by the absolute depth squares it but keeps the sign: -0.5 becomes -0.25, still
    // to the left, and slower near the inner side of the band.
    float target = ClampToRoom(*room, x + scrollSpeed * scrollSpeed * depth * std::abs(depth));
    cameraXPosition = room->navigator = Lerp(x, target, Time::Delta() * 30);
    MoveTo(cameraXPosition);
    return true;
}

// Held things come along at once, because a finger may let go before it moves again.
void KTCameraManager::MoveHeldThings(Vector2 distance) {
    isScrollLocked = true;
    for (auto& held : inputsWithObjects) {
        // Shifted for each held object, also for those that stay put below, so that it keeps step
        // with the camera.
        held.LastPosition += distance;
        auto* thing = As<KTDraggableObject>(held.Input);
        if (thing && thing->IsMoving() && !thing->lockPosition)
            thing->SetWorldPosition(thing->WorldPosition() + distance);
    }
}
