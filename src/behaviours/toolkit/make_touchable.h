#pragma once
#include "core/basics/touch_lock.h"
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"
#include "engine/physics/colliders.h"
#include "engine/physics/rigidbody.h"

// Lets fingers reach a button, a door or a socket from now on. Content may ship it switched off by its collider, by its
// body or by its component. A TouchLock still keeps it closed.
template <class Thing>
void MakeTouchable(const Thing& thing) {
    if (auto button = GetFrom<KTClickableObject>(thing)) button->SetEnabled(true);
    if (auto socket = GetFrom<KTSocket>(thing)) socket->SetEnabled(true);
    if (auto body = GetFrom<Rigidbody2D>(thing)) body->SetSimulated(true);
    if (auto collider = GetFrom<Collider2D>(thing)) collider->SetEnabled(true);
}

// The same for a thing, which also gets its solid collider back.
inline void MakeTouchable(const Ref<KTDraggableObject>& thing) {
    if (thing) thing->Physics()->SwitchOn();
}

// The same at the end of a lock that kept fingers away from the thing.
void OpenFor(TouchLock& lock, const auto& thing) {
    lock.Open();
    MakeTouchable(thing);
}
