#include "core/objects/camera_manager.h"

#include "core/basics/debug_log.h"
#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "core/game/save_manager.h"
#include "core/objects/draggable.h"
#include "core/persistence/sharing.h"

DESCRIBE(KTCameraManager, interactiveLayer, sensitiveLayer, slideSpeed, scrollSpeed);

Ref<Camera> KTCameraManager::GameCamera() {
    if (!gameCamera) gameCamera = KTGameManager::Instance()->gameCamera;
    return gameCamera;
}

Ref<Transform> KTCameraManager::CameraTransform() { return GameCamera()->transform; }

Ref<KTCameraBounds> KTCameraManager::CameraBounds() {
    if (!cameraBounds) cameraBounds = GameCamera()->Get<KTCameraBounds>();
    return cameraBounds;
}

float KTCameraManager::HalfCameraWidth() { return GameCamera()->orthographicSize * GameCamera()->Aspect(); }
void KTCameraManager::HitCamera() { CameraBounds()->Shake(); }

void KTCameraManager::HandleAwake() {
    ManagerSingleton::HandleAwake();
    currentRoom = nullptr;  // it belongs to the scene before a reset, and must not be remembered as the last room
    inputsWithObjects.clear();
    inputsWithoutObjects.clear();
    changes.clear();
    LerpDelta = 0;
}

void KTCameraManager::HandleStart() {
    // No finger may hold a thing while the town is saved. Remove first, because this manager outlives the scene and may
    // have joined already.
    KTSharing::Instance()->onBeforeSave.Remove(this, &Self::DropAllObjects);
    KTSharing::Instance()->onBeforeSave.Add(this, &Self::DropAllObjects);

    auto& camera = *GameCamera();
    auto screen = Camera::ScreenSize();
    float width = 16.f / 9 * screen.y / screen.x;  // wider screens get bars
    if (width < 1) camera.viewport = {(1 - width) / 2, 0, width, 1};

    // A second camera draws the objects of the overlay layer over everything, also over the bars.
    constexpr int kOverlay = 1;
    auto* overlay = GameObject::Create("OverlayCamera", camera.transform)->Add<Camera>();
    overlay->orthographicSize = camera.orthographicSize;
    overlay->clear = CameraClear::Nothing;
    overlay->depth = camera.depth + 1;
    overlay->cullingMask = {1 << kOverlay};
    camera.cullingMask.value &= ~(1 << kOverlay);
}

// ---- movement

float KTCameraManager::Within(const RoomInformations& room, float x) {
    float middle = (room.leftLimit + room.rightLimit) / 2;
    float reach = std::max(0.f, (room.rightLimit - room.leftLimit) / 2 - HalfCameraWidth());
    return Clamp(x, middle - reach, middle + reach);
}

void KTCameraManager::MoveTo(float x) {
    auto position = CameraTransform()->Position();
    if (position.x != x) CameraTransform()->SetPosition({x, position.y, position.z});
    if (lastCameraPositionX == x) return;
    lastCameraPositionX = x;
    onCameraMoved(x);
}

void KTCameraManager::Slide(Vector2 positionDelta, float speedMul) {
    if (slideFrame == Time::Frame()) return;
    slideFrame = Time::Frame();
    if (!currentRoom) return;
    if (currentRoom->DisableSliderInThisRoom) {  // once it is unlocked, the camera goes on from where it is then
        LerpDelta = 0;
        cameraXPosition = CameraTransform()->Position().x;
        return;
    }
    float distance = ScreenToWorld(positionDelta).x - ScreenToWorld({}).x;
    cameraXPosition = Within(*currentRoom, cameraXPosition + distance);
    currentRoom->navigator = Lerp(CameraTransform()->Position().x, cameraXPosition, speedMul * 60 * Time::Delta());
    MoveTo(currentRoom->navigator);
}

float KTCameraManager::DepthAtEdge(float x) {
    constexpr float kBand = 100;  // pixels
    float right = Camera::ScreenSize().x - kBand;
    return x < kBand ? (x - kBand) / kBand : std::max((x - right) / kBand, 0.f);
}

bool KTCameraManager::Scroll(Vector2 screenPosition) {
    if (!currentRoom || currentRoom->DisableSliderInThisRoom) return false;
    float depth = DepthAtEdge(screenPosition.x);
    if (depth == 0 || ScreenToWorld(screenPosition).y < 0) return false;
    if (scrollFrame == Time::Frame()) return false;
    scrollFrame = Time::Frame();
    float x = CameraTransform()->Position().x;
    float target = Within(*currentRoom, x + scrollSpeed * scrollSpeed * depth * std::abs(depth));
    cameraXPosition = currentRoom->navigator = Lerp(x, target, Time::Delta() * 30);
    MoveTo(cameraXPosition);
    return true;
}

void KTCameraManager::SetToDefaultPosition(RoomInformations& room, float position) {
    // A room that is narrower than the screen fills the screen's height, with bars at both sides.
    auto screen = croppedFor = Camera::ScreenSize();
    float roomAspect = (room.rightLimit - room.leftLimit) / (2 * GameCamera()->orthographicSize);
    float width = roomAspect > 0 ? std::min(1.f, roomAspect * screen.y / screen.x) : 1;
    GameCamera()->viewport = {(1 - width) / 2, 0, width, 1};

    if (position >= 0) room.navigator = Lerp(room.leftLimit, room.rightLimit, position);
    cameraXPosition = room.navigator = Within(room, room.navigator);
    MoveTo(room.navigator);
}

// ---- rooms

bool KTCameraManager::GoToRoom(const std::string& name, float startLocation, float delay) {
    auto* room = KTGeneralGameManager::Instance()->ReturnReferencedRoom(name);
    if (room) GoToRoom(*room, startLocation, delay);
    return room;
}

void KTCameraManager::GoToRoom(const RoomInformations& room, float startLocation, float delay) {
    auto& general = *KTGeneralGameManager::Instance();
    auto& timers = KTGameManager::Instance()->eventsDispatcher;
    ISurroundings::Tell(&ISurroundings::LogRoom, room.RoomName);
    if (general.IsStartRoom(&room)) DropAllObjects();
    timers.RemoveTimedEvent({this, &Self::GoToRoomDeylayed});
    if (currentRoom && currentRoom->RoomName != room.RoomName) RememberRoom();
    if (delay != 0) {
        delayedRoom = room;
        delayedRoomLocation = startLocation;
        timers.AddTimedEvent({this, &Self::GoToRoomDeylayed}, delay);
        return;
    }
    auto* target = general.ReturnReferencedRoom(room);
    if (startLocation != kWhereItWas || target != currentRoom) ShowRoom(target, startLocation);
}

void KTCameraManager::GoToRoomDeylayed() {
    KTGameManager::Instance()->eventsDispatcher.RemoveTimedEvent({this, &Self::GoToRoomDeylayed});
    auto* target = KTGeneralGameManager::Instance()->ReturnReferencedRoom(delayedRoom);
    if (target != currentRoom) ShowRoom(target, delayedRoomLocation);
}

void KTCameraManager::RememberRoom() {
    auto* progress = KTSaveManager::Instance().get();
    if (!progress || !currentRoom || KTGeneralGameManager::Instance()->IsStartRoom(currentRoom)) return;
    float x = CameraTransform()->Position().x;
    progress->roomInformations = {currentRoom->RoomName,
                                  InverseLerp(currentRoom->leftLimit, currentRoom->rightLimit, x)};
    progress->SaveSoon();
}

void KTCameraManager::ShowRoom(RoomInformations* room, float startLocation) {
    if (!room) {
        KTCDebugLogDisplayer::OwnPrinter("Room is null");
        return;
    }
    changes.emplace_back(room, startLocation);
    if (changes.size() > 1) return;  // a listener of another change called this; that call's loop makes this change
    for (; !changes.empty(); changes.pop_front()) {
        auto [newRoom, location] = changes.front();
        currentRoom = newRoom;
        hasJustArrived = true;
        onRoomChanged(newRoom);
        float before = CameraTransform()->Position().x;
        SetToDefaultPosition(*newRoom, location);
        // Held things come along at once, because a finger may let go before it moves again.
        Vector2 shift{CameraTransform()->Position().x - before, 0};
        for (auto& held : inputsWithObjects) {
            held.LastPosition += shift;
            auto* thing = As<KTDraggableObject>(held.Input);
            if (thing && thing->IsMoving() && !thing->lockPosition)
                thing->SetWorldPosition(thing->WorldPosition() + shift);
        }
        onRoomAfterChanged(newRoom);
    }
}

void KTCameraManager::SendRoomChangedEvent() { onRoomChanged(currentRoom); }
