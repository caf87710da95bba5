#include "serialization/restoration.h"

#include <set>

// The objects that wake up together, and the work on them before that.
class Restoration::Batch {
  public:
    explicit Batch(Restoration& restoration)
        : restoration(restoration), edits(restoration.edits.get()), objects(std::exchange(restoration.asleep, {})) {
        if (!edits) return;
        for (auto* object : objects) {
            auto& origin = object->sceneOrigin;
            if (origin.IsInScene() && !origin.IsCopy()) byOrigin.emplace(origin, object);
            if (edits->IsTakenOut(*object)) AddLost(object);
        }
    }

    void WakeUp() {
        if (edits)
            Guarded(nullptr, "bringing what is new", [&] {
                ChangeThings();
                TakeInNewcomers();
                RecogniseCharacters();
                RemoveLost();
            });
        if (restoration.originals)
            Guarded(nullptr, "completing what was restored", [&] {  // after an error they must still wake up
                GiveComponents();
                CompleteLacking();
                SetReferences();
                for (auto& object : leaving)  // last, because references that become null would seem changed by play
                    if (object) DestroyNow(object);
                for (auto* component : changedComponents)
                    Guarded(component, "OnFieldsRead", [component = component] { component->OnFieldsRead(); });
            });
        GameObject::WakeUp(objects);
    }

  private:
    // An object that content no longer has at its place.
    struct Lost {
        GameObject* object;
        bool isParentLost;
    };

    // Parts of a lost object, like its pictures, aren't listed: they share its fate.
    void AddLost(GameObject* object) {
        auto* parent = object->transform->Parent() ? object->transform->Parent()->gameObject : nullptr;
        const bool isParentLost = parent && edits->IsTakenOut(*parent);
        const bool isRoom = parent && parent->sceneOrigin == Origin{object->sceneOrigin.file};  // perhaps renamed
        const bool isFromTemplate = object->templateOrigin.file && !object->templateOrigin.IsPart();
        const bool isPart = isParentLost && !isFromTemplate && !edits->traits.isCharacter(*object);
        if (!isRoom && !isPart) lost.emplace(object->name, Lost{object, isParentLost});
    }

    // Updates the things to which content now gives another place, state or template.
    void ChangeThings() {
        for (auto& change : edits->changes) {
            auto& now = change.now;
            auto* thing = Find(now.origin);
            const bool isPart = now.templateOrigin.IsPart();
            const bool hasOtherTemplate = thing && thing->templateOrigin != now.templateOrigin;
            const bool isRemade = change.mayBeRemade && (isPart ? remade.contains(now.parent) : hasOtherTemplate);
            const bool isNewPart = isRemade && isPart;
            if (isRemade) remade.insert(now.origin);
            if (isNewPart && !thing) edits->newcomers.push_back(now);  // only the new template has this part
            if (!thing) continue;
            if (change.hasOtherPlaceOrState || isNewPart) edits->UpdatePlacement(thing, now);
            if (change.hasFewer || isNewPart) edits->RemoveComponents(thing, change.classes);
            if (isNewPart) edits->KeepRecord(*thing, now.origin);
            if (isRemade)
                thing->templateOrigin = now.templateOrigin;  // last, because the record is searched by the old one
        }
    }

    // Adds the new things whose parents are in this batch. The list stays, because a load may be tried again.
    void TakeInNewcomers() {
        for (auto& newcomer : edits->newcomers) {
            auto* parent = Find(newcomer.parent);
            if (!parent || byOrigin.contains(newcomer.origin)) continue;
            if (!MoveLostTo(newcomer, parent->transform) && !IsOccupied(newcomer, parent->transform))
                Create(newcomer, parent->transform);
        }
    }

    // When content has moved a character into a new room, or anywhere while the character was away, a new one stands
    // there. The saved character, whom the child knows, replaces the new one.
    void RecogniseCharacters() {
        for (auto* placements : {&edits->newcomers, &edits->alreadyInScene}) {
            for (auto& placement : *placements) {
                if (!lost.contains(placement.name) || byOrigin.contains(placement.origin)) continue;
                auto* newOne = Origin::Find(placement.origin);
                if (!newOne || !edits->traits.isCharacter(*newOne) || restoration.IsRecognised(*newOne)) continue;
                if (!MoveLostTo(placement, newOne->transform->Parent())) continue;
                restoration.recognised.insert(byOrigin[placement.origin]->GetInstanceID());
                leaving.push_back(newOne);
            }
        }
    }

    // Removes the things that content no longer has, unless they were carried away or hold something.
    void RemoveLost() {
        for (auto& [name, thing] : lost) {
            if (thing.isParentLost || !edits->IsInItsPlace(*thing.object)) continue;
            if (edits->IsEmpty(*thing.object))
                leaving.push_back(thing.object);
            else if (restoration.nextRecord)
                restoration.nextRecord->Add(*thing.object);
        }
        std::erase_if(objects, [&](auto* object) {
            return std::any_of(leaving.begin(), leaving.end(),
                               [&](auto& top) { return object->transform->IsBelow(top->transform); });
        });
    }

    GameObject* Find(const Origin& origin) const {
        auto entry = byOrigin.find(origin);
        return entry == byOrigin.end() ? nullptr : entry->second;
    }

    // ------------------------------------------------------------------------------------------------- newcomers

    // True when the newcomer is really a lost object that content has moved. Then the lost object takes the place.
    bool MoveLostTo(const Edits::Placement& newcomer, Transform* parent) {
        auto [first, last] = lost.equal_range(newcomer.name);
        auto match = last;
        for (auto candidate = first; candidate != last; ++candidate) {
            if (!IsSame(candidate->second, newcomer)) continue;
            if (match == last || !candidate->second.isParentLost) match = candidate;
        }
        if (match == last) return false;
        auto [object, isParentLost] = match->second;
        lost.erase(match);
        // An object that still is at its old place moves to the new one, with all that a child has given it.
        if (isParentLost ? object->IsAtHome() : edits->IsLeftInPlace(*object)) {
            object->transform->SetParent(parent, false);
            newcomer.Place(object);
        }
        edits->SetOrigin(object, newcomer.origin);
        for (auto* node : object->AllBelow<Transform>(Inactive::Include))
            byOrigin.emplace(node->gameObject->sceneOrigin, node->gameObject);
        return true;
    }

    bool IsSame(const Lost& thing, const Edits::Placement& newcomer) const {
        auto& object = *thing.object;
        if (object.templateOrigin != newcomer.templateOrigin || !edits->IsTakenOut(object)) return false;
        const bool isAlone = newcomer.isAlone && object.transform->Parent()->ChildCount() == 1;
        return !thing.isParentLost || !isAlone ||
               edits->traits.isCharacter(object);  // a shirt stays with the character who wears it
    }

    // Whether a saved thing keeps the place. For example, a hand keeps a basket into which a child has put something.
    bool IsOccupied(const Edits::Placement& newcomer, Transform* parent) const {
        auto children = parent->Children();
        return newcomer.isAlone && std::any_of(children.begin(), children.end(), [&](auto* child) {
                   return edits->IsTakenOut(*child->gameObject) && !edits->IsLeftInPlace(*child->gameObject);
               });
    }

    void Create(const Edits::Placement& newcomer, Transform* parent) {
        auto* object = GameObject::CreateAsleep(newcomer.name, parent);
        object->sceneOrigin = newcomer.origin;
        object->templateOrigin = newcomer.templateOrigin;
        newcomer.Place(object);
        newcomer.Set(object);
        objects.push_back(object);
        byOrigin[newcomer.origin] = object;
        if (restoration.areEditsOfCopies) restoration.newInCopies.push_back(object);
    }

    // ------------------------------------------------------------------------------------------------ components

    // Gives each object what content has for it: all that isn't saved, and all that is new or was edited.
    void GiveComponents() {
        for (auto* object : objects) {
            for (auto& original : restoration.originals->Of(*object)) GiveUnsaved(object, original);
            if (!edits) continue;
            for (auto& edited : edits->ComponentsOf(*object)) {
                if (edited.then)
                    GiveEdited(object, edited);
                else
                    GiveNew(object, edited);
            }
        }
    }

    // Gives a component of an unsaved class, or the unsaved fields of a saved component.
    void GiveUnsaved(GameObject* object, const Originals::Given& original) {
        const bool isSaved = original.part.type->saved;
        auto* component = static_cast<Component*>(original.part.In(object));
        if (!component && !isSaved) component = Add(object, original);
        if (!component) return;  // it was removed while playing
        if (!isSaved) component->SetEnabled(original.values->Enabled());
        GiveAllFields(component, original);
    }

    // Gives a component that content didn't have when the town was saved.
    void GiveNew(GameObject* object, const Edits::Edited& edited) {
        auto* component = static_cast<Component*>(edited.part.In(object));
        if (component && !newComponents.contains(component)) {
            GiveRemade(component, edited);
            return;
        }
        if (!component) component = Add(object, edited);
        if (!component) return;
        component->SetEnabled(edited.values->Enabled());
        GiveAllFields(component, edited);
    }

    // The object is made from another template now. Content gives the values that play hasn't changed.
    void GiveRemade(Component* component, const Edits::Edited& edited) {
        auto* before = edits->SnapshotBefore(edited.part);
        if (!before) return;
        const bool contentWins =
            component->GetType().contentWins && remade.contains(component->gameObject->sceneOrigin);
        GiveFields(component, edited, [&](const Field& field, const void* now, auto&) {
            void* played = field.In(component);
            if (!contentWins && !edits->IsAsThen(played, field, *before)) return false;
            field.value->copy(played, now);
            return true;
        });
    }

    // Gives the fields that have other values in the content now.
    void GiveEdited(GameObject* object, const Edits::Edited& edited) {
        auto* component = static_cast<Component*>(edited.part.In(object));
        if (!component) return;  // it was removed while playing
        GiveFields(component, edited, [&](const Field& field, const void* now, auto& targets) {
            return edits->TakeValue(component, field, now, LeadSomewhere(targets), *edited.then);
        });
    }

    void GiveAllFields(Component* component, const Originals::Given& original) {
        for (auto& [field, targets] : original.fields) {
            field->value->copy(field->In(component), field->In(original.values.get()));
            if (!targets.empty()) unsetReferences.push_back({component, field, targets});
        }
        changedComponents.push_back(component);
    }

    // Calls take(field, content's value, targets), which answers false when the value from play stays.
    template <class F>
    void GiveFields(Component* component, const Originals::Given& original, F&& take) {
        bool isAnyTaken = false;
        for (auto& [field, targets] : original.fields) {
            if (!take(*field, field->In(original.values.get()), targets)) continue;
            isAnyTaken = true;
            if (!targets.empty()) unsetReferences.push_back({component, field, targets});
        }
        if (isAnyTaken) changedComponents.push_back(component);
    }

    Component* Add(GameObject* object, const Originals::Given& original) {
        const size_t before = object->Components().size();
        auto* component = object->Add(*original.part.type);
        if (!component) return nullptr;
        newComponents.insert(component);
        newComponents.insert(object->Components().begin() + long(before), object->Components().end());  // companions
        if (object->Components().back() == component) object->MoveLastComponentTo(original.order);
        return component;
    }

    void CompleteLacking() {
        for (auto& lack : std::exchange(restoration.lacking, {})) {
            auto model = lack.component ? lack.component->gameObject->templateOrigin : Origin();
            if (auto* top = restoration.originals->TemplateOf(model))
                top->EachBelow<Transform>(Inactive::Include, [&](auto* node) {
                    return node->gameObject->templateOrigin == model &&
                           restoration.Complete(lack, node->gameObject, &GameObject::templateOrigin);
                });
        }
        for (auto& value : std::exchange(restoration.completed, {})) {
            if (!value.component) continue;
            changedComponents.push_back(value.component);
            unsetReferences.push_back(std::move(value));
        }
    }

    // ------------------------------------------------------------------------------------------------ references

    static bool LeadSomewhere(const Originals::Parts& targets) {
        return std::any_of(targets.begin(), targets.end(), [](auto& target) { return target.object.file; });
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
        restoration.originals->Relink(objects);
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
    std::map<Origin, GameObject*> byOrigin;  // without copies
    std::multimap<std::string, Lost> lost;   // by name
    std::set<Origin> remade;                 // made from another template now, and their parts
    std::vector<Ref<GameObject>> leaving;
    std::unordered_set<const Component*> newComponents;
    std::vector<Component*> changedComponents;
    std::vector<Value> unsetReferences;  // values that were given, but whose references must still be set
};

void Restoration::ComesFromCopy() {
    if (!editsOfCopies) return;
    edits = std::move(editsOfCopies);
    areEditsOfCopies = true;
}

void DestroyAll(const std::vector<GameObject*>& objects) {
    const std::vector<Ref<GameObject>> left(objects.begin(), objects.end());
    for (auto& object : left)
        if (object) DestroyNow(object);
}

void Restoration::WakeUp() { Batch(*this).WakeUp(); }

void Restoration::Lacks(Component* component, size_t offset) {
    component->GetType().EachField([&](const Field& field) {
        if (field.offset == offset) lacking.push_back({component, &field, {}});
    });
}

void Restoration::Replace(GameObject* room) {
    if (!room) return;
    std::map<Origin, GameObject*> shipped;
    if (!lacking.empty()) {
        room->SetActive(true);  // some values are filled in when it wakes up
        for (auto* node : room->AllBelow<Transform>(Inactive::Include))
            shipped.emplace(node->gameObject->sceneOrigin, node->gameObject);
    }
    std::erase_if(lacking, [&](auto& lack) {
        if (!lack.component) return false;
        auto source = shipped.find(lack.component->gameObject->sceneOrigin.Original());
        return source != shipped.end() && Complete(lack, source->second, &GameObject::sceneOrigin);
    });
    DestroyNow(room);
}

bool Restoration::Complete(const Value& lack, GameObject* from, Origin GameObject::*which) {
    auto* component = lack.component.get();
    auto* source = component ? Originals::Part::Of(component, which).In(from) : nullptr;
    if (!source) return false;
    void* value = lack.field->In(component);
    lack.field->value->copy(value, lack.field->In(source));
    completed.push_back(
        {lack.component, lack.field, Originals::TakeTargets(value, *lack.field->value, which, from->*which)});
    return true;
}
