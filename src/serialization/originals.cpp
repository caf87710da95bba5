/*
 * Keeps what content gives to objects but saved rooms leave out, so that it can be given back
 * after loading. The constructor goes through the saved parts while their components are still
 * asleep, copies unsaved values into spare components and notes the references between objects. A
 * Target names a thing by origin, class and index instead of by pointer, so it can be found again
 * in another instance of the object. Templates are read later, when ComponentsOf first needs them.
 * RestoreLinks uses the noted references once the restored objects stand in their rooms.
 */
#include "serialization/originals.h"

#include "engine/scene/content.h"
#include "serialization/content_record.h"

using Fields = Originals::Fields;

Originals::Target Originals::Target::Of(Object* objectOrComponent, OriginMember originMember) {
    auto* component = As<Component>(objectOrComponent);
    auto* owner = component ? component->gameObject : As<GameObject>(objectOrComponent);
    if (!owner) return {};
    Target target{owner->*originMember};
    if (!component) return target;
    // The index is raised until In returns this very component: for the third of its class, In is
    // asked with 0, 1 and 2, and 2 stays. The loop relies on the owner listing the component.
    target.type = &component->GetType();
    while (target.In(owner) != component) ++target.indexInClass;
    return target;
}

// Null when the owner has too few components of exactly this class, for instance because one was
// removed.
Object* Originals::Target::In(GameObject* owner) const {
    if (!type) return owner;
    int skipsLeft = indexInClass;
    for (auto* component : owner->Components()) {
        if (&component->GetType() != type) continue;
        if (skipsLeft == 0) return component;
        --skipsLeft;
    }
    return nullptr;
}

// The values live in a spare component that belongs to no object, so the class must have a make
// function.
Originals::ContentComponent::ContentComponent(Component* component, OriginMember originMember, const Fields& keptFields)
    : target(Target::Of(component, originMember)), values(static_cast<Component*>(component->GetType().make())) {
    auto& components = component->gameObject->Components();
    indexInObject = size_t(std::find(components.begin(), components.end(), component) - components.begin());
    for (auto* field : keptFields) {
        void* value = field->In(values.get());
        // Copied first, because TakeTargets sets references to null: that must happen in the copy
        // and not in the component itself.
        field->value->copy(value, field->In(component));
        fields.emplace_back(field, TakeTargets(value, *field->value, originMember, target.object));
    }
    values->SetEnabled(component->Enabled());
}

Originals::Targets Originals::TakeTargets(void* value, const ValueType& type, OriginMember originMember,
                                          const Origin& owner) {
    Targets targets;
    EachReference(value, type, [&](void* reference, const ValueType& kind) {
        auto target = Target::Of(kind.get(reference), originMember);
        // For an owner in the scene, anything with an origin counts. For a template's part, only
        // things of the same template do, and other references stay in the value.
        bool isPart = target.object.file && (owner.IsInScene() || target.object.file == owner.file);
        // An empty target is added for a reference that stays, so that the list keeps step with
        // EachReference when the references are set again by index.
        targets.push_back(isPart ? target : Target());
        if (isPart) kind.set(reference, nullptr);
    });
    return targets;
}

Fields Originals::AllFields(const Type& type) {
    Fields fields;
    type.EachField([&](const Field& field) {
        if (field.value->copy) fields.push_back(&field);
    });
    return fields;
}

// The fields of a class that rooms don't save. For an unsaved class, these are all. For others, those that refer to an
// unsaved class, and those that only content sets.
static const Fields& UnsavedFields(const Type& type) {
    static std::unordered_map<const Type*, Fields> fieldsOfTypes;
    // The entry exists even if no field qualifies, so each class is examined once. References to
    // the map's values stay valid while it grows.
    auto [entry, isNew] = fieldsOfTypes.try_emplace(&type);
    if (isNew)
        type.EachField([&, &fields = entry->second](const Field& field) {
            bool isSetByContent = !field.saved && field.value->kind != Kind::Opaque && !type.Is(TypeOf<Transform>());
            if (field.value->copy && (!type.saved || ContentRecord::HasNothingToSave(field) || isSetByContent))
                fields.push_back(&field);
        });
    return entry->second;
}

Originals::Originals(const List<GameObject*>& savedParts) {
    for (auto& name : Content::NamesIn("templates", ".json")) templates[Origin::FileOfTemplate(name)] = name;
    for (auto* part : savedParts) {
        KeepComponentsBelow(part, &GameObject::sceneOrigin);
        KeepLinks(part);
    }
}

void Originals::KeepComponentsBelow(const GameObject* top, OriginMember originMember) {
    for (auto* component : top->AllWithin<Component>(Inactive::Include)) {
        if (component->IsAwake())
            throw std::logic_error(component->Describe() + " may have changed since content made it");
        auto& type = component->GetType();
        auto& fields = UnsavedFields(type);
        // A component of an unsaved class is kept even without fields, because it must itself be
        // added again. One of a saved class matters only for its unsaved fields.
        if (type.make && (!type.saved || !fields.empty()))
            components[component->gameObject->*originMember].emplace_back(component, originMember, fields);
    }
}

void Originals::KeepLinks(const GameObject* top) {
    for (auto* component : top->AllWithin<Component>(Inactive::Include)) {
        auto& type = component->GetType();
        if (!type.saved) continue;
        type.EachField([&](const Field& field) {
            auto& value = *field.value;
            if (!field.saved || value.kind != Kind::Reference || !value.type->saved) return;
            auto to = Target::Of(value.get(field.In(component)), &GameObject::sceneOrigin);
            auto& owner = component->gameObject->sceneOrigin;
            // References within one object are left out, as they can't be split between rooms.
            if (to.object.file && to.object != owner)
                links.insert({owner, {Target::Of(component, &GameObject::sceneOrigin), &field, to}});
        });
    }
}

GameObject* Originals::TemplateOf(Origin origin) const {
    auto name = templates.find(origin.file);
    return name == templates.end() ? nullptr : Content::Template(name->second);
}

const List<Originals::ContentComponent>& Originals::ComponentsOf(const GameObject& object) {
    for (auto origin : {object.sceneOrigin.Original(), object.templateOrigin}) {
        // The insertion succeeds only once for each file. Reading a template again would append
        // its components a second time.
        if (origin.file > 0 && readTemplates.insert(origin.file).second)
            if (auto* top = TemplateOf(origin)) KeepComponentsBelow(top, &GameObject::templateOrigin);
        // The first origin with an entry decides alone: what the scene holds for an object isn't
        // merged with its template's list.
        auto entry = components.find(origin);
        if (entry != components.end()) return entry->second;
    }
    static const List<ContentComponent> none;
    return none;
}

void Originals::RestoreLinks(const List<GameObject*>& restored) const {
    std::map<Origin, GameObject*> thingsAway;
    for (auto* object : restored) {
        // A thing is away when its root comes from another file: a chair of file 3 below a root of
        // file 5, for example.
        if (object->sceneOrigin.file != object->transform->Root()->gameObject->sceneOrigin.file)
            thingsAway[object->sceneOrigin] = object;
    }
    if (thingsAway.empty()) return;
    for (auto* object : restored) {
        bool isAway = thingsAway.contains(object->sceneOrigin);
        auto [first, last] = links.equal_range(object->sceneOrigin);
        for (auto& [origin, link] : std::ranges::subrange(first, last)) {
            auto* component = link.from.In(object);
            void* reference = component ? link.field->In(component) : nullptr;
            // A reference that already leads somewhere stays as it is.
            if (!reference || link.field->value->get(reference)) continue;
            auto entry = thingsAway.find(link.to.object);
            auto* target = entry == thingsAway.end() ? nullptr : entry->second;
            // An object at home only gets back references to things that are away. One that is
            // away itself may also refer to things at home, which are looked up in the scene.
            if (!target && isAway) target = Origin::Find(link.to.object);
            if (target) link.field->value->set(reference, link.to.In(target));
        }
    }
}
