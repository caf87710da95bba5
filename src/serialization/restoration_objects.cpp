#include "serialization/restoration.h"

#include <cstring>

// The first part of WakeUp: what content has added, moved, changed or removed.
class Restoration::ObjectUpdate {
  public:
    ObjectUpdate(Restoration& restoration, Batch& batch)
        : restoration(restoration), edits(*restoration.edits), batch(batch) {
        for (auto* object : batch.objects) {
            auto& origin = object->sceneOrigin;
            if (origin.IsShipped()) objectsByOrigin.emplace(origin, object);
            if (IsRemoved(*object)) AddRemovedObject(object);
        }
    }

    void Run() {
        ChangeThings();
        TakeInNewcomers();
        RecogniseCharacters();
        DestroyRemovedObjects();
    }

  private:
    // The objects that content no longer has at their places.
    using RemovedObjects = std::multimap<std::string, GameObject*>;  // by name

    // Also somebody whose whole room is gone: content may have the same person in another room.
    bool IsRemoved(const GameObject& object) const {
        return edits.IsRemovedFromContent(object) ||
               (edits.HasLostRoom(object) && edits.traits.isCharacter(object) && !edits.traits.isVisitor(object));
    }

    bool IsParentRemoved(const GameObject& object) const {
        auto parent = object.transform->Parent();
        return parent && edits.IsRemovedFromContent(*parent->gameObject);
    }

    // Parts of a removed object, like its pictures, aren't listed: they stay or go together with it. Those that play
    // has moved are listed, like the next cup from a pool.
    void AddRemovedObject(GameObject* object) {
        auto* parent = object->transform->Parent() ? object->transform->Parent()->gameObject : nullptr;
        bool isRoom = parent && parent->sceneOrigin == Origin{object->sceneOrigin.file};  // perhaps renamed
        bool isPart = IsParentRemoved(*object) && !edits.IsIndependent(*object) && object->HasOriginalParent();
        if (!isRoom && !isPart) removedObjects.emplace(object->name, object);
    }

    // ---- changed things

    enum class ChangeKind { Edited, HasOtherTemplate, IsPartOfOtherTemplate };

    ChangeKind KindOf(const Edits::Change& change, const GameObject* thing) const {
        if (!change.mayHaveNewTemplate) return ChangeKind::Edited;
        auto& newTemplate = change.placement.templateOrigin;
        bool isPart = newTemplate.IsPart();
        if (isPart && batch.remadeObjects.contains(change.placement.parent)) return ChangeKind::IsPartOfOtherTemplate;
        if (!isPart && thing && thing->templateOrigin != newTemplate) return ChangeKind::HasOtherTemplate;
        return ChangeKind::Edited;
    }

    // Updates the things to which content now gives another place, state or template.
    void ChangeThings() {
        for (auto& change : edits.changes) {
            auto& placement = change.placement;
            auto* thing = Find(placement.origin);
            auto kind = KindOf(change, thing);
            if (kind != ChangeKind::Edited) batch.remadeObjects.insert(placement.origin);
            if (thing)
                ChangeThing(thing, change, kind);
            else if (kind == ChangeKind::IsPartOfOtherTemplate)
                partsOfNewTemplates.push_back(placement);
        }
    }

    void ChangeThing(GameObject* thing, const Edits::Change& change, ChangeKind kind) {
        auto& placement = change.placement;
        bool isNewPart = kind == ChangeKind::IsPartOfOtherTemplate;
        if (change.isPlacementEdited || isNewPart) edits.UpdatePlacement(thing, placement);
        if (change.hasLostComponents || isNewPart) edits.RemoveComponents(thing, change.componentClasses);
        if (isNewPart) edits.KeepRecord(*thing, placement.origin);
        // Last, because the record is searched by the old one.
        if (kind != ChangeKind::Edited) thing->templateOrigin = placement.templateOrigin;
    }

    // ---- newcomers

    // Adds the new things whose parents are in this batch.
    void TakeInNewcomers() {
        for (auto* placements : {&edits.newcomers, &partsOfNewTemplates}) {
            for (auto& newcomer : *placements) {
                auto* parent = Find(newcomer.parent);
                if (!parent) continue;
                if (auto* known = Find(newcomer.origin)) {  // it came with furniture that has a new name or place
                    if (!edits.IsIndependent(*known)) edits.UpdatePlacement(known, newcomer);
                    continue;
                }
                auto match = FindRemovedObject(newcomer);
                if (match != removedObjects.end())
                    MoveRemovedObject(match, newcomer, parent->transform);
                else if (!IsOccupied(newcomer, parent->transform))
                    CreateNewcomer(newcomer, parent->transform);
            }
        }
    }

    // When content has moved a character into a new room, or anywhere while the character was away, a new one stands
    // there. The saved character, whom the player knows, replaces the new one.
    void RecogniseCharacters() {
        for (auto* placements : {&edits.newcomers, &edits.alreadyInScene}) {
            for (auto& placement : *placements) {
                if (!removedObjects.contains(placement.name) || objectsByOrigin.contains(placement.origin)) continue;
                auto* newCharacter = Origin::Find(placement.origin);
                if (!newCharacter || !edits.traits.isCharacter(*newCharacter) ||
                    restoration.IsRecognised(*newCharacter))
                    continue;
                auto match = FindRemovedObject(placement);
                if (match == removedObjects.end()) continue;
                MoveRemovedObject(match, placement, newCharacter->transform->Parent());
                restoration.recognisedCharacterIDs.insert(objectsByOrigin[placement.origin]->InstanceID());
                batch.leavingObjects.push_back(newCharacter);
            }
        }
    }

    // Removes the things that content no longer has, unless they were carried away or hold something. So a car stays
    // until everybody has left it, and goes with a later update.
    void DestroyRemovedObjects() {
        for (auto& [name, object] : removedObjects) {
            if (!IsRemoved(*object) || IsParentRemoved(*object) || !edits.IsInItsPlace(*object)) continue;
            if (edits.IsEmpty(*object))
                batch.leavingObjects.push_back(object);
            else if (restoration.nextRecord)
                restoration.nextRecord->Add(*object);
        }
        std::set<const Transform*> leaving;
        for (auto& object : batch.leavingObjects) leaving.insert(object->transform);
        std::erase_if(batch.objects, [&](auto* object) {
            const Transform* part = object->transform;
            while (part && !leaving.contains(part)) part = part->Parent();
            return part;
        });
    }

    GameObject* Find(const Origin& origin) const {
        auto entry = objectsByOrigin.find(origin);
        return entry == objectsByOrigin.end() ? nullptr : entry->second;
    }

    // The removed object that the newcomer really is, because content has only moved or renamed it.
    // removedObjects.end() for none.
    RemovedObjects::iterator FindRemovedObject(const Edits::Placement& newcomer) {
        auto match = removedObjects.end();
        auto [first, last] = removedObjects.equal_range(newcomer.name);
        for (auto candidate = first; candidate != last; ++candidate) {
            if (!IsSame(*candidate->second, newcomer)) continue;
            if (match == removedObjects.end() || !IsParentRemoved(*candidate->second)) match = candidate;
        }
        return match == removedObjects.end() && restoration.nextRecord ? FindRenamedObject(newcomer) : match;
    }

    RemovedObjects::iterator FindRenamedObject(const Edits::Placement& newcomer) {
        auto match = removedObjects.end();
        for (bool withAdditions : {true, false}) {  // two boxes may differ only by the things in them
            for (auto candidate = removedObjects.begin(); candidate != removedObjects.end(); ++candidate) {
                auto& object = *candidate->second;
                auto isNow = [&](auto& placement, bool exactly) {
                    return edits.HasNewName(object, placement, *restoration.nextRecord, exactly);
                };
                if (!isNow(newcomer, withAdditions)) continue;
                bool isAnother = !withAdditions &&
                                 std::ranges::any_of(edits.newcomers, [&](auto& other) { return isNow(other, true); });
                // Equal ones stay in their order.
                bool isFirst = match == removedObjects.end() ||
                               object.transform->SiblingIndex() < match->second->transform->SiblingIndex();
                if (!isAnother && isFirst) match = candidate;
            }
            if (match != removedObjects.end()) break;
        }
        return match;
    }

    // The removed object becomes the newcomer.
    void MoveRemovedObject(RemovedObjects::iterator match, const Edits::Placement& newcomer, Transform* parent) {
        auto* object = match->second;
        removedObjects.erase(match);
        // An object that still is at its old place moves to the new one, with all that the player has given it.
        if (IsParentRemoved(*object) ? object->HasOriginalParent() : edits.IsLeftInPlace(*object)) {
            bool isMoved = IsRenamed(object->transform->Parent(), parent) && !edits.IsInItsPlace(*object);
            object->transform->SetParent(parent, KeepPlace::InParent);
            PutInOrder(object->transform, newcomer);
            if (!isMoved) newcomer.ApplyPlace(object);
        }
        object->name = newcomer.name;
        edits.SetOrigin(object, newcomer.origin);
        for (auto* node : object->AllWithin<Transform>(Inactive::Include)) {
            auto* part = node->gameObject;
            objectsByOrigin.emplace(part->sceneOrigin, part);
            // Parts weren't listed as long as the object was removed. Content may have renamed or removed them, too.
            bool wasListed = edits.IsIndependent(*part) || !part->HasOriginalParent();
            if (IsRemoved(*part) && !wasListed) AddRemovedObject(part);
        }
    }

    // Whether content now calls a removed parent by another name. Then what the player has moved there stays there.
    static bool IsRenamed(const Transform* removed, const Transform* parent) {
        return removed && removed->gameObject->templateOrigin == parent->gameObject->templateOrigin &&
               std::memcmp(&removed->ToWorld(), &parent->ToWorld(), sizeof(Matrix)) == 0;
    }

    bool IsSame(const GameObject& object, const Edits::Placement& newcomer) const {
        if (object.templateOrigin != newcomer.templateOrigin || !IsRemoved(object)) return false;
        // A shirt stays with the character who wears it, even if content has moved that character.
        bool isWorn = IsParentRemoved(object) && object.HasOriginalParent() && newcomer.isOnlyChild &&
                      object.transform->Parent()->ChildCount() == 1;
        return !isWorn || edits.traits.isCharacter(object);
    }

    // Whether a saved thing keeps the place, as a basket into which the player has put something stays in a hand.
    bool IsOccupied(const Edits::Placement& newcomer, Transform* parent) const {
        auto children = parent->Children();
        return newcomer.isOnlyChild && std::ranges::any_of(children, [&](auto* child) {
                   return edits.IsRemovedFromContent(*child->gameObject) && !edits.IsLeftInPlace(*child->gameObject);
               });
    }

    // Scripts know some parts by their number. When the player has taken away the part before the object, the object
    // keeps its number.
    void PutInOrder(Transform* object, const Edits::Placement& newcomer) const {
        auto* previous = Find(newcomer.previousSibling);
        if (previous && previous->transform->Parent() == object->Parent()) {
            int index = previous->transform->SiblingIndex();
            object->SetSiblingIndex(object->SiblingIndex() < index ? index : index + 1);
        } else if (!newcomer.previousSibling.file) {  // first, but behind what the player has put there
            auto siblings = object->Parent()->Children();
            auto belongsThere = [](auto* child) { return child->gameObject->HasOriginalParent(); };
            object->SetSiblingIndex(int(std::ranges::find_if(siblings, belongsThere) - siblings.begin()));
        }
    }

    void CreateNewcomer(const Edits::Placement& newcomer, Transform* parent) {
        auto* object = GameObject::CreateAsleep(newcomer.name, parent);
        object->sceneOrigin = newcomer.origin;
        object->templateOrigin = newcomer.templateOrigin;
        newcomer.ApplyPlace(object);
        newcomer.ApplyState(object);
        batch.objects.push_back(object);
        objectsByOrigin[newcomer.origin] = object;
        PutInOrder(object->transform, newcomer);
        if (restoration.areEditsSinceCopies) restoration.thingsNewInCopies.push_back(object);
    }

    Restoration& restoration;
    Edits& edits;
    Batch& batch;
    std::map<Origin, GameObject*> objectsByOrigin;  // without copies
    RemovedObjects removedObjects;
    List<Edits::Placement> partsOfNewTemplates;
};

void Restoration::UpdateObjects(Batch& batch) { ObjectUpdate(*this, batch).Run(); }
