#pragma once
#include "core/script.h"

using ForbiddenWords = std::vector<std::string>;

// What the airport's checks look for: things whose names hold one of their words, in whatever letters.
inline bool IsForbidden(const Object* thing, const ForbiddenWords& words) {
    return std::any_of(words.begin(), words.end(),
                       [&](auto& word) { return NameContains(thing, word, Letters::AnyCase); });
}
inline bool IsAnyForbidden(const std::vector<Ref<KTDraggableObject>>& things, const ForbiddenWords& words) {
    return std::any_of(things.begin(), things.end(), [&](auto& thing) { return IsForbidden(thing, words); });
}
