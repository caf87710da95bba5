#pragma once
#include "core/script.h"

// For words that mean the same in small and capital letters, like tags.
inline std::string InSmallLetters(std::string text) {
    for (char& letter : text) letter = char(std::tolower(uint8_t(letter)));
    return text;
}

// Whether the name of a thing contains one of these parts.
inline bool NameContainsAny(const Object* thing, const List<std::string>& parts, Letters letters = Letters::AnyCase) {
    return std::ranges::any_of(parts, [&](auto& part) { return NameContains(thing, part, letters); });
}
