#pragma once
#include <filesystem>

// Lets one process at a time in, by a lock on the first byte of a file. It ends with the process that holds it.
class FileLock {
  public:
    ~FileLock() { Unlock(); }
    bool Lock(const std::filesystem::path& filePath);  // at once or not at all
    void Unlock();
    bool IsLocked() const { return lockFile >= 0; }

  private:
    int lockFile = -1;
};
