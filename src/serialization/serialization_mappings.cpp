/*
 * Builds a table for each saved class, which says what fields a saved room holds of it, under
 * which keys and in which order. This happens once, in the constructor of Mappings, at the first
 * lookup: empty tables first, then their codecs and fields. Codecs must be registered before that,
 * because a table takes up its codec only there. Problems found on the way are collected, and
 * Initialize logs them.
 */
#include "serialization/serialization_mappings.h"

#include <deque>
#include <map>
#include <unordered_map>

#include "engine/scene/game_object.h"
#include "serialization/engine_components.h"

namespace {

using Data = SerializationMappings::SerializationData;
using SavedField = SerializationMappings::SavedField;

// Goes with the IfOff rule, so a component has this key in the stream only while it is disabled.
const int32_t kDisabled = Hash("enabledBoolean");

// Static CodecFor objects in different files register their codecs in no fixed order before main,
// so the map is made at its first use.
std::unordered_map<const Type*, SerializationMappings::Codec>& Codecs() {
    static std::unordered_map<const Type*, SerializationMappings::Codec> codecs;
    return codecs;
}

struct Mappings {
    // byType, byId and the record pointers of fields point into this. A deque leaves its elements
    // where they are when it grows at the end; a vector would move them.
    std::deque<Data> tables;
    std::unordered_map<const Type*, Data*> byType;
    std::unordered_map<int32_t, Data*> byId;
    List<std::string> problems;

    Mappings() {
        Add(TypeOf<GameObject>());
        for (auto* type : Type::All())
            if (type->saved) Add(*type);
        for (auto& data : tables) {  // after all were added, because records may hold each other
            if (auto codec = Codecs().find(data.type); codec != Codecs().end()) data.codec = &codec->second;
            if (auto rows = EngineFieldsOf(data.type->name); !rows.empty())
                AddEngineFields(data, rows);
            else
                AddDescribedFields(data);
            std::map<int32_t, int> keys;
            for (auto& field : data.fields) {
                if (++keys[field.key] == 2)
                    problems.push_back(data.type->name + " saves two fields under " + std::to_string(field.key));
            }
        }
    }

    // The number of a class in files: the hash of "Town" and its name, "KTSocket+Setting" when it is nested.
    static int32_t NumberOf(std::string name) {
        for (auto colons = name.find("::"); colons != name.npos; colons = name.find("::")) name.replace(colons, 2, "+");
        return Hash("Town" + name);
    }

    void Add(const Type& type) {
        auto& data = tables.emplace_back(Data{&type, NumberOf(type.name), {}});
        byType[&type] = &data;
        // Types without a size, or not derived from Object, get no entry in byId: they can be
        // looked up by type only.
        if (!type.size || !type.Is(TypeOf<Object>())) return;
        auto names = type.oldNames;
        names.push_back(type.name);
        for (auto& name : names) {
            // Old names lead to the same table, so rooms saved before a renaming still find the
            // class. On a clash the first class keeps the number.
            auto [entry, isNew] = byId.emplace(NumberOf(name), &data);
            if (!isNew)
                problems.push_back(name + " and " + entry->second->type->name + " have the same number in saved rooms");
        }
    }

    const Data* Of(const Type* type) const {
        auto data = byType.find(type);
        return data == byType.end() ? nullptr : data->second;
    }

    bool IsSaved(const ValueType& value) const {
        switch (value.kind) {
            case Kind::Opaque: return false;
            case Kind::Reference: return value.type->saved;
            // Needs the record's table to have been added already; otherwise the field would
            // silently drop out.
            case Kind::Record: return Of(value.type);
            case Kind::List: return value.element->kind != Kind::List && IsSaved(*value.element);
            default: return true;
        }
    }

    SavedField Make(int32_t key, const ValueType& value, size_t offset = 0) const {
        auto& inner = value.kind == Kind::List ? *value.element : value;
        return {key, &value, offset, inner.kind == Kind::Record ? Of(inner.type) : nullptr};
    }

    // The class's own fields as declared, then those of its bases, the nearest first, and the bases' private ones last.
    void AddDescribedFields(Data& data) {
        if (data.type->Is(TypeOf<Component>()))
            data.fields.push_back({kDisabled, nullptr, 0, nullptr, SavedField::IfOff});
        // A class with a private field a, whose base has a public b and a private c, gets the
        // order a, b, c: the first round takes a and b, the second c.
        for (bool arePrivateOfBases : {false, true}) {
            for (auto* type = data.type; type; type = type->base) {
                for (auto& field : type->fields) {
                    bool isPrivateOfBase = type != data.type && field.isPrivate;
                    if (isPrivateOfBase != arePrivateOfBases || !field.saved || !IsSaved(*field.value)) continue;
                    // Must come before the push, because it notes fields.size() as the place of
                    // the field about to be added.
                    AddOldKeys(data, field);
                    data.fields.push_back(Make(field.key, *field.value, field.offset));
                }
            }
        }
    }

    // A field's key also depends on the name of the field's class, so each old name of that class has its own key.
    static void AddOldKeys(Data& data, const Field& field) {
        auto& value = *field.value;
        auto& inner = value.kind == Kind::List ? *value.element : value;
        if (!inner.type || field.key != Hash(field.name + value.keyName)) return;
        // For a list only the element's name at the beginning of the key name is exchanged; what
        // follows it is kept.
        for (auto& oldName : inner.type->oldNames)
            data.oldKeys.emplace_back(
                Hash(field.name + detail::ShortName(oldName) + value.keyName.substr(inner.keyName.size())),
                data.fields.size());
    }

    // Those of the class's table in engine_components.cpp.
    void AddEngineFields(Data& data, std::span<const EngineField> rows) {
        for (auto& row : rows) {
            auto* field = data.type->FindField(row.name);
            bool isEnabled = row.name == std::string_view("enabled");
            if (!field && !isEnabled) {
                problems.push_back(data.type->name + " has no field " + row.name + ", which saved rooms hold");
                // Going on would put this row's rule and default on the field of the row before.
                continue;
            }
            if (isEnabled) {
                data.fields.push_back({row.key, nullptr});
            } else {  // a layer mask is saved as a plain number
                bool isMask = field->value->kind == Kind::LayerMask;
                data.fields.push_back(Make(row.key, isMask ? ValueTypeOf<int32_t>() : *field->value, field->offset));
            }
            data.fields.back().isUsedByEngine = true;
            data.fields.back().rule = row.rule;
            data.fields.back().defaultValue = row.defaultValue;
        }
    }
};

const Mappings& All() {
    static const Mappings mappings;
    return mappings;
}

}  // namespace

const SavedField* Data::Find(int32_t key, size_t& nextField) const {
    // With keys 5, 10 and 16, finding 5 sets nextField to 1. A search for 16 then passes 10, finds
    // 16 and wraps nextField to 0.
    size_t index = nextField;
    for (size_t tries = 0; tries < fields.size(); ++tries) {
        size_t following = index + 1 == fields.size() ? 0 : index + 1;
        if (fields[index].key == key) {
            nextField = following;
            return &fields[index];
        }
        index = following;
    }
    // Searched last, so a current key wins over an equal old one. nextField stays as it was.
    for (auto [oldKey, field] : oldKeys)
        if (oldKey == key) return &fields[field];
    return nullptr;
}

void SerializationMappings::Initialize() {
    for (auto& problem : All().problems) LogError(problem);
}
const Data* SerializationMappings::Find(const Type& type) { return All().Of(&type); }
const Data* SerializationMappings::Find(int32_t typeId) {
    auto data = All().byId.find(typeId);
    return data == All().byId.end() ? nullptr : data->second;
}
// The result keeps the address of value, so value must outlive it.
SavedField SerializationMappings::FieldOf(int32_t key, const ValueType& value) { return All().Make(key, value); }
void SerializationMappings::SetCodec(const Type& type, Codec codec) { Codecs()[&type] = std::move(codec); }
