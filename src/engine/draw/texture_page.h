#pragma once
#include <memory>
#include <optional>

#include "engine/draw/card_picture.h"
#include "engine/draw/sprite.h"

// A big texture on the card that many small pictures share: what is drawn from it, one thing after the other, takes a
// single call. For the files of this folder.
class TexturePage {
  public:
    // Makes a picture ready to be put there, on any thread; nothing when it is too large.
    static std::optional<CardPicture> Prepare(PictureRows& rows);

    // Finds room for what Prepare made. The answer says where the picture itself is, 0 to 1.
    static std::pair<TexturePage*, Rect> Put(const CardPicture& picture, int width, int height);
    void Release(Rect part);  // another picture may have its place; the page may go with the last one
    ~TexturePage();

    unsigned gpu = 0;
    static size_t BytesOf(Rect part);

  private:
    static constexpr int kLevels = 3, kSide = 2048, kLargest = 1024, kGap = 4;  // pixels
    struct Shelf {
        int y, height, x;  // the next one stands there
    };
    TexturePage();
    std::optional<Vector2Int> FindRoom(int width, int height);
    std::optional<Vector2Int> FindShelf(int width, int height);
    struct Slot {
        int x, y, width, height;
    };
    void GiveBack(Slot slot);
    static int Padded(int size) { return (size + 2 * kGap + 3) / 4 * 4; }

    std::vector<Shelf> shelves;
    std::vector<Slot> free;  // on them, where others were
    int pictures = 0;
    static std::vector<std::unique_ptr<TexturePage>>& All();
};
