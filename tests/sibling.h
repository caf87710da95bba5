#pragma once
#include <sys/types.h>

#include <filesystem>

// A separate process, for tests in which sibling apps run side by side. It runs the steps that the test gives it. A
// failure in a step fails the test.
class Sibling {
  public:
    // Main calls this before anything else runs. Siblings are copies of the program in that state, so they start
    // quickly.
    static void Prepare();

    explicit Sibling(const std::filesystem::path& folder);
    ~Sibling();
    Sibling(const Sibling&) = delete;

    using Step = void (*)();  // a lambda without captures
    void Run(Step step) {
        StartStep(step);
        WaitForStep();
    }

    void StartStep(Step step);
    void WaitForStep();  // waits for the end of the step; so does the destructor
    void Kill();         // ends the process, even in the middle of a step

    // Called by steps, in the sibling:
    static const std::filesystem::path& Folder();  // the constructor's folder
    [[noreturn]] static void Die();                // kills the sibling here; the step counts as done

  private:
    void WaitForExit();

    pid_t process = 0;
    int wire = -1;
    bool isBusy = false;
};
