#pragma once
#include "engine/audio/audio.h"

// What a clip holds. One from a file is read when it is heard: its own samples stay empty.
struct ClipData {
    using Samples = std::vector<int16_t>;        // interleaved
    static Samples Read(const AudioClip& clip);  // none when its file is gone
    static size_t Size(const AudioClip& clip);   // in bytes, while it is heard

    // For the folder's own use. The file may be read by another thread.
    static std::string File(const AudioClip& clip);  // "": code made it
    static Samples ReadFile(const std::string& file, int channels);
};
