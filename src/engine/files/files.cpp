/*
 * Reads, replaces and copies files with POSIX calls, whose handles OpenFile closes on each way
 * out, exceptions included. ReadFile turns errors into an empty text, while ReadFileIfExists and
 * CopyFile throw and ReplaceFile logs and returns false.
 */
#include "engine/files/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>
#include <vector>

#include "engine/object/log.h"

namespace fs = std::filesystem;

namespace {

// Must not be copied, since each copy would close the same handle.
struct OpenFile {
    ~OpenFile() {
        if (handle >= 0) close(handle);
    }
    int handle;  // -1: it couldn't be opened
};

bool WriteAll(int handle, std::string_view content) {
    while (!content.empty()) {
        auto count = write(handle, content.data(), content.size());
        if (count < 0 && errno == EINTR) continue;
        // A count of 0 is a failure too, otherwise the loop might not end.
        if (count <= 0) return false;
        content.remove_prefix(size_t(count));
    }
    return true;
}

}  // namespace

std::string ReadFile(const fs::path& file) {
    try {
        return ReadFileIfExists(file);
    } catch (const std::system_error&) { return ""; }
}

std::string ReadFileIfExists(const fs::path& file) {
    // Reads errno when called, so it must directly follow the call that failed.
    auto fail = [&] { throw fs::filesystem_error("it can't be read", file, {errno, std::generic_category()}); };
    // Without O_NONBLOCK, opening a pipe would wait for a writer.
    OpenFile source{open(file.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)};
    if (source.handle < 0 && (errno == ENOENT || errno == ENOTDIR || errno == ELOOP)) return "";
    struct stat status;
    if (source.handle < 0 || fstat(source.handle, &status) != 0) fail();
    if (!S_ISREG(status.st_mode)) return "";  // not a pipe, which could let us wait for ever
    constexpr off_t kLongest = 1 << 28;       // many times what the town writes; more may not fit into the memory
    if (status.st_size > kLongest) return "";
    std::string content(size_t(status.st_size), 0);
    for (size_t done = 0; done < content.size();) {
        auto count = read(source.handle, &content[done], content.size() - done);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) fail();
        // The file has become shorter since fstat. Cutting the text to what was read also ends the
        // loop.
        if (count == 0) content.resize(done);
        done += size_t(count);
    }
    return content;
}

bool ReplaceFile(const fs::path& file, std::string_view content) {
    // The draft lies in the same folder, so rename can swap it in at one stroke, and readers see
    // either the old or the new content.
    auto draft = file;
    draft += "." + std::to_string(getpid()) + ".new";  // sibling apps may write the same file at the same time
    OpenFile opened{open(draft.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644)};
    // The data must reach the disk before the rename, or a crash could leave the new name with
    // incomplete content.
    bool isWritten = opened.handle >= 0 && WriteAll(opened.handle, content) && fsync(opened.handle) == 0;
    if (isWritten && std::rename(draft.c_str(), file.c_str()) == 0) return true;
    LogError("can't write " + file.string() + ": " + std::strerror(errno));
    // Comes after the log, because unlink may change errno.
    unlink(draft.c_str());
    return false;
}

void CopyFile(const fs::path& from, const fs::path& to) {
    auto fail = [&] { throw fs::filesystem_error("it can't be copied", from, to, {errno, std::generic_category()}); };
    OpenFile source{open(from.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)};
    if (source.handle < 0) fail();
    // Opened after the source, so a missing source leaves the target as it was. From here on the
    // old content is gone, even if the copy fails midway.
    OpenFile copy{open(to.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_NONBLOCK | O_CLOEXEC, 0644)};  // it may be a pipe
    if (copy.handle < 0) fail();
    std::vector<char> part(1 << 18);
    while (auto count = read(source.handle, part.data(), part.size())) {
        if (count < 0 && errno == EINTR) continue;
        if (count < 0 || !WriteAll(copy.handle, {part.data(), size_t(count)})) fail();
    }
}
