#pragma once
#include "engine/scene/census.h"

// The definitions of the look-ups that component.h and game_object.h declare.

namespace detail {
template <class T>
T* Cast(Component* component) {
    if constexpr (std::derived_from<T, Component>)
        return component->GetType().Is(TypeOf<T>()) ? static_cast<T*>(component) : nullptr;
    else return dynamic_cast<T*>(component);
}
std::vector<GameObject*> Roots();
}  // namespace detail

template <class T>
Ref<T> GameObject::Get() const {
    for (auto* component : components)
        if (T* found = detail::Cast<T>(component)) return found;
    return nullptr;
}

template <class T>
std::vector<T*> GameObject::GetAll() const {
    std::vector<T*> all;
    for (auto* component : components)
        if (T* found = detail::Cast<T>(component)) all.push_back(found);
    return all;
}

template <class T, class F>
bool GameObject::EachBelow(Inactive inactive, F&& visit, bool onlyOwn) const {
    if (inactive == Inactive::Skip && !activeInHierarchy) return false;
    for (size_t i = 0; i < components.size(); ++i)
        if (T* found = detail::Cast<T>(components[i]); found && visit(found)) return true;
    for (int i = 0; i < transform->ChildCount(); ++i) {
        auto* child = transform->Child(i)->gameObject;
        if (!(onlyOwn && child->Hears(IsApart)) && child->EachBelow<T>(inactive, visit, onlyOwn)) return true;
    }
    return false;
}

template <class T>
Ref<T> GameObject::Own(Inactive inactive) const {
    T* first = nullptr;
    EachBelow<T>(
        inactive,
        [&](T* found) {
            first = found;
            return true;
        },
        true);
    return first;
}

template <class T>
std::vector<T*> GameObject::AllOwn(Inactive inactive) const {
    std::vector<T*> all;
    EachBelow<T>(
        inactive,
        [&](T* found) {
            all.push_back(found);
            return false;
        },
        true);
    return all;
}

template <class T>
Ref<T> GameObject::Below(Inactive inactive) const {
    T* first = Own<T>(inactive).get();
    if (!first)
        EachBelow<T>(inactive, [&](T* found) {
            first = found;
            return true;
        });
    return first;
}

template <class T>
std::vector<T*> GameObject::AllBelow(Inactive inactive) const {
    std::vector<T*> all;
    EachBelow<T>(inactive, [&](T* found) {
        all.push_back(found);
        return false;
    });
    return all;
}

template <class T>
std::vector<T*> GameObject::AllAbove(Inactive inactive) const {
    std::vector<T*> all;
    for (auto* t = transform; t; t = t->Parent())
        if (inactive == Inactive::Include || t->gameObject->activeInHierarchy)
            for (T* found : t->gameObject->GetAll<T>()) all.push_back(found);
    return all;
}

template <class T>
Ref<T> GameObject::Above(Inactive inactive) const {
    for (auto* t = transform; t; t = t->Parent())
        if (inactive == Inactive::Include || t->gameObject->activeInHierarchy)
            if (auto found = t->gameObject->Get<T>()) return found;
    return nullptr;
}

template <class T>
Ref<T> GameObject::FindAny(Inactive inactive) {
    auto all = FindAll<T>(inactive);
    return all.empty() ? nullptr : all.front();
}

template <class T>
std::vector<T*> GameObject::FindAll(Inactive inactive, const Scene* only) {
    std::vector<T*> all;
    if constexpr (std::derived_from<T, Component>)
        for (auto* component : Census::InOrder(TypeOf<T>(), inactive, only)) all.push_back(static_cast<T*>(component));
    else
        for (auto* root : detail::Roots())
            if (!only || root->GetScene() == only)
                root->EachBelow<T>(inactive, [&](T* found) {
                    all.push_back(found);
                    return false;
                });
    return all;
}

template <class T>
Ref<T> Component::Get() const { return gameObject->Get<T>(); }
template <class T>
Ref<T> Component::Own(Inactive inactive) const { return gameObject->Own<T>(inactive); }
template <class T>
Ref<T> Component::Below(Inactive inactive) const { return gameObject->Below<T>(inactive); }
template <class T>
Ref<T> Component::Above(Inactive inactive) const { return gameObject->Above<T>(inactive); }

// The same look-ups for an object or component that may be null: GetFrom<KTSocket>(chair). Then the result is null, too.
template <class T, class U>
Ref<T> GetFrom(const U& object) { return object ? object->template Get<T>() : nullptr; }
template <class T, class U>
Ref<T> GetBelow(const U& object) { return object ? object->template Below<T>() : nullptr; }
template <class T, class U>
Ref<T> GetAbove(const U& object) { return object ? object->template Above<T>() : nullptr; }

template <class T>
    requires std::derived_from<T, Component>
T* Instantiate(const T* original, Transform* parent, bool keepWorld) {
    auto& all = original->gameObject->Components();
    size_t index = std::find(all.begin(), all.end(), original) - all.begin();
    return static_cast<T*>(Instantiate(original->gameObject, parent, keepWorld)->Components()[index]);
}
