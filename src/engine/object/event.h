#pragma once
#include <algorithm>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "engine/object/object.h"

template <class Signature>
class Handler;

// A method of an object, to be called later. The method takes the caller's arguments, or none. Two handlers are equal
// when they call the same method of the same object.
template <class R, class... Args>
class Handler<R(Args...)> {
  public:
    Handler() = default;
    template <class C, class Q, class B, class... P>
    Handler(C* owner, Q (B::*method)(P...)) : owner(const_cast<Object*>(detail::AsObject(owner))) {
        static_assert(sizeof(method) <= sizeof(Key));
        std::memcpy(key.data(), &method, sizeof(method));
        call = [self = static_cast<B*>(owner), method]([[maybe_unused]] Args... args) -> R {
            if constexpr (sizeof...(P) == 0) return (self->*method)();
            else return (self->*method)(args...);
        };
    }
    // A function instead of a method. It can be called while owner lives. All functions of one owner count as equal.
    Handler(Object* owner, std::function<R(Args...)> call) : owner(owner), call(std::move(call)) {}

    // Makes a handler that can be called only once. After the call, it and all its copies have no Owner any more.
    Handler&& Once() && {
        spent = std::make_shared<bool>(false);
        return std::move(*this);
    }

    Object* Owner() const { return spent && *spent ? nullptr : owner.get(); }  // null: it mustn't be called any more
    R operator()(Args... args) const {
        if (spent) *spent = true;
        return call(args...);
    }
    bool IsMethod() const { return key != Key{}; }
    bool operator==(const Handler& o) const { return Owner() == o.Owner() && key == o.key; }

  private:
    using Key = std::array<std::byte, 2 * sizeof(void*)>;
    Ref<Object> owner;
    Key key{};
    std::function<R(Args...)> call;
    std::shared_ptr<bool> spent;
};

namespace detail {
inline bool joinsOnce = false;  // true while WhenLoaded runs: Event::Add then first removes an equal method
}

// An ordered list of handlers. The same handler may be in it twice, and Remove takes out the last one. A call of the
// event runs the handlers that were in the list when the call began. It skips those whose object is gone, and goes on
// after a handler that fails.
template <class... Args>
class Event {
  public:
    template <class C, class R, class B, class... P>
    void Add(C* owner, R (B::*method)(P...)) {
        Join(Heard(owner, method));
    }

    template <class C, class R, class B, class... P>
    void AddOnce(C* owner, R (B::*method)(P...)) {
        Join(Heard(owner, method).Once());
    }

    // Adds a function that is called while owner lives. RemoveAll(owner) removes it.
    void Add(Object* owner, std::function<void(Args...)> call) { Join(Heard(owner, std::move(call))); }

    template <class C, class R, class B, class... P>
    void Remove(C* owner, R (B::*method)(P...)) {
        if (handlers) Leave(Heard(owner, method));
    }

    void RemoveAll(const Object* owner);
    void Clear() { handlers = nullptr; }

    // True when a call would reach at least one handler.
    explicit operator bool() const;

    void operator()(Args... args) const;

  private:
    using Heard = Handler<void(Args...)>;

    void Join(Heard handler);
    void Leave(const Heard& handler);
    std::vector<Heard>& Change();

    std::shared_ptr<std::vector<Heard>> handlers;
};

template <class... Args>
void Event<Args...>::Join(Heard handler) {
    if (detail::joinsOnce && handler.IsMethod()) Leave(handler);
    Change().push_back(std::move(handler));
}
template <class... Args>
void Event<Args...>::Leave(const Heard& handler) {
    auto& list = Change();
    auto last = std::find(list.rbegin(), list.rend(), handler);
    if (last != list.rend()) list.erase(std::next(last).base());
}
template <class... Args>
void Event<Args...>::RemoveAll(const Object* owner) {
    if (handlers) std::erase_if(Change(), [&](auto& h) { return h.Owner() == owner; });
}
template <class... Args>
Event<Args...>::operator bool() const {
    return handlers && std::any_of(handlers->begin(), handlers->end(), [](auto& h) { return h.Owner(); });
}
template <class... Args>
void Event<Args...>::operator()(Args... args) const {
    if (!handlers) return;
    auto list = handlers;  // this list stays as it is: an Add or Remove meanwhile makes a new one
    for (auto& h : *list)
        { if (Object* owner = h.Owner()) Guarded(owner, "an event handler", [&] { h(args...); }); }
}
template <class... Args>
std::vector<Handler<void(Args...)>>& Event<Args...>::Change() {
    if (!handlers)
        handlers = std::make_shared<std::vector<Heard>>();
    else if (handlers.use_count() > 1)
        handlers = std::make_shared<std::vector<Heard>>(*handlers);
    if (handlers->size() == handlers->capacity()) std::erase_if(*handlers, [](auto& h) { return !h.Owner(); });
    return *handlers;
}
extern template class Event<>;
extern template class Event<Object*>;
