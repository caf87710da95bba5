#pragma once
#include "core/basics/rectangle.h"
#include "core/game/identifier.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/math/random.h"
#include "engine/scene/scene.h"

// Helpers for all parts of the game: drawing order, identifiers, hierarchy, measures and lists.
namespace KTUtilities {

// ---- drawing order
// The drawing order of a thing that stands on the floor at height y. Lower things are nearer.
int GetOrderByY(float y);
// Compares the order, then the depth, of the sorting groups, from the outermost group to the innermost. Sorting layers
// don't count. For equal objects it returns false in both directions, so be careful when you sort with it.
bool IsAInFront(const Sorted* a, const Sorted* b);
void QuickSort(SortingGroup* group, int order);  // on the layer of things in a room
// The greatest distance in depth from the node to an active object below it. Objects that are farther away than 10
// units don't count.
float GetDepth(const Transform* node);

// ---- identifiers
Ref<KTIdentifier> GetIdentifier(const GameObject* object);  // without one: null, and a line in the log
Ref<KTIdentifier> GetIdentifier(const Component* component);

// ---- hierarchy
// The object keeps its place in the world.
void FreeTransform(const Component* component);
void SetParent(const Component* object, const Component* parent);  // null: like FreeTransform
bool HasParent(const Component* component);
bool IsChildOf(const Component* object, const Component* target);
Transform* FindParent(Transform* node, std::string_view name);  // the node itself, or the nearest above it; null: none

// The nearest T on node or above it. The search ends when onParent(Transform*) returns false.
template <class T, class F>
Ref<T> IterateParents(Transform* node, F&& onParent) {
    for (; node; node = node->Parent()) {
        if (auto component = node->gameObject->Get<T>()) return component;
        if (!node->Parent() || !onParent(node->Parent())) break;
    }
    return nullptr;
}

// How many T are on the component's object and on the objects above it, up to and including that of stopWhen.
template <class T>
int CountComponentsParents(const Component* component, const Component* stopWhen = nullptr) {
    int count = 0;
    for (auto* node = component ? component->transform : nullptr; node; node = node->Parent()) {
        count += int(node->gameObject->GetAll<T>().size());
        if (stopWhen && node == stopWhen->transform && node != component->transform) break;
    }
    return count;
}

// Switches the first T of the object on or off. Does nothing without a T.
template <class T>
void ComponentSetActive(const GameObject* object, bool enabled) {
    if (auto component = GetFrom<T>(object)) component->SetEnabled(enabled);
}
template <class T>
void ComponentSetActive(const Component* component, bool enabled) {
    if (component) ComponentSetActive<T>(component->gameObject, enabled);
}

// For scripts of partners; the town itself calls GameObject::FindAll. All T of the active scene, or of all scenes, also
// on switched-off objects.
template <class T>
List<T*> FindAllComponentsOfType(bool fromAllScenes = true) {
    return GameObject::FindAll<T>(Inactive::Include, fromAllScenes ? nullptr : Scene::Active());
}
template <class T>
Ref<T> FindComponent(const std::function<bool(T*)>& isOk = {}) {
    for (T* candidate : GameObject::FindAll<T>(Inactive::Include, Scene::Active()))
        if (!isOk || isOk(candidate)) return candidate;
    return nullptr;
}

// ---- measures
// The rectangle around the pictures of the object and of all active objects below it, as if the object had scale 1. All
// zeros when there is nothing to measure.
enum class Pictures { Enabled, All };  // all: also switched-off renderers
Rectangle CalculateBoundsFromRenderers(const GameObject* object, Pictures pictures = Pictures::Enabled);
// The same, only around one picture; null: around all that are enabled.
Rectangle CalculateBoundsFromRenderers(const GameObject* object, const SpriteRenderer* onlyPicture);
// For a component, pictures that are switched off count, too.
Rectangle CalculateBoundsFromRenderers(const Component* component, const SpriteRenderer* onlyPicture = nullptr);
Vector2 PointerWorldPosition();  // of the first finger

// ---- lists
template <class T>
void Shuffle(List<T>& list) {
    std::shuffle(list.begin(), list.end(), Random::Dice());
}
// The same seed gives the same order.
template <class T>
void Shuffle(List<T>& list, int seed) {
    std::shuffle(list.begin(), list.end(), std::mt19937(uint32_t(seed)));
}

}  // namespace KTUtilities
