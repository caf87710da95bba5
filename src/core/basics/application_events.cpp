/*
 * Keeps handlers for pausing and resuming in two sorted lists and runs the list that fits when the
 * device reports a change. The single component that listens to the device is created by the first
 * call of Instance, so nothing is heard before that.
 */
#include "core/basics/application_events.h"

#include "engine/device/device.h"
#include "engine/scene/scene.h"

DESCRIBE(ApplicationEvents).NotInContent("code makes it");

void OrderedAction::Add(int order, Handler<void()> action) {
    std::erase_if(actions, [](auto& entry) { return !entry.second.Owner(); });
    // Stopping at the first greater number keeps the list sorted: a new 5 joining 1, 5, 9 lands
    // just before the 9.
    auto later = std::ranges::find_if(actions, [&](auto& entry) { return entry.first > order; });
    actions.emplace(later, order, std::move(action));
}

void OrderedAction::Remove(const Handler<void()>& action) {
    auto joined = std::ranges::find_if(actions, [&](auto& entry) { return entry.second == action; });
    if (joined != actions.end()) actions.erase(joined);
}

void OrderedAction::Invoke() const {
    auto presentActions = actions;  // a handler may join or leave
    for (auto& [order, action] : presentActions)
        if (auto* owner = action.Owner()) RunGuarded(owner, "a pause or resume", action);
}

Ref<ApplicationEvents> ApplicationEvents::Instance() {
    static Ref<ApplicationEvents> instance;
    if (!instance) {
        auto* object = GameObject::Create("ApplicationEvents");
        Scene::KeepAcrossScenes(object);
        instance = object->Add<ApplicationEvents>();
    }
    return instance;
}

void ApplicationEvents::Awake() { Listen(Device::onPause, &Self::HandlePause); }
