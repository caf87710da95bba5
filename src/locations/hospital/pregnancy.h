#pragma once
#include "engine/machine/state_machine.h"

// A person expects a baby while they wear a dress whose state machine has "preg" set to true.
inline bool IsPregnant(const Ref<StateMachineFSM>& dress) {
    auto* pregnant = dress ? dress->Find<FsmBool>("preg") : nullptr;
    return pregnant && pregnant->value;
}
