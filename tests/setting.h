#pragma once
#include <cstdlib>
#include <filesystem>

// A number from the environment, or `otherwise`. Tests that try things at random take TOWN_SEED and TOWN_ROUNDS:
//     TOWN_SEED=7 TOWN_ROUNDS=10000 ./test 'Safety*'
inline int NumberFromEnvironment(const char* name, int otherwise) {
    auto* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

// The folder of the checkout from which these tests were built.
inline std::filesystem::path SourceFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../..";
}
