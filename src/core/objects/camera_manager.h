#pragma once
#include <deque>

#include "core/game/camera_bounds.h"
#include "core/game/general_game_manager.h"
#include "core/objects/input.h"
#include "engine/device/touch.h"
#include "engine/scene/layers.h"

class KTDraggableObject;

// Passes fingers on to the objects below them, and moves the camera. A finger that goes down on an object holds the
// object until the finger lifts. A finger on free space slides the camera, or the menu strip, which is below the world
// line y = 0. Rooms lie side by side along x, and the camera only moves along x.
class KTCameraManager : public ManagerSingleton<KTCameraManager> {
    ASSET(KTCameraManager, ManagerSingleton<KTCameraManager>)

    LayerMask interactiveLayer;  // layers in which fingers find objects
    float scrollSpeed = 0;       // of the camera, while something is carried to the edge of the screen
    LayerMask sensitiveLayer;    // not used, only read from content
    float slideSpeed = 0;        // not used, only read from content

    // The camera still shows the old room when onRoomChanged is raised.
    Event<RoomInformations*> onRoomChanged, onRoomAfterChanged;
    Event<float> onCameraMoved;                 // its new x
    Event<Vector2> onPointerDown, onPointerUp;  // in the world
    Event<Vector2> onPointerStay;               // position on the screen, in pixels
    Event<Vector2> onPointerDownUnderMenu;      // a finger on free space, above the menu line
    Event<Vector2> onUnderMoved;                // a finger moves below the menu line; its movement in pixels, negated

    // ---- rooms, camera
    static constexpr float kWhereItWas = -0.1f;  // a startLocation: the camera's last place in that room

    RoomInformations* CurrentRoom() const { return currentRoom; }
    // startLocation: 0 is the room's left end, 1 its right end. Without a startLocation, going to the room that is
    // already shown does nothing.
    void GoToRoom(const RoomInformations& room, float startLocation = kWhereItWas, float delay = 0);
    bool GoToRoom(const std::string& room, float startLocation = kWhereItWas, float delay = 0);
    void RememberRoom();  // "Play" in the start room leads back to this room
    void SendRoomChangedEvent();
    void SetToDefaultPosition(RoomInformations& room, float position = kWhereItWas);
    void SetCameraXPosition(float x) { cameraXPosition = x; }  // the camera glides there
    void Slide(Vector2 positionDelta, float speedMul = 1);     // in pixels; works once a frame
    bool Scroll(Vector2 screenPosition);                       // works near the screen's edge, once a frame
    void HitCamera();
    Ref<Transform> CameraTransform();
    Ref<Camera> GameCamera();
    Ref<KTCameraBounds> CameraBounds();
    float HalfCameraWidth();

    // ---- objects in fingers
    // Puts toSet into the finger that holds current, or into the finger with that pointerId.
    void SetDraggable(IInput* current, KTDraggableObject* toSet, Vector2 position);
    void SetDraggable(int pointerId, KTDraggableObject* toSet);
    void DropDraggable(KTDraggableObject* object);  // nothing while it sits in a socket
    void DropAllObjects();
    std::vector<IInput*> GetCurrentObjects() const;
    int GetNumberOfInputs() const { return int(inputsWithObjects.size()); }
    const std::vector<int>& InputsWithoutObjects() const { return inputsWithoutObjects; }
    IInput* GetObjectAtPosition(Vector2 position);  // what a finger would take there, also a little beside it, or null

    void HandleAwake() override;
    void HandleStart() override;
    void HandleUpdate() override;

  private:
    struct InputData {
        int pointerId;
        Ref<IInput> Input;
        Vector2 LastPosition;
        bool letGo = false;  // true while PointerUp runs on its object
    };
    IInput* GetExactlyAt(Vector2 position);
    InputData* Held(int pointerId);
    void Hold(int pointerId, IInput* object, Vector2 position);
    void LetGo(int pointerId, Vector2 position);
    void ReleaseLostFingers();
    void HandlePointerDown(Vector2 world, int pointerId);
    void HandlePointerHold(Vector2 world, const Touch& touch, int pointerIndex);
    void HandlePointerUp(Vector2 world, int pointerId);
    void HandleScrollAndSlide();
    Vector2 ScreenToWorld(Vector2 pixels) { return GameCamera()->ScreenToWorld(pixels); }

    void GoToRoomDeylayed();
    void ShowRoom(RoomInformations* room, float startLocation);
    float Within(const RoomInformations& room, float x);  // x, limited to the camera's places in the room
    void MoveTo(float x);
    // How deep x is in the band at the left (negative) or right side of the screen. 0 is outside, 1 is the edge itself.
    static float DepthAtEdge(float x);

    std::vector<InputData> inputsWithObjects;                 // in the order in which they were taken
    std::vector<int> inputsWithoutObjects;                    // oldest first
    std::vector<std::pair<int, Ref<IInput>>> inputsThatWait;  // for an object that another finger holds
    float LerpDelta = 0;                                      // pixels per frame that the camera moves by itself

    RoomInformations* currentRoom = nullptr;
    std::deque<std::pair<RoomInformations*, float>> changes;  // rooms and locations to go to; the first change runs now
    bool hasJustArrived = false;  // a finger still carries a thing at the edge since the room changed
    Vector2Int croppedFor;        // screen size for which the view was cropped last
    RoomInformations delayedRoom;
    float delayedRoomLocation = 0;
    float cameraXPosition = 0;  // where the camera glides to
    float lastCameraPositionX = 0;
    int slideFrame = -1, scrollFrame = -1;
    Ref<Camera> gameCamera;
    Ref<KTCameraBounds> cameraBounds;
};
