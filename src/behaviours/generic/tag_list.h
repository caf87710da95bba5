#pragma once
#include "behaviours/generic/lists.h"

// For scripts that work in some kinds of sockets.
inline bool IsListed(const std::vector<SensitiveType>& tags, const KTSocket* socket) {
    return socket && IsListed(tags, socket->socketTag);
}
