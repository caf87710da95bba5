#pragma once
#include <optional>

#include "core/script.h"

// The colour of what a blender makes of a fruit, wherever that grew; none for anything else.
std::optional<Color> JuiceOf(const KTDraggableObject* thing);
