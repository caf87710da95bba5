#include "core/basics/directories.h"

#include <fstream>

#include "engine/device/device.h"
#include "engine/object/log.h"

namespace fs = std::filesystem;

namespace {
const fs::path kGroup = "group.lumvik/2";  // the family, and the version of the folder's layout
}

fs::path FrameworkDirectories::GetSharingFolder(bool& isLocalPath) {
    auto folder = Folders::Shared() / kGroup;
    std::error_code error;
    fs::create_directories(folder, error);
    isLocalPath = fs::directory_iterator(folder, error) == fs::directory_iterator() && error;
    if (!isLocalPath) return folder;
    LogWarning("No access to sharing directory " + folder.string());
    return LocalSharingPath();
}

bool FrameworkDirectories::CanWrite(const fs::path& folder) {
    auto probe = folder / "AccessTest.tmp";
    bool canWrite = bool(std::ofstream(probe));
    std::error_code error;
    fs::remove(probe, error);
    if (!canWrite) LogWarning("Nothing is saved: " + folder.string() + " can only be read");
    return canWrite;
}

bool FrameworkDirectories::IsSharingFolder(const fs::path& folder) {
    return folder == Folders::Shared() / kGroup || folder == Folders::Data() / kGroup;
}

fs::path FrameworkDirectories::LocalSharingPath() {
    auto folder = Folders::Data() / kGroup;
    std::error_code error;
    fs::create_directories(folder, error);
    if (error) LogError("Can't make " + folder.string() + ": " + error.message());
    return folder;
}
