#pragma once
// The implementation of component.h. You can write a component without reading this file.

// ---- delayed calls and events

namespace detail {
// Delayed calls with equal keys replace and cancel each other: a method's name, or the bytes of its address.
template <class M>
std::string CallKey(M method) {
    return std::string(reinterpret_cast<const char*>(&method), sizeof(method));
}
}  // namespace detail

template <class C, class R>
void Component::Delay(float firstDelay, Interval interval, R (C::*method)()) {
    Delay(firstDelay, interval, detail::CallKey(method), [self = static_cast<C*>(this), method] {
        if constexpr (std::same_as<R, Routine>)
            self->StartRoutine((self->*method)());
        else
            (self->*method)();
    });
}
template <class C, class R>
void Component::After(float seconds, R (C::*method)()) {
    Delay(seconds, {}, method);
}
template <class C, class R>
void Component::Every(float firstDelay, float interval, R (C::*method)()) {
    Delay(firstDelay, interval, method);
}
template <class C, class R>
void Component::CancelAfter(R (C::*method)()) {
    CancelDelayed(detail::CallKey(method));
}
template <class C, class R>
void Component::Postpone(float seconds, R (C::*method)()) {
    CancelAfter(method);
    After(seconds, method);
}

template <class... Args, class C, class R, class... P>
void Component::Listen(Event<Args...>& event, R (C::*method)(P...)) {
    event.Renew(static_cast<C*>(this), method);
}
template <class... Args, class C, class R, class... P>
void Component::ListenOnce(Event<Args...>& event, R (C::*method)(P...)) {
    Unlisten(event, method);
    event.AddOnce(static_cast<C*>(this), method);
}
template <class... Args, class C, class R, class... P>
void Component::Unlisten(Event<Args...>& event, R (C::*method)(P...)) {
    event.Remove(static_cast<C*>(this), method);
}

// ---- which hooks a class has

// The calls that components get, as bits of Type::hooks. A component gets only those that its class overrides.
enum Hook : unsigned {
    HookUpdate = 1,
    HookLateUpdate = 2,
    HookPhysicsUpdate = 4,
    HookMoved = 8,
    HookContacts = 16,
    HookLoaded = 32,
    HookPaused = 64,
    HookSave = 128,
    IsSeparate = 256  // not a call: the class is an ISeparate
};
struct IContacts;  // physics/physics.h
// A base of components whose object is never a part of the object that holds it: Own and AllOwn leave it out.
struct ISeparate {};

// The bit of a hook, or 0 when neither the class nor a base overrides it: then &Class::Update belongs to Component.
template <class M>
constexpr unsigned HookIfOverridden(M, unsigned hook) {
    return std::is_same_v<M, void (Component::*)()> ? 0 : hook;
}

#define COMPONENT(Class, Base)                                                                                       \
    TYPE_BODY_(Class, Base)                                                                                          \
    static constexpr unsigned Hooks_() {                                                                             \
        return HookIfOverridden(&Class::Update, HookUpdate) | HookIfOverridden(&Class::LateUpdate, HookLateUpdate) | \
               HookIfOverridden(&Class::PhysicsUpdate, HookPhysicsUpdate) |                                          \
               HookIfOverridden(&Class::OnMoved, HookMoved) | HookIfOverridden(&Class::WhenLoaded, HookLoaded) |     \
               HookIfOverridden(&Class::WhenPaused, HookPaused) | HookIfOverridden(&Class::BeforeSave, HookSave) |   \
               (std::is_base_of_v<IContacts, Class> ? HookContacts : 0u) |                                           \
               (std::is_base_of_v<ISeparate, Class> ? IsSeparate : 0u);                                              \
    }
