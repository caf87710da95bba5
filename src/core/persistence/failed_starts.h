#pragma once
#include <filesystem>
#include <functional>
#include <span>
#include <string>

// Repairs the town after a start that failed because a saved room is damaged or makes the app crash. The next start
// takes the room's copy from the last good start, or else the room as it is shipped. These copies stay until the whole
// town has been saved again. Until then, each start repairs the room in the same way, however the app ended, so a
// player who closes the app loses nothing. Files that were set aside come back when the program or its content has
// changed. They also come back when the shipped town crashes, too, because then they weren't the cause.
struct FailedStarts {
    static void RepairTown(const std::filesystem::path& ownFolder);   // call it before anything reads the rooms
    static void BeginStart(const std::filesystem::path& ownFolder);   // call it right before the rooms are read
    static void SetRoomBeingRead(const std::filesystem::path& file);  // from now on; "" for none
    static void FinishStart(const std::filesystem::path& ownFolder);  // call it after the load, before the next save
    static std::filesystem::path GoodCopyOf(const std::filesystem::path& file);  // may not exist
    static bool HasGoodCopy(const std::filesystem::path& file);

    // Reads the file, or its good copy when the file is damaged or lost, or when the disk refuses it for long. Answers
    // the path that was read, or "".
    using Reader = std::function<void(std::span<const uint8_t>, const std::filesystem::path&)>;
    static std::filesystem::path ReadNewest(const std::filesystem::path& file, const Reader& read);
    // Whether a file was damaged or lost. Things that had been carried into it may be missing. False again after
    // FinishStart.
    static bool HasFoundDamage();
    // Whether the app crashed again after a room was replaced. The last update may be the cause, so older copies of
    // rooms don't get the things that the update has added.
    static bool HasCrashedAgain();
};
