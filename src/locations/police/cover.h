#pragma once
#include <map>

#include "core/objects/touch_lock.h"
#include "core/script.h"

// Hides what sockets hold, as behind a shut door or in the sand: nobody sees or touches it, or puts anything there.
class Covers {
  public:
    void Hide(KTSocket* socket, bool on) {
        auto& lock = locks[socket];
        lock.Open();
        for (auto& thing : socket->DraggablesList())
            if (thing && thing->Sprites()) thing->Sprites()->SetActive(!on);
        if (on) lock.CloseAll(socket);
    }

  private:
    std::map<KTSocket*, TouchLock> locks;
};
