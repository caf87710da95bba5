#pragma once
#include "serialization/serialization_mappings.h"

// A row of a table in engine_components.cpp.
struct EngineField {
    int32_t key;
    const char* name;  // as in the class's description, or "enabled"
    SerializationMappings::SavedField::Rule rule = SerializationMappings::SavedField::Always;
    int32_t defaultValue = 0;
};

// How rooms save the engine's own components: by small numbers instead of hashed names. Empty for all other classes.
std::span<const EngineField> EngineFieldsOf(std::string_view className);
