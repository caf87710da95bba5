#pragma once
#include <cstddef>
#include <cstdint>
#include <vector>

// Pictures in half their size, as the card takes them: with their colours multiplied by their alpha. So edges blend and
// shrink without a dark or light rim. Four bytes a pixel.

inline std::vector<uint8_t> Premultiplied(std::vector<uint8_t> pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4)
        if (unsigned a = pixels[i + 3]; a < 255)
            for (int c = 0; c < 3; ++c) pixels[i + c] = uint8_t((pixels[i + c] * a + 127) / 255);
    return pixels;
}

namespace detail {

// Pixel i of half as many as count, made of those that lie in its place: of an odd number parts of three. The next one
// lies step bytes further on. All rows are done at once when these are rows.
inline void Halve(const uint8_t* from, size_t step, int count, int i, uint8_t* to, size_t bytes) {
    const bool isOdd = count % 2;
    const int half = count / 2, all = isOdd ? count : 2;
    const float first = isOdd ? float(half - i) / float(all) : 0.5f, second = isOdd ? float(half) / float(all) : 0.5f;
    const float third = 1 - first - second;
    const uint8_t *next = from + step, *last = isOdd ? next + step : from;
    for (size_t k = 0; k < bytes; ++k)
        to[k] = uint8_t(first * float(from[k]) + second * float(next[k]) + third * float(last[k]) + 0.5f);
}

}  // namespace detail

// In place: what is written lies before all that is still to be read.
inline std::vector<uint8_t> Halved(std::vector<uint8_t> pixels, int& width, int& height) {
    if (const int wide = width; wide > 1) {
        width /= 2;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                detail::Halve(&pixels[(size_t(y) * wide + 2 * x) * 4], 4, wide, x, &pixels[(size_t(y) * width + x) * 4], 4);
    }
    if (const int high = height; high > 1) {
        height /= 2;
        const size_t row = size_t(width) * 4;
        for (int y = 0; y < height; ++y) detail::Halve(&pixels[2 * y * row], row, high, y, &pixels[y * row], row);
    }
    pixels.resize(size_t(width) * height * 4);
    return pixels;
}
