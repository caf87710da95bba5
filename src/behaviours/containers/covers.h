#pragma once
#include <map>
#include <memory>

#include "core/objects/placement.h"
#include "core/objects/touch_lock.h"
#include "core/script.h"

// Hides what sockets hold, as behind a shut door or in the sand: nobody sees or touches it, or puts anything there.
class Covers {
  public:
    void Hide(KTSocket* socket, bool on) {
        auto& lock = locks[socket];
        lock = std::make_shared<TouchLock>();  // opens the one before
        for (auto& thing : socket->DraggablesList())
            if (thing && thing->Sprites()) thing->Sprites()->SetActive(!on);
        socket->SetCollider(!on);
        for (auto& thing : socket->DraggablesList())
            if (on) lock->CloseAll(thing.get());
        socket->OnGrownBack.RemoveAll(socket);
        if (on)
            socket->OnGrownBack.Add(socket, [below = std::weak_ptr(lock)](Object*, KTDraggableObject* thing) {
                auto cover = below.lock();
                if (!cover) return;
                thing->Sprites()->SetActive(false);
                cover->CloseAll(thing);
            });
    }

  private:
    std::map<KTSocket*, std::shared_ptr<TouchLock>> locks;
};

// The boards of a cupboard. What is let go at its shut doors falls past them to the floor; what stands in there stays.
inline void SetBoards(const GameObject* cupboard, bool isInReach) {
    for (auto* board : cupboard->AllBelow<KTPlacementCollider>()) {
        for (auto* thing : board->gameObject->AllBelow<KTDraggableObject>())
            if (!thing->IsFalling()) thing->Physics()->SetKinematic(true);
        board->Collider()->SetEnabled(isInReach);
    }
}
