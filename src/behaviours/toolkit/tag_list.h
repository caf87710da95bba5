#pragma once
#include "behaviours/toolkit/lists.h"

// Whether the socket has one of the tags. For scripts that work only in some kinds of sockets.
inline bool IsListed(const std::vector<SensitiveType>& tags, const KTSocket* socket) {
    return socket && IsListed(tags, socket->socketTag);
}
