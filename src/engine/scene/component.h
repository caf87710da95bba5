#pragma once

#include "engine/object/type.h"
#include "engine/scene/routine.h"

class GameObject;
class Transform;
class Scene;
enum class Inactive : bool { Skip, Include };

// The frame's calls, as bits of Type::hooks. Only a class that overrides one is ever asked.
enum Hook : unsigned {
    HookUpdate = 1,
    HookLateUpdate = 2,
    HookPhysicsUpdate = 4,
    HookMoved = 8,
    HookContacts = 16,
    HookLoaded = 32,
    HookSave = 64,
    IsApart = 128  // no call: whether it is an IApart
};
struct IContacts;  // physics/physics.h
struct IApart {};  // on an object that comes and goes: it is no part of what it was put into

// A part of a scene object. Made by GameObject::Add, by content or by a copy, never by new; gone with its object or
// by Destroy. Every call below is guarded: a failure is logged with the object's name and ends that call alone.
class Component : public Object {
  public:
    using Self = Component;
    using Super = Object;
    const Type& GetType() const override { return TypeOf<Component>(); }
    const std::string& GetName() const override;
    std::string Describe() const override;  // "KTSocket on Home/Table/Plate"

    // Created → enabled → started (before the first update) → … → disabled → destroyed. An object that is inactive
    // from the start is created when it is first activated.
    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void WhenLoaded() {}     // after Start, and whenever rooms were restored: what was found there may be new
    virtual void BeforeSave() {}     // of the town: bring into order what a restart would find half done
    virtual void Update() {}         // every frame
    virtual void LateUpdate() {}     // after all updates, routines and tweens of the frame
    virtual void PhysicsUpdate() {}  // before every physics step
    virtual void OnDisable() {}      // ActiveInHierarchy() of the object tells whether all of it was switched off
    virtual void OnDestroy() {}
    virtual void OnLayerChanged() {}
    // Just before Awake and just after OnDestroy: a base does its own part here, so that subclasses needn't call it.
    virtual void Prepare() {}
    virtual void Retire() {}
    virtual void OnMoved() {}        // first change of the world placement since it was last read; change nothing here

    GameObject* gameObject = nullptr;
    Transform* transform = nullptr;

    bool Enabled() const { return enabled; }
    void SetEnabled(bool on);
    bool ActiveAndEnabled() const;
    bool IsAwake() const { return awake; }

    // Look-up by class, base or interface: on the object itself, on it and its own parts, on it and all that is below,
    // on it and its ancestors.
    template <class T> Ref<T> Get() const;
    template <class T> Ref<T> Own(Inactive = Inactive::Skip) const;
    template <class T> Ref<T> Below(Inactive = Inactive::Skip) const;
    template <class T> Ref<T> Above(Inactive = Inactive::Include) const;

    // The first step runs inside the call. Refused quietly (the handle is false) while the object is inactive.
    RoutineHandle StartRoutine(Routine routine);
    void StopAllRoutines();

    // Delayed calls outlive a switched-off object, not a destroyed one.
    template <class C, class R>
    void After(float seconds, R (C::*method)()) { Delay(seconds, 0, static_cast<C*>(this), method); }
    template <class C, class R>
    void Every(float first, float interval, R (C::*method)()) { Delay(first, interval, static_cast<C*>(this), method); }
    void After(float seconds, std::string_view method);  // one that METHODS names
    void After(float seconds, std::function<void()> call) { Delay(seconds, 0, {}, std::move(call)); }
    template <class C, class R>
    void CancelAfter(R (C::*method)()) { CancelDelayed(CallKey(method)); }
    void CancelAfter(std::string_view method);
    void CancelAllAfter();
    bool IsWaiting() const;  // whether a delayed call is pending

    // Joins an event until either side is gone. In WhenLoaded a method that had joined already is still heard once.
    template <class... Args, class C, class R, class... P>
    void Listen(Event<Args...>& event, R (C::*method)(P...)) { event.Add(static_cast<C*>(this), method); }
    // The same, but hears it one time only.
    template <class... Args, class C, class R, class... P>
    void ListenOnce(Event<Args...>& event, R (C::*method)(P...)) { event.AddOnce(static_cast<C*>(this), method); }
    template <class... Args, class C, class R, class... P>
    void Unlisten(Event<Args...>& event, R (C::*method)(P...)) { event.Remove(static_cast<C*>(this), method); }

    // Calls a method that METHODS names on every component of the object that has it (and above, or below).
    void SendMessage(std::string_view method, const Argument& argument = {});
    void SendMessageUpwards(std::string_view method, const Argument& argument = {});
    void BroadcastMessage(std::string_view method, const Argument& argument = {});

  private:
    friend class GameObject;
    friend struct Lifecycle;
    friend struct Census;

    template <class C, class R>
    void Delay(float first, float interval, C* self, R (C::*method)()) {
        Delay(first, interval, CallKey(method), [self, method] {
            if constexpr (std::same_as<R, Routine>) self->StartRoutine((self->*method)());
            else (self->*method)();
        });
    }
    template <class M>
    static std::string CallKey(M method) { return std::string(reinterpret_cast<const char*>(&method), sizeof(method)); }
    void Delay(float first, float interval, std::string key, std::function<void()> call);
    void CancelDelayed(const std::string& key);

    bool enabled = true;
    bool awake = false, active = false, started = false;  // which of the hooks have run
    bool ending = false;                                   // it is being destroyed, and nothing switches it on again
    uint8_t listed = 0;                                    // in which of the frame's lists it stands
    uint16_t waiting = 0;                                  // delayed calls that are pending
    uint32_t censusPlace = 0;                              // among those of its class
};

// A hook is a class's own when &Class::Update is no longer Component's.
template <class M>
constexpr unsigned IfOwn(M, unsigned hook) { return std::is_same_v<M, void (Component::*)()> ? 0 : hook; }

#define COMPONENT(Class, Base)                                                                              \
    TYPE_BODY_(Class, Base)                                                                                 \
    static constexpr unsigned Hooks_() {                                                                    \
        return IfOwn(&Class::Update, HookUpdate) | IfOwn(&Class::LateUpdate, HookLateUpdate) |              \
               IfOwn(&Class::PhysicsUpdate, HookPhysicsUpdate) | IfOwn(&Class::OnMoved, HookMoved) |        \
               IfOwn(&Class::WhenLoaded, HookLoaded) | IfOwn(&Class::BeforeSave, HookSave) |                \
               (std::is_base_of_v<IContacts, Class> ? HookContacts : 0u) |                                  \
               (std::is_base_of_v<IApart, Class> ? IsApart : 0u);                                           \
    }

// Starts a method's result when a method called by name is a routine.
void Finish(Object* self, Routine routine);
