#pragma once
#include "saved_town.h"

// An app in a process of its own, which does what the test tells it. Its failures are the test's.
class SiblingApp {
  public:
    SiblingApp(const std::filesystem::path& folder, const std::string& name);
    ~SiblingApp();
    SiblingApp(const SiblingApp&) = delete;

    using Step = void (*)();  // a lambda without captures
    void Do(Step step) { Begin(step), End(); }
    void Begin(Step step);
    void End();   // waits for it
    void Kill();  // in the middle of whatever it does

  private:
    pid_t process = 0;
    int wire = -1;
};
