#include "behaviours/toolkit/work.h"

#include "core/persistence/sharing.h"

void Work::Begin(KTBehaviour* machine, float seconds, std::function<void()> whenFinished) {
    Stop();
    finished = std::move(whenFinished);
    signs.Switch(true);
    machine->After(seconds, [this, mine = ++begun] {
        if (mine == begun) Finish();
    });
    if (!std::exchange(isListening, true)) KTSharing::Instance()->onBeforeSave.Add(machine, [this] { Finish(); });
}

void Work::Finish() {
    auto call = finished;
    Stop();
    if (call) call();
}

void Work::Stop() {
    if (!std::exchange(finished, nullptr)) return;
    ++begun;
    signs.Switch(false);
    lock.Open();
}
