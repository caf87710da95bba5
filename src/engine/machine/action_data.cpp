/*
 * Turns the actions of a state into parallel lists and makes actions from such lists again.
 * ActionData::Add notes one action and passes its fields to the local Add, which appends an entry
 * for each and calls itself for the parts of lists and records. Make goes the other way: it finds
 * the class by its name, makes an action, and lets Read fill the fields whose names still exist.
 * Both directions ask KindOf where a value belongs, so a change there changes the format. Data
 * that doesn't fit is skipped, and the field keeps the value that the new action gave it.
 */
#include "engine/machine/state_machine.h"

DESCRIBE(ActionData, actionNames, customNames, actionEnabled, actionIsOpen, actionStartIndex, actionHashCodes,
         engineObjectParams, fsmGameObjectParams, fsmOwnerDefaultParams, animationCurveParams, functionCallParams,
         fsmTemplateControlParams, fsmEventTargetParams, fsmPropertyParams, layoutOptionParams, fsmStringParams,
         fsmObjectParams, fsmVarParams, fsmArrayParams, fsmEnumParams, fsmFloatParams, fsmIntParams, fsmBoolParams,
         fsmVector2Params, fsmVector3Params, fsmColorParams, fsmRectParams, fsmQuaternionParams, stringParams, byteData,
         arrayParamSizes, arrayParamTypes, customTypeSizes, customTypeNames, paramDataType, paramName, paramDataPos,
         paramByteDataSize)
    .Key("engineObjectParams", 149380740);

// Files may come from other people, so all data in them is checked.

namespace {

// Calls visit for all lists that hold variables, or records that contain variables.
template <class F>
void EachVariableList(auto& d, F&& visit) {
    // A new list of variables has to be visited here too, or KindOf takes its elements for plain
    // records.
    visit(d.fsmGameObjectParams);
    visit(d.fsmOwnerDefaultParams);
    visit(d.animationCurveParams);
    visit(d.functionCallParams);
    visit(d.fsmTemplateControlParams);
    visit(d.fsmEventTargetParams);
    visit(d.fsmPropertyParams);
    visit(d.layoutOptionParams);
    visit(d.fsmStringParams);
    visit(d.fsmObjectParams);
    visit(d.fsmVarParams);
    visit(d.fsmArrayParams);
    visit(d.fsmEnumParams);
    visit(d.fsmFloatParams);
    visit(d.fsmIntParams);
    visit(d.fsmBoolParams);
    visit(d.fsmVector2Params);
    visit(d.fsmVector3Params);
    visit(d.fsmColorParams);
    visit(d.fsmRectParams);
    visit(d.fsmQuaternionParams);
}

template <class List>
const ValueType* ElementOf(const List&) {
    // The list is needed just for its type, so an empty one will do. Descriptions of types are
    // compared by their address.
    return &ValueTypeOf<typename List::value_type>();
}

// Numbers, bools, enums, vectors and the like end up as Bytes. Opaque would too, so Add and Read
// turn it away beforehand.
ParamDataType KindOf(const ValueType& type) {
    if (type.kind == Kind::Reference) return ParamDataType::Object;
    if (type.kind == Kind::String) return ParamDataType::String;
    if (type.kind == Kind::List) return ParamDataType::List;
    if (type.kind != Kind::Record) return ParamDataType::Bytes;
    bool isVariable = false;
    // Stays empty and is made once: the loop below needs the element types of its lists, not their
    // contents.
    static const ActionData lists;
    EachVariableList(lists, [&](auto& list) { isVariable |= ElementOf(list) == &type; });
    return isVariable ? ParamDataType::Variable : ParamDataType::Record;
}

void Add(ActionData& data, const std::string& name, void* value, const ValueType& type) {
    if (type.kind == Kind::Opaque) return;
    // An index and not a reference, because the calls for parts append to the same lists and may
    // move their memory.
    size_t entry = data.paramName.size();
    auto kind = KindOf(type);
    data.paramName.push_back(name);
    data.paramDataType.push_back(kind);
    // Position and size start as 0, so that the four lists have equal lengths before any part is
    // added. The real numbers are filled in below.
    data.paramDataPos.push_back(0);
    data.paramByteDataSize.push_back(0);
    auto append = [&](auto& list, auto&& element) {
        data.paramDataPos[entry] = int32_t(list.size());
        list.push_back(element);
    };
    // Kinds without parts return from within the switch: their size stays 0, or is the number of
    // bytes. Lists and records break, and get the number of their parts at the end.
    switch (kind) {
        case ParamDataType::Object: return append(data.engineObjectParams, type.get(value));
        case ParamDataType::String: return append(data.stringParams, *static_cast<std::string*>(value));
        case ParamDataType::Variable: {
            EachVariableList(data, [&](auto& list) {
                using V = typename std::decay_t<decltype(list)>::value_type;
                if (ElementOf(list) == &type) append(list, *static_cast<V*>(value));
            });
            return;
        }
        case ParamDataType::Bytes: {
            auto* bytes = static_cast<uint8_t*>(value);
            data.paramDataPos[entry] = int32_t(data.byteData.size());
            data.paramByteDataSize[entry] = int32_t(type.size);
            data.byteData.insert(data.byteData.end(), bytes, bytes + type.size);
            return;
        }
        case ParamDataType::List:
            append(data.arrayParamSizes, int32_t(type.count(value)));
            data.arrayParamTypes.push_back(type.element->keyName);
            // Elements have no names, as Read tells them apart by their order.
            for (size_t i = 0; i < type.count(value); ++i) Add(data, "", type.at(value, i), *type.element);
            break;
        case ParamDataType::Record:
            append(data.customTypeSizes, int32_t(type.type->fields.size()));
            data.customTypeNames.push_back(type.type->name);
            for (auto& field : type.type->fields) Add(data, field.name, field.In(value), *field.value);
            break;
    }
    // Counts parts of parts as well. For a list at entry 5 with two records of three numbers each,
    // the entries 6 to 13 follow, so the size is 14 - 5 - 1 = 8.
    data.paramByteDataSize[entry] = int32_t(data.paramName.size() - entry - 1);
}

// The address of an entry's value in its list; null when the data is damaged.
template <class List>
auto* ValueAt(List& list, int32_t place) {
    return place >= 0 && size_t(place) < list.size() ? &list[place] : nullptr;
}

// The next entry after this one and its parts.
size_t EntryAfter(const ActionData& data, size_t entry, size_t end) {
    auto kind = data.paramDataType[entry];
    if (kind != ParamDataType::List && kind != ParamDataType::Record) return entry + 1;
    // Goes ahead by at least one entry, so loops over damaged data still end, and never beyond
    // end. A list at 5 with size 8 leads to 14, one with size -3 to 6, and one with size 1000 to
    // end.
    return std::min(end, entry + 1 + size_t(std::max(data.paramByteDataSize[entry], 0)));
}

void Read(const ActionData& data, size_t entry, size_t end, void* value, const ValueType& type) {
    auto kind = data.paramDataType[entry];
    if (type.kind == Kind::Opaque || kind != KindOf(type)) return;  // the class has changed since the room was saved
    auto place = data.paramDataPos[entry];
    // From here on, end is the end of this entry's own parts, so a wrong size within them can't
    // reach into the next field.
    end = EntryAfter(data, entry, end);
    switch (kind) {
        case ParamDataType::Object:
            if (auto* object = ValueAt(data.engineObjectParams, place)) type.set(value, object->get());
            return;
        case ParamDataType::String:
            if (auto* text = ValueAt(data.stringParams, place)) *static_cast<std::string*>(value) = *text;
            return;
        case ParamDataType::Variable: {
            EachVariableList(data, [&](auto& list) {
                using V = typename std::decay_t<decltype(list)>::value_type;
                if (ElementOf(list) != &type) return;
                if (auto* variable = ValueAt(list, place)) *static_cast<V*>(value) = *variable;
            });
            return;
        }
        case ParamDataType::Bytes:
            // The saved size must match exactly, and place is known not to be negative before it
            // is added to the size. A value of 4 bytes at place 6 needs at least 10 bytes of data.
            if (place < 0 || data.paramByteDataSize[entry] != int32_t(type.size) ||
                place + type.size > data.byteData.size())
                return;
            // A bool in C++ may hold no other bytes than those for true and false, so the byte is
            // compared and not copied.
            if (type.kind == Kind::Bool)
                *static_cast<bool*>(value) = data.byteData[place] == 1;
            else
                std::memcpy(value, &data.byteData[place], type.size);
            return;
        case ParamDataType::List: {
            List<size_t> elements;
            // Finds the direct elements first, stepping over their parts, because the saved size
            // counts nested entries too. The length comes from the entries that are really there,
            // not from arrayParamSizes.
            for (size_t i = entry + 1; i < end; i = EntryAfter(data, i, end)) elements.push_back(i);
            type.resize(value, elements.size());
            for (size_t i = 0; i < elements.size(); ++i) Read(data, elements[i], end, type.at(value, i), *type.element);
            return;
        }
        case ParamDataType::Record:
            for (size_t i = entry + 1; i < end; i = EntryAfter(data, i, end)) {
                // Parts of a record are matched by name, so its fields may have been reordered,
                // added or removed since. An unknown name is passed over with all its parts.
                if (auto* field = type.type->FindField(data.paramName[i]))
                    Read(data, i, end, field->In(value), *field->value);
            }
            return;
    }
}

}  // namespace

void ActionData::Add(const FsmStateAction& action) {
    auto& type = action.GetType();
    actionNames.push_back(type.name);
    customNames.push_back(action.name);
    actionEnabled.push_back(true);
    actionIsOpen.push_back(true);
    // Has to be noted before the fields are added, since it is the index of the first entry they
    // will get.
    actionStartIndex.push_back(int32_t(paramName.size()));
    actionHashCodes.push_back(Hash(type.name));
    // The leading :: picks the function above, which the method of the same name would hide. It
    // takes a plain void*, so the const is cast away.
    type.EachField([&](const Field& field) {
        ::Add(*this, field.name, field.In(const_cast<FsmStateAction*>(&action)), *field.value);
    });
}

List<Ref<FsmStateAction>> ActionData::Make() const {
    List<Ref<FsmStateAction>> made;
    // Damaged lists may differ in length. Below the shortest length, an index is valid in all
    // four.
    size_t entries = std::min({paramName.size(), paramDataType.size(), paramDataPos.size(), paramByteDataSize.size()});
    for (size_t i = 0; i < actionNames.size(); ++i) {
        // A disabled action isn't made at all. One without a flag counts as enabled.
        if (i < actionEnabled.size() && !actionEnabled[i]) continue;
        auto* type = Type::Find(actionNames[i]);
        // Also refuses a class that exists but can't be made or isn't an action. The other actions
        // of the state are still made.
        if (!type || !type->make || !type->Is(TypeOf<FsmStateAction>())) {
            LogErrorOnce("there is no action " + actionNames[i] + " for state machines");
            continue;
        }
        auto& action = made.emplace_back(As<FsmStateAction>(detail::OwnedByRefs(type->make())));
        auto firstEntry = [&](size_t index) {
            // An action without a start index begins behind the last entry, which also ends the
            // range of the last action. With the starts 0 and 4 and 9 entries, the first action
            // has 0 to 3 and the second 4 to 8.
            return index < actionStartIndex.size() ? size_t(std::max(actionStartIndex[index], 0)) : entries;
        };
        size_t end = std::min(firstEntry(i + 1), entries);
        // Steps over the parts of lists and records, so that names of parts aren't taken for
        // fields of the action.
        for (size_t entry = firstEntry(i); entry < end; entry = EntryAfter(*this, entry, end)) {
            if (auto* field = type->FindField(paramName[entry]))
                Read(*this, entry, end, field->In(action.get()), *field->value);
        }
    }
    return made;
}
