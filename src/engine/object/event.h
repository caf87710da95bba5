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

// A method of an object, to be called later. It takes what the caller gives, or nothing. Two are equal when object and
// method are.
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
    // A function that can be called while owner lives. It equals every other function of that owner.
    Handler(Object* owner, std::function<R(Args...)> call) : owner(owner), call(std::move(call)) {}

    // Can be called one time. Then it, and every copy of it, is like one whose owner is gone.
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
inline bool joinsOnce = false;  // for now, joining takes out an equal method first
}

// An ordered list of handlers, each a method of an object. The same handler may be in it twice; Remove takes out
// the last equal one. Raising works on the list as it was, skips handlers whose object is gone, and goes on after
// one that fails.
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
    // A function that runs while owner lives. It leaves with RemoveAll(owner).
    void Add(Object* owner, std::function<void(Args...)> call) { Join(Heard(owner, std::move(call))); }

    template <class C, class R, class B, class... P>
    void Remove(C* owner, R (B::*method)(P...)) {
        if (handlers) Leave(Heard(owner, method));
    }
    void RemoveAll(const Object* owner);
    void Clear() { handlers = nullptr; }

    // True when somebody would hear it.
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
    auto list = handlers;  // joining and leaving while it is raised makes a new list
    for (auto& h : *list)
        if (Object* owner = h.Owner()) Guarded(owner, "an event handler", [&] { h(args...); });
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
