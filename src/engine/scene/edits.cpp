#include "engine/scene/edits.h"

#include <deque>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "engine/scene/content.h"
#include "engine/scene/content_record.h"
#include "engine/scene/frame.h"
#include "engine/scene/originals.h"

namespace fs = std::filesystem;
using namespace originals;

namespace {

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

std::string record;                  // of this content
std::optional<ContentRecord> known;  // of the content that the town was saved with, while this one differs
std::unordered_map<int32_t, std::unordered_set<int32_t>> places;  // of all that this content has
std::vector<Standing> newcomers;                                  // parents first
std::map<Origin, Standing> replaced;
std::map<Origin, std::vector<const Type*>> bared;     // the classes of those that have fewer components now
std::map<Origin, const ContentRecord::Entry*> moved;  // what content said of them where it had them before
std::vector<Standing> remade;  // things that may be made of another template now, each before its parts
std::deque<AllGiven> edited;
std::vector<Ref<GameObject>> leaving;  // when nobody is compared with the saved content any more

// The fields for which content says something else now, with what it said.
AllGiven EditedFields(const Component& component, const ContentRecord::Look& look) {
    AllGiven fields;
    for (auto* field : ContentRecord::FieldsOf(component.GetType())) {
        auto value = known->Value(look, *field);
        if (!value)
            fields.push_back({field});
        else if (*value != ContentRecord::NumberOf(field->In(&component), *field->value))
            fields.push_back({field, *value});
    }
    return fields;
}

// What is new or different in an object's components; keepsAll: and all the rest. True when there is any.
bool FindInComponents(GameObject* object, const ContentRecord::Entry* entry, bool keepsAll) {
    bool isEdited = false;
    std::vector<const Type*> classes;  // that it had before
    for (auto* component : object->Components()) {
        auto& type = component->GetType();
        if (!type.saved || !type.make || &type == &TypeOf<Transform>()) continue;
        auto* look = entry ? known->Find(*entry, type, Part::Of(component, &GameObject::shipped).index) : nullptr;
        if (!look || keepsAll) {
            Keep(component, &GameObject::shipped, AllFields(type)).isNew = true;
            all[object->shipped].back().isEdit = true;
        }
        isEdited |= !look;
        if (!look) continue;
        classes.push_back(&type);
        auto fields = EditedFields(*component, *look);
        if (fields.empty()) continue;
        isEdited = true;
        edited.push_back(std::move(fields));
        Keep(component, &GameObject::shipped, edited.back()).isEdit = true;
    }
    if (entry && classes.size() < entry->looks.size()) bared.emplace(object->shipped, std::move(classes));
    return isEdited;
}

void FindEdits(GameObject* object, bool isNew = false, int32_t newTemplate = 0) {
    if (!object->IsSaved()) return;
    auto* entry = isNew ? nullptr : known->Find(*object);
    if (!entry)
        newcomers.emplace_back(*object);
    else if (entry->place != ContentRecord::PlaceOf(*object) || entry->state != ContentRecord::StateOf(*object))
        replaced.emplace(object->shipped, *object);
    // The record knows the parts of a template, but not who is made of it.
    bool isPart = entry && object->model.place && object->model.file == newTemplate;
    if (isPart) remade.emplace_back(*object);
    bool isEdited = FindInComponents(object, entry, isPart);
    if (entry && object->model.file && !object->model.place) {
        newTemplate = isEdited ? object->model.file : 0;
        if (isEdited) remade.emplace_back(*object);
    }
    for (auto* child : object->transform->Children()) FindEdits(child->gameObject, !entry, newTemplate);
}

// Nobody has moved it away from where content had placed it.
bool IsInItsPlace(const GameObject& object, const ContentRecord::Entry& entry) {
    return Edits::IsAtHome(object) && entry.place == ContentRecord::PlaceOf(object);
}

// To where content has it now, and as it has it there, but for what play has changed.
void Follow(GameObject* object, const Standing& standing) {
    auto* entry = known->Find(*object);
    if (!entry) return;
    if (IsInItsPlace(*object, *entry)) standing.Place(object);
    if (entry->state == ContentRecord::StateOf(*object)) standing.Set(object);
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
        return &part != &lost && part.shipped.IsInScene() && !(IsLost(part) && Edits::IsAtHome(part));
    });
}

bool IsAsKnown(Component* component, const ContentRecord::Look& look) {
    auto& fields = ContentRecord::FieldsOf(component->GetType());
    return std::all_of(fields.begin(), fields.end(), [&](auto* field) {
        auto value = known->Value(look, *field);
        return !value || *value == ContentRecord::NumberOf(field->In(component), *field->value);
    });
}

// How the edited ones of a type come in; null: they replace the played ones.
std::map<const Type*, void (*)(void*, void*)>& Merges() {
    static std::map<const Type*, void (*)(void*, void*)> merges;
    return merges;
}

// Takes the components that content gave it, but for one of each of these classes; keepsPlayed: and but for what play
// has changed.
void Bare(GameObject* object, std::vector<const Type*> classes, bool keepsPlayed) {
    auto* entry = known->Find(*object);
    std::map<const Type*, int> count;
    for (auto* component : std::vector(object->Components())) {
        auto* type = &component->GetType();
        if (!type->saved || type == &TypeOf<Transform>()) continue;
        auto still = std::find(classes.begin(), classes.end(), type);
        auto* look = entry ? known->Find(*entry, *type, count[type]++) : nullptr;
        if (still != classes.end())
            classes.erase(still);
        else if (look && (!keepsPlayed || Merges().contains(type) || IsAsKnown(component, *look)))
            DestroyNow(component);
    }
}

void MoveOrigin(GameObject* object, Origin to) {
    for (auto* child : object->transform->Children())
        if (IsLost(*child->gameObject) && Edits::IsAtHome(*child->gameObject))
            MoveOrigin(child->gameObject, to.Below(child->gameObject->name));
    if (auto* entry = known->Find(*object)) moved[to] = entry;
    object->shipped = to;
}
const AtReset forgetEdits([] { Edits::End(); });

// All that is restored at once.
class Batch {
  public:
    explicit Batch(std::vector<GameObject*>& restored) : restored(restored) {
        const std::unordered_set<const GameObject*> all(restored.begin(), restored.end());
        for (auto* object : restored) {
            auto* parent = object->transform->Parent();
            if (object->shipped.IsInScene() && !object->shipped.IsCopy()) present.emplace(object->shipped, object);
            if (parent && all.contains(parent->gameObject) && IsLost(*object) && !IsLost(*parent->gameObject))
                lost.emplace(object->name, object);
        }
    }

    // Where content has other places and settings for something now.
    void PutElsewhere() const {
        for (auto& [origin, standing] : replaced)
            if (auto* object = Find(origin)) Follow(object, standing);
    }

    void TakeComponents() const {
        for (auto& [origin, classes] : bared)
            if (auto* object = Find(origin)) Bare(object, classes, false);
    }

    // Things that are made of another template now. Parts that only this one has are newcomers.
    void MakeOfOthers() const {
        std::set<Origin> others;
        for (auto& thing : remade) {
            auto* object = Find(thing.origin);
            bool isPart = thing.model.place;
            if (isPart ? !others.contains(thing.parent) : !object || object->model == thing.model) continue;
            others.insert(thing.origin);
            if (!object) {
                newcomers.push_back(thing);
                continue;
            }
            if (isPart) Follow(object, thing), Bare(object, {}, true);  // known by the template it was made of
            object->model = thing.model;
        }
    }

    // False while what it belongs to isn't restored yet, and when it is there already.
    bool TakeIn(const Standing& newcomer) {
        auto* above = Find(newcomer.parent);
        if (!above || present.contains(newcomer.origin)) return false;
        if (HasMoved(newcomer, above->transform)) return true;
        auto children = above->transform->Children();
        bool isTaken = newcomer.isAlone && std::any_of(children.begin(), children.end(), [](auto* child) {
                           return IsLost(*child->gameObject) && !IsUntouched(*child->gameObject);
                       });
        if (isTaken) return true;  // as by the shoes that somebody wears
        auto* object = GameObject::CreateAsleep(newcomer.name, above->transform);
        object->shipped = newcomer.origin, object->model = newcomer.model;
        newcomer.Place(object), newcomer.Set(object);
        restored.push_back(object);
        present[newcomer.origin] = object;
        return true;
    }

    // What content no longer has, and nobody has touched.
    void LetGo() const {
        for (auto& [name, object] : lost)
            if (IsUntouched(*object)) leaving.push_back(object);
        std::erase_if(restored, [](auto* object) {
            return std::any_of(leaving.begin(), leaving.end(),
                               [&](auto& top) { return object->transform->IsBelow(top->transform); });
        });
    }

  private:
    GameObject* Find(const Origin& origin) const {
        auto found = present.find(origin);
        return found == present.end() ? nullptr : found->second;
    }

    // Whether it is no newcomer, but one of the lost, which content has there now.
    bool HasMoved(const Standing& newcomer, Transform* parent) {
        auto [first, last] = lost.equal_range(newcomer.name);
        auto same = std::find_if(first, last, [&](auto& each) { return each.second->model == newcomer.model; });
        if (same == last) return false;
        auto* object = same->second;
        lost.erase(same);
        if (IsUntouched(*object)) object->transform->SetParent(parent, false), newcomer.Place(object);
        MoveOrigin(object, newcomer.origin);
        object->EachBelow<Transform>(Inactive::Include, [&](auto* node) {
            return present.emplace(node->gameObject->shipped, node->gameObject), false;
        });
        return true;
    }

    std::vector<GameObject*>& restored;
    std::map<Origin, GameObject*> present;
    std::multimap<std::string, GameObject*> lost;  // that content no longer has there, without their parts
};

}  // namespace

void originals::GiveLacking(std::vector<Join>& joins, std::vector<Component*>& touched) {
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

void originals::KeepNewClasses(GameObject* top) {
    if (!known) return;
    top->EachBelow<Component>(Inactive::Include, [&](Component* component) {
        auto& type = component->GetType();
        if (type.saved && type.make && !type.Is(TypeOf<Transform>()) && !known->HasClass(type))
            Keep(component, &GameObject::model, AllFields(type)).isNew = true;
        return false;
    });
}

void originals::DropWhatLeaves() {
    for (auto& object : std::exchange(leaving, {}))
        if (object) DestroyNow(object);
}

// Content alone says where these lead: references that find their objects again after a restart. Lists of others may
// be piles and queues.
static bool IsWiring(const ValueType& value) {
    if (value.kind == Kind::List) return IsWiring(*value.element);
    if (value.kind != Kind::Record) return false;
    if (auto merge = Merges().find(value.type); merge != Merges().end()) return !merge->second;
    bool isWiring = false;
    value.type->EachField(
        [&](const Field& field) { isWiring |= field.value->kind == Kind::Record && IsWiring(*field.value); });
    return isWiring;
}

void Edits::Merge(const Type& record, void (*keep)(void* edited, void* played)) { Merges()[&record] = keep; }
void Edits::Replace(const Type& recordOrComponent) { Merges()[&recordOrComponent] = nullptr; }

const ContentRecord::Look* originals::LookBefore(const GameObject& object, const Type& type, int index) {
    auto found = moved.find(object.shipped);
    return known && found != moved.end() ? known->Find(*found->second, type, index) : nullptr;
}

std::optional<uint16_t> originals::ValueBefore(const ContentRecord::Look& look, const Field& field) {
    return known->Value(look, field);
}

bool originals::TakeEdit(Component* component, const Field& field, const void* edited, std::span<const Part> targets) {
    auto& value = *field.value;
    void* played = field.In(component);
    bool isContents = Merges().contains(&component->GetType()) && Edits::IsAtHome(*component->gameObject);
    if (isContents) return value.copy(played, edited), true;
    bool isWired = std::any_of(targets.begin(), targets.end(), [](auto& target) { return target.object.file; });
    bool isBroken = false;  // what it led to is gone
    if (value.kind == Kind::Reference || (value.kind == Kind::List && value.element->kind == Kind::Reference))
        EachReference(played, value, [&](void* each, const ValueType& kind) { isBroken |= !kind.get(each); });
    if (isWired && (isBroken || IsWiring(value))) return value.copy(played, edited), true;
    auto merge = value.kind == Kind::Record ? Merges().find(value.type) : Merges().end();
    if (merge == Merges().end() || !merge->second) return false;
    std::unique_ptr<Component> before(static_cast<Component*>(component->GetType().make()));
    value.copy(field.In(before.get()), played);
    value.copy(played, edited);
    merge->second(played, field.In(before.get()));
    return true;
}

const std::string& Edits::Record() { return record; }

// The program has values of its own.
std::string Edits::Version() {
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
    for (auto* part : savedParts)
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
    for (auto* part : savedParts)
        if (known->Find(*part)) FindEdits(part);  // or else it is a new room
}

void Edits::Bring(std::vector<GameObject*>& restored) {
    if (!known) return;
    Batch batch(restored);
    batch.PutElsewhere();
    batch.TakeComponents();
    batch.MakeOfOthers();
    std::erase_if(newcomers, [&](auto& newcomer) { return batch.TakeIn(newcomer); });
    batch.LetGo();
}

bool Edits::HasTakenOut(const GameObject& object) { return known && IsLost(object); }

bool Edits::IsAtHome(const GameObject& object) {
    auto* parent = object.transform->Parent();
    return !parent || IsHomeOf(object, *parent->gameObject);
}

bool Edits::IsHomeOf(const GameObject& object, const GameObject& parent) {
    constexpr int kNamesakes = 20;
    const int64_t after = int64_t(object.shipped.place) - parent.shipped.Below(object.name).place;
    return object.shipped.file == parent.shipped.file && after >= 0 && after < kNamesakes;
}

void Edits::End() {
    for (auto& [origin, all] : originals::all) std::erase_if(all, [](auto& original) { return original.isEdit; });
    newcomers.clear(), replaced.clear(), bared.clear(), remade.clear(), edited.clear(), moved.clear();
    places.clear(), known.reset();
    lacking.clear(), lackingJoins.clear(), lackingTargets.clear();
}

void Edits::Lacks(Component* component, size_t offset) {
    component->GetType().EachField([&](const Field& field) {
        if (field.offset == offset) lacking.push_back({component, &field});
    });
}

void Edits::Complete(GameObject* room) {
    if (lacking.empty() || !room) return;
    room->SetActive(true);  // some values are filled in when it wakes up
    std::map<Origin, GameObject*> shipped;
    room->EachBelow<Transform>(Inactive::Include, [&](auto* node) {
        return shipped.emplace(node->gameObject->shipped, node->gameObject), false;
    });
    std::erase_if(lacking, [&](auto& lack) {
        auto found = lack.component ? shipped.find(lack.component->gameObject->shipped.Original()) : shipped.end();
        return found != shipped.end() && CopyLacking(lack, found->second, &GameObject::shipped);
    });
}
