#pragma once
#include "core/objects/draggable.h"

// Whether the thing stands exactly inside another one of the same size, so that the two look like one. Only things with
// the same parent count: in the same socket or on the same ground.
bool IsInsideAnother(KTDraggableObject& thing);

// The nearest place to the right or left, with x between first and last, where the thing isn't inside another one. If
// there is none, the thing's present place.
Vector2 PlaceOutside(KTDraggableObject& thing, float first, float last);
