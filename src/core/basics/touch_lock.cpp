/*
 * Locks colliders and remembers them, so that Open can take back exactly the locks that this
 * object holds.
 */
#include "core/basics/touch_lock.h"

void TouchLock::Close(Ref<Collider2D> collider) {
    // One lock for each collider, however often it is closed, because Open unlocks it once.
    if (!collider || std::find(lockedColliders.begin(), lockedColliders.end(), collider) != lockedColliders.end())
        return;
    collider->Lock();
    lockedColliders.push_back(std::move(collider));
}

void TouchLock::CloseAll(const Component* top) {
    if (!top) return;
    for (auto* collider : top->gameObject->AllWithin<Collider2D>(Inactive::Include)) {
        if (collider->IsTrigger()) Close(Ref<Collider2D>(collider));
    }  // this collider, not the first one of its object
}

void TouchLock::Open() {
    // The list is emptied first, so a second Open does nothing. Colliders destroyed meanwhile are
    // skipped.
    for (auto& collider : std::exchange(lockedColliders, {}))
        if (collider) collider->Unlock();
}
