#pragma once
#include <filesystem>

// Lets one process at a time in, by a lock on the first byte of a file. It ends with the process that holds it.
class FileLock {
  public:
    ~FileLock() { Unlock(); }
    // At once or not at all. On failure errno says why: EAGAIN when another process is in.
    bool Lock(const std::filesystem::path& filePath);
    void Unlock();
    bool IsLocked() const { return lockFile >= 0; }

  private:
    int lockFile = -1;
};

// A file to read and write, made when there is none, or -1. Where nothing may be written it can only be read. What is
// called so and can't be one, as a folder or a pipe, is set aside.
int OpenOrCreate(const std::filesystem::path& file);
