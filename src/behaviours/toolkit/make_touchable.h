#pragma once
#include "core/objects/draggable.h"
#include "engine/physics/colliders.h"
#include "engine/physics/rigidbody.h"

// Lets fingers reach a button or a door from now on. Content may ship it switched off by its collider or by its body.
// A TouchLock still keeps it closed.
template <class Thing>
void MakeTouchable(const Thing& thing) {
    if (auto body = GetFrom<Rigidbody2D>(thing)) body->SetSimulated(true);
    if (auto collider = GetFrom<Collider2D>(thing)) collider->SetEnabled(true);
}

// The same for a thing, which also gets its solid collider back.
inline void MakeTouchable(const Ref<KTDraggableObject>& thing) {
    if (thing) thing->Physics()->SwitchOn();
}
