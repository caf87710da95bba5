#include "serialization/assets/file_lock.h"

#include <fcntl.h>
#include <unistd.h>

#include <utility>

bool FileLock::Lock(const std::filesystem::path& filePath) {
    if (IsLocked()) return true;
    int file = open(filePath.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (file < 0) return false;
    struct flock firstByte = {};
    firstByte.l_type = F_WRLCK, firstByte.l_whence = SEEK_SET, firstByte.l_len = 1;
    // Of this open file, not of the process: closing another one by that name wouldn't end it.
    if (fcntl(file, F_OFD_SETLK, &firstByte) != 0 || pwrite(file, "\xFF", 1, 0) != 1) {
        close(file);
        return false;
    }
    lockFile = file;
    return true;
}

void FileLock::Unlock() {
    if (IsLocked()) close(std::exchange(lockFile, -1));
}
