#pragma once
#include "core/objects/draggable.h"

// Finds places where a thing can be seen and where a finger can take it. The functions try places with the thing
// itself, but at the end it is where it was.

// Where to try next when a place is taken, in steps to both sides in turn: 0, 1, -1, 2, -2 and so on.
float SidewaysStep(int attempt);

// Whether the thing stands exactly inside another one of the same size, so that the two look like one. Only things with
// the same parent count: in the same socket or on the same surface.
bool IsInsideAnother(KTDraggableObject& thing);

// The nearest place to the right or left, with x between minX and maxX, where the thing isn't inside another one. If
// there is none, the thing's present place.
Vector2 FindPlaceOutsideOthers(KTDraggableObject& thing, float minX, float maxX);

// The nearest place on the surface where the thing neither is hidden by other things nor hides them. If there is none,
// or the thing is fine where it is, its present place. A thing that a finger has put there stays more easily. From a
// full board, it may come down to the floor in front. Other things stay on the full board, but not behind a machine.
Vector2 FindVisiblePlace(KTDraggableObject& thing, KTPlacementCollider& surface, bool isPutByFinger);

// The place in front of the car, or beside the arrow, that hides the thing from fingers. If nothing hides it, or there
// is no better place, its present place.
Vector2 FindPlaceOutOfCover(KTDraggableObject& thing, KTPlacementCollider& floor);
