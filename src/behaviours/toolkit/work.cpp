#include "behaviours/toolkit/work.h"

#include "core/persistence/sharing.h"

void TimedWork::Begin(KTBehaviour* machine, float seconds, std::function<void()> whenFinished) {
    Stop();
    finished = std::move(whenFinished);
    signs.Switch(true);
    ++run;
    machine->After(seconds, [this, thisRun = run] {
        if (run == thisRun) Finish();
    });
    if (isListening) return;
    isListening = true;
    KTSharing::Instance()->onBeforeSave.Add(machine, [this] { Finish(); });
}

void TimedWork::Finish() {
    auto whenFinished = finished;
    Stop();
    if (whenFinished) whenFinished();
}

void TimedWork::Stop() {
    if (!finished) return;
    finished = nullptr;
    ++run;
    signs.Switch(false);
    lock.Open();
}
