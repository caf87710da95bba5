#include "serialization/restoration.h"

#include <set>

// The objects that wake up together, and the work on them before that.
class Restoration::Batch {
  public:
    explicit Batch(Restoration& load) : load(load), edits(load.edits.get()), all(std::exchange(load.asleep, {})) {
        if (!edits) return;
        for (auto* object : all) {
            auto& origin = object->sceneOrigin;
            if (origin.IsInScene() && !origin.IsCopy()) present.emplace(origin, object);
            if (!edits->IsTakenOut(*object)) continue;
            auto* parent = object->transform->Parent() ? object->transform->Parent()->gameObject : nullptr;
            const bool isWithIt = parent && edits->IsTakenOut(*parent);
            const bool isRoom = parent && parent->sceneOrigin == Origin{origin.file};  // the room may have a new name
            const bool isPart =
                isWithIt && (!object->templateOrigin.file || object->templateOrigin.IsPart()) && !IsSomebody(*object);
            if (!isRoom && !isPart) lost.emplace(object->name, Lost{object, isWithIt});
        }
    }

    void WakeUp() {
        if (edits)
            Guarded(nullptr, "bringing what is new", [&] {
                ChangeThings();
                TakeInNewcomers();
                Recognise();
                LetGo();
            });
        if (load.originals)
            Guarded(nullptr, "completing what was restored", [&] {  // after an error they must still wake up
                GiveComponents();
                CompleteLacking();
                JoinReferences();
                for (auto& object : leaving)  // last, because references that become null would seem changed by play
                    if (object) DestroyNow(object);
                for (auto* component : touched)
                    Guarded(component, "OnFieldsRead", [component = component] { component->OnFieldsRead(); });
            });
        GameObject::WakeUp(all);
    }

  private:
    // An object that content no longer has at its place.
    struct Lost {
        GameObject* object;
        bool isWithOther;  // its parent is lost, too
    };

    // Updates the things to which content now gives another place, state or template.
    void ChangeThings() {
        for (auto& change : edits->changes) {
            auto& now = change.now;
            auto* thing = Find(now.origin);
            const bool isPart = now.templateOrigin.IsPart();
            const bool isOther =
                isPart ? remade.contains(now.parent) : thing && thing->templateOrigin != now.templateOrigin;
            const bool isRemade = change.mayBeRemade && isOther, isNewPart = isRemade && isPart;
            if (isRemade) remade.insert(now.origin);
            if (isNewPart && !thing) edits->newcomers.push_back(now);  // only the new template has this part
            if (!thing) continue;
            if (change.hasOtherPlaceOrState || isNewPart) edits->Follow(thing, now);
            if (change.hasFewer || isNewPart) edits->RemoveComponents(thing, change.classes);
            if (isNewPart) edits->Note(*thing, now.origin);
            if (isRemade)
                thing->templateOrigin = now.templateOrigin;  // last, because the record is searched by the old one
        }
    }

    // Adds the new things whose parents are in this batch. The list stays, because a load may be tried again.
    void TakeInNewcomers() {
        for (auto& newcomer : edits->newcomers) {
            auto* above = Find(newcomer.parent);
            if (!above || present.contains(newcomer.origin)) continue;
            if (!MoveInstead(newcomer, above->transform) && !IsOccupied(newcomer, above->transform))
                Create(newcomer, above->transform);
        }
    }

    // When content has moved a character into a new room, or anywhere while the character was away, a new one stands
    // there. The saved character, whom the child knows, replaces the new one.
    void Recognise() {
        if (!load.isSomebody) return;
        for (auto* places : {&edits->newcomers, &edits->alreadyInScene}) {
            for (auto& place : *places) {
                if (!lost.contains(place.name) || present.contains(place.origin)) continue;
                auto* asNew = Origin::Find(place.origin);
                if (!asNew || !IsSomebody(*asNew) || load.IsRecognised(*asNew)) continue;
                if (!MoveInstead(place, asNew->transform->Parent())) continue;
                load.recognised.insert(present[place.origin]->GetInstanceID());
                leaving.push_back(asNew);
            }
        }
    }

    // Removes the things that content no longer has, unless they were carried away or hold something.
    void LetGo() {
        for (auto& [name, one] : lost)
            if (!one.isWithOther && edits->IsLeftInPlace(*one.object)) leaving.push_back(one.object);
        std::erase_if(all, [&](auto* object) {
            return std::any_of(leaving.begin(), leaving.end(),
                               [&](auto& top) { return object->transform->IsBelow(top->transform); });
        });
    }

    // Gives each object what content has for it: all that isn't saved, and all that is new or was edited.
    void GiveComponents() {
        for (auto* object : all) {
            for (auto& original : load.originals->Of(*object)) Give(object, original, nullptr);
            if (!edits) continue;
            for (auto& edited : edits->ComponentsOf(*object)) Give(object, edited, &edited);
        }
    }

    void CompleteLacking() {
        for (auto& lack : std::exchange(load.lacking, {})) {
            auto model = lack.component ? lack.component->gameObject->templateOrigin : Origin();
            if (auto* top = load.originals->TemplateOf(model))
                top->EachBelow<Transform>(Inactive::Include, [&](auto* node) {
                    return node->gameObject->templateOrigin == model &&
                           load.Complete(lack, node->gameObject, &GameObject::templateOrigin);
                });
        }
        for (auto& value : std::exchange(load.completed, {})) {
            if (value.component) {
                touched.push_back(value.component);
                joins.push_back(std::move(value));
            }
        }
    }

    // Lets the references lead to restored objects, or else to other objects of the scene.
    void JoinReferences() {
        std::map<Origin, std::vector<GameObject*>> targets;
        for (auto& value : joins)
            for (auto& target : value.targets) targets[target.object];
        for (auto* object : all) {
            for (auto origin : {object->sceneOrigin.Original(), object->templateOrigin}) {
                if (auto wanted = targets.find(origin); origin.file && wanted != targets.end())
                    wanted->second.push_back(object);
            }
        }
        load.originals->Relink(all);
        for (auto& [component, field, parts] : joins) {
            auto target = parts.begin();
            EachReference(field->In(component.get()), *field->value, [&](void* reference, const ValueType& value) {
                auto& part = *target++;
                if (!part.object.file) return;
                auto* object = Nearest(targets[part.object], component->gameObject, part.object);
                if (!object) object = Origin::Find(part.object);
                if (object) value.set(reference, part.In(object));
            });
        }
    }

    bool IsSomebody(const GameObject& object) const { return load.isSomebody && load.isSomebody(object); }
    GameObject* Find(const Origin& origin) const {
        auto found = present.find(origin);
        return found == present.end() ? nullptr : found->second;
    }

    // True when the newcomer is really a lost object that content has moved. Then the lost object takes the place.
    bool MoveInstead(const Edits::Placement& newcomer, Transform* parent) {
        auto [first, last] = lost.equal_range(newcomer.name);
        auto same = last;
        for (auto each = first; each != last; ++each)
            if (IsSame(each->second, newcomer) && (same == last || !each->second.isWithOther)) same = each;
        if (same == last) return false;
        auto [object, isWithOther] = same->second;
        lost.erase(same);
        // An object that still is at its old place moves to the new one, with all that a child has given it.
        if (isWithOther ? object->IsAtHome() : edits->IsLeftInPlace(*object)) {
            object->transform->SetParent(parent, false);
            newcomer.Place(object);
        }
        edits->Move(object, newcomer.origin);
        for (auto* node : object->AllBelow<Transform>(Inactive::Include))
            present.emplace(node->gameObject->sceneOrigin, node->gameObject);
        return true;
    }

    bool IsSame(const Lost& one, const Edits::Placement& newcomer) const {
        auto& object = *one.object;
        if (object.templateOrigin != newcomer.templateOrigin || !edits->IsTakenOut(object)) return false;
        const bool isAlone = newcomer.isAlone && object.transform->Parent()->ChildCount() == 1;
        return !one.isWithOther || !isAlone || IsSomebody(object);  // a shirt stays with the character who wears it
    }

    // Whether a saved thing keeps the place. For example, a character keeps its shoes when content gives it other ones.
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
        all.push_back(object);
        present[newcomer.origin] = object;
    }

    void Give(GameObject* object, const Originals::Given& original, const Edits::Edited* edited) {
        auto& type = *original.part.type;
        auto* then = edited ? edited->then : nullptr;
        const bool isNew = edited && !then;
        auto* component = static_cast<Component*>(original.part.In(object));
        if (!component) {
            if (type.saved && !isNew) return;  // it was removed while playing
            if (!(component = Add(object, original))) return;
        } else if (isNew && !added.contains(component)) {
            if (!(then = edits->SnapshotBefore(original.part))) return;
        }
        if (!type.saved || (isNew && !then)) component->SetEnabled(original.values->Enabled());
        const bool isContents = isNew && type.contentWins && remade.contains(object->sceneOrigin);
        bool hasGiven = !then;
        for (auto& [field, targets] : original.fields) {
            void* played = field->In(component);
            void* now = field->In(original.values.get());
            if (!then || isContents || (isNew && edits->IsAsThen(played, *field, *then, false)))
                field->value->copy(played, now);
            else if (isNew || !edits->TakeValue(component, *field, now, LeadSomewhere(targets), *then))
                continue;
            hasGiven = true;
            if (!targets.empty()) joins.push_back({component, field, targets});
        }
        if (hasGiven) touched.push_back(component);
    }

    Component* Add(GameObject* object, const Originals::Given& original) {
        const size_t before = object->Components().size();
        auto* component = object->Add(*original.part.type);
        if (!component) return nullptr;
        added.insert(object->Components().begin() + long(before), object->Components().end());  // with its companions
        added.insert(component);
        if (object->Components().back() == component) object->MoveLastComponentTo(original.order);
        return component;
    }

    static bool LeadSomewhere(const Originals::Parts& targets) {
        return std::any_of(targets.begin(), targets.end(), [](auto& target) { return target.object.file; });
    }

    // Of several copies, the one that is nearest in the hierarchy. A template's part must be in the same copy of it.
    static GameObject* Nearest(const std::vector<GameObject*>& all, const GameObject* to, Origin origin) {
        for (auto* above = to->transform; above; above = above->Parent()) {
            if (!origin.IsInScene() && above->gameObject->templateOrigin.file != origin.file) return nullptr;
            for (auto* object : all)
                if (object->transform->IsBelow(above)) return object;
        }
        return all.empty() ? nullptr : all.front();
    }

    Restoration& load;
    Edits* edits;
    std::vector<GameObject*> all;
    std::map<Origin, GameObject*> present;  // without copies
    std::multimap<std::string, Lost> lost;  // by name, without their parts
    std::set<Origin> remade;                // made from another template now, and their parts
    std::vector<Ref<GameObject>> leaving;
    std::unordered_set<const Component*> added;
    std::vector<Component*> touched;
    std::vector<Value> joins;  // values whose references must still be set
};

Restoration::Restoration(AssetDatabase& assets, Originals* originals, const std::vector<GameObject*>& savedParts,
                         std::string_view record, bool isOfCopies)
    : assets(assets), originals(originals) {
    if (!record.empty())
        Guarded(nullptr, "reading what content was", [&] {
            (isOfCopies ? editsOfCopies : edits) = std::make_unique<Edits>(*originals, savedParts, record);
        });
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
        auto found = lack.component ? shipped.find(lack.component->gameObject->sceneOrigin.Original()) : shipped.end();
        return found != shipped.end() && Complete(lack, found->second, &GameObject::sceneOrigin);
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
