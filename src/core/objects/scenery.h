#pragma once
#include "core/objects/clickable.h"
#include "engine/machine/state_machine.h"

// What the camera manager's files know of the things in a room that can't be moved.

inline constexpr float kMenuLine = 0;  // height in the world: rooms above, the menu strip below

// Whether the object can only be tapped. Any number of fingers may tap it at the same time.
inline bool IsScenery(auto* object) {
    KTClickableObject* clickable = As<KTClickableObject>(object);
    return clickable && clickable->actAsBackground;
}

// Whether the machine only wobbles, as its template of the category "Wobble" says. A lamp is built on a template of
// furniture that wobbles, but has states of its own.
inline bool OnlyWobbles(const StateMachineFSM& machine) {
    auto& wobble = machine.fsmTemplate;
    return wobble && wobble->category == "Wobble" &&
           std::ranges::equal(machine.fsm.states, wobble->fsm.states, {}, &FsmState::name, &FsmState::name);
}

// Whether no script and no state machine answers taps on the object. Then it only knocks and wobbles.
inline bool IgnoresTaps(auto* object) {
    KTClickableObject* clickable = As<KTClickableObject>(object);
    if (!clickable || !clickable->actAsBackground || clickable->OnPointerDown || clickable->OnPointerUp) return false;
    auto machine = clickable->Get<StateMachineFSM>();
    return !machine || OnlyWobbles(*machine);
}
