#pragma once
#include "serialization/content_record.h"
#include "serialization/originals.h"

// What only the core can tell about objects.
struct ObjectTraits {
    using Test = bool (*)(const GameObject&);
    Test isCharacter;       // it mustn't be in the town twice
    Test isVisitor;         // a character of another app
    Test isThing;           // it can be carried
    Test isInSingleSocket;  // in a hand, on a hook …: the socket holds one thing, and decides where the thing is
};

// What has changed in the content since a town was saved. Decides whether the content or the player wins where both
// have changed the same thing.
class Edits {
  public:
    using Snapshot = ContentRecord::Snapshot;

    // An object as content places it now.
    struct Placement {
        Origin origin, templateOrigin, parent, previousSibling;  // previousSibling: none for the first child
        std::string name, tag;
        int layer, hideFlags;
        bool isStatic, isActive, isOnlyChild;
        Vector3 position, scale;
        Quaternion rotation;

        explicit Placement(const GameObject& object);
        void ApplyPlace(GameObject* object) const;
        void ApplyState(GameObject* object) const;
    };
    struct Change {
        Placement placement;
        bool isPlacementEdited = false;
        bool mayHaveNewTemplate = false;  // perhaps made from another template now: the saved object will tell
        List<const Type*> componentClasses = {};
        bool hasLostComponents = false;  // since the town was saved
    };
    // A component that is new in the content, or has other values there now.
    struct EditedComponent : Originals::ContentComponent {
        const Snapshot* valuesAtSave = nullptr;  // its values when the town was saved; null when it is new
    };

    // record: the bytes of the ContentRecord that was saved with the town.
    Edits(const Originals& originals, const List<GameObject*>& savedParts, std::string_view record,
          const ObjectTraits& traits);
    const ObjectTraits traits;

    List<Change> changes;            // parents first
    List<Placement> newcomers;       // parents first
    List<Placement> alreadyInScene;  // of parts that the saved town lacks, like new rooms: they exist already
    const List<EditedComponent>& ComponentsOf(const GameObject& object);
    bool IsRemovedFromContent(const GameObject& object) const;  // its room is still there
    // Content no longer has the whole room, or it was never in the content of this app.
    bool HasLostRoom(const GameObject& object) const;
    // Whether somebody whom content now has in another room had put the thing down.
    bool HasOwnerElsewhere(const GameObject& thing) const;
    bool HadFile(int32_t file) const { return recordAtSave.HasFile(file); }  // content had it at the last save
    // Content may move, rename or remove the object without the furniture to which it belongs.
    bool IsIndependent(const GameObject& object) const {
        return (object.templateOrigin.file && !object.templateOrigin.IsPart()) || traits.isCharacter(object);
    }
    // Whether content has only given another name to the removed object. Content may also have moved or renamed what it
    // has added to the object's template, so try it withAdditions first, and then without them.
    bool HasNewName(const GameObject& removedObject, const Placement& newcomer, const ContentRecord& currentRecord,
                    bool withAdditions) const;

    // ---- Who wins? Content wins as long as the player hasn't changed the thing.
    void UpdatePlacement(GameObject* thing, const Placement& placement) const;  // its place, and if it is active …
    // Sets the field to content's value now. False when the value from play stays.
    bool TakeValue(Component* component, const Field& field, const void* newValue, bool leadsSomewhere,
                   const Snapshot& valuesAtSave) const;
    // Removes components that content has no more, even if play has changed them. For each class in classesToKeep, one
    // stays.
    void RemoveComponents(GameObject* thing, List<const Type*> classesToKeep) const;
    // Still at its place, and nobody has put anything there: then it is removed, even if it was played with.
    bool IsLeftInPlace(const GameObject& removedObject) const {
        return IsInItsPlace(removedObject) && IsEmpty(removedObject);
    }
    bool IsInItsPlace(const GameObject& object) const;
    bool IsEmpty(const GameObject& removedObject) const;

    // Whether the value is still the one that content had when the town was saved. False for a new field.
    bool IsValueAtSave(const void* value, const Field& field, const Snapshot& snapshot) const;
    // Content has moved the object to this origin, with its parts.
    void SetOrigin(GameObject* removedObject, Origin newOrigin);
    // Call it before the thing gets a new origin or template. SnapshotBefore then finds the thing's old record.
    void KeepRecord(const GameObject& thing, Origin newOrigin);
    const Snapshot* SnapshotBefore(const Originals::Target& component) const;

  private:
    struct ComponentComparison {
        List<EditedComponent> componentsToGive;  // new and changed ones, or all if the object may have a new template
        bool isAnyNewOrEdited = false;
        List<const Type*> componentClasses;
        bool hasLostComponents = false;  // since the town was saved
    };

    void Compare(GameObject* object, bool isNew = false, int32_t editedTemplate = 0);
    ComponentComparison CompareComponents(const GameObject& object, const ContentRecord::ObjectRecord* entry,
                                          bool mayHaveNewTemplate) const;
    void CompareTemplate(Origin origin);
    bool IsSame(const GameObject& removedObject, Origin newOrigin, const ContentRecord& currentRecord,
                bool withAdditions) const;
    bool IsInContent(Origin origin) const;
    const ContentRecord::ObjectRecord* RecordOf(const GameObject& object) const;  // from the last save

    const Originals& originals;
    const ContentRecord recordAtSave;
    std::unordered_map<int32_t, std::unordered_set<int32_t>> currentPathHashes;  // by file
    std::map<Origin, List<EditedComponent>> components;
    std::unordered_set<int32_t> comparedTemplates;
    std::map<Origin, const ContentRecord::ObjectRecord*> keptRecords;
    std::map<Origin, Origin> originsBefore;  // when the town was saved, by the new ones
};
