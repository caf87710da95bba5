#pragma once
#include "engine/object/event.h"

// The game's repeating timers. Each handler is called at most once a frame, in the order of adding, until it is
// removed. Calls that a late frame missed are lost. A handler that removes itself is called only once.
//
//     dispatcher.AddTimedEvent({this, &Self::GenerateHearts}, 60);
class TimedEventsDispatcher {
  public:
    void AddTimedEvent(Handler<void()> handler, float delay, bool beginNow = false);
    // Removes only the first of equal events. It leaves the list at the start of the next Run.
    void RemoveTimedEvent(const Handler<void()>& handler);
    // The next call keeps its time; the new interval counts after it.
    void SetTimedEventInterval(const Handler<void()>& handler, float interval);
    float GetTimedEventInterval(const Handler<void()>& handler);  // -1 when there is none
    void Run();                                                   // once a frame, by the game manager

  private:
    struct TimedEvent {
        Handler<void()> Called;
        float delayBetwenCalls;
        double nextTime;
        bool removed = false;
    };
    TimedEvent* Find(const Handler<void()>& handler);
    List<TimedEvent> events;
};
