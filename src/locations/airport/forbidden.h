#pragma once
#include "core/script.h"

using ForbiddenWords = std::vector<std::string>;

// The airport's checks look for things whose names contain one of these words, in capital or small letters.
inline bool IsForbidden(const Object* thing, const ForbiddenWords& words) {
    return std::any_of(words.begin(), words.end(),
                       [&](auto& word) { return NameContains(thing, word, Letters::AnyCase); });
}
inline bool IsAnyForbidden(const std::vector<Ref<KTDraggableObject>>& things, const ForbiddenWords& words) {
    return std::any_of(things.begin(), things.end(), [&](auto& thing) { return IsForbidden(thing, words); });
}
