#pragma once
#include "engine/scene/component.h"

// A list of all components by class. It finds the few of one class without a walk through the whole town.
struct ComponentIndex {
    static void Add(Component* component);
    static void Remove(Component* component);

    // All components of a class and its subclasses, in no order. Those of templates are included.
    static List<Component*> All(const Type& type);
    // The same in the order of the hierarchy, of all loaded scenes or of one, but not of templates.
    static List<Component*> InOrder(const Type& type, Inactive inactive, const Scene* only = nullptr);
    static List<Component*> WithHook(Hook hook);                   // in the same order, also the inactive ones
    static bool IsBefore(const Component* a, const Component* b);  // both in the same scene
};
