#pragma once
#include "serialization/edits.h"

class AssetDatabase;

// Destroys objects, some of which may be below others.
void DestroyAll(const std::vector<GameObject*>& objects);

// One load of a saved town. The loaded objects sleep here until all that belong together are there. Then they are
// updated and wake up. Content may have been edited since the town was saved, so three sides decide how a thing is:
//
//     content then      when the town was saved: a record of it is saved with the town
//     the child         has played since
//     content now       in this version of the app
//
// What the child hasn't changed becomes as content has it now. What the child has changed stays. So a lamp that content
// has moved and a child has lit stands at its new place, and is lit. The class Edits decides that.
class Restoration {
  public:
    // originals: null for tools and tests; then unsaved parts don't come back.
    explicit Restoration(AssetDatabase& assets, Originals* originals = nullptr)
        : assets(assets), originals(originals) {}

    AssetDatabase& assets;
    std::vector<GameObject*> sleepingObjects;  // parents before their children

    // What content has changed since the town was saved; null when nothing.
    std::unique_ptr<Edits> edits;
    // What it has changed since the rooms' backup copies were made. This counts once UseEditsOfCopies is called.
    std::unique_ptr<Edits> editsOfCopies;
    // The record for the next save. Things that content no longer has, but that hold something, are added: a later
    // update removes them when they are empty.
    ContentRecord* nextRecord = nullptr;

    // Notes that a saved component lacks a value, or has a damaged one. The value will come from the room as it is
    // shipped, or else from the template.
    void AddMissingValue(Component* component, size_t offset);
    void TakeMissingValues(GameObject* shippedRoom);  // and destroys it
    // Call it when a room was read from its backup copy: from now on, the record that belongs to the copies counts.
    void UseEditsOfCopies();

    void WakeUp();

    bool IsRemovedFromContent(const GameObject& object) const { return edits && edits->IsRemovedFromContent(object); }
    bool IsRemovedAndEmpty(const GameObject& object) const {
        return IsRemovedFromContent(object) && edits->IsEmpty(object);
    }
    // Content has moved this character. The saved one was put there, instead of a new one.
    bool IsRecognised(const GameObject& character) const {
        return recognisedCharacters.contains(character.InstanceID());
    }
    // Things that were added again because a room came from its copy. The last save had them, too, so they may also be
    // elsewhere.
    const std::vector<Ref<GameObject>>& ThingsNewInCopies() const { return thingsNewInCopies; }

  private:
    class Batch;
    struct Value {
        Ref<Component> component;
        const Field* field;
        Originals::Parts targets;  // of its references, which are set when all objects are there
    };
    bool CompleteValue(const Value& missing, GameObject* from, Origin GameObject::*which);

    Originals* originals;
    bool areEditsOfCopies = false;
    std::vector<Ref<GameObject>> thingsNewInCopies;
    std::vector<Value> missingValues, completedValues;
    std::unordered_set<int32_t> recognisedCharacters;  // instance ids of characters
};
