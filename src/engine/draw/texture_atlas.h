#pragma once
#include <memory>
#include <optional>

#include "engine/draw/gpu_picture.h"
#include "engine/math/vector.h"

// A big texture on the graphics card that many small pictures share, so that a single call can draw things with
// different pictures. For the files of this folder.
class TextureAtlas {
  public:
    // Makes a picture ready for an atlas, on any thread. Empty when the picture is too large.
    static std::optional<GpuPicture> Prepare(PictureRows& rows);

    // Puts the picture that Prepare made into an atlas. Returns the atlas and the picture's place in it, 0 to 1.
    static std::pair<TextureAtlas*, Rect> AddPicture(const GpuPicture& picture, int width, int height);
    void RemovePicture(Rect part);  // frees its place; the atlas may be destroyed after its last picture
    ~TextureAtlas();

    unsigned cardTexture = 0;
    static size_t BytesOf(Rect part);

  private:
    static constexpr int kLevels = 3, kSide = 2048, kLargestPicture = 1024, kGap = 4;  // pixels
    struct Slot {
        int x, y, width, height;
    };
    TextureAtlas();
    // Returns the lower left corner of a free place, which is taken from then on. Empty when there is none.
    std::optional<Vector2Int> TakePlace(int width, int height);
    void FreeSlot(Slot slot);
    static int Padded(int size) { return (size + 2 * kGap + 3) / 4 * 4; }

    // The pictures stand on shelves, those of about one height on each. A free shelf is divided as they need it.
    static bool IsShelf(const Slot& slot) { return slot.width == kSide; }
    static bool IsMuchTooHigh(const Slot& slot, int height) { return slot.height > height * 5 / 4 + 8; }
    std::vector<Slot> takenSlots, freeSlots{{0, 0, kSide, kSide}};
    static std::vector<std::unique_ptr<TextureAtlas>>& AllAtlases();
};
