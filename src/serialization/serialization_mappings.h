#pragma once
#include "engine/object/type.h"
#include "serialization/stream.h"

class SerializationTree;
class DeserializationTree;

// What rooms save of each class, made from the classes' descriptions when it is first asked for.
struct SerializationMappings {
    struct SerializationData;

    // A field as it stands in a stream.
    struct SavedField {
        // The engine's own components leave out what is as usual, and say yes or no by a field without a value.
        enum When : uint8_t { Always, Unless, IfOn, IfOff, AtMostOne };

        int32_t key;
        const ValueType* value;  // null: whether the component is enabled
        size_t offset = 0;
        const SerializationData* record = nullptr;  // of a record, or of a list's records
        When when = Always;
        int32_t usual = 0;       // not written when it has this value
        bool isEngines = false;  // of a component of the engine, which reckons with it
    };

    // A class with a form of its own. Bodies end where the reader ends.
    struct Form {
        std::function<void(void* object, SerializationTree& tree)> write;
        std::function<void(void* object, SerializationReader& body, DeserializationTree& tree)> read;
    };

    struct SerializationData {
        const Type* type;
        int32_t typeId;
        std::vector<SavedField> fields;  // in the order in which they are written
        const Form* form = nullptr;
        std::vector<std::pair<int32_t, size_t>> oldKeys;  // of fields whose class had another name, with their places

        // Quick for keys that come in order: next is where the one after the last was found.
        const SavedField* Find(int32_t key, size_t& next) const;
    };

    // Call it at start-up: two classes with one number, or two fields with one key, are reported here.
    static void Initialize();
    // Null for classes that aren't described or aren't saved.
    static const SerializationData* Find(const Type& type);
    static const SerializationData* Find(int32_t typeId);
    static SavedField FieldOf(int32_t key, const ValueType& value);

    static void SetForm(const Type& type, Form form);
};

// Gives a class its own form in saved rooms, instead of its described fields:
// static const SavedAs<KTIdentifier> identifiers(WriteIdentifier, ReadIdentifier);
template <class T>
struct SavedAs {
    using Writer = void (*)(T& object, SerializationTree& tree);
    using Reader = void (*)(T& object, SerializationReader& body, DeserializationTree& tree);

    SavedAs(Writer write, Reader read) {
        SerializationMappings::SetForm(
            TypeOf<T>(), {[write](void* o, auto& tree) { write(*static_cast<T*>(o), tree); },
                          [read](void* o, auto& body, auto& tree) { read(*static_cast<T*>(o), body, tree); }});
    }
};
