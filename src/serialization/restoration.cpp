#include "serialization/restoration.h"

#include <set>

// The objects that wake up together, and the work on them before that.
class Restoration::Batch {
  public:
    explicit Batch(Restoration& restoration)
        : restoration(restoration),
          edits(restoration.edits.get()),
          objects(std::exchange(restoration.sleepingObjects, {})) {
        if (!edits) return;
        for (auto* object : objects) {
            auto& origin = object->sceneOrigin;
            if (origin.IsInScene() && !origin.IsCopy()) byOrigin.emplace(origin, object);
            if (edits->IsRemovedFromContent(*object)) AddRemovedObject(object);
        }
    }

    void WakeUp() {
        if (edits)
            RunGuarded(nullptr, "bringing what is new", [&] {
                ChangeThings();
                TakeInNewcomers();
                RecogniseCharacters();
                DestroyRemovedObjects();
            });
        if (restoration.originals)
            RunGuarded(nullptr, "completing what was restored", [&] {  // after an error they must still wake up
                GiveComponents();
                CompleteMissingValues();
                SetReferences();
                // Last, because references that become null would seem changed by play.
                for (auto& object : leavingObjects)
                    if (object) DestroyNow(object);
                for (auto* component : changedComponents)
                    RunGuarded(component, "OnFieldsRead", [component = component] { component->OnFieldsRead(); });
            });
        GameObject::WakeUp(objects);
    }

  private:
    // An object that content no longer has at its place.
    struct RemovedObject {
        GameObject* object;
        bool isParentRemoved;
    };

    // Parts of a lost object, like its pictures, aren't listed: they share its fate.
    void AddRemovedObject(GameObject* object) {
        auto* parent = object->transform->Parent() ? object->transform->Parent()->gameObject : nullptr;
        bool isParentRemoved = parent && edits->IsRemovedFromContent(*parent);
        bool isRoom = parent && parent->sceneOrigin == Origin{object->sceneOrigin.file};  // perhaps renamed
        bool isFromTemplate = object->templateOrigin.file && !object->templateOrigin.IsPart();
        bool isPart = isParentRemoved && !isFromTemplate && !edits->traits.isCharacter(*object);
        if (!isRoom && !isPart) removedObjects.emplace(object->name, RemovedObject{object, isParentRemoved});
    }

    // Updates the things to which content now gives another place, state or template.
    void ChangeThings() {
        for (auto& change : edits->changes) {
            auto& placement = change.placement;
            auto* thing = Find(placement.origin);
            bool isPart = placement.templateOrigin.IsPart();
            bool hasOtherTemplate = thing && thing->templateOrigin != placement.templateOrigin;
            bool isRemade =
                change.mayBeRemade && (isPart ? remadeObjects.contains(placement.parent) : hasOtherTemplate);
            bool isNewPart = isRemade && isPart;
            if (isRemade) remadeObjects.insert(placement.origin);
            if (isNewPart && !thing) edits->newcomers.push_back(placement);  // only the new template has this part
            if (!thing) continue;
            if (change.hasOtherPlaceOrState || isNewPart) edits->UpdatePlacement(thing, placement);
            if (change.hasFewerComponents || isNewPart) edits->RemoveComponents(thing, change.classes);
            if (isNewPart) edits->KeepRecord(*thing, placement.origin);
            // Last, because the record is searched by the old one.
            if (isRemade) thing->templateOrigin = placement.templateOrigin;
        }
    }

    // Adds the new things whose parents are in this batch. The list stays, because a load may be tried again.
    void TakeInNewcomers() {
        for (auto& newcomer : edits->newcomers) {
            auto* parent = Find(newcomer.parent);
            if (!parent || byOrigin.contains(newcomer.origin)) continue;
            if (!MoveRemovedObjectTo(newcomer, parent->transform) && !IsOccupied(newcomer, parent->transform))
                CreateNewcomer(newcomer, parent->transform);
        }
    }

    // When content has moved a character into a new room, or anywhere while the character was away, a new one stands
    // there. The saved character, whom the child knows, replaces the new one.
    void RecogniseCharacters() {
        for (auto* placements : {&edits->newcomers, &edits->alreadyInScene}) {
            for (auto& placement : *placements) {
                if (!removedObjects.contains(placement.name) || byOrigin.contains(placement.origin)) continue;
                auto* newOne = Origin::Find(placement.origin);
                if (!newOne || !edits->traits.isCharacter(*newOne) || restoration.IsRecognised(*newOne)) continue;
                if (!MoveRemovedObjectTo(placement, newOne->transform->Parent())) continue;
                restoration.recognisedCharacters.insert(byOrigin[placement.origin]->InstanceID());
                leavingObjects.push_back(newOne);
            }
        }
    }

    // Removes the things that content no longer has, unless they were carried away or hold something.
    void DestroyRemovedObjects() {
        for (auto& [name, thing] : removedObjects) {
            if (thing.isParentRemoved || !edits->IsInItsPlace(*thing.object)) continue;
            if (edits->IsEmpty(*thing.object))
                leavingObjects.push_back(thing.object);
            else if (restoration.nextRecord)
                restoration.nextRecord->Add(*thing.object);
        }
        std::erase_if(objects, [&](auto* object) {
            return std::ranges::any_of(leavingObjects,
                                       [&](auto& top) { return object->transform->IsBelow(top->transform); });
        });
    }

    GameObject* Find(const Origin& origin) const {
        auto entry = byOrigin.find(origin);
        return entry == byOrigin.end() ? nullptr : entry->second;
    }

    // ---- newcomers

    // True when the newcomer is really a lost object that content has moved. Then the lost object takes the place.
    bool MoveRemovedObjectTo(const Edits::Placement& newcomer, Transform* parent) {
        auto [first, last] = removedObjects.equal_range(newcomer.name);
        auto match = last;
        for (auto candidate = first; candidate != last; ++candidate) {
            if (!IsSame(candidate->second, newcomer)) continue;
            if (match == last || !candidate->second.isParentRemoved) match = candidate;
        }
        if (match == last) return false;
        auto [object, isParentRemoved] = match->second;
        removedObjects.erase(match);
        // An object that still is at its old place moves to the new one, with all that a child has given it.
        if (isParentRemoved ? object->HasOriginalParent() : edits->IsLeftInPlace(*object)) {
            object->transform->SetParent(parent, false);
            newcomer.ApplyPlace(object);
        }
        edits->SetOrigin(object, newcomer.origin);
        for (auto* node : object->AllBelow<Transform>(Inactive::Include))
            byOrigin.emplace(node->gameObject->sceneOrigin, node->gameObject);
        return true;
    }

    bool IsSame(const RemovedObject& thing, const Edits::Placement& newcomer) const {
        auto& object = *thing.object;
        if (object.templateOrigin != newcomer.templateOrigin || !edits->IsRemovedFromContent(object)) return false;
        bool isAlone = newcomer.isAlone && object.transform->Parent()->ChildCount() == 1;
        return !thing.isParentRemoved || !isAlone ||
               edits->traits.isCharacter(object);  // a shirt stays with the character who wears it
    }

    // Whether a saved thing keeps the place. For example, a hand keeps a basket into which a child has put something.
    bool IsOccupied(const Edits::Placement& newcomer, Transform* parent) const {
        auto children = parent->Children();
        return newcomer.isAlone && std::ranges::any_of(children, [&](auto* child) {
                   return edits->IsRemovedFromContent(*child->gameObject) && !edits->IsLeftInPlace(*child->gameObject);
               });
    }

    void CreateNewcomer(const Edits::Placement& newcomer, Transform* parent) {
        auto* object = GameObject::CreateAsleep(newcomer.name, parent);
        object->sceneOrigin = newcomer.origin;
        object->templateOrigin = newcomer.templateOrigin;
        newcomer.ApplyPlace(object);
        newcomer.ApplyState(object);
        objects.push_back(object);
        byOrigin[newcomer.origin] = object;
        if (restoration.areEditsOfCopies) restoration.thingsNewInCopies.push_back(object);
    }

    // ---- components

    // Gives each object what content has for it: all that isn't saved, and all that is new or was edited.
    void GiveComponents() {
        for (auto* object : objects) {
            for (auto& original : restoration.originals->ComponentsOf(*object)) GiveUnsavedParts(object, original);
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
        bool isSaved = original.part.type->saved;
        auto* component = static_cast<Component*>(original.part.In(object));
        if (!component && !isSaved) component = AddComponent(object, original);
        if (!component) return;  // it was removed while playing
        if (!isSaved) component->SetEnabled(original.values->Enabled());
        GiveAllFields(component, original);
    }

    // Gives a component that content didn't have when the town was saved.
    void GiveNewComponent(GameObject* object, const Edits::EditedComponent& edited) {
        auto* component = static_cast<Component*>(edited.part.In(object));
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
        auto* before = edits->SnapshotBefore(edited.part);
        if (!before) return;
        bool contentWins =
            component->GetType().contentWins && remadeObjects.contains(component->gameObject->sceneOrigin);
        GiveFields(component, edited, [&](const Field& field, const void* now, auto&) {
            void* played = field.In(component);
            if (!contentWins && !edits->IsValueAtSave(played, field, *before)) return false;
            field.value->copy(played, now);
            return true;
        });
    }

    // Gives the fields that have other values in the content now.
    void GiveEditedFields(GameObject* object, const Edits::EditedComponent& edited) {
        auto* component = static_cast<Component*>(edited.part.In(object));
        if (!component) return;  // it was removed while playing
        GiveFields(component, edited, [&](const Field& field, const void* now, auto& targets) {
            return edits->TakeValue(component, field, now, LeadSomewhere(targets), *edited.valuesAtSave);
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
        size_t before = object->Components().size();
        auto* component = object->Add(*original.part.type);
        if (!component) return nullptr;
        newComponents.insert(component);
        newComponents.insert(object->Components().begin() + long(before), object->Components().end());  // companions
        if (object->Components().back() == component) object->MoveLastComponentTo(original.order);
        return component;
    }

    void CompleteMissingValues() {
        for (auto& missing : std::exchange(restoration.missingValues, {})) {
            auto model = missing.component ? missing.component->gameObject->templateOrigin : Origin();
            if (auto* top = restoration.originals->TemplateOf(model))
                top->AnyBelow<Transform>(Inactive::Include, [&](auto* node) {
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

    static bool LeadSomewhere(const Originals::Parts& targets) {
        return std::ranges::any_of(targets, [](auto& target) { return target.object.file; });
    }

    // Lets the references lead to restored objects, or else to other objects of the scene.
    void SetReferences() {
        std::map<Origin, std::vector<GameObject*>> candidates;  // for each target
        for (auto& value : unsetReferences)
            for (auto& target : value.targets) candidates[target.object];
        for (auto* object : objects) {
            for (auto origin : {object->sceneOrigin.Original(), object->templateOrigin}) {
                if (auto target = candidates.find(origin); origin.file && target != candidates.end())
                    target->second.push_back(object);
            }
        }
        restoration.originals->RestoreLinks(objects);
        for (auto& [component, field, targets] : unsetReferences) {
            auto next = targets.begin();
            EachReference(field->In(component.get()), *field->value, [&](void* reference, const ValueType& value) {
                auto& target = *next++;
                if (!target.object.file) return;
                auto* object = Nearest(candidates[target.object], component->gameObject, target.object);
                if (!object) object = Origin::Find(target.object);
                if (object) value.set(reference, target.In(object));
            });
        }
    }

    // Of several copies, the one that is nearest in the hierarchy. A template's part must be in the same copy of it.
    static GameObject* Nearest(const std::vector<GameObject*>& candidates, const GameObject* to, Origin origin) {
        for (auto* above = to->transform; above; above = above->Parent()) {
            if (!origin.IsInScene() && above->gameObject->templateOrigin.file != origin.file) return nullptr;
            for (auto* object : candidates)
                if (object->transform->IsBelow(above)) return object;
        }
        return candidates.empty() ? nullptr : candidates.front();
    }

    Restoration& restoration;
    Edits* edits;
    std::vector<GameObject*> objects;
    std::map<Origin, GameObject*> byOrigin;                    // without copies
    std::multimap<std::string, RemovedObject> removedObjects;  // by name
    std::set<Origin> remadeObjects;                            // made from another template now, and their parts
    std::vector<Ref<GameObject>> leavingObjects;
    std::unordered_set<const Component*> newComponents;
    std::vector<Component*> changedComponents;
    std::vector<Value> unsetReferences;  // values that were given, but whose references must still be set
};

void Restoration::UseEditsOfCopies() {
    if (!editsOfCopies) return;
    edits = std::move(editsOfCopies);
    areEditsOfCopies = true;
}

void DestroyAll(const std::vector<GameObject*>& objects) {
    std::vector<Ref<GameObject>> left(objects.begin(), objects.end());
    for (auto& object : left)
        if (object) DestroyNow(object);
}

void Restoration::WakeUp() { Batch(*this).WakeUp(); }

void Restoration::AddMissingValue(Component* component, size_t offset) {
    component->GetType().EachField([&](const Field& field) {
        if (field.offset == offset) missingValues.push_back({component, &field, {}});
    });
}

void Restoration::TakeMissingValues(GameObject* room) {
    if (!room) return;
    std::map<Origin, GameObject*> shipped;
    if (!missingValues.empty()) {
        room->SetActive(true);  // some values are filled in when it wakes up
        for (auto* node : room->AllBelow<Transform>(Inactive::Include))
            shipped.emplace(node->gameObject->sceneOrigin, node->gameObject);
    }
    std::erase_if(missingValues, [&](auto& missing) {
        if (!missing.component) return false;
        auto source = shipped.find(missing.component->gameObject->sceneOrigin.Original());
        return source != shipped.end() && CompleteValue(missing, source->second, &GameObject::sceneOrigin);
    });
    DestroyNow(room);
}

bool Restoration::CompleteValue(const Value& missing, GameObject* from, Origin GameObject::*which) {
    auto* component = missing.component.get();
    auto* source = component ? Originals::Part::Of(component, which).In(from) : nullptr;
    if (!source) return false;
    void* value = missing.field->In(component);
    missing.field->value->copy(value, missing.field->In(source));
    completedValues.push_back(
        {missing.component, missing.field, Originals::TakeTargets(value, *missing.field->value, which, from->*which)});
    return true;
}
