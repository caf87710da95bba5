#pragma once
#include "core/objects/socket.h"

// Empties a hand and closes it, or opens it again, for what needs the hands of whoever uses it.
inline void OpenHand(const Ref<KTSocket>& hand, bool open) {
    if (!hand) return;
    if (!open) hand->DiscardAll();
    hand->Collider()->SetEnabled(open);
}
