#pragma once
#include "core/script.h"

// Firewood is known by its name: logs, split ones, and sticks of wood.
inline bool IsLog(const Object* thing) {
    auto& name = thing->GetName();
    return NameContains(thing, "Log") || name == "Wood" || name.starts_with("Wood ");  // but no "Wooden spoon"
}
