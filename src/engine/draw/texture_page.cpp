/*
 * Shares square textures among many pictures by filling shelves from left to right. Put tries the
 * pages in turn. On each, TakePlace prefers a gap that a picture has left, and TakePlaceOnShelf
 * then extends a shelf or opens a new one on top. Release turns a place into a gap, and the count
 * of pictures tells when a page can start afresh. Put and Release need the OpenGL context's
 * thread, since the list of pages has no lock.
 */
#include "engine/draw/texture_page.h"

#include "engine/draw/gl.h"

std::vector<std::unique_ptr<TexturePage>>& TexturePage::AllPages() {
    static auto& pages = *new std::vector<std::unique_ptr<TexturePage>>;  // textures may outlive everything else
    return pages;
}

size_t TexturePage::BytesOf(Rect part) {
    // Counts the padded size, because that is what the picture occupies. For 300 x 200 pixels this
    // is 308 x 208, and with all three levels 336336 bytes.
    return size_t(Padded(int(std::lround(part.width * kSide)))) * Padded(int(std::lround(part.height * kSide))) * 4 *
           21 / 16;
}

std::optional<CardPicture> TexturePage::Prepare(PictureRows& rows) {
    // The largest picture takes 1032 pixels with its padding, so a new page has room for whatever
    // passes here.
    if (rows.width > kLargest || rows.height > kLargest) return {};
    return CardPicture(rows, kLevels, kGap, {Padded(rows.width), Padded(rows.height)});
}

TexturePage::TexturePage() {
    glGenTextures(1, &gpu);
    glBindTexture(GL_TEXTURE_2D, gpu);
    // Reserves all levels at once, 2048, 1024 and 512 pixels a side. Put then fills in parts of
    // them.
    glTexStorage2D(GL_TEXTURE_2D, kLevels, GL_RGBA8, kSide, kSide);
    for (auto side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
}

TexturePage::~TexturePage() {
    if (gl::Ready()) glDeleteTextures(1, &gpu);
}

// Joins the place that a picture has left with the free places beside it.
void TexturePage::FreeSlot(Slot slot) {
    auto isBeside = [&](const Slot& neighbour) {
        // The same y means the same shelf, so the heights agree as well.
        return neighbour.y == slot.y && (neighbour.x + neighbour.width == slot.x || slot.x + slot.width == neighbour.x);
    };
    // Goes round again because there may be a gap on either side. Gaps aren't joined with the
    // unused end of the shelf: nextX stays where it is until the page is empty.
    for (;;) {
        auto neighbour = std::ranges::find_if(freeSlots, isBeside);
        if (neighbour == freeSlots.end()) break;
        slot = {std::min(slot.x, neighbour->x), slot.y, slot.width + neighbour->width, slot.height};
        freeSlots.erase(neighbour);
    }
    freeSlots.push_back(slot);
}

// Takes the narrowest place that a picture has left, else one on a shelf.
std::optional<Vector2Int> TexturePage::TakePlace(int width, int height) {
    auto best = freeSlots.end();
    for (auto slot = freeSlots.begin(); slot != freeSlots.end(); ++slot) {
        bool isBetter = best == freeSlots.end() || slot->width < best->width;
        if (Fits(height, slot->height) && slot->width >= width && isBetter) best = slot;
    }
    if (best == freeSlots.end()) return TakePlaceOnShelf(width, height);
    Vector2Int place{best->x, best->y};
    // Cuts from the left and leaves the rest as a gap. Taking 108 from a gap at x 108 that is 300
    // wide leaves one at 216 that is 192 wide.
    best->x += width;
    best->width -= width;
    if (!best->width) freeSlots.erase(best);
    return place;
}

// Takes the lowest shelf that isn't much too high, else a new shelf.
std::optional<Vector2Int> TexturePage::TakePlaceOnShelf(int width, int height) {
    Shelf* best = nullptr;
    for (auto& shelf : shelves) {
        bool isBetter = !best || shelf.height < best->height;
        if (Fits(height, shelf.height) && shelf.nextX + width <= kSide && isBetter) best = &shelf;
    }
    if (!best) {
        // Shelves are stacked without space between them, so the last one tells where the next
        // begins. If it ends at 1100, a height of 1032 would reach 2132, and the page is full for
        // this picture.
        int y = shelves.empty() ? 0 : shelves.back().y + shelves.back().height;
        if (y + height > kSide) return {};
        best = &shelves.emplace_back(Shelf{y, height, 0});
    }
    Vector2Int place{best->nextX, best->y};
    best->nextX += width;
    return place;
}

std::pair<TexturePage*, Rect> TexturePage::Put(const CardPicture& picture, int width, int height) {
    int wide = Padded(width);
    int high = Padded(height);
    TexturePage* page = nullptr;
    std::optional<Vector2Int> place;
    for (size_t i = 0; i < AllPages().size() && !place; ++i) {
        page = AllPages()[i].get();
        place = page->TakePlace(wide, high);
    }
    if (!place) {
        // The constructor is private, so make_unique couldn't call it.
        page = AllPages().emplace_back(new TexturePage).get();
        place = page->TakePlace(wide, high);
    }
    glBindTexture(GL_TEXTURE_2D, page->gpu);
    for (int i = 0; i < kLevels; ++i) {
        auto& level = picture.levels[i];
        glTexSubImage2D(GL_TEXTURE_2D, i, place->x >> i, place->y >> i, level.width, level.height, GL_RGBA,
                        GL_UNSIGNED_BYTE, level.pixels);
    }
    ++page->pictures;
    constexpr float kUnit = 1.f / kSide;
    return {page, {(place->x + kGap) * kUnit, (place->y + kGap) * kUnit, width * kUnit, height * kUnit}};
}

void TexturePage::Release(Rect part) {
    int x = int(std::lround(part.x * kSide)) - kGap;
    int y = int(std::lround(part.y * kSide)) - kGap;
    auto shelf = std::ranges::find_if(shelves, [&](auto& shelf) { return shelf.y == y; });
    // Takes the height from the shelf, which may be higher than the picture. The width is padded
    // just as in Put, so the gap is exactly what was taken.
    FreeSlot({x, y, Padded(int(std::lround(part.width * kSide))), shelf->height});
    if (--pictures > 0) return;
    // Forgets the shelves too, so that the next pictures can divide the page into other heights.
    // Below, this page itself may be destroyed, so nothing may use its members after that.
    shelves.clear();
    freeSlots.clear();
    // Keeps one empty page, behind the others, because making a new page takes longer than filling it.
    if (std::ranges::stable_partition(AllPages(), [](auto& page) { return page->pictures > 0; }).size() > 1)
        AllPages().pop_back();
}
