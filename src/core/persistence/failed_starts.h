#pragma once
#include <filesystem>
#include <functional>
#include <span>

// Keeps a saved room that is damaged, or ends the app, from doing so at every start: the next one takes the room as it
// was at the last start that went well, or else as it is shipped. Nothing replaces the copies of that start before all
// of the town has been saved anew: until then each start mends it again in the same way, whatever ends the app. Who
// only closes the app meanwhile loses nothing. What was set aside comes back when the program or its content has
// changed, or when the town as it is shipped crashes, too: then it was never at fault.
struct FailedStarts {
    static void Mend(const std::filesystem::path& ownFolder);   // before anything else is known of the rooms
    static void Begin(const std::filesystem::path& ownFolder);  // before they are read
    static void Reading(const std::string& room);               // from now on; "" when none is read
    static void End(const std::filesystem::path& ownFolder);    // the town stands, and nothing was saved since
    static std::filesystem::path GoodCopy(const std::filesystem::path& file);  // as it was then; there may be none
    static bool HasCopy(const std::filesystem::path& file);

    // Reads that file, or where it is damaged, lost or refused for long, its copy. The answer is the one that was read;
    // "" when there is none.
    using Reader = std::function<void(std::span<const uint8_t>, const std::filesystem::path&)>;
    static std::filesystem::path ReadNewest(const std::filesystem::path& file, const Reader& read);
    // Some file had to be replaced so: what had been carried there may be nowhere now. False again after End.
    static bool IsMended();
    // Then what the last update brought may be at fault: copies of rooms that are older stay without it.
    static bool HasCrashedAgain();
};
