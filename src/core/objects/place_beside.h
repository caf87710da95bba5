#pragma once
#include "engine/math/vector.h"

class KTDraggableObject;
class KTPlacementCollider;

// Where a thing that has come down is found by a finger: the nearest such place on the same ground, or where it is.
// What falls out of machines neither hides others nor lies behind them; what a finger has carried so far, and let go at
// that place, stays there unless somebody stands before it.
Vector2 PlaceBeside(KTDraggableObject& thing, KTPlacementCollider& ground, Vector2 carried, Vector2 letGoAt);
