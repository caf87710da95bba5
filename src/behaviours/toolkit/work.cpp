/*
 * Keeps one timed work at a time: Begin drops the earlier one without its callback, and the timer
 * or a save calls Finish. The stored callback doubles as the sign that a work runs.
 */
#include "behaviours/toolkit/work.h"

#include "core/persistence/sharing.h"

void TimedWork::Begin(KTBehaviour* machine, float seconds, std::function<void()> whenFinished) {
    Stop();
    finished = std::move(whenFinished);
    signs.Switch(true);
    ++runNumber;
    machine->After(seconds, [this, thisRun = runNumber] {
        // Replacing run 3 makes the number 4 in Stop and 5 in Begin, so the timer of run 3 no
        // longer matches.
        if (runNumber == thisRun) Finish();
    });
    if (hasSaveListener) return;
    hasSaveListener = true;
    KTSharing::Instance()->onBeforeSave.Add(machine, [this] { Finish(); });
}

void TimedWork::Finish() {
    // Copied because Stop clears it, and called last so that it can Begin new work.
    auto whenFinished = finished;
    Stop();
    if (whenFinished) whenFinished();
}

void TimedWork::Stop() {
    if (!finished) return;
    finished = nullptr;
    ++runNumber;
    signs.Switch(false);
    lock.Open();
}

// A work that has ended serves the next thing. So there are never more than run at once, however many things come.
TimedWork& TimedWorks::Of(const Object* thing) {
    auto ended = std::ranges::find_if(works, [](auto& work) { return !work.second; });
    if (works.contains(thing) || ended == works.end()) return works[thing];
    // Moving the map node changes its key without copying the work, which can't be copied.
    auto work = works.extract(ended);
    work.key() = thing;
    return works.insert(std::move(work)).position->second;
}

TimedWorks::operator bool() const {
    return std::ranges::any_of(works, [](auto& work) { return bool(work.second); });
}
