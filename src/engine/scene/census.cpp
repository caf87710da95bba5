/*
 * Keeps a list of component pointers per exact class and answers queries from these lists. Joining
 * appends and leaving moves the last entry into the gap, so both cost the same however long the
 * list is. Queries first pick the wanted classes, then, if order matters, filter by scene and sort
 * by position in the hierarchy. They return copies, so components may join or leave while a caller
 * goes through a result.
 */
#include "engine/scene/census.h"

#include "engine/scene/scene.h"

namespace {

using Components = std::vector<Component*>;

std::unordered_map<const Type*, Components>& ByClass() {
    static std::unordered_map<const Type*, Components> all;
    return all;
}

// The sibling indices from the root down to the component. The last number is below 0, so it sorts before all children.
std::vector<int> PlaceOf(const Component* component) {
    auto& beside = component->gameObject->Components();
    // The second of 3 components on the object at root 0, child 4 gets {0, 4, -2}. A component on
    // that object's first child begins with {0, 4, 0}, which is greater.
    std::vector<int> place{int(std::find(beside.begin(), beside.end(), component) - beside.end())};  // before any child
    for (auto* node = component->transform; node; node = node->Parent()) place.push_back(node->SiblingIndex());
    std::reverse(place.begin(), place.end());
    return place;
}

// Asks once per class, not per component. The order of the result is that of the hash map, so
// callers mustn't rely on it.
template <class F>
Components OfClasses(F&& isWanted) {
    Components all;
    for (auto& [kind, components] : ByClass())
        if (isWanted(*kind)) all.insert(all.end(), components.begin(), components.end());
    return all;
}

void Walk(const Scene* scene, const Type& type, Inactive inactive, Components& found) {
    for (auto* root : scene->roots)
        root->gameObject->EachBelow<Component>(inactive, [&](Component* component) {
            if (component->GetType().Is(type)) found.push_back(component);
            return false;
        });
}

void Sort(const Scene* scene, const Components& all, Inactive inactive, Components& found) {
    std::vector<std::pair<std::vector<int>, Component*>> places;
    for (auto* component : all) {
        if (auto* object = component->gameObject;
            object->GetScene() == scene && (inactive == Inactive::Include || object->ActiveInHierarchy()))
            places.emplace_back(PlaceOf(component), component);
    }
    // Vectors compare at the first number that differs, so a whole subtree stays together.
    std::sort(places.begin(), places.end());
    for (auto& [place, component] : places) found.push_back(component);
}

}  // namespace

void Census::Join(Component* component) {
    auto& all = ByClass()[&component->GetType()];
    component->censusPlace = uint32_t(all.size());
    all.push_back(component);
}

// If B leaves A, B, C, then C gets place 1 and the list becomes A, C. The last component just
// overwrites itself before it is popped. Call this before the destructor of the class runs,
// because GetType() would then give a base class and so the wrong list.
void Census::Leave(Component* component) {
    auto& all = ByClass()[&component->GetType()];
    all.back()->censusPlace = component->censusPlace;
    all[component->censusPlace] = all.back();
    all.pop_back();
}

std::vector<Component*> Census::All(const Type& type) {
    return OfClasses([&](auto& kind) { return kind.Is(type); });
}

std::vector<Component*> Census::InOrder(const Type& type, Inactive inactive, const Scene* only) {
    constexpr size_t kMany = 30'000;  // above this, a walk through the scene is faster than sorting
    const auto all = All(type);
    Components found;
    for (auto* scene : Scene::Loaded()) {
        if (only && scene != only) continue;
        // The count covers all scenes and templates, even when one scene is asked for. Exactly
        // 30,000 are still sorted.
        if (all.size() > kMany)
            Walk(scene, type, inactive, found);
        else
            Sort(scene, all, inactive, found);
    }
    return found;
}

std::vector<Component*> Census::WithHook(Hook hook) {
    const auto all = OfClasses([&](auto& kind) { return kind.hooks & hook; });
    Components found;
    for (auto* scene : Scene::Loaded()) Sort(scene, all, Inactive::Include, found);
    return found;
}

bool Census::IsBefore(const Component* a, const Component* b) { return PlaceOf(a) < PlaceOf(b); }
