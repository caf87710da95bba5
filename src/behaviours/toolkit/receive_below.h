#pragma once
#include "core/script.h"

// A socket takes in its children by itself. This also takes in the things that stand deeper below it.
inline void ReceiveAllBelow(KTSocket* socket) {
    if (!socket) return;
    for (auto* thing : socket->gameObject->AllWithin<KTDraggableObject>())
        if (!thing->CurrentSocketParent() && thing->ContainsSocketTag(socket->socketTag))
            socket->Receive(thing, KTSocket::Entrance::Silent);
}
