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
    struct Shelf {
        int y, height;
        int nextX;  // where the next picture goes; 0 on an empty shelf
    };
    TextureAtlas();
    // Return the lower left corner of a free place, which is taken from then on. Empty when there is none.
    std::optional<Vector2Int> TakePlace(int width, int height);
    std::optional<Vector2Int> TakePlaceOnShelf(int width, int height);
    static bool Fits(int height, int slotHeight) { return slotHeight >= height && slotHeight <= height * 5 / 4 + 8; }
    struct Slot {
        int x, y, width, height;
    };
    void FreeSlot(Slot slot);
    static int Padded(int size) { return (size + 2 * kGap + 3) / 4 * 4; }

    std::vector<Shelf> shelves{{0, kSide, 0}};  // from the lowest to the highest, without a gap
    std::vector<Slot> freeSlots;                // places on the shelves that pictures have left
    int pictureCount = 0;
    static std::vector<std::unique_ptr<TextureAtlas>>& AllAtlases();
};
