#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <vector>

class Texture2D;
struct Rect;

// Which parts of a picture are visible. The build measures this and writes it into the picture's file, so that nobody
// has to read all pixels for it.
struct PictureShape {
    // The smallest octagon with upright, level and diagonal sides around all visible pixels. In pixels from the lower
    // left; sum means x + y, difference means x - y. Nothing is visible when left is greater than right.
    int32_t left = kFar, right = -kFar, bottom = kFar, top = -kFar;
    int32_t sumMin = kFar, sumMax = -kFar, differenceMin = kFar, differenceMax = -kFar;
    // The cells that have a pixel of at least half opacity: a number for each row from below, a bit for each cell.
    static constexpr int kCells = 32;
    std::array<uint32_t, kCells> solid{};

    bool IsSolid(float x, float y) const {  // fractions of width and height, 0 to 1
        auto cell = [](float part) { return std::clamp(int(part * kCells), 0, kCells - 1); };
        return solid[cell(y)] >> cell(x) & 1;
    }

    static PictureShape Of(const Texture2D& texture, Rect part);  // in pixels
    // Of a part of a picture of four bytes a pixel. rowAt returns the pixels of a row, counted from the bottom.
    template <class RowAt>
    static PictureShape Of(RowAt rowAt, int x0, int y0, int x1, int y1) {
        constexpr int kVisible = 8, kSolid = 128;
        PictureShape shape;
        for (int y = y0; y < y1; ++y) {
            const uint8_t* row = rowAt(y);
            int left = x0, right = x1;  // of the visible pixels in this row
            while (left < right && row[left * 4 + 3] < kVisible) ++left;
            while (left < right && row[right * 4 - 1] < kVisible) --right;
            if (left == right) continue;
            shape.left = std::min(shape.left, left);
            shape.right = std::max(shape.right, right);
            shape.bottom = std::min(shape.bottom, y);
            shape.top = std::max(shape.top, y + 1);
            shape.sumMin = std::min(shape.sumMin, left + y);
            shape.sumMax = std::max(shape.sumMax, right + y + 1);
            shape.differenceMin = std::min(shape.differenceMin, left - y - 1);
            shape.differenceMax = std::max(shape.differenceMax, right - y);
            auto& cells = shape.solid[size_t(y - y0) * kCells / size_t(y1 - y0)];
            for (int x = left; x < right; ++x)
                if (row[x * 4 + 3] >= kSolid) cells |= 1u << size_t(x - x0) * kCells / size_t(x1 - x0);
        }
        return shape;
    }

  private:
    static constexpr int32_t kFar = 1'000'000'000;
};
