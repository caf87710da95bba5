#pragma once
#include "core/script.h"

// The place nearest to `position` inside of a rectangle. Content sets two of its corners: a nozzle, a mask or a hammer
// reaches only so far.
inline Vector2 ClampToReach(const Transform* lowCorner, const Transform* highCorner, Vector2 position) {
    Vector2 low = lowCorner->Position();
    Vector2 high = highCorner->Position();
    return {Clamp(position.x, low.x, high.x), Clamp(position.y, low.y, high.y)};
}
