#pragma once
#include "behaviours/sounds/object_sound.h"

// The sound of one thing of the airport.
class KTCAirportSoundsManager : public KTCMallSoundManager {
    COMPONENT(KTCAirportSoundsManager, KTCMallSoundManager)
};
