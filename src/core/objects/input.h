#pragma once
#include "engine/math/vector.h"

// What a finger can take. Called in this order: PointerDown once; then, in every frame, PointerDrag if the finger moved
// and PointerHold in any case; PointerUp once. Positions are of the world.
struct IInput {
    virtual ~IInput() = default;
    virtual void PointerDown(Vector2 position) = 0;
    virtual void PointerUp(Vector2 position) = 0;
    // False when the object doesn't want the finger: it moves the camera instead. A higher index is drawn in front.
    virtual bool PointerHold(Vector2 position, int pointerIndex) = 0;
    virtual void PointerDrag(Vector2 position, Vector2 delta) = 0;
};
