#pragma once
#include <span>

#include "engine/draw/gl.h"

// The texture on the card whose big pages most pictures share: all that is drawn from it takes a single call, where
// nothing else lies between. For the files of this folder.
struct TexturePages {
    // A picture with its smaller copies, ready to be put there; made by any thread. Empty when it is too large.
    using Pixels = std::vector<uint8_t>;
    static std::vector<Pixels> Prepare(const Pixels& picture, int width, int height);

    // Finds room for what Prepare made, and says where the picture itself is.
    static gl::Place Put(std::span<const Pixels> levels, int width, int height);
    static void Release(gl::Place place);  // another picture may have it
    static size_t BytesOf(gl::Place place);
    static inline unsigned gpu = 0;  // another one whenever pages were added
};

// To half its width and height, which change, too.
std::vector<uint8_t> Halved(std::vector<uint8_t> pixels, int& width, int& height);
