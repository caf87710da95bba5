#pragma once
#include <filesystem>

// A lock that one process at a time can hold, on the first byte of a file. It ends when that process ends. If the file
// may only be read, several processes can hold it.
class FileLock {
  public:
    ~FileLock() { Unlock(); }
    // Never waits. On failure errno says why: EAGAIN when another process holds the lock.
    bool Lock(const std::filesystem::path& filePath);
    void Unlock();
    bool IsLocked() const { return lockFile >= 0; }

  private:
    int lockFile = -1;
};

// Opens a file to read and write, and creates it when there is none. -1 on failure. Without the right to write, the
// file is opened only to read. A folder or a pipe with this name is renamed first, to make room for the file.
int OpenOrCreate(const std::filesystem::path& file);
