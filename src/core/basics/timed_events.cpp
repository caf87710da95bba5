#include "core/basics/timed_events.h"

#include "engine/scene/frame.h"

void TimedEventsDispatcher::AddTimedEvent(Handler<void()> called, float delay, bool beginNow) {
    events.push_back({std::move(called), delay, beginNow ? 0 : Time::Now() + delay});
}

TimedEventsDispatcher::TimedEvent* TimedEventsDispatcher::Find(const Handler<void()>& called) {
    for (auto& event : events)
        if (event.Called == called && !event.removed) return &event;
    return nullptr;
}

void TimedEventsDispatcher::RemoveTimedEvent(const Handler<void()>& called) {
    if (auto* event = Find(called)) event->removed = true;
}

void TimedEventsDispatcher::SetTimedEventInterval(const Handler<void()>& called, float interval) {
    if (auto* event = Find(called)) event->delayBetwenCalls = interval;
}

float TimedEventsDispatcher::GetTimedEventInterval(const Handler<void()>& called) {
    auto* event = Find(called);
    return event ? event->delayBetwenCalls : -1;
}

void TimedEventsDispatcher::Run() {
    std::erase_if(events, [](auto& event) { return event.removed || !event.Called.Owner(); });
    for (size_t i = 0; i < events.size(); ++i) {  // an event that is added now and already due is called now, too
        if (!Time::IsPast(events[i].nextTime)) continue;
        events[i].nextTime = Time::Now() + events[i].delayBetwenCalls;
        auto called = events[i].Called;
        if (auto* owner = called.Owner()) Guarded(owner, "a timed event", called);
    }
}
