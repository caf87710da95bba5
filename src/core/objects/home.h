#pragma once
#include "engine/physics/colliders.h"

class KTDraggableObject;

// Behind a door, a lid or a pane that keeps fingers out just now.
inline bool IsShut(const Collider2D& place) { return !place.ActiveAndEnabled() || place.IsLocked(); }

// The socket or board where a thing began, if that is shut and has room for it. The thing must be there.
Ref<Collider2D> ShutHomeOf(KTDraggableObject* thing);
