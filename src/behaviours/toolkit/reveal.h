#pragma once
#include "core/persistence/saved_references.h"

// Shows or hides the object, if there is one.
inline void Reveal(const RGameObject& what, bool on) {
    if (auto object = what.Target()) object->SetActive(on);
}
inline void Reveal(const std::vector<RGameObject>& all, bool on) {
    for (auto& what : all) Reveal(what, on);
}
