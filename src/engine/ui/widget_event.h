#pragma once
#include "engine/scene/game_object.h"

// What content wants to be done when something happens: a method that METHODS names. ["../Door", "Open"], or with an
// argument ["../Door", "Open", 2]; several stand in a list. Without an argument the method gets the event's.
struct WidgetCall {
    RECORD(WidgetCall)
    Ref<GameObject> object;
    std::string method;  // of its components; or "SetActive", its own
    Argument argument;

    void Run(const Argument& given) const;
};

// Raised by what fingers do, not by code that sets a value.
template <class... Args>
struct WidgetEvent : Event<Args...> {
    std::vector<WidgetCall> calls;

    WidgetEvent() = default;
    // The copy of a widget does what content says, but those who joined the original don't hear it.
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

// Rooms know each by its name.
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
