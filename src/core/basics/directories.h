#pragma once
#include <filesystem>

// The folder in which the sibling apps keep their towns side by side.
struct FrameworkDirectories {
    // When the shared folder can't be read: LocalSharingPath, and isLocalPath becomes true.
    static std::filesystem::path GetSharingFolder(bool& isLocalPath);
    static bool CanWrite(const std::filesystem::path& folder);         // false: also writes a warning
    static std::filesystem::path LocalSharingPath();                   // this app's own, made when missing
    static bool IsSharingFolder(const std::filesystem::path& folder);  // the shared folder or the local one
};
