#pragma once
#include "core/script.h"

// The nearest place between two corners, which content sets: so far a nozzle, a mask or a hammer reaches.
inline Vector2 Between(const Transform* low, const Transform* high, Vector2 place) {
    Vector2 least = low->Position(), most = high->Position();
    return {Clamp(place.x, least.x, most.x), Clamp(place.y, least.y, most.y)};
}
