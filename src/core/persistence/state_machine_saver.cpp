/*
 * Carries the variables of state machines through saves, in two separate ways. For saved rooms, a
 * variable that refers to an object is written with that object's identifier number, and reading
 * only puts the number into the variable. A later call of AssignMachineVariables walks through the
 * fields of the machines and turns the waiting numbers into values. For objects outside saved
 * rooms, StateMachineSaver turns the active state and the chosen kinds of variables into JSON, and
 * finds the variables again by name.
 */
#include <nlohmann/json.hpp>

#include "core/game/saved_references.h"
#include "core/persistence/static_savers.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/record_json.h"
#include "engine/scene/scene.h"
#include "serialization/deserialization_tree.h"
#include "serialization/serialization_tree.h"

using Json = nlohmann::ordered_json;

// ---- variables, and settings of actions, that refer to other objects
// In a saved room, the identifier of the object to which such a variable refers is written before the variable.

namespace {

bool IsByNumber(const NamedVariable& variable) { return variable.name.starts_with("R_"); }

const GameObject* OwnerOf(const FsmGameObject& variable) { return variable.value; }
const GameObject* OwnerOf(const FsmObject& variable) {
    auto* component = As<Component>(variable.value);
    return component ? component->gameObject : As<GameObject>(variable.value);  // content names only the object
}

// The number comes before the fields, and Read depends on that order. A variable without the
// prefix gets 0, so the layout is the same in either case.
template <class V>
void Write(V& variable, SerializationTree& tree) {
    tree.writer.Write(IsByNumber(variable) ? KTIdentifier::IDOf(OwnerOf(variable)) : 0);
    tree.WriteFields(&variable, TypeOf<V>());
}
template <class V>
void Read(V& variable, SerializationReader& body, DeserializationTree& tree) {
    variable.number = body.Read<int32_t>();
    tree.ReadFields(body, &variable, TypeOf<V>());
}
const CodecFor<FsmGameObject> gameObjects(Write<FsmGameObject>, Read<FsmGameObject>);
const CodecFor<FsmObject> objects(Write<FsmObject>, Read<FsmObject>);

void Assign(FsmGameObject& variable, const KTIdentifier& target) { variable.value = target.gameObject; }
void Assign(FsmObject& variable, const KTIdentifier& target) {
    if (auto* type = Type::Find(variable.typeName))
        variable.value = target.gameObject->Get(*type).get();
    else
        variable.value = target.gameObject;
}

// Lets variables lead to the objects with their numbers. The value is a variable, or a record or list that holds some.
void AssignWithin(void* value, const ValueType& type, const KTIdentifier::Dictionary& identifiers) {
    // A number is used up by its first lookup, found or not, so a later call doesn't look for it
    // again. A value that is already there wins: with number 57 and a value, the variable keeps
    // the value and its number becomes 0.
    auto assign = [&](auto& variable) {
        auto target = identifiers.find(std::exchange(variable.number, 0));
        if (target != identifiers.end() && !variable.value) Assign(variable, *target->second);
    };
    if (type.kind == Kind::List && type.element->kind == Kind::Record)
        for (size_t i = 0, n = type.count(value); i < n; ++i)
            AssignWithin(type.at(value, i), *type.element, identifiers);
    if (type.kind != Kind::Record) return;
    // These two types are records too, so they are tested before the general walk, which would
    // look into their fields without assigning them.
    if (type.type == &TypeOf<FsmGameObject>())
        assign(*static_cast<FsmGameObject*>(value));
    else if (type.type == &TypeOf<FsmObject>())
        assign(*static_cast<FsmObject*>(value));
    else
        type.type->EachField([&](const Field& field) { AssignWithin(field.In(value), *field.value, identifiers); });
}

}  // namespace

void AssignMachineVariables(const KTIdentifier::Dictionary& identifiers) {
    for (auto* machine : GameObject::FindAll<StateMachineFSM>(Inactive::Include))
        AssignWithin(&machine->fsm, ValueTypeOf<Fsm>(), identifiers);
}

// ---- the saver

// Keeps the state of the machine on the same object, and those kinds of its variables that are switched on.
class StateMachineSaver : public StaticSaverBase {
    COMPONENT(StateMachineSaver, StaticSaverBase)
    bool saveState = false, saveInt = false, saveBool = false, saveFloat = false, saveString = false;
    bool saveVector2 = false, saveVector3 = false, saveColor = false;

    std::string GetData() override;
    void SetData(const std::string& data) override;

  private:
    // Calls visit(key, variables, whether they are kept).
    template <class F>
    void EachKind(F&& visit) {
        // The keys are part of the saved data, so their spelling has to stay: SetData looks them
        // up with at, which throws when a key is missing.
        auto& variables = Get<StateMachineFSM>()->fsm.variables;
        visit("integers", variables.intVariables, saveInt);
        visit("boleans", variables.boolVariables, saveBool);
        visit("floats", variables.floatVariables, saveFloat);
        visit("strings", variables.stringVariables, saveString);
        visit("vector3s", variables.vector3Variables, saveVector3);
        visit("vector2s", variables.vector2Variables, saveVector2);
        visit("colors", variables.colorVariables, saveColor);
    }
};
DESCRIBE(StateMachineSaver, saveState, saveInt, saveBool, saveFloat, saveString, saveVector2, saveVector3, saveColor);

std::string StateMachineSaver::GetData() {
    Json state = {{"state", saveState ? Get<StateMachineFSM>()->ActiveStateName() : ""}};
    EachKind([&](const char* key, auto& variables, bool isKept) {
        // A kind that isn't kept still gets an empty list. When later content switches the kind
        // on, SetData finds its key in the older data and changes no variable.
        Json& kind = state[key] = Json::array();
        if (!isKept) return;
        for (auto& variable : variables)
            kind.push_back({{"name", variable.name}, {"value", Json::parse(ToJson(variable.value))}});
    });
    return state.dump(-1, ' ', false, Json::error_handler_t::replace);
}

void StateMachineSaver::SetData(const std::string& data) {
    auto state = Json::parse(data);
    EachKind([&](const char* key, auto& variables, bool isKept) {
        if (!isKept) return;
        for (auto& saved : state.at(key)) {
            for (auto& variable : variables)
                if (saved.at("name") == variable.name) FromJson(saved.at("value").dump(), variable.value);
        }
    });
    // Comes last, so that the variables have their saved values before the state is set. An empty
    // name, from a time when saveState was off, leaves the machine in its state.
    if (auto& name = state.at("state"); saveState && name != "") Get<StateMachineFSM>()->SetState(name);
}
