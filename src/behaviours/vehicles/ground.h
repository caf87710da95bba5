#pragma once
#include "core/script.h"

// Lets a toy that drives or flies by itself stop when it is thrown away. Otherwise it would go on from its home,
// unseen.
template <class Toy>
void StopWhenThrownAway(Toy& toy, void (Toy::*stop)()) {
    if (auto thing = toy.template Get<KTDraggableObject>()) toy.Listen(thing->OnDestroyEvent, stop);
}

// Whether the ground goes on under this point, for a thing that rolls to the left or to the right. An area goes on up
// to its border, an edge up to a margin before its end. Nothing else carries wheels.
bool GroundGoesOn(Collider2D* ground, Vector2 point, bool toLeft, float margin);

// Moves a thing that has rolled behind furniture on its floor, like an escalator, to a place where a finger reaches the
// thing. Call it also before a save: after a restart, the thing doesn't roll on.
void ComeOutOfCover(KTDraggableObject* thing);

// Lifts a toy off its surface: from then on nothing carries the toy, and nothing pulls it down.
void LiftOffSurface(KTDraggableObject* toy);
