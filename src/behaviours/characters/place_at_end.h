#pragma once
#include "behaviours/characters/character.h"

// For whoever comes down a slide: where they are, or beside those who still stand there and would be hidden.
inline Vector2 PlaceAtEnd(KTDraggableObject* who) {
    constexpr float kGap = 1.3f;
    const Vector2 end = who->WorldPosition();
    for (float aside : {0.f, kGap, -kGap, 2 * kGap, -2 * kGap}) {
        auto isThere = [&](auto* other) {
            const Vector2 apart = other->WorldPosition() - end - Vector2(aside, 0);
            return other->gameObject != who->gameObject && std::abs(apart.x) < 0.9f && std::abs(apart.y) < 1.2f;
        };
        auto& people = KTECharacterController::characters;
        if (std::none_of(people.begin(), people.end(), isThere)) return end + Vector2(aside, 0);
    }
    return end;
}
