#pragma once
#include "core/basics/touch_lock.h"
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"
#include "engine/physics/colliders.h"
#include "engine/physics/rigidbody.h"

// Lets fingers reach a thing, a button, a door or a socket from now on. Content may ship it switched off by its
// colliders, by its body or by its component. A TouchLock still keeps it closed. A thing that grows back is hidden by
// its colliders, so it stays as it is.
template <class Touched>
void MakeTouchable(const Touched& touched) {
    auto thing = GetFrom<KTDraggableObject>(touched);
    if (thing && thing->IsGrowingBack()) return;
    if (auto button = GetFrom<KTClickableObject>(touched)) button->SetEnabled(true);
    if (auto socket = GetFrom<KTSocket>(touched)) socket->SetEnabled(true);
    if (auto body = GetFrom<Rigidbody2D>(touched)) body->SetSimulated(true);
    if (auto collider = GetFrom<Collider2D>(touched)) collider->SetEnabled(true);
    if (auto physics = GetFrom<KTPhysics>(thing)) physics->SwitchOn();
}

// The same at the end of a lock that kept fingers away from the thing.
void OpenFor(TouchLock& lock, const auto& thing) {
    lock.Open();
    MakeTouchable(thing);
}
