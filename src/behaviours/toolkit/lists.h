#pragma once
#include "core/script.h"
#include "engine/math/random.h"

// A random element. An empty list gives an empty value, such as null.
template <class T>
T RandomOf(const std::vector<T>& list) {
    return list.empty() ? T() : list[size_t(Random::Index(int(list.size())))];
}

// A random index of a list with so many elements, but not the present one, unless it is the only one. 0 for no
// elements.
inline int OtherIndex(int present, int count) {
    return count > 1 ? (present + 1 + Random::Index(count - 1)) % count : 0;
}

// Whether the list has such an element.
template <class T, class U>
requires requires(const T& element, const U& wanted) { element == wanted; }
bool IsListed(const std::vector<T>& list, const U& wanted) {
    return std::find(list.begin(), list.end(), wanted) != list.end();
}

// Whether the socket has one of the tags. For scripts that work only in some kinds of sockets.
inline bool IsListed(const List<SensitiveType>& tags, const KTSocket* socket) {
    return socket && IsListed(tags, socket->socketTag);
}

// Removes an element, if the list has it. For lists of content and saved rooms that should be as long as another one.
template <class T>
void EraseAt(List<T>& list, std::ptrdiff_t index) {
    if (index < std::ssize(list)) list.erase(list.begin() + index);
}

// The index of an element, or `otherwise` when the list doesn't have it. Props with several looks find their saved look
// with it.
template <class T, class U>
int IndexOf(const std::vector<T>& list, const U& wanted, int otherwise) {
    auto match = std::find(list.begin(), list.end(), wanted);
    return match == list.end() ? otherwise : int(match - list.begin());
}
