#pragma once
#include "core/script.h"

// Firewood is known by its name: logs, split ones, and sticks of wood.
inline bool IsLog(const Object* thing) { return NameContains(thing, "Log") || NameContains(thing, "Wood"); }
