#pragma once
#include "core/objects/draggable.h"

// Keeps a thing above the floor and between the sides of its room. When it has landed where fingers wouldn't find it,
// Fall::ComeIntoReach moves it.

void LiftOnto(KTDraggableObject& thing, KTPlacementCollider& surface);  // when it was dropped inside of that surface
void LiftToFloor(KTDraggableObject& thing);                             // when it is below the floor
bool LiftAboveFloor(KTDraggableObject& thing);  // the same, so that it falls onto the floor; false: there is none
void KeepInRoom(KTDraggableObject& thing);
void BounceOffSides(KTDraggableObject& thing);  // a falling thing; all of it stays visible
