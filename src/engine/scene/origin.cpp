#include "engine/scene/origin.h"

#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

Origin Origin::Below(std::string_view name) const {
    if (!file) return {};
    Origin child{file, int32_t(uint32_t(place) * 31 + uint32_t(Hash(name)))};
    return IsCopy() ? child.Copy() : child.Original();
}

namespace {

int32_t FileOfTemplate(std::string_view name) { return std::max(Hash(name) & INT32_MAX, 1); }

// An object, or one of its components.
struct Part {
    Origin object;
    const Type* type = nullptr;
    int index = 0;  // among the components of that class

    static Part Of(Object* target, Origin GameObject::*which) {
        auto* component = As<Component>(target);
        auto* owner = component ? component->gameObject : As<GameObject>(target);
        if (!owner) return {};
        Part part{owner->*which};
        if (!component) return part;
        part.type = &component->GetType();
        while (part.In(owner) != component) ++part.index;
        return part;
    }
    Object* In(GameObject* owner) const {
        if (!type) return owner;
        int before = index;
        for (auto* component : owner->Components())
            if (&component->GetType() == type && before-- == 0) return component;
        return nullptr;
    }
};

// A component as content gives it.
struct Original {
    Part part;
    size_t order;  // among all components of its object
    std::unique_ptr<Component> values;
    std::vector<Part> targets;  // of its references, one after another; without an object: no part of the same file
};

// A saved reference from one object to another, which is lost when one of them is saved in another room.
struct Link {
    Part from;
    const Field* field;
    Part to;
};
std::multimap<Origin, Link> links;

auto& originals = *new std::map<Origin, std::vector<Original>>;  // for ever: components may lean on static objects
std::unordered_map<int32_t, std::string> templates;              // which aren't among them yet
const AtReset forget([] { originals.clear(), templates.clear(), links.clear(); });

void Mark(GameObject* top, Origin GameObject::*which, int32_t file) {
    std::unordered_set<int32_t> taken;
    auto mark = [&](auto& self, GameObject* object, Origin place) -> void {
        while (!taken.insert(place.place).second) place.place = (place.place + 1) & INT32_MAX;
        object->*which = place;
        for (auto* child : object->transform->Children())
            self(self, child->gameObject, place.Below(child->gameObject->name));
    };
    mark(mark, top, {file});
}

// What rooms don't save of a class: all of it, or else the fields that refer to such a class or are content's alone.
const std::vector<const Field*>& UnsavedFields(const Type& type) {
    static std::unordered_map<const Type*, std::vector<const Field*>> known;
    auto [entry, isNew] = known.try_emplace(&type);
    if (isNew)
        type.EachField([&, &fields = entry->second](const Field& field) {
            auto& value = field.value->kind == Kind::List ? *field.value->element : *field.value;
            bool refersToUnsaved = value.kind == Kind::Reference && !value.type->saved;
            bool isContents = !field.saved && field.value->kind != Kind::Opaque && !type.Is(TypeOf<Transform>());
            if (field.value->copy && (!type.saved || refersToUnsaved || isContents)) fields.push_back(&field);
        });
    return entry->second;
}

void CopyUnsaved(const Component* from, Component* to) {
    for (auto* field : UnsavedFields(from->GetType())) field->value->copy(field->In(to), field->In(from));
    if (!from->GetType().saved) to->SetEnabled(from->Enabled());
}

template <class F>
void EachUnsavedReference(Component* component, F&& visit) {
    for (auto* field : UnsavedFields(component->GetType())) EachReference(field->In(component), *field->value, visit);
}

void RememberBelow(const GameObject* top, Origin GameObject::*which) {
    top->EachBelow<Component>(Inactive::Include, [&](Component* component) {
        auto& type = component->GetType();
        if (!type.make || (type.saved && UnsavedFields(type).empty())) return false;
        auto& all = component->gameObject->Components();
        Original original{Part::Of(component, which),
                          size_t(std::find(all.begin(), all.end(), component) - all.begin()),
                          std::unique_ptr<Component>(static_cast<Component*>(type.make())),
                          {}};
        auto& object = original.part.object;
        CopyUnsaved(component, original.values.get());
        EachUnsavedReference(original.values.get(), [&](void* reference, const ValueType& value) {
            auto target = Part::Of(value.get(reference), which);
            bool isPart = target.object.file && (object.IsInScene() || target.object.file == object.file);
            original.targets.push_back(isPart ? target : Part());
            if (isPart) value.set(reference, nullptr);
        });
        originals[object].push_back(std::move(original));
        return false;
    });
}

void RememberLinks(const GameObject* top) {
    top->EachBelow<Component>(Inactive::Include, [](Component* component) {
        auto& type = component->GetType();
        if (!type.saved) return false;
        type.EachField([&](const Field& field) {
            auto& value = *field.value;
            if (!field.saved || value.kind != Kind::Reference || !value.type->saved) return;
            auto to = Part::Of(value.get(field.In(component)), &GameObject::shipped);
            auto& owner = *component->gameObject;
            if (to.object.file && to.object != owner.shipped)
                links.insert({owner.shipped, {Part::Of(component, &GameObject::shipped), &field, to}});
        });
        return false;
    });
}

// Whoever stands in another room than its own, and those that it belongs to, find each other again.
void Relink(const std::vector<GameObject*>& restored) {
    std::map<Origin, GameObject*> away;
    for (auto* object : restored)
        if (object->shipped.file != object->transform->Root()->gameObject->shipped.file) away[object->shipped] = object;
    if (away.empty()) return;
    for (auto* object : restored) {
        bool isAway = away.contains(object->shipped);
        auto [first, last] = links.equal_range(object->shipped);
        for (auto& [origin, link] : std::ranges::subrange(first, last)) {
            auto* component = link.from.In(object);
            void* reference = component ? link.field->In(component) : nullptr;
            if (!reference || link.field->value->get(reference)) continue;
            auto known = away.find(link.to.object);
            auto* target = known != away.end() ? known->second : isAway ? Shipped::Find(link.to.object) : nullptr;
            if (target) link.field->value->set(reference, link.to.In(target));
        }
    }
}

const std::vector<Original>* OriginalsOf(const GameObject& object) {
    for (auto origin : {object.shipped.Original(), object.model}) {
        if (auto name = templates.extract(origin.file))
            if (auto* top = Content::Template(name.mapped())) RememberBelow(top, &GameObject::model);
        if (auto found = originals.find(origin); found != originals.end()) return &found->second;
    }
    return nullptr;
}

// Of several copies the one that is nearest; of a template's parts only that in the same copy of it.
GameObject* Nearest(const std::vector<GameObject*>& all, const GameObject* to, Origin origin) {
    for (auto* above = to->transform; above; above = above->Parent()) {
        if (!origin.IsInScene() && above->gameObject->model.file != origin.file) return nullptr;
        for (auto* object : all)
            if (object->transform->IsBelow(above)) return object;
    }
    return all.empty() ? nullptr : all.front();
}

}  // namespace

void Shipped::MarkTemplate(GameObject* top, std::string_view name) {
    Mark(top, &GameObject::model, FileOfTemplate(name));
}

void Shipped::Remember(const std::string& app, const std::vector<GameObject*>& savedParts) {
    std::unordered_set<int32_t> files;
    for (auto* root : Scene::Active()->roots) {
        int32_t file = Hash(app + "/" + root->gameObject->name) | INT32_MIN;
        while (!files.insert(file).second) file = (file + 1) | INT32_MIN;
        Mark(root->gameObject, &GameObject::shipped, file);
    }
    originals.clear();
    for (auto& name : Content::List("templates", ".json")) templates[FileOfTemplate(name)] = name;
    links.clear();
    for (auto* part : savedParts) RememberBelow(part, &GameObject::shipped), RememberLinks(part);
}

GameObject* Shipped::Find(Origin origin) {
    GameObject* found = nullptr;
    for (auto* root : Scene::Active()->roots)
        if (origin.IsInScene() && root->gameObject->shipped.file == origin.file)
            root->gameObject->EachBelow<Transform>(Inactive::Include, [&](auto* node) {
                return node->gameObject->shipped == origin && (found = node->gameObject);
            });
    return found;
}

void Shipped::GiveBack(const std::vector<GameObject*>& restored) {
    std::vector<std::pair<Component*, const Original*>> given;
    std::map<Origin, std::vector<GameObject*>> targets;
    for (auto* object : restored) {
        auto* all = OriginalsOf(*object);
        if (!all) continue;
        for (auto& original : *all) {
            auto* component = static_cast<Component*>(original.part.In(object));
            if (!component) {
                if (original.part.type->saved) continue;  // it was removed while playing
                component = object->Add(*original.part.type);
                auto last = object->components.end() - 1;
                std::rotate(std::min(object->components.begin() + original.order, last), last, last + 1);
            }
            CopyUnsaved(original.values.get(), component);
            given.emplace_back(component, &original);
            for (auto& target : original.targets) targets[target.object];
        }
    }
    for (auto* object : restored)
        for (auto origin : {object->shipped.Original(), object->model})
            if (auto wanted = targets.find(origin); origin.file && wanted != targets.end())
                wanted->second.push_back(object);
    Relink(restored);
    for (auto& [component, original] : given) {
        auto target = original->targets.begin();
        EachUnsavedReference(component, [&, component = component](void* reference, const ValueType& value) {
            auto& part = *target++;
            if (!part.object.file) return;
            auto* object = Nearest(targets[part.object], component->gameObject, part.object);
            if (!object) object = Find(part.object);
            if (object) value.set(reference, part.In(object));
        });
        Guarded(component, "OnFieldsRead", [component = component] { component->OnFieldsRead(); });
    }
}
