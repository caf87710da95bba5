#pragma once
#include "engine/object/event.h"

// The game's repeating timers. Each is called at most once a frame, in the order of adding, until it is removed; a late
// frame makes up no calls. One that removes itself when it is called is a one-shot.
//
//     dispatcher.AddTimedEvent({this, &Self::GenerateHearts}, 60);
class TimedEventsDispatcher {
  public:
    void AddTimedEvent(Handler<void()> called, float delay, bool beginNow = false);
    // Of equal events only the first. It leaves at the start of the next pass.
    void RemoveTimedEvent(const Handler<void()>& called);
    // The call that is already due keeps its time.
    void SetTimedEventInterval(const Handler<void()>& called, float interval);
    float GetTimedEventInterval(const Handler<void()>& called) const;  // -1 when there is none
    void Run();                                                        // once a frame, by the game manager

  private:
    struct TimedEvent {
        Handler<void()> Called;
        float delayBetwenCalls, nextTime;
        bool removed = false;
    };
    std::vector<TimedEvent> events;
};
