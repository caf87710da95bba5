#pragma once
#include "core/script.h"

// Tells others when its object is switched on and off.
class KTCVimble1Trigger : public KTBehaviour {
    COMPONENT(KTCVimble1Trigger, KTBehaviour)
    Event<> onEnable, onDisable;

    void OnEnable() override { onEnable(); }
    void OnDisable() override { onDisable(); }
};
