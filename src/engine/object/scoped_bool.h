#pragma once
#include <utility>

// Sets a bool until the end of the block, then restores it: ScopedBool loading(isLoading, true);
class ScopedBool {
  public:
    ScopedBool(bool& which, bool value) : which(which), before(std::exchange(which, value)) {}
    ~ScopedBool() { which = before; }
    ScopedBool(const ScopedBool&) = delete;

  private:
    bool& which;
    bool before;
};
