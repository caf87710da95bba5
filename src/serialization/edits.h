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
    // One that content had then, too.
    struct Change {
        Standing now;
        bool isElsewhere = false;  // or set otherwise
        bool hasFewer = false;     // components: these classes are left
        std::vector<const Type*> classes = {};
        bool mayBeRemade = false;  // of another template, which only the saved one can tell
    };
    // A component that is new, or has other values.
    struct Edited : Originals::Original {
        const Look* then = nullptr;  // null when it is new
    };

    // record: of content then. Nothing below the saved parts of the scene has woken up yet.
    Edits(const Originals& originals, const std::vector<GameObject*>& savedParts, std::string_view record);

    std::vector<Change> changes;      // parents first
    std::vector<Standing> newcomers;  // until they are there; parents first
    const std::vector<Edited>& ComponentsOf(const GameObject& object);
    bool IsLost(const GameObject& object) const;  // content has no such object any more

    // ---- Who wins: content, as long as the child has left the thing as content had it then.
    void Follow(GameObject* thing, const Standing& now) const;
    // Its components, but for one of each of these classes; keepsPlayed: and but for those that play has changed.
    void TakeComponents(GameObject* thing, std::vector<const Type*> left, bool keepsPlayed) const;
    // False when the played value stays. isWired: content's leads to something.
    bool TakeValue(Component* component, const Field& field, const void* now, bool isWired, const Look& then) const;
    bool IsUntouched(const GameObject& lost) const;

    // Content has one of the lost elsewhere now.
    void Move(GameObject* lost, Origin to);
    const Look* LookBeforeMove(const GameObject& object, const Originals::Part& component) const;
    bool Knows(const Look& look, const Field& field) const { return then.Value(look, field).has_value(); }

  private:
    void Compare(GameObject* object, bool isNew = false, int32_t newTemplate = 0);
    bool CompareComponents(GameObject* object, const ContentRecord::Entry* entry, Change& change);
    bool Has(Origin origin) const;
    bool IsInItsPlace(const GameObject& object) const;
    bool IsAsThen(const void* value, const Field& field, const Look& look) const;

    const Originals& originals;
    const ContentRecord then;
    std::unordered_map<int32_t, std::unordered_set<int32_t>> places;  // of all that content has now
    std::map<Origin, std::vector<Edited>> components;
    std::unordered_set<int32_t> comparedTemplates;
    std::map<Origin, const ContentRecord::Entry*> moved;
};
