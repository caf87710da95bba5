#pragma once
#include "core/script.h"

// Whether the name of a thing contains one of these parts, in capital or small letters.
inline bool NameContainsAny(const Object* thing, const std::vector<std::string>& parts) {
    return std::ranges::any_of(parts, [&](auto& part) { return NameContains(thing, part, Letters::AnyCase); });
}
