#pragma once
#include <unordered_map>

#include "engine/scene/game_object.h"

// The number by which an object is known to saves, pools and sibling apps. 0 is none. Copies of a thing
// have its number until AssignNewIDs.
class KTIdentifier : public Component {
    COMPONENT(KTIdentifier, Component)

    // ShareItem, GiftItem: the object has that component, too.
    enum IdentifierFlags : uint8_t { None = 0, FlagsAreSet = 1, ShareItem = 2, GiftItem = 4 };

    int ID = 0;
    static int IDOf(const GameObject* object);  // 0 for null, too

    bool HaveFlag(IdentifierFlags flag) const { return (flags & flag) == flag; }
    void AddFlag(IdentifierFlags flag) { flags |= flag; }

    using Dictionary = std::unordered_map<int, KTIdentifier*>;
    static Dictionary GetIdentifierDictionary();  // those in the active scene; of equal numbers, only the first
    static KTIdentifier* WithID(int id);          // the same for one number; null when no object has it
    // Gives a number to all identifiers of the active scene that have none from content. The number is made from the
    // object's path, so it is the same after each load of the scene.
    static void AssignMissingIDs();
    // Gives new numbers to a copy and to all objects in it. Fields of the copy that contain an old number change, too.
    static void AssignNewIDs(GameObject* copy);

    // Raised when an identifier wakes up, and when it is destroyed. The pool manager listens.
    static inline Event<KTIdentifier*> onAdded, onRemoved;

    void Awake() override;
    void OnDestroy() override;

  private:
    uint8_t flags = 0;
    bool added = false;
};

// Names an object by its number.
struct KTIdentifierHolder {
    RECORD(KTIdentifierHolder)
    int ObjectID = 0;
    int ID() const { return ObjectID; }
};
