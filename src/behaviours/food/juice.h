#pragma once
#include <optional>

#include "core/script.h"

// The colour of the juice that a blender makes from this fruit. None if the thing isn't a fruit.
std::optional<Color> JuiceOf(const KTDraggableObject* thing);
