#include "core/persistence/failed_starts.h"

#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstring>
#include <set>

#include "core/basics/saved_files.h"
#include "core/game/rooms.h"
#include "core/persistence/travelling.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/lifecycle.h"
#include "engine/scene/transform.h"

namespace fs = std::filesystem;

namespace {

// Starts.note has a line for each start that has crashed: the room that caused it, if that is known, by the name of its
// file, because several rooms may have one name. The folder Good has the files of the last good start.
fs::path NoteFile(const fs::path& folder) { return folder / "Starts.note"; }
fs::path GoodFolder(const fs::path& folder) { return folder / "Good"; }
fs::path SuspectsFile(const fs::path& folder) { return folder / "Suspects.note"; }  // the version that crashed
constexpr auto kRoomsAreInnocent = "/\n";  // after a note that begins with this, no room is replaced any more

bool hasBegun = false;  // BeginStart was called in this start
bool hasFoundDamage = false;
bool hasCrashedAgain = false;  // soon after a room was replaced

// ---- during a crash

constexpr std::array kCrashes = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
std::array<struct sigaction, kCrashes.size()> usualHandlers;
int openNote = -1;  // the open file Starts.note, while crashes are watched
std::array<char, 256> roomBeingRead;
List<std::pair<const Transform*, std::string>> watchedRooms;  // with the names of their files

void StopWatching() {
    if (openNote < 0) return;
    for (size_t i = 0; i < kCrashes.size(); ++i) sigaction(kCrashes[i], &usualHandlers[i], nullptr);
    close(openNote);
    openNote = -1;
}

const char* RoomAround(const Transform* part) {
    for (; part; part = part->Parent().get())
        for (auto& [room, name] : watchedRooms)
            if (room == part) return name.c_str();
    return "";
}

// The handler of crash signals: writes the room's name into the note. It must not allocate memory.
void HandleCrash(int signal) {
    const char* room = roomBeingRead.data();
    if (!*room && Lifecycle::running) room = RoomAround(Lifecycle::running->transform);
    bool isWritten = write(openNote, room, std::strlen(room)) >= 0 && write(openNote, "\n", 1) == 1;
    static_cast<void>(isWritten);  // on a full disk there is no note, and the next start reads the same room
    StopWatching();
    raise(signal);
}

void WatchForCrashes(const fs::path& folder) {
    openNote = open(NoteFile(folder).c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
    if (openNote < 0) return;
    static std::array<char, 1 << 16> ownStack;  // for the handler, because endless recursion uses up the normal stack
    stack_t stack{};
    if (sigaltstack(nullptr, &stack) == 0 && stack.ss_flags & SS_DISABLE) {
        stack = {ownStack.data(), 0, ownStack.size()};
        sigaltstack(&stack, nullptr);
    }
    struct sigaction action {};
    action.sa_handler = HandleCrash;
    action.sa_flags = SA_ONSTACK;
    for (size_t i = 0; i < kCrashes.size(); ++i) sigaction(kCrashes[i], &action, &usualHandlers[i]);
}

const AtReset forgetStart([] {
    hasBegun = hasFoundDamage = hasCrashedAgain = false;
    roomBeingRead = {};
    watchedRooms.clear();
    StopWatching();
});

// ---- repair at the next start

List<fs::path> SavedFilesIn(const fs::path& folder) {
    List<fs::path> files;
    std::error_code error;  // a missing folder has no files
    for (auto& entry : fs::directory_iterator(folder, error)) {
        if (auto ending = entry.path().extension(); ending == ".roominfo" || ending == ".data")
            files.push_back(entry.path());
    }
    return files;
}

// Also of the files that were lost, but have a good copy.
std::set<fs::path> NamesOfSavedFiles(const fs::path& folder) {
    std::set<fs::path> names;
    for (auto& in : {folder, GoodFolder(folder)})
        for (auto& file : SavedFilesIn(in)) names.insert(file.filename());
    return names;
}

// A copy keeps the time at which the file was written.
bool IsCopyOf(const fs::path& copy, const fs::path& file) {
    std::error_code error, fileError;
    bool isAsOld = fs::last_write_time(copy, error) == fs::last_write_time(file, fileError);
    return isAsOld && !error && !fileError && fs::file_size(copy, error) == fs::file_size(file, fileError);
}

// Sets aside the newest version of a file: the file itself, then its good copy, then the damaged file, which is only
// searched for lost things. False when there is no version left.
bool SetAsideNewest(const fs::path& file) {
    std::error_code error;
    for (auto& newest : {file, FailedStarts::GoodCopyOf(file), DamagedPathOf(file)}) {
        if (fs::exists(newest, error)) {
            fs::rename(newest, DamagedPathOf(newest), error);
            return true;
        }
    }
    return false;
}

std::string LastLineOf(const std::string& text) {
    auto lines = text.substr(0, text.find_last_not_of('\n') + 1);
    return lines.substr(lines.rfind('\n') + 1);
}

// Whether the file belongs to a room of the scene, or to one that content no longer has.
bool IsOfRoom(const fs::path& file) {
    std::error_code error;
    auto rooms = GameObject::FindAll<KTRoom>(Inactive::Include);
    return fs::exists(file, error) || FailedStarts::HasGoodCopy(file) ||
           std::ranges::any_of(rooms, [&](auto* room) { return Travelling::FileOf(*room) == file; });
}

// Brings back all files that were set aside, unless newer files have replaced them.
void BringBackFiles(const fs::path& folder) {
    std::error_code error;
    for (auto& in : {folder, GoodFolder(folder)}) {
        std::set<fs::path> files;
        for (auto& entry : fs::directory_iterator(in, error)) files.insert(entry.path());
        for (auto& file : files) {
            auto original = OriginalPathOf(file);
            if (!fs::exists(original, error)) fs::rename(file, original, error);
        }
    }
}

}  // namespace

void FailedStarts::RepairTown(const fs::path& folder) {
    if (hasBegun) return;
    TempFileHolder::FinishMove(GoodFolder(folder));
    std::error_code error;
    auto version = ReadFile(SuspectsFile(folder));
    if (!version.empty() && version != Content::Version()) {
        BringBackFiles(folder);
        for (auto& file : {SuspectsFile(folder), NoteFile(folder)}) fs::remove(file, error);
    }
    auto crashes = ReadFile(NoteFile(folder));
    auto room = LastLineOf(crashes);
    bool isKnown = IsOfRoom(folder / (room + ".roominfo"));
    bool areTwo = std::count(crashes.begin(), crashes.end(), '\n') >= 2;
    if (crashes.starts_with(kRoomsAreInnocent) || (!isKnown && !areTwo)) return;
    auto names = isKnown ? std::set<fs::path>{room + ".roominfo"} : NamesOfSavedFiles(folder);
    bool isAnyLeft = false;
    for (auto& name : names) isAnyLeft |= SetAsideNewest(folder / name);
    hasCrashedAgain = version == Content::Version();
    if (isAnyLeft) {
        LogError(isKnown ? "The last start has crashed in " + room + ": that room goes back to how it was before"
                         : "Two starts have crashed: the town goes back to how it was before");
        fs::remove(NoteFile(folder), error);
        ReplaceFile(SuspectsFile(folder), Content::Version());
    } else {
        LogError("The town crashes as it is shipped, too: what was saved is back");
        BringBackFiles(folder);
        ReplaceFile(NoteFile(folder), kRoomsAreInnocent);
    }
}

void FailedStarts::BeginStart(const fs::path& folder) {
    if (hasBegun) return;
    hasBegun = true;
    for (auto* room : KTRoom::All()) watchedRooms.emplace_back(room->transform, Travelling::FileOf(*room).stem());
    WatchForCrashes(folder);
}

void FailedStarts::SetRoomBeingRead(const fs::path& file) {
    roomBeingRead = {};
    file.stem().native().copy(roomBeingRead.data(), roomBeingRead.size() - 1);
}

void FailedStarts::FinishStart(const fs::path& folder) {
    StopWatching();
    std::error_code error;
    bool isWhole = !std::exchange(hasFoundDamage, false);
    bool isFirstCall = fs::remove(NoteFile(folder), error);  // BeginStart has made the note
    if (!isFirstCall || !isWhole) return;
    fs::remove(SuspectsFile(folder), error);
    // All copies must be from the same start. Otherwise a thing could be in two rooms.
    try {
        TempFileHolder copies(GoodFolder(folder));
        for (auto& file : SavedFilesIn(folder)) {
            if (IsCopyOf(GoodCopyOf(file), file)) continue;  // most rooms haven't changed
            auto draft = copies.AddFile(GoodCopyOf(file));
            CopyFile(file, draft);
            fs::last_write_time(draft, fs::last_write_time(file));
        }
        copies.MoveWithoutFlushing();
    } catch (const std::system_error& problem) {
        // The town itself tells the player when its disk is full or can only be read.
        LogInfo(std::string("no copies of the rooms are kept: ") + problem.what());
    }
}

fs::path FailedStarts::GoodCopyOf(const fs::path& file) { return GoodFolder(file.parent_path()) / file.filename(); }

bool FailedStarts::HasGoodCopy(const fs::path& file) {
    std::error_code error;
    return fs::exists(GoodCopyOf(file), error);
}

fs::path FailedStarts::ReadNewest(const fs::path& file, const Reader& read) {
    auto canRead = [&](const fs::path& from) { return ReadOrSetAside(from, [&](auto bytes) { read(bytes, from); }); };
    if (canRead(file)) return file;
    auto copy = GoodCopyOf(file);
    for (auto& trace : {file, copy, DamagedPathOf(file)}) hasFoundDamage |= fs::exists(fs::symlink_status(trace));
    if (!canRead(copy)) return {};
    LogWarning(file.string() + " is now as it was at the last start that went well");
    return copy;
}

bool FailedStarts::HasFoundDamage() { return hasFoundDamage; }
bool FailedStarts::HasCrashedAgain() { return hasCrashedAgain; }
