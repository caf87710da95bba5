#pragma once
#include "core/script.h"

// True for the sockets of a bed: whoever is put into one sleeps.
inline bool IsBed(const KTSocket* socket) {
    using Tag = KTTagsDefinitions::DefaultSocketTags;
    return socket->socketTag.IsEqual(Tag::CharSleepAreaLeft) || socket->socketTag.IsEqual(Tag::CharSleepAreaRight);
}
