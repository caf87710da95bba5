#include "engine/draw/texture_page.h"

#include <optional>

// Pixel i of half as many as count, made of those that lie in its place: of an odd number parts of three. The next one
// lies step bytes further on. All rows are done at once when these are rows.
static void Halve(const uint8_t* from, size_t step, int count, int i, uint8_t* to, size_t bytes) {
    const bool isOdd = count % 2;
    const int half = count / 2, all = isOdd ? count : 2;
    const float first = isOdd ? float(half - i) / all : 0.5f, second = isOdd ? float(half) / all : 0.5f;
    const float third = 1 - first - second;
    const uint8_t *next = from + step, *last = isOdd ? next + step : from;
    for (size_t k = 0; k < bytes; ++k) to[k] = uint8_t(first * from[k] + second * next[k] + third * last[k] + 0.5f);
}

std::vector<uint8_t> Halved(std::vector<uint8_t> pixels, int& width, int& height) {
    if (const int wide = width; wide > 1) {
        width /= 2;
        std::vector<uint8_t> narrow(size_t(width) * height * 4);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                Halve(&pixels[(size_t(y) * wide + 2 * x) * 4], 4, wide, x, &narrow[(size_t(y) * width + x) * 4], 4);
        pixels = std::move(narrow);
    }
    if (const int high = height; high > 1) {
        height /= 2;
        const size_t row = size_t(width) * 4;
        std::vector<uint8_t> low(row * height);
        for (int y = 0; y < height; ++y) Halve(&pixels[2 * y * row], row, high, y, &low[y * row], row);
        pixels = std::move(low);
    }
    return pixels;
}

namespace {

constexpr int kSide = 2048, kGap = 4, kLargest = kSide - 2 * kGap;  // pixels
constexpr int kLevels = 3;
int Padded(int size) { return (size + 2 * kGap + 3) / 4 * 4; }
int InPixels(float part) { return int(std::lround(part * kSide)); }

struct Slot {
    int page, x, y, width, height;
};
int pages = 0;
auto& unused = *new std::vector<Slot>;  // textures may outlive everything else

// A texture can't grow: a larger one takes over what it holds.
void AddPages() {
    constexpr int kAtOnce = 2;
    const unsigned before = TexturePages::gpu;
    glGenTextures(1, &TexturePages::gpu);
    glBindTexture(GL_TEXTURE_2D_ARRAY, TexturePages::gpu);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, kLevels, GL_RGBA8, kSide, kSide, pages + kAtOnce);
    for (auto side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D_ARRAY, side, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    unsigned framebuffer;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    for (int page = 0; page < pages; ++page)
        for (int level = 0; level < kLevels; ++level) {
            glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, before, level, page);
            glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, page, 0, 0, kSide >> level, kSide >> level);
        }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteTextures(1, &before);
    for (int i = 0; i < kAtOnce; ++i) unused.push_back({pages++, 0, 0, kSide, kSide});
}

// Joined with what is unused beside, above or below it, if that is as long.
void GiveBack(Slot slot) {
    if (slot.width <= 0 || slot.height <= 0) return;
    for (size_t i = 0; i < unused.size();) {
        auto& other = unused[i];
        bool inRow = other.y == slot.y && other.height == slot.height &&
                     (other.x + other.width == slot.x || slot.x + slot.width == other.x);
        bool inColumn = other.x == slot.x && other.width == slot.width &&
                        (other.y + other.height == slot.y || slot.y + slot.height == other.y);
        if (other.page != slot.page || !(inRow || inColumn)) {
            ++i;
            continue;
        }
        slot = {slot.page, std::min(slot.x, other.x), std::min(slot.y, other.y), slot.width + (inRow ? other.width : 0),
                slot.height + (inRow ? 0 : other.height)};
        other = unused.back();
        unused.pop_back();
        i = 0;
    }
    unused.push_back(slot);
}

// Where it fits most closely. What is left there is cut into two, one of them as large as can be.
std::optional<Slot> FindRoom(int width, int height) {
    auto rest = [&](const Slot& slot) { return std::min(slot.width - width, slot.height - height); };
    auto best = unused.end();
    for (auto slot = unused.begin(); slot != unused.end(); ++slot)
        if (rest(*slot) >= 0 && (best == unused.end() || rest(*slot) < rest(*best))) best = slot;
    if (best == unused.end()) return {};
    const auto [page, x, y, wide, high] = *best;
    unused.erase(best);
    const bool isWide = wide - width > high - height;
    GiveBack({page, x + width, y, wide - width, isWide ? high : height});
    GiveBack({page, x, y + height, isWide ? width : wide, high - height});
    return Slot{page, x, y, width, height};
}

}  // namespace

size_t TexturePages::BytesOf(gl::Place place) {
    return size_t(Padded(InPixels(place.part.width))) * Padded(InPixels(place.part.height)) * 4 * 21 / 16;
}

// With its edges repeated around it, so that no neighbour shines in.
std::vector<TexturePages::Pixels> TexturePages::Prepare(const Pixels& picture, int width, int height) {
    if (width > kLargest || height > kLargest || picture.empty()) return {};
    int wide = Padded(width), high = Padded(height);
    Pixels padded(size_t(wide) * high * 4);
    for (int y = 0; y < high; ++y) {
        auto* from = &picture[size_t(std::clamp(y - kGap, 0, height - 1)) * width * 4];
        auto* to = &padded[size_t(y) * wide * 4];
        for (int x = 0; x < wide; ++x)
            if (x < kGap || x >= kGap + width) std::copy_n(from + size_t(x < kGap ? 0 : width - 1) * 4, 4, to + x * 4);
        std::copy_n(from, size_t(width) * 4, to + kGap * 4);
    }
    std::vector<Pixels> levels{std::move(padded)};
    while (levels.size() < kLevels) levels.push_back(Halved(levels.back(), wide, high));
    return levels;
}

gl::Place TexturePages::Put(std::span<const Pixels> levels, int width, int height) {
    const int wide = Padded(width), high = Padded(height);
    auto slot = FindRoom(wide, high);
    if (!slot) AddPages(), slot = FindRoom(wide, high);
    glBindTexture(GL_TEXTURE_2D_ARRAY, gpu);
    for (int level = 0; level < kLevels; ++level)
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, slot->x >> level, slot->y >> level, slot->page, wide >> level,
                        high >> level, 1, GL_RGBA, GL_UNSIGNED_BYTE, levels[size_t(level)].data());
    constexpr float kUnit = 1.f / kSide;
    return {slot->page, {(slot->x + kGap) * kUnit, (slot->y + kGap) * kUnit, width * kUnit, height * kUnit}};
}

void TexturePages::Release(gl::Place place) {
    auto& part = place.part;
    GiveBack({place.page, InPixels(part.x) - kGap, InPixels(part.y) - kGap, Padded(InPixels(part.width)),
              Padded(InPixels(part.height))});
}
