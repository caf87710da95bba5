#pragma once
#include "core/script.h"

// The first children of an object, at most count. Often they are the looks of a thing, and parts that always stay, like
// a frame, come after them: ShowOnly(FirstChildren(lever, 3), position).
inline List<Ref<GameObject>> FirstChildren(const Transform* parent, int count) {
    List<Ref<GameObject>> first;
    for (int i = 0; i < std::min(count, parent->ChildCount()); ++i) first.push_back(parent->Child(i)->gameObject);
    return first;
}
