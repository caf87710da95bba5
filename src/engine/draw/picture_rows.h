#pragma once
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/draw/picture_shape.h"

// Gives the rows of a picture, from the bottom up, each once. So a large picture can be made smaller while it is read,
// and is never in memory as a whole. Four bytes a pixel. Any thread may have its own.
class PictureRows {
  public:
    PictureRows(int width, int height) : width(width), height(height) {}
    virtual ~PictureRows() = default;
    virtual void Next(uint8_t* row) = 0;
    const int width, height;

    using Ptr = std::unique_ptr<PictureRows>;
    static Ptr Of(const uint8_t* pixels, int width, int height);  // the pixels must outlive it
    // It and its Next throw when the file can't be read or has another size now. A thread may read only one at a time.
    static Ptr OfFile(const std::string& file, int width, int height);
    // The rows as the graphics card needs them, with colours multiplied by their alpha: so edges get no dark or light
    // rim when they are blended or made smaller.
    static Ptr Premultiplied(Ptr rows);
    static Ptr Halved(Ptr rows);  // half the width and half the height
};

bool AreOpaque(const uint8_t* pixels, size_t count);

// How a .pixels file begins, in which the build keeps a picture. Behind this stands the PNG that other apps are given.
// A picture that is too large for them is packed in another way, which unpacks ten times as fast.
struct PictureHeader {
    char kind[8] = "picture";
    int32_t width = 0, height = 0;
    int32_t pngSize = 0;  // bytes; other apps and older towns know the picture by this and its name
    int32_t isPng = 0;
    PictureShape shape;

    static std::optional<PictureHeader> Read(const std::string& file);  // empty when it is another kind of file
    static std::vector<uint8_t> ReadPng(const std::string& file);       // empty when the file holds no PNG
    static void Write(const std::string& file, const uint8_t* pixels, int width, int height,  // from the bottom up
                      std::span<const uint8_t> png = {});
};
