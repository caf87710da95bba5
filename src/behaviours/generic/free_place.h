#pragma once
#include "core/script.h"
#include "engine/physics/physics.h"

// Where the next one of several that arrive at the same place stands so that it hides none of those before it: in the
// middle, or to the right or left of it, as far as there is nothing to be carried away.
inline Vector2 FreePlace(Vector2 middle, float gap, int places = 5) {
    for (int i = 0; i < places; ++i) {
        Vector2 place = middle + Vector2(gap * float((i + 1) / 2) * (i % 2 ? 1.f : -1.f), 0);
        auto there = Physics2D::OverlapPointAll(place + Vector2(0, 0.4f), LayerMask::Of("L_INTERACTIVE"));
        if (std::none_of(there.begin(), there.end(), [](auto* one) { return one->template Above<KTDraggableObject>(); }))
            return place;
    }
    return middle;
}
