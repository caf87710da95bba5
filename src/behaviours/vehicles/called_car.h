#pragma once
#include "behaviours/generic/work.h"

// A car that comes at the touch of a button, with whoever sits in it; its driving is a work of the button's script, and
// over at the latest when the town is saved:
//
//     CalledCar drive;                                              // a member
//     drive.Go(this, car, away, entrance, 2, &Self::HandleArrived);  // along x, in two seconds
//     drive.lock.Close(button);                                     // until it is there
class CalledCar : public Work {
  public:
    template <class C, class B>
    void Go(C* caller, KTBehaviour* car, float from, float to, float seconds, void (B::*arrived)()) {
        Go(caller, car, from, to, seconds, [caller, arrived] { (caller->*arrived)(); });
    }
    void Go(KTBehaviour* caller, KTBehaviour* car, float from, float to, float seconds, std::function<void()> arrived);
};
