#pragma once
#include <deque>

#include "core/game/camera_bounds.h"
#include "core/game/general_game_manager.h"
#include "core/objects/input.h"
#include "engine/device/touch.h"
#include "engine/scene/layers.h"

class KTDraggableObject;

// Where fingers enter the game, and who moves the camera. A finger that goes down on an object holds it until it lifts;
// one on nothing slides the camera, or the menu strip below the world line y = 0. Rooms lie side by side along x, and
// the camera only ever moves along x.
class KTCameraManager : public ManagerSingleton<KTCameraManager> {
    ASSET(KTCameraManager, ManagerSingleton<KTCameraManager>)

    LayerMask interactiveLayer;  // where objects are picked
    float scrollSpeed = 0;       // of the camera, while something is carried to the edge of the screen
    LayerMask sensitiveLayer;    // only kept
    float slideSpeed = 0;        // only kept

    // The camera still shows the old room when onRoomChanged is raised.
    Event<RoomInformations*> onRoomChanged, onRoomAfterChanged;
    Event<float> onCameraMoved;                 // its new x
    Event<Vector2> onPointerDown, onPointerUp;  // in the world
    Event<Vector2> onPointerStay;               // on the screen
    Event<Vector2> onPointerDownUnderMenu;      // on nothing, above the menu line
    Event<Vector2> onUnderMoved;                // free, below the menu line: pixels against the finger's movement

    // ---- rooms, camera
    static constexpr float kWhereItWas = -0.1f;  // a room shows what it showed when it was left

    RoomInformations* CurrentRoom() const { return currentRoom; }
    // startLocation: 0 is the room's left end, 1 its right end. Without one, going to the room already shown does
    // nothing.
    void GoToRoom(const RoomInformations& room, float startLocation = kWhereItWas, float delay = 0);
    bool GoToRoom(const std::string& room, float startLocation = kWhereItWas, float delay = 0);
    void RememberRoom();  // "Play" goes on there
    void SendRoomChangedEvent();
    void SetToDefaultPosition(RoomInformations& room, float position = kWhereItWas);
    void SetCameraXPosition(float x) { cameraXPosition = x; }  // the camera glides there
    void Slide(Vector2 positionDelta, float speedMul = 1);     // pixels; once a frame
    bool Scroll(Vector2 screenPosition);                       // near the edge of the screen; once a frame
    void HitCamera();
    Ref<Transform> CameraTransform();
    Ref<Camera> GameCamera();
    Ref<KTCameraBounds> CameraBounds();
    float HalfCameraWidth();

    // ---- held by fingers
    // The finger that holds current, or the finger itself, holds toSet from now on.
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
        bool letGo = false;  // its object is just being told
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
    float Within(const RoomInformations& room, float x);  // as far as the camera may go
    void MoveTo(float x);
    // How far a finger is in the band at the left (below 0) or right side of the screen; 1 is the very edge.
    static float DepthAtEdge(float x);

    std::vector<InputData> inputsWithObjects;                 // in the order in which they were taken
    std::vector<int> inputsWithoutObjects;                    // oldest first
    std::vector<std::pair<int, Ref<IInput>>> inputsThatWait;  // for what another finger holds
    float LerpDelta = 0;                                      // pixels a frame that the camera still coasts

    RoomInformations* currentRoom = nullptr;
    std::deque<std::pair<RoomInformations*, float>> changes;  // to which room and location; the first one happens now
    bool hasJustArrived = false;  // no finger that carries something has been away from the edge since
    Vector2Int croppedFor;        // the size of the screen
    RoomInformations delayedRoom;
    float delayedRoomLocation = 0;
    float cameraXPosition = 0;  // where the camera glides to
    float lastCameraPositionX = 0;
    int slideFrame = -1, scrollFrame = -1;
    Ref<Camera> gameCamera;
    Ref<KTCameraBounds> cameraBounds;
};
