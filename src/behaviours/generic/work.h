#pragma once
#include "behaviours/generic/signs.h"
#include "core/objects/touch_lock.h"

// What a machine does for a while: bake behind a closed door, fill a cup, wash, copy. Meanwhile its signs tell it, and
// what it needs is locked. It is finished at the latest when the town is saved, so that nothing is ever left half done.
// A member of its machine, which hears of the end by a method:
//
//     Work baking;
//     void Start() override { baking.signs = {.seen = lamp, .sound = LoopSound(hum), .effect = steam}; }
//     …
//     baking.Begin(this, 4, &Self::HandleBaked);
//     baking.lock.CloseAll(oven);  // opens by itself at the end
class Work {
  public:
    Signs signs;
    TouchLock lock;

    Work() = default;
    Work(const Work&) = delete;
    Work& operator=(const Work&) = delete;

    // Beginning again takes the place of what was going on, which is never heard of.
    template <class C, class B>
    void Begin(C* machine, float seconds, void (B::*finished)()) {
        Begin(machine, seconds, [machine, finished] { (machine->*finished)(); });
    }
    void Begin(KTBehaviour* machine, float seconds, std::function<void()> finished);
    void Finish();                                             // now; nothing when it doesn't work
    void Stop();                                               // unfinished
    explicit operator bool() const { return bool(finished); }  // while it works

  private:
    std::function<void()> finished;
    int begun = 0;
    bool isKnown = false;  // to the saves
};
