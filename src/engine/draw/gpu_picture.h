#pragma once
#include <memory>
#include <vector>

#include "engine/draw/picture_rows.h"

// A picture that is ready for the graphics card, with its smaller copies: each has half the width and height of the one
// before it. Any thread may make one. For the files of this folder.
class GpuPicture {
  public:
    struct Size {
        int width, height;
    };
    struct Level : Size {
        const uint8_t* pixels;
    };
    GpuPicture() = default;
    GpuPicture(PictureRows& rows, bool withSmaller)
        : GpuPicture(rows, withSmaller ? kAllLevels : 1, 0, {rows.width, rows.height}) {}
    // Repeats the picture's edges around it up to the size whole, so that its neighbours in an atlas don't shine in:
    // gap pixels on the left and below, the rest on the other sides.
    GpuPicture(PictureRows& rows, int mostLevels, int gap, Size whole);

    std::vector<Level> levels;
    int gap = 0;
    bool isOpaque = false;  // everywhere

  private:
    static constexpr int kAllLevels = 32;
    struct MemoryDeleter {
        size_t size;
        void operator()(uint8_t* bytes) const;
    };
    using Memory = std::unique_ptr<uint8_t[], MemoryDeleter>;
    static Memory TakeMemory(size_t size);
    Memory memory;
};
