#pragma once
#include "core/script.h"

// Whether the ground goes on under this point, for what rolls there to the left or to the right: an area as far as it
// reaches, an edge up to a margin before its end. Nothing else carries wheels.
bool Carries(Collider2D* ground, Vector2 point, bool toLeft, float margin);

// Lifts a toy off its surface: nothing carries it from then on, and nothing pulls it down.
void TakeOff(KTDraggableObject* toy);
