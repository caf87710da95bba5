#pragma once
#include "serialization/deserialization_tree.h"
#include "serialization/serialization_tree.h"

// How the record of an asset begins, and how the asset is found or made again from that.
struct InstanceProvider {
    // True when its fields are to follow.
    bool (*setupInstance)(Object& asset, SerializationTree& tree);
    // Null when it can't be had. Sets fieldsFollow when it was made new and waits for its fields.
    Ref<Object> (*getInstance)(const Type& type, SerializationReader& header, DeserializationTree& tree,
                               bool& fieldsFollow);

    static const InstanceProvider& For(const Type& type);
};
