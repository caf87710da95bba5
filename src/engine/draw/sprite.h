#pragma once
#include "engine/scene/asset.h"

// A picture on the graphics card. Pixels are rows from the bottom up, four bytes each.
class Texture2D : public Asset {
    ASSET(Texture2D, Asset)
    ~Texture2D() override;

    static Ref<Texture2D> FromPixels(int width, int height, std::vector<uint8_t> rgba, std::string name = "");
    static Ref<Texture2D> Decode(std::span<const uint8_t> pngOrJpeg);  // null, and a line in the log, when it is neither
    std::vector<uint8_t> EncodePng() const;
    std::vector<uint8_t> EncodeJpeg(int quality = 75) const;

    int Width() const { return width; }
    int Height() const { return height; }
    const std::vector<uint8_t>& Pixels() const;  // read back from the card when no copy was kept

    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
    unsigned gpu = 0;  // for the folder's own use
};

// A part of a texture with a size in the world. From content by name: the picture content/art/NAME.
class Sprite : public Asset {
    ASSET(Sprite, Asset)
    static Ref<Sprite> Create(Ref<Texture2D> texture, Rect rect, Vector2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100, Vector4 border = {});

    Ref<Texture2D> texture;
    Rect rect;                   // pixels, from the lower left
    Vector2 pivot{0.5f, 0.5f};   // of the rect, 0 to 1
    float pixelsPerUnit = 100;
    Vector4 border;              // left, bottom, right, top; pixels that slicing doesn't stretch

    Vector2 Size() const { return rect.Size() / pixelsPerUnit; }
    Rect Local() const;          // around the pivot, in units
    const std::vector<Vector2>& Outline() const;  // of what can be seen, in units; made on first use
};
