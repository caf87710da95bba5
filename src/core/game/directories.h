#pragma once
#include <filesystem>

// The folder in which the sibling apps keep their towns side by side.
struct FrameworkDirectories {
    // Falls back to LocalSharingPath, and says so, when the shared folder can't even be read.
    static std::filesystem::path GetSharingFolder(bool& isLocalPath);
    static bool CanWrite(const std::filesystem::path& folder);         // says so when not
    static std::filesystem::path LocalSharingPath();                   // this app's own, made when missing
    static bool IsSharingFolder(const std::filesystem::path& folder);  // one of these two
};
