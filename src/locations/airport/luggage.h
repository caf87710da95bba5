#pragma once
#include "behaviours/toolkit/names.h"

// How the airport knows luggage: by words in the names of things.
inline bool IsSuitcase(const Object* thing) { return NameContains(thing, "suitcase", Letters::AnyCase); }

constexpr float kLyingSuitcase = -90;  // degrees, on scales and belts

// The checks look for things whose names contain one of these words, in capital or small letters.
using ForbiddenWords = List<std::string>;

inline bool IsAnyForbidden(const List<Ref<KTDraggableObject>>& things, const ForbiddenWords& words) {
    return std::ranges::any_of(things, [&](auto& thing) { return NameContainsAny(thing, words); });
}
