#pragma once
#include "behaviours/characters/character.h"

// True when somebody other than `who` is so near this place that one would hide the other. width: of a face.
inline bool IsSomebodyAt(Vector2 place, const KTDraggableObject* who = nullptr, float width = 0.9f) {
    return std::ranges::any_of(KTECharacterController::characters, [&](auto* other) {
        const Vector2 apart = other->WorldPosition() - place;
        return !(who && other->gameObject == who->gameObject) && std::abs(apart.x) < width && std::abs(apart.y) < 1.2f;
    });
}

// Where somebody stands after a ride down a slide: at its end, or beside the people who still stand there.
inline Vector2 PlaceAtEnd(KTDraggableObject* who) {
    constexpr float kGap = 1.3f;
    const Vector2 end = who->WorldPosition();
    for (float aside : {0.f, kGap, -kGap, 2 * kGap, -2 * kGap})
        if (const Vector2 place = end + Vector2(aside, 0); !IsSomebodyAt(place, who)) return place;
    return end;
}
