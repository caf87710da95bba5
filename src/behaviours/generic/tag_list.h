#pragma once
#include "core/objects/socket.h"

// For scripts that work in some kinds of sockets.
inline bool IsListed(const std::vector<SensitiveType>& tags, const SensitiveType& tag) {
    return std::find(tags.begin(), tags.end(), tag) != tags.end();
}
inline bool IsListed(const std::vector<SensitiveType>& tags, const KTSocket* socket) {
    return socket && IsListed(tags, socket->socketTag);
}
