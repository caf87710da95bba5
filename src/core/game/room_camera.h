#pragma once
#include <deque>

#include "core/game/camera_bounds.h"
#include "core/game/general_game_manager.h"

// Shows one room of the town, and goes to other rooms. Rooms lie side by side along x, and the camera only moves along
// x. There is one, the KTCameraManager: it adds the fingers, which carry things and move the camera.
class RoomCamera : public ManagerSingleton<RoomCamera> {
    ASSET(RoomCamera, ManagerSingleton<RoomCamera>)

    // The camera still shows the old room when onRoomChanged is raised.
    Event<RoomInformations*> onRoomChanged, onRoomAfterChanged;
    Event<float> onCameraMoved;  // its new x

    static constexpr float kLastLocation = -0.1f;  // a startLocation: the camera's last position in that room

    Maybe<RoomInformations> CurrentRoom() const { return currentRoom; }
    // startLocation: 0 is the room's left end, 1 its right end. Going to the room that is already shown does nothing
    // without a startLocation, or with a delay.
    void GoToRoom(const RoomInformations& room, float startLocation = kLastLocation, float delay = 0);
    bool GoToRoom(const std::string& room, float startLocation = kLastLocation, float delay = 0);
    void RememberRoom();  // "Play" in the start room leads back to this room
    void SendRoomChangedEvent();
    void SetToDefaultPosition(RoomInformations& room, float position = kLastLocation);
    void UpdateCrop();  // hides what is beside the room that is shown
    void HitCamera();
    Ref<Transform> CameraTransform();
    Ref<Camera> GameCamera();
    Ref<KTCameraBounds> CameraBounds();
    float HalfCameraWidth();

    void HandleAwake() override;
    void HandleStart() override;
    void HandleUpdate() override;

  protected:
    // What happens to things in fingers.
    virtual void DropAllObjects() {}                      // nobody carries anything into the start room
    virtual void MoveHeldThings(Vector2 /*distance*/) {}  // the camera has jumped that far, to another room

    Vector2 ScreenToWorld(Vector2 pixels) { return GameCamera()->ScreenToWorld(pixels); }
    float ClampToRoom(const RoomInformations& room, float x);  // x, limited to the camera's positions in the room
    void MoveTo(float x);

    float cameraXPosition = 0;  // where the camera glides to

  private:
    void Crop(float aspect);  // shows a picture with at most this width, in heights; bars cover the rest of the screen
    void CropTo(const RoomInformations& room);
    void GoToRoomDeylayed();
    void ShowRoom(RoomInformations* room, float startLocation);

    RoomInformations* currentRoom = nullptr;
    std::deque<std::pair<RoomInformations*, float>> pendingRoomChanges;  // with locations; the first one runs now
    Vector2Int screenSizeAtCrop;
    RoomInformations delayedRoom;
    float delayedRoomLocation = 0;
    float lastCameraPositionX = 0;
    Ref<Camera> gameCamera;
    Ref<KTCameraBounds> cameraBounds;
};
