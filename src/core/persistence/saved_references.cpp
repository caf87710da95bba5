/*
 * Keeps a reference as the identifier of its target's object, and looks the target up again in a
 * dictionary. SetTarget stores the identifier; the two Assign methods later walk all living
 * references, and leave those whose ObjectID isn't found as they are.
 */
#include "core/persistence/saved_references.h"

#include "core/game/utilities.h"

DESCRIBE(RGameObject, target, ObjectID);
DESCRIBE(RComponent, _typeId, target, ObjectID);

void RGameObject::SetTarget(GameObject* object) {
    auto identifier = KTUtilities::GetIdentifier(object);
    if (identifier) ObjectID = identifier->ID, target = object;
}

void RGameObject::AssignAllGameObjects(const KTIdentifier::Dictionary& identifiers) {
    for (auto* reference : All())
        if (auto found = identifiers.find(reference->ObjectID); found != identifiers.end())
            reference->target = found->second->gameObject;
}

void RComponent::SetTarget(Component* component) {
    auto identifier = KTUtilities::GetIdentifier(component);
    if (identifier) ObjectID = identifier->ID, target = component, _typeId = component->GetType().name;
}

void RComponent::AssignAllComponents(const KTIdentifier::Dictionary& identifiers) {
    for (auto* reference : All()) {
        auto* type = Type::Find(reference->_typeId);
        auto found = identifiers.find(reference->ObjectID);
        if (!type || found == identifiers.end()) continue;
        // Cleared first, because the loop fills only an empty target: the first fitting component
        // wins, and without one it stays null.
        reference->target = nullptr;
        for (auto* component : found->second->gameObject->Components())
            if (component->GetType().Is(*type) && !reference->target) reference->target = component;
    }
}
