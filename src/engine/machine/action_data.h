#pragma once
#include "engine/machine/variables.h"

class FsmStateAction;

enum class ParamDataType : int32_t { Bytes, String, Object, List, Record, Variable };

// The actions of a state, as saved rooms hold them: parallel lists. The first six have an entry for each action, the
// last four an entry for each setting: its kind, its name, the index of its value in the list of that kind, and the
// value's size in bytes. After a list or a record follow the entries for its parts, and the size is their number.
struct ActionData {
    RECORD(ActionData)
    List<std::string> actionNames, customNames;
    List<Flag> actionEnabled, actionIsOpen;
    List<int32_t> actionStartIndex, actionHashCodes;
    List<Ref<Object>> engineObjectParams;
    List<FsmGameObject> fsmGameObjectParams;
    List<FsmOwnerDefault> fsmOwnerDefaultParams;
    List<FsmAnimationCurve> animationCurveParams;
    List<FunctionCall> functionCallParams;
    List<FsmTemplateControl> fsmTemplateControlParams;
    List<FsmEventTarget> fsmEventTargetParams;
    List<FsmProperty> fsmPropertyParams;
    List<LayoutOption> layoutOptionParams;
    List<FsmString> fsmStringParams;
    List<FsmObject> fsmObjectParams;
    List<FsmVar> fsmVarParams;
    List<FsmArray> fsmArrayParams;
    List<FsmEnum> fsmEnumParams;
    List<FsmFloat> fsmFloatParams;
    List<FsmInt> fsmIntParams;
    List<FsmBool> fsmBoolParams;
    List<FsmVector2> fsmVector2Params;
    List<FsmVector3> fsmVector3Params;
    List<FsmColor> fsmColorParams;
    List<FsmRect> fsmRectParams;
    List<FsmQuaternion> fsmQuaternionParams;
    List<std::string> stringParams;
    List<uint8_t> byteData;
    List<int32_t> arrayParamSizes;
    List<std::string> arrayParamTypes;
    List<int32_t> customTypeSizes;
    List<std::string> customTypeNames;
    List<ParamDataType> paramDataType;
    List<std::string> paramName;
    List<int32_t> paramDataPos, paramByteDataSize;

    void Add(const FsmStateAction& action);
    List<Ref<FsmStateAction>> Make() const;  // new ones, without those whose class no longer exists
};
