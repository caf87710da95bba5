#pragma once
#include "core/script.h"
#include "engine/math/random.h"

// Any one of them, by chance; null, or what else is nothing, when there are none.
template <class T>
T OneOf(const std::vector<T>& list) {
    return list.empty() ? T() : list[size_t(Random::Below(int(list.size())))];
}

template <class T, class U>
requires requires(const T& one, const U& wanted) { one == wanted; }
bool IsListed(const std::vector<T>& list, const U& wanted) {
    return std::find(list.begin(), list.end(), wanted) != list.end();
}

// Its place in the list. So what shows one of several looks finds with which it was left.
template <class T, class U>
int IndexOf(const std::vector<T>& list, const U& wanted, int otherwise) {
    auto found = std::find(list.begin(), list.end(), wanted);
    return found == list.end() ? otherwise : int(found - list.begin());
}
