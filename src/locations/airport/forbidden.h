#pragma once
#include "behaviours/toolkit/names.h"

// The airport's checks look for things whose names contain one of these words, in capital or small letters.
using ForbiddenWords = std::vector<std::string>;

inline bool IsAnyForbidden(const std::vector<Ref<KTDraggableObject>>& things, const ForbiddenWords& words) {
    return std::ranges::any_of(things, [&](auto& thing) { return NameContainsAny(thing, words); });
}
