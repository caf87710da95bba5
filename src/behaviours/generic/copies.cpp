/*
 * Makes a copy of a thing, after destroying the first resting one found when twelve or more of its
 * kind lie about.
 */
#include "behaviours/generic/copies.h"

Ref<KTDraggableObject> GiveCopy(const Ref<KTDraggableObject>& original, Transform* parent) {
    constexpr size_t kMost = 12;
    auto& kind = original->gameObject->shipped;
    std::vector<KTDraggableObject*> copies;
    // Sleeping ones count, moving ones don't; a kind without a file has no limit.
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
        if (kind.file && thing->gameObject->shipped == kind.Copy() && !thing->IsMoving()) copies.push_back(thing);
    if (copies.size() >= kMost) Destroy(copies.front()->gameObject);
    auto copy = Instantiate(original.get(), parent);
    copy->gameObject->name = original->gameObject->name;
    return copy;
}
