#pragma once
#include "engine/audio/audio.h"
#include "engine/device/device.h"

// The volume of the whole game, which grown-ups choose.
struct Volume {
    static void Restore() { AudioListener::volume = Preferences::GetFloat(kPreference, 1); }
    static void Set(float to) {
        AudioListener::volume = to;
        Preferences::Set(kPreference, to);
    }

  private:
    static constexpr auto kPreference = "volume";
};
