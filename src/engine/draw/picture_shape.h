#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <vector>

class Texture2D;
struct Rect;

// What can be seen of a picture, so that nobody has to decode it for that. The build measures it and writes it into the
// picture's PNG, right behind the head, where other programs don't mind it.
struct PictureShape {
    // The smallest shape around all that is visible whose sides are upright, level or diagonal, in pixels from the
    // lower left; sums and differences are those of x and y. Nothing is visible when left is greater than right.
    int32_t left = kFar, right = -kFar, bottom = kFar, top = -kFar;
    int32_t sumMin = kFar, sumMax = -kFar, differenceMin = kFar, differenceMax = -kFar;
    // Where something is half opaque at least: rows from the bottom up, a bit for each cell from the left.
    static constexpr int kCells = 32;
    std::array<uint32_t, kCells> solid{};

    bool IsSolid(float x, float y) const {  // parts of width and height
        auto cell = [](float part) { return std::clamp(int(part * kCells), 0, kCells - 1); };
        return solid[cell(y)] >> cell(x) & 1;
    }

    static PictureShape Of(const Texture2D& texture, Rect part);  // in pixels
    // Of a part of a picture of four bytes a pixel. rowAt answers the pixels of a row, counted from the bottom.
    template <class RowAt>
    static PictureShape Of(RowAt rowAt, int x0, int y0, int x1, int y1) {
        constexpr int kVisible = 8, kSolid = 128;
        PictureShape all;
        for (int y = y0; y < y1; ++y) {
            const uint8_t* row = rowAt(y);
            int first = x0, last = x1;
            while (first < last && row[first * 4 + 3] < kVisible) ++first;
            while (first < last && row[last * 4 - 1] < kVisible) --last;
            if (first == last) continue;
            all.left = std::min(all.left, first), all.right = std::max(all.right, last);
            all.bottom = std::min(all.bottom, y), all.top = std::max(all.top, y + 1);
            all.sumMin = std::min(all.sumMin, first + y), all.sumMax = std::max(all.sumMax, last + y + 1);
            all.differenceMin = std::min(all.differenceMin, first - y - 1);
            all.differenceMax = std::max(all.differenceMax, last - y);
            auto& cells = all.solid[size_t(y - y0) * kCells / size_t(y1 - y0)];
            for (int x = first; x < last; ++x)
                if (row[x * 4 + 3] >= kSolid) cells |= 1u << size_t(x - x0) * kCells / size_t(x1 - x0);
        }
        return all;
    }

    // The part of a PNG that holds it, and what that begins with: four bytes of length and its name.
    static constexpr size_t kBehindHead = 33;
    static constexpr char kName[] = "toWn";
    bool Read(const uint8_t* part) {
        bool isThere = !std::memcmp(part + 4, kName, 4);
        if (isThere) std::memcpy(this, part + 8, sizeof(*this));
        return isThere;
    }
    std::vector<uint8_t> Written() const { return Part(kName, this, sizeof(*this)); }
    static constexpr size_t kSize = 12 + 160;

    // Behind it the picture in half its size, as a PNG of its own.
    static constexpr char kHalf[] = "haLf";
    static std::vector<uint8_t> Part(const char* name, const void* content, size_t size) {
        std::vector<uint8_t> part(12 + size);
        auto write = [](uint8_t* to, uint32_t number) {
            for (int shift : {24, 16, 8, 0}) *to++ = uint8_t(number >> shift);
        };
        write(part.data(), uint32_t(size));
        std::memcpy(&part[4], name, 4);
        std::memcpy(&part[8], content, size);
        uint32_t sum = ~0u;
        for (size_t i = 4; i < part.size() - 4; ++i) {
            sum ^= part[i];
            for (int bit = 0; bit < 8; ++bit) sum = sum >> 1 ^ (sum & 1 ? 0xedb88320u : 0);
        }
        write(&part[part.size() - 4], ~sum);
        return part;
    }

  private:
    static constexpr int32_t kFar = 1'000'000'000;
};
static_assert(sizeof(PictureShape) == 160);
