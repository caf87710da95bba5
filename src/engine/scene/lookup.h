/*
 * Finds components by class or by interface: on one object, below it, above it, or among all
 * objects. Searches downward go through AnyWithin, which walks the tree and hands each match to a
 * visitor; the visitor's answer decides whether the walk goes on, so the same walk serves both
 * first-match and collect-all look-ups. Searches for a component class among all objects use
 * ComponentIndex instead of a walk. The Component versions and the GetFrom family just forward to
 * the object's.
 */
#pragma once
// Short templates stand on one line here, and lists in columns:
// clang-format off

#include "engine/scene/component_index.h"

// The definitions of the look-ups that component.h and game_object.h declare.

namespace detail {
template <class T>
T* Cast(Component* component) {
    // Classes of components are compared through their registered Type. Anything else, such as an
    // interface that a component also implements, has no place in that hierarchy and needs
    // dynamic_cast.
    if constexpr (std::derived_from<T, Component>)
        return component->GetType().Is(TypeOf<T>()) ? static_cast<T*>(component) : nullptr;
    else return dynamic_cast<T*>(component);
}
List<GameObject*> RootObjects();
}  // namespace detail

template <class T>
Ref<T> GameObject::Get() const {
    for (auto* component : components)
        if (T* match = detail::Cast<T>(component)) return match;
    return nullptr;
}

template <class T>
List<T*> GameObject::GetAll() const {
    List<T*> matches;
    for (auto* component : components)
        if (T* match = detail::Cast<T>(component)) matches.push_back(match);
    return matches;
}

// Visits an object's own components before its children, depth first, and returns true as soon as
// visit does. With Inactive::Skip an inactive object hides its whole subtree.
template <class T, class F>
bool GameObject::AnyWithin(Inactive inactive, F&& visit, Separate separate) const {
    if (inactive == Inactive::Skip && !activeInHierarchy) return false;
    for (size_t i = 0; i < components.size(); ++i)
        if (T* match = detail::Cast<T>(components[i]); match && visit(match)) return true;
    for (int i = 0; i < transform->ChildCount(); ++i) {
        auto* child = transform->Child(i)->gameObject;
        // Tests children but not the object where the search began, so a separate object can still
        // search its own parts.
        if (separate == Separate::Skip && child->HasHook(IsSeparate)) continue;
        if (child->AnyWithin<T>(inactive, visit, separate)) return true;
    }
    return false;
}

// The first match in the order of the walk, without entering children that count as separate.
template <class T>
Ref<T> GameObject::Own(Inactive inactive) const {
    T* first = nullptr;
    auto takeFirst = [&](T* match) {
        first = match;
        return true;
    };
    AnyWithin<T>(inactive, takeFirst, Separate::Skip);
    return first;
}

template <class T>
List<T*> GameObject::AllOwn(Inactive inactive) const {
    List<T*> matches;
    auto add = [&](T* match) {
        matches.push_back(match);
        return false;
    };
    AnyWithin<T>(inactive, add, Separate::Skip);
    return matches;
}

// Prefers the object's own parts to those of separate children. If a separate child 0 and an
// ordinary child 1 both have a T, the one in child 1 is returned. The second walk, which enters
// separate children, runs when the first found nothing.
template <class T>
Ref<T> GameObject::Within(Inactive inactive) const {
    T* first = Own<T>(inactive).get();
    if (first) return first;
    AnyWithin<T>(inactive, [&](T* match) {
        first = match;
        return true;
    });
    return first;
}

template <class T>
List<T*> GameObject::AllWithin(Inactive inactive) const {
    List<T*> matches;
    AnyWithin<T>(inactive, [&](T* match) {
        matches.push_back(match);
        return false;
    });
    return matches;
}

template <class T>
List<T*> GameObject::AllAbove(Inactive inactive) const {
    List<T*> matches;
    for (auto* node = transform; node; node = node->Parent()) {
        // Goes on upward instead of stopping, since an object that is switched off may stand below
        // active ones.
        if (inactive == Inactive::Skip && !node->gameObject->activeInHierarchy) continue;
        for (auto* component : node->gameObject->components)
            if (T* match = detail::Cast<T>(component)) matches.push_back(match);
    }
    return matches;
}

// Begins at the object itself, so a match there wins over one in a parent; after that the nearest
// parent wins.
template <class T>
Ref<T> GameObject::Above(Inactive inactive) const {
    for (auto* node = transform; node; node = node->Parent()) {
        if (inactive == Inactive::Skip && !node->gameObject->activeInHierarchy) continue;
        if (auto match = node->gameObject->Get<T>()) return match;
    }
    return nullptr;
}

template <class T>
Ref<T> GameObject::FindAny(Inactive inactive) {
    // Builds the complete list to take its front, so the cost grows with the number of matches.
    auto matches = FindAll<T>(inactive);
    return matches.empty() ? nullptr : matches.front();
}

template <class T>
List<T*> GameObject::FindAll(Inactive inactive, const Scene* only) {
    List<T*> matches;
    if constexpr (std::derived_from<T, Component>) {
        for (auto* component : ComponentIndex::InOrder(TypeOf<T>(), inactive, only))
            matches.push_back(static_cast<T*>(component));
    } else {
        // The index is asked by component Type, which an interface doesn't have, so here the trees
        // of all root objects are walked.
        for (auto* root : detail::RootObjects()) {
            if (only && root->GetScene() != only) continue;
            root->AnyWithin<T>(inactive, [&](T* match) {
                matches.push_back(match);
                return false;
            });
        }
    }
    return matches;
}

template <class T>
Ref<T> Component::Get() const { return gameObject->Get<T>(); }
template <class T>
Ref<T> Component::Own(Inactive inactive) const { return gameObject->Own<T>(inactive); }
template <class T>
Ref<T> Component::Within(Inactive inactive) const { return gameObject->Within<T>(inactive); }
template <class T>
Ref<T> Component::Above(Inactive inactive) const { return gameObject->Above<T>(inactive); }

// The same look-ups for an object or component that may be null: GetFrom<KTSocket>(chair). Then the result is null.
template <class T, class U>
Ref<T> GetFrom(const U& object) { return object ? object->template Get<T>() : nullptr; }
template <class T, class U>
Ref<T> GetWithin(const U& object) { return object ? object->template Within<T>() : nullptr; }
template <class T, class U>
Ref<T> GetAbove(const U& object) { return object ? object->template Above<T>() : nullptr; }

// Copies the whole object and returns the counterpart of the given component, found by position:
// for component 2 of the original, component 2 of the copy. This needs the copy to list its
// components in the same order. Those that an Awake adds go to the end and don't shift the
// position.
template <class T>
    requires std::derived_from<T, Component>
T* Instantiate(const T* original, Transform* parent) {
    if (!original) detail::ThrowNull(typeid(T));
    auto& components = original->gameObject->Components();
    size_t index = std::find(components.begin(), components.end(), original) - components.begin();
    return static_cast<T*>(Instantiate(original->gameObject, parent)->Components()[index]);
}
