#pragma once
#include <filesystem>

// Keeps a saved room that ends the app from doing so at every start: the next one takes the room as it was at the last
// start that went well, or else as it is shipped. Who only closes the app meanwhile loses nothing.
struct FailedStarts {
    static void Begin(const std::filesystem::path& ownFolder);  // before the rooms are read
    static void Reading(const std::string& room);               // from now on; "" when none is read
    static void End(const std::filesystem::path& ownFolder);    // the town stands, and nothing was saved since
    static std::filesystem::path GoodCopy(const std::filesystem::path& file);  // as it was then; there may be none
};
