#include "serialization/restoration.h"

// The second part of WakeUp: the components, values and references that content gives to restored objects.
class Restoration::ComponentUpdate {
  public:
    ComponentUpdate(Restoration& restoration, const Batch& batch)
        : restoration(restoration), originals(*restoration.originals), edits(restoration.edits.get()), batch(batch) {}

    void Run() {
        GiveComponents();
        CompleteMissingValues();
        SetReferences();
        // Last, because references that become null would seem changed by play.
        for (auto& object : batch.leavingObjects)
            if (object) DestroyNow(object);
        for (auto* component : changedComponents)
            RunGuarded(component, "OnFieldsRead", [component = component] { component->OnFieldsRead(); });
    }

  private:
    // Gives each object what content has for it: all that isn't saved, and all that is new or was edited.
    void GiveComponents() {
        for (auto& missing : restoration.missingValues) missingFields.emplace(missing.component.get(), missing.field);
        for (auto* object : batch.objects) {
            for (auto& original : originals.ComponentsOf(*object)) GiveUnsavedParts(object, original);
            if (!edits) continue;
            for (auto& edited : edits->ComponentsOf(*object)) {
                if (edited.valuesAtSave)
                    GiveEditedFields(object, edited);
                else
                    GiveNewComponent(object, edited);
            }
        }
    }

    // Gives a component of an unsaved class, or the unsaved fields of a saved component.
    void GiveUnsavedParts(GameObject* object, const Originals::ContentComponent& original) {
        bool isSaved = original.target.type->saved;
        auto* component = static_cast<Component*>(original.target.In(object));
        if (!component && !isSaved) component = AddComponent(object, original);
        if (!component) return;  // it was removed while playing
        if (!isSaved) component->SetEnabled(original.values->Enabled());
        GiveAllFields(component, original);
    }

    // Gives a component that content didn't have when the town was saved.
    void GiveNewComponent(GameObject* object, const Edits::EditedComponent& edited) {
        auto* component = static_cast<Component*>(edited.target.In(object));
        if (component && !newComponents.contains(component)) {
            GiveRemadeComponent(component, edited);
            return;
        }
        if (!component) component = AddComponent(object, edited);
        if (!component) return;
        component->SetEnabled(edited.values->Enabled());
        GiveAllFields(component, edited);
    }

    // The object is made from another template now. Content gives the values that play hasn't changed.
    void GiveRemadeComponent(Component* component, const Edits::EditedComponent& edited) {
        auto* snapshotAtSave = edits->SnapshotBefore(edited.target);
        if (!snapshotAtSave) return;
        bool contentWins =
            component->GetType().contentWins && batch.remadeObjects.contains(component->gameObject->sceneOrigin);
        GiveFields(component, edited, [&](const Field& field, const void* contentValue, auto&) {
            void* played = field.In(component);
            if (!contentWins && !edits->IsValueAtSave(played, field, *snapshotAtSave)) return false;
            field.value->copy(played, contentValue);
            return true;
        });
    }

    // Gives the fields that have other values in the content now.
    void GiveEditedFields(GameObject* object, const Edits::EditedComponent& edited) {
        auto* component = static_cast<Component*>(edited.target.In(object));
        if (!component) return;  // it was removed while playing
        GiveFields(component, edited, [&](const Field& field, const void* contentValue, auto& targets) {
            if (missingFields.erase({component, &field})) {
                field.value->copy(field.In(component), contentValue);
                return true;
            }
            return edits->TakeValue(component, field, contentValue, LeadSomewhere(targets), *edited.valuesAtSave);
        });
    }

    void GiveAllFields(Component* component, const Originals::ContentComponent& original) {
        for (auto& [field, targets] : original.fields) {
            field->value->copy(field->In(component), field->In(original.values.get()));
            if (!targets.empty()) unsetReferences.push_back({component, field, targets});
        }
        changedComponents.push_back(component);
    }

    // Calls take(field, content's value, targets), which returns false when the value from play stays.
    template <class F>
    void GiveFields(Component* component, const Originals::ContentComponent& original, F&& take) {
        bool isAnyTaken = false;
        for (auto& [field, targets] : original.fields) {
            if (!take(*field, field->In(original.values.get()), targets)) continue;
            isAnyTaken = true;
            if (!targets.empty()) unsetReferences.push_back({component, field, targets});
        }
        if (isAnyTaken) changedComponents.push_back(component);
    }

    Component* AddComponent(GameObject* object, const Originals::ContentComponent& original) {
        size_t countBefore = object->Components().size();
        auto* component = object->Add(*original.target.type);
        if (!component) return nullptr;
        newComponents.insert(component);
        auto firstCompanion = object->Components().begin() + long(countBefore);
        newComponents.insert(firstCompanion, object->Components().end());
        if (object->Components().back() == component) object->MoveLastComponentTo(original.indexInObject);
        return component;
    }

    void CompleteMissingValues() {
        for (auto& missing : std::exchange(restoration.missingValues, {})) {
            if (!missingFields.contains({missing.component.get(), missing.field})) continue;  // content has given it
            auto model = missing.component ? missing.component->gameObject->templateOrigin : Origin();
            if (auto* top = originals.TemplateOf(model))
                top->AnyWithin<Transform>(Inactive::Include, [&](auto* node) {
                    return node->gameObject->templateOrigin == model &&
                           restoration.CompleteValue(missing, node->gameObject, &GameObject::templateOrigin);
                });
        }
        for (auto& value : std::exchange(restoration.completedValues, {})) {
            if (!value.component) continue;
            changedComponents.push_back(value.component);
            unsetReferences.push_back(std::move(value));
        }
    }

    // ---- references

    static bool LeadSomewhere(const Originals::Targets& targets) {
        return std::ranges::any_of(targets, [](auto& target) { return target.object.file; });
    }

    using Candidates = std::map<Origin, List<GameObject*>>;  // restored objects, for each target

    Candidates FindCandidates() const {
        Candidates candidates;
        for (auto& value : unsetReferences)
            for (auto& target : value.targets) candidates[target.object];
        for (auto* object : batch.objects) {
            for (auto origin : {object->sceneOrigin.Original(), object->templateOrigin}) {
                if (auto target = candidates.find(origin); origin.file && target != candidates.end())
                    target->second.push_back(object);
            }
        }
        return candidates;
    }

    // Lets the references lead to restored objects, or else to other objects of the scene.
    void SetReferences() {
        auto candidates = FindCandidates();
        originals.RestoreLinks(batch.objects);
        for (auto& [component, field, targets] : unsetReferences) {
            size_t index = 0;
            EachReference(field->In(component.get()), *field->value, [&](void* reference, const ValueType& value) {
                auto& target = targets[index];
                ++index;
                if (!target.object.file) return;
                auto* object = Nearest(candidates[target.object], component->gameObject, target.object);
                if (!object) object = Origin::Find(target.object);
                if (object) value.set(reference, target.In(object));
            });
        }
    }

    // Of several copies, the one that is nearest in the hierarchy. A template's part must be in the same copy of it.
    static GameObject* Nearest(const List<GameObject*>& candidates, const GameObject* to, Origin origin) {
        for (auto* above = to->transform; above; above = above->Parent()) {
            if (!origin.IsInScene() && above->gameObject->templateOrigin.file != origin.file) return nullptr;
            for (auto* object : candidates)
                if (object->transform->IsWithin(above)) return object;
        }
        return candidates.empty() ? nullptr : candidates.front();
    }

    Restoration& restoration;
    Originals& originals;
    Edits* edits;  // null when content hasn't changed
    const Batch& batch;
    std::unordered_set<const Component*> newComponents;
    std::set<std::pair<const Component*, const Field*>> missingFields;  // without a value from the file or content
    List<Component*> changedComponents;
    List<Value> unsetReferences;  // values that were given, but whose references must still be set
};

void Restoration::UpdateComponents(const Batch& batch) { ComponentUpdate(*this, batch).Run(); }
