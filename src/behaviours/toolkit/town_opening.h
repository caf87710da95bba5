#pragma once
#include <utility>

#include "core/game/game_manager.h"

// Tells WhenLoaded whether the town is opened now. WhenLoaded also runs after a look at another app, but then machines
// run and doors are open, and all of that goes on. A script has it as a member, and asks it once in each WhenLoaded:
//
//     void WhenLoaded() override {
//         if (!opening.IsNow()) return;
//         …
//     }
class TownOpening {
  public:
    // Objects outside of `Things` start before the saved town is there, so for them this is true twice.
    bool IsNow() { return !std::exchange(isOver, KTGameManager::GameStarted()); }

  private:
    bool isOver = false;
};
