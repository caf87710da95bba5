/*
 * Reads the calls that content ties to widget events, and runs them. ReadCalls accepts a single
 * call or a list of them and fills the event's calls. When the event is raised, WidgetEvent runs
 * each through WidgetCall::Run, before the listeners added by code.
 */
#include "engine/ui/widget_event.h"

#include <nlohmann/json.hpp>

#include "engine/scene/content.h"

DESCRIBE(WidgetCall, object, method);

void WidgetCall::Run(const Argument& ofEvent) const {
    if (!object) return;
    // An argument from content wins: ["../Door", "Open", 2] on a toggle passes 2, not the toggle's
    // state.
    auto& value = std::holds_alternative<std::monostate>(argument) ? ofEvent : argument;
    if (method == "SetActive")
        object->SetActive(detail::ConvertArgument<bool>(value));
    else
        object->SendMessage(method, value);
}

using Json = nlohmann::ordered_json;

static bool ReadCall(WidgetCall& call, const Json& json) {
    return json.is_array() && (json.size() == 2 || json.size() == 3) && Content::Read(call.object, json[0]) &&
           Content::Read(call.method, json[1]) && (json.size() == 2 || Content::Read(call.argument, json[2]));
}

template <class E>
static bool ReadCalls(E& event, const Json& json) {
    auto& calls = event.calls;
    if (!json.is_array() || json.empty()) return false;
    // A first element that is itself an array means a list. ["../Door", "Open"] starts with a
    // string, so it is one call.
    calls.resize(json[0].is_array() ? json.size() : 1);  // only once: references are filled in later, at their place
    if (!json[0].is_array()) return ReadCall(calls[0], json);
    for (size_t i = 0; i < json.size(); ++i)
        if (!ReadCall(calls[i], json[i])) return false;
    return true;
}

// Rooms don't save the calls: they may lead to objects outside the saved part.
#define WIDGET_EVENT(E)                        \
    DESCRIBE(E, calls).ContentOnly({"calls"}); \
    static const Content::ShortForm UNIQUE_(form)(ReadCalls<E>)

// Each line also registers ReadCalls as the type's short form, so a new event type needs its own
// line here.
WIDGET_EVENT(ButtonClickedEvent);
WIDGET_EVENT(ToggleEvent);
WIDGET_EVENT(SliderEvent);
WIDGET_EVENT(ScrollEvent);
WIDGET_EVENT(ScrollRectEvent);
WIDGET_EVENT(DropdownEvent);
WIDGET_EVENT(OnChangeEvent);
WIDGET_EVENT(SubmitEvent);
WIDGET_EVENT(CullStateChangedEvent);
