#pragma once
#include "engine/scene/asset.h"
#include "engine/scene/curve.h"
#include "engine/scene/game_object.h"

// The variables of state machines, and the settings of their actions. Never rename these types and their fields: their
// names are the keys in saved rooms.

// A variable of a machine, or a setting of an action. A setting has a value, or the name of the variable that holds it.
// In content a variable is ["name", value]; a setting is the value or "$name".
struct NamedVariable {
    RECORD(NamedVariable)
    bool useVariable = false;
    std::string name;

    virtual ~NamedVariable() = default;
    // The type and address of the value alone: two variables of the same type can exchange it.
    virtual const ValueType* RawType() const { return nullptr; }
    virtual void* Raw() { return nullptr; }
    virtual bool Assign(NamedVariable& from);  // false, and nothing done, when the types differ
};

template <class T>
struct FsmValue : NamedVariable {
    using Value = T;
    T value{};
    const ValueType* RawType() const override { return &ValueTypeOf<T>(); }
    void* Raw() override { return &value; }
};

struct FsmBool : FsmValue<bool> {
    RECORD(FsmBool)
};
struct FsmFloat : FsmValue<float> {
    RECORD(FsmFloat)
};
struct FsmInt : FsmValue<int32_t> {
    RECORD(FsmInt)
};
struct FsmString : FsmValue<std::string> {
    RECORD(FsmString)
};
struct FsmVector2 : FsmValue<Vector2> {
    RECORD(FsmVector2)
};
struct FsmVector3 : FsmValue<Vector3> {
    RECORD(FsmVector3)
};
struct FsmRect : FsmValue<Rect> {
    RECORD(FsmRect)
};
struct FsmQuaternion : FsmValue<Quaternion> {
    RECORD(FsmQuaternion)
};
struct FsmColor : FsmValue<Color> {
    RECORD(FsmColor)
};
struct FsmGameObject : FsmValue<Ref<GameObject>> {
    RECORD(FsmGameObject)
    int32_t number = 0;  // of the object in a saved room, until value is set
};
struct FsmObject : FsmValue<Ref<Object>> {
    RECORD(FsmObject)
    std::string typeName;  // the class that it accepts
    int32_t number = 0;    // of the object in a saved room, until value is set
};
struct FsmMaterial : FsmObject {
    RECORD(FsmMaterial)
};
struct FsmTexture : FsmObject {
    RECORD(FsmTexture)
};

struct FsmEnum : NamedVariable {
    RECORD(FsmEnum)
    using Value = int32_t;
    std::string enumName;
    int32_t intValue = 0;
    const ValueType* RawType() const override { return &ValueTypeOf<int32_t>(); }
    void* Raw() override { return &intValue; }
};

enum class VariableType : int32_t {
    Unknown = -1,
    Float,
    Int,
    Bool,
    GameObject,
    String,
    Vector2,
    Vector3,
    Color,
    Rect,
    Material,
    Texture,
    Quaternion,
    Object,
    Array,
    Enum
};
ENUM(VariableType, Unknown, Float, Int, Bool, GameObject, String, Vector2, Vector3, Color, Rect, Material, Texture,
     Quaternion, Object, Array, Enum)

struct FsmArray : NamedVariable {
    RECORD(FsmArray)
    VariableType type = VariableType::Unknown;  // tells which list holds the values
    std::string objectTypeName;
    List<float> floatValues;
    List<int32_t> intValues;
    List<Flag> boolValues;
    List<std::string> stringValues;
    List<Vector4> vector4Values;
    List<Ref<Object>> objectReferences;
    bool Assign(NamedVariable& from) override;
};

// A machine's variables. They keep their order.
struct FsmVariables {
    RECORD(FsmVariables)
    List<FsmFloat> floatVariables;
    List<FsmInt> intVariables;
    List<FsmBool> boolVariables;
    List<FsmString> stringVariables;
    List<FsmVector2> vector2Variables;
    List<FsmVector3> vector3Variables;
    List<FsmColor> colorVariables;
    List<FsmRect> rectVariables;
    List<FsmQuaternion> quaternionVariables;
    List<FsmGameObject> gameObjectVariables;
    List<FsmObject> objectVariables;
    List<FsmMaterial> materialVariables;
    List<FsmTexture> textureVariables;
    List<FsmArray> arrayVariables;
    List<FsmEnum> enumVariables;

    // Calls visit(list) for each of them.
    template <class F>
    void EachList(F&& visit) {
        visit(floatVariables);
        visit(intVariables);
        visit(boolVariables);
        visit(stringVariables);
        visit(vector2Variables);
        visit(vector3Variables);
        visit(colorVariables);
        visit(rectVariables);
        visit(quaternionVariables);
        visit(gameObjectVariables);
        visit(objectVariables);
        visit(materialVariables);
        visit(textureVariables);
        visit(arrayVariables);
        visit(enumVariables);
    }

    // By kind and exact name; null when there is none.
    template <class V>
    V* Find(std::string_view name) {
        V* first = nullptr;
        EachList([&](auto& list) {
            if constexpr (std::same_as<std::decay_t<decltype(list)>, List<V>>)
                for (auto& variable : list)
                    if (!first && variable.name == name) first = &variable;
        });
        return first;
    }

    NamedVariable* Find(std::string_view name);  // of any kind

    // Takes the values of the variables that have the same kind and name here.
    void AssignFrom(FsmVariables& source);
};

// ---- settings of actions alone

// An event's name; "" means no event. In content: the name.
struct FsmEvent {
    RECORD(FsmEvent)
    std::string name;
    bool isSystemEvent = false, isGlobal = false;
};

// A value or variable of any kind. In content: a value, or "$name".
struct FsmVar {
    RECORD(FsmVar)
    std::string variableName, objectType;
    bool useVariable = false;
    VariableType type = VariableType::Unknown;
    float floatValue = 0;
    int32_t intValue = 0;
    bool boolValue = false;
    std::string stringValue;
    Vector4 vector4Value;
    Ref<Object> objectReference;
    FsmArray arrayValue;
};

// The machine's own object, or another. In content: left out, or the other object's path.
enum class OwnerOption : int32_t { UseOwner, SpecifyGameObject };
struct FsmOwnerDefault {
    RECORD(FsmOwnerDefault)
    OwnerOption ownerOption = OwnerOption::UseOwner;
    FsmGameObject gameObject;
};

struct FsmAnimationCurve {
    RECORD(FsmAnimationCurve)
    AnimationCurve curve;
};

// A method's name and argument. parameterType tells which field holds the argument.
struct FunctionCall {
    RECORD(FunctionCall)
    std::string FunctionName, parameterType;  // "", "bool", "int", "float", "string", "GameObject", "Object", …
    FsmBool BoolParameter;
    FsmFloat FloatParameter;
    FsmInt IntParameter;
    FsmGameObject GameObjectParameter;
    FsmObject ObjectParameter;
    FsmString StringParameter;
    FsmVector2 Vector2Parameter;
    FsmVector3 Vector3Parameter;
    FsmRect RectParamater;
    FsmQuaternion QuaternionParameter;
    FsmMaterial MaterialParameter;
    FsmTexture TextureParameter;
    FsmColor ColorParameter;
    FsmEnum EnumParameter;
    FsmArray ArrayParameter;
};

// A described field of an object, by name or by path through records ("socketData.leftHand"). Its type decides which of
// the variables belongs to it.
struct FsmProperty {
    RECORD(FsmProperty)
    FsmObject TargetObject;
    std::string TargetTypeName, PropertyName;
    FsmBool BoolParameter;
    FsmFloat FloatParameter;
    FsmInt IntParameter;
    FsmGameObject GameObjectParameter;
    FsmString StringParameter;
    FsmVector2 Vector2Parameter;
    FsmVector3 Vector3Parameter;
    FsmRect RectParamater;
    FsmQuaternion QuaternionParameter;
    FsmObject ObjectParameter;
    FsmMaterial MaterialParameter;
    FsmTexture TextureParameter;
    FsmColor ColorParameter;
    FsmEnum EnumParameter;
    FsmArray ArrayParameter;
    bool setProperty = false;
};

class StateMachineFSM;
enum class EventTarget : int32_t { Self, GameObject, GameObjectFSM, FSMComponent, BroadcastAll };
struct FsmEventTarget {
    RECORD(FsmEventTarget)
    EventTarget target = EventTarget::Self;
    FsmBool excludeSelf;
    FsmOwnerDefault gameObject;
    FsmString fsmName;
    FsmBool sendToChildren;
    Ref<StateMachineFSM> fsmComponent;
};

struct LayoutOption {
    RECORD(LayoutOption)
    int32_t option = 0;
    FsmFloat floatParam;
    FsmBool boolParam;
};

struct FsmVarOverride {
    RECORD(FsmVarOverride)
    NamedVariable variable;
    FsmVar fsmVar;
    bool isEdited = false;
};

class FsmTemplate;
struct FsmTemplateControl {
    RECORD(FsmTemplateControl)
    Ref<FsmTemplate> fsmTemplate;
    List<FsmVarOverride> fsmVarOverrides;
};
