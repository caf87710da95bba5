#pragma once
#include <utility>

// Sets a bool until the end of the block, then restores it: Setting quiet(Physics2D::queriesHitTriggers, false);
class Setting {
  public:
    Setting(bool& which, bool value) : which(which), before(std::exchange(which, value)) {}
    ~Setting() { which = before; }
    Setting(const Setting&) = delete;

  private:
    bool& which;
    bool before;
};
