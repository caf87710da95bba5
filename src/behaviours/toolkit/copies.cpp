#include "behaviours/toolkit/copies.h"

#include "core/objects/spawners.h"

Ref<KTDraggableObject> GiveCopy(const Ref<KTDraggableObject>& original, Transform* parent) {
    constexpr size_t kMostCopies = 12;
    auto& kind = original->gameObject->sceneOrigin;
    List<KTDraggableObject*> copies;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
        if (kind.file && thing->gameObject->sceneOrigin == kind.Copy()) copies.push_back(thing);
    auto oldest = std::ranges::find_if(copies, KTSpawnerBase::IsUnused);
    if (copies.size() >= kMostCopies && oldest != copies.end()) Destroy((*oldest)->gameObject);
    auto copy = Instantiate(original.get(), parent);
    copy->gameObject->name = original->gameObject->name;
    return copy;
}
