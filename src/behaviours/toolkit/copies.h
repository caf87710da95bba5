#pragma once
#include "core/script.h"

// Copies a thing, for a supply that never runs out. The original is inactive, and so is the copy. When twelve of this
// kind exist, the oldest one that just lies about is destroyed.
Ref<KTDraggableObject> GiveCopy(const Ref<KTDraggableObject>& original, Transform* parent);
