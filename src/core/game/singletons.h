#pragma once
#include "core/game/behaviour.h"
#include "engine/scene/asset.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

// A service or table that outlives the scene. The game manager calls all managers, in the order of its list.
class IManager : public Asset {
    ASSET(IManager, Asset)
    virtual void HandleAwake() {}
    virtual void HandleStart() {}
    virtual void HandleUpdate() {}
    virtual void HandleLateUpdate() {}
    virtual void HandleDisable() {}
};

// A manager that all code reaches through Instance. Instance is null until the first game manager has woken the
// manager. An override of HandleAwake must call its base.
template <class T, class Base = IManager>
class ManagerSingleton : public Base {
  public:
    using Self = ManagerSingleton;
    using Super = Base;

    static const Ref<T>& Instance() { return instance; }
    void HandleAwake() override {
        Base::HandleAwake();
        static const AtReset forget([] { instance = nullptr; });
        instance = static_cast<T*>(this);
    }

  private:
    static inline Ref<T> instance;
};

// A manager that the scene needn't list. The first call of Instance reads it from the data asset named like its class.
template <class T>
class SharedTable : public ManagerSingleton<T> {
  public:
    using Self = SharedTable;
    using Super = ManagerSingleton<T>;

    static const Ref<T>& Instance() {
        if (!Super::Instance())
            if (auto table = Assets::Load<T>(TypeOf<T>().name)) table->HandleAwake();
        return Super::Instance();
    }
};

// A component that the main scene holds once. Found on first use, also while it is switched off.
template <class T>
class MonoSingleton : public KTBehaviour {
  public:
    using Self = MonoSingleton;
    using Super = KTBehaviour;

    static const Ref<T>& Instance() {
        if (!instance)
            for (auto* root : Scene::Active()->roots)
                if ((instance = root->gameObject->template Within<T>(Inactive::Include))) break;
        return instance;
    }

  protected:
    void Prepare() override {
        if (!instance && &GetType() == &TypeOf<T>()) instance = static_cast<T*>(this);
    }

    void DestroyIfSecond() {  // call it in Start where content may have several
        if (Instance() != this && Instance()->IsAwake()) Destroy(gameObject);
    }

  private:
    static inline Ref<T> instance;
};
