/*
 * Gives the actions of state machines their shared helpers: they send events, turn settings into
 * objects or variables, copy values and swap properties. A setting either carries a constant or
 * names a variable, and the name is looked up in the variables of the action's machine, so an
 * action needs its machine before it runs. SwapProperties looks for described fields first, by way
 * of FindField and FoundField, and turns to animated properties when neither side has such a
 * field. After a swap of fields it also updates the variables that the settings name, and tells
 * the owners of the fields.
 */
#include "engine/animate/property.h"
#include "engine/machine/state_machine.h"

DESCRIBE(FsmStateAction);

// An event without a name is a setting left empty, so it is dropped here and callers needn't
// check.
void FsmStateAction::Send(const FsmEvent& event) const {
    if (!event.name.empty() && machine) machine->SendEvent(event.name);
}

// Null when no object can be found, which callers must check. With UseOwner the machine must
// already be set.
GameObject* FsmStateAction::Owner(const FsmOwnerDefault& which) const {
    if (which.ownerOption == OwnerOption::UseOwner) return machine->gameObject;
    // A variable that is found decides the result, even when its value is null: the search below
    // isn't tried then.
    if (auto* held = VariableOf(which.gameObject)) return held->value;
    auto* other = machine->fsm.variables.Find<FsmObject>(which.gameObject.name);  // it may hold a component
    auto* component = other ? As<Component>(other->value) : nullptr;
    return component ? component->gameObject : nullptr;
}

// Null both for a constant and for a name that the machine doesn't have. Callers that must tell
// these apart look at useVariable.
NamedVariable* FsmStateAction::VariableOf(const FsmVar& setting) const {
    return setting.useVariable ? machine->fsm.variables.Find(setting.variableName) : nullptr;
}

// Puts a setting into a variable and returns false when it doesn't fit. For a constant, the kind
// of the target picks the member that is read, and from.type isn't looked at: an Int32 target
// takes intValue.
bool FsmStateAction::Copy(const FsmVar& from, NamedVariable& to) const {
    if (from.useVariable) {
        auto* variable = VariableOf(from);
        return variable && to.Assign(*variable);
    }
    auto* type = to.RawType();
    // A variable without a raw type can't be written through Raw, so it is offered the array
    // constant, and Assign decides whether that fits.
    if (!type) return to.Assign(const_cast<FsmArray&>(from.arrayValue));
    // Holds the constant for every kind with two to four numbers. From (3, 4, 5, 6) a Vector2
    // takes 3 and 4, and a Rect takes all four in this order.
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
        // The object may be of a class that the variable can't hold, so the result of set is
        // passed on.
        case Kind::Reference: return type->set(to.Raw(), from.objectReference);
        default: return false;
    }
}

// ---- properties

namespace {

// A described field, found by its name or by a path through records. type is null when there is none.
struct FoundField {
    // The object that memory lies in. It has to be told through OnFieldsRead after the memory was
    // changed.
    Object* owner = nullptr;
    void* memory = nullptr;
    const ValueType* type = nullptr;

    // Walks the path one name at a time. For "a.b" it finds a in the object's class, steps into
    // that record, and finds b there. The members are set at the last name, so a path that breaks
    // off midway leaves type null.
    FoundField(Object* object, std::string_view path) {
        if (!object) return;
        const Type* record = &object->GetType();
        void* address = object;
        for (;;) {
            size_t dot = path.find('.');
            auto* field = record->FindField(path.substr(0, dot));
            if (!field) return;
            address = field->In(address);
            if (dot == path.npos) {
                owner = object;
                memory = address;
                type = field->value;
                return;
            }
            // The path can go on through records, which lie inside the object itself. It doesn't
            // follow references or lists, so memory stays within owner.
            if (field->value->kind != Kind::Record) return;
            record = field->value->type;
            path.remove_prefix(dot + 1);
        }
    }
};

}  // namespace

static NamedVariable* VariableFor(const ValueType& type, const FsmStateAction& action, FsmProperty& property) {
    switch (type.kind) {
        case Kind::Bool: return action.VariableOf(property.BoolParameter);
        case Kind::Single: return action.VariableOf(property.FloatParameter);
        case Kind::Int32: return action.VariableOf(property.IntParameter);
        // Store copies the enum as raw memory with the field's type, so an enum that isn't four
        // bytes long gets no variable.
        case Kind::Enum: return type.size == sizeof(int32_t) ? action.VariableOf(property.EnumParameter) : nullptr;
        case Kind::String: return action.VariableOf(property.StringParameter);
        case Kind::Vector2: return action.VariableOf(property.Vector2Parameter);
        case Kind::Vector3: return action.VariableOf(property.Vector3Parameter);
        case Kind::Rect: return action.VariableOf(property.RectParamater);
        case Kind::Quaternion: return action.VariableOf(property.QuaternionParameter);
        case Kind::Color: return action.VariableOf(property.ColorParameter);
        case Kind::Reference: return action.VariableOf(property.ObjectParameter);
        default: return nullptr;
    }
}

static Object* TargetOf(const FsmStateAction& action, FsmProperty& property) {
    auto* target = action.VariableOf(property.TargetObject);
    return target ? target->value.get() : nullptr;
}

// Content can only name an object, and the class of the component that it means.
static FoundField FindField(const FsmStateAction& action, FsmProperty& property) {
    auto* target = TargetOf(action, property);
    FoundField field(target, property.PropertyName);
    auto* meant = Type::Find(property.TargetTypeName);
    bool isAnyMeant = !meant || !meant->Is(TypeOf<Component>());
    // The fields of the game object itself come first, then those of its components in their
    // order. Once type is set, later components change nothing. Without a known component class in
    // the setting, a component of any class will do.
    if (auto* object = As<GameObject>(target))
        for (auto* component : object->Components())
            if (!field.type && (isAnyMeant || component->GetType().Is(*meant)))
                field = {component, property.PropertyName};
    return field;
}

static void Store(const FoundField& field, NamedVariable* variable) {
    if (!variable) return;
    // A reference goes through get and set, because field and variable may refer to different
    // classes. Other kinds have the same layout on both sides and are copied directly.
    if (field.type->kind == Kind::Reference)
        variable->RawType()->set(variable->Raw(), field.type->get(field.memory));
    else
        field.type->copy(variable->Raw(), field.memory);
}

// Places, turns, scales and switches aren't described fields.
static Property PlaceOrSwitch(const FsmStateAction& action, FsmProperty& property) {
    // The target may be a component, which then stands for its game object.
    auto* target = TargetOf(action, property);
    auto* component = As<Component>(target);
    auto* object = component ? component->gameObject : As<GameObject>(target);
    return object ? Property(object, property.PropertyName) : Property();
}

static bool Swap(Property one, Property other) {
    // Nothing is written unless both values have the same type and the same count of numbers, so a
    // refused swap leaves both sides as they were.
    if (!one || !other || &one.GetValueType() != &other.GetValueType() || one.Count() != other.Count()) return false;
    auto numbers = one.Get();
    one.Set(other.Get());
    other.Set(numbers);
    return true;
}

bool FsmStateAction::SwapProperties(FsmProperty& one, FsmProperty& other) const {
    auto field = FindField(*this, one), otherField = FindField(*this, other);
    if (!field.type && !otherField.type) return Swap(PlaceOrSwitch(*this, one), PlaceOrSwitch(*this, other));
    // Also refuses a pair where just one side is a described field, since the other type is null
    // then.
    if (field.type != otherField.type) return false;
    field.type->swap(field.memory, otherField.memory);
    // The variables are written after the swap, so each gets the new value of its own field.
    Store(field, VariableFor(*field.type, *this, one));
    Store(otherField, VariableFor(*field.type, *this, other));
    // Comes last, when fields and variables are final. If both fields are in one object, it is
    // called twice.
    field.owner->OnFieldsRead();
    otherField.owner->OnFieldsRead();
    return true;
}
