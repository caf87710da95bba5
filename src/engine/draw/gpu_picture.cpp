/*
 * Lays out a picture and its smaller copies, level after level, in one block of memory. The
 * constructor first works out the sizes of all levels, takes one block for them, fills the largest
 * level from the rows and then halves each level into the next. Blocks come from a store that all
 * threads share under one lock. When a picture goes away, its deleter puts the block back there or
 * frees it.
 */
#include "engine/draw/gpu_picture.h"

#include <map>
#include <mutex>

// Memory of earlier pictures, for the next ones. The system clears new memory before a program gets it, and that takes
// longer than reading a picture.
namespace {
struct Spare {
    std::mutex lock;
    std::multimap<size_t, std::unique_ptr<uint8_t[]>> bySize;
    size_t bytes = 0;
};
Spare& AllSpare() {
    static auto& spare = *new Spare;  // never destroyed, because threads may still read when the town ends
    return spare;
}
}  // namespace

GpuPicture::Memory GpuPicture::TakeMemory(size_t size) {
    auto& spare = AllSpare();
    std::scoped_lock held(spare.lock);
    auto fitting = spare.bySize.lower_bound(size);
    // A spare block may be up to twice as large as needed: for 1000 bytes one of 2000 will do, but
    // one of 2001 is left for a larger picture.
    if (fitting == spare.bySize.end() || fitting->first > 2 * size)
        return {std::make_unique_for_overwrite<uint8_t[]>(size).release(), {size}};
    // The deleter gets the block's real size, not the requested one, so that the block is filed
    // and counted rightly when it comes back.
    Memory memory(fitting->second.release(), {fitting->first});
    spare.bytes -= fitting->first;
    spare.bySize.erase(fitting);
    return memory;
}

void GpuPicture::MemoryDeleter::operator()(uint8_t* bytes) const {
    constexpr size_t kMost = 8'000'000;
    if (size > kMost) {
        delete[] bytes;
        return;
    }
    auto& spare = AllSpare();
    std::scoped_lock held(spare.lock);
    spare.bySize.emplace(size, bytes);
    spare.bytes += size;
    for (; spare.bytes > kMost; spare.bySize.erase(spare.bySize.begin())) spare.bytes -= spare.bySize.begin()->first;
}

GpuPicture::GpuPicture(PictureRows& rows, int mostLevels, int gap, Size whole) : gap(gap) {
    size_t bytes = 0;
    // With all levels, 5 x 3 pixels give 5 x 3, 2 x 1 and 1 x 1, which are 18 pixels or 72 bytes.
    for (auto [width, height] = whole; int(levels.size()) < mostLevels;) {
        levels.push_back({{width, height}, nullptr});
        bytes += size_t(width) * height * 4;
        if (width == 1 && height == 1) break;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    memory = TakeMemory(bytes);

    size_t stride = size_t(whole.width) * 4;
    auto rowAt = [&](int y) { return &memory[size_t(y) * stride]; };
    for (int y = gap; y < gap + rows.height; ++y) {
        uint8_t *row = rowAt(y), *first = row + gap * 4, *last = first + (rows.width - 1) * 4;
        rows.Next(first);
        for (auto* to = row; to < first; to += 4) std::copy_n(first, 4, to);
        for (auto* to = last + 4; to < row + stride; to += 4) std::copy_n(last, 4, to);
    }
    // These rows are copied whole, after the sides have been filled, so the corners are filled
    // too.
    for (int y = 0; y < gap; ++y) std::copy_n(rowAt(gap), stride, rowAt(y));
    for (int y = gap + rows.height; y < whole.height; ++y) std::copy_n(rowAt(y - 1), stride, rowAt(y));
    isOpaque = AreOpaque(memory.get(), size_t(whole.width) * whole.height);

    levels[0].pixels = memory.get();
    for (size_t i = 1; i < levels.size(); ++i) {
        auto& larger = levels[i - 1];
        // The next level starts right behind the last byte of the larger one.
        auto* row = const_cast<uint8_t*>(larger.pixels) + size_t(larger.width) * larger.height * 4;
        levels[i].pixels = row;
        auto halved = PictureRows::Halved(PictureRows::Of(larger.pixels, larger.width, larger.height));
        for (int y = 0; y < halved->height; ++y, row += size_t(halved->width) * 4) halved->Next(row);
    }
}
