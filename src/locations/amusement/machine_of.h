#pragma once
#include "core/script.h"

// The machine or game in which a part stands. A part that stands elsewhere belongs to any, because a town has only one.
template <class T>
Ref<T> MachineOf(const KTBehaviour& part) {
    auto machine = part.Above<T>();
    return machine ? machine : GameObject::FindAny<T>(Inactive::Include);
}
