#pragma once
#include "core/objects/interactive.h"

// The script that makes a skateboard roll. Null when the thing isn't a skateboard.
Ref<KTInteractive> SkateboardOf(const Ref<KTDraggableObject>& thing);
