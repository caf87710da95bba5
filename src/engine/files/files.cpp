#include "engine/files/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>

#include "engine/object/log.h"

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& file) {
    try {
        return ReadFileIfExists(file);
    } catch (const std::system_error&) { return ""; }
}

std::string ReadFileIfExists(const fs::path& file) {
    auto fail = [&] { throw fs::filesystem_error("it can't be read", file, {errno, std::generic_category()}); };
    int handle = open(file.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (handle < 0 && (errno == ENOENT || errno == ENOTDIR || errno == ELOOP)) return "";
    if (handle < 0) fail();
    struct Closing {
        ~Closing() { close(handle); }
        int handle;
    } closing{handle};
    struct stat status;
    if (fstat(handle, &status) != 0) fail();
    if (!S_ISREG(status.st_mode)) return "";  // not a pipe, which could let us wait for ever
    constexpr off_t kLongest = 1 << 28;       // many times what the town writes; more may not fit into the memory
    if (status.st_size > kLongest) return "";
    std::string content(size_t(status.st_size), 0);
    for (size_t done = 0; done < content.size();) {
        auto count = read(handle, &content[done], content.size() - done);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) fail();
        if (count == 0) content.resize(done);
        done += size_t(count);
    }
    return content;
}

bool ReplaceFile(const fs::path& file, std::string_view content) {
    auto draft = file;
    draft += "." + std::to_string(getpid()) + ".new";  // sibling apps may write the same file at the same time
    int handle = open(draft.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    bool written = handle >= 0;
    for (size_t done = 0; written && done < content.size();) {
        auto count = write(handle, content.data() + done, content.size() - done);
        if (count < 0 && errno == EINTR) continue;
        written = count > 0;
        done += written ? size_t(count) : 0;
    }
    written = written && fsync(handle) == 0;
    int problem = errno;
    if (handle >= 0) close(handle);
    if (written && std::rename(draft.c_str(), file.c_str()) == 0) return true;
    LogError("can't write " + file.string() + ": " + std::strerror(written ? errno : problem));
    unlink(draft.c_str());
    return false;
}
