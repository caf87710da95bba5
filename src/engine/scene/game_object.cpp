/*
 * Makes objects, changes their state, finds them, sends them messages and copies them. An object
 * begins asleep with its Transform already in place; waking it leaves to Lifecycle which hooks
 * run. A copy is made in the same way: first the whole tree, then the fields with their references
 * turned to the copy, and only then does it wake up. Hooks can run inside many of these calls and
 * change the lists, so the loops here use an index or a copy where that matters.
 */
#include "engine/scene/game_object.h"

#include <unordered_map>

#include "engine/scene/content.h"
#include "engine/scene/lifecycle.h"
#include "engine/scene/scene.h"

GameObject* GameObject::Create(std::string name, Transform* parent) {
    auto* object = CreateAsleep(std::move(name), parent);
    object->WakeUp();
    return object;
}

GameObject* GameObject::CreateAsleep(std::string name, Transform* parent) {
    if (parent && !parent->IsAlive()) throw NullReference("nothing can be put below an object that is gone");
    auto* object = new GameObject;
    object->name = std::move(name);
    object->isAsleep = true;
    // The scene comes from the parent, so that a tree stays within one scene. Scene and parent are
    // both set before the transform joins its siblings.
    object->scene = parent ? parent->gameObject->scene : Scene::Active();
    object->transform = new Transform;
    Lifecycle::AddComponent(object, object->transform);
    object->transform->parent = parent;
    object->transform->Siblings().push_back(object->transform);
    return object;
}

void GameObject::WakeUp(const List<GameObject*>& objects) {
    // All flags are cleared before the one call for the whole list. Otherwise hooks of the first
    // object would run while the later ones are still asleep.
    for (auto* object : objects) object->isAsleep = false;
    Lifecycle::UpdateActive(objects);
}

std::string GameObject::Path() const {
    auto parent = transform ? transform->Parent() : nullptr;
    return parent ? parent->gameObject->Path() + "/" + name : name;
}

void GameObject::SetLayer(int to) {
    if (to == layer) return;
    // Set before the hooks run, so that they read the new layer. Objects below this one keep
    // theirs.
    layer = to;
    for (size_t i = 0; i < components.size(); ++i)  // hooks may change the list
        RunGuarded(components[i], "OnLayerChanged", [&] { components[i]->OnLayerChanged(); });
}

void GameObject::SetActive(bool active) {
    if (active == activeSelf) return;
    activeSelf = active;
    Lifecycle::UpdateActive(this);
}

void GameObject::MoveToScene(Scene* to) {
    transform->SetParent(nullptr);
    if (to == scene) return;
    // The object leaves the roots of its old scene while it still belongs to it; only then do it
    // and all below it get the new one.
    transform->Detach();
    SetSceneOfAll(to);
    to->roots.push_back(transform);
    Lifecycle::UpdateActive(this);
}

void GameObject::SetSceneOfAll(Scene* to) {
    // AnyWithin serves as a plain loop here: returning false keeps it going to the last node.
    // Inactive ones are included, or switched-off parts would stay in the old scene.
    AnyWithin<Transform>(Inactive::Include, [&](auto* node) {
        node->gameObject->scene = to;
        return false;
    });
}

bool GameObject::IsTemplate() const { return scene == Scene::Templates(); }

Component* GameObject::Add(const Type& type) {
    if (!IsAlive()) throw NullReference("nothing can be added to an object that is gone");
    if (!type.make || !type.Is(TypeOf<Component>())) {
        LogError("can't add " + type.name + " to " + Path() + ": it isn't a component that can be made");
        return nullptr;
    }
    // Asking for the class that the transform has, or for a base of it, gives the present one. A
    // subclass goes on and takes its place further down.
    if (type.Is(TypeOf<Transform>()) && transform->GetType().Is(type)) return transform;  // there is only one
    // Needed components come first and bring along their own needs in turn. A subclass of a needed
    // one will do, because Get accepts it.
    for (auto* needed : type.neededComponents)
        if (!Get(*needed)) Add(*needed);
    auto* component = static_cast<Component*>(type.make());
    if (auto* newTransform = As<Transform>(component))
        transform->HandOverTo(newTransform);
    else
        Lifecycle::AddComponent(this, component);
    return component;
}

Maybe<Component> GameObject::Get(const Type& type) const {
    auto found = std::ranges::find_if(components, [&](auto* component) { return component->GetType().Is(type); });
    return found == components.end() ? nullptr : *found;
}

void GameObject::MoveLastComponentTo(size_t index) {
    auto last = components.end() - 1;
    // With A, B, C, D and index 1 the result is A, D, B, C: the others keep their order. An index
    // past the end changes nothing. The list must not be empty.
    std::rotate(std::min(components.begin() + long(index), last), last, components.end());
}

void GameObject::SendMessage(std::string_view method, const Argument& argument) {
    if (TrySendMessage(method, argument)) return;
    List<std::string> knownMethods;
    for (auto* component : components)
        for (auto* type = &component->GetType(); type; type = type->base)
            for (auto& described : type->methods) knownMethods.push_back(described.name);
    LogErrorOnce(Path() + " has no method " + std::string(method) + DidYouMean(method, knownMethods));
}

bool GameObject::TrySendMessage(std::string_view method, const Argument& argument) {
    bool isKnown = false;
    auto receivers = components;  // a copy, because the method may change the list
    for (auto* component : receivers) {
        // A method counts as known even if an earlier receiver has destroyed this component
        // meanwhile. It isn't called then, but SendMessage doesn't report it as missing either.
        auto* described = component->GetType().FindMethod(method);
        if (!described) continue;
        isKnown = true;
        if (component->IsAlive()) RunGuarded(component, method, [&] { described->call(component, argument); });
    }
    return isKnown;
}

Maybe<GameObject> GameObject::Find(std::string_view path) {
    size_t slash = path.find('/');
    auto name = path.substr(0, slash);
    List<Transform*> nodes;  // first the roots, then their children, and so on
    for (auto* root : detail::RootObjects()) nodes.push_back(root->transform);
    // The list grows while the loop goes through it, which gives the search by levels. For
    // "Table/Plate" each active "Table" at any depth is asked for its "Plate"; if one has none,
    // the search goes on to the next. An inactive node is left out with all below it.
    for (size_t i = 0; i < nodes.size(); ++i) {
        auto* node = nodes[i];
        if (!node->gameObject->activeInHierarchy) continue;
        if (node->gameObject->name == name) {
            auto target = slash == path.npos ? Ref(node) : node->FindChild(path.substr(slash + 1));
            if (target && target->gameObject->activeInHierarchy) return target->gameObject;
        }
        for (int child = 0; child < node->ChildCount(); ++child) nodes.push_back(node->Child(child));
    }
    return nullptr;
}

List<GameObject*> detail::RootObjects() {
    List<GameObject*> roots;
    for (auto* scene : Scene::Loaded())
        for (auto* root : scene->roots) roots.push_back(root->gameObject);
    return roots;
}

// ---- copying

namespace {

using Twins = std::unordered_map<const Object*, Object*>;

// Copies an object with all below it: first the objects and components, then their fields. Each original and its copy
// are twins.
struct Copier {
    List<std::pair<const Object*, Object*>> pairs;  // in the order of the hierarchy
    Twins twins;

    void Pair(const Object* from, Object* to) {
        pairs.push_back({from, to});
        twins[from] = to;
    }

    GameObject* CopyTree(const GameObject* from, GameObject* to) {
        Pair(from, to);
        to->tag = from->tag;
        to->hideFlags = from->hideFlags;
        to->isStatic = from->isStatic;
        to->SetLayer(from->Layer());
        to->sceneOrigin = from->sceneOrigin.Copy();
        to->templateOrigin = from->templateOrigin;
        for (auto* component : from->Components()) {
            // A plain Transform was already made with the copy. One of another class goes through
            // Add, which replaces it.
            bool isSameTransform =
                component == from->transform && component->GetType().name == to->transform->GetType().name;
            auto* twin = isSameTransform ? to->transform : FindOrAddTwin(component, to);
            // A class that can't be made has no twin, so references to such a component still lead
            // to the original.
            if (!twin) continue;
            Pair(component, twin);
            twin->SetEnabled(component->Enabled());
        }
        // Only after the components, because one of them may have replaced the copy's transform.
        to->transform->SetLocalPosition(from->transform->LocalPosition());
        to->transform->SetLocalRotation(from->transform->LocalRotation());
        to->transform->SetLocalScale(from->transform->LocalScale());
        // The children are created awake, but no hook runs in them as long as the root of the copy
        // is asleep.
        for (auto* child : from->transform->Children()) {
            if (child->gameObject != pairs.front().second)  // the copy may stand below the original
                CopyTree(child->gameObject, GameObject::Create(child->gameObject->name, to->transform));
        }
        to->SetActive(from->ActiveSelf());
        return to;
    }

    // The copy's component. It exists already when an earlier component needed it and brought it along.
    static Component* FindOrAddTwin(const Component* original, GameObject* copy) {
        auto& type = original->GetType();
        // Components of the same class are matched by their order. For the second of two, this
        // becomes 1: the search passes over the copy's first one and takes its second, or adds it
        // if there is none yet.
        int sameClassBefore = 0;
        for (auto* component : original->gameObject->Components()) {
            if (component == original) break;
            if (&component->GetType() == &type) ++sameClassBefore;
        }
        for (auto* component : copy->Components())
            if (&component->GetType() == &type && sameClassBefore-- == 0) return component;
        return copy->Add(type);
    }

    // Needs the finished tree, since a field may refer to a part that comes later in the
    // hierarchy.
    void CopyFields() {
        for (auto& [from, to] : pairs)
            from->GetType().EachField([&, from = from, to = to](const Field& field) {
                if (!field.value->copy) return;
                field.value->copy(field.In(to), field.In(from));
                // A lamp's reference to its own bulb now leads to the copied bulb. One to an
                // object outside the copied tree has no twin and stays.
                EachReference(field.In(to), *field.value, [&](void* reference, const ValueType& type) {
                    if (auto twin = twins.find(type.get(reference)); twin != twins.end())
                        type.set(reference, twin->second);  // the object was copied, too: refer to its copy
                });
            });
        // A loop of its own, so that each OnFieldsRead finds the fields of all other parts already
        // copied.
        for (auto& [from, to] : pairs) RunGuarded(to, "OnFieldsRead", [to = to] { to->OnFieldsRead(); });
    }
};

}  // namespace

GameObject* detail::CopyAsleep(const GameObject* original, Transform* parent) {
    if (!original) throw NullReference("there is nothing to copy");
    auto* copy = GameObject::CreateAsleep(original->name + "(Clone)", parent);
    Copier copier;
    copier.CopyTree(original, copy);
    copier.CopyFields();
    return copy;
}

namespace {

// Two templates that name each other, as an effect, would copy each other until the memory is full.
class NestedCopy {
  public:
    NestedCopy() {
        constexpr int kMost = 10;
        // Ten copies may be under way inside each other; the eleventh throws. It does so before
        // counting itself, because the destructor doesn't run after a constructor that throws.
        if (Lifecycle::nestedCopies >= kMost) throw std::runtime_error("copies make each other without an end");
        ++Lifecycle::nestedCopies;
    }
    ~NestedCopy() { --Lifecycle::nestedCopies; }
};

}  // namespace

GameObject* Instantiate(const GameObject* original, Transform* parent) {
    // Lives until the copy has woken up, since its hooks are what may make the next copy. Copies
    // made one after the other don't add up.
    const NestedCopy nested;
    auto* copy = detail::CopyAsleep(original, parent);
    if (original->IsTemplate()) ContentReader::FinishCopy(original, copy);
    copy->WakeUp();
    return copy;
}

GameObject* Instantiate(const GameObject* original, Vector3 position, Quaternion rotation, Transform* parent) {
    const NestedCopy nested;
    auto* copy = detail::CopyAsleep(original, parent);
    // The place is set while the copy is asleep, so that its first hooks already find it there.
    copy->transform->SetPosition(position);
    copy->transform->SetRotation(rotation);
    if (original->IsTemplate()) ContentReader::FinishCopy(original, copy);
    copy->WakeUp();
    return copy;
}
