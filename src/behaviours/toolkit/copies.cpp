#include "behaviours/toolkit/copies.h"

#include "core/objects/placement.h"
#include "core/objects/spawners.h"

// Of the copies that just lie about, the one that has lain there longest makes room for a new one.
static void MakeRoomForCopyOf(const GameObject& original) {
    constexpr size_t kMost = 12;
    if (!original.sceneOrigin.file && !original.templateOrigin.file) return;
    auto copies = GameObject::FindAll<KTDraggableObject>();
    std::erase_if(copies, [&](KTDraggableObject* thing) {
        auto* object = thing->gameObject;
        bool isCopy =
            object->sceneOrigin == original.sceneOrigin.Copy() && object->templateOrigin == original.templateOrigin;
        bool isOnSurface = GetFrom<KTPlacementCollider>(thing->transform->Parent());  // not still on its plant
        return !isCopy || !isOnSurface || !KTSpawnerBase::IsUnused(thing);
    });
    if (copies.size() >= kMost) DestroyNow(copies.front()->gameObject);  // more may be copied in this frame
}

Ref<KTDraggableObject> GiveCopy(const Ref<KTDraggableObject>& original, Transform* parent) {
    MakeRoomForCopyOf(*original->gameObject);
    auto copy = Instantiate(original.get(), parent);
    copy->gameObject->name = original->gameObject->name;
    return copy;
}
