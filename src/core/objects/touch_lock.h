#pragma once
#include "engine/physics/colliders.h"

// Keeps fingers, and what they carry, away from something for a while. Several locks may close the same thing: the last
// one opens it. A lock opens by itself when the script that has it goes, and no save keeps anything locked.
//
//     TouchLock lock;          // a member of the script
//     lock.Close(this);        // its first collider, as SetCollider(false) does
//     lock.CloseAll(oven);     // all that can be touched there, and what is below
//     lock.Open();
class TouchLock {
  public:
    TouchLock() = default;
    ~TouchLock() { Open(); }
    TouchLock(const TouchLock&) = delete;
    TouchLock& operator=(const TouchLock&) = delete;

    void Close(const Component* what) { Close(what ? what->Get<Collider2D>() : nullptr); }
    void Close(Ref<Collider2D> collider);
    void CloseAll(const Component* top);  // its triggers alone: things keep standing on what is solid
    void Open();
    explicit operator bool() const { return !closed.empty(); }

  private:
    std::vector<Ref<Collider2D>> closed;
};
