#pragma once
#include "engine/machine/variables.h"

class FsmStateAction;

enum class ParamDataType : int32_t { Bytes, String, Object, List, Record, Variable };

// The actions of a state, as saved rooms hold them: parallel lists. The first six have an entry for each action, the
// last four an entry for each setting: its kind, its name, the index of its value in the list of that kind, and the
// value's size in bytes. After a list or a record follow the entries for its parts, and the size is their number.
struct ActionData {
    RECORD(ActionData)
    std::vector<std::string> actionNames, customNames;
    std::vector<Flag> actionEnabled, actionIsOpen;
    std::vector<int32_t> actionStartIndex, actionHashCodes;
    std::vector<Ref<Object>> engineObjectParams;
    std::vector<FsmGameObject> fsmGameObjectParams;
    std::vector<FsmOwnerDefault> fsmOwnerDefaultParams;
    std::vector<FsmAnimationCurve> animationCurveParams;
    std::vector<FunctionCall> functionCallParams;
    std::vector<FsmTemplateControl> fsmTemplateControlParams;
    std::vector<FsmEventTarget> fsmEventTargetParams;
    std::vector<FsmProperty> fsmPropertyParams;
    std::vector<LayoutOption> layoutOptionParams;
    std::vector<FsmString> fsmStringParams;
    std::vector<FsmObject> fsmObjectParams;
    std::vector<FsmVar> fsmVarParams;
    std::vector<FsmArray> fsmArrayParams;
    std::vector<FsmEnum> fsmEnumParams;
    std::vector<FsmFloat> fsmFloatParams;
    std::vector<FsmInt> fsmIntParams;
    std::vector<FsmBool> fsmBoolParams;
    std::vector<FsmVector2> fsmVector2Params;
    std::vector<FsmVector3> fsmVector3Params;
    std::vector<FsmColor> fsmColorParams;
    std::vector<FsmRect> fsmRectParams;
    std::vector<FsmQuaternion> fsmQuaternionParams;
    std::vector<std::string> stringParams;
    std::vector<uint8_t> byteData;
    std::vector<int32_t> arrayParamSizes;
    std::vector<std::string> arrayParamTypes;
    std::vector<int32_t> customTypeSizes;
    std::vector<std::string> customTypeNames;
    std::vector<ParamDataType> paramDataType;
    std::vector<std::string> paramName;
    std::vector<int32_t> paramDataPos, paramByteDataSize;

    void Add(const FsmStateAction& action);
    std::vector<Ref<FsmStateAction>> Make() const;  // new ones, without those whose class no longer exists
};
