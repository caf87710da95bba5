#pragma once
#include "engine/audio/audio.h"
#include "engine/device/device.h"

// How loud everything is, as grown-ups chose it.
struct Volume {
    static void Restore() { AudioListener::volume = Preferences::GetFloat(kPreference, 1); }
    static void Set(float to) {
        AudioListener::volume = to;
        Preferences::Set(kPreference, to);
    }

  private:
    static constexpr auto kPreference = "volume";
};
