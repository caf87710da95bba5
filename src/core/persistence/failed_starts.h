#pragma once
#include <filesystem>

// Keeps a saved town that ends the app from doing so at every start: when two starts in a row didn't live to see it
// stand, the town goes back to how it was at the last one that did.
struct FailedStarts {
    static void Begin(const std::filesystem::path& ownFolder);  // before the rooms are read
    static void End(const std::filesystem::path& ownFolder);    // the town stands, and nothing was saved since
};
