#pragma once
#include <cstdint>
#include <span>
#include <vector>

// What a PNG or JPEG shows. It is no object of the town, so that another thread than the main one may read it.
struct PictureFile {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // as a texture has them; none when it can't be read

    static PictureFile Decode(std::span<const uint8_t> encoded);
    std::vector<uint8_t> EncodePng() const;
    void Halve();  // in both directions
};
