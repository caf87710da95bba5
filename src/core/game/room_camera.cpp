/*
 * Turns a request for a room into a crop of the screen, a camera position along x and the events
 * around the change. GoToRoom finds the room, at once or after a timer, and ShowRoom queues it and
 * makes the changes one after another. SetToDefaultPosition crops first and then places the camera
 * within the room's limits. Where the camera stood goes into the save as a fraction of the room's
 * width, so that KTRoomNavigator can hand it back as a startLocation.
 */
#include "core/game/room_camera.h"

#include "core/basics/named_events.h"
#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "core/game/save_manager.h"
#include "engine/device/device.h"

DESCRIBE(RoomCamera);
EVENTS(RoomCamera, onRoomChanged, onRoomAfterChanged, onCameraMoved);

Ref<Camera> RoomCamera::GameCamera() {
    if (!gameCamera) gameCamera = KTGameManager::Instance()->gameCamera;
    return gameCamera;
}

Ref<Transform> RoomCamera::CameraTransform() { return GameCamera()->transform; }

Ref<KTCameraBounds> RoomCamera::CameraBounds() {
    if (!cameraBounds) cameraBounds = GameCamera()->Get<KTCameraBounds>();
    return cameraBounds;
}

float RoomCamera::HalfCameraWidth() { return GameCamera()->orthographicSize * GameCamera()->Aspect(); }
void RoomCamera::HitCamera() { CameraBounds()->Shake(); }

void RoomCamera::HandleAwake() {
    ManagerSingleton::HandleAwake();
    currentRoom = nullptr;  // it belongs to the scene before a reset, and must not be remembered as the last room
    pendingRoomChanges.clear();
}

void RoomCamera::HandleStart() {
    if (!currentRoom) Crop(16.f / 9);  // as long as no room is shown
    auto& camera = *GameCamera();
    // A second camera draws the objects of the overlay layer over everything, also over the bars.
    auto* overlay = GameObject::Create("OverlayCamera", camera.transform)->Add<Camera>();
    // As a child of the main camera it moves along with it. The layer is taken out of the main
    // camera's mask below, or its objects would be drawn twice.
    overlay->orthographicSize = camera.orthographicSize;
    overlay->clear = CameraClear::Nothing;
    overlay->depth = camera.depth + 1;
    overlay->cullingMask = LayerMask::Of("Overlay");
    camera.cullingMask.value &= ~overlay->cullingMask.value;
}

void RoomCamera::HandleUpdate() {
    // CropTo stores the screen size, so this runs once per change of size and not in each frame.
    if (currentRoom && screenSizeAtCrop != Device::ScreenSize()) SetToDefaultPosition(*currentRoom);
}

// ---- movement

float RoomCamera::ClampToRoom(const RoomInformations& room, float x) {
    // With limits 0 and 10 and half a camera width of 3, x stays within 3 and 7. In a room
    // narrower than the camera reach is 0, and the camera stays in the middle.
    float middle = (room.leftLimit + room.rightLimit) / 2;
    float reach = std::max(0.f, (room.rightLimit - room.leftLimit) / 2 - HalfCameraWidth());
    return Clamp(x, middle - reach, middle + reach);
}

void RoomCamera::MoveTo(float x) {
    auto position = CameraTransform()->Position();
    if (position.x != x) CameraTransform()->SetPosition({x, position.y, position.z});
    // Tested apart from the position: if something else has moved the camera, it is put back, but
    // listeners hear only of a new x.
    if (lastCameraPositionX == x) return;
    lastCameraPositionX = x;
    onCameraMoved(x);
}

void RoomCamera::Crop(float aspect) {
    auto screen = Device::ScreenSize();
    // A room as wide as it is high on a screen of 2000 by 1000 gets width 0.5, and the viewport
    // starts at 0.25. An aspect of 0 or less uses the full width.
    float width = aspect > 0 ? std::min(1.f, aspect * screen.y / screen.x) : 1;
    GameCamera()->viewport = {(1 - width) / 2, 0, width, 1};
}

// A room that is narrower than the screen fills the screen's height.
void RoomCamera::CropTo(const RoomInformations& room) {
    screenSizeAtCrop = Device::ScreenSize();
    Crop((room.rightLimit - room.leftLimit) / (2 * GameCamera()->orthographicSize));
}

void RoomCamera::UpdateCrop() {
    if (currentRoom) CropTo(*currentRoom);
}

void RoomCamera::SetToDefaultPosition(RoomInformations& room, float position) {
    CropTo(room);
    // kLastLocation is negative and so keeps the room's navigator. Otherwise 0.25 in a room from
    // 10 to 30 sets it to 15. It is stored before clamping.
    if (position >= 0) room.navigator = Lerp(room.leftLimit, room.rightLimit, position);
    cameraXPosition = ClampToRoom(room, room.navigator);  // a narrower window goes back to where the player looked
    MoveTo(cameraXPosition);
}

// ---- rooms

bool RoomCamera::GoToRoom(const std::string& name, float startLocation, float delay) {
    auto* room = KTGeneralGameManager::Instance()->ReturnReferencedRoom(name);
    // False for an unknown name lets the caller choose another room.
    if (room) GoToRoom(*room, startLocation, delay);
    return room;
}

void RoomCamera::GoToRoom(const RoomInformations& room, float startLocation, float delay) {
    auto& general = *KTGeneralGameManager::Instance();
    auto& timers = KTGameManager::Instance()->eventsDispatcher;
    ISurroundings::Tell(&ISurroundings::LogRoom, room.RoomName);
    if (general.IsStartRoom(&room)) DropAllObjects();
    // A new request replaces one that still waits, so an old timer can't pull the player away
    // later.
    timers.RemoveTimedEvent({this, &Self::GoToRoomDeylayed});
    // Must come before the change, while the camera still stands in the old room.
    if (currentRoom && currentRoom->RoomName != room.RoomName) RememberRoom();
    if (delay != 0) {
        delayedRoom = room;
        delayedRoomLocation = startLocation;
        timers.AddTimedEvent({this, &Self::GoToRoomDeylayed}, delay);
        return;
    }
    // The room passed in may be a copy. Only the manager's own object can be compared with
    // currentRoom by pointer.
    auto* target = general.ReturnReferencedRoom(room);
    if (startLocation != kLastLocation || target != currentRoom) ShowRoom(target, startLocation);
}

void RoomCamera::GoToRoomDeylayed() {
    KTGameManager::Instance()->eventsDispatcher.RemoveTimedEvent({this, &Self::GoToRoomDeylayed});
    auto* target = KTGeneralGameManager::Instance()->ReturnReferencedRoom(delayedRoom);
    if (target != currentRoom) ShowRoom(target, delayedRoomLocation);
}

void RoomCamera::RememberRoom() {
    auto* progress = KTSaveManager::Instance().get();
    if (!progress || !currentRoom || KTGeneralGameManager::Instance()->IsStartRoom(currentRoom)) return;
    float x = CameraTransform()->Position().x;
    progress->roomInformations = {currentRoom->RoomName,
                                  InverseLerp(currentRoom->leftLimit, currentRoom->rightLimit, x)};
    progress->SaveSoon();
}

void RoomCamera::ShowRoom(RoomInformations* room, float startLocation) {
    if (!room) {
        LogWarning("Room is null");
        return;
    }
    pendingRoomChanges.emplace_back(room, startLocation);
    // When a listener of another change calls this, that call's loop makes this change.
    if (pendingRoomChanges.size() > 1) return;
    for (; !pendingRoomChanges.empty(); pendingRoomChanges.pop_front()) {
        // The entry is popped only after the listeners have run, so a nested ShowRoom finds the
        // queue filled and returns.
        auto [newRoom, location] = pendingRoomChanges.front();
        currentRoom = newRoom;
        onRoomChanged(newRoom);
        float cameraXBefore = CameraTransform()->Position().x;
        SetToDefaultPosition(*newRoom, location);
        // Carried things keep their place on the screen: when the camera jumps from 5 to 25, they
        // move by 20.
        MoveHeldThings({CameraTransform()->Position().x - cameraXBefore, 0});
        onRoomAfterChanged(newRoom);
    }
}

void RoomCamera::SendRoomChangedEvent() {
    if (currentRoom) onRoomChanged(currentRoom);  // without rooms there is none
}
