#pragma once
#include "core/persistence/identifier.h"

// All values of a class that there are at the moment.
template <class T>
class Listed {
  protected:
    Listed() { all.push_back(static_cast<T*>(this)); }
    Listed(const Listed&) : Listed() {}
    Listed& operator=(const Listed&) { return *this; }
    ~Listed() { std::erase(all, static_cast<T*>(this)); }
    static const std::vector<T*>& All() { return all; }

  private:
    static inline std::vector<T*> all;
};

// References that find their object again, by its identifier, after a room was replaced by its saved copy.

struct RGameObject : KTIdentifierHolder, Listed<RGameObject> {
    RECORD(RGameObject)
    Ref<GameObject> target;

    GameObject* Target() const { return target; }
    void SetTarget(GameObject* object);  // ignored, with a line in the log, when it has no identifier
    bool IsAssigned() const { return target; }
    static void AssignAllGameObjects(const KTIdentifier::Dictionary& identifiers);
};

struct RComponent : KTIdentifierHolder, Listed<RComponent> {
    RECORD(RComponent)
    std::string _typeId;  // the target's class
    Ref<Component> target;

    template <class T>
    Ref<T> GetTarget() const {
        return As<T>(target);
    }
    void SetTarget(Component* component);
    bool IsAssigned() const { return target; }
    static void AssignAllComponents(const KTIdentifier::Dictionary& identifiers);
};
