#pragma once
#include "engine/object/type.h"
#include "serialization/stream.h"

class SerializationTree;
class DeserializationTree;

// The tables of what rooms save of each class. They are made from the classes' descriptions at the first use.
struct SerializationMappings {
    struct SerializationData;

    // A field as it stands in a stream.
    struct SavedField {
        // The engine's own components leave out default values. IfOn writes an empty field for true, IfOff for false.
        // CappedAtOne writes 1 for all larger numbers.
        enum Rule : uint8_t { Always, UnlessDefault, IfOn, IfOff, CappedAtOne };

        int32_t key;
        const ValueType* value;  // null: whether the component is enabled
        size_t offset = 0;
        const SerializationData* record = nullptr;  // how to save a record, or a list's records
        Rule rule = Always;
        int32_t defaultValue = 0;     // with UnlessDefault: the value that isn't written
        bool isUsedByEngine = false;  // the engine calculates with it, so bad values are refused
    };

    // The functions of a class that is saved in its own way. The reader's end is the end of the object.
    struct Codec {
        std::function<void(void* object, SerializationTree& tree)> write;
        std::function<void(void* object, SerializationReader& body, DeserializationTree& tree)> read;
    };

    struct SerializationData {
        const Type* type;
        int32_t typeId;
        List<SavedField> fields;  // in the order in which they are written
        const Codec* codec = nullptr;
        List<std::pair<int32_t, size_t>> oldKeys;  // from before a class was renamed, with the field's place

        // nextField: where the search begins, 0 at first. Find sets it to the field after the one that it has found, so
        // keys in order are found at once.
        const SavedField* Find(int32_t key, size_t& nextField) const;
    };

    // Call it at start-up: two classes with one number, or two fields with one key, are reported here.
    static void Initialize();
    // Null for classes that aren't described or aren't saved.
    static const SerializationData* Find(const Type& type);
    static const SerializationData* Find(int32_t typeId);
    static SavedField FieldOf(int32_t key, const ValueType& value);

    static void SetCodec(const Type& type, Codec codec);
};

// Gives a class its own codec for saved rooms, instead of its described fields:
// static const CodecFor<KTIdentifier> identifiers(WriteIdentifier, ReadIdentifier);
template <class T>
struct CodecFor {
    using Writer = void (*)(T& object, SerializationTree& tree);
    using Reader = void (*)(T& object, SerializationReader& body, DeserializationTree& tree);

    CodecFor(Writer write, Reader read) {
        SerializationMappings::SetCodec(
            TypeOf<T>(), {[write](void* o, auto& tree) { write(*static_cast<T*>(o), tree); },
                          [read](void* o, auto& body, auto& tree) { read(*static_cast<T*>(o), body, tree); }});
    }
};
