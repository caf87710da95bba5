#include "engine/draw/texture_page.h"

#include "engine/draw/gl.h"

std::vector<std::unique_ptr<TexturePage>>& TexturePage::All() {
    static auto& all = *new std::vector<std::unique_ptr<TexturePage>>;  // textures may outlive everything else
    return all;
}

size_t TexturePage::BytesOf(Rect part) {
    return size_t(Padded(int(std::lround(part.width * kSide)))) * Padded(int(std::lround(part.height * kSide))) * 4 *
           21 / 16;
}

std::optional<CardPicture> TexturePage::Prepare(PictureRows& rows) {
    if (rows.width > kLargest || rows.height > kLargest) return {};
    return CardPicture(rows, kLevels, kGap, {Padded(rows.width), Padded(rows.height)});
}

TexturePage::TexturePage() {
    glGenTextures(1, &gpu);
    glBindTexture(GL_TEXTURE_2D, gpu);
    glTexStorage2D(GL_TEXTURE_2D, kLevels, GL_RGBA8, kSide, kSide);
    for (auto side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
}

TexturePage::~TexturePage() {
    if (gl::Ready()) glDeleteTextures(1, &gpu);
}

// Joins the place that a picture has left with the free places beside it.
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

// Takes a place that a picture has left, else the lowest shelf that isn't much too high, else a new shelf.
std::optional<Vector2Int> TexturePage::FindRoom(int width, int height) {
    auto fits = [&](int high) { return high >= height && high <= height * 5 / 4 + 8; };
    auto best = free.end();
    for (auto slot = free.begin(); slot != free.end(); ++slot) {
        if (fits(slot->height) && slot->width >= width && (best == free.end() || slot->width < best->width))
            best = slot;
    }
    if (best != free.end()) {
        Vector2Int place{best->x, best->y};
        best->x += width;
        best->width -= width;
        if (!best->width) free.erase(best);
        return place;
    }
    return FindShelf(width, height);
}

std::optional<Vector2Int> TexturePage::FindShelf(int width, int height) {
    Shelf* best = nullptr;
    for (auto& shelf : shelves) {
        if (shelf.height >= height && shelf.height <= height * 5 / 4 + 8 && shelf.x + width <= kSide &&
            (!best || shelf.height < best->height))
            best = &shelf;
    }
    if (!best) {
        int y = shelves.empty() ? 0 : shelves.back().y + shelves.back().height;
        if (y + height > kSide) return {};
        best = &shelves.emplace_back(Shelf{y, height, 0});
    }
    return Vector2Int{std::exchange(best->x, best->x + width), best->y};
}

std::pair<TexturePage*, Rect> TexturePage::Put(const CardPicture& picture, int width, int height) {
    const int wide = Padded(width);
    const int high = Padded(height);
    TexturePage* page = nullptr;
    std::optional<Vector2Int> place;
    for (auto& other : All()) {
        if ((place = other->FindRoom(wide, high))) {
            page = other.get();
            break;
        }
    }
    if (!page) {
        page = All().emplace_back(new TexturePage).get();
        place = page->FindRoom(wide, high);
    }
    glBindTexture(GL_TEXTURE_2D, page->gpu);
    for (int i = 0; i < kLevels; ++i) {
        auto& level = picture.levels[size_t(i)];
        glTexSubImage2D(GL_TEXTURE_2D, i, place->x >> i, place->y >> i, level.width, level.height, GL_RGBA,
                        GL_UNSIGNED_BYTE, level.pixels);
    }
    ++page->pictures;
    constexpr float kUnit = 1.f / kSide;
    return {page, {(place->x + kGap) * kUnit, (place->y + kGap) * kUnit, width * kUnit, height * kUnit}};
}

void TexturePage::Release(Rect part) {
    const int x = int(std::lround(part.x * kSide)) - kGap;
    const int y = int(std::lround(part.y * kSide)) - kGap;
    auto shelf = std::find_if(shelves.begin(), shelves.end(), [&](auto& shelf) { return shelf.y == y; });
    GiveBack({x, y, Padded(int(std::lround(part.width * kSide))), shelf->height});
    if (--pictures > 0) return;
    shelves.clear();
    free.clear();
    // Keeps one empty page, behind the others, because making a new page takes longer than filling it.
    if (std::ranges::stable_partition(All(), [](auto& page) { return page->pictures > 0; }).size() > 1)
        All().pop_back();
}
