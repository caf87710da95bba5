#pragma once
#include "core/objects/rectangle.h"
#include "core/persistence/identifier.h"
#include "engine/draw/renderer.h"
#include "engine/math/random.h"
#include "engine/scene/scene.h"

class KTDraggableObject;
class KTSocket;

// What every part of the game asks of the scene.
namespace KTUtilities {

// ---- who is in front
// The order of what stands on the floor at that height: lower is nearer.
int GetOrderByY(float y);
// By the sorting groups from the outermost in, then by depth; sorting layers don't count. Equal objects answer false
// both ways, so sort by it with care.
bool IsAInFront(const SortingGroup* a, const SortingGroup* b);
bool IsAInFront(const Renderer* a, const Renderer* b);
bool IsAInFront(const SortingGroup* a, const Renderer* b);
bool IsAInFront(const Renderer* a, const SortingGroup* b);
void QuickSort(SortingGroup* group, int order);  // on the layer of what lies in a room
float GetDepth(const Transform* node);           // how far in z the things below it spread

// ---- identifiers
Ref<KTIdentifier> GetIdentifier(const GameObject* object);  // without one: null, and a line in the log
Ref<KTIdentifier> GetIdentifier(const Component* component);

// ---- hierarchy
// All of them keep the place in the world.
void FreeTransform(const Component* component);
void SetParent(const Component* object, const Component* parent);  // null: like FreeTransform
bool HasParent(const Component* component);
bool IsChildOf(const Component* object, const Component* target);
Transform* FindParent(Transform* node, std::string_view name);  // itself first

// The nearest T, climbing while onParent(Transform*) allows.
template <class T, class F>
Ref<T> IterateParents(Transform* node, F&& onParent) {
    for (; node; node = node->Parent()) {
        if (auto found = node->gameObject->Get<T>()) return found;
        if (!node->Parent() || !onParent(node->Parent())) break;
    }
    return nullptr;
}

// How many T stand on the object and above it, up to and including stopWhen's.
template <class T>
int CountComponentsParents(const Component* component, const Component* stopWhen = nullptr) {
    int count = 0;
    for (auto* node = component ? component->transform : nullptr; node; node = node->Parent()) {
        count += int(node->gameObject->GetAll<T>().size());
        if (stopWhen && node == stopWhen->transform && node != component->transform) break;
    }
    return count;
}

// The first T of the object; nothing without one.
template <class T>
void ComponentSetActive(const GameObject* object, bool enabled) {
    if (auto found = object ? object->Get<T>() : nullptr) found->SetEnabled(enabled);
}
template <class T>
void ComponentSetActive(const Component* component, bool enabled) {
    if (component) ComponentSetActive<T>(component->gameObject, enabled);
}

// Of the active scene, or of all, switched-off ones included.
template <class T>
std::vector<T*> FindAllComponentsOfType(bool fromAllScenes = true) {
    return GameObject::FindAll<T>(Inactive::Include, fromAllScenes ? nullptr : Scene::Active());
}
template <class T>
Ref<T> FindComponent(const std::function<bool(T*)>& isOk = {}) {
    for (T* found : FindAllComponentsOfType<T>(false))
        if (!isOk || isOk(found)) return found;
    return nullptr;
}

// ---- measures
// Around the pictures of the object and what is below it, as it would stand at scale 1; or around one of them.
// Nothing to measure gives a rectangle of zeros.
Rectangle CalculateBoundsFromRenderers(const GameObject* object, const SpriteRenderer* customSpriteRenderer = nullptr);
// The same, with switched-off pictures.
Rectangle CalculateBoundsFromRenderers(const Component* component,
                                       const SpriteRenderer* customSpriteRenderer = nullptr);
// Puts a draggable where the socket would, by its tag for that socket.
void SocketTagTransform(KTSocket* socket, KTDraggableObject* draggable, bool disableDragCollider = true);
Vector2 PointerWorldPosition();  // of the first finger

// ---- lists
template <class T>
void Shuffle(std::vector<T>& list) {
    std::shuffle(list.begin(), list.end(), Random::Dice());
}
// The same seed gives the same order.
template <class T>
void Shuffle(std::vector<T>& list, int seed) {
    std::shuffle(list.begin(), list.end(), std::mt19937(uint32_t(seed)));
}

}  // namespace KTUtilities
