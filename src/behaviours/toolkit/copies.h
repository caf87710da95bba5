#pragma once
#include "core/script.h"

// Copies a thing, for a supply that never runs out. The original is inactive, and so is the copy. When twelve copies
// just lie about, the one that has lain there longest is destroyed.
Ref<KTDraggableObject> GiveCopy(const Ref<KTDraggableObject>& original, Transform* parent);

// Whether a thing is this one, or a copy of it. Spawners add copies when all their things lie about, so whoever knows
// things one by one asks this.
inline bool IsSameOrCopy(const GameObject* thing, const GameObject* original) {
    if (!thing || !original) return false;
    auto& origin = thing->sceneOrigin;
    return thing == original || (origin.file && origin.Original() == original->sceneOrigin.Original());
}
inline bool IsSameOrCopy(const Component* thing, const Component* original) {
    return thing && original && IsSameOrCopy(thing->gameObject, original->gameObject);
}
