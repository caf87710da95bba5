#pragma once
#include "serialization/content_record.h"
#include "serialization/originals.h"

// What content says otherwise now than it did when a town was saved, and who wins where a child has played with just
// that.
class Edits {
  public:
    using Look = ContentRecord::Look;

    // An object as content places it now.
    struct Standing {
        Origin origin, model, parent;
        std::string name, tag;
        int layer, hideFlags;
        bool isStatic, isActive, isAlone;
        Vector3 position, scale;
        Quaternion rotation;

        explicit Standing(const GameObject& object);
        void Place(GameObject* object) const;
        void Set(GameObject* object) const;
    };
    struct Change {
        Standing now;
        bool hasOtherPlaceOrState = false;
        bool mayBeRemade = false;               // of another template: only the saved one can tell
        std::vector<const Type*> classes = {};  // of its components
        bool hasFewer = false;                  // than then
    };
    // A component that is new, or has other values.
    struct Edited : Originals::Given {
        const Look* then = nullptr;  // null when it is new
    };

    // record: of content then.
    Edits(const Originals& originals, const std::vector<GameObject*>& savedParts, std::string_view record);

    std::vector<Change> changes;      // parents first
    std::vector<Standing> newcomers;  // parents first
    std::vector<Standing> there;      // new, too, in new rooms and beside the others: it isn't restored
    const std::vector<Edited>& ComponentsOf(const GameObject& object);
    bool IsTakenOut(const GameObject& object) const;  // content no longer has it

    // ---- Who wins? Content, as long as the child has left the thing as content had it then.
    void Follow(GameObject* thing, const Standing& now) const;  // to its place, and whether it is active
    // False when the played value stays.
    bool TakeValue(Component* component, const Field& field, const void* now, bool leadsSomewhere,
                   const Look& then) const;
    // Those that content had then and has no more, even if play has changed them; one of each of these classes stays.
    void RemoveComponents(GameObject* thing, std::vector<const Type*> kept) const;
    // With nothing put there: then it goes, even if it was played with.
    bool IsLeftInPlace(const GameObject& takenOut) const;

    bool IsAsThen(const void* value, const Field& field, const Look& look, bool ifUnknown) const;
    // Content has it elsewhere now, or made of another template: there, what it said of it then is kept for LookBefore.
    void Move(GameObject* takenOut, Origin to);
    void Note(const GameObject& thing, Origin now);
    const Look* LookBefore(const Originals::Part& component) const;

  private:
    void Compare(GameObject* object, bool isNew = false, int32_t editedTemplate = 0);
    bool CompareComponents(GameObject* object, const ContentRecord::Entry* entry, Change& change);
    bool Has(Origin origin) const;
    bool IsInItsPlace(const GameObject& object) const;

    const Originals& originals;
    const ContentRecord then;
    std::unordered_map<int32_t, std::unordered_set<int32_t>> places;  // of all that content has now
    std::map<Origin, std::vector<Edited>> components;
    std::unordered_set<int32_t> comparedTemplates;
    std::map<Origin, const ContentRecord::Entry*> before;
};
