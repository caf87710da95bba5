#include "core/persistence/failed_starts.h"

#include <fstream>

#include "engine/device/device.h"
#include "engine/object/log.h"
#include "engine/scene/frame.h"

namespace fs = std::filesystem;

namespace {

// A letter for each start that hasn't ended well, and the files of the last good one.
fs::path Note(const fs::path& folder) { return folder / "Starts.note"; }
fs::path Good(const fs::path& folder) { return folder / "Good"; }

bool isCounted = false;  // this start
const AtReset forget([] { isCounted = false; });

std::vector<fs::path> Rooms(const fs::path& folder) {
    std::vector<fs::path> files;
    std::error_code error;  // a folder that isn't there holds nothing
    for (auto& entry : fs::directory_iterator(folder, error))
        if (auto ending = entry.path().extension(); ending == ".roominfo" || ending == ".data")
            files.push_back(entry.path());
    return files;
}

}  // namespace

void FailedStarts::Begin(const fs::path& folder) {
    if (std::exchange(isCounted, true)) return;
    if (ReadFile(Note(folder)).size() >= 2) {
        LogError("Two starts have failed: the town goes back to how it was before");
        std::error_code error;
        for (auto& file : Rooms(folder)) {
            auto aside = file;
            fs::remove(aside += ".damaged", error);  // it may be the same file, and then renaming would do nothing
            fs::rename(file, aside, error);
        }
        for (auto& file : Rooms(Good(folder))) fs::rename(file, folder / file.filename(), error);
        fs::remove(Note(folder), error);
    }
    std::ofstream(Note(folder), std::ios::app) << '.';
}

void FailedStarts::End(const fs::path& folder) {
    std::error_code error;
    if (!fs::remove(Note(folder), error)) return;
    fs::remove_all(Good(folder), error);
    fs::create_directories(Good(folder), error);
    for (auto& file : Rooms(folder)) {
        auto copy = Good(folder) / file.filename();
        fs::create_hard_link(file, copy, error);  // enough, for a save replaces files and never changes them
        if (error) fs::copy_file(file, copy, error);
    }
}
