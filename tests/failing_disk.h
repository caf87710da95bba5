#pragma once
#include <filesystem>
#include <random>

// While it lives, every so many calls that touch files below a folder fail, as a bad or full disk and an app with too
// many open files make them. The same seed refuses the same calls.
class FailingDisk {
  public:
    FailingDisk(std::filesystem::path folder, unsigned seed, unsigned every);
    FailingDisk(std::filesystem::path folder, int only);  // that call alone fails; the first is 1
    ~FailingDisk();
    FailingDisk(const FailingDisk&) = delete;

    int Calls() const { return calls; }  // until now
    bool Refuses(const char* path);      // then errno says why
    bool Refuses(int file);

  private:
    const std::string folder;
    std::mt19937 random;
    const unsigned every;
    const int only = 0;
    int calls = 0;
};
