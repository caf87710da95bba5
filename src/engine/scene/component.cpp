#include "engine/scene/component.h"

#include "engine/scene/frame.h"
#include "engine/scene/lifecycle.h"

namespace {

struct DelayedCall {
    Component* owner;
    float due;
    std::optional<float> interval;  // empty: once
    std::string key;
    std::function<void()> call;
};
std::vector<DelayedCall> delayed;

}  // namespace

const std::string& Component::GetName() const { return gameObject ? gameObject->name : Object::GetName(); }

std::string Component::Describe() const { return GetType().name + (gameObject ? " on " + gameObject->Path() : ""); }

void Component::SetEnabled(bool on) {
    if (enabled == on) return;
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

void detail::StartReturned(Object* owner, Routine routine) {
    if (auto* component = As<Component>(owner)) component->StartRoutine(std::move(routine));
}

// ---- delayed calls

void Component::Delay(float firstDelay, Interval interval, std::string key, std::function<void()> call) {
    if (!IsAlive()) return;
    if (interval) CancelDelayed(key);
    delayed.push_back({this, Time::Now() + firstDelay, interval, std::move(key), std::move(call)});
    ++waiting;
}

void Component::After(float seconds, std::string_view name) {
    auto* method = GetType().FindMethod(name);
    if (!method) {
        LogError(Describe() + " has no method " + std::string(name) + " to call later");
        return;
    }
    Delay(seconds, {}, std::string(name), [this, method] { method->call(this, {}); });
}

void Component::CancelDelayed(const std::string& key) {
    if (!waiting) return;
    for (auto& call : delayed) {
        if (call.owner == this && call.key == key) {
            call.owner = nullptr;
            --waiting;
        }
    }
}

void Component::CancelAfter(std::string_view method) { CancelDelayed(std::string(method)); }

void Component::CancelAllAfter() {
    if (!waiting) return;
    for (auto& call : delayed)
        if (call.owner == this) call.owner = nullptr;
    waiting = 0;
}

bool Component::IsWaiting() const { return waiting > 0; }

void Lifecycle::RunDelayed() {
    for (size_t i = 0, n = delayed.size(); i < n; ++i) {  // what is added now waits for the next frame
        auto* owner = delayed[i].owner;
        if (!owner || !Time::IsPast(delayed[i].due)) continue;
        auto call = delayed[i].call;
        if (delayed[i].interval) {
            delayed[i].due += *delayed[i].interval;
        } else {
            delayed[i].owner = nullptr;
            --owner->waiting;
        }
        Guarded(owner, "a delayed call", call);
    }
    std::erase_if(delayed, [](auto& call) { return !call.owner; });
}

// ---- messages

void Component::SendMessage(std::string_view method, const Argument& argument) {
    gameObject->SendMessage(method, argument);
}

void Component::SendMessageUpwards(std::string_view method, const Argument& argument) {
    std::vector<Ref<GameObject>> receivers;
    for (auto* node = transform; node; node = node->Parent()) receivers.push_back(node->gameObject);
    for (auto& object : receivers)
        if (object) object->SendMessage(method, argument);
}

void Component::BroadcastMessage(std::string_view method, const Argument& argument) {
    std::vector<Ref<GameObject>> receivers;
    gameObject->EachBelow<Transform>(Inactive::Skip, [&](auto* node) {
        receivers.push_back(node->gameObject);
        return false;
    });
    for (auto& object : receivers)
        if (object) object->SendMessage(method, argument);
}
