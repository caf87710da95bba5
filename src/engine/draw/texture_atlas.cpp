/*
 * Packs pictures into shared square textures and takes them out again. Prepare adds the padding,
 * AddPicture searches the atlases for a place and uploads there, and RemovePicture finds that
 * place again from the rectangle alone. Free and taken slots together cover the whole square
 * without overlap, which is what lets a freed place grow back together with its neighbours. The
 * list of atlases has no lock, so adding and removing belong on the thread that has the OpenGL
 * context.
 */
#include "engine/draw/texture_atlas.h"

#include "engine/draw/gl.h"

// Callers keep plain pointers to atlases. The unique_ptr elements keep these valid when the vector
// grows or is reordered.
std::vector<std::unique_ptr<TextureAtlas>>& TextureAtlas::AllAtlases() {
    static auto& atlases = *new std::vector<std::unique_ptr<TextureAtlas>>;  // textures may outlive everything else
    return atlases;
}

size_t TextureAtlas::BytesOf(Rect part) {
    // The factor 21 / 16 is 1 + 1/4 + 1/16 for the three levels. A part of 100 x 100 pixels is
    // padded to 108 x 108 and counts 61236 bytes.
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

std::optional<Vector2Int> TextureAtlas::TakePlace(int width, int height) {
    auto best = freeSlots.end();
    for (auto slot = freeSlots.begin(); slot != freeSlots.end(); ++slot) {
        // A shelf may be far too high because it can be divided below. Other slots have neighbours
        // on their shelf, so their height is fixed.
        bool fits = slot->width >= width && slot->height >= height && (IsShelf(*slot) || !IsMuchTooHigh(*slot, height));
        auto size = [](const Slot& slot) { return std::pair(slot.width, slot.height); };
        // Compares the width first, so a whole shelf is touched last.
        if (fits && (best == freeSlots.end() || size(*slot) < size(*best))) best = slot;
    }
    if (best == freeSlots.end()) return {};
    Slot slot = *best;
    freeSlots.erase(best);
    // In an empty atlas, a place of 108 x 108 leaves the shelf {0, 108, 2048, 1940} and the slot
    // {108, 0, 1940, 108}.
    if (IsMuchTooHigh(slot, height)) {
        freeSlots.push_back({slot.x, slot.y + height, slot.width, slot.height - height});
        slot.height = height;
    }
    if (slot.width > width) freeSlots.push_back({slot.x + width, slot.y, slot.width - width, slot.height});
    // Records the height of the slot, not of the picture. Otherwise the strip above the picture
    // would be lost when the place is freed.
    takenSlots.push_back({slot.x, slot.y, width, slot.height});
    return Vector2Int(slot.x, slot.y);
}

// Joins a place that a picture has left with the free ones beside it, and a free shelf with those below and above.
void TextureAtlas::FreeSlot(Slot slot) {
    // Sees the slot as it grows: once it spans the full width, it counts as a shelf and can join
    // those above and below.
    auto touches = [&](const Slot& other) {
        if (other.y == slot.y) return other.x + other.width == slot.x || slot.x + slot.width == other.x;
        return IsShelf(slot) && IsShelf(other) && (other.y + other.height == slot.y || slot.y + slot.height == other.y);
    };
    for (auto other = freeSlots.begin(); (other = std::ranges::find_if(freeSlots, touches)) != freeSlots.end();) {
        if (other->y == slot.y)
            slot.width += other->width;
        else
            slot.height += other->height;
        slot.x = std::min(slot.x, other->x);
        slot.y = std::min(slot.y, other->y);
        freeSlots.erase(other);
    }
    freeSlots.push_back(slot);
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
        // Places are multiples of 4, so shifting by up to 2 stays exact. The gap of 4 pixels is
        // still 1 pixel at the smallest level.
        glTexSubImage2D(GL_TEXTURE_2D, i, place->x >> i, place->y >> i, level.width, level.height, GL_RGBA,
                        GL_UNSIGNED_BYTE, level.pixels);
    }
    constexpr float kUnit = 1.f / kSide;
    return {atlas, {(place->x + kGap) * kUnit, (place->y + kGap) * kUnit, width * kUnit, height * kUnit}};
}

void TextureAtlas::RemovePicture(Rect part) {
    int x = int(std::lround(part.x * kSide)) - kGap;
    int y = int(std::lround(part.y * kSide)) - kGap;
    // The part must come from AddPicture on this atlas and still be taken, because the result is
    // used unchecked.
    auto slot = std::ranges::find_if(takenSlots, [&](auto& slot) { return slot.x == x && slot.y == y; });
    FreeSlot(*slot);
    takenSlots.erase(slot);
    if (!takenSlots.empty()) return;
    // Keeps one empty atlas, behind the others, because making a new one takes longer than filling it.
    if (std::ranges::stable_partition(AllAtlases(), [](auto& atlas) { return !atlas->takenSlots.empty(); }).size() > 1)
        AllAtlases().pop_back();
}
