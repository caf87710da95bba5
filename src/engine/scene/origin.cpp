#include "engine/scene/origin.h"

#include <map>
#include <unordered_map>
#include <unordered_set>

#include "engine/scene/content.h"
#include "engine/scene/content_record.h"
#include "engine/scene/edits.h"
#include "engine/scene/frame.h"
#include "engine/scene/originals.h"
#include "engine/scene/scene.h"

Origin Origin::Below(std::string_view name) const {
    if (!file) return {};
    Origin child{file, int32_t(uint32_t(place) * 31 + uint32_t(Hash(name)))};
    return IsCopy() ? child.Copy() : child.Original();
}

// For ever: components may lean on static objects.
std::map<Origin, std::vector<originals::Original>>& originals::all = *new std::map<Origin, std::vector<Original>>;
std::vector<GameObject*> originals::savedParts;

using namespace originals;

namespace {

int32_t FileOfTemplate(std::string_view name) { return std::max(Hash(name) & INT32_MAX, 1); }

// A saved reference from one object to another, which is lost when one of them is saved in another room.
struct Link {
    Part from;
    const Field* field;
    Part to;
};
std::multimap<Origin, Link> links;

std::unordered_map<int32_t, std::string> templates;
std::unordered_set<int32_t> readTemplates;  // which are among them
const AtReset forgetOrigins([] { all.clear(), templates.clear(), readTemplates.clear(), links.clear(); });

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
            bool isContents = !field.saved && field.value->kind != Kind::Opaque && !type.Is(TypeOf<Transform>());
            if (field.value->copy && (!type.saved || ContentRecord::RefersToUnsaved(field) || isContents))
                fields.push_back({&field});
        });
    return entry->second;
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
}  // namespace

const AllGiven& originals::AllFields(const Type& type) {
    static std::unordered_map<const Type*, AllGiven> known;
    auto [entry, isNew] = known.try_emplace(&type);
    if (isNew)
        type.EachField([&](const Field& field) {
            if (field.value->copy) entry->second.push_back({&field});
        });
    return entry->second;
}

std::vector<Part> originals::TakeTargets(void* value, const ValueType& type, Origin GameObject::*which,
                                         const Origin& of) {
    std::vector<Part> targets;
    EachReference(value, type, [&](void* reference, const ValueType& kind) {
        auto target = Part::Of(kind.get(reference), which);
        bool isPart = target.object.file && (of.IsInScene() || target.object.file == of.file);
        targets.push_back(isPart ? target : Part());
        if (isPart) kind.set(reference, nullptr);
    });
    return targets;
}

Original& originals::Keep(Component* component, Origin GameObject::*which, const AllGiven& fields) {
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
    return originals::all[object].emplace_back(std::move(original));
}

GameObject* originals::TemplateOf(Origin origin) {
    auto name = templates.find(origin.file);
    return name == templates.end() ? nullptr : Content::Template(name->second);
}

namespace {

const std::vector<Original>* OriginalsOf(const GameObject& object) {
    for (auto origin : {object.shipped.Original(), object.model}) {
        if (origin.file > 0 && readTemplates.insert(origin.file).second)
            if (auto* top = TemplateOf(origin)) RememberBelow(top, &GameObject::model), KeepNewClasses(top);
        if (auto found = all.find(origin); found != all.end()) return &found->second;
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
    Edits::End();
    all.clear();
    for (auto& name : Content::List("templates", ".json")) templates[FileOfTemplate(name)] = name;
    links.clear();
    originals::savedParts = savedParts;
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

// References that were given back lead to what was restored, or else to what else there is.
static void JoinAgain(const std::vector<GameObject*>& restored, const std::vector<Join>& joins) {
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
            if (!object) object = Shipped::Find(part.object);
            if (object) value.set(reference, part.In(object));
        });
    }
}

// Sets those fields that still come from the content; before: what that said of them where it had the component before.
// False when there are none.
static bool GiveFields(Component* component, const Original& original, const ContentRecord::Look* before,
                       std::vector<Join>& joins) {
    bool hasGiven = false;
    std::span<const Part> targets = original.targets;
    for (auto& [field, known] : *original.fields) {
        auto *to = field->In(component), *from = field->In(original.values.get());
        size_t count = 0;
        EachReference(from, *field->value, [&](auto*, auto&) { ++count; });
        std::optional<int> wasKnown = known;
        if (before) wasKnown = ValueBefore(*before, *field);
        bool isAsKnown = wasKnown && (wasKnown == kAlways || wasKnown == ContentRecord::NumberOf(to, *field->value));
        if (isAsKnown) field->value->copy(to, from);
        if (isAsKnown || (!before && TakeEdit(component, *field, from, targets.first(count)))) {
            hasGiven = true;
            if (count) joins.push_back({component, field, targets.first(count)});
        }
        targets = targets.subspan(count);
    }
    return hasGiven;
}

void Shipped::GiveBack(const std::vector<GameObject*>& restored) {
    std::vector<Component*> touched;
    std::vector<Join> joins;
    std::unordered_set<const Component*> added;
    auto add = [&](GameObject* object, const Original& original) {
        auto& all = object->components;
        size_t before = all.size();
        auto* component = object->Add(*original.part.type);
        if (!component) return component;
        added.insert(all.begin() + before, all.end());  // with its companions
        added.insert(component);
        auto last = all.end() - 1;
        std::rotate(std::min(all.begin() + original.order, last), last, last + 1);
        return component;
    };
    auto give = [&](GameObject* object, const Original& original) {
        auto* component = static_cast<Component*>(original.part.In(object));
        auto& type = *original.part.type;
        const ContentRecord::Look* before = nullptr;
        if (!component) {
            if (type.saved && !original.isNew) return;  // it was removed while playing
            component = add(object, original);
            if (!component) return;
        } else if (original.isNew && !added.contains(component)) {
            before = LookBefore(*object, type, original.part.index);
            if (!before) return;
        }
        if (!type.saved || (original.isNew && !before)) component->SetEnabled(original.values->Enabled());
        bool hasGiven = GiveFields(component, original, before, joins);
        if (hasGiven || !original.isEdit || original.isNew) touched.push_back(component);
    };
    for (auto* object : restored)
        if (auto* all = OriginalsOf(*object))
            for (auto& original : *all) give(object, original);
    GiveLacking(joins, touched);
    JoinAgain(restored, joins);
    DropWhatLeaves();
    for (auto* component : touched)
        Guarded(component, "OnFieldsRead", [component = component] { component->OnFieldsRead(); });
}
