/*
 * Lets references outlive their objects by storing the identifier of the target's object and, for
 * components, the class name. SetTarget records these with the target. The AssignAll methods later
 * point each existing reference at the object that the given dictionary holds under its
 * identifier.
 */
#include "core/game/saved_references.h"

#include <nlohmann/json.hpp>

#include "core/game/utilities.h"
#include "engine/scene/content.h"

DESCRIBE(RGameObject, target, ObjectID).ContentWins();
DESCRIBE(RComponent, _typeId, target, ObjectID).ContentWins();

// Content writes RGameObject and RComponent like plain references.
template <class T>
static bool ReadTarget(T& reference, const nlohmann::ordered_json& json) {
    return json.is_string() && Content::Read(reference.target, json);
}
static const Content::ShortForm objectForm(ReadTarget<RGameObject>);
static const Content::ShortForm componentForm(ReadTarget<RComponent>);

void RGameObject::SetTarget(GameObject* object) {
    auto identifier = KTUtilities::GetIdentifier(object);
    if (identifier) {
        ObjectID = identifier->ID;
        target = object;
    }
}

void RGameObject::AssignAllGameObjects(const KTIdentifier::Dictionary& identifiers) {
    for (auto* reference : All()) {
        // Comes before the lookup, because a reference that got only a target has no ObjectID to
        // look up yet.
        if (!reference->ObjectID) reference->ObjectID = KTIdentifier::IDOf(reference->target);
        auto identifier = identifiers.find(reference->ObjectID);
        // An identifier that the dictionary lacks leaves the target as it was.
        if (identifier != identifiers.end()) reference->target = identifier->second->gameObject;
    }
}

void RComponent::SetTarget(Component* component) {
    auto identifier = KTUtilities::GetIdentifier(component);
    // Without an identifier, all three fields keep their former values.
    if (identifier) {
        ObjectID = identifier->ID;
        target = component;
        _typeId = component->GetType().name;
    }
}

void RComponent::AssignAllComponents(const KTIdentifier::Dictionary& identifiers) {
    for (auto* reference : All()) {
        // A live target renews the class name. Once it is gone, only the stored name tells which
        // component to fetch.
        if (auto* target = reference->target.get()) {
            if (!reference->ObjectID) reference->ObjectID = KTIdentifier::IDOf(target->gameObject);
            reference->_typeId = target->GetType().name;
        }
        auto* type = Type::Find(reference->_typeId);
        auto identifier = identifiers.find(reference->ObjectID);
        if (type && identifier != identifiers.end()) reference->target = identifier->second->gameObject->Get(*type);
    }
}
