#pragma once
#include "engine/scene/game_object.h"

// A call that content ties to a widget's event: an object and a method from METHODS, ["../Door", "Open"], or with an
// argument ["../Door", "Open", 2]. Several calls stand in a list. Without an argument the method gets the event's.
struct WidgetCall {
    RECORD(WidgetCall)
    Ref<GameObject> object;
    std::string method;  // a method of one of its components, or "SetActive" for the object itself
    Argument argument;

    void Run(const Argument& ofEvent) const;
};

// An event of a widget. Fingers raise it. Code that sets a value doesn't, except when it moves the content of a
// ScrollRect.
template <class... Args>
struct WidgetEvent : Event<Args...> {
    List<WidgetCall> calls;

    WidgetEvent() = default;
    // A copied widget keeps the calls from content, but not the listeners that code has added to the original.
    WidgetEvent(const WidgetEvent& other) : calls(other.calls) {}
    WidgetEvent& operator=(const WidgetEvent& other) {
        calls = other.calls;
        return *this;
    }

    void operator()(Args... args) const {
        for (auto& call : std::vector(calls)) call.Run(Argument(args...));
        Event<Args...>::operator()(args...);
    }
};

// Saved rooms know these types by their names.
struct ButtonClickedEvent : WidgetEvent<> {
    RECORD(ButtonClickedEvent)
};
struct ToggleEvent : WidgetEvent<bool> {
    RECORD(ToggleEvent)
};
struct SliderEvent : WidgetEvent<float> {
    RECORD(SliderEvent)
};
struct ScrollEvent : WidgetEvent<float> {
    RECORD(ScrollEvent)
};
struct ScrollRectEvent : WidgetEvent<Vector2> {
    RECORD(ScrollRectEvent)
};
struct DropdownEvent : WidgetEvent<int> {
    RECORD(DropdownEvent)
};
struct OnChangeEvent : WidgetEvent<std::string> {
    RECORD(OnChangeEvent)
};
struct SubmitEvent : WidgetEvent<std::string> {
    RECORD(SubmitEvent)
};
struct CullStateChangedEvent : WidgetEvent<bool> {
    RECORD(CullStateChangedEvent)
};
