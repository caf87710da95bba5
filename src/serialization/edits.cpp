/*
 * Compares today's content with a record of the content at the last save, and decides for objects
 * and single values whether content or play wins. The constructor walks the given parts and fills
 * the lists of changes, newcomers and edited components. Checksums stand in for the old values:
 * where a played value still matches its checksum, the player has left it alone and content may
 * replace it. When an object turns up under a new origin, SetOrigin files its old record and old
 * origin under the new one, and later questions about places, names and owners build on that.
 */
#include "serialization/edits.h"

// The object needs a transform, but it may lack a parent: then parent is an empty origin and
// isOnlyChild is false.
Edits::Placement::Placement(const GameObject& object)
    : origin(object.sceneOrigin),
      templateOrigin(object.templateOrigin),
      name(object.name),
      tag(object.tag),
      layer(object.Layer()),
      hideFlags(object.hideFlags),
      isStatic(object.isStatic),
      isActive(object.ActiveSelf()),
      position(object.transform->LocalPosition()),
      scale(object.transform->LocalScale()),
      rotation(object.transform->LocalRotation()) {
    auto holder = object.transform->Parent();
    parent = holder ? holder->gameObject->sceneOrigin : Origin();
    isOnlyChild = holder && holder->ChildCount() == 1;
    int index = object.transform->SiblingIndex();
    // The child at index 2 stores the origin of child 1. At index 0, or without a holder,
    // previousSibling keeps its default.
    if (holder && index > 0) previousSibling = holder->Child(index - 1)->gameObject->sceneOrigin;
}

void Edits::Placement::ApplyPlace(GameObject* object) const {
    object->transform->SetLocalPosition(position);
    object->transform->SetLocalScale(scale);
    object->transform->SetLocalRotation(rotation);
}

// Kept apart from ApplyPlace because UpdatePlacement checks place and state against two checksums,
// and may apply one without the other.
void Edits::Placement::ApplyState(GameObject* object) const {
    object->tag = tag;
    object->hideFlags = hideFlags;
    object->isStatic = isStatic;
    object->SetLayer(layer);
    object->SetActive(isActive);
}

// ---- content then and now

Edits::Edits(const Originals& originals, const List<GameObject*>& savedParts, std::string_view record,
             const ObjectTraits& traits)
    : traits(traits), originals(originals), recordAtSave(record) {
    for (auto* part : savedParts) {
        // Inactive objects count too, or they would look removed. A single node is enough to make
        // its file known, and by that IsRemovedFromContent tells a missing object from a missing
        // room.
        for (auto* node : part->AllWithin<Transform>(Inactive::Include))
            currentPathHashes[node->gameObject->sceneOrigin.file].insert(node->gameObject->sceneOrigin.pathHash);
        // A part that the record lacks has nothing to be compared with. Its objects go to
        // alreadyInScene, except those that are parts of a template.
        if (recordAtSave.Find(*part))
            Compare(part);
        else
            for (auto* node : part->AllWithin<Transform>(Inactive::Include))
                if (!node->gameObject->templateOrigin.IsPart()) alreadyInScene.emplace_back(*node->gameObject);
    }
}

// Hands two things down to the children: isNew, once an ancestor is missing from the record, and
// editedTemplate, the file of a template whose top object here has new or edited components. An
// object enters the lists before its children are visited, which gives the order "parents first".
void Edits::Compare(GameObject* object, bool isNew, int32_t editedTemplate) {
    // This ends the walk for the whole branch: the children of an unsaved object aren't looked at
    // either.
    if (!object->IsSaved()) return;
    auto& model = object->templateOrigin;
    // Below a new object the record isn't asked, so the child of a newcomer counts as new too.
    auto* entry = isNew ? nullptr : recordAtSave.Find(*object);
    Change change{Placement(*object)};
    change.isPlacementEdited = entry && (entry->placeChecksum != ContentRecord::ChecksumOfPlace(*object) ||
                                         entry->stateChecksum != ContentRecord::ChecksumOfState(*object));
    // The record knows the parts of a template, but not which objects were made from it.
    change.mayHaveNewTemplate = model.IsPart() && model.file == editedTemplate;
    auto comparison = CompareComponents(*object, entry, change.mayHaveNewTemplate);
    change.componentClasses = std::move(comparison.componentClasses);
    change.hasLostComponents = comparison.hasLostComponents;
    if (!comparison.componentsToGive.empty())
        std::ranges::move(comparison.componentsToGive, std::back_inserter(components[object->sceneOrigin]));
    // One new or edited component on a template's top object is enough to suspect another
    // template. The file is then handed down, so that the parts give their components whole. Lost
    // components alone don't raise the suspicion.
    if (entry && model.file && !model.IsPart()) {
        change.mayHaveNewTemplate = comparison.isAnyNewOrEdited;
        editedTemplate = comparison.isAnyNewOrEdited ? model.file : 0;
    }
    // The placement is copied here, before the change may be moved away below.
    if (!entry) newcomers.push_back(change.placement);
    // For an object without a template, edited values alone make no Change: they are found through
    // ComponentsOf.
    if (change.isPlacementEdited || change.hasLostComponents || change.mayHaveNewTemplate)
        changes.push_back(std::move(change));
    for (auto* child : object->transform->Children()) Compare(child->gameObject, !entry, editedTemplate);
}

Edits::ComponentComparison Edits::CompareComponents(const GameObject& object, const ContentRecord::ObjectRecord* entry,
                                                    bool mayHaveNewTemplate) const {
    ComponentComparison comparison;
    size_t keptCount = 0;  // components that content has already had
    auto give = [&](Component* component, const Originals::Fields& fields, const Snapshot* snapshot) {
        comparison.componentsToGive.push_back({{component, &GameObject::sceneOrigin, fields}, snapshot});
    };
    for (auto* component : object.Components()) {
        auto& type = component->GetType();
        // The transform is left out because Placement carries its values.
        if (!type.saved || !type.make || &type == &TypeOf<Transform>()) continue;
        auto index = Originals::Target::Of(component, &GameObject::sceneOrigin).indexInClass;
        auto* snapshot = entry ? recordAtSave.Find(*entry, type, index) : nullptr;
        comparison.componentClasses.push_back(&type);
        // If the object may have a new template, the component is given whole and without a
        // snapshot. Should it have edited fields as well, it is given a second time below, with
        // just these fields and its snapshot.
        if (!snapshot || mayHaveNewTemplate) give(component, Originals::AllFields(type), nullptr);
        comparison.isAnyNewOrEdited |= !snapshot;
        if (!snapshot) continue;
        ++keptCount;
        Originals::Fields fields;
        // A field without a checksum in the record fails this test too, so a field that is new in
        // its class is given like an edited one.
        for (auto* field : ContentRecord::FieldsOf(type))
            if (!IsValueAtSave(field->In(component), *field, *snapshot)) fields.push_back(field);
        if (fields.empty()) continue;
        comparison.isAnyNewOrEdited = true;
        give(component, fields, snapshot);
    }
    // Components are matched by class and index within the class. With three snapshots and two
    // components that found theirs, 2 < 3 tells that one was lost, but not which.
    comparison.hasLostComponents = entry && keptCount < entry->snapshots.size();
    return comparison;
}

// Keeps the template's components of classes that the record of the content doesn't know.
void Edits::CompareTemplate(Origin origin) {
    // The insertion succeeds once for each file, so a template's components aren't added twice,
    // and a file without a template isn't looked up again.
    bool isNew = comparedTemplates.insert(origin.file).second;
    auto* top = isNew ? originals.TemplateOf(origin) : nullptr;
    if (!top) return;
    for (auto* component : top->AllWithin<Component>(Inactive::Include)) {
        auto& type = component->GetType();
        bool isSaved = type.saved && type.make && !type.Is(TypeOf<Transform>());
        // Filed under the template's origin, so one entry serves the objects that follow this
        // part. valuesAtSave stays null, as for a new component.
        if (isSaved && !recordAtSave.HasClass(type))
            components[component->gameObject->templateOrigin].push_back(
                {{component, &GameObject::templateOrigin, Originals::AllFields(type)}});
    }
}

// A copy of a scene object follows that object. Any other object follows its template.
const List<Edits::EditedComponent>& Edits::ComponentsOf(const GameObject& object) {
    auto origin = IsInContent(object.sceneOrigin.Original()) ? object.sceneOrigin.Original() : object.templateOrigin;
    // This may add entries to components, so it has to come before the lookup.
    CompareTemplate(origin);
    // Gives the function something to refer to when nothing is found. References to entries of a
    // std::map stay valid when later calls insert others.
    static const List<EditedComponent> none;
    auto edited = components.find(origin);
    return edited == components.end() ? none : edited->second;
}

bool Edits::IsInContent(Origin origin) const {
    auto file = currentPathHashes.find(origin.file);
    return file != currentPathHashes.end() && file->second.contains(origin.pathHash);
}

// The file must be known, or each object of a lost room would count as removed by itself.
// HasLostRoom asks for the opposite, so the two are never true for the same object.
bool Edits::IsRemovedFromContent(const GameObject& object) const {
    return currentPathHashes.contains(object.sceneOrigin.file) && !object.sceneOrigin.IsCopy() &&
           !IsInContent(object.sceneOrigin);
}

bool Edits::HasLostRoom(const GameObject& object) const {
    return !currentPathHashes.contains(object.sceneOrigin.file) && object.sceneOrigin.IsShipped();
}

// Relies on the moves that SetOrigin has noted. The loop can't stop at the first owner, because a
// later entry may have the thing's own origin as its old one, and then the answer is false.
bool Edits::HasOwnerElsewhere(const GameObject& thing) const {
    bool isOwned = false;
    for (auto& [origin, before] : originsBefore) {
        if (before == thing.sceneOrigin) return false;  // they still have it
        isOwned |= before.NamesakeIndexOf(thing.sceneOrigin, thing.name) >= 0;
    }
    return isOwned;
}

bool Edits::HasNewName(const GameObject& removedObject, const Placement& newcomer, const ContentRecord& currentRecord,
                       bool withAdditions) const {
    if (removedObject.templateOrigin != newcomer.templateOrigin || !IsRemovedFromContent(removedObject)) return false;
    auto wasIn = [&](Origin parent) {
        return parent.NamesakeIndexOf(removedObject.sceneOrigin, removedObject.name) >= 0;
    };
    // What the player has carried away still has its old origin when its shelf has got a new one.
    auto shelf = originsBefore.find(newcomer.parent);
    // If shelf A has become B, a cup removed from A matches a newcomer under B through the entry B
    // → A. For that, the shelf must have gone through SetOrigin first.
    return (wasIn(newcomer.parent) || (shelf != originsBefore.end() && wasIn(shelf->second))) &&
           IsSame(removedObject, newcomer.origin, currentRecord, withAdditions);
}

const ContentRecord::ObjectRecord* Edits::RecordOf(const GameObject& object) const {
    // The kept record goes first: under its new origin, the object might not be found in the
    // record from the save.
    auto kept = keptRecords.find(object.sceneOrigin);
    return kept == keptRecords.end() ? recordAtSave.Find(object) : kept->second;
}

// Whether content has the object there now, and all parts that are left of it, with the values from the last save.
bool Edits::IsSame(const GameObject& removedObject, Origin newOrigin, const ContentRecord& currentRecord,
                   bool withAdditions) const {
    auto* recordBefore = RecordOf(removedObject);
    auto* recordNow = currentRecord.Find(newOrigin, removedObject.templateOrigin);
    // Without a record on both sides nothing shows that the objects are the same, so the answer is
    // no.
    if (!IsInContent(newOrigin) || !recordBefore || !recordNow ||
        !recordAtSave.AreEqual(*recordBefore, currentRecord, *recordNow))
        return false;
    // Follows those children that content has removed too and that still hang under their original
    // parent. Others don't spoil the match. For an object without children the records alone
    // decide.
    return std::ranges::all_of(removedObject.transform->Children(), [&](auto* child) {
        auto& part = *child->gameObject;
        bool isIgnored = !withAdditions && !part.templateOrigin.IsPart();
        if (isIgnored || !IsRemovedFromContent(part) || !part.HasOriginalParent()) return true;
        // The index tells namesakes under one parent apart: a part with index 1 under the old
        // origin is looked for with index 1 under the new one.
        int namesakeIndex = removedObject.sceneOrigin.NamesakeIndexOf(part.sceneOrigin, part.name);
        return IsSame(part, newOrigin.ForChild(part.name, namesakeIndex), currentRecord, withAdditions);
    });
}

// Children go first, because their index is worked out from the parent's old origin. Those that
// content still has, or that hang under a parent not their own, keep their origin.
void Edits::SetOrigin(GameObject* removedObject, Origin newOrigin) {
    for (auto* child : removedObject->transform->Children()) {
        auto& part = *child->gameObject;
        bool isRemoved = IsRemovedFromContent(part) || HasLostRoom(part);
        if (!isRemoved || !part.HasOriginalParent()) continue;
        int namesakeIndex = removedObject->sceneOrigin.NamesakeIndexOf(part.sceneOrigin, part.name);
        SetOrigin(&part, newOrigin.ForChild(part.name, namesakeIndex));
    }
    // KeepRecord and the lookup after it need the old origin, so sceneOrigin is set last.
    KeepRecord(*removedObject, newOrigin);
    auto before = originsBefore.find(removedObject->sceneOrigin);  // its furniture had a new name, too
    // Leads back to the origin at the save, however often the object moves: after A to B and B to
    // C, the entry for C is A, not B.
    originsBefore[newOrigin] = before == originsBefore.end() ? removedObject->sceneOrigin : before->second;
    removedObject->sceneOrigin = newOrigin;
}

void Edits::KeepRecord(const GameObject& thing, Origin newOrigin) {
    // The pointer comes from recordAtSave, which is const and lives as long as this Edits. For a
    // thing without a record, nothing is noted.
    if (auto* entry = RecordOf(thing)) keptRecords[newOrigin] = entry;
}

const Edits::Snapshot* Edits::SnapshotBefore(const Originals::Target& component) const {
    // Asks the kept records alone: a thing that hasn't gone through KeepRecord gives null, even if
    // the record from the save knows it.
    auto record = keptRecords.find(component.object);
    return record == keptRecords.end() ? nullptr
                                       : recordAtSave.Find(*record->second, *component.type, component.indexInClass);
}

// ---- who wins

// False once the player has carried or pushed the thing away: then the player's place wins.
bool Edits::IsInItsPlace(const GameObject& object) const {
    auto* entry = RecordOf(object);
    if (!entry || !object.HasOriginalParent()) return false;
    // A thing sinks a little on its shelf. That may have taken it to the next of the steps to which places are rounded.
    constexpr float kMostSunk = 0.01f;
    // Checksums are equal or not, and can't tell how near two places are. So the place is hashed a
    // second time, with the allowance. In a single socket it isn't compared, since the socket sets
    // it.
    return traits.isInSingleSocket(object) || entry->placeChecksum == ContentRecord::ChecksumOfPlace(object) ||
           entry->placeChecksum == ContentRecord::ChecksumOfPlace(object, kMostSunk);
}

// False has two meanings, changed or not recorded. TakeValue looks for the checksum itself to tell
// them apart.
bool Edits::IsValueAtSave(const void* value, const Field& field, const Snapshot& snapshot) const {
    auto checksumAtSave = recordAtSave.FindChecksum(snapshot, field);
    return checksumAtSave && *checksumAtSave == ContentRecord::ChecksumOf(value, *field.value);
}

// Place and state are judged separately: a lamp that the player has carried off but not altered
// stays where it is, and still gets content's new tag, layer and active state.
void Edits::UpdatePlacement(GameObject* thing, const Placement& placement) const {
    if (IsInItsPlace(*thing)) placement.ApplyPlace(thing);
    auto* entry = RecordOf(*thing);
    if (entry && entry->stateChecksum == ContentRecord::ChecksumOfState(*thing)) placement.ApplyState(thing);
}

// The list is taken by value because each match uses up one entry. With two lights from content
// and one light in the list, the first stays and the second is destroyed.
void Edits::RemoveComponents(GameObject* thing, List<const Type*> classesToKeep) const {
    auto* entry = recordAtSave.Find(*thing);
    std::map<const Type*, int> countsByClass;
    // Walks a copy, since destroying a component may change the object's own list.
    for (auto* component : std::vector(thing->Components())) {
        auto* type = &component->GetType();
        if (!type->saved || type->Is(TypeOf<Transform>())) continue;
        // The count rises for kept components too, so that it stays in step with the record. If
        // the record has two of a class, a third gets index 2, isn't found and stays. Without an
        // entry nothing is removed.
        bool isFromContent = entry && recordAtSave.Find(*entry, *type, countsByClass[type]++);
        if (auto keptClass = std::find(classesToKeep.begin(), classesToKeep.end(), type);
            keptClass != classesToKeep.end())
            classesToKeep.erase(keptClass);
        else if (isFromContent)
            DestroyNow(component);
    }
}

// All below it was taken out of the content together with it: nobody has put anything there.
bool Edits::IsEmpty(const GameObject& removedObject) const {
    // Searches for one object that speaks against it. What was made while playing counts if it can
    // be carried; what has an origin counts if content still has it or its parent isn't the
    // original one.
    return !removedObject.AnyWithin<Transform>(Inactive::Include, [&](auto* node) {
        auto& part = *node->gameObject;
        if (&part == &removedObject) return false;
        if (!part.sceneOrigin.IsInScene()) return traits.isThing(part);  // it was made while playing, like a cake
        return !IsRemovedFromContent(part) || !part.HasOriginalParent();
    });
}

// Whether content alone decides where the value's references lead. Such references find their objects again after a
// restart. Lists of other references may be piles and queues, which belong to play.
static bool BelongsToContent(const ValueType& value) {
    // A list is judged by its element. Among the fields of a record, though, just nested records
    // are followed, not lists.
    if (value.kind == Kind::List) return BelongsToContent(*value.element);
    // A record with keepPlayed has its own way to join both values, which TakeValue uses, so
    // content doesn't simply win here.
    if (value.kind != Kind::Record || value.type->keepPlayed) return false;
    bool belongsToContent = value.type->contentWins;
    value.type->EachField([&](const Field& field) {
        belongsToContent |= field.value->kind == Kind::Record && BelongsToContent(*field.value);
    });
    return belongsToContent;
}

// Whether the value refers to an object that is gone.
static bool IsBroken(void* value, const ValueType& type) {
    // One null in a list of ten references makes the whole list broken. A record gives false, even
    // with null references inside.
    bool areReferences = type.kind == Kind::List && type.element->kind == Kind::Reference;
    if (type.kind != Kind::Reference && !areReferences) return false;
    bool isAnyNull = false;
    EachReference(value, type, [&](void* reference, const ValueType& kind) { isAnyNull |= !kind.get(reference); });
    return isAnyNull;
}

// Whether content wins even if the player has changed the value.
static bool ContentMustWin(Component& component, const Field& field, bool leadsSomewhere) {
    // This rule holds even when leadsSomewhere is false, but ends once the object has left its
    // original parent.
    if (component.GetType().contentWins && component.gameObject->HasOriginalParent()) return true;
    return leadsSomewhere && (BelongsToContent(*field.value) || IsBroken(field.In(&component), *field.value));
}

// Say the value was 3 at the save and is 4 in content now. If it is still 3 in play, it becomes 4.
// If the player has made it 5, it stays 5 and the result is false, unless content must win or the
// type has keepPlayed.
bool Edits::TakeValue(Component* component, const Field& field, const void* newValue, bool leadsSomewhere,
                      const Snapshot& valuesAtSave) const {
    auto& type = *field.value;
    void* played = field.In(component);
    // Without a checksum nobody can tell whether the player changed the field, so a new field
    // takes content's value.
    bool isNewField = !recordAtSave.FindChecksum(valuesAtSave, field);
    bool hasPlayerChangedIt = !isNewField && !IsValueAtSave(played, field, valuesAtSave);
    if (!hasPlayerChangedIt || ContentMustWin(*component, field, leadsSomewhere)) {
        type.copy(played, newValue);
        return true;
    }
    // The record's own function gets both values and settles them. The field then counts as taken,
    // whatever part of the played value remains.
    auto* keepPlayed = type.kind == Kind::Record ? type.type->keepPlayed : nullptr;
    if (!keepPlayed) return false;
    keepPlayed(played, newValue);
    return true;
}
