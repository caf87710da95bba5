#pragma once
#include "core/objects/socket.h"

// Empties a hand and closes it for who needs it, or gives it back. It opens when nobody needs it any more.
void OpenHand(const Ref<KTSocket>& hand, bool open, Object* who);
