/*
 * Takes and ends a lock by way of an open file handle: Lock keeps the handle that OpenOrCreate
 * gives it, and closing that handle in Unlock releases the lock.
 */
#include "serialization/assets/file_lock.h"

#include <fcntl.h>
#include <unistd.h>

#include "engine/object/log.h"

namespace fs = std::filesystem;

bool FileLock::Lock(const fs::path& filePath) {
    if (IsLocked()) return true;
    int file = OpenOrCreate(filePath);
    if (file < 0) return false;
    // OpenOrCreate may have fallen back to reading only, and a write lock needs a handle that can
    // write.
    bool canWrite = (fcntl(file, F_GETFL) & O_ACCMODE) == O_RDWR;
    struct flock firstByte = {};
    firstByte.l_type = canWrite ? F_WRLCK : F_RDLCK;
    firstByte.l_whence = SEEK_SET;
    firstByte.l_len = 1;
    // The lock belongs to this open file, not to the process: closing another handle of the file doesn't end it.
    if (fcntl(file, F_OFD_SETLK, &firstByte) != 0 || (canWrite && pwrite(file, "\xFF", 1, 0) != 1)) {
        // close may change errno, which the caller compares with EAGAIN to recognise a busy lock.
        int problem = errno;
        close(file);
        errno = problem;
        return false;
    }
    lockFile = file;
    return true;
}

void FileLock::Unlock() {
    if (IsLocked()) close(lockFile);
    lockFile = -1;
}

int OpenOrCreate(const fs::path& name) {
    std::error_code error;
    auto status = fs::status(name, error);
    bool isLoop = error == std::errc::too_many_symbolic_link_levels;
    // A link that leads back to itself has no readable status, so only the error reveals it.
    if (isLoop || (fs::exists(status) && !fs::is_regular_file(status))) {
        auto aside = name;
        fs::rename(name, aside += ".damaged", error);
        LogError(name.string() + " is no file; it now lies in " + aside.string());
    }
    int file = open(name.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NONBLOCK, 0644);
    bool isReadOnly = file < 0 && (errno == EACCES || errno == EROFS);
    return isReadOnly ? open(name.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK) : file;
}
