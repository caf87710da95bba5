/*
 * Makes damaged copies of a good stream for tests that must survive them, with one to four changes
 * drawn from a seeded generator.
 */
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <random>
#include <vector>

// Changes some bytes at random, as faulty disks and programs do. The same seed does the same damage.
inline std::vector<uint8_t> Damaged(const std::vector<uint8_t>& good, unsigned seed) {
    std::mt19937 random(seed);
    auto bytes = good;
    auto any = [&](size_t below) { return below ? random() % below : 0; };
    // Ends early once 8 bytes or fewer are left, since the positions below need more than 4 bytes
    // to choose from.
    for (size_t changes = 1 + any(4); changes-- > 0 && bytes.size() > 8;) {
        size_t at = any(bytes.size() - 4);
        size_t from = any(bytes.size() - 4);
        // Counted from the later of the two positions, so that neither the source nor the target
        // of a move runs past the end.
        size_t count = any(std::min<size_t>(64, bytes.size() - std::max(at, from)));
        constexpr int32_t kOdd[] = {-1, 0, 1, INT32_MAX, INT32_MIN, -2, 255, 65536, 0x7F800000, 0x7FC00000};
        switch (any(7)) {
            case 0: bytes[at] ^= 1 << any(8); break;
            case 1: std::memcpy(&bytes[at], &kOdd[any(std::size(kOdd))], 4); break;
            case 2: std::memcpy(&bytes[at], std::array{int32_t(any(300))}.data(), 4); break;
            case 3: std::memmove(&bytes[at], &bytes[from], count); break;
            // Inserts a beginning of the good stream, not of bytes, because a vector can't take a
            // range of itself here.
            case 4: bytes.insert(bytes.begin() + at, good.begin(), good.begin() + any(good.size())); break;
            case 5: bytes.erase(bytes.begin() + at, bytes.begin() + at + count); break;
            case 6: bytes.resize(at); break;
        }
    }
    return bytes;
}
