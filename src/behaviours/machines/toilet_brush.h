#pragma once
#include "core/game/utilities.h"
#include "core/script.h"

// What all toilet bowls do with a brush that a finger holds over them.
inline bool IsToiletBrush(const KTDraggableObject* thing) {
    return NameContains(thing, "toiletbrush", Letters::AnyCase);
}

// It goes up and down in the bowl, between two heights of the world.
inline void Scrub(KTDraggableObject* brush, const KTBehaviour* bowl, float low, float high) {
    KTUtilities::SetParent(brush, bowl->transform->Parent());
    brush->SetWorldPosition({bowl->WorldPosition().x, std::clamp(brush->WorldPosition().y, low, high)});
}

inline void TakeOutOfBowl(KTDraggableObject* brush) {
    constexpr int kHeld = 32001;  // the order of all that a finger holds
    KTUtilities::FreeTransform(brush);
    brush->UpdateSorting(kHeld, SpriteLayer::S_DRAGGABLE);
}
