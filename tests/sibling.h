#pragma once
#include <sys/types.h>

#include <filesystem>

// A process of its own, for what sibling apps do side by side. It does what the test tells it; its failures are the
// test's.
class Sibling {
  public:
    // For main, before anything else runs: siblings are copies of the program as it is then, and so ready at once.
    static void Prepare();

    explicit Sibling(const std::filesystem::path& folder);
    ~Sibling();
    Sibling(const Sibling&) = delete;

    using Step = void (*)();  // a lambda without captures
    void Do(Step step) { Begin(step), End(); }
    void Begin(Step step);
    void End();   // waits for it
    void Kill();  // in the middle of whatever it does

    static const std::filesystem::path& Folder();  // for steps: the one that it was made with

  private:
    void WaitForExit();

    pid_t process = 0;
    int wire = -1;
};
