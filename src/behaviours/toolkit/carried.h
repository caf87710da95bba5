#pragma once
#include <algorithm>

#include "core/objects/camera_manager.h"
#include "core/objects/draggable.h"

// The number of people and things that fingers carry now. A palm that rests on furniture carries nothing.
inline int CountCarriedByFingers() {
    const auto held = KTCameraManager::Instance()->GetCurrentObjects();
    return int(std::ranges::count_if(held, [](auto* touched) { return bool(As<KTDraggableObject>(touched)); }));
}
