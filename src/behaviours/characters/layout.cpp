/*
 * Puts one body part into its stored pose: the field names are followed from the body to a
 * component, whose local position, rotation and scale are then set. When the path leads nowhere,
 * nothing moves.
 */
#include "behaviours/characters/layout.h"

#include "core/objects/sprites.h"

DESCRIBE(ComponentData, path, localPosition, localRotation, localScale);

// Follows the field names of the path, from the owner to a component. null: the path is wrong.
static Component* FollowPath(const List<std::string>& path, void* owner, const Type* type) {
    for (auto& name : path) {
        auto* field = type ? type->FindField(name) : nullptr;
        if (!field) return nullptr;
        owner = field->In(owner);
        type = field->value->type;
        // A record lies inside its owner, so the walk just goes on. A path that ends at one gives
        // null.
        if (field->value->kind == Kind::Record) continue;
        auto* object = field->value->kind == Kind::Reference ? field->value->get(owner) : nullptr;
        if (!object || &name == &path.back()) return As<Component>(object);
        owner = object;
        type = &object->GetType();
    }
    return nullptr;
}

Component* ComponentData::PlacePart(Object& body) const {
    auto* part = FollowPath(path, &body, &body.GetType());
    if (!part) return nullptr;
    // The stored position leaves out the part's own offset: y 2 with offset 0.5 gives 2.5.
    auto moved = part->Get<KTOffset>();
    part->transform->SetLocalPosition(moved ? localPosition + moved->offset : localPosition);
    part->transform->SetLocalRotation(localRotation);
    part->transform->SetLocalScale(localScale);
    return part;
}
