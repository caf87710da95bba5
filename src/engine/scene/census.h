#pragma once
#include "engine/scene/component.h"

// Every component by its class, so that the few of a kind are found without a walk through the whole town.
struct Census {
    static void Join(Component* component);
    static void Leave(Component* component);

    // Of a class, or made from it: everywhere, also in templates, and in no order.
    static std::vector<Component*> All(const Type& type);
    // In the order of the hierarchy: those of all loaded scenes, or of one.
    static std::vector<Component*> InOrder(const Type& type, Inactive inactive, const Scene* only = nullptr);
    static std::vector<Component*> WithHook(Hook hook);            // the same, also the inactive ones
    static bool IsBefore(const Component* a, const Component* b);  // in the hierarchy of a scene
};
