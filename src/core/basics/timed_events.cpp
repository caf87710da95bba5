/*
 * Calls repeating handlers from one list when Run finds that their time has come. Removal only
 * marks an event, because a handler may remove one while Run goes through the list; a later Run
 * erases it, together with events whose owner is gone.
 */
#include "core/basics/timed_events.h"

#include "engine/scene/frame.h"

void TimedEventsDispatcher::AddTimedEvent(Handler<void()> handler, float delay, bool beginNow) {
    // The time 0 has long passed, so the first call doesn't wait for the delay.
    events.push_back({std::move(handler), delay, beginNow ? 0 : Time::Now() + delay});
}

TimedEventsDispatcher::TimedEvent* TimedEventsDispatcher::Find(const Handler<void()>& handler) {
    for (auto& event : events)
        if (event.Called == handler && !event.removed) return &event;
    return nullptr;
}

void TimedEventsDispatcher::RemoveTimedEvent(const Handler<void()>& handler) {
    if (auto* event = Find(handler)) event->removed = true;
}

void TimedEventsDispatcher::SetTimedEventInterval(const Handler<void()>& handler, float interval) {
    if (auto* event = Find(handler)) event->delayBetwenCalls = interval;
}

float TimedEventsDispatcher::GetTimedEventInterval(const Handler<void()>& handler) {
    auto* event = Find(handler);
    return event ? event->delayBetwenCalls : -1;
}

void TimedEventsDispatcher::Run() {
    std::erase_if(events, [](auto& event) { return event.removed || !event.Called.Owner(); });
    for (size_t i = 0; i < events.size(); ++i) {  // an event that is added now and already due is called now, too
        if (!Time::IsPast(events[i].nextTime)) continue;
        // Counted from now, not from the planned time: called at 100.3 with an interval of 60, it
        // is due again at 160.3.
        events[i].nextTime = Time::Now() + events[i].delayBetwenCalls;
        // A copy, because the handler may add events, which can move the list in memory.
        auto handler = events[i].Called;
        if (auto* owner = handler.Owner()) RunGuarded(owner, "a timed event", handler);
    }
}
