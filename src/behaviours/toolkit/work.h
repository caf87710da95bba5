#pragma once
#include <map>

#include "behaviours/toolkit/signs.h"
#include "core/basics/touch_lock.h"

// A machine's work for some seconds: baking, filling a cup, washing, copying. Meanwhile its signs are shown, and its
// lock keeps fingers away. In a saved town the work is finished, so a restart finds nothing half done. A machine has it
// as a member, and names the method to call at the end:
//
//     TimedWork baking;
//     void Start() override { baking.signs = {.seen = lamp, .sound = LoopSound(hum), .effect = steam}; }
//     …
//     baking.Begin(this, 4, &Self::HandleBaked);
//     baking.lock.CloseAll(oven);  // opens by itself at the end
class TimedWork {
  public:
    Signs signs;
    TouchLock lock;

    TimedWork() = default;
    TimedWork(const TimedWork&) = delete;
    TimedWork& operator=(const TimedWork&) = delete;

    // A new Begin replaces the work that still runs. The method of the old work is never called.
    template <class C, class B>
    void Begin(C* machine, float seconds, void (B::*finished)()) {
        Begin(machine, seconds, [machine, finished] { (machine->*finished)(); });
    }

    void Begin(KTBehaviour* machine, float seconds, std::function<void()> finished);
    void Finish();                                             // at once; does nothing when no work runs
    void Stop();                                               // without calling the method
    explicit operator bool() const { return bool(finished); }  // while it works

  private:
    std::function<void()> finished;
    int runNumber = 0;  // the timer of an earlier run does nothing
    bool hasSaveListener = false;
};

// For a machine that works on several things at once: a work for each of them, as for each photo that slides out.
class TimedWorks {
  public:
    TimedWork& Of(const Object* thing);
    explicit operator bool() const;  // while one of them runs

  private:
    std::map<const Object*, TimedWork> works;
};
