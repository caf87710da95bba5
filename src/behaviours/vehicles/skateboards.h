#pragma once
#include "core/script.h"

// The script that makes a skateboard roll. Null when the thing isn't a skateboard.
Ref<KTInteractive> SkateboardOf(const Ref<KTDraggableObject>& thing);

// Also true for things that are only called skateboards, and don't roll.
inline bool IsSkateboard(const Ref<KTDraggableObject>& thing) {
    return SkateboardOf(thing) || NameContains(thing, "skateboard", Letters::AnyCase);
}
