#pragma once
#include "engine/physics/colliders.h"

// Keeps fingers, and the things they carry, away from an object for a while. Several locks may close the same object:
// it opens with the last of them. A lock opens when its script is destroyed, and saves don't keep locks.
//
//     TouchLock lock;          // a member of the script
//     lock.Close(this);        // its first collider, as SetCollider(false) does
//     lock.CloseAll(oven);     // all triggers of the oven and of the objects below it
//     lock.Open();
class TouchLock {
  public:
    TouchLock() = default;
    ~TouchLock() { Open(); }
    TouchLock(const TouchLock&) = delete;
    TouchLock& operator=(const TouchLock&) = delete;

    void Close(const Component* thing) { Close(GetFrom<Collider2D>(thing)); }
    void Close(Ref<Collider2D> collider);
    void CloseAll(const Component* top);  // only triggers: things stay on solid colliders
    void Open();
    explicit operator bool() const { return !lockedColliders.empty(); }

  private:
    List<Ref<Collider2D>> lockedColliders;
};
