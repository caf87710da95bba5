#pragma once
#include "core/objects/visible_place.h"
#include "core/script.h"
#include "engine/physics/physics.h"

// Finds a place for a thing that arrives where others have arrived before, so that it hides none of them: in the
// middle, or to the right or left of it. A place is taken when something lies there that can be carried away.
inline Vector2 FreePlace(const KTDraggableObject* arriving, Vector2 middle, float gap, int places = 5) {
    constexpr float kFall = 1.2f;  // units that the thing falls before it comes to rest
    for (int attempt = 0; attempt < places; ++attempt) {
        Vector2 position = middle + Vector2(gap * SidewaysStep(attempt), 0);
        auto colliders = Physics2D::OverlapBoxAll(position + Vector2(0, (0.6f - kFall) / 2), {gap / 3, 0.6f + kFall}, 0,
                                                  LayerMask::Of("L_INTERACTIVE"));
        bool isTaken = std::ranges::any_of(colliders, [arriving](auto* collider) {
            return !collider->transform->IsWithin(arriving->transform) && collider->template Above<KTDraggableObject>();
        });
        if (!isTaken) return position;
    }
    return middle;
}

// The free x nearest to the wanted one, and at least edge away from both ends of the area. The wanted x may be outside.
// It stays when no place is free.
inline float NearestFreeX(float wanted, const Bounds& area, float edge, const std::function<bool(float)>& isFree) {
    constexpr float kStep = 0.05f;
    if (isFree(wanted)) return wanted;
    float left = area.Min().x + edge, right = area.Max().x - edge;
    for (float aside = kStep; aside < area.Size().x; aside += kStep)
        for (float x : {wanted - aside, wanted + aside})
            if (x >= left && x <= right && isFree(x)) return x;
    return wanted;
}
