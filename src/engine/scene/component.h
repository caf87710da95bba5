#pragma once
// Short templates stand on one line here, and lists in columns:
// clang-format off

#include <optional>

#include "engine/object/type.h"
#include "engine/scene/routine.h"

class GameObject;
class Transform;
class Scene;
enum class Inactive : bool { Skip, Include };  // whether a look-up also finds what is switched off

// A part of a scene object. GameObject::Add, content and copies make components, never new. They are destroyed with
// their object or by Destroy. A class begins with COMPONENT(KTCar, KTBehaviour). A failure in a hook is logged with the
// object's name, and ends only that call.
class Component : public Object {
  public:
    GameObject* gameObject = nullptr;
    Transform* transform = nullptr;

    // ---- hooks: the engine calls them, and a class overrides those that it needs

    // The order is Awake, OnEnable, Start (before the first Update), …, OnDisable, OnDestroy. When an object is
    // inactive at first, its components get Awake when it is activated.
    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void WhenLoaded() {}     // after Start, and after rooms were restored: other objects may be new then
    virtual void WhenPaused() {}     // the player looks at another app: end what they shall not find again
    virtual void BeforeSave() {}     // in a copy of the town that is saved: finish what a restart would find half done
    virtual void Update() {}         // every frame
    virtual void LateUpdate() {}     // after all updates, routines and tweens of the frame
    virtual void PhysicsUpdate() {}  // before every physics step
    // When the component or its object is switched off or destroyed. If gameObject->ActiveInHierarchy() is still true,
    // only the component is.
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnMoved() {}  // the object moved; comes once until ToWorld() is read. Change nothing here
    virtual void OnLayerChanged() {}
    // Prepare runs just before Awake, AfterDestroy just after OnDestroy. Base classes use these two, so that a subclass
    // needn't call its base's Awake or OnDestroy.
    virtual void Prepare() {}
    virtual void AfterDestroy() {}

    bool Enabled() const { return enabled; }
    void SetEnabled(bool on);
    bool ActiveAndEnabled() const;
    bool IsAwake() const { return isAwake; }

    // ---- other components, found by class, base or interface

    template <class T> Ref<T> Get() const;                                // on this object
    template <class T> Ref<T> Own(Inactive = Inactive::Skip) const;       // also on the object's own parts
    template <class T> Ref<T> Within(Inactive = Inactive::Skip) const;    // also on everything below the object
    template <class T> Ref<T> Above(Inactive = Inactive::Include) const;  // on the object and its ancestors

    // ---- routines

    // Runs the routine until its first wait. While the object is inactive nothing starts, and the handle is false.
    RoutineHandle StartRoutine(Routine routine);
    void StopAllRoutines();

    // ---- delayed calls: also made when the object was switched off meanwhile, but not when it was destroyed

    // Calls a method once, after some seconds, and starts the routine that it may return. Two Afters make two calls.
    template <class C, class R> void After(float seconds, R (C::*method)());
    void After(float seconds, std::string_view method);  // a method that METHODS lists
    void After(float seconds, std::function<void()> call);
    // The same, but it replaces the calls of that method that still wait: for WhenLoaded, which may run often.
    template <class C, class R> void Postpone(float seconds, R (C::*method)());
    // Calls a method after firstDelay seconds, and from then on every interval seconds, until CancelAfter. A new Every
    // replaces all calls of the same method that wait.
    template <class C, class R> void Every(float firstDelay, float interval, R (C::*method)());
    template <class C, class R> void CancelAfter(R (C::*method)());
    void CancelAfter(std::string_view method);
    void CancelAllAfter();
    bool HasDelayedCalls() const;

    // ---- events

    // Calls the method each time the event is raised, while both sides exist. A method that already listens moves to the
    // end of the list. With ListenOnce it is called only one time.
    template <class... Args, class C, class R, class... P> void Listen(Event<Args...>& event, R (C::*method)(P...));
    template <class... Args, class C, class R, class... P> void ListenOnce(Event<Args...>& event, R (C::*method)(P...));
    template <class... Args, class C, class R, class... P> void Unlisten(Event<Args...>& event, R (C::*method)(P...));

    // ---- messages

    // Calls a method that METHODS lists on all components of this object that have it. Upwards includes the ancestors,
    // Broadcast all objects below.
    void SendMessage(std::string_view method, const Argument& argument = {});
    void SendMessageUpwards(std::string_view method, const Argument& argument = {});
    void BroadcastMessage(std::string_view method, const Argument& argument = {});

    // ---- only the engine needs the rest

    using Self = Component;
    using Super = Object;
    const Type& GetType() const override { return TypeOf<Component>(); }
    const std::string& GetName() const override;
    std::string Describe() const override;  // "KTSocket on Home/Table/Plate"

  private:
    friend class GameObject;
    friend struct Lifecycle;
    friend struct ComponentIndex;

    using Interval = std::optional<float>;  // seconds; empty: the call isn't repeated
    template <class C, class R> void Delay(float firstDelay, Interval interval, R (C::*method)());
    void Delay(float firstDelay, Interval interval, std::string key, std::function<void()> call);
    void CancelDelayed(const std::string& key);

    bool enabled = true;
    bool isAwake = false;
    bool isActive = false;     // between OnEnable and OnDisable
    bool isStarted = false;
    bool isEnding = false;     // it is being destroyed, and can't be enabled any more
    uint8_t hookLists = 0;     // Hook bits: the lists of lifecycle.cpp that contain it
    uint16_t delayedCallCount = 0;
    uint32_t placeInIndex = 0;  // in the list of its class
};

#include "engine/scene/component_impl.h"
