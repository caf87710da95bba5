#pragma once
#include <memory>
#include <string>

#include "engine/draw/picture_shape.h"
#include "engine/scene/asset.h"

class GpuTexture;

enum class TextureWrap : uint8_t { Repeat, Clamp, Mirror };

// A picture that can be drawn. Its pixels are in a file, in memory, or only on the graphics card. They are rows from
// the bottom up, with four bytes a pixel: red, green, blue, alpha.
class Texture2D : public Asset {
    ASSET(Texture2D, Asset)
    Texture2D();
    ~Texture2D() override;

    static Ref<Texture2D> FromPixels(int width, int height, std::vector<uint8_t> rgba, std::string name = "");
    // Reads the size now, and the pixels when they are first needed. Null, and a line in the log, when the build hasn't
    // made this file.
    static Ref<Texture2D> FromFile(const std::string& file);
    // A PNG or JPEG. Null, and a line in the log, when it is neither.
    static Ref<Texture2D> Decode(std::span<const uint8_t> encoded);
    std::vector<uint8_t> EncodePng() const;
    std::vector<uint8_t> EncodeJpeg(int quality = 75) const;

    int width = 0, height = 0;
    TextureWrap wrapU = TextureWrap::Clamp, wrapV = TextureWrap::Clamp;  // what is drawn beyond its edges
    bool mipmaps = true;                                                 // it has smaller copies, to be drawn smaller
    bool readable = true;  // false: even without a file, the pixels are only kept on the card

    const std::string& File() const { return file; }  // with its pixels; empty for a picture made by code
    const std::vector<uint8_t>& Pixels() const;       // read from the file or the card when memory has no copy
    std::vector<uint8_t> CopyPixels() const;          // the same, but memory keeps no copy of what the file has
    Color32 PixelAt(int x, int y) const;              // transparent outside
    void SetPixel(int x, int y, Color32 color);       // does nothing outside
    void Apply();                                     // makes the changes of SetPixel visible
    // Frees the memory of a picture from a file. It is read again when it is next seen. Other pictures stay.
    void Unload();

  protected:
    mutable std::vector<uint8_t> pixels;  // the copy in memory; empty when there is none

  private:
    friend class GpuTexture;
    friend struct GraphicsCard;
    friend struct PictureShape;
    std::vector<uint8_t> ReadFile() const;  // empty: it failed
    std::vector<uint8_t> ReadFromCard() const;

    std::string file;
    PictureShape shape;  // of the picture in the file
    const std::unique_ptr<GpuTexture> onCard;
};
