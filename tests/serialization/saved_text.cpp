/*
 * Writes a hierarchy as text, so that comparing two of them is comparing two strings. Object tells
 * a game object and its components, then calls itself for the children, while Fields and Value
 * take the fields apart by their kind. References to objects and components are told as paths,
 * because a copy lies at other addresses than its original.
 */
#include "serialization/saved_text.h"

#include "serialization/bytes.h"

namespace {

struct Teller {
    const GameObject* top;

    // The path of the object, from the root.
    std::string Place(Object* object) {
        if (!object) return "null";
        auto* component = As<Component>(object);
        auto* gameObject = component ? component->gameObject : As<GameObject>(object);
        if (!gameObject) return object->Describe();
        std::string place = object->GetType().name;
        // Climbs from the object towards the top and adds each sibling index on the way, so the
        // nearest comes first: child 0 of the top's child 1 ends in " 0 1". Outside the top's
        // hierarchy the climb goes on until there is no parent.
        for (auto* t = gameObject->transform; t && t->gameObject != top; t = t->Parent())
            place += " " + std::to_string(t->SiblingIndex());
        return place;
    }

    std::string Value(const void* value, const ValueType& type) {
        switch (type.kind) {
            case Kind::String: return '"' + *static_cast<const std::string*>(value) + '"';
            // The path is told without entering the object's fields, so references that run in a
            // circle come to an end.
            case Kind::Reference: return Place(type.get(value));
            case Kind::Record: return "{" + Fields(value, *type.type) + "}";
            case Kind::List: {
                std::string all = "[";
                for (size_t i = 0; i < type.count(value); ++i)
                    all += Value(type.at(const_cast<void*>(value), i), *type.element) + " ";
                return all + "]";
            }
            // These are the raw bytes, so floats must agree to the last bit.
            default: return Hex({static_cast<const uint8_t*>(value), type.size});
        }
    }

    std::string Fields(const void* owner, const Type& type) {
        std::string all;
        type.EachField([&](const Field& field) {
            if (field.saved) all += " " + field.name + "=" + Value(field.In(owner), *field.value);
        });
        return all;
    }

    std::string Object(const GameObject* object) {
        auto* t = object->transform;
        std::array<Vector3, 2> place{t->LocalPosition(), t->LocalScale()};
        auto turn = t->LocalRotation();
        std::string all = object->name + " " + object->tag + " " + std::to_string(object->Layer()) + " " +
                          std::to_string(object->hideFlags) + (object->isStatic ? " static" : "") +
                          (object->ActiveSelf() ? "" : " inactive") + " at " +
                          Hex({reinterpret_cast<uint8_t*>(&place), sizeof(place)}) +
                          Hex({reinterpret_cast<uint8_t*>(&turn), sizeof(turn)}) + "\n";
        for (auto* component : object->Components())
            all += "  " + component->GetType().name + (component->Enabled() ? "" : " disabled") +
                   Fields(component, component->GetType()) + "\n";
        for (auto* child : t->Children()) all += Object(child->gameObject);
        return all;
    }
};

}  // namespace

std::string SavedText(const GameObject* object) { return Teller{object}.Object(object); }
