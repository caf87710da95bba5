/*
 * Switches components on and off, and implements their delayed calls and messages. Delayed calls
 * of all components share one list, which Lifecycle::RunDelayedCalls goes through. Cancelling
 * clears an entry's owner and leaves the entry in place, and the end of that run erases it. Each
 * component also counts its own waiting calls, so whatever clears an owner must lower the count
 * too.
 */
#include "engine/scene/component.h"

#include "engine/scene/frame.h"
#include "engine/scene/lifecycle.h"

namespace {

struct DelayedCall {
    Component* owner;
    double due;
    std::optional<float> interval;  // empty: once
    std::string key;
    std::function<void()> call;
};
List<DelayedCall> delayedCalls;

}  // namespace

const std::string& Component::GetName() const { return gameObject ? gameObject->name : Object::GetName(); }

std::string Component::Describe() const { return GetType().name + (gameObject ? " on " + gameObject->Path() : ""); }

void Component::SetEnabled(bool on) {
    if (enabled == on) return;
    // Set before the hooks run, so that a hook that sets the same value again returns above and
    // doesn't recurse.
    enabled = on;
    if (on)
        Lifecycle::Enable(this);
    else
        Lifecycle::Disable(this);
}

bool Component::ActiveAndEnabled() const { return enabled && gameObject && gameObject->ActiveInHierarchy(); }

RoutineHandle Component::StartRoutine(Routine routine) {
    if (!IsAlive() || !gameObject || !gameObject->ActiveInHierarchy()) return {};
    return Routines::Start(std::move(routine), this);
}

void Component::StopAllRoutines() { Routines::StopAll(this); }

// Lists the object itself first, then its scene object and all components there. Entries can
// repeat: a component comes first and again among its neighbours. An object that is neither a
// component nor a scene object gives only itself.
List<Object*> detail::RelativesOf(Object* object) {
    if (!object) return {};
    List<Object*> relatives{object};
    auto* component = As<Component>(object);
    auto* owner = component ? component->gameObject : As<GameObject>(object);
    if (!owner) return relatives;
    relatives.push_back(owner);
    relatives.insert(relatives.end(), owner->Components().begin(), owner->Components().end());
    return relatives;
}

void detail::StartReturned(Object* owner, Routine routine) {
    if (auto* component = As<Component>(owner)) component->StartRoutine(std::move(routine));
}

// ---- delayed calls

void Component::Delay(float firstDelay, Interval interval, std::string key, std::function<void()> call) {
    if (!IsAlive()) return;
    // Must come before the new entry is added, or it would cancel that one as well. One-time calls
    // skip this, so they add up.
    if (interval) CancelDelayed(key);
    delayedCalls.push_back({this, Time::Now() + firstDelay, interval, std::move(key), std::move(call)});
    ++delayedCallCount;
}

// The key is the name here, but the bytes of the address when a method pointer is given. So a call
// made by name is cancelled by name, not by pointer.
void Component::After(float seconds, std::string_view name) {
    auto* method = GetType().FindMethod(name);
    if (!method) {
        LogError(Describe() + " has no method " + std::string(name) + " to call later");
        return;
    }
    Delay(seconds, {}, std::string(name), [this, method] { method->call(this, {}); });
}

void Component::After(float seconds, std::function<void()> call) { Delay(seconds, {}, {}, std::move(call)); }

void Component::CancelDelayed(const std::string& key) {
    if (!delayedCallCount) return;
    // Goes on after a match, because several one-time calls can share a key. Nothing is erased
    // here, since a delayed call may cancel others while RunDelayedCalls is counting through the
    // list.
    for (auto& call : delayedCalls) {
        if (call.owner == this && call.key == key) {
            call.owner = nullptr;
            --delayedCallCount;
        }
    }
}

void Component::CancelAfter(std::string_view method) { CancelDelayed(std::string(method)); }

void Component::CancelAllAfter() {
    if (!delayedCallCount) return;
    for (auto& call : delayedCalls)
        if (call.owner == this) call.owner = nullptr;
    delayedCallCount = 0;
}

bool Component::HasDelayedCalls() const { return delayedCallCount > 0; }

void Lifecycle::RunDelayedCalls() {
    for (size_t i = 0, n = delayedCalls.size(); i < n; ++i) {  // what is added now waits for the next frame
        auto* owner = delayedCalls[i].owner;
        if (!owner || !Time::IsPast(delayedCalls[i].due)) continue;
        // A copy, because the call may add delayed calls, and the growing list could move the
        // function while it runs.
        auto call = delayedCalls[i].call;
        if (delayedCalls[i].interval) {
            // Counts from the due time, not from now, so the rhythm doesn't drift. With an
            // interval of 1, a call due at 10 that runs at 13.5 is next due at 11, and catches up
            // by one call per frame.
            delayedCalls[i].due += *delayedCalls[i].interval;
        } else {
            // Ended before it runs: the call can then schedule itself again, and cancelling its
            // own key inside it doesn't lower the count twice.
            delayedCalls[i].owner = nullptr;
            --owner->delayedCallCount;
        }
        RunGuarded(owner, "a delayed call", call);
    }
    std::erase_if(delayedCalls, [](auto& call) { return !call.owner; });
}

// ---- messages

void Component::SendMessage(std::string_view method, const Argument& argument) {
    gameObject->SendMessage(method, argument);
}

void Component::SendMessageUpwards(std::string_view method, const Argument& argument) {
    // The receivers are collected first, because a called method may move or destroy objects on
    // the way up. Those that are gone by their turn are skipped.
    List<Ref<GameObject>> receivers;
    for (auto* node = transform; node; node = node->Parent()) receivers.push_back(node->gameObject);
    for (auto& object : receivers)
        if (object) object->TrySendMessage(method, argument);
}

void Component::BroadcastMessage(std::string_view method, const Argument& argument) {
    List<Ref<GameObject>> receivers;
    for (auto* node : gameObject->AllWithin<Transform>(Inactive::Skip)) receivers.push_back(node->gameObject);
    for (auto& object : receivers)
        if (object) object->TrySendMessage(method, argument);
}
