#include "core/game/temp_files.h"

#include <random>

namespace fs = std::filesystem;

fs::path TempFileHolder::AddFile(const fs::path& target) {
    static std::random_device random;  // other apps of the family may use the same folder
    char name[32];
    std::snprintf(name, sizeof name, "%08x%08x.tmp", random(), random());
    return buffer.emplace_back(directory / name, target).tempFile;
}

void TempFileHolder::Move() {
    // The temporary folder may lie on another disk, from which nothing can be renamed: first everything is brought
    // beside its target, where a full disk still harms nobody.
    for (auto& [temp, target] : buffer) {
        auto beside = target;
        beside += ".new";
        std::error_code otherDisk;
        fs::rename(temp, beside, otherDisk);
        if (otherDisk) fs::copy_file(temp, beside, fs::copy_options::overwrite_existing), fs::remove(temp);
    }
    for (auto& [temp, target] : buffer) {
        auto beside = target;
        fs::rename(beside += ".new", target);
    }
    buffer.clear();
}
