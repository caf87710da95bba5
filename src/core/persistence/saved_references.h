#pragma once
#include "core/persistence/identifier.h"

// References that find their object again, by its identifier, after a room was replaced by its saved copy.

struct RGameObject : KTIdentifierHolder {
    RECORD(RGameObject)
    RGameObject();
    RGameObject(const RGameObject& other);
    RGameObject& operator=(const RGameObject&) = default;
    ~RGameObject();

    GameObject* Target() const { return target; }
    void SetTarget(GameObject* object);  // ignored when it has no identifier
    bool IsAssigned() const { return target; }
    static void AssignAllGameObjects(const KTIdentifier::Dictionary& identifiers);

    Ref<GameObject> target;
};

struct RComponent : KTIdentifierHolder {
    RECORD(RComponent)
    RComponent();
    RComponent(const RComponent& other);
    RComponent& operator=(const RComponent&) = default;
    ~RComponent();

    template <class T>
    Ref<T> GetTarget() const {
        return As<T>(target);
    }
    void SetTarget(Component* component);
    bool IsAssigned() const { return target; }
    static void AssignAllComponents(const KTIdentifier::Dictionary& identifiers);

    std::string _typeId;  // the target's class
    Ref<Component> target;
};
