#pragma once
#include <map>
#include <memory>
#include <span>

#include "engine/scene/content_record.h"

// What content gives of the objects that are saved: shared by origin.cpp and edits.cpp, which complete a restored town.
namespace originals {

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

extern std::map<Origin, std::vector<Original>>& all;
extern std::vector<GameObject*> savedParts;  // of the scene, until they are replaced

const AllGiven& AllFields(const Type& type);
// Takes the references to parts of the same file out of the value, and answers which they were.
std::vector<Part> TakeTargets(void* value, const ValueType& type, Origin GameObject::*which, const Origin& of);
Original& Keep(Component* component, Origin GameObject::*which, const AllGiven& fields);
GameObject* TemplateOf(Origin origin);

// ---- in edits.cpp
void GiveLacking(std::vector<Join>& joins, std::vector<Component*>& touched);
void KeepNewClasses(GameObject* templateTop);  // which the saved town doesn't know
void DropWhatLeaves();                         // for content no longer has it
// What content said of a component that it has put elsewhere since; null for any other.
const ContentRecord::Look* LookBefore(const GameObject& object, const Type& type, int index);
std::optional<uint16_t> ValueBefore(const ContentRecord::Look& look, const Field& field);
// The edited value for a field that play had changed; false when the played one stays.
bool TakeEdit(Component* component, const Field& field, const void* edited, std::span<const Part> targets);

}  // namespace originals
