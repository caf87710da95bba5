#pragma once
#include <optional>

#include "engine/object/type.h"
#include "engine/scene/routine.h"

class GameObject;
class Transform;
class Scene;
enum class Inactive : bool { Skip, Include };

// The calls that components get, as bits of Type::hooks. A component gets only those that its class overrides.
enum Hook : unsigned {
    HookUpdate = 1,
    HookLateUpdate = 2,
    HookPhysicsUpdate = 4,
    HookMoved = 8,
    HookContacts = 16,
    HookLoaded = 32,
    HookSave = 64,
    IsCarriable = 128  // not a call: the class is an ICarriable
};
struct IContacts;  // physics/physics.h
// A base of all things that a finger can carry. A thing never counts as a part of the object that it was put into.
struct ICarriable {};

// A part of a scene object. GameObject::Add, content and copies make components, never new. They are destroyed with
// their object or by Destroy. A failure in a call below is logged with the object's name, and ends only that call.
class Component : public Object {
  public:
    using Self = Component;
    using Super = Object;
    const Type& GetType() const override { return TypeOf<Component>(); }
    const std::string& GetName() const override;
    std::string Describe() const override;  // "KTSocket on Home/Table/Plate"

    // The order is Awake, OnEnable, Start (before the first Update), …, OnDisable, OnDestroy. When an object is
    // inactive at first, its components get Awake when it is activated.
    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void WhenLoaded() {}     // after Start, and after rooms were restored: other objects may be new then
    virtual void BeforeSave() {}     // before the town is saved: finish what a restart would find half done
    virtual void Update() {}         // every frame
    virtual void LateUpdate() {}     // after all updates, routines and tweens of the frame
    virtual void PhysicsUpdate() {}  // before every physics step
    virtual void OnDisable() {}      // if gameObject->ActiveInHierarchy(), only this component was switched off
    virtual void OnDestroy() {}
    virtual void OnLayerChanged() {}
    // Prepare runs just before Awake, AfterDestroy just after OnDestroy. Base classes use these two, so that a subclass
    // needn't call its base's Awake or OnDestroy.
    virtual void Prepare() {}
    virtual void AfterDestroy() {}
    virtual void OnMoved() {}  // the object moved; comes once until ToWorld() is read. Change nothing here

    GameObject* gameObject = nullptr;
    Transform* transform = nullptr;

    bool Enabled() const { return enabled; }
    void SetEnabled(bool on);
    bool ActiveAndEnabled() const;
    bool IsAwake() const { return awake; }

    // These find a component by class, base or interface. Get looks only at this object, Own also at the object's own
    // parts, Below at everything below the object, Above at the object and its ancestors.
    template <class T> Ref<T> Get() const;
    template <class T> Ref<T> Own(Inactive = Inactive::Skip) const;
    template <class T> Ref<T> Below(Inactive = Inactive::Skip) const;
    template <class T> Ref<T> Above(Inactive = Inactive::Include) const;

    // Runs the routine until its first wait. While the object is inactive nothing starts, and the handle is false.
    RoutineHandle StartRoutine(Routine routine);
    void StopAllRoutines();

    // Calls a method once, after some seconds, and starts the routine that it may return. The call is made even when
    // the object was switched off meanwhile, but not when it was destroyed. Two Afters make two calls, so use
    // Postpone in WhenLoaded, which may run often.
    template <class C, class R>
    void After(float seconds, R (C::*method)()) { Delay(seconds, {}, static_cast<C*>(this), method); }
    void After(float seconds, std::string_view method);  // a method that METHODS lists
    void After(float seconds, std::function<void()> call) { Delay(seconds, {}, {}, std::move(call)); }
    // Calls a method after firstDelay seconds, and from then on every interval seconds, until CancelAfter. A new Every
    // replaces all calls of the same method that wait.
    template <class C, class R>
    void Every(float firstDelay, float interval, R (C::*method)()) {
        Delay(firstDelay, interval, static_cast<C*>(this), method);
    }
    template <class C, class R>
    void CancelAfter(R (C::*method)()) { CancelDelayed(CallKey(method)); }
    void CancelAfter(std::string_view method);
    // Like After, but it replaces the calls of that method that still wait.
    template <class C, class R>
    void Postpone(float seconds, R (C::*method)()) {
        CancelAfter(method);
        After(seconds, method);
    }
    void CancelAllAfter();
    bool HasDelayedCalls() const;

    // Calls the method each time the event is raised, while both sides exist. A method that already listens isn't added
    // twice.
    template <class... Args, class C, class R, class... P>
    void Listen(Event<Args...>& event, R (C::*method)(P...)) { event.Add(static_cast<C*>(this), method); }
    // The same, but the method is called only one time.
    template <class... Args, class C, class R, class... P>
    void ListenOnce(Event<Args...>& event, R (C::*method)(P...)) { event.AddOnce(static_cast<C*>(this), method); }
    template <class... Args, class C, class R, class... P>
    void Unlisten(Event<Args...>& event, R (C::*method)(P...)) { event.Remove(static_cast<C*>(this), method); }

    // Calls a method that METHODS lists on all components of this object that have it. Upwards includes the ancestors,
    // Broadcast all objects below.
    void SendMessage(std::string_view method, const Argument& argument = {});
    void SendMessageUpwards(std::string_view method, const Argument& argument = {});
    void BroadcastMessage(std::string_view method, const Argument& argument = {});

  private:
    friend class GameObject;
    friend struct Lifecycle;
    friend struct ComponentIndex;

    using Interval = std::optional<float>;  // seconds; empty: the call isn't repeated
    template <class C, class R>
    void Delay(float firstDelay, Interval interval, C* self, R (C::*method)()) {
        Delay(firstDelay, interval, CallKey(method), [self, method] {
            if constexpr (std::same_as<R, Routine>) self->StartRoutine((self->*method)());
            else (self->*method)();
        });
    }

    // Delayed calls with equal keys replace and cancel each other: a method's name, or the bytes of its address.
    template <class M>
    static std::string CallKey(M method) { return std::string(reinterpret_cast<const char*>(&method), sizeof(method)); }
    void Delay(float firstDelay, Interval interval, std::string key, std::function<void()> call);
    void CancelDelayed(const std::string& key);

    bool enabled = true;
    bool awake = false;        // Awake was called
    bool active = false;       // between OnEnable and OnDisable
    bool started = false;      // Start was called
    bool ending = false;       // it is being destroyed, and can't be enabled any more
    uint8_t listed = 0;        // Hook bits: the lists of lifecycle.cpp that contain it
    uint16_t delayedCallCount = 0;
    uint32_t placeInIndex = 0;  // in the list of its class
};

// The bit of a hook, or 0 when neither the class nor a base overrides it: then &Class::Update belongs to Component.
template <class M>
constexpr unsigned HookIfOverridden(M, unsigned hook) { return std::is_same_v<M, void (Component::*)()> ? 0 : hook; }

#define COMPONENT(Class, Base)                                              \
    TYPE_BODY_(Class, Base)                                                 \
    static constexpr unsigned Hooks_() {                                    \
        return HookIfOverridden(&Class::Update, HookUpdate) |               \
               HookIfOverridden(&Class::LateUpdate, HookLateUpdate) |       \
               HookIfOverridden(&Class::PhysicsUpdate, HookPhysicsUpdate) | \
               HookIfOverridden(&Class::OnMoved, HookMoved) |               \
               HookIfOverridden(&Class::WhenLoaded, HookLoaded) |           \
               HookIfOverridden(&Class::BeforeSave, HookSave) |             \
               (std::is_base_of_v<IContacts, Class> ? HookContacts : 0u) |  \
               (std::is_base_of_v<ICarriable, Class> ? IsCarriable : 0u);   \
    }
