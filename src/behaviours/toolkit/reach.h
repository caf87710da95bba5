#pragma once
#include "core/script.h"

// The place nearest to `position` inside of a rectangle. Content sets two of its corners: a nozzle, a mask or a hammer
// reaches only so far. Without a corner, there is no limit on its two sides.
inline Vector2 ClampToReach(const Transform* lowCorner, const Transform* highCorner, Vector2 position) {
    constexpr float kEndless = std::numeric_limits<float>::infinity();
    Vector2 low = lowCorner ? Vector2(lowCorner->Position()) : Vector2(-kEndless, -kEndless);
    Vector2 high = highCorner ? Vector2(highCorner->Position()) : Vector2(kEndless, kEndless);
    return {Clamp(position.x, low.x, high.x), Clamp(position.y, low.y, high.y)};
}
