#pragma once
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "engine/object/object.h"

// An ordered list of handlers, each a method of an object. The same handler may be in it twice; Remove takes out
// the last equal one. Raising works on the list as it was, skips handlers whose object is gone, and goes on after
// one that fails.
template <class... Args>
class Event {
  public:
    template <class C, class R, class B, class... P>
    void Add(C* owner, R (B::*method)(P...)) {
        Handler handler{Ref<Object>(const_cast<Object*>(detail::AsObject(owner))), KeyOf(method), {}};
        handler.call = [self = static_cast<B*>(owner), method](Args... args) { (self->*method)(args...); };
        Change().push_back(std::move(handler));
    }
    // A function that runs while owner lives. It leaves with RemoveAll(owner).
    void Add(Object* owner, std::function<void(Args...)> call) { Change().push_back({owner, {}, std::move(call)}); }

    template <class C, class R, class B, class... P>
    void Remove(C* owner, R (B::*method)(P...)) {
        if (!handlers) return;
        auto& list = Change();
        const Object* object = detail::AsObject(owner);
        auto key = KeyOf(method);
        for (size_t i = list.size(); i-- > 0;)
            if (list[i].owner.get() == object && list[i].method == key) return void(list.erase(list.begin() + i));
    }
    void RemoveAll(const Object* owner) {
        if (handlers) std::erase_if(Change(), [&](auto& h) { return h.owner.get() == owner; });
    }
    void Clear() { handlers = nullptr; }

    // True when somebody would hear it.
    explicit operator bool() const {
        if (handlers)
            for (auto& h : *handlers)
                if (h.owner) return true;
        return false;
    }

    void operator()(Args... args) const {
        if (!handlers) return;
        auto list = handlers;  // joining and leaving while it is raised makes a new list
        for (auto& h : *list)
            if (Object* owner = h.owner.get()) Guarded(owner, "an event handler", [&] { h.call(args...); });
    }

  private:
    using Key = std::array<std::byte, 2 * sizeof(void*)>;
    struct Handler {
        Ref<Object> owner;
        Key method;
        std::function<void(Args...)> call;
    };

    template <class M>
    static Key KeyOf(M method) {
        static_assert(sizeof(method) <= sizeof(Key));
        Key key{};
        std::memcpy(key.data(), &method, sizeof(method));
        return key;
    }
    std::vector<Handler>& Change() {
        if (!handlers) handlers = std::make_shared<std::vector<Handler>>();
        else if (handlers.use_count() > 1) handlers = std::make_shared<std::vector<Handler>>(*handlers);
        if (handlers->size() == handlers->capacity()) std::erase_if(*handlers, [](auto& h) { return !h.owner; });
        return *handlers;
    }

    std::shared_ptr<std::vector<Handler>> handlers;
};
