#include "engine/scene/component_index.h"

#include <unordered_map>

#include "engine/scene/scene.h"

namespace {

using Components = List<Component*>;

std::unordered_map<const Type*, Components>& ByClass() {
    static std::unordered_map<const Type*, Components> byClass;
    return byClass;
}

// For sorting: the sibling indices from the root down to the component's object, then the component's index on the
// object. This last number counts from the end, below 0, so that a component comes before all children of its object.
List<int> PlaceOf(const Component* component) {
    auto& siblings = component->gameObject->Components();
    List<int> place;
    place.reserve(16);  // enough for nearly all: then it never has to grow
    place.push_back(int(std::find(siblings.begin(), siblings.end(), component) - siblings.end()));
    for (auto* node = component->transform; node; node = node->Parent()) place.push_back(node->SiblingIndex());
    std::ranges::reverse(place);
    return place;
}

// Adds the scene's components of that class to the list, by a walk through the scene.
void AddByWalk(const Scene* scene, const Type& type, Inactive inactive, Components& ordered) {
    for (auto* root : scene->roots)
        root->gameObject->AnyWithin<Component>(inactive, [&](Component* component) {
            if (component->GetType().Is(type)) ordered.push_back(component);
            return false;
        });
}

// Adds those of the components that are in the scene to the list, sorted by their places.
void AddBySorting(const Scene* scene, const Components& components, Inactive inactive, Components& ordered) {
    List<std::pair<List<int>, Component*>> places;
    for (auto* component : components) {
        auto* object = component->gameObject;
        if (object->GetScene() != scene || (inactive == Inactive::Skip && !object->ActiveInHierarchy())) continue;
        places.emplace_back(PlaceOf(component), component);
    }
    std::sort(places.begin(), places.end());
    for (auto& [place, component] : places) ordered.push_back(component);
}

}  // namespace

void ComponentIndex::Add(Component* component) {
    auto& sameClass = ByClass()[&component->GetType()];
    component->placeInIndex = uint32_t(sameClass.size());
    sameClass.push_back(component);
}

void ComponentIndex::Remove(Component* component) {
    auto& sameClass = ByClass()[&component->GetType()];
    Component* last = sameClass.back();  // it takes the free place
    last->placeInIndex = component->placeInIndex;
    sameClass[component->placeInIndex] = last;
    sameClass.pop_back();
}

List<Component*> ComponentIndex::All(const Type& type) {
    // The lists of the classes that are of this type. Looking at all classes takes longer than copying a few
    // components.
    static std::unordered_map<const Type*, List<const Components*>> listsByType;
    static size_t knownClasses = 0;
    if (std::exchange(knownClasses, ByClass().size()) != ByClass().size()) listsByType.clear();
    auto [lists, isNew] = listsByType.try_emplace(&type);
    if (isNew)
        for (auto& [candidate, components] : ByClass())
            if (candidate->Is(type)) lists->second.push_back(&components);
    Components all;
    for (auto* components : lists->second) all.insert(all.end(), components->begin(), components->end());
    return all;
}

List<Component*> ComponentIndex::InOrder(const Type& type, Inactive inactive, const Scene* only) {
    constexpr size_t kMany = 30'000;  // above this, a walk through the scene is faster than sorting
    auto components = All(type);
    Components ordered;
    for (auto* scene : Scene::Loaded()) {
        if (only && scene != only) continue;
        if (components.size() > kMany)
            AddByWalk(scene, type, inactive, ordered);
        else
            AddBySorting(scene, components, inactive, ordered);
    }
    return ordered;
}

List<Component*> ComponentIndex::WithHook(Hook hook) {
    Components components, ordered;
    for (auto& [type, sameClass] : ByClass())
        if (type->hooks & hook) components.insert(components.end(), sameClass.begin(), sameClass.end());
    for (auto* scene : Scene::Loaded()) AddBySorting(scene, components, Inactive::Include, ordered);
    return ordered;
}

bool ComponentIndex::IsBefore(const Component* a, const Component* b) { return PlaceOf(a) < PlaceOf(b); }
