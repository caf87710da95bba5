/*
 * Collects loaded objects and the values their file lacked, then updates the objects and wakes
 * them together. TakeMissingValues fills gaps from the shipped room, so it must run before WakeUp;
 * what it can't fill stays in missingValues for UpdateComponents. Objects are updated before
 * components because both work on one batch.
 */
#include "serialization/restoration.h"

void Restoration::UseEditsSinceCopies() {
    // The move below leaves this pointer null, so a second call changes nothing and can't wipe out
    // the edits.
    if (!editsSinceCopies) return;
    edits = std::move(editsSinceCopies);
    areEditsSinceCopies = true;
}

void Restoration::WakeUp() {
    Batch batch;
    // The list is emptied first, so objects added during the updates wait for the next WakeUp.
    for (auto& object : std::exchange(sleepingObjects, {}))
        if (object) batch.objects.push_back(object);
    // After an error the objects must still wake up.
    if (edits) RunGuarded(nullptr, "bringing what is new", [&] { UpdateObjects(batch); });
    if (originals) RunGuarded(nullptr, "completing what was restored", [&] { UpdateComponents(batch); });
    GameObject::WakeUp(batch.objects);
}

void Restoration::AddMissingValue(Component* component, size_t offset) {
    component->GetType().EachField([&](const Field& field) {
        if (field.offset == offset) missingValues.push_back({component, &field, {}});
    });
}

void Restoration::TakeMissingValues(GameObject* shippedRoom) {
    std::set<Origin> incompleteOrigins;
    for (auto& missing : missingValues)
        if (missing.component) incompleteOrigins.insert(missing.component->gameObject->sceneOrigin.Original());
    bool isNeeded = !incompleteOrigins.empty() && shippedRoom->AnyWithin<Transform>(Inactive::Include, [&](auto* node) {
        return incompleteOrigins.contains(node->gameObject->sceneOrigin);
    });
    if (!isNeeded) return;
    shippedRoom->SetActive(true);  // some values are filled in when it wakes up
    std::map<Origin, GameObject*> shippedObjects;
    for (auto* node : shippedRoom->AllWithin<Transform>(Inactive::Include))
        shippedObjects.emplace(node->gameObject->sceneOrigin, node->gameObject);
    // Completed values leave the list. Those whose object has no counterpart in the shipped room
    // stay for the template to fill.
    std::erase_if(missingValues, [&](auto& missing) {
        if (!missing.component) return false;
        auto source = shippedObjects.find(missing.component->gameObject->sceneOrigin.Original());
        return source != shippedObjects.end() && CompleteValue(missing, source->second, &GameObject::sceneOrigin);
    });
}

bool Restoration::CompleteValue(const Value& missing, GameObject* source, OriginMember originMember) {
    auto* component = missing.component.get();
    auto* sourceComponent = component ? Originals::Target::Of(component, originMember).In(source) : nullptr;
    if (!sourceComponent) return false;
    void* value = missing.field->In(component);
    missing.field->value->copy(value, missing.field->In(sourceComponent));
    // The copied references still lead into the source, so TakeTargets clears them and keeps their
    // targets until the restored objects can be found.
    completedValues.push_back(
        {missing.component, missing.field,
         Originals::TakeTargets(value, *missing.field->value, originMember, source->*originMember)});
    return true;
}
