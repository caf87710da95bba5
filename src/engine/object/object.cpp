/*
 * Tracks objects through Handles, so that Refs and instance IDs stop leading to an object once it
 * is dead. A Handle is made when a Ref or an ID first needs it, and enters a living object into
 * ById. Die cuts both ways to the object, and whoever gives up the last share in holders deletes
 * the Handle.
 */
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
        // A dead object still gets a number, but its Handle points at nothing and Find doesn't
        // know it. Counting starts at 1, which keeps 0 free.
        handle = new Handle{dead ? nullptr : const_cast<Object*>(this), 1, ++lastId, false};
        if (!dead) ById()[handle->id] = const_cast<Object*>(this);
    }
    return handle;
}

Object* Object::Find(int32_t instanceID) {
    auto entry = ById().find(instanceID);
    return entry == ById().end() ? nullptr : entry->second;
}

const Type& Object::GetType() const { return TypeOf<Object>(); }

const std::string& Object::GetName() const {
    static const std::string none;
    return none;
}

std::string Object::Describe() const {
    return GetName().empty() ? GetType().name : GetType().name + " \"" + GetName() + "\"";
}

// An asset with two Refs has 3 holders. Dropping both leaves 1, its own share, so the object is
// deleted, and its destructor takes the count to 0 and frees the Handle. Nothing here may touch
// the handle after that.
void detail::Release(Object::Handle* handle) {
    if (--handle->holders == 0) {
        delete handle;
    } else if (handle->holders == 1 && handle->ownedByRefs && handle->object) {
        handle->ownedByRefs = false;  // the destructor may make and drop a Ref, which mustn't delete the object again
        delete handle->object;
    }
}

void detail::ThrowNull(const std::type_info& type) {
    std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    throw NullReference("a reference to " + std::string(name ? name.get() : type.name()) + " is null");
}

void LogCurrentException(const Object* object, std::string_view activity) {
    std::string reason;
    try {
        // Needs an exception in flight, as in the catch block of RunGuarded. Without one, this
        // ends the program.
        throw;  // once more, to learn what it is
    } catch (const std::exception& e) { reason = e.what(); } catch (...) {
        reason = "unknown error";
    }
    std::string name = object ? object->Describe() : "the town";
    LogError(name + " failed in " + std::string(activity) + ": " + reason);
}
