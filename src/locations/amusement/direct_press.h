#pragma once
#include "core/objects/camera_manager.h"
#include "core/script.h"

// Whether a finger there is on a thing that the camera doesn't find for fingers, because the thing's collider is solid
// or on another layer. Such a thing listens to all fingers by itself.
inline bool IsPressedDirectly(const KTBehaviour& thing, Vector2 finger) {
    auto collider = thing.Get<Collider2D>();
    if (!collider || !collider->Contains(finger)) return false;
    return !collider->IsTrigger() || !KTCameraManager::Instance()->interactiveLayer.Has(thing.gameObject->Layer());
}
