/*
 * Takes components through waking, enabling, starting, the hooks of each frame and destruction.
 * UpdateActive spreads activity down the object tree, then wakes and enables what came on. Enable
 * enters a component in the lists that RunHook walks and queues it for RunStarts. Destruction has
 * two stages: DestroyNow runs the last hooks and marks the object dead, and RunDestruction later
 * takes the dead out of the shared lists before it frees them. Those lists hold raw pointers, so
 * that order must stay.
 */
#include "engine/scene/lifecycle.h"

#include <map>

#include "engine/scene/component_index.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/scene/stay_alive.h"

namespace {

// Components with one of the frame's hooks, by the order of their class. A component that was switched off stays in
// the list, skipped, until the next sweep, and keeps its place if it comes back before that.
struct HookList {
    Hook hook;
    void (Component::*call)();
    const char* name;
    // Lower orders run first, because the map is walked by ascending key.
    std::map<int, List<Component*>> byOrder;
};
HookList hookLists[] = {{HookUpdate, &Component::Update, "Update", {}},
                        {HookLateUpdate, &Component::LateUpdate, "LateUpdate", {}},
                        {HookPhysicsUpdate, &Component::PhysicsUpdate, "PhysicsUpdate", {}}};

struct LaterDestruction {
    Ref<Object> object;
    double time;
};

List<Component*> startingComponents;  // they get Start before the next Update
List<LaterDestruction> pendingDestructions;
List<Object*> destroyedObjects;  // the dead, whose memory is freed at the end of the frame

// Mostly they are sorted already. If not, grouping is fast: even a whole town has few different orders.
void SortByOrder(List<Component*>& components) {
    auto isEarlier = [](auto* a, auto* b) { return a->GetType().order < b->GetType().order; };
    if (std::is_sorted(components.begin(), components.end(), isEarlier)) return;
    std::map<int, List<Component*>> byOrder;
    // Appending keeps components of equal order in the sequence they had, as a stable sort would.
    for (auto* component : components) byOrder[component->GetType().order].push_back(component);
    components.clear();
    for (auto& [order, some] : byOrder) components.insert(components.end(), some.begin(), some.end());
}

}  // namespace

// Whether the object may be active if its parents are. An object that is being destroyed never is.
bool Lifecycle::MayBeActive(const GameObject* object) {
    return object->activeSelf && !object->isAsleep && !object->isEnding;
}

// Calls a hook of the component. Lifecycle::running tells after a crash which component it was.
template <class F>
static void Run(const Component* component, std::string_view hook, F&& call) {
    // Hooks can nest, for example when an Awake adds another component, so the outer component is
    // remembered and put back afterwards.
    auto* outerComponent = std::exchange(Lifecycle::running, component);
    RunGuarded(component, hook, call);
    Lifecycle::running = outerComponent;
    StayAlive();
}

// Takes Refs rather than pointers: a listener may destroy one that comes later in the list, whose
// Ref is then null and is skipped.
static void Call(const List<Ref<Component>>& listeners, std::string_view hook, void (Component::*call)()) {
    for (auto& component : listeners)
        if (component) Run(component, hook, [&] { (component.get()->*call)(); });
}

void Lifecycle::UpdateActive(const List<GameObject*>& objects) {
    // First sets the flags of all objects, then calls hooks: so each hook sees the new state of all objects.
    List<Component*> on, off;
    for (auto* object : objects) {
        auto parent = object->transform->Parent();
        // An object without a parent follows its scene: with no scene, or one that isn't awake, it
        // stays inactive.
        bool above = parent ? parent->gameObject->activeInHierarchy : object->scene && object->scene->IsAwake();
        bool active = above && MayBeActive(object);
        if (active != object->activeInHierarchy) MarkActive(object, active, active ? on : off);
    }
    for (auto* component : off) {
        if (component->gameObject->activeInHierarchy) continue;  // an earlier hook has activated it again
        Disable(component);
        // Disable alone leaves routines running. They stop here because the whole object went
        // inactive, unless OnDisable has just activated it again.
        if (!component->gameObject->activeInHierarchy) Routines::StopAll(component);
    }
    SortByOrder(on);
    // Awake and OnEnable have separate loops, so that an OnEnable finds the other components of
    // this batch already awake. The checks are needed because an earlier Awake may have woken,
    // destroyed or deactivated a later component.
    for (auto* component : on) {
        if (component->isAwake || !component->IsAlive() || !component->gameObject->activeInHierarchy) continue;
        CallAwake(component);
    }
    for (auto* component : on) Enable(component);
}

void Lifecycle::MarkActive(GameObject* object, bool active, List<Component*>& components) {
    // Also ends the descent at a child that already has the state. When deactivating, this relies
    // on nothing below an inactive object being active.
    if (object->activeInHierarchy == active) return;
    object->activeInHierarchy = active;
    components.insert(components.end(), object->components.begin(), object->components.end());
    // Deactivation reaches all children. Activation stops at a child that is switched off, asleep
    // or ending, and so leaves everything below it inactive.
    for (auto* child : object->transform->Children())
        if (!active || MayBeActive(child->gameObject)) MarkActive(child->gameObject, active, components);
}

// Does nothing unless all conditions hold, so callers may call it freely, even twice. OnEnable
// runs last, when the component is already flagged, listed and queued, so a Disable from inside
// that hook works as usual.
void Lifecycle::Enable(Component* component) {
    if (component->isActive || component->isEnding || !component->isAwake || !component->enabled ||
        !component->IsAlive() || !component->gameObject->activeInHierarchy)
        return;
    component->isActive = true;
    const Type& type = component->GetType();
    for (auto& list : hookLists) {
        if (!(type.hooks & list.hook)) continue;
        auto& components = list.byOrder[type.order];
        // A component that went off and on again between two sweeps still has its bit and its old
        // entry. A second entry would run its hook twice in a frame.
        if (!(component->hookLists & list.hook)) components.push_back(component);
        component->hookLists |= list.hook;
    }
    // Going off and on before the first Start queues a component twice. RunStarts passes over the
    // second entry, since isStarted is set by then.
    if (!component->isStarted) startingComponents.push_back(component);
    Run(component, "OnEnable", [&] { component->OnEnable(); });
}

void Lifecycle::Disable(Component* component) {
    if (!component->isActive) return;
    // The flag falls before the hook, so a nested Disable returns at once. The entry in the hook
    // lists stays, and RunHook skips it by this flag.
    component->isActive = false;
    Run(component, "OnDisable", [&] { component->OnDisable(); });
}

void Lifecycle::AddComponent(GameObject* object, Component* component) {
    component->gameObject = object;
    component->transform = object->transform;
    object->components.push_back(component);
    // The component is indexed before it wakes, so that look-ups made in its own Awake can find
    // it.
    ComponentIndex::Add(component);
    AwakeAndEnable(component);
}

void Lifecycle::CallAwake(Component* component) {
    // Set before the hooks run, so that an activation caused by Awake itself doesn't wake the
    // component a second time.
    component->isAwake = true;
    Run(component, "Awake", [&] {
        component->Prepare();
        component->Awake();
    });
}

// For a component that was added to an object.
void Lifecycle::AwakeAndEnable(Component* component) {
    component->gameObject->componentHooks |= component->GetType().hooks;
    // On an inactive object the component stays unawakened. UpdateActive wakes it when the object
    // becomes active.
    if (!component->gameObject->activeInHierarchy) return;
    CallAwake(component);
    Enable(component);
}

void Lifecycle::ReplaceComponent(Component* old, Component* successor) {
    ComponentIndex::Remove(old);
    FreeLater(old);
    ComponentIndex::Add(successor);
    AwakeAndEnable(successor);
}

void Lifecycle::FreeLater(Object* dead) {
    dead->Die();
    destroyedObjects.push_back(dead);
}

// Works in rounds until no component waits. If the Start of A creates B, then A starts in the
// first round and B in the second, with nestedCopies one higher. WhenLoaded comes after all Starts
// of its round.
void Lifecycle::RunStarts() {
    int outerCopies = nestedCopies;
    for (; !startingComponents.empty(); ++nestedCopies) {  // a copy that is made in one round starts in the next
        auto batch = std::move(startingComponents);
        startingComponents.clear();
        SortByOrder(batch);
        List<Ref<Component>> listeners;
        for (auto* component : batch) {
            // A component that is switched off now drops out of the queue without a Start. Enable
            // queues it again later, because isStarted is still false.
            if (component->isStarted || !component->isActive || !component->IsAlive()) continue;
            component->isStarted = true;
            Run(component, "Start", [&] { component->Start(); });
            if (component->GetType().hooks & HookLoaded) listeners.push_back(component);
        }
        Call(listeners, "WhenLoaded", &Component::WhenLoaded);
    }
    nestedCopies = outerCopies;
}

List<Ref<Component>> Lifecycle::StartedWith(Hook hook) {
    List<Ref<Component>> started;
    for (auto* component : ComponentIndex::WithHook(hook))
        if (component->isStarted) started.push_back(component);
    return started;
}

void Lifecycle::TellLoaded() {
    // Collected before RunStarts, which calls WhenLoaded itself for those it starts. Collected
    // afterwards, the new ones would be told twice.
    auto listeners = StartedWith(HookLoaded);
    RunStarts();
    Call(listeners, "WhenLoaded", &Component::WhenLoaded);
}

void Lifecycle::TellPaused() { Call(StartedWith(HookPaused), "WhenPaused", &Component::WhenPaused); }
void Lifecycle::TellBeforeSave() { Call(StartedWith(HookSave), "BeforeSave", &Component::BeforeSave); }

void Lifecycle::LeaveOutVanishing() {
    for (auto& destruction : pendingDestructions)
        if (auto* object = As<GameObject>(destruction.object)) object->hideFlags |= GameObject::DontSave;
}

void Scene::TellLoaded() { Lifecycle::TellLoaded(); }
void Scene::TellPaused() { Lifecycle::TellPaused(); }
void Scene::TellBeforeSave() { Lifecycle::TellBeforeSave(); }

void Lifecycle::RunHook(Hook hook) {
    for (auto& list : hookLists) {
        if (list.hook != hook) continue;
        // A hook may enable components and so add a new order to the map. Its iterators and the
        // reference to this list stay valid through that, while the list's own elements may move
        // as it grows.
        for (auto& [order, components] : list.byOrder) {
            for (size_t i = 0; i < components.size(); ++i) {  // hooks may add some, which haven't started yet
                auto* component = components[i];
                if (component->isActive && component->isStarted)
                    Run(component, list.name, [&] { (component->*list.call)(); });
            }
        }
    }
}

void Lifecycle::DestroyLater(Object* object, float delay) {
    // Held as a Ref: if the object dies in another way before its time, the entry becomes null and
    // RunDestruction drops it.
    if (object && object->IsAlive()) pendingDestructions.push_back({object, Time::Now() + delay});
}

void Lifecycle::DestroyNow(Component* component) {
    if (!component->IsAlive() || component->isEnding) return;  // its hooks may call this again
    // Set before any hook, as it also makes Enable refuse the component from here on.
    component->isEnding = true;
    Disable(component);
    // A component that never woke gets no OnDestroy, so that hook can count on Awake having been
    // called.
    if (component->isAwake) {
        Run(component, "OnDestroy", [&] { component->OnDestroy(); });
        Run(component, "AfterDestroy", [&] { component->AfterDestroy(); });
    }
    Routines::StopAll(component);
    component->CancelAllAfter();
    // Comes after the hooks, so during OnDestroy the component is still listed on its object and
    // in the index.
    std::erase(component->gameObject->components, component);
    ComponentIndex::Remove(component);
    FreeLater(component);
}

bool Lifecycle::IsEnding(const Component* component) { return component->isEnding || component->gameObject->isEnding; }

// Takes an object apart from the bottom up: children from last to first, then components from last
// to first, then the Transform. With two children and components 0 to 2, the order is child 1,
// child 0, component 2, component 1, Transform. The Transform stays until the end because the loop
// and the hooks of the others still need it.
void Lifecycle::DestroyNow(GameObject* object) {
    if (!object->IsAlive() || object->isEnding) return;
    object->isEnding = true;
    object->SetActive(false);
    // Hooks may add children and components meanwhile. What still exists after DestroyNow is already being destroyed by
    // a caller of this function, which will finish that: here it is only taken out.
    while (object->transform->ChildCount() || object->components.size() > 1) {
        if (object->transform->ChildCount()) {
            auto* child = object->transform->Child(object->transform->ChildCount() - 1)->gameObject;
            DestroyNow(child);
            if (child->IsAlive() && child->transform->Parent() == object->transform)
                child->transform->SetParent(nullptr);
        } else {
            auto* component = object->components.back();
            DestroyNow(component);
            // Usually there is nothing left to erase. But for a component that is already ending,
            // DestroyNow returns at once, and without this line the loop would never finish.
            std::erase(object->components, component);
        }
    }
    object->transform->Detach();
    DestroyNow(object->transform);
    FreeLater(object);
}

void Lifecycle::RunDestruction() {
    // Hooks may schedule more destructions meanwhile. The index copes with a growing list, and new
    // entries that are already due are handled in the same pass.
    for (size_t i = 0; i < pendingDestructions.size(); ++i) {
        if (!Time::IsPast(pendingDestructions[i].time)) continue;
        // Taken out of the entry first, because the list may move its entries while hooks run. The
        // null left behind marks the entry for removal below.
        Ref<Object> object = std::exchange(pendingDestructions[i].object, nullptr);
        if (object) ::DestroyNow(object);
    }
    std::erase_if(pendingDestructions, [](auto& destruction) { return !destruction.object; });
    // Without any dead the sweep is skipped too, so components that were merely switched off keep
    // their entries until a frame in which something died.
    if (destroyedObjects.empty()) return;
    std::erase_if(startingComponents, [](auto* component) { return !component->IsAlive(); });
    for (auto& list : hookLists) {
        for (auto& [order, components] : list.byOrder)
            std::erase_if(components, [&](Component* component) {
                if (component->isActive) return false;
                // With the bit cleared, a later Enable enters the component again, now at the end
                // of its order.
                component->hookLists &= ~list.hook;
                return true;
            });
    }
    for (size_t i = 0; i < destroyedObjects.size(); ++i) delete destroyedObjects[i];
    destroyedObjects.clear();
}

void Lifecycle::Clear() {
    // Emptied first, so that RunDestruction destroys nothing further and just frees what is
    // already dead.
    pendingDestructions.clear();
    RunDestruction();
    startingComponents.clear();
}

void Destroy(Object* object, float delay) { Lifecycle::DestroyLater(object, delay); }

void DestroyNow(Object* object) {
    if (auto* gameObject = As<GameObject>(object)) {
        Lifecycle::DestroyNow(gameObject);
    } else if (auto* component = As<Component>(object)) {
        // A GameObject reads its Transform throughout its own destruction, so a Transform can't be
        // destroyed alone.
        if (As<Transform>(component))
            LogError("a Transform goes with its object: " + component->Describe());
        else
            Lifecycle::DestroyNow(component);
    }
}
