#include "engine/machine/state_machine.h"

DESCRIBE(FsmStateAction);

void FsmStateAction::Send(const FsmEvent& event) const {
    if (!event.name.empty() && machine) machine->SendEvent(event.name);
}

GameObject* FsmStateAction::Owner(const FsmOwnerDefault& which) const {
    if (which.ownerOption == OwnerOption::UseOwner) return machine->gameObject;
    auto* held = Bound(which.gameObject);
    return held ? held->value.get() : nullptr;
}

NamedVariable* FsmStateAction::Bound(const FsmVar& setting) const {
    return setting.useVariable ? machine->fsm.variables.Find(setting.variableName) : nullptr;
}

bool FsmStateAction::Copy(const FsmVar& from, NamedVariable& to) const {
    if (from.useVariable) {
        auto* variable = Bound(from);
        return variable && to.Assign(*variable);
    }
    auto* type = to.RawType();
    if (!type) return to.Assign(const_cast<FsmArray&>(from.arrayValue));
    auto& four = from.vector4Value;
    switch (type->kind) {
        case Kind::Bool: *static_cast<bool*>(to.Raw()) = from.boolValue; return true;
        case Kind::Int32: *static_cast<int32_t*>(to.Raw()) = from.intValue; return true;
        case Kind::Single: *static_cast<float*>(to.Raw()) = from.floatValue; return true;
        case Kind::String: *static_cast<std::string*>(to.Raw()) = from.stringValue; return true;
        case Kind::Vector2: *static_cast<Vector2*>(to.Raw()) = {four.x, four.y}; return true;
        case Kind::Vector3: *static_cast<Vector3*>(to.Raw()) = {four.x, four.y, four.z}; return true;
        case Kind::Color: *static_cast<Color*>(to.Raw()) = {four.x, four.y, four.z, four.w}; return true;
        case Kind::Rect: *static_cast<Rect*>(to.Raw()) = {four.x, four.y, four.z, four.w}; return true;
        case Kind::Quaternion: *static_cast<Quaternion*>(to.Raw()) = {four.x, four.y, four.z, four.w}; return true;
        case Kind::Reference: return type->set(to.Raw(), from.objectReference);
        default: return false;
    }
}

// -------------------------------------------------------------------------------------------------------- properties

namespace {

// Finds a described field by its name, or by a path through records. type is null when there is none.
struct Place {
    Object* owner = nullptr;
    void* memory = nullptr;
    const ValueType* type = nullptr;

    Place(Object* object, std::string_view path) {
        if (!object) return;
        const Type* in = &object->GetType();
        void* at = object;
        for (;;) {
            size_t dot = path.find('.');
            auto* field = in->FindField(path.substr(0, dot));
            if (!field) return;
            at = field->In(at);
            if (dot == path.npos) {
                owner = object;
                memory = at;
                type = field->value;
                return;
            }
            if (field->value->kind != Kind::Record) return;
            in = field->value->type;
            path.remove_prefix(dot + 1);
        }
    }
};

}  // namespace

// Finds the property, and the variable for values of its type. The variable is null when one of them is missing.
static std::pair<Place, NamedVariable*> Resolve(const FsmStateAction& action, FsmProperty& p) {
    auto* target = action.Bound(p.TargetObject);
    Place place(target ? target->value.get() : nullptr, p.PropertyName);
    if (auto* object = target ? As<GameObject>(target->value) : nullptr)  // content can only name objects
        for (auto* component : object->Components())
            if (!place.type) place = {component, p.PropertyName};
    auto variable = [&]() -> NamedVariable* {
        switch (place.type ? place.type->kind : Kind::Opaque) {
            case Kind::Bool: return action.Bound(p.BoolParameter);
            case Kind::Single: return action.Bound(p.FloatParameter);
            case Kind::Int32: return action.Bound(p.IntParameter);
            case Kind::Enum: return place.type->size == sizeof(int32_t) ? action.Bound(p.EnumParameter) : nullptr;
            case Kind::String: return action.Bound(p.StringParameter);
            case Kind::Vector2: return action.Bound(p.Vector2Parameter);
            case Kind::Vector3: return action.Bound(p.Vector3Parameter);
            case Kind::Rect: return action.Bound(p.RectParamater);
            case Kind::Quaternion: return action.Bound(p.QuaternionParameter);
            case Kind::Color: return action.Bound(p.ColorParameter);
            case Kind::Reference: return action.Bound(p.ObjectParameter);
            default: return nullptr;
        }
    }();
    return {place, variable};
}

NamedVariable* FsmStateAction::Read(FsmProperty& property) const {
    auto [place, variable] = Resolve(*this, property);
    if (!variable) return nullptr;
    if (place.type->kind == Kind::Reference)
        variable->RawType()->set(variable->Raw(), place.type->get(place.memory));
    else
        place.type->copy(variable->Raw(), place.memory);
    return variable;
}

bool FsmStateAction::Write(FsmProperty& property) const {
    auto [place, variable] = Resolve(*this, property);
    if (!variable) return false;
    if (place.type->kind == Kind::Reference)
        place.type->set(place.memory, variable->RawType()->get(variable->Raw()));
    else
        place.type->copy(place.memory, variable->Raw());
    place.owner->OnFieldsRead();
    return true;
}
