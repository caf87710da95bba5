#pragma once
#include "core/script.h"

// A mole or another figure that pops out of its hole to be hit, and sinks again. A script has it as a member, and the
// script's object is the parent of the figure:
//
//     Mole mole;
//     mole.figure = …, mole.showLook = [this](bool struck) { … };
//     co_await mole.Rise();  // the figure can be hit from now on: if (mole.IsUp()) mole.Hit();
//     co_await mole.Stay();
//     co_await mole.Sink();  // after a hit the figure stays up a moment longer
//
// A game with its own hammer calls Aim when the hammer comes down, and Hit when it lands. The figure stays up until
// then.
class Mole {
  public:
    Ref<Transform> figure;
    Vector2 hidden, shown{0, 0.45f};                                             // its places, seen from the hole
    float riseTime = 0.25f, waitTime = 1.5f, dazedTime = 0.2f, sinkTime = 0.2f;  // seconds; dazed: up after a hit
    std::function<void(bool struck)> showLook;

    Routine Rise();  // ends early when it is hit
    Routine Stay();  // until it is hit, or has waited long enough
    Routine Sink();
    void Hide();  // at once
    void Aim() { state = Aimed; }
    void Hit() { state = Struck; }
    bool IsUp() const { return state == Up; }

  private:
    enum State { Down, Up, Aimed, Struck } state = Down;
};
