/*
 * Finds the folder for saves, tries it out on the disk and falls back to the app's own folder.
 * Both places end in the same group path, so they differ only in their root.
 */
#include "core/basics/directories.h"

#include <fstream>

#include "core/basics/game_informations.h"
#include "engine/device/device.h"
#include "engine/object/log.h"

namespace fs = std::filesystem;

namespace {

fs::path Group() {
    constexpr auto kLayout = "2";  // the version of the folder's layout
    // Without the asset, a default object supplies the family's name.
    auto informations = RuntimeGameInformations::Instance();
    return "group." + (informations ? informations->shareFolderType : RuntimeGameInformations().shareFolderType) + "/" +
           kLayout;
}

}  // namespace

fs::path FrameworkDirectories::GetSharingFolder(bool& isLocalPath) {
    auto folder = Folders::Shared() / Group();
    std::error_code error;
    fs::create_directories(folder, error);
    auto fault = error ? "Failed to create sharing directory " : "No access to sharing directory ";
    // Creating a folder that exists succeeds even if it can't be read, so listing it is the real
    // test. It overwrites error, which is why fault is chosen before.
    if (!error) fs::directory_iterator(folder, error);
    isLocalPath = bool(error);
    if (!isLocalPath) return folder;
    LogWarning(fault + error.message());
    return LocalSharingPath();
}

bool FrameworkDirectories::CanWrite(const fs::path& folder) {
    auto probe = folder / "AccessTest.tmp";
    bool canWrite = bool(std::ofstream(probe));
    std::error_code error;
    // The temporary stream is closed by now, so the probe can go.
    fs::remove(probe, error);
    if (!canWrite) LogWarning("Nothing is saved: " + folder.string() + " can only be read");
    return canWrite;
}

bool FrameworkDirectories::IsSharingFolder(const fs::path& folder) {
    return folder == Folders::Shared() / Group() || folder == Folders::Data() / Group();
}

fs::path FrameworkDirectories::LocalSharingPath() {
    auto folder = Folders::Data() / Group();
    std::error_code error;
    fs::create_directories(folder, error);
    if (error) LogError("Can't make " + folder.string() + ": " + error.message());
    return folder;
}
