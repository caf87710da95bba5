#pragma once
#include "core/game/identifier.h"

// Base of a class that lists all its existing objects.
template <class T>
class InstanceList {
  protected:
    InstanceList() { all.push_back(static_cast<T*>(this)); }
    InstanceList(const InstanceList&) : InstanceList() {}
    InstanceList& operator=(const InstanceList&) { return *this; }
    ~InstanceList() { std::erase(all, static_cast<T*>(this)); }
    static const List<T*>& All() { return all; }

  private:
    static inline List<T*> all;
};

// A load creates all objects of a room anew, so a plain Ref from outside of the room becomes null. The following
// references find their object again by its identifier. Content only has to give the target.

struct RGameObject : KTIdentifierHolder, InstanceList<RGameObject> {
    RECORD(RGameObject)
    Ref<GameObject> target;

    Ref<GameObject> Target() const { return target; }
    void SetTarget(GameObject* object);  // ignored, with a line in the log, when it has no identifier
    bool IsAssigned() const { return target; }
    static void AssignAllGameObjects(const KTIdentifier::Dictionary& identifiers);
};

struct RComponent : KTIdentifierHolder, InstanceList<RComponent> {
    RECORD(RComponent)
    std::string _typeId;  // the target's class
    Ref<Component> target;

    // Content names an object instead of a component. Then the answer is the object's component of class T.
    template <class T>
    Ref<T> GetTarget() const {
        if (T* component = As<T>(target)) return component;
        return GetFrom<T>(target);
    }

    template <class T>
    List<T*> GetTargets() const {  // all of that class on the target's object
        return target ? target->gameObject->GetAll<T>() : List<T*>();
    }

    void SetTarget(Component* component);
    bool IsAssigned() const { return target; }
    static void AssignAllComponents(const KTIdentifier::Dictionary& identifiers);
};
