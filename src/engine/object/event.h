#pragma once
#include <algorithm>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <tuple>
#include <vector>

#include "engine/object/object.h"

template <class Signature>
class Handler;

// A method of an object, to be called later. The method may leave out arguments of the caller that it doesn't need: it
// gets the others by their types. Two handlers are equal when they call the same method of the same object.
template <class R, class... Args>
class Handler<R(Args...)> {
  public:
    Handler() = default;
    template <class C, class Q, class B, class... P>
    Handler(C* owner, Q (B::*method)(P...))
        : Handler(owner, method, [self = static_cast<B*>(owner), method]([[maybe_unused]] Args... args) -> R {
              if constexpr (sizeof...(P) == sizeof...(Args))
                  return (self->*method)(args...);
              else
                  return (self->*method)(std::get<P>(std::tuple<Args...>(args...))...);
          }) {}
    // The call passes arguments of its own to the method. They don't count when handlers are compared.
    template <class C, class Q, class B, class... P>
    Handler(C* owner, Q (B::*method)(P...), std::function<R(Args...)> call)
        : owner(const_cast<Object*>(detail::AsObject(owner))), call(std::move(call)) {
        static_assert(sizeof(method) <= sizeof(key.method));
        key.self = static_cast<B*>(owner);
        std::memcpy(key.method.data(), &method, sizeof(method));
    }
    // A function instead of a method. It can be called while owner lives. Only copies of this handler are equal to it.
    Handler(Object* owner, std::function<R(Args...)> call) : owner(owner), call(std::move(call)) {
        static size_t functions = 0;
        key.function = ++functions;
    }

    // Makes a handler that can be called only once. After the call, it and all its copies have no Owner any more.
    Handler&& Once() && {
        wasCalled = std::make_shared<bool>(false);
        return std::move(*this);
    }

    Object* Owner() const { return wasCalled && *wasCalled ? nullptr : owner.get(); }  // null: don't call it any more
    R operator()(Args... args) const {
        if (wasCalled) *wasCalled = true;
        return call(args...);
    }
    bool operator==(const Handler& other) const { return key == other.key && Owner() == other.Owner(); }

  private:
    // Tells the methods and functions of an owner apart. Virtual methods of two interfaces may have equal bytes, but
    // each interface has its own place in the owner.
    struct Key {
        const void* self = nullptr;                         // the owner, as the method's class
        std::array<std::byte, 2 * sizeof(void*)> method{};  // the bytes of the method's address
        size_t function = 0;                                // its number; 0 for a method
        bool operator==(const Key&) const = default;
    };
    Ref<Object> owner;
    Key key;
    std::function<R(Args...)> call;
    std::shared_ptr<bool> wasCalled;  // shared by all copies; null: it can be called often
};

// An ordered list of handlers. The same method may be in the list twice; then Remove takes out the last one. A call of
// the event runs the handlers that were in the list when the call began. It skips handlers whose object is gone, and
// goes on after a handler that fails.
template <class... Args>
class Event {
  public:
    template <class C, class R, class B, class... P>
    void Add(C* owner, R (B::*method)(P...)) {
        ChangeableList().push_back(Listener(owner, method));
    }

    // Adds a method that may be in the list already: then it only moves to the end.
    template <class C, class R, class B, class... P>
    void Renew(C* owner, R (B::*method)(P...)) {
        Remove(owner, method);
        Add(owner, method);
    }

    template <class C, class R, class B, class... P>
    void AddOnce(C* owner, R (B::*method)(P...)) {
        ChangeableList().push_back(Listener(owner, method).Once());
    }

    // Adds a function that is called while owner lives. RemoveAll(owner) removes it.
    void Add(Object* owner, std::function<void(Args...)> call) {
        ChangeableList().push_back(Listener(owner, std::move(call)));
    }
    void AddOnce(Object* owner, std::function<void(Args...)> call) {
        ChangeableList().push_back(Listener(owner, std::move(call)).Once());
    }

    template <class C, class R, class B, class... P>
    void Remove(C* owner, R (B::*method)(P...)) {
        RemoveLast(Listener(owner, method));
    }

    void RemoveAll(const Object* owner);
    void Clear() { handlers = nullptr; }

    // True when a call would reach at least one handler.
    explicit operator bool() const;

    void operator()(Args... args) const;

  private:
    using Listener = Handler<void(Args...)>;

    void RemoveLast(const Listener& handler);
    // The list, to be changed. Calls that are running keep the list that they began with: then this is a copy.
    std::vector<Listener>& ChangeableList();

    std::shared_ptr<std::vector<Listener>> handlers;  // null: none
};

template <class... Args>
void Event<Args...>::RemoveLast(const Listener& handler) {
    if (!handlers) return;
    auto& list = ChangeableList();
    auto last = std::find(list.rbegin(), list.rend(), handler);
    if (last != list.rend()) list.erase(std::next(last).base());
}

template <class... Args>
void Event<Args...>::RemoveAll(const Object* owner) {
    if (handlers) std::erase_if(ChangeableList(), [&](auto& handler) { return handler.Owner() == owner; });
}

template <class... Args>
Event<Args...>::operator bool() const {
    return handlers && std::any_of(handlers->begin(), handlers->end(), [](auto& handler) { return handler.Owner(); });
}

template <class... Args>
void Event<Args...>::operator()(Args... args) const {
    if (!handlers) return;
    auto list = handlers;  // this list stays as it is: an Add or Remove meanwhile makes a new one
    for (auto& handler : *list) {
        Object* owner = handler.Owner();
        if (owner) RunGuarded(owner, "an event handler", [&] { handler(args...); });
    }
}

template <class... Args>
std::vector<Handler<void(Args...)>>& Event<Args...>::ChangeableList() {
    if (!handlers)
        handlers = std::make_shared<std::vector<Listener>>();
    else if (handlers.use_count() > 1)
        handlers = std::make_shared<std::vector<Listener>>(*handlers);
    // Before the list grows, handlers whose object is gone make room.
    if (handlers->size() == handlers->capacity())
        std::erase_if(*handlers, [](auto& handler) { return !handler.Owner(); });
    return *handlers;
}

extern template class Event<>;
extern template class Event<Object*>;
