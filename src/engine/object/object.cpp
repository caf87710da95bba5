#include "engine/object/object.h"

#include <cxxabi.h>

#include <memory>
#include <unordered_map>

#include "engine/object/type.h"

template class Event<>;
template class Event<Object*>;

namespace {
std::unordered_map<int32_t, Object*>& ById() {
    static auto* map = new std::unordered_map<int32_t, Object*>;  // never deleted: static Refs use it to the end
    return *map;
}
int32_t lastId = 0;
}  // namespace

Object::~Object() {
    if (!handle) return;
    Die();
    if (--handle->holders == 0) delete handle;
}

void Object::Die() {
    dead = true;
    if (!handle) return;
    ById().erase(handle->id);
    handle->object = nullptr;
}

Object::Handle* Object::GetHandle() const {
    if (!handle) {
        handle = new Handle{dead ? nullptr : const_cast<Object*>(this), 1, ++lastId, false};
        if (!dead) ById()[handle->id] = const_cast<Object*>(this);
    }
    return handle;
}

Object* Object::Find(int32_t instanceID) {
    auto found = ById().find(instanceID);
    return found == ById().end() ? nullptr : found->second;
}

const Type& Object::GetType() const { return TypeOf<Object>(); }

const std::string& Object::GetName() const {
    static const std::string none;
    return none;
}

std::string Object::Describe() const {
    return GetName().empty() ? GetType().name : GetType().name + " \"" + GetName() + "\"";
}

void detail::Release(Object::Handle* handle) {
    if (--handle->holders == 0) {
        delete handle;
    } else if (handle->holders == 1 && handle->counted && handle->object) {
        handle->counted = false;  // the destructor may make and drop a Ref, which mustn't delete the object again
        delete handle->object;
    }
}

void detail::ThrowNull(const std::type_info& type) {
    std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    throw NullReference("a reference to " + std::string(name ? name.get() : type.name()) + " is null");
}

void LogFailure(const Object* who, std::string_view doing) {
    std::string what;
    try {
        throw;
    } catch (const std::exception& e) {
        what = e.what();
    } catch (...) {
        what = "unknown error";
    }
    LogError((who ? who->Describe() : std::string("the town")) + " failed in " + std::string(doing) + ": " + what);
}
