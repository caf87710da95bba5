#pragma once
#include "core/script.h"

// The place nearest to the given one inside of a rectangle. Content sets its corners: a nozzle, a mask or a hammer
// reaches only so far.
inline Vector2 Between(const Transform* low, const Transform* high, Vector2 place) {
    Vector2 least = low->Position();
    Vector2 most = high->Position();
    return {Clamp(place.x, least.x, most.x), Clamp(place.y, least.y, most.y)};
}
