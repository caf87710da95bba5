#include "engine/draw/texture_atlas.h"

#include "engine/draw/gl.h"

std::vector<std::unique_ptr<TextureAtlas>>& TextureAtlas::AllAtlases() {
    static auto& atlases = *new std::vector<std::unique_ptr<TextureAtlas>>;  // textures may outlive everything else
    return atlases;
}

size_t TextureAtlas::BytesOf(Rect part) {
    return size_t(Padded(int(std::lround(part.width * kSide)))) * Padded(int(std::lround(part.height * kSide))) * 4 *
           21 / 16;
}

std::optional<GpuPicture> TextureAtlas::Prepare(PictureRows& rows) {
    if (rows.width > kLargestPicture || rows.height > kLargestPicture) return {};
    return GpuPicture(rows, kLevels, kGap, {Padded(rows.width), Padded(rows.height)});
}

TextureAtlas::TextureAtlas() {
    glGenTextures(1, &cardTexture);
    glBindTexture(GL_TEXTURE_2D, cardTexture);
    glTexStorage2D(GL_TEXTURE_2D, kLevels, GL_RGBA8, kSide, kSide);
    for (auto side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
}

TextureAtlas::~TextureAtlas() {
    if (gl::EnsureContext()) glDeleteTextures(1, &cardTexture);
}

// Joins the place that a picture has left with the free places beside it.
void TextureAtlas::FreeSlot(Slot slot) {
    auto isBeside = [&](const Slot& neighbour) {
        return neighbour.y == slot.y && (neighbour.x + neighbour.width == slot.x || slot.x + slot.width == neighbour.x);
    };
    for (;;) {
        auto neighbour = std::ranges::find_if(freeSlots, isBeside);
        if (neighbour == freeSlots.end()) break;
        slot = {std::min(slot.x, neighbour->x), slot.y, slot.width + neighbour->width, slot.height};
        freeSlots.erase(neighbour);
    }
    auto shelf = std::ranges::find(shelves, slot.y, &Shelf::y);
    if (slot.x + slot.width < shelf->nextX) {
        freeSlots.push_back(slot);
        return;
    }
    shelf->nextX = slot.x;
    // Empty shelves are joined, because a picture of another height may need the place.
    auto joinNext = [&](auto lower) {
        auto upper = lower + 1;
        if (upper == shelves.end() || lower->nextX || upper->nextX) return;
        lower->height += upper->height;
        shelves.erase(upper);
    };
    joinNext(shelf);
    if (shelf != shelves.begin()) joinNext(shelf - 1);
}

// Takes the narrowest place that a picture has left, else one on a shelf.
std::optional<Vector2Int> TextureAtlas::TakePlace(int width, int height) {
    auto best = freeSlots.end();
    for (auto slot = freeSlots.begin(); slot != freeSlots.end(); ++slot) {
        bool isBetter = best == freeSlots.end() || slot->width < best->width;
        if (Fits(height, slot->height) && slot->width >= width && isBetter) best = slot;
    }
    if (best == freeSlots.end()) return TakePlaceOnShelf(width, height);
    Vector2Int place{best->x, best->y};
    best->x += width;
    best->width -= width;
    if (!best->width) freeSlots.erase(best);
    return place;
}

// Takes the lowest shelf that isn't much too high, else a part of an empty one.
std::optional<Vector2Int> TextureAtlas::TakePlaceOnShelf(int width, int height) {
    auto best = shelves.end();
    auto rank = [](const Shelf& shelf) { return std::pair(shelf.nextX == 0, shelf.height); };
    for (auto shelf = shelves.begin(); shelf != shelves.end(); ++shelf) {
        bool fits =
            shelf->nextX ? Fits(height, shelf->height) && shelf->nextX + width <= kSide : height <= shelf->height;
        if (fits && (best == shelves.end() || rank(*shelf) < rank(*best))) best = shelf;
    }
    if (best == shelves.end()) return {};
    if (!Fits(height, best->height)) {
        Shelf rest{best->y + height, best->height - height, 0};
        best->height = height;
        best = shelves.insert(best + 1, rest) - 1;
    }
    Vector2Int place{best->nextX, best->y};
    best->nextX += width;
    return place;
}

std::pair<TextureAtlas*, Rect> TextureAtlas::AddPicture(const GpuPicture& picture, int width, int height) {
    int wide = Padded(width);
    int high = Padded(height);
    TextureAtlas* atlas = nullptr;
    std::optional<Vector2Int> place;
    for (size_t i = 0; i < AllAtlases().size() && !place; ++i) {
        atlas = AllAtlases()[i].get();
        place = atlas->TakePlace(wide, high);
    }
    if (!place) {
        atlas = AllAtlases().emplace_back(new TextureAtlas).get();
        place = atlas->TakePlace(wide, high);
    }
    glBindTexture(GL_TEXTURE_2D, atlas->cardTexture);
    for (int i = 0; i < kLevels; ++i) {
        auto& level = picture.levels[i];
        glTexSubImage2D(GL_TEXTURE_2D, i, place->x >> i, place->y >> i, level.width, level.height, GL_RGBA,
                        GL_UNSIGNED_BYTE, level.pixels);
    }
    ++atlas->pictureCount;
    constexpr float kUnit = 1.f / kSide;
    return {atlas, {(place->x + kGap) * kUnit, (place->y + kGap) * kUnit, width * kUnit, height * kUnit}};
}

void TextureAtlas::RemovePicture(Rect part) {
    int x = int(std::lround(part.x * kSide)) - kGap;
    int y = int(std::lround(part.y * kSide)) - kGap;
    auto shelf = std::ranges::find_if(shelves, [&](auto& shelf) { return shelf.y == y; });
    FreeSlot({x, y, Padded(int(std::lround(part.width * kSide))), shelf->height});
    if (--pictureCount > 0) return;
    // Keeps one empty atlas, behind the others, because making a new one takes longer than filling it.
    if (std::ranges::stable_partition(AllAtlases(), [](auto& atlas) { return atlas->pictureCount > 0; }).size() > 1)
        AllAtlases().pop_back();
}
