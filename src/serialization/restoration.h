#pragma once
#include <set>

#include "serialization/edits.h"

class AssetDatabase;

// One load of a saved town. The loaded objects sleep here until all that belong together are there. Then they are
// updated and wake up. Content may have been edited since the town was saved, so three sides decide how a thing is:
//
//     content then      when the town was saved: a record of it is saved with the town
//     the player        has played since
//     content now       in this version of the app
//
// What the player hasn't changed becomes as content has it now. What the player has changed stays. So a lamp that
// content has moved and a player has lit stands at its new place, and is lit. The class Edits decides that.
class Restoration {
  public:
    // originals: null for tools and tests; then unsaved parts don't come back. nextRecord: the record for the next
    // save. Things that content no longer has, but that hold something, are added: a later update removes them when
    // they are empty.
    explicit Restoration(AssetDatabase& assets, Originals* originals = nullptr, ContentRecord* nextRecord = nullptr)
        : assets(assets), originals(originals), nextRecord(nextRecord) {}

    AssetDatabase& assets;

    // Call one of these before the first load, when content has changed since the town was saved, or only since the
    // backup copies of its rooms were made.
    void SetEditsSinceSave(std::unique_ptr<Edits> changes) { edits = std::move(changes); }
    void SetEditsSinceCopies(std::unique_ptr<Edits> changes) { editsSinceCopies = std::move(changes); }
    // Call it when a room was read from its backup copy: from now on, the edits since the copies were made count.
    void UseEditsSinceCopies();

    // The loaded objects that wait for WakeUp, parents before their children. Those that were destroyed are null.
    const List<Ref<GameObject>>& SleepingObjects() const { return sleepingObjects; }
    void AddSleepingObjects(const List<GameObject*>& objects) {
        sleepingObjects.insert(sleepingObjects.end(), objects.begin(), objects.end());
    }

    // Notes that a saved component lacks a value, or has a damaged one. The value will come from the room as it is
    // shipped, or else from the template.
    void AddMissingValue(Component* component, size_t offset);
    void TakeMissingValues(GameObject* shippedRoom);

    // Brings the sleeping objects up to date, and wakes them up.
    void WakeUp();

    bool IsRemovedFromContent(const GameObject& object) const { return edits && edits->IsRemovedFromContent(object); }
    // Whether the object's room was in the content when the town was saved. False when content hasn't changed since.
    bool WasRoomInContent(const GameObject& object) const { return edits && edits->HadFile(object.sceneOrigin.file); }
    bool HasOwnerElsewhere(const GameObject& thing) const { return edits && edits->HasOwnerElsewhere(thing); }
    bool IsRemovedAndEmpty(const GameObject& object) const {
        return IsRemovedFromContent(object) && edits->IsEmpty(object);
    }
    // Content has moved this character. The saved one was put there, instead of a new one.
    bool IsRecognised(const GameObject& character) const {
        return recognisedCharacterIDs.contains(character.InstanceID());
    }
    // Things that were added again because a room came from its copy. The last save had them, too, so they may also be
    // elsewhere.
    const List<Ref<GameObject>>& ThingsNewInCopies() const { return thingsNewInCopies; }

  private:
    // The objects that wake up together.
    struct Batch {
        List<GameObject*> objects;
        std::set<Origin> remadeObjects;        // made from another template now, and their parts
        List<Ref<GameObject>> leavingObjects;  // content no longer has them
    };
    class ObjectUpdate;
    void UpdateObjects(Batch& batch);  // in restoration_objects.cpp
    class ComponentUpdate;
    void UpdateComponents(const Batch& batch);  // in restoration_components.cpp

    struct Value {
        Ref<Component> component;
        const Field* field;
        Originals::Targets targets;  // of its references, which are set when all objects are there
    };
    bool CompleteValue(const Value& missing, GameObject* source, OriginMember originMember);

    Originals* originals;
    ContentRecord* nextRecord;
    std::unique_ptr<Edits> edits, editsSinceCopies;  // null when content hasn't changed
    bool areEditsSinceCopies = false;
    List<Ref<GameObject>> sleepingObjects, thingsNewInCopies;
    List<Value> missingValues, completedValues;
    std::unordered_set<int32_t> recognisedCharacterIDs;
};
