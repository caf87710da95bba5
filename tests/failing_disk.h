#pragma once
#include <filesystem>
#include <random>

// A bad or full disk, or an app with too many open files. While this object exists, about one of `every` calls that
// touch files below the folder fails, at random. The same seed refuses the same calls.
class FailingDisk {
  public:
    FailingDisk(std::filesystem::path folder, unsigned seed, unsigned every);
    FailingDisk(std::filesystem::path folder, int only);  // only the call with this number fails; the first is 1
    ~FailingDisk();
    FailingDisk(const FailingDisk&) = delete;

    int Calls() const { return calls; }  // that touched the folder until now
    bool Refuses(const char* path);      // whether this call fails; if so, errno says why
    bool Refuses(int file);

  private:
    const std::string folder;
    std::mt19937 random;
    const unsigned every;
    const int failingCall = 0;
    int& calls;  // in memory that copies of the process share, because towns are saved by a copy
};
