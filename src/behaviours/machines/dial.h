#pragma once
#include "core/script.h"

// Shows the picture with this number on the dial of a machine. The dial and some of its pictures may be missing.
inline void ShowOnDial(const Ref<SpriteRenderer>& dial, const List<Ref<Sprite>>& pictures, size_t number) {
    if (dial && number < pictures.size()) dial->SetSprite(pictures[number]);
}
