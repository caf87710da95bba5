#pragma once
#include "engine/math/vector.h"

// In seconds. A finger that leaves sooner has tapped. One that stays presses a button, or lifts a thing.
constexpr float kLongestTap = 0.25f;

// A thing that reacts to a finger. Called in this order: PointerDown once; then, in every frame, PointerDrag if the
// finger moved and PointerHold in any case; PointerUp once. Positions are in the world.
struct IInput {
    virtual ~IInput() = default;
    virtual void PointerDown(Vector2 position) = 0;
    virtual void PointerUp(Vector2 position) = 0;
    // False when the object doesn't want the finger; the finger then moves the camera. The held thing with the highest
    // pointerIndex is drawn in front.
    virtual bool PointerHold(Vector2 position, int pointerIndex) = 0;
    virtual void PointerDrag(Vector2 position, Vector2 delta) = 0;
};
