/*
 * Boils the saved values of content objects down to 16-bit checksums, so that two states of the
 * content can be compared without keeping the values. A record is either built from live objects,
 * through Add, or read from what Bytes wrote, and both sides of that layout must change together.
 * Equal component snapshots are kept once, and objects refer to them by number. fieldKeysByClass
 * tells which field each checksum of a snapshot belongs to. Look-ups go from an object's origin to
 * a component's snapshot and on to a field's checksum.
 */
#include "serialization/content_record.h"

#include <cmath>
#include <limits>
#include <unordered_map>

#include "engine/scene/asset.h"
#include "engine/scene/content.h"
#include "serialization/stream.h"

namespace {

// In a saved record, this stands where an object's hash is expected, and the number of the next file follows. After the
// last file the number is 0.
constexpr int32_t kNextFile = -1;

// These sums end up in saved records, so another formula or order would make unchanged content
// look changed.
uint32_t Mix(uint32_t sum, uint32_t more) { return (sum ^ more) * 0x01000193u; }
uint32_t Mix(uint32_t sum, std::string_view bytes) {
    for (unsigned char byte : bytes) sum = Mix(sum, byte);
    return sum;
}
// The shift binds before the xor, so the upper half goes into the lower one: 0x12345678 gives
// 0x1234 ^ 0x5678 = 0x444C.
uint16_t FoldTo16Bits(uint32_t sum) { return uint16_t(sum ^ sum >> 16); }

uint32_t SumOf(const void* value, const ValueType& type, int depth);

uint32_t SumOfFields(const void* owner, const Type& type, int depth) {
    uint32_t sum = 17;
    type.EachField([&](const Field& field) {
        if (field.saved) sum = Mix(sum, SumOf(field.In(owner), *field.value, depth + 1));
    });
    return sum;
}

uint32_t SumOfTarget(const Object* target, int depth) {
    if (!target) return 0;
    auto* component = As<const Component>(target);
    // Objects and components count by origin and class, not by content, so a change inside the
    // target doesn't show in what refers to it. The class name tells a component from its game
    // object.
    if (auto* object = component ? component->gameObject : As<const GameObject>(target)) {
        auto& origin = object->templateOrigin.file ? object->templateOrigin : object->sceneOrigin;
        return Mix(Mix(uint32_t(origin.file), uint32_t(origin.pathHash)), target->GetType().name);
    }
    auto& name = target->GetName();
    constexpr int kDeepest = 6;  // levels: a machine holds states, and a state holds actions
    // Named assets count by name alone, unnamed ones by their fields. The depth limit also ends
    // references that go in a circle: from there on, an unnamed asset adds a constant.
    return name.empty() && depth < kDeepest ? SumOfFields(target, target->GetType(), depth) : Mix(1, name);
}

uint32_t SumOf(const void* value, const ValueType& type, int depth) {
    switch (type.kind) {
        // Opaque parts of a record get here too; the constant means that they don't show a change.
        case Kind::Opaque: return 0;
        case Kind::String: return Mix(1, *static_cast<const std::string*>(value));
        case Kind::Reference: return SumOfTarget(type.get(value), depth);
        case Kind::Record: return SumOfFields(value, *type.type, depth);
        case Kind::List: {
            size_t count = type.count(value);
            auto sum = uint32_t(count);
            for (size_t i = 0; i < count; ++i)
                sum = Mix(sum, SumOf(type.at(const_cast<void*>(value), i), *type.element, depth));
            return sum;
        }
        default: return Mix(1, {static_cast<const char*>(value), type.size});
    }
}

}  // namespace

uint16_t ContentRecord::ChecksumOf(const void* value, const ValueType& type) {
    return FoldTo16Bits(SumOf(value, type, 0));
}

// Rounded to 1/50 unit, because things that stand on others sink by a tiny bit.
uint16_t ContentRecord::ChecksumOfPlace(const GameObject& object, float addedHeight) {
    auto& transform = *object.transform;
    Vector3 position = transform.LocalPosition();
    Vector3 scale = transform.LocalScale();
    uint32_t sum = 1;
    // 1.004 becomes 50.2 and rounds to 50, as 1 does, while 1.02 gives 51. The clamp keeps the
    // product within 50 million, which fits into 32 bits. Neither position.z nor scale.z counts.
    for (float part : {position.x, position.y + addedHeight, transform.LocalEuler().z, scale.x, scale.y})
        sum = Mix(sum, uint32_t(std::lround(Clamp(part, -1e6f, 1e6f) * 50)));
    return FoldTo16Bits(sum);
}

uint16_t ContentRecord::ChecksumOfState(const GameObject& object) {
    return FoldTo16Bits(
        Mix(Mix(Mix(object.ActiveSelf(), uint32_t(object.Layer())), uint32_t(object.hideFlags)), object.tag));
}

static const ValueType& ElementTypeOf(const Field& field) {
    return field.value->kind == Kind::List ? *field.value->element : *field.value;
}

bool ContentRecord::HasNothingToSave(const Field& field) {
    auto& value = ElementTypeOf(field);
    if (value.kind != Kind::Record) return value.kind == Kind::Reference && !value.type->saved;
    auto& parts = value.type->fields;
    return !parts.empty() && std::ranges::none_of(parts, &Field::saved);
}

// The numbers of objects. Mostly the scene gives them at the start. Fields that refer to an object by its number
// (KTIdentifierHolder) are called ID, too: a town that was played keeps both, so they still match. The name is enough
// to recognise them: no other saved number is called ID.
static bool IsObjectNumber(const Field& field) { return field.name == "ID" && field.value->kind != Kind::String; }

// The order of this list is also that of the checksums in a snapshot and of the keys in
// fieldKeysByClass. It is made once for each type and stays empty for types that aren't saved.
// References to it stay valid, because an unordered_map doesn't move its elements.
const List<const Field*>& ContentRecord::FieldsOf(const Type& type) {
    static std::unordered_map<const Type*, List<const Field*>> fieldsOfTypes;
    auto [entry, isNew] = fieldsOfTypes.try_emplace(&type);
    if (isNew && type.saved)
        type.EachField([&fields = entry->second](const Field& field) {
            bool canBeCopied = field.value->copy && ElementTypeOf(field).kind != Kind::Opaque;
            if (field.saved && canBeCopied && !IsObjectNumber(field) && !HasNothingToSave(field))
                fields.push_back(&field);
        });
    return entry->second;
}

ContentRecord::ContentRecord(const List<GameObject*>& parts) {
    for (auto* part : parts)
        part->AnyWithin<Transform>(Inactive::Include, [&](auto* node) {
            Add(*node->gameObject);
            // False keeps the search going, so that it gets to the whole tree.
            return false;
        });
}

void ContentRecord::Add(const GameObject& object) {
    ObjectRecord entry{ChecksumOfPlace(object), ChecksumOfState(object), {}};
    for (auto* component : object.Components()) {
        auto& type = component->GetType();
        if (!type.saved || &type == &TypeOf<Transform>()) continue;
        auto& fields = FieldsOf(type);
        Snapshot snapshot{Hash(type.name), {}};
        for (auto* field : fields) snapshot.fieldChecksums.push_back(ChecksumOf(field->In(component), *field->value));
        if (auto [keys, isNew] = fieldKeysByClass.try_emplace(snapshot.classHash); isNew)
            for (auto* field : fields) keys->second.push_back(field->key);
        // Equal snapshots share one number: the second of two equal components finds the entry of
        // the first and adds nothing. snapshots[n] points to the key whose value is n.
        auto [number, isNew] = snapshotIndexes.emplace(std::move(snapshot), uint32_t(snapshots.size()));
        if (isNew) snapshots.push_back(&number->first);
        entry.snapshots.push_back(number->second);
    }
    constexpr size_t kMost = std::numeric_limits<uint8_t>::max();  // Bytes counts them in one byte
    if (entry.snapshots.size() > kMost) throw std::length_error(object.Describe() + " has too many components");
    // The first copy of a template's part stores its record under the template's origin, and equal
    // copies add nothing. If the last of ten copies was moved, there is one record for the
    // template and one under the moved copy's scene origin.
    if (object.templateOrigin.IsPart() &&
        recordsByOrigin.try_emplace(object.templateOrigin, entry).first->second == entry)
        return;
    recordsByOrigin[object.sceneOrigin] = std::move(entry);
}

std::string ContentRecord::Bytes() const {
    SerializationWriter writer;
    auto version = Content::Version();
    // The reading constructor skips the version as one uint64_t, so it must be 8 bytes long.
    writer.WriteBytes(version.data(), version.size());
    writer.Write(uint32_t(fieldKeysByClass.size()));
    // The classes come before the snapshots, because the reader learns from them how many
    // checksums each snapshot has.
    for (auto& [type, keys] : fieldKeysByClass) {
        writer.Write(type);
        writer.Write(uint32_t(keys.size()));
        for (int32_t key : keys) writer.Write(key);
    }
    writer.Write(uint32_t(snapshots.size()));
    for (auto* snapshot : snapshots) {
        writer.Write(snapshot->classHash);
        for (auto value : snapshot->fieldChecksums) writer.Write(value);  // one for each field of the class
    }
    int32_t file = 0;
    // The records are sorted by file first, so the number of each file is written just once.
    // HasFile needs that order, too.
    for (auto& [object, entry] : recordsByOrigin) {
        if (object.file != file) {
            file = object.file;
            writer.Write(kNextFile);
            writer.Write(file);
        }
        writer.Write(object.pathHash);
        writer.Write(entry.placeChecksum);
        writer.Write(entry.stateChecksum);
        writer.Write(uint8_t(entry.snapshots.size()));
        for (uint32_t snapshot : entry.snapshots) {
            // The number takes three bytes: 70000 is written as 4464 and 1, and read back as 4464
            // + 65536.
            writer.Write(uint16_t(snapshot));
            writer.Write(uint8_t(snapshot >> 16));
        }
    }
    writer.Write(kNextFile);
    writer.Write(int32_t(0));
    return {reinterpret_cast<const char*>(writer.Bytes().data()), writer.Bytes().size()};
}

// A record for which IsCurrent holds passes without being read. Any other must get through the
// reading constructor without an exception.
bool ContentRecord::IsValid(std::string_view saved, std::string_view version) {
    auto read = [&] { ContentRecord record(saved); };
    return !saved.empty() && (IsCurrent(saved, version) || RunGuarded(nullptr, "reading what content was", read));
}

ContentRecord::ContentRecord(std::string_view saved) {
    std::string name = "the record of the content";
    SerializationReader reader(BytesOf(saved), name);
    reader.Read<uint64_t>();  // the version
    for (auto count = reader.Read<uint32_t>(); count > 0; --count) {
        auto& keys = fieldKeysByClass[reader.Read<int32_t>()];
        keys.resize(reader.ReadCount(sizeof(int32_t)));
        for (auto& key : keys) key = reader.Read<int32_t>();
    }
    for (auto count = reader.Read<uint32_t>(); count > 0; --count) {
        Snapshot snapshot{reader.Read<int32_t>(), {}};
        snapshot.fieldChecksums.resize(fieldKeysByClass[snapshot.classHash].size());
        for (auto& value : snapshot.fieldChecksums) value = reader.Read<uint16_t>();
        // Pushed even if an equal snapshot is there already, so that positions match the saved
        // numbers.
        snapshots.push_back(&snapshotIndexes.emplace(std::move(snapshot), uint32_t(snapshots.size())).first->first);
    }
    int32_t file = 0;
    for (;;) {
        auto pathHash = reader.Read<int32_t>();
        if (pathHash == kNextFile) {
            file = reader.Read<int32_t>();
            if (!file) return;
            continue;
        }
        // Braces make the two reads run from left to right, so the place comes before the state,
        // as Bytes wrote them. Parentheses wouldn't promise that order.
        ObjectRecord entry{reader.Read<uint16_t>(), reader.Read<uint16_t>(), {}};
        entry.snapshots.resize(reader.Read<uint8_t>());
        for (auto& snapshot : entry.snapshots) {
            snapshot = reader.Read<uint16_t>();
            snapshot |= uint32_t(reader.Read<uint8_t>()) << 16;
            // Tested here because AreEqual and Find use these numbers as indexes without a test.
            if (snapshot >= snapshots.size()) reader.Fail("there is no such snapshot");
        }
        recordsByOrigin[{file, pathHash}] = std::move(entry);
    }
}

bool ContentRecord::HasFile(int32_t file) const {
    auto first = recordsByOrigin.lower_bound({file, std::numeric_limits<int32_t>::min()});
    return first != recordsByOrigin.end() && first->first.file == file;
}

const ContentRecord::ObjectRecord* ContentRecord::Find(Origin origin, Origin templateOrigin) const {
    auto entry = recordsByOrigin.find(origin);
    // Add stores nothing under the scene origin of a copy that equals its template's record, so
    // that record answers for it.
    if (entry == recordsByOrigin.end() && templateOrigin.IsPart()) entry = recordsByOrigin.find(templateOrigin);
    return entry == recordsByOrigin.end() ? nullptr : &entry->second;
}

// Whether the field may refer to objects in the scene. Its checksum then changes when one above them gets a new name.
static bool MayReferToObjects(int32_t classHash, int32_t fieldKey) {
    for (auto* type : Type::All()) {
        if (Hash(type->name) != classHash) continue;
        for (auto* field : ContentRecord::FieldsOf(*type)) {
            auto& value = ElementTypeOf(*field);
            bool isAsset = value.kind == Kind::Reference && value.type->Is(TypeOf<Asset>());
            // A record counts as well, since it may hold references to objects. References to
            // assets don't, so a change of those still shows.
            if (field->key == fieldKey) return value.type && !isAsset;
        }
    }
    // A class or field that the program doesn't know under this hash gets here, and its checksums
    // have to match.
    return false;
}

// References to objects don't count, and neither do fields that only one of the records knows.
bool ContentRecord::AreEqual(const Snapshot& snapshot, const ContentRecord& other,
                             const Snapshot& otherSnapshot) const {
    if (snapshot.classHash != otherSnapshot.classHash) return false;
    auto &keys = fieldKeysByClass.at(snapshot.classHash),
         &otherKeys = other.fieldKeysByClass.at(otherSnapshot.classHash);
    for (size_t i = 0; i < keys.size(); ++i) {
        // Fields are matched by key, not by position. With the keys 5, 8 here and 8, 9 there, only
        // 8 is compared: checksum 1 here with checksum 0 there.
        auto key = std::ranges::find(otherKeys, keys[i]);
        if (key != otherKeys.end() &&
            snapshot.fieldChecksums[i] != otherSnapshot.fieldChecksums[size_t(key - otherKeys.begin())] &&
            !MayReferToObjects(snapshot.classHash, keys[i]))
            return false;
    }
    return true;
}

// Components must match in count and order. Each record numbers its snapshots by itself, so equal
// ones may have different numbers, and each number is looked up in its own record.
bool ContentRecord::AreEqual(const ObjectRecord& object, const ContentRecord& other,
                             const ObjectRecord& otherObject) const {
    return object.placeChecksum == otherObject.placeChecksum && object.stateChecksum == otherObject.stateChecksum &&
           std::ranges::equal(object.snapshots, otherObject.snapshots, [&](uint32_t a, uint32_t b) {
               return AreEqual(*snapshots[a], other, *other.snapshots[b]);
           });
}

// Whether the number is the hash of the class's name, or of a name that the class had before.
static bool IsNameOf(int32_t name, const Type& type) {
    return name == Hash(type.name) ||
           std::ranges::any_of(type.oldNames, [&](auto& oldName) { return name == Hash(oldName); });
}

bool ContentRecord::HasClass(const Type& type) const {
    auto isKnown = [&](auto& name) { return fieldKeysByClass.contains(Hash(name)); };
    return isKnown(type.name) || std::ranges::any_of(type.oldNames, isKnown);
}

// Only components of this class count for the index: 1 gives the second of them. Null means that
// the object had fewer.
const ContentRecord::Snapshot* ContentRecord::Find(const ObjectRecord& object, const Type& type, int index) const {
    for (uint32_t number : object.snapshots) {
        if (!IsNameOf(snapshots[number]->classHash, type)) continue;
        if (index == 0) return snapshots[number];
        --index;
    }
    return nullptr;
}

// Empty when the record doesn't know the field, which is not the same as a changed value.
// Otherwise the key's position is also the position of the checksum.
std::optional<uint16_t> ContentRecord::FindChecksum(const Snapshot& snapshot, const Field& field) const {
    auto& keys = fieldKeysByClass.at(snapshot.classHash);
    auto key = std::find(keys.begin(), keys.end(), field.key);
    if (key == keys.end()) return {};
    return snapshot.fieldChecksums[key - keys.begin()];
}
