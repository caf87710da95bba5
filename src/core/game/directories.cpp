/*
 * Chooses the folder for the towns: the one shared by the family if a file can be created there,
 * otherwise one in the app's own data. Both end in the same group path.
 */
#include "core/game/directories.h"

#include <fstream>

#include "engine/device/device.h"
#include "engine/object/log.h"

namespace fs = std::filesystem;

namespace {
const fs::path kGroup = "group.lumvik/2";  // the family, and the version of the folder's layout
}

fs::path FrameworkDirectories::GetSharingFolder(bool& isLocalPath) {
    auto folder = Folders::Shared() / kGroup, probe = folder / "AccessTest.tmp";
    std::error_code error;
    fs::create_directories(folder, error);
    // Creating a file is the real test of access. The stream closes with this statement, before
    // the file is removed, and a failed removal doesn't change the result.
    isLocalPath = error || !std::ofstream(probe);
    fs::remove(probe, error);
    if (!isLocalPath) return folder;
    LogWarning("No access to sharing directory " + folder.string());
    return LocalSharingPath();
}

bool FrameworkDirectories::IsSharingFolder(const fs::path& folder) {
    // Compares the paths as written, without asking the disk.
    return folder == Folders::Shared() / kGroup || folder == Folders::Data() / kGroup;
}

fs::path FrameworkDirectories::LocalSharingPath() {
    auto folder = Folders::Data() / kGroup;
    std::error_code error;
    fs::create_directories(folder, error);
    if (error) LogError("Can't make " + folder.string() + ": " + error.message());
    return folder;
}
