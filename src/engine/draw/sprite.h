#pragma once
#include <string>

#include "engine/scene/asset.h"

enum class TextureWrap : uint8_t { Repeat, Clamp, Mirror };
ENUM(TextureWrap, Repeat, Clamp, Mirror)

// A picture on the graphics card. Pixels are rows from the bottom up, four bytes each.
class Texture2D : public Asset {
    ASSET(Texture2D, Asset)
    ~Texture2D() override;

    static Ref<Texture2D> FromPixels(int width, int height, std::vector<uint8_t> rgba, std::string name = "");
    // Reads the size now, and the pixels when they are first needed. Null, and a line in the log, when the build hasn't
    // made this file.
    static Ref<Texture2D> FromFile(const std::string& file);
    // A PNG or JPEG. Null, and a line in the log, when it is neither.
    static Ref<Texture2D> Decode(std::span<const uint8_t> encoded);
    std::vector<uint8_t> EncodePng() const;
    std::vector<uint8_t> EncodeJpeg(int quality = 75) const;

    const std::string& File() const { return file; }  // with its pixels; empty for a picture made by code

    int Width() const { return width; }
    int Height() const { return height; }
    const std::vector<uint8_t>& Pixels() const;  // read back from the card when no copy was kept
    std::vector<uint8_t> CopyPixels() const;     // keeps no copy of what the file has
    Color32 PixelAt(int x, int y) const;         // transparent outside
    void SetPixel(int x, int y, Color32 color);  // does nothing outside
    void Apply();                                // makes the changes of SetPixel visible
    // Frees the memory of a picture from a file. It is read again when it is next seen. Other pictures stay.
    void Unload();

    int width = 0, height = 0;
    TextureWrap wrapU = TextureWrap::Clamp, wrapV = TextureWrap::Clamp;
    bool mipmaps = true;   // it has smaller copies, for drawing it smaller
    bool readable = true;  // false: even without a file, the pixels are only kept on the card
    mutable std::vector<uint8_t> pixels;
    unsigned gpu = 0;  // for the folder's own use, like drawnAt: the frame in which it was last drawn
    int drawnAt = 0;

    // For the folder's own use. Upload brings pictures to the card now, ReadAhead one by one before they are seen.
    static void Upload(std::span<Texture2D* const> textures);
    static void ReadAhead(std::span<Texture2D* const> textures);
    static void ContinueReading(bool isInHurry = false);
    static void MakeRoom();  // when the card gets full, removes the files' pictures that were drawn longest ago

  private:
    friend class RenderTexture;
    std::vector<uint8_t> ReadFile() const;  // empty: it failed
    std::vector<uint8_t> ReadBack() const;
    void StartReading();
    void FinishReading();
    void MakeOnCard();  // makes an empty texture there, if it has none
    void Send(const class CardPicture& picture);
    void LeaveCard();

    std::string file;
};

// A part of a texture with a size in the world. The sprite NAME is the picture content/art/NAME.svg, with 100 pixels a
// unit, times the factor in its file's name (NAME@2x.pixels). NAME.json beside it may set pivot, and border and rect in
// pixels without that factor. FOLDER.json sets pivot and border for all pictures of a folder.
class Sprite : public Asset {
    ASSET(Sprite, Asset)
    static Ref<Sprite> Create(Ref<Texture2D> texture, Rect rect, Vector2 pivot = {0.5f, 0.5f},
                              float pixelsPerUnit = 100, Vector4 border = {});

    Ref<Texture2D> texture;
    Rect rect;                  // pixels, from the lower left
    Vector2 pivot{0.5f, 0.5f};  // of the rect, 0 to 1
    float pixelsPerUnit = 100;
    Vector4 border;  // left, bottom, right, top; pixels that slicing doesn't stretch

    Vector2 Size() const { return rect.Size() / pixelsPerUnit; }
    Rect Local() const;  // around the pivot, in units
    // A convex shape around the visible pixels, in units, counter-clockwise. Made on first use. A sprite from Create
    // has its whole rectangle. An invisible sprite has no points.
    const std::vector<Vector2>& Outline() const;
    void SetOutline(std::vector<Vector2> points);
    bool HasOutline() const { return outlined; }  // it was made already

  private:
    mutable std::vector<Vector2> outline;
    mutable bool outlined = false;
};
