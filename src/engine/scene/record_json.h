#pragma once
#include <string_view>

#include "engine/object/type.h"

// Described records as plain JSON, for small files that people and other apps read: one key a field, in the order of
// the description. References to objects are left out.
std::string RecordToJson(const void* value, const ValueType& type, bool pretty = false);
// Fields that the text doesn't name, or gives a wrong kind of value, stay as they are. False when it is no JSON at all.
bool RecordFromJson(void* value, const ValueType& type, std::string_view text);

template <class T>
std::string ToJson(const T& value, bool pretty = false) {
    return RecordToJson(&value, ValueTypeOf<T>(), pretty);
}
template <class T>
bool FromJson(std::string_view text, T& value) {
    return RecordFromJson(&value, ValueTypeOf<T>(), text);
}
template <class T>
T ParseJson(std::string_view text) {  // throws when it is none
    T value;
    if (!FromJson(text, value)) throw std::runtime_error("this is no JSON: " + std::string(text));
    return value;
}
