#pragma once
#include "core/script.h"

// For a supply that never ends: what it gives is a copy of what sleeps in it, as yet asleep, too. Of one kind a dozen
// may be about; then the oldest that merely lies about makes way.
Ref<KTDraggableObject> GiveCopy(const Ref<KTDraggableObject>& original, Transform* parent);
