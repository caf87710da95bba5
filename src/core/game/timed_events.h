#pragma once
#include "engine/object/event.h"

// The game's repeating timers. Each is called at most once a frame, in the order of adding, until it is removed;
// a late frame makes up no calls. An event that removes itself when called is a one-shot.
class TimedEventsDispatcher {
  public:
    template <class C, class B>
    void AddTimedEvent(C* owner, void (B::*method)(), float delay, bool beginNow = false) {
        Add(Handler<void()>(owner, method), delay, beginNow);
    }
    // Of equal events only the first. It leaves at the start of the next pass.
    template <class C, class B>
    void RemoveTimedEvent(C* owner, void (B::*method)()) {
        Remove(Handler<void()>(owner, method));
    }
    // The call that is already due keeps its time.
    template <class C, class B>
    void SetTimedEventInterval(C* owner, void (B::*method)(), float interval) {
        if (auto* event = Find(Handler<void()>(owner, method))) event->delayBetwenCalls = interval;
    }
    // -1 when there is none.
    template <class C, class B>
    float GetTimedEventInterval(C* owner, void (B::*method)()) {
        auto* event = Find(Handler<void()>(owner, method));
        return event ? event->delayBetwenCalls : -1;
    }
    void Run();  // once a frame, by the game manager

  private:
    struct TimedEvent {
        Handler<void()> Called;
        float delayBetwenCalls, nextTime;
        bool removed = false;
    };
    void Add(Handler<void()> called, float delay, bool beginNow);
    void Remove(const Handler<void()>& called);
    TimedEvent* Find(const Handler<void()>& called);

    std::vector<TimedEvent> events;
};
