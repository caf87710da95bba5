#pragma once
#include <cstdint>
#include <span>
#include <vector>

// The pixels of a PNG or JPEG. It isn't an Object of the engine, so that any thread may use it.
struct DecodedPicture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // as a texture has them; empty when the file can't be read

    static DecodedPicture Decode(std::span<const uint8_t> encoded);
    // Empty: it failed.
    std::vector<uint8_t> EncodePng() const;
    std::vector<uint8_t> EncodeJpeg(int quality) const;
    void Halve();  // its width and its height
};
