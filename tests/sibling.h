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
    void Do(Step step) {
        Begin(step);
        End();
    }
    void Begin(Step step);
    void End();   // waits for it, at the latest when this goes
    void Kill();  // in the middle of whatever it does

    // For steps:
    static const std::filesystem::path& Folder();  // the one that it was made with
    [[noreturn]] static void Die();                // it is killed here, and the step counts as ended

  private:
    void WaitForExit();

    pid_t process = 0;
    int wire = -1;
    bool isBusy = false;
};
