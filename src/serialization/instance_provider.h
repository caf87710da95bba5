#pragma once
#include "serialization/deserialization_tree.h"
#include "serialization/serialization_tree.h"

// Writes how the record of an asset begins, and finds or makes the asset again from that. Each kind of asset has one.
struct InstanceProvider {
    // Writes the beginning of the record. True when the asset's fields must follow.
    bool (*writeHeader)(Object& asset, SerializationTree& tree);
    struct Found {
        Ref<Object> asset;          // null when it can't be found or made
        bool fieldsFollow = false;  // it was made new, and its fields must be read
    };
    Found (*findOrMake)(const Type& type, SerializationReader& header, DeserializationTree& tree);

    static const InstanceProvider& For(const Type& type);
};
