/*
 * Gathers the files of one save in a draft folder and replaces the real ones only when the draft
 * is complete. Write and Remove put new contents and removal marks into the draft; Move renames
 * the whole draft in one step, and FinishMove then brings each file to its place, now or when the
 * next holder is made. An interruption before that rename leaves the old files as they were. The
 * reading functions at the end tell a damaged file, which gets another name, from one that the
 * disk refuses at the moment, which stays in place.
 */
#include "core/basics/saved_files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <map>

#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/object/object.h"
#include "engine/scene/frame.h"

namespace fs = std::filesystem;

namespace {

// Two folders that contain files under the same paths as in the shared folder. The save counts from the moment when
// kDraft is renamed to kMoving.
constexpr auto kDraft = "Save.draft", kMoving = "Save.moving";
constexpr auto kRemoved = ".removed";  // an empty file with this ending means: delete the file

// Takes the reason from errno, so nothing that may change errno can stand between the failed call
// and this one.
[[noreturn]] void Fail(const fs::path& file) {
    throw fs::filesystem_error("it can't be written", file, std::error_code(errno, std::generic_category()));
}

class OpenFile {
  public:
    OpenFile(const fs::path& name, int mode) : name(name), handle(open(name.c_str(), mode | O_CLOEXEC, 0644)) {
        if (handle < 0) Fail(name);
    }

    ~OpenFile() { close(handle); }
    OpenFile(const OpenFile&) = delete;

    void Write(std::string_view content) {
        while (!content.empty()) {
            // One call may take only a part of the content, so the loop goes on with the rest. A
            // signal that interrupts it is no failure.
            auto count = write(handle, content.data(), content.size());
            if (count < 0 && errno == EINTR) continue;
            if (count <= 0) Fail(name);
            content.remove_prefix(size_t(count));
        }
    }

    // The disk begins to write while the next files are made, so Flush takes half the time.
    void BeginFlush() { sync_file_range(handle, 0, 0, SYNC_FILE_RANGE_WRITE); }
    void Flush() {
        if (fsync(handle) != 0 && errno != EINVAL) Fail(name);  // some disks can't flush a folder by itself
    }

  private:
    // Only a reference: the path has to outlive this object.
    const fs::path& name;
    const int handle;
};

}  // namespace

// The list is complete before the caller gets it, so a caller can rename or delete the files while
// it loops. A missing folder gives an empty list.
List<fs::path> FilesBelow(const fs::path& folder) {
    List<fs::path> files;
    if (!fs::is_directory(fs::symlink_status(folder))) return files;
    for (auto& entry : fs::recursive_directory_iterator(folder, fs::directory_options::skip_permission_denied))
        if (fs::is_regular_file(entry.symlink_status())) files.push_back(entry.path());
    return files;
}

static constexpr const char* kDamaged = ".damaged";

fs::path DamagedPathOf(fs::path file) { return file += kDamaged; }

// Takes off every ending that DamagedPathOf has added: a.json.damaged.damaged becomes a.json.
fs::path OriginalPathOf(fs::path aside) {
    while (aside.extension() == kDamaged) aside.replace_extension();
    return aside;
}

static void SetAside(const fs::path& file, const std::string& problem) {
    auto aside = DamagedPathOf(file);
    std::error_code error;
    fs::rename(file, aside, error);
    LogError("Fatal error: " + problem + "; the file now lies in " + aside.string());
}

TempFileHolder::TempFileHolder(fs::path sharedFolder) : folder(std::move(sharedFolder)) {
    // What a killed app left in kMoving is a finished save and is completed. A draft never became
    // one and is dropped.
    FinishMove(folder);
    std::error_code error;
    fs::remove_all(folder / kDraft, error);  // of an app that was killed while it wrote
}

TempFileHolder::~TempFileHolder() {
    std::error_code error;  // on an error, the next TempFileHolder removes it
    fs::remove_all(folder / kDraft, error);
}

// With the shared folder /shared, the target /shared/rooms/a becomes /shared/Save.draft/rooms/a.
// The target must lie below the shared folder.
fs::path TempFileHolder::TempFileOf(const fs::path& target) const {
    return folder / kDraft / target.lexically_relative(folder);
}

fs::path TempFileHolder::AddFile(const fs::path& target) {
    fs::create_directories(target.parent_path());
    // The later rename into this folder needs these rights. Asking now lets the save fail before
    // anything is replaced.
    if (access(target.parent_path().c_str(), W_OK | X_OK) != 0) Fail(target);
    auto temp = TempFileOf(target);
    fs::create_directories(temp.parent_path());
    auto isTarget = [&](auto& file) { return file.tempFile == temp; };
    // A target that is added twice keeps a single entry.
    if (std::ranges::none_of(buffer, isTarget)) buffer.push_back({temp, target});
    return temp;
}

void TempFileHolder::Write(const fs::path& target, std::span<const uint8_t> content) {
    Write(target, std::string_view(reinterpret_cast<const char*>(content.data()), content.size()));
}

void TempFileHolder::Write(const fs::path& target, std::string_view content) {
    // Its content couldn't be read and may still be good, so it isn't replaced.
    if (IsRefusedByDisk(target)) return;
    auto temp = AddFile(target);
    // AddFile comes first, so an unchanged target is in the buffer too, and the draft folder
    // exists for the rename in Move.
    if (IsUnchanged(target, content)) return;
    OpenFile file(temp, O_WRONLY | O_CREAT | O_TRUNC);
    file.Write(content);
    file.BeginFlush();
}

// Whether the target will have this content without a write. Most rooms haven't changed.
bool TempFileHolder::IsUnchanged(const fs::path& target, std::string_view content) const {
    auto relativePath = target.lexically_relative(folder);
    // The file in place only counts when nothing waits for it. A waiting content or removal mark
    // would still change it later.
    for (auto* subfolder : {kDraft, kMoving}) {
        for (auto* ending : {"", kRemoved})
            if (fs::exists(folder / subfolder / (relativePath.string() + ending))) return false;
    }
    std::error_code error;
    // Empty content always counts as changed, so that removal marks are really made. Comparing the
    // sizes first spares reading a file of another length.
    return !content.empty() && fs::file_size(target, error) == content.size() && !error && ReadFile(target) == content;
}

void TempFileHolder::Remove(const fs::path& target) {
    auto mark = target;
    Write(mark += kRemoved, std::string_view());
}

std::string TempFileHolder::Read(const fs::path& target) const {
    auto temp = TempFileOf(target);
    return ReadShared(fs::exists(temp) ? temp : target);
}

void TempFileHolder::Move(SafeFrom safety) {
    if (buffer.empty()) return;
    bool isFlushed = safety == SafeFrom::PowerCuts;
    auto draft = folder / kDraft, moving = folder / kMoving;
    // The contents must be on the disk before the rename makes them count, or a power cut could
    // leave a finished save with incomplete files.
    if (isFlushed)
        for (auto& file : FilesBelow(draft)) OpenFile(file, O_RDONLY).Flush();
    // Files that an earlier save couldn't move are moved with this save, unless this save has newer ones.
    for (auto& file : FilesBelow(moving)) {
        auto target = folder / file.lexically_relative(moving);
        if (target.extension() == kRemoved) target.replace_extension();
        // A new content and a new mark both outweigh what waits: an old a.removed is skipped when
        // the draft has a or a.removed.
        auto mark = TempFileOf(target);
        if (fs::exists(mark) || fs::exists(mark += kRemoved)) continue;
        auto fileInDraft = draft / file.lexically_relative(moving);
        fs::create_directories(fileInDraft.parent_path());
        fs::rename(file, fileInDraft);
    }
    // The name must be free, because a rename can't replace a folder that still has files. What is
    // left here has been replaced by newer changes in the draft.
    fs::remove_all(moving);
    fs::rename(draft, moving);
    // Cleared only after the rename, so that a Move that threw earlier can be called again and
    // doesn't take the buffer for empty.
    buffer.clear();
    // From here on it is saved, whatever happens.
    if (isFlushed) RunGuarded(nullptr, "flushing the shared folder", [&] { OpenFile(folder, O_RDONLY).Flush(); });
    RunGuarded(nullptr, "moving what was saved", [&] { FinishMove(folder); });
}

void TempFileHolder::FinishMove(const fs::path& sharedFolder) {
    auto moving = sharedFolder / kMoving;
    bool areAllMoved = true;
    for (auto& file : FilesBelow(moving)) {
        auto target = sharedFolder / file.lexically_relative(moving);
        std::error_code error;
        if (target.extension() == kRemoved) {
            // The mark goes after its target. When the app is killed in between, the next call
            // finds the mark again, and removing a missing file is no error.
            fs::remove(target.replace_extension(), error);
            if (!error) fs::remove(file, error);
        } else {
            fs::create_directories(target.parent_path(), error);
            fs::rename(file, target, error);
        }
        if (!error) continue;
        areAllMoved = false;
        LogError("can't replace " + target.string() + " yet: " + error.message());
    }
    // Otherwise the folder stays for the next call, with only the files that are still to be
    // moved.
    if (areAllMoved) fs::remove_all(moving);
}

bool IsDeviceProblem(const std::exception& problem) {
    return As<const std::system_error>(&problem) || As<const std::bad_alloc>(&problem);
}

static std::map<fs::path, int> refusals;  // how often the disk has refused each file without a success in between
static constexpr int kMostRefusals = 3;
static const AtReset forgetRefusals([] { refusals.clear(); });

bool IsRefusedByDisk(const fs::path& file) {
    auto count = refusals.find(file);
    return count != refusals.end() && count->second >= kMostRefusals;
}

std::string ReadShared(const fs::path& file) {
    if (IsRefusedByDisk(file)) return "";
    try {
        auto content = ReadFileIfExists(file);
        refusals.erase(file);
        std::error_code error;
        // Empty content can mean that there is no file, an empty one or something else.
        // symlink_status looks at a link itself, so a link that leads nowhere counts as something
        // here, but not as a file below.
        bool isAnything = content.empty() && fs::exists(fs::symlink_status(file, error));
        bool isFile = isAnything && fs::is_regular_file(file, error);
        if (isAnything && !isFile) SetAside(file, file.string() + " is no file");
        if (isFile && !fs::is_empty(file, error) && !error) SetAside(file, file.string() + " is far too long");
        return content;
    } catch (const fs::filesystem_error& problem) {
        auto code = problem.code();
        bool isOurFault = code == std::errc::too_many_files_open || code == std::errc::too_many_files_open_in_system ||
                          code == std::errc::not_enough_memory;
        // The first two refusals throw. The third is logged and gives "", and from then on
        // IsRefusedByDisk answers without asking the disk. A lack of handles or memory says
        // nothing about this file, so it isn't counted.
        if (isOurFault || ++refusals[file] < kMostRefusals) throw;
        LogError(std::string(problem.what()) + "; it is left as it is until the next start");
        return "";
    }
}

bool ReadOrSetAside(const fs::path& file, const std::function<void(std::span<const uint8_t>)>& read) {
    std::string content = ReadShared(file);
    // An empty file that exists still goes to read, which decides whether it is damaged.
    if (content.empty() && (IsRefusedByDisk(file) || !fs::exists(fs::symlink_status(file)))) return false;
    try {
        read({reinterpret_cast<const uint8_t*>(content.data()), content.size()});
        return true;
    } catch (const std::exception& problem) {
        // The file may be fine, so it keeps its name and the caller hears of the problem.
        if (IsDeviceProblem(problem)) throw;
        SetAside(file, problem.what());
        return false;
    }
}
