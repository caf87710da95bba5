#pragma once
#include <fstream>

#include "engine/audio/audio.h"
#include "engine/device/device.h"
#include "engine/files/files.h"

// The volume that grown-ups choose, for all of the family's apps.
struct Volume {
    static void Restore() {
        float volume = Preferences::GetFloat("volume", 1);  // older versions kept it there, for each app alone
        std::ifstream(File()) >> volume;
        AudioListener::volume = volume;
    }
    static void Set(float to) {
        AudioListener::volume = to;
        ReplaceFile(File(), std::to_string(to));
    }

  private:
    static std::filesystem::path File() { return Folders::Shared() / "volume.txt"; }
};
