#include "engine/draw/texture_page.h"

#include "engine/draw/gl.h"
#include "engine/draw/halved.h"

std::vector<std::unique_ptr<TexturePage>>& TexturePage::All() {
    static auto& all = *new std::vector<std::unique_ptr<TexturePage>>;  // textures may outlive everything else
    return all;
}

size_t TexturePage::BytesOf(Rect part) {
    return size_t(Padded(int(std::lround(part.width * kSide)))) * Padded(int(std::lround(part.height * kSide))) * 4 *
           21 / 16;
}

// With its edges repeated around it, so that no neighbour shines in.
std::vector<TexturePage::Pixels> TexturePage::Prepare(const Pixels& picture, int width, int height) {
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

TexturePage::TexturePage() {
    glGenTextures(1, &gpu);
    glBindTexture(GL_TEXTURE_2D, gpu);
    glTexStorage2D(GL_TEXTURE_2D, kLevels, GL_RGBA8, kSide, kSide);
    for (auto side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
}

// Joined with what is free beside it.
void TexturePage::GiveBack(Slot slot) {
    for (size_t i = 0; i < free.size();) {
        auto& other = free[i];
        bool isBeside = other.y == slot.y && (other.x + other.width == slot.x || slot.x + slot.width == other.x);
        if (!isBeside) {
            ++i;
            continue;
        }
        slot = {std::min(slot.x, other.x), slot.y, slot.width + other.width, slot.height};
        other = free.back();
        free.pop_back();
        i = 0;
    }
    free.push_back(slot);
}

// Where another one was, else on the lowest shelf that isn't much too high for it, or on a new one.
std::optional<Vector2Int> TexturePage::FindRoom(int width, int height) {
    auto fits = [&](int high) { return high >= height && high <= height * 5 / 4 + 8; };
    auto best = free.end();
    for (auto slot = free.begin(); slot != free.end(); ++slot)
        if (fits(slot->height) && slot->width >= width && (best == free.end() || slot->width < best->width))
            best = slot;
    if (best != free.end()) {
        Vector2Int place{best->x, best->y};
        best->x += width, best->width -= width;
        if (!best->width) free.erase(best);
        return place;
    }
    return FindShelf(width, height);
}

std::optional<Vector2Int> TexturePage::FindShelf(int width, int height) {
    Shelf* best = nullptr;
    for (auto& shelf : shelves)
        if (shelf.height >= height && shelf.height <= height * 5 / 4 + 8 && shelf.x + width <= kSide &&
            (!best || shelf.height < best->height))
            best = &shelf;
    if (!best) {
        int y = shelves.empty() ? 0 : shelves.back().y + shelves.back().height;
        if (y + height > kSide) return {};
        best = &shelves.emplace_back(Shelf{y, height, 0});
    }
    return Vector2Int{std::exchange(best->x, best->x + width), best->y};
}

std::pair<TexturePage*, Rect> TexturePage::Put(std::span<const Pixels> levels, int width, int height) {
    const int wide = Padded(width), high = Padded(height);
    TexturePage* page = nullptr;
    std::optional<Vector2Int> place;
    for (auto& other : All())
        if ((place = other->FindRoom(wide, high))) {
            page = other.get();
            break;
        }
    if (!page) {
        page = All().emplace_back(new TexturePage).get();
        place = page->FindRoom(wide, high);
    }
    glBindTexture(GL_TEXTURE_2D, page->gpu);
    for (int level = 0; level < kLevels; ++level)
        glTexSubImage2D(GL_TEXTURE_2D, level, place->x >> level, place->y >> level, wide >> level, high >> level,
                        GL_RGBA, GL_UNSIGNED_BYTE, levels[size_t(level)].data());
    ++page->pictures;
    constexpr float kUnit = 1.f / kSide;
    return {page, {(place->x + kGap) * kUnit, (place->y + kGap) * kUnit, width * kUnit, height * kUnit}};
}

void TexturePage::Release(Rect part) {
    const int x = int(std::lround(part.x * kSide)) - kGap, y = int(std::lround(part.y * kSide)) - kGap;
    auto shelf = std::find_if(shelves.begin(), shelves.end(), [&](auto& shelf) { return shelf.y == y; });
    GiveBack({x, y, Padded(int(std::lround(part.width * kSide))), shelf->height});
    if (--pictures > 0) return;
    if (gl::Ready()) glDeleteTextures(1, &gpu);
    std::erase_if(All(), [this](auto& page) { return page.get() == this; });
}
