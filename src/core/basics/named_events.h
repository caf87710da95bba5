#pragma once
#include "engine/object/type.h"

// An event that state machines can find by its class and name. Classes register their events like this:
// EVENTS(KTSocket, OnReceivedObject, OnRemovedObject);
struct NamedEvent {
    using Callback = std::function<void(const List<Argument>&)>;
    const Type* type;  // subclasses have it, too
    std::string name;
    void (*listen)(Object* target, Object* listener, Callback callback);
    void (*stopListening)(Object* target, Object* listener);  // removes all handlers of the listener

    static const NamedEvent* Find(const Type& type, std::string_view name);
    static bool Register(NamedEvent event);
};

namespace detail {

// An event's parameter as a value that a state machine can store. Empty for types that it can't store.
template <class P>
Argument ArgumentOf(const P& parameter) {
    if constexpr (std::is_convertible_v<P, const Object*>)
        return Ref<Object>(const_cast<Object*>(static_cast<const Object*>(parameter)));
    else if constexpr (std::same_as<P, Vector2>)
        return Vector3(parameter);
    else if constexpr (std::is_constructible_v<Argument, P>)
        return parameter;
    else
        return {};
}

template <class C, auto member, class... P>
NamedEvent MakeNamedEvent(const char* name, const Event<P...>*) {
    return {&TypeOf<C>(), name,
            [](Object* target, Object* listener, NamedEvent::Callback callback) {
                (static_cast<C*>(target)->*member).Add(listener, [callback](P... parameters) {
                    callback({ArgumentOf<std::remove_cvref_t<P>>(parameters)...});
                });
            },
            [](Object* target, Object* listener) { (static_cast<C*>(target)->*member).RemoveAll(listener); }};
}

}  // namespace detail

#define EVENTS(Class, ...)                                    \
    [[maybe_unused]] static const bool UNIQUE_(events) = [] { \
        using Self = Class;                                   \
        FOR_EACH_(EVENT_, __VA_ARGS__)                        \
        return true;                                          \
    }()
#define EVENT_(e) \
    NamedEvent::Register(detail::MakeNamedEvent<Self, &Self::e>(#e, static_cast<decltype(Self::e)*>(nullptr)));
