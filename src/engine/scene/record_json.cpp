/*
 * Turns values into JSON and back by walking the descriptions of their types. Write and Read call
 * themselves for nested fields, list elements and parts, and both step through memory in the same
 * way, so a new kind has to suit both. Plain and PartsOf hold the tables of kinds that they share.
 * Reading is lenient: what doesn't fit its type is skipped, and only text that isn't JSON, or
 * lacks the wrapper of JsonHelper, gives false.
 */
#include "engine/scene/record_json.h"

#include <nlohmann/json.hpp>

using Json = nlohmann::ordered_json;  // to write: fields in the order of the description
using ReadJson = nlohmann::json;      // to read: fast with any number of fields

namespace {

// Calls use(T*) for plain values; false for all else.
template <class F>
bool Plain(Kind kind, void* value, F&& use) {
    switch (kind) {
        case Kind::Bool: use(static_cast<bool*>(value)); return true;
        case Kind::Byte: use(static_cast<uint8_t*>(value)); return true;
        case Kind::SByte: use(static_cast<int8_t*>(value)); return true;
        case Kind::Int16: use(static_cast<int16_t*>(value)); return true;
        // A character goes through as its 16-bit number: 'A' is written as 65, not as text.
        case Kind::Char:
        case Kind::UInt16: use(static_cast<uint16_t*>(value)); return true;
        case Kind::Int32: use(static_cast<int32_t*>(value)); return true;
        case Kind::UInt32: use(static_cast<uint32_t*>(value)); return true;
        case Kind::Int64: use(static_cast<int64_t*>(value)); return true;
        case Kind::UInt64: use(static_cast<uint64_t*>(value)); return true;
        case Kind::Single: use(static_cast<float*>(value)); return true;
        case Kind::Double: use(static_cast<double*>(value)); return true;
        case Kind::String: use(static_cast<std::string*>(value)); return true;
        default: return false;
    }
}

// The parts of a vector, a colour and the like. All are of one type.
struct Parts {
    // In the order in which the parts lie in memory, because Write and Read add type.size to the
    // address after each name.
    List<const char*> names;
    const ValueType& type = ValueTypeOf<float>();
};

Parts PartsOf(Kind kind) {
    switch (kind) {
        case Kind::Vector2: return {{"x", "y"}};
        case Kind::Vector3: return {{"x", "y", "z"}};
        case Kind::Vector4:
        case Kind::Quaternion: return {{"x", "y", "z", "w"}};
        case Kind::Color: return {{"r", "g", "b", "a"}};
        case Kind::Rect: return {{"x", "y", "width", "height"}};
        case Kind::Color32: return {{"r", "g", "b", "a"}, ValueTypeOf<uint8_t>()};
        case Kind::Vector2Int: return {{"x", "y"}, ValueTypeOf<int32_t>()};
        case Kind::Vector3Int: return {{"x", "y", "z"}, ValueTypeOf<int32_t>()};
        case Kind::LayerMask: return {{"value"}, ValueTypeOf<int32_t>()};
        case Kind::Bounds: return {{"center", "extents"}, ValueTypeOf<Vector3>()};
        // No names: the loops at the end of Write and Read then do nothing. Records and lists pass
        // through them this way, too.
        default: return {};
    }
}

Json Write(const void* constValue, const ValueType& type) {
    // Only so that one Plain serves both directions. Nothing is changed through it here.
    void* value = const_cast<void*>(constValue);
    Json json;
    if (Plain(type.kind, value, [&](auto* plain) { json = *plain; })) return json;
    if (type.kind == Kind::Enum) return Write(value, *type.element);
    if (type.kind == Kind::Record) {
        json = Json::object();
        type.type->EachField([&](const Field& field) {
            // Here a reference is left out together with its key. As an element of a list it
            // becomes null instead, so the others keep their positions.
            if (field.saved && field.value->kind != Kind::Reference)
                json[field.name] = Write(field.In(value), *field.value);
        });
    }
    if (type.kind == Kind::List) {
        json = Json::array();
        for (size_t i = 0; i < type.count(value); ++i) json.push_back(Write(type.at(value, i), *type.element));
    }
    // A part lies behind the sizes of those before it: in a Rect of 4-byte floats, width is at 8
    // and height at 12. The first json[name] turns the empty value into an object.
    auto* part = static_cast<char*>(value);
    auto [names, partType] = PartsOf(type.kind);
    for (auto* name : names) {
        json[name] = Write(part, partType);
        part += partType.size;
    }
    return json;
}

void Read(void* value, const ValueType& type, const ReadJson& json) {
    // A value is taken only when its JSON type fits: 3 will do for a float, but 3.5 or "3" won't
    // for an integer. Floats that aren't finite are written as null, so reading them back leaves
    // the old value.
    bool plain = Plain(type.kind, value, [&]<class T>(T* to) {
        if constexpr (std::same_as<T, std::string>) {
            if (json.is_string()) *to = json.get<T>();
        } else if constexpr (std::same_as<T, bool>) {
            if (json.is_boolean()) *to = json.get<T>();
        } else if (std::is_floating_point_v<T> ? json.is_number() : json.is_number_integer()) {
            *to = json.get<T>();
        }
    });
    if (plain) return;
    if (type.kind == Kind::Enum) {
        type.SetKnown(value, [&] { Read(value, *type.element, json); });
        return;
    }
    // Goes by the keys of the text: fields without a key aren't touched, and keys without a field
    // are ignored.
    if (type.kind == Kind::Record && json.is_object())
        for (auto& [name, part] : json.items())
            if (auto* field = type.type->FindField(name)) Read(field->In(value), *field->value, part);
    if (type.kind == Kind::List && json.is_array()) {
        // Records that are there already keep their references, because JSON has none.
        bool isKept = type.element->kind == Kind::Record && type.count(value) == json.size();
        if (!isKept) type.resize(value, json.size());
        for (size_t i = 0; i < json.size(); ++i) Read(type.at(value, i), *type.element, json[i]);
    }
    auto* part = static_cast<char*>(value);
    auto [names, partType] = PartsOf(type.kind);
    for (auto* name : names) {
        if (json.is_object() && json.contains(name)) Read(part, partType, json[name]);
        part += partType.size;
    }
}

std::string Text(const Json& json, bool pretty) {
    // Indent -1 puts everything on one line. The handler replaces bytes that aren't valid UTF-8,
    // where the default one would throw.
    return json.dump(pretty ? 4 : -1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace

std::string RecordToJson(const void* value, const ValueType& type, bool pretty) {
    return Text(Write(value, type), pretty);
}

bool RecordFromJson(void* value, const ValueType& type, std::string_view text) {
    // Without exceptions, bad text gives a discarded value. It is checked before Read, so the
    // record isn't left half changed.
    auto json = ReadJson::parse(text, nullptr, false);
    if (json.is_discarded()) return false;
    Read(value, type, json);
    return true;
}

std::string JsonHelper::Write(const void* items, const ValueType& type, bool pretty) {
    // The double braces make an object with one key. The :: picks the function above instead of
    // this method.
    return Text({{"Items", ::Write(items, type)}}, pretty);
}

bool JsonHelper::Read(void* items, const ValueType& type, std::string_view text) {
    auto json = ReadJson::parse(text, nullptr, false);
    // A discarded value is no object either, so this also catches text that isn't JSON. When
    // "Items" is there but isn't a list, the result is true and the items stay as they are.
    if (!json.is_object() || !json.contains("Items")) return false;
    ::Read(items, type, json["Items"]);
    return true;
}
