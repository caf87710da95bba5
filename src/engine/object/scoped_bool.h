#pragma once
#include <utility>

// Sets a bool until the end of the block, then restores it: ScopedBool loading(isLoading, true);
class ScopedBool {
  public:
    ScopedBool(bool& flag, bool value) : flag(flag), oldValue(std::exchange(flag, value)) {}
    ~ScopedBool() { flag = oldValue; }
    ScopedBool(const ScopedBool&) = delete;

  private:
    bool& flag;
    bool oldValue;
};
