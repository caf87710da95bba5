#pragma once
#include "core/script.h"

// A figure that pops out of its hole to be hit, and sinks again. A member of its script, whose object holds the figure:
//
//     Mole mole;
//     mole.figure = …, mole.look = [this](bool struck) { … };
//     co_await mole.Rise();  // it can be hit from now on: if (mole.IsUp()) mole.Hit();
//     co_await mole.Stay();
//     co_await mole.Sink();  // a hit one stays up a moment longer
//
// A game with a hammer of its own calls Aim as that comes down, and Hit when it lands: until then the figure stays up.
class Mole {
  public:
    Ref<Transform> figure;
    Vector2 hidden, shown{0, 0.45f};                                // its places, seen from the hole
    float rises = 0.25f, waits = 1.5f, dazed = 0.2f, sinks = 0.2f;  // seconds; dazed: up after a hit
    std::function<void(bool struck)> look;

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
