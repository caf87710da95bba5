/*
 * Keeps timers in a list, and Run calls those that are due. Removing only marks an entry, which
 * Run erases before its next walk, so a called handler may add and remove timers without shifting
 * the entries.
 */
#include "core/game/timed_events.h"

#include "engine/scene/frame.h"

void TimedEventsDispatcher::AddTimedEvent(Handler<void()> called, float delay, bool beginNow) {
    // A next time of 0 has already passed, so the first call comes with the next Run.
    events.push_back({std::move(called), delay, beginNow ? 0 : Time::Now() + delay});
}

void TimedEventsDispatcher::RemoveTimedEvent(const Handler<void()>& called) {
    auto found = std::find_if(events.begin(), events.end(), [&](auto& event) { return event.Called == called; });
    if (found != events.end()) found->removed = true;
}

void TimedEventsDispatcher::SetTimedEventInterval(const Handler<void()>& called, float interval) {
    auto found = std::find_if(events.begin(), events.end(), [&](auto& event) { return event.Called == called; });
    if (found != events.end()) found->delayBetwenCalls = interval;
}

float TimedEventsDispatcher::GetTimedEventInterval(const Handler<void()>& called) const {
    auto found = std::find_if(events.begin(), events.end(), [&](auto& event) { return event.Called == called; });
    return found == events.end() ? -1 : found->delayBetwenCalls;
}

void TimedEventsDispatcher::Run() {
    std::erase_if(events, [](auto& event) { return event.removed || !event.Called.Owner(); });
    for (size_t i = 0; i < events.size(); ++i) {  // it may grow: what is added now and already due is called now
        if (events[i].nextTime > Time::Now()) continue;
        // Counts from now, not from the missed time: due at 10 with an interval of 5, but run at
        // 22, it is called once and next at 27.
        events[i].nextTime = Time::Now() + events[i].delayBetwenCalls;
        // A copy, because the handler may add events, and the growing vector would move the
        // original away during the call.
        auto called = events[i].Called;
        // Asked again, as an earlier call in this pass may have destroyed the owner.
        if (auto* owner = called.Owner()) Guarded(owner, "a timed event", called);
    }
}
