#pragma once
#include "core/objects/draggable.h"

// Two of one size that stand exactly inside each other look like one. Whether it stands so in another one, of those
// that are in the same place or on the same ground ...
bool IsInsideAnother(KTDraggableObject& thing);

// ... and the nearest place to its right or left, between these, where it doesn't; where it is, if there is none.
Vector2 PlaceOutside(KTDraggableObject& thing, float first, float last);
