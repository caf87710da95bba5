/*
 * Copies saved values into the memory of objects, records and lists. ReadFields matches the keys
 * in the stream with the class's saved fields, ReadField stores one value by its kind, and records
 * lead back to ReadFields through ReadRecordValue. A value with an error throws a StreamError,
 * which EachField catches around the innermost field, so reading goes on with the next one. What
 * else was noticed about a value goes back through the shared state in current, from which
 * ReadFields decides whether the restoration has to supply the field.
 */
#include "engine/scene/component.h"
#include "engine/scene/layers.h"
#include "serialization/deserialization_tree.h"
#include "serialization/saved_keys.h"

namespace {

constexpr size_t kMostPoints = 1000;  // of a collider; touching colliders with thousands of points freeze the game
constexpr int kMostNested = 100;      // records within each other

// Adds one to the depth as long as it lives, so also when an error ends the record.
struct Nesting {
    explicit Nesting(int& depth) : depth(depth) { ++depth; }
    ~Nesting() { --depth; }
    int& depth;
};

// A kind listed here must fit into the 16 bytes of valueBefore in ReadField, and must consist of
// plain floats, because AreUsable goes through it in steps of sizeof(float).
bool IsMadeOfFloats(Kind kind) {
    switch (kind) {
        case Kind::Single:
        case Kind::Vector2:
        case Kind::Vector3:
        case Kind::Vector4:
        case Kind::Quaternion:
        case Kind::Color:
        case Kind::Rect: return true;
        default: return false;
    }
}

}  // namespace

bool DeserializationTree::AreUsable(const void* floats, size_t size) {
    for (size_t at = 0; at < size; at += sizeof(float)) {
        float number;
        std::memcpy(&number, static_cast<const char*>(floats) + at, sizeof(number));
        // The comparison is negated for the sake of NaN: NaN < 1e9 is false, so NaN is refused
        // like infinity. Written as >= it would let NaN pass.
        if (!(std::abs(number) < 1e9f)) return false;
    }
    return true;
}

// Whether play decides about a part of the value. Then content can't replace all of it.
static bool IsPartlyPlayed(const ValueType& type) {
    auto& inner = type.kind == Kind::List ? *type.element : type;
    return inner.kind == Kind::Record && inner.type->keepPlayed;
}

// A missing or damaged field keeps its value. For a component, the restoration takes the value from content later. It
// also does that when an update has renamed the picture or sound to which the field refers.
void DeserializationTree::ReadFields(SerializationReader& body, void* object, const Data& data) {
    List<bool> isRead(data.fields.size());
    size_t nextField = 0;
    EachField(body, [&](int32_t key, SerializationReader& value) {
        auto* field = data.Find(key, nextField);
        // Nothing was read from value here, and by that EachField knows that it has to step over
        // the block.
        if (!field) return;  // another version of the class had it
        // A field without a value type stands for the enabled state of a component, so only
        // component classes may have one. With the rule IfOff its mere presence means disabled.
        if (!field->value) {
            auto isOn = value.ReadBlock();
            static_cast<Component*>(object)->SetEnabled(field->rule != SavedField::IfOff && isOn.ReadBool());
            return;
        }
        current.isValueComplete = true;
        bool isOfComponent = object == current.component;
        // Reset for the component's own fields, but not for those of records inside them. So a
        // lost asset deep within a record still marks the component's field that holds it.
        if (isOfComponent) current.hasUnknownValue = false;
        ReadField(value, *field, static_cast<char*>(object) + field->offset);
        bool isLost = isOfComponent && current.hasUnknownValue && !IsPartlyPlayed(*field->value);
        // An error in ReadField skips this line, so a damaged field stays unread, just like an
        // absent one.
        isRead[size_t(field - data.fields.data())] = current.isValueComplete && !isLost;
    });
    // The last field may have left false here. From now on the flag describes this whole object or
    // record. Example: a record lacks one field that is always saved, so the flag ends as false,
    // the component's field with the record isn't marked as read, and the restoration gets the
    // offset of that outer field.
    current.isValueComplete = true;
    for (size_t i = 0; i < data.fields.size(); ++i) {
        auto& field = data.fields[i];
        // With the other rules a field may be absent without any loss.
        bool isAlwaysSaved = field.value && field.rule == SavedField::Always;
        if (!isAlwaysSaved || isRead[i]) continue;
        current.isValueComplete = false;  // then the field that holds this record counts as missing, too
        if (object == current.component) restoration.AddMissingValue(current.component, field.offset);
    }
}

void DeserializationTree::ReadField(SerializationReader& body, const SavedField& field, void* value) {
    const ValueType& type = *field.value;
    switch (type.kind) {
        case Kind::String: *static_cast<std::string*>(value) = body.ReadString(); return;
        case Kind::Record:
        case Kind::LayerMask:
        case Kind::Bounds: {
            // A null record resets the value where its type has a reset; otherwise the value stays
            // as it was.
            auto record = body.ReadBlock();
            if (!record.IsNull())
                ReadRecordValue(record, field, type, value);
            else if (type.reset)
                type.reset(value);
            return;
        }
        case Kind::List: {
            auto list = body.ReadBlock();
            ReadList(list, field, value);
            return;
        }
        default: break;
    }
    if (field.rule == SavedField::IfOn || field.rule == SavedField::IfOff) {
        // The rule alone tells the value, so the content of the block is passed over. This has to
        // come before the size check below.
        body.ReadBlock();
        *static_cast<bool*>(value) = field.rule == SavedField::IfOn;
        return;
    }
    // A reference is saved as the four-byte number of a record, whatever its size in memory. A
    // negative saved size becomes huge by the cast, and so fails the comparison as well.
    size_t size = type.kind == Kind::Reference ? sizeof(int32_t) : type.size;
    auto savedSize = body.Read<int32_t>();
    if (size_t(savedSize) != size)
        body.Fail("a value of " + std::to_string(savedSize) + " bytes instead of " + std::to_string(size));
    switch (type.kind) {
        case Kind::Bool: *static_cast<bool*>(value) = body.ReadBool(); return;
        case Kind::Color: {
            auto [a, r, g, b] = body.Read<std::array<float, 4>>();
            *static_cast<Color*>(value) = {r, g, b, a};
            return;
        }
        case Kind::Reference: type.set(value, GetObjectDependency(body.Read<int32_t>())); return;
        default: {
            // The number goes straight into the object and is tested afterwards, so the old one is
            // kept to be put back. A field whose old number is put back still counts as read.
            std::array<char, 16> valueBefore;
            bool isWatched = field.isUsedByEngine && IsMadeOfFloats(type.kind);
            if (isWatched) std::memcpy(valueBefore.data(), value, size);
            if (!type.SetKnown(value, [&] { body.Read(value, size); })) {
                ReportUnknownNumber(body);
                // Within a record, the other fields stay as they were saved.
                current.hasUnknownValue |= current.depth == 0;
            }
            if (isWatched && !AreUsable(value, size)) std::memcpy(value, valueBefore.data(), size);
        }
    }
}

// Another version of the class had it.
void DeserializationTree::ReportUnknownNumber(const SerializationReader& body) const {
    LogError(body.Describe("a number that its enumeration doesn't have, in a " + current.type->name));
}

void DeserializationTree::Resize(SerializationReader& body, const ValueType& type, void* list, size_t count) {
    // Dividing avoids the overflow that count times size could have. All lists read through here
    // share the 256 MB of the tree, and nothing is given back: with elements of 16 bytes,
    // 16,777,216 of them use it up.
    if (count > listMemoryLeft / type.element->size)
        body.Fail("lists that are too long, of " + std::to_string(count) + " elements");
    listMemoryLeft -= count * type.element->size;
    type.resize(list, count);
}

void DeserializationTree::ReadList(SerializationReader& body, const SavedField& field, void* list) {
    const ValueType& type = *field.value;
    const ValueType& element = *type.element;
    if (!body.InObject()) {
        type.resize(list, 0);
        return;
    }
    switch (element.kind) {
        case Kind::String: {
            size_t count = body.ReadCount(sizeof(int32_t));
            Resize(body, type, list, count);
            for (size_t i = 0; i < count; ++i) {
                // A negative length counts as zero and gives an empty string.
                auto units = size_t(std::max(body.Read<int32_t>(), 0));
                *static_cast<std::string*>(type.at(list, i)) = body.ReadUtf16(units);
            }
            return;
        }
        case Kind::Reference: {
            // No count is saved for references; it follows from the bytes, so 12 bytes are three.
            // A number without an object puts null into the list, which keeps the others at their
            // positions.
            size_t count = body.BytesLeft() / sizeof(int32_t);
            Resize(body, type, list, count);
            for (size_t i = 0; i < count; ++i) element.set(type.at(list, i), GetObjectDependency(body.Read<int32_t>()));
            return;
        }
        case Kind::Record:
        case Kind::LayerMask:
        case Kind::Bounds: {
            size_t count = body.ReadCount(sizeof(int32_t));
            Resize(body, type, list, count);
            for (size_t i = 0; i < count; ++i) {
                auto record = body.ReadBlock();
                if (!record.IsNull()) ReadRecordValue(record, field, element, type.at(list, i));
            }
            return;
        }
        default: ReadNumbers(body, field, list);
    }
}

// A list of bools, of numbers, or of values that are made of numbers, like points.
void DeserializationTree::ReadNumbers(SerializationReader& body, const SavedField& field, void* list) {
    const ValueType& type = *field.value;
    const ValueType& element = *type.element;
    size_t size = body.BytesLeft();
    // The count follows from the bytes here, too: 24 bytes are three points of 8 bytes. Both
    // checks come before Resize, so a list that fails them keeps its old elements.
    size_t count = size / element.size;
    if (size % element.size) body.Fail("a list that ends within an element");
    if (field.isUsedByEngine && element.kind == Kind::Vector2 && count > kMostPoints)
        body.Fail("an outline of " + std::to_string(count) + " points");
    Resize(body, type, list, count);
    if (element.kind == Kind::Bool) {
        for (size_t i = 0; i < count; ++i) *static_cast<bool*>(type.at(list, i)) = body.ReadBool();
        return;
    }
    body.Read(type.at(list, 0), size);
    // The numbers were copied in one go, so unknown ones are replaced afterwards, each by itself.
    // The rest of the list stays.
    for (size_t i = 0; element.kind == Kind::Enum && i < count; ++i) {
        if (element.IsKnown(type.at(list, i))) continue;
        ReportUnknownNumber(body);
        element.reset(type.at(list, i));
    }
    // A single unusable float empties the whole list, not just its element.
    if (field.isUsedByEngine && IsMadeOfFloats(element.kind) && !AreUsable(type.at(list, 0), size))
        type.resize(list, 0);
}

void DeserializationTree::ReadRecordValue(SerializationReader& body, const SavedField& field, const ValueType& type,
                                          void* value) {
    if (type.kind == Kind::Record) {
        // A class can hold a list of its own kind, so the stream decides how deep the calls go.
        // The outermost record comes with depth 0, so the error hits the one with 101 others
        // around it.
        if (current.depth > kMostNested) body.Fail("records that hold each other without an end");
        Nesting nesting(current.depth);
        if (field.record->codec)
            field.record->codec->read(value, body, *this);
        else
            ReadFields(body, value, *field.record);
        return;
    }
    if (type.kind == Kind::LayerMask) {
        // Starts from a default mask, so that no old layers stay when the value is absent.
        auto& mask = *static_cast<LayerMask*>(value) = {};
        EachField(body, [&](int32_t key, SerializationReader& value) {
            if (key == LayerMaskKey::Value) ReadField(value, mask.value);
        });
        return;
    }
    // The stream has the whole size, Bounds the half: a size of (4, 2, 6) is kept as (2, 1, 3).
    Vector3 center, size;
    EachField(body, [&](int32_t key, SerializationReader& value) {
        if (key == BoundsKey::Center) ReadField(value, center);
        if (key == BoundsKey::Size) ReadField(value, size);
    });
    *static_cast<Bounds*>(value) = {center, size / 2};
}
