/*
 * Describes the fields of the variables and settings, copies values between variables, and reads
 * the short forms that content uses for them. Assign copies one value and leaves the name of the
 * receiver alone; AssignFrom does so for whole sets, matching by kind and name. The readers below
 * turn JSON into a variable, event, owner or transition and return false for a form they don't
 * accept. ReadName is the common first step of those that allow "$name", so a reference is
 * recognised before a plain value.
 */
#include "engine/machine/variables.h"

#include <nlohmann/json.hpp>

#include "engine/machine/state_machine.h"
#include "engine/scene/content.h"

DESCRIBE(NamedVariable, useVariable, name);
DESCRIBE(FsmBool, value, useVariable, name);
DESCRIBE(FsmFloat, value, useVariable, name);
DESCRIBE(FsmInt, value, useVariable, name);
DESCRIBE(FsmString, value, useVariable, name);
DESCRIBE(FsmVector2, value, useVariable, name);
DESCRIBE(FsmVector3, value, useVariable, name);
DESCRIBE(FsmRect, value, useVariable, name);
DESCRIBE(FsmQuaternion, value, useVariable, name);
DESCRIBE(FsmColor, value, useVariable, name);
DESCRIBE(FsmGameObject, value, useVariable, name);
DESCRIBE(FsmObject, typeName, value, useVariable, name);
DESCRIBE(FsmMaterial, typeName, value, useVariable, name);
DESCRIBE(FsmTexture, typeName, value, useVariable, name);
DESCRIBE(FsmEnum, enumName, intValue, useVariable, name);
DESCRIBE(FsmArray, type, objectTypeName, floatValues, intValues, boolValues, stringValues, vector4Values,
         objectReferences, useVariable, name);
DESCRIBE(FsmVariables, floatVariables, intVariables, boolVariables, stringVariables, vector2Variables, vector3Variables,
         colorVariables, rectVariables, quaternionVariables, gameObjectVariables, objectVariables, materialVariables,
         textureVariables, arrayVariables, enumVariables);
DESCRIBE(FsmEvent, name, isSystemEvent, isGlobal);
DESCRIBE(FsmVar, variableName, objectType, useVariable, type, floatValue, intValue, boolValue, stringValue,
         vector4Value, objectReference, arrayValue);
DESCRIBE(FsmOwnerDefault, ownerOption, gameObject);
DESCRIBE(FsmAnimationCurve, curve);
DESCRIBE(FunctionCall, FunctionName, parameterType, BoolParameter, FloatParameter, IntParameter, GameObjectParameter,
         ObjectParameter, StringParameter, Vector2Parameter, Vector3Parameter, RectParamater, QuaternionParameter,
         MaterialParameter, TextureParameter, ColorParameter, EnumParameter, ArrayParameter);
DESCRIBE(FsmProperty, TargetObject, TargetTypeName, PropertyName, BoolParameter, FloatParameter, IntParameter,
         GameObjectParameter, StringParameter, Vector2Parameter, Vector3Parameter, RectParamater, QuaternionParameter,
         ObjectParameter, MaterialParameter, TextureParameter, ColorParameter, EnumParameter, ArrayParameter,
         setProperty);
DESCRIBE(FsmEventTarget, target, excludeSelf, gameObject, fsmName, sendToChildren, fsmComponent)
    .Key("fsmComponent", -1915809532);
DESCRIBE(LayoutOption, option, floatParam, boolParam);
DESCRIBE(FsmVarOverride, variable, fsmVar, isEdited);
DESCRIBE(FsmTemplateControl, fsmTemplate, fsmVarOverrides);

bool NamedVariable::Assign(NamedVariable& from) {
    // Types are compared by address, and what counts is the type of the value, not the class of
    // the variable. An FsmEnum can thus be assigned to an FsmInt, as both hold an int32_t. An
    // FsmArray has no RawType and would fail here, so it has its own Assign.
    auto* type = RawType();
    if (!type || type != from.RawType()) return false;
    // A variable assigned to itself succeeds without a copy.
    if (Raw() != from.Raw()) type->copy(Raw(), from.Raw());
    return true;
}

bool FsmArray::Assign(NamedVariable& from) {
    auto* source = dynamic_cast<FsmArray*>(&from);
    if (!source) return false;
    // The assignment below copies every field, the name included. The receiver must keep its own,
    // or later lookups by name would miss it.
    auto ownName = std::pair(useVariable, name);
    *this = *source;
    std::tie(useVariable, name) = ownName;
    return true;
}

NamedVariable* FsmVariables::Find(std::string_view name) {
    // EachList can't be stopped early, so the check for null keeps the first match. If an int and
    // a string are both called "count", the int is returned, because intVariables is visited
    // first.
    NamedVariable* first = nullptr;
    EachList([&](auto& list) {
        for (auto& variable : list)
            if (!first && variable.name == name) first = &variable;
    });
    return first;
}

void FsmVariables::AssignFrom(FsmVariables& source) {
    source.EachList([&](auto& list) {
        for (auto& variable : list) {
            // Looks only in the list of exactly this kind: an FsmMaterial never goes to an
            // FsmObject of the same name, although it derives from it. Variables unknown here are
            // skipped. If the source has a name twice, the later value stays.
            auto* sameName = Find<std::decay_t<decltype(variable)>>(variable.name);
            if (sameName) sameName->Assign(variable);
            // Holds for the kinds that refer to objects. While value isn't set yet, number alone
            // tells which object is meant, so it has to go along with the value.
            if constexpr (requires { variable.number; })
                if (sameName) sameName->number = variable.number;
        }
    });
}

// ---- in content

namespace {

using Json = nlohmann::ordered_json;

// "$name"
bool ReadName(const Json& json, bool& useVariable, std::string& name) {
    // Null unless the JSON is a string. "$isDown" gives the name "isDown"; when the result is
    // false, nothing has been changed.
    auto* text = json.get_ptr<const std::string*>();
    if (!text || !text->starts_with('$')) return false;
    useVariable = true;
    name = text->substr(1);
    return true;
}

// "$name", ["name", value] or the value
template <class V>
bool ReadVariable(V& variable, const Json& json) {
    // Comes first, so a text that starts with "$" is read as a reference, even for an FsmString.
    if (ReadName(json, variable.useVariable, variable.name)) return true;
    // The text in front tells a named variable from a value that is itself an array: ["isDown",
    // false] is a name and its value, while [1, 2] has a number first and is read as a whole. An
    // array of two texts always counts as name and value.
    if (json.is_array() && json.size() == 2 && json[0].is_string()) {
        variable.name = json[0].get<std::string>();
        return Content::Read(variable.value, json[1]);
    }
    return !json.is_object() && Content::Read(variable.value, json);
}

// An object, by its path; or an asset, as {"typeName": "AudioClip", "value": "radio"}.
template <class V>
bool ReadObject(V& variable, const Json& json) {
    if (!json.is_object()) return ReadVariable(variable, json);
    auto text = [&](const char* field) {
        // A field that is left out, or isn't a text, counts as "".
        auto value = json.find(field);
        return value != json.end() && value->is_string() ? value->get<std::string>() : "";
    };
    auto* type = Type::Find(text("typeName"));
    // Checked before anything is written, so a failed read leaves the variable as it was.
    // Component classes end here too, as they are no assets.
    if (!type || !type->Is(TypeOf<Asset>())) return false;
    variable.name = text("name");
    variable.typeName = type->name;
    variable.value = Assets::Load(*type, text("value"));
    return true;
}

bool ReadAny(FsmVar& any, const Json& json) {
    // A reference leaves type as it is, since the JSON doesn't tell the kind of the named
    // variable.
    if (ReadName(json, any.useVariable, any.variableName)) return true;
    if (json.is_boolean()) {
        any.type = VariableType::Bool;
        any.boolValue = json.get<bool>();
    } else if (json.is_number()) {
        // The way the number is written decides: 3 is an Int, 3.0 and 3.5 are Floats. Both number
        // fields are filled in either case, so 3.5 gives floatValue 3.5 and intValue 3, cut off
        // towards zero.
        any.type = json.is_number_integer() ? VariableType::Int : VariableType::Float;
        any.floatValue = json.get<float>();
        any.intValue = int(any.floatValue);
    } else if (json.is_string()) {
        any.type = VariableType::String;
        any.stringValue = json.get<std::string>();
    } else {
        return false;
    }
    return true;
}

// Only a reference has a short form; a JSON array of values is refused.
bool ReadArray(FsmArray& array, const Json& json) { return ReadName(json, array.useVariable, array.name); }

bool ReadOwner(FsmOwnerDefault& owner, const Json& json) {
    if (json.is_object()) return false;
    // UseOwner is the default, so naming an object has to change the option as well, or gameObject
    // would not count.
    owner.ownerOption = OwnerOption::SpecifyGameObject;
    return Content::Read(owner.gameObject, json);
}

bool ReadEvent(FsmEvent& event, const Json& json) { return json.is_string() && Content::Read(event.name, json); }

// ["event", "state"]
bool ReadTransition(FsmTransition& transition, const Json& json) {
    // For ["OnPointerDown", "Down"] the first text becomes the event and the second the state.
    // Whether that state exists is only found out when SwitchTo looks for it.
    return json.is_array() && json.size() == 2 && Content::Read(transition.fsmEvent, json[0]) &&
           Content::Read(transition.toState, json[1]);
}

// FsmObject and the two types derived from it take ReadObject, which also sets their typeName.
// FsmArray has no value field for ReadVariable to fill, so it has a reader of its own.
const Content::ShortForm variableForms[] = {Content::ShortForm(ReadVariable<FsmBool>),
                                            Content::ShortForm(ReadVariable<FsmFloat>),
                                            Content::ShortForm(ReadVariable<FsmInt>),
                                            Content::ShortForm(ReadVariable<FsmString>),
                                            Content::ShortForm(ReadVariable<FsmVector2>),
                                            Content::ShortForm(ReadVariable<FsmVector3>),
                                            Content::ShortForm(ReadVariable<FsmRect>),
                                            Content::ShortForm(ReadVariable<FsmQuaternion>),
                                            Content::ShortForm(ReadVariable<FsmColor>),
                                            Content::ShortForm(ReadVariable<FsmGameObject>),
                                            Content::ShortForm(ReadObject<FsmObject>),
                                            Content::ShortForm(ReadObject<FsmMaterial>),
                                            Content::ShortForm(ReadObject<FsmTexture>),
                                            Content::ShortForm(ReadAny),
                                            Content::ShortForm(ReadArray),
                                            Content::ShortForm(ReadOwner),
                                            Content::ShortForm(ReadEvent),
                                            Content::ShortForm(ReadTransition)};

}  // namespace
