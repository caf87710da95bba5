#pragma once
#include <unordered_set>

#include "engine/draw/texture.h"

class GpuPicture;
class TextureAtlas;

// What the graphics card has of a picture. Small pictures share a texture there, an atlas. For the files of this
// folder.
class GpuTexture {
  public:
    explicit GpuTexture(Texture2D& picture) : picture(picture) {}
    ~GpuTexture() { Remove(); }
    static GpuTexture& Of(const Texture2D& picture) { return *picture.onCard; }
    static const std::unordered_set<Texture2D*>& All();  // the pictures that are on the card

    unsigned Number() const { return number; }  // number of its texture there; 0: it isn't on the card
    Rect Part() const { return part; }          // its part of that texture, 0 to 1
    bool IsOpaque() const { return isOpaque; }  // everywhere; false as long as it isn't on the card
    size_t Bytes() const;                       // memory that it takes there
    int lastDrawnFrame = 0;

    void MakeEmpty();  // makes a texture for it, if there is none
    // Brings it to the card. Its size may have been halved a few times.
    void Send(const GpuPicture& sent, int sentHalvings = 0);
    void Remove();

    // A picture from a file is made smaller before it goes to the card, as far as nobody can see it: its width and
    // height are halved, at most as often as everything that draws the picture allows.
    static constexpr int kMostHalvings = 4;
    void AllowHalvings(int times) { allowedHalvings = std::min(allowedHalvings, times); }
    int AllowedHalvings() const;
    bool IsSharp() const { return number && halvings <= AllowedHalvings(); }  // large enough for all that draw it

    // From now on it shares its texture with no other picture: some shaders need a whole texture.
    void StopSharing();
    bool CanShare() const;

  private:
    Vector2Int Size() const;
    void SetNumber(unsigned to);

    Texture2D& picture;
    unsigned number = 0;
    bool isOpaque = false;
    int halvings = 0;               // how often its size was halved for the card
    TextureAtlas* atlas = nullptr;  // null: it has a texture of its own
    Rect part{0, 0, 1, 1};
    int allowedHalvings = kMostHalvings;
    bool needsOwnTexture = false;
};
