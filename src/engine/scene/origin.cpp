#include "engine/scene/origin.h"

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "engine/scene/content.h"
#include "engine/scene/content_record.h"
#include "engine/scene/edits.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

namespace fs = std::filesystem;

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

// A field that comes from the content: always, or while the restored one is as content had it when that was saved.
constexpr int kAlways = -1;
struct Given {
    const Field* field;
    int known = kAlways;
};
using AllGiven = std::vector<Given>;

// A component as content gives it.
struct Original {
    Part part;
    size_t order;  // among all components of its object
    std::unique_ptr<Component> values;
    const AllGiven* fields;
    std::vector<Part> targets;  // of their references, one after another; without an object: no part of the same file
    bool isEdit = false, isNew = false;  // since the town was saved
};

// References of a restored component that wait until all that is restored is there.
struct Join {
    Ref<Component> component;
    const Field* field;
    std::span<const Part> targets;
};

// A saved reference from one object to another, which is lost when one of them is saved in another room.
struct Link {
    Part from;
    const Field* field;
    Part to;
};
std::multimap<Origin, Link> links;

auto& originals = *new std::map<Origin, std::vector<Original>>;  // for ever: components may lean on static objects
std::unordered_map<int32_t, std::string> templates;
std::unordered_set<int32_t> readTemplates;  // which are among them
const AtReset forget([] { originals.clear(), templates.clear(), readTemplates.clear(), links.clear(); });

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
const AllGiven& UnsavedFields(const Type& type) {
    static std::unordered_map<const Type*, AllGiven> known;
    auto [entry, isNew] = known.try_emplace(&type);
    if (isNew)
        type.EachField([&, &fields = entry->second](const Field& field) {
            auto& value = field.value->kind == Kind::List ? *field.value->element : *field.value;
            bool refersToUnsaved = value.kind == Kind::Reference && !value.type->saved;
            bool isContents = !field.saved && field.value->kind != Kind::Opaque && !type.Is(TypeOf<Transform>());
            if (field.value->copy && (!type.saved || refersToUnsaved || isContents)) fields.push_back({&field});
        });
    return entry->second;
}

const AllGiven& AllFields(const Type& type) {
    static std::unordered_map<const Type*, AllGiven> known;
    auto [entry, isNew] = known.try_emplace(&type);
    if (isNew)
        type.EachField([&](const Field& field) {
            if (field.value->copy) entry->second.push_back({&field});
        });
    return entry->second;
}

// Takes the references to parts of the same file out of the value, and answers which they were.
std::vector<Part> TakeTargets(void* value, const ValueType& type, Origin GameObject::*which, const Origin& of) {
    std::vector<Part> targets;
    EachReference(value, type, [&](void* reference, const ValueType& kind) {
        auto target = Part::Of(kind.get(reference), which);
        bool isPart = target.object.file && (of.IsInScene() || target.object.file == of.file);
        targets.push_back(isPart ? target : Part());
        if (isPart) kind.set(reference, nullptr);
    });
    return targets;
}

Original& Keep(Component* component, Origin GameObject::*which, const AllGiven& fields) {
    auto& type = component->GetType();
    auto& all = component->gameObject->Components();
    Original original{Part::Of(component, which),
                      size_t(std::find(all.begin(), all.end(), component) - all.begin()),
                      std::unique_ptr<Component>(static_cast<Component*>(type.make())),
                      &fields,
                      {}};
    auto& object = original.part.object;
    for (auto& [field, known] : fields) {
        void* value = field->In(original.values.get());
        field->value->copy(value, field->In(component));
        for (auto& target : TakeTargets(value, *field->value, which, object)) original.targets.push_back(target);
    }
    original.values->SetEnabled(component->Enabled());
    return originals[object].emplace_back(std::move(original));
}

void RememberBelow(const GameObject* top, Origin GameObject::*which) {
    top->EachBelow<Component>(Inactive::Include, [&](Component* component) {
        auto& type = component->GetType();
        if (type.make && (!type.saved || !UnsavedFields(type).empty())) Keep(component, which, UnsavedFields(type));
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

// ---------------------------------------------------------------------------------- what a saved component lacked

struct Lack {
    Ref<Component> component;
    const Field* field;
};
std::vector<Lack> lacking;
std::vector<Join> lackingJoins;
std::deque<std::vector<Part>> lackingTargets;

bool CopyLacking(const Lack& lack, GameObject* from, Origin GameObject::*which) {
    auto* component = lack.component.get();
    auto* source = component ? Part::Of(component, which).In(from) : nullptr;
    if (!source) return false;
    auto& type = *lack.field->value;
    void* value = lack.field->In(component);
    type.copy(value, lack.field->In(source));
    lackingTargets.push_back(TakeTargets(value, type, which, from->*which));
    lackingJoins.push_back({lack.component, lack.field, lackingTargets.back()});
    return true;
}

GameObject* TemplateOf(Origin origin) {
    auto name = templates.find(origin.file);
    return name == templates.end() ? nullptr : Content::Template(name->second);
}

void GiveLacking(std::vector<Join>& joins, std::vector<Component*>& touched) {
    for (auto& lack : std::exchange(lacking, {})) {
        auto model = lack.component ? lack.component->gameObject->model : Origin();
        if (auto* top = TemplateOf(model))
            top->EachBelow<Transform>(Inactive::Include, [&](auto* node) {
                return node->gameObject->model == model && CopyLacking(lack, node->gameObject, &GameObject::model);
            });
    }
    for (auto& join : std::exchange(lackingJoins, {}))
        if (join.component) joins.push_back(join), touched.push_back(join.component);
}

// ------------------------------------------------------------------------------------------- what was edited since

// An object as content places it.
struct Standing {
    Origin origin, model, parent;
    std::string name, tag;
    int layer, hideFlags;
    bool isStatic, isActive, isAlone = false;
    Vector3 position, scale;
    Quaternion rotation;

    explicit Standing(const GameObject& object)
        : origin(object.shipped),
          model(object.model),
          name(object.name),
          tag(object.tag),
          layer(object.Layer()),
          hideFlags(object.hideFlags),
          isStatic(object.isStatic),
          isActive(object.ActiveSelf()),
          position(object.transform->LocalPosition()),
          scale(object.transform->LocalScale()),
          rotation(object.transform->LocalRotation()) {
        if (auto* above = object.transform->Parent())
            parent = above->gameObject->shipped, isAlone = above->ChildCount() == 1;
    }
    void Place(GameObject* object) const {
        object->transform->SetLocalPosition(position);
        object->transform->SetLocalScale(scale);
        object->transform->SetLocalRotation(rotation);
    }
    void Set(GameObject* object) const {
        object->tag = tag, object->hideFlags = hideFlags, object->isStatic = isStatic;
        object->SetLayer(layer), object->SetActive(isActive);
    }
};

std::vector<GameObject*> parts;      // that are saved; until they are replaced
std::string record;                  // of this content
std::optional<ContentRecord> known;  // of the content that the town was saved with, while this one differs
std::unordered_map<int32_t, std::unordered_set<int32_t>> places;  // of all that this content has
std::vector<Standing> newcomers;                                  // parents first
std::map<Origin, Standing> replaced;
std::deque<AllGiven> edited;
std::vector<Ref<GameObject>> leaving;  // when nobody is compared with the saved content any more

void FindEdits(GameObject* object, bool isNew = false) {
    if (!object->IsSaved()) return;
    auto* entry = isNew ? nullptr : known->Find(*object);
    if (!entry)
        newcomers.emplace_back(*object);
    else if (entry->place != ContentRecord::PlaceOf(*object) || entry->state != ContentRecord::StateOf(*object))
        replaced.emplace(object->shipped, *object);
    for (auto* component : object->Components()) {
        auto& type = component->GetType();
        if (!type.saved || !type.make || &type == &TypeOf<Transform>()) continue;
        auto part = Part::Of(component, &GameObject::shipped);
        auto* look = entry ? known->Find(*entry, type, part.index) : nullptr;
        if (!look) {
            Keep(component, &GameObject::shipped, AllFields(type)).isNew = true;
            originals[object->shipped].back().isEdit = true;
            continue;
        }
        AllGiven fields;
        for (auto* field : ContentRecord::FieldsOf(type)) {
            auto value = known->Value(*look, *field);
            if (!value)
                fields.push_back({field});
            else if (*value != ContentRecord::NumberOf(field->In(component), *field->value))
                fields.push_back({field, *value});
        }
        if (fields.empty()) continue;
        edited.push_back(std::move(fields));
        Keep(component, &GameObject::shipped, edited.back()).isEdit = true;
    }
    for (auto* child : object->transform->Children()) FindEdits(child->gameObject, !entry);
}

void RememberTemplate(GameObject* top) {
    RememberBelow(top, &GameObject::model);
    if (!known) return;
    top->EachBelow<Component>(Inactive::Include, [&](Component* component) {
        auto& type = component->GetType();
        if (type.saved && type.make && !type.Is(TypeOf<Transform>()) && !known->HasClass(type))
            Keep(component, &GameObject::model, AllFields(type)).isNew = true;
        return false;
    });
}

// Below the same object as in the content.
bool IsAtHome(const GameObject& object) {
    auto* parent = object.transform->Parent();
    constexpr int kNamesakes = 20;
    int after = parent ? object.shipped.place - parent->gameObject->shipped.Below(object.name).place : 0;
    return after >= 0 && after < kNamesakes;
}

// Nobody has moved it away from where content had placed it.
bool IsInItsPlace(const GameObject& object, const ContentRecord::Entry& entry) {
    return IsAtHome(object) && entry.place == ContentRecord::PlaceOf(object);
}

// The content has no such object any more.
bool IsLost(const GameObject& object) {
    auto room = places.find(object.shipped.file);
    return room != places.end() && !object.shipped.IsCopy() && !room->second.contains(object.shipped.place);
}

// With all that belongs to it, and nothing that somebody has put there.
bool IsUntouched(const GameObject& lost) {
    auto* entry = known->Find(lost);
    return entry && IsInItsPlace(lost, *entry) && !lost.EachBelow<Transform>(Inactive::Include, [&](auto* node) {
        auto& part = *node->gameObject;
        return &part != &lost && part.shipped.IsInScene() && !(IsLost(part) && IsAtHome(part));
    });
}

void MoveOrigin(GameObject* object, Origin to) {
    for (auto* child : object->transform->Children())
        if (IsLost(*child->gameObject) && IsAtHome(*child->gameObject))
            MoveOrigin(child->gameObject, to.Below(child->gameObject->name));
    object->shipped = to;
}

const std::vector<Original>* OriginalsOf(const GameObject& object) {
    for (auto origin : {object.shipped.Original(), object.model}) {
        if (origin.file > 0 && readTemplates.insert(origin.file).second)
            if (auto* top = TemplateOf(origin)) RememberTemplate(top);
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
    parts = savedParts;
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
    std::vector<Component*> touched;
    std::vector<Join> joins;
    std::unordered_set<const Component*> added;
    auto give = [&](GameObject* object, const Original& original) {
        auto* component = static_cast<Component*>(original.part.In(object));
        auto& type = *original.part.type;
        if (!component) {
            if (type.saved && !original.isNew) return;  // it was removed while playing
            size_t before = object->components.size();
            component = object->Add(type);
            if (!component) return;
            for (size_t i = before; i < object->components.size(); ++i) added.insert(object->components[i]);
            added.insert(component);
            auto last = object->components.end() - 1;
            std::rotate(std::min(object->components.begin() + original.order, last), last, last + 1);
        } else if (original.isNew && !added.contains(component)) {
            return;
        }
        if (!type.saved || original.isNew) component->SetEnabled(original.values->Enabled());
        bool isTouched = !original.isEdit || original.isNew;
        std::span<const Part> targets = original.targets;
        for (auto& [field, known] : *original.fields) {
            auto *to = field->In(component), *from = field->In(original.values.get());
            size_t count = 0;
            EachReference(from, *field->value, [&](auto*, auto&) { ++count; });
            if (known == kAlways || known == ContentRecord::NumberOf(to, *field->value)) {
                isTouched = true;
                field->value->copy(to, from);
                if (count) joins.push_back({component, field, targets.first(count)});
            }
            targets = targets.subspan(count);
        }
        if (isTouched) touched.push_back(component);
    };
    for (auto* object : restored)
        if (auto* all = OriginalsOf(*object))
            for (auto& original : *all) give(object, original);
    GiveLacking(joins, touched);

    std::map<Origin, std::vector<GameObject*>> targets;
    for (auto& join : joins)
        for (auto& target : join.targets) targets[target.object];
    for (auto* object : restored)
        for (auto origin : {object->shipped.Original(), object->model})
            if (auto wanted = targets.find(origin); origin.file && wanted != targets.end())
                wanted->second.push_back(object);
    Relink(restored);
    for (auto& [component, field, parts] : joins) {
        auto target = parts.begin();
        EachReference(field->In(component.get()), *field->value, [&](void* reference, const ValueType& value) {
            auto& part = *target++;
            if (!part.object.file) return;
            auto* object = Nearest(targets[part.object], component->gameObject, part.object);
            if (!object) object = Find(part.object);
            if (object) value.set(reference, part.In(object));
        });
    }
    for (auto& object : std::exchange(leaving, {}))
        if (object) DestroyNow(object);
    for (auto* component : touched)
        Guarded(component, "OnFieldsRead", [component = component] { component->OnFieldsRead(); });
}

// -------------------------------------------------------------------------------------------------------------- edits

const std::string& Edits::Record() { return record; }

// Changes with any file of the content, and with the program, which has values of its own.
static std::string Version() {
    std::error_code error;
    auto sum = uint64_t(fs::last_write_time("/proc/self/exe", error).time_since_epoch().count());
    for (auto& root : Content::Roots())
        for (auto* folder : {"scenes", "templates", "data"})
            for (auto& file : fs::recursive_directory_iterator(root / folder, error)) {
                auto time = uint64_t(file.last_write_time(error).time_since_epoch().count());
                sum += uint64_t(std::hash<std::string>()(file.path())) * (time | 1);
            }
    return {reinterpret_cast<const char*>(&sum), sizeof(sum)};
}

void Edits::Find(const std::string& saved) {
    End();
    record.clear();
    auto version = Version();
    if (saved.starts_with(version)) return;
    ContentRecord current;
    for (auto* part : parts)
        part->EachBelow<Transform>(Inactive::Include, [&](auto* node) {
            auto& origin = node->gameObject->shipped;
            places[origin.file].insert(origin.place);
            return current.Add(*node->gameObject), false;
        });
    record = version + current.Bytes();
    auto compare = [&] {
        known = ContentRecord::Of(std::string_view(saved).substr(std::min(saved.size(), version.size())));
    };
    if (saved.empty() || !Guarded(nullptr, "reading what content was", compare)) return End();
    for (auto* part : parts)
        if (known->Find(*part)) FindEdits(part);  // or else it is a new room
}

void Edits::Bring(std::vector<GameObject*>& restored) {
    if (!known) return;
    const std::unordered_set<const GameObject*> all(restored.begin(), restored.end());
    std::multimap<std::string, GameObject*> lost;  // without their parts
    std::map<Origin, GameObject*> present;
    for (auto* object : restored) {
        auto* parent = object->transform->Parent();
        if (object->shipped.IsInScene() && !object->shipped.IsCopy()) present.emplace(object->shipped, object);
        if (parent && all.contains(parent->gameObject) && IsLost(*object) && !IsLost(*parent->gameObject))
            lost.emplace(object->name, object);
    }
    for (auto& [origin, standing] : replaced) {
        auto found = present.find(origin);
        auto* entry = found != present.end() ? known->Find(*found->second) : nullptr;
        if (!entry) continue;
        if (IsInItsPlace(*found->second, *entry)) standing.Place(found->second);
        if (entry->state == ContentRecord::StateOf(*found->second)) standing.Set(found->second);
    }
    std::erase_if(newcomers, [&](auto& newcomer) {
        auto above = present.find(newcomer.parent);
        if (above == present.end() || present.contains(newcomer.origin)) return false;
        auto* parent = above->second->transform;
        if (auto same = lost.find(newcomer.name); same != lost.end()) {  // content has it elsewhere now
            auto* object = same->second;
            lost.erase(same);
            if (IsUntouched(*object)) object->transform->SetParent(parent, false), newcomer.Place(object);
            MoveOrigin(object, newcomer.origin);
            object->template EachBelow<Transform>(Inactive::Include, [&](auto* node) {
                return present.emplace(node->gameObject->shipped, node->gameObject), false;
            });
            return true;
        }
        auto children = parent->Children();
        bool isTaken = newcomer.isAlone && std::any_of(children.begin(), children.end(), [](auto* child) {
                           return IsLost(*child->gameObject) && !IsUntouched(*child->gameObject);
                       });
        if (isTaken) return true;  // as by the shoes that somebody wears
        auto* object = GameObject::CreateAsleep(newcomer.name, parent);
        object->shipped = newcomer.origin, object->model = newcomer.model;
        newcomer.Place(object), newcomer.Set(object);
        restored.push_back(object);
        present[newcomer.origin] = object;
        return true;
    });
    for (auto& [name, object] : lost)
        if (IsUntouched(*object)) leaving.push_back(object);
    std::erase_if(restored, [](auto* object) {
        return std::any_of(leaving.begin(), leaving.end(),
                           [&](auto& top) { return object->transform->IsBelow(top->transform); });
    });
}

void Edits::End() {
    for (auto& [origin, all] : originals) std::erase_if(all, [](auto& original) { return original.isEdit; });
    newcomers.clear(), replaced.clear(), edited.clear();
    places.clear(), known.reset();
    lacking.clear(), lackingJoins.clear(), lackingTargets.clear();
}

void Edits::Lacks(Component* component, size_t offset) {
    component->GetType().EachField([&](const Field& field) {
        if (field.offset == offset) lacking.push_back({component, &field});
    });
}

void Edits::Complete(const GameObject* room) {
    if (lacking.empty() || !room) return;
    std::map<Origin, GameObject*> shipped;
    room->EachBelow<Transform>(Inactive::Include, [&](auto* node) {
        return shipped.emplace(node->gameObject->shipped, node->gameObject), false;
    });
    std::erase_if(lacking, [&](auto& lack) {
        auto found = lack.component ? shipped.find(lack.component->gameObject->shipped.Original()) : shipped.end();
        return found != shipped.end() && CopyLacking(lack, found->second, &GameObject::shipped);
    });
}
