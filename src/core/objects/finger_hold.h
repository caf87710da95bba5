#pragma once
#include <optional>

#include "core/objects/arrow_timer.h"
#include "core/objects/hover_tracker.h"
#include "core/objects/input.h"

// One touch of a finger on a draggable: touches or taps the thing, lifts it, carries it and lets it go. Listeners may
// take the thing out of the finger in every event. isMoving is false then, and the rest of the work is left out.
class FingerHold {
  public:
    explicit FingerHold(KTDraggableObject& thing) : hover(thing), thing(thing) {}

    void PointerDown(Vector2 position);
    bool PointerHold(Vector2 position, int pointerIndex);
    void PointerDrag(Vector2 position, Vector2 delta);
    void PointerUp(Vector2 position);
    void LiftSoon() { touchState = TouchState::Lifts; }  // in the next PointerHold, also if the finger would only tap
    bool HasPutThingHere() const;                        // the thing still lies where a finger has let it go
    bool HasFingerMoved() const { return pointerDownPosition != pointerUpPosition; }  // between lifting and letting go
    void ForgetDownPosition() { pointerDownPosition.reset(); }                        // the finger counts as moved

    HoverTracker hover;
    bool isMoving = false;                 // the finger has lifted the thing
    float tapDelay = kLongestTap;          // 0: a touch lifts the thing at once, and never taps it
    std::optional<Vector2> pointerOffset;  // from the finger to the thing. None: found at the next touch
    Vector2 mouseDelta;                    // the thing's movement per frame, smoothed
    // Where the finger, and the thing's pivot, were when the finger lifted the thing and let it go.
    std::optional<Vector2> pointerDownPosition = Vector2();  // none after ForgetDownPosition
    Vector2 pointerUpPosition;
    Vector2 startPositionWhenPointerIsDown, positionWhenPointerIsUp;

  private:
    // What a finger does while it touches the thing without holding it.
    enum class TouchState : uint8_t {
        None,
        MayTap,  // if the finger leaves within tapDelay, it was a tap; if not, it lifts the thing
        Lifts,   // the finger has moved: it lifts the thing in the next frame
        Lifted   // at once; if a listener takes it out of the finger, the finger takes it back after a while
    };
    bool IsWaiting() const;  // before it lifts the thing
    void Tap(Vector2 position);
    void Lift(Vector2 position);
    void GrowInMenu();
    Vector2 FollowFinger(Vector2 position);
    void EnterRegionBeside(Vector2 position);
    void CompleteHover(Vector2 position);
    void EndLift(Vector2 position);

    KTDraggableObject& thing;
    ArrowTimer arrowTimer;
    TouchState touchState = TouchState::None;
    double touchStart = 0;
    std::optional<double> menuGrowthStart;  // a person in the menu strip grows a little when touched
    Vector2 lastWorldPosition;
    float offsetAnimationProgress = 0;  // from 0 to 1: how much of draggableOffset counts
    Ref<KTSocket> socketBeforeLift;
};
