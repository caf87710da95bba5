#pragma once
// Short templates stand on one line here, and lists in columns:
// clang-format off

#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "engine/object/list.h"
#include "engine/object/log.h"

class Type;
template <class T>
const Type& TypeOf();

// The base of everything that a Ref can point at: scene objects, components and assets. Scene objects and components
// live until they are destroyed. An asset lives as long as a Ref points at it.
class Object {
  public:
    // An object and all Refs to it share one Handle. It outlives the object, so a Ref knows when the object is gone.
    struct Handle {
        Object* object;
        int holders;  // the number of Refs, plus 1 for the object itself
        int32_t id;
        bool ownedByRefs;  // the object is deleted together with its last Ref
    };

    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    virtual const Type& GetType() const;
    virtual const std::string& GetName() const;
    // For messages: where in the hierarchy the object is, and its class.
    virtual std::string Describe() const;
    // Called after fields were set from outside: by a loaded scene, a copy or a saved room.
    virtual void OnFieldsRead() {}

    // A number that no other object of this run has; never 0.
    int32_t InstanceID() const { return GetHandle()->id; }
    static Object* Find(int32_t instanceID);

    bool IsAlive() const { return !dead; }
    Handle* GetHandle() const;

  protected:
    // After this call, all Refs to the object are null.
    void Die();

  private:
    friend struct Lifecycle;

    mutable Handle* handle = nullptr;
    bool dead = false;
};

struct NullReference : std::runtime_error {
    using std::runtime_error::runtime_error;
};

namespace detail {
void Release(Object::Handle* handle);
[[noreturn]] void ThrowNull(const std::type_info& type);
template <class T>
const Object* AsObject(const T* p) {
    if constexpr (std::derived_from<T, Object>) return p;
    else return dynamic_cast<const Object*>(p);
}
}  // namespace detail

// What a function returns that may find nothing: a plain pointer, but using it with -> or * while it is null throws
// NullReference, which ends only the present hook. Keep the object in a Ref.
template <class T>
class Maybe {
  public:
    Maybe(T* p = nullptr) : target(p) {}
    T* get() const { return target; }
    operator T*() const { return target; }
    T* operator->() const {
        if (!target) detail::ThrowNull(typeid(T));
        return target;
    }

    T& operator*() const { return *operator->(); }

  private:
    T* target;
};

// A reference to an object. It becomes null when the object is destroyed, and it keeps an asset alive. T may also be an
// interface that objects implement. Using a null Ref with -> or * throws NullReference, which ends only the present
// hook.
template <class T>
class Ref {
  public:
    using Target = T;

    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* p) {
        if (!p) return;
        const Object* o = detail::AsObject(p);
        if (!o || !o->IsAlive()) return;
        target = p;
        handle = o->GetHandle();
        ++handle->holders;
    }

    Ref(Maybe<T> p) : Ref(p.get()) {}
    Ref(const Ref& o) : target(o.target), handle(o.handle) {
        if (handle) ++handle->holders;
    }

    Ref(Ref&& o) noexcept : target(std::exchange(o.target, nullptr)), handle(std::exchange(o.handle, nullptr)) {}
    template <class U>
        requires(!std::same_as<U, T> && std::convertible_to<U*, T*>)
    Ref(const Ref<U>& o) : Ref(static_cast<T*>(o.get())) {}
    ~Ref() {
        if (handle) detail::Release(handle);
    }

    Ref& operator=(Ref o) noexcept {
        std::swap(target, o.target);
        std::swap(handle, o.handle);
        return *this;
    }

    T* get() const { return handle && handle->object ? target : nullptr; }
    operator T*() const { return get(); }
    T* operator->() const {
        if (T* p = get()) return p;
        detail::ThrowNull(typeid(T));
    }

    T& operator*() const { return *operator->(); }
    // True when the object is gone. False when the Ref never pointed at one.
    bool WasDestroyed() const { return handle && !handle->object; }

  private:
    T* target = nullptr;
    Object::Handle* handle = nullptr;
};

template <class T>
bool operator==(const Ref<T>& a, const Ref<T>& b) { return a.get() == b.get(); }
template <class T, class U>
    requires std::convertible_to<U*, const void*>
bool operator==(const Ref<T>& a, U* b) { return a.get() == b; }
template <class T>
bool operator==(const Ref<T>& a, std::nullptr_t) { return !a.get(); }

namespace detail {
// From now on the object belongs to its Refs, and is deleted together with the last one.
inline Ref<Object> OwnedByRefs(Object* object) {
    Ref<Object> ref(object);
    object->GetHandle()->ownedByRefs = true;
    return ref;
}
}  // namespace detail

// Makes an asset: an object that is deleted together with its last Ref.
template <class T, class... Args>
auto Make(Args&&... args) {
    auto* object = new T(std::forward<Args>(args)...);
    auto owner = detail::OwnedByRefs(object);
    return Ref<T>(object);
}

// Casts an object to a class or interface T. Null when the object isn't a T.
template <class T, class U>
T* As(U* object) { return dynamic_cast<T*>(object); }
template <class T, class U>
T* As(const Ref<U>& object) { return dynamic_cast<T*>(object.get()); }

// Logs the exception that is being caught.
void LogCurrentException(const Object* object, std::string_view activity);

// Runs game code for an object, and returns whether all went well. What the code throws is caught, and logged with the
// names of the object and of the activity, like "Update". Without an object, the log names the town.
template <class F>
bool RunGuarded(const Object* object, std::string_view activity, F&& run) {
    try {
        run();
        return true;
    } catch (...) {
        LogCurrentException(object, activity);
        return false;
    }
}
