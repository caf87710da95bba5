#pragma once
#include "core/game/room_camera.h"
#include "core/objects/input.h"
#include "engine/device/touch.h"
#include "engine/scene/layers.h"

class KTDraggableObject;

// Passes fingers on to the objects below them. A finger that goes down on an object holds the object until the finger
// lifts. A finger on free space slides the camera, or the menu strip, which is below the world line y = 0.
class KTCameraManager : public ManagerSingleton<KTCameraManager, RoomCamera> {
    ASSET(KTCameraManager, RoomCamera)

    LayerMask interactiveLayer;  // layers in which fingers find objects
    float scrollSpeed = 0;       // how fast the camera moves while a thing is carried to the edge of the screen
    LayerMask sensitiveLayer;    // not used, only read from content
    float slideSpeed = 0;        // not used, only read from content

    Event<Vector2> onPointerDown, onPointerUp;  // in the world
    Event<Vector2> onPointerStay;               // position on the screen, in pixels
    Event<Vector2> onPointerDownUnderMenu;      // a finger on free space, above the menu line
    Event<Vector2> onUnderMoved;                // a finger moves below the menu line; its movement in pixels, negated

    // ---- objects in fingers
    // Puts toSet into the finger that holds current, or into the finger with that pointerId.
    void SetDraggable(IInput* current, KTDraggableObject* toSet, Vector2 position);
    void SetDraggable(int pointerId, KTDraggableObject* toSet);
    void DropDraggable(KTDraggableObject* object);  // does nothing while it sits in a socket
    void DropAllObjects() override;
    List<IInput*> GetCurrentObjects() const;
    int GetNumberOfInputs() const { return int(inputsWithObjects.size()); }
    const List<int>& InputsWithoutObjects() const { return inputsWithoutObjects; }
    // What a finger would take there, also a little beside it, or null. With lastThing, the answer is as if all other
    // things had been carried away.
    IInput* GetObjectAtPosition(Vector2 position, const KTDraggableObject* lastThing = nullptr);

    // ---- fingers move the camera
    void SetCameraXPosition(float x) { cameraXPosition = x; }  // the next Slide glides there
    void Slide(Vector2 positionDelta, float speedMul = 1);     // in pixels; works once a frame
    bool Scroll(Vector2 screenPosition);                       // works near the screen's edge, once a frame

    void HandleAwake() override;
    void HandleUpdate() override;

  private:
    struct InputData {
        int pointerId;
        Ref<IInput> Input;
        Vector2 LastPosition;
        bool isBeingReleased = false;  // true while PointerUp runs on its object
    };
    struct WaitingFinger {
        int pointerId;
        Ref<IInput> object;
    };
    IInput* GetObjectExactlyAt(Vector2 position, const KTDraggableObject* lastThing);
    InputData* FindHeld(int pointerId);
    void Hold(int pointerId, IInput* object, Vector2 position);
    void LetGo(int pointerId, Vector2 position);
    void ReleaseLostFingers();
    void HandlePointerDown(Vector2 world, int pointerId);
    void HandlePointerHold(Vector2 world, const Touch& touch, int pointerIndex);
    void HandlePointerUp(Vector2 world, int pointerId);
    void HandleScrollAndSlide();
    void MoveHeldThings(Vector2 distance) override;
    // How deep x is in the band at the left (negative) or right side of the screen. 0 is outside, 1 is the edge itself.
    static float DepthAtEdge(float x);

    List<InputData> inputsWithObjects;   // in the order in which they were taken
    List<int> inputsWithoutObjects;      // the first one moves the camera
    List<WaitingFinger> waitingFingers;  // for objects that other fingers hold
    float LerpDelta = 0;                 // pixels per frame that the camera moves by itself
    bool isScrollLocked = false;         // since the room changed, until no finger carries a thing at the edge
    int slideFrame = -1, scrollFrame = -1;
};
