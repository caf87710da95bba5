#pragma once
#include "core/script.h"

// Whoever is put there sleeps.
inline bool IsBed(const KTSocket* socket) {
    using Tag = KTTagsDefinitions::DefaultSocketTags;
    return socket->socketTag.IsEqual(Tag::CharSleepAreaLeft) || socket->socketTag.IsEqual(Tag::CharSleepAreaRight);
}
