#pragma once
#include <memory>
#include <optional>

#include "engine/draw/card_picture.h"
#include "engine/draw/sprite.h"

// A big texture on the graphics card that many small pictures share, so that a single call can draw things with
// different pictures. For the files of this folder.
class TexturePage {
  public:
    // Makes a picture ready for a page, on any thread. Empty when the picture is too large.
    static std::optional<CardPicture> Prepare(PictureRows& rows);

    // Puts the picture that Prepare made onto a page. Answers the page and the picture's place on it, 0 to 1.
    static std::pair<TexturePage*, Rect> Put(const CardPicture& picture, int width, int height);
    void Release(Rect part);  // frees the picture's place; the page may be destroyed after its last picture
    ~TexturePage();

    unsigned gpu = 0;
    static size_t BytesOf(Rect part);

  private:
    static constexpr int kLevels = 3, kSide = 2048, kLargest = 1024, kGap = 4;  // pixels
    struct Shelf {
        int y, height, x;  // x: where the next picture goes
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
    std::vector<Slot> free;  // places on the shelves that pictures have left
    int pictures = 0;
    static std::vector<std::unique_ptr<TexturePage>>& All();
};
