#pragma once
#include "core/script.h"

// For parts that a script uses, and that content may leave out: an empty object takes their place, so that the rest of
// the script works all the same. Call it in Start.
inline void FillIn(Ref<GameObject>& part, const KTBehaviour* script) {
    if (part) return;
    part = GameObject::Create("Left out", script->transform);
    part->hideFlags |= GameObject::DontSave;
}

inline void FillIn(Ref<Transform>& part, const KTBehaviour* script) {
    Ref<GameObject> object = part ? part->gameObject : nullptr;
    FillIn(object, script);
    part = object->transform;
}

// The same for a component: the empty object has nothing but this one.
template <class T>
void FillIn(Ref<T>& part, const KTBehaviour* script) {
    if (part) return;
    Ref<GameObject> object;
    FillIn(object, script);
    part = object->Add<T>();
}
