#pragma once
#include "core/script.h"

// Whether the name of a thing contains one of these parts.
inline bool NameContainsAny(const Object* thing, const std::vector<std::string>& parts,
                            Letters letters = Letters::AnyCase) {
    return std::ranges::any_of(parts, [&](auto& part) { return NameContains(thing, part, letters); });
}
