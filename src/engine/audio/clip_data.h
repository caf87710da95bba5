#pragma once
#include "engine/audio/audio.h"

// The samples of a clip. A clip from a file is only read when it is heard, and AudioClip::samples stays empty.
struct ClipData {
    using Samples = std::vector<int16_t>;                            // interleaved
    static Samples Read(const AudioClip& clip);                      // none when its file is gone
    static size_t Size(const AudioClip& clip);                       // bytes of its samples in memory
    static std::string File(const AudioClip& clip);                  // "" for a clip made in code
    static Samples ReadFile(const std::string& file, int channels);  // any thread may call it
};
