#pragma once
#include "behaviours/characters/character.h"

// True when somebody, except for `newcomer`, is so near this place that one would hide the other. People who wait in
// the menu strip count where they will be again. width: of a face.
inline bool IsSomebodyAt(Vector2 position, const KTDraggableObject* newcomer = nullptr, float width = 0.9f) {
    return std::ranges::any_of(KTECharacterController::characters, [&](auto* person) {
        if (newcomer && person->gameObject == newcomer->gameObject) return false;
        Vector2 apart = person->PlaceInRoom() - position;
        return std::abs(apart.x) < width && std::abs(apart.y) < 1.2f;
    });
}

// Where somebody stands after a ride down a slide: at its end, or beside the people who still stand there.
inline Vector2 FreePlaceAtEnd(KTDraggableObject* rider) {
    constexpr float kGap = 1.3f;
    const Vector2 end = rider->WorldPosition();
    for (float aside : {0.f, kGap, -kGap, 2 * kGap, -2 * kGap}) {
        Vector2 position = end + Vector2(aside, 0);
        if (!IsSomebodyAt(position, rider)) return position;
    }
    return end;
}
