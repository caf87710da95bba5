/*
 * Collects events in one list, which exists from its first use, so static initialisers can
 * register in whatever order they run.
 */
#include "core/basics/named_events.h"

static List<NamedEvent>& RegisteredEvents() {
    static List<NamedEvent> events;
    return events;
}
bool NamedEvent::Register(NamedEvent event) {
    RegisteredEvents().push_back(std::move(event));
    return true;
}
const NamedEvent* NamedEvent::Find(const Type& type, std::string_view name) {
    for (auto& event : RegisteredEvents())
        if (event.name == name && type.Is(*event.type)) return &event;
    return nullptr;
}
