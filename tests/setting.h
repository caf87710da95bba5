#pragma once
#include <cstdlib>

// What the environment says instead: TOWN_SEED=7 ./test 'Safety*'.
inline int Setting(const char* name, int otherwise) {
    auto* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}
