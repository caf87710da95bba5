#pragma once
#include "core/script.h"

// A prop that is drawn in two looks, of which one is hidden: now the other one is seen.
inline void SwapLooks(const Component* prop) {
    for (auto* picture : prop->gameObject->AllBelow<SpriteRenderer>()) picture->SetEnabled(!picture->Enabled());
}
